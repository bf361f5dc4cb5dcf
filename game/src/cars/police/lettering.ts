// lettering.ts: the words and numbers on a patrol car.

import {
  type CanvasTexture,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PlaneGeometry,
  Vector3,
} from 'three';
import { drawnTexture } from '../../core/drawn-texture';
import type { Car } from '../car';
import type { DoorDef } from '../specs/spec';
import { ROOF } from './colours';

/** A text that swings with a door. */
export interface DoorDecal {
  readonly m: Mesh;
  readonly door: DoorDef;
  readonly local: Matrix4; // on the shut door
}

interface Line {
  readonly text: string;
  readonly font: string;
  readonly track?: string; // between letters
  readonly x?: number; // px, else in the middle
  readonly y?: number;
}

const INK = '#111214';
const CHALK = '#f1f1ef';
const NUMBER = '800 104px Arial, Helvetica, sans-serif';
const UP = new Vector3(0, 1, 0);

/** On the front doors. */
export function addDoorText(car: Car): void {
  const word = { text: 'POLICE', font: '900 92px Arial, Helvetica, sans-serif', track: '6px' };
  const material = decalMaterial(textTex([word], 512, 128));
  const plane = new PlaneGeometry(0.64, 0.16);
  for (const door of car.spec.doors) {
    if (door.zc <= 0) continue;
    const m = new Mesh(plane, material);
    m.matrixAutoUpdate = false;
    const local = new Matrix4().makeRotationAxis(UP, (door.sg * Math.PI) / 2);
    local.setPosition(door.sg * 0.928, 0.7, 0.36);
    car.body.add(m);
    car.doorDecals.push({ m, door, local });
  }
}

/** After the doors have moved. */
export function poseDecals({ doorDecals, doorU }: Car): void {
  for (const { m, door, local } of doorDecals) {
    m.matrix.multiplyMatrices(doorU.uDoor.value[door.id - 1], local);
    m.matrixWorldNeedsUpdate = true;
  }
}

/** On the rear fenders, and on the roof for who looks from the air: its top is ahead. */
export function addUnitNumber({ body }: Car, unit: string): void {
  const line = { text: unit, font: NUMBER };
  const onBlack = decalMaterial(textTex([line], 256, 128, { color: CHALK }));
  for (const side of [1, -1]) {
    const plate = new Mesh(new PlaneGeometry(0.3, 0.15), onBlack);
    plate.rotation.y = (side * Math.PI) / 2;
    put(body, plate, side * 0.925, 0.74, -1.42);
  }
  const roof = new Mesh(new PlaneGeometry(0.62, 0.31), decalMaterial(textTex([line], 256, 128)));
  roof.rotation.set(-Math.PI / 2, 0, Math.PI);
  put(body, roof, 0, ROOF + 0.004, -0.72);
}

function put(body: Object3D, plate: Mesh, x: number, y: number, z: number): void {
  plate.position.set(x, y, z);
  body.add(plate);
}

/** Clear but for its text. */
function textTex(
  lines: readonly Line[],
  w: number,
  h: number,
  { color = INK }: { color?: string } = {},
): CanvasTexture | null {
  return drawnTexture(w, h, (ctx) => {
    ctx.fillStyle = color;
    ctx.textAlign = 'center';
    ctx.textBaseline = 'middle';
    for (const { text, font, track = '0px', x = w / 2, y = h / 2 } of lines) {
      ctx.font = font;
      ctx.letterSpacing = track;
      ctx.fillText(text, x, y);
    }
  });
}

/** Pulled forward, or it would flicker with the paint under it. */
function decalMaterial(map: CanvasTexture | null): MeshBasicMaterial {
  return new MeshBasicMaterial({
    map,
    transparent: true,
    depthWrite: false,
    polygonOffset: true,
    polygonOffsetFactor: -2,
    toneMapped: false,
  });
}
