// mount-gear.ts: bolts gear to a car's nose, in the car's colour.

import { Box3, type BufferGeometry, Mesh, MeshStandardMaterial, Vector3 } from 'three';
import type { BloodBody } from '../../fx/paint/bodies';
import type { Car } from '../car';
import { charMat } from '../charring';
import { GEAR_EQ, type GearType } from '../specs/front-gear';
import type { CarSpec } from '../specs/spec';
import { gearKit, RAMP_FOOT } from './gear';
import { tiltNormal } from './slope';

const LEANS = 0.06; // m back over the bonnet's height, as the nose does
const ELECTRIC_LEANS = 0.3;
const BURNS = 0.8; // x as fast as paint

type GearMesh = Mesh<BufferGeometry, MeshStandardMaterial>;

export function setGear(car: Car, type: GearType): void {
  car.gear?.removeFromParent();
  car.gear?.geometry.dispose();
  car.gear = null;
  car.gearType = type;
  car.gearEq = type === 'stock' || !car.spec.car ? null : GEAR_EQ[type];
  car.gearHp = 1;
  car.game.blood?.surf.clearBody(car.gearBlood);
  bloodOfFront(car, null);
  if (!car.gearEq || !car.deform) return; // a bare car gets it with its body
  const mesh = gearMesh(car, type);
  car.body.add(mesh);
  car.gear = mesh;
  coat(car, mesh);
}

export function gearMesh(car: Car, type: GearType): GearMesh {
  const steel = new MeshStandardMaterial({ vertexColors: true, roughness: 0.45, metalness: 0.35 });
  const geometry = gearKit(car.spec, type, colourOf(car)).geometry();
  const mesh = new Mesh(geometry, charMat(steel, car.charU, undefined, BURNS));
  mesh.castShadow = mesh.receiveShadow = true;
  lean(car.spec, type, mesh);
  return mesh;
}

/** One layer for each car, as large as any gear: it moves on to whatever is mounted next. */
function coat(car: Car, mesh: GearMesh): void {
  const surf = car.game.blood?.surf;
  if (!surf) return;
  if (car.gearBlood) {
    car.gearBlood.mesh = mesh;
    surf._patchBody(mesh.material, car.gearBlood);
  } else {
    car.gearBlood = surf.addBody(mesh, room(car.spec));
    if (car.gearBlood) car.gearBlood.matrixFn = (out) => out.copy(car.mat);
  }
  bloodOfFront(car, car.gearBlood);
}

function room({ wid, len, hoodY = 1 }: CarSpec): Box3 {
  const x = wid / 2 + 0.1;
  return new Box3(new Vector3(-x, 0.02, len / 2 - 0.55), new Vector3(x, hoodY + 0.2, len / 2 + 0.75));
}

/** Who is struck by the front bleeds on the gear before it, or else on the bumper. */
function bloodOfFront({ bumpers }: Car, gear: BloodBody | null): void {
  for (const bumper of bumpers) if (bumper.sg > 0) bumper.blood = gear ?? bumper.part.blood;
}

/** Its bends and stains stay. */
export function colourGear(car: Car): void {
  if (!car.gear) return;
  const fresh = gearKit(car.spec, car.gearType, colourOf(car)).geometry();
  const { color } = car.gear.geometry.attributes;
  if (fresh.attributes.color.count === color.count) {
    color.array.set(fresh.attributes.color.array);
    color.needsUpdate = true;
  }
  fresh.dispose();
}

const colourOf = ({ paintHex, baseColor }: Car): number => paintHex ?? baseColor;

/** From the bumper up. A ramp leans from its foot, or its slope would bend there. */
function lean({ bumperY, hoodY = 0.9, ev }: CarSpec, type: GearType, { geometry }: Mesh): void {
  const from = type === 'ramp' ? RAMP_FOOT : bumperY;
  const { position, normal } = geometry.attributes;
  const slope = (ev ? ELECTRIC_LEANS : LEANS) / (hoodY - from);
  const most = 1.2 * (hoodY - from);
  for (let i = 0; i < position.count; i++) {
    const up = position.getY(i) - from;
    if (up <= 0) continue;
    position.setZ(i, position.getZ(i) - slope * Math.min(most, up));
    if (up < most) tiltNormal(normal, i, 0, slope);
  }
  geometry.setAttribute('aRest', position.clone()).setAttribute('aRestN', normal.clone());
}
