// bags.ts: the airbags of one car, from the moment that they fire until they hang limp.

import { Matrix4, Mesh } from 'three';
import { clamp01, smooth } from '../../core/maths';
import type { Car } from '../car';
import type { CarSeat } from '../specs/spec';
import { airbagMaterial } from './material';
import { airbagDefs } from './placement';
import type { Airbag, AirbagDef } from './records';

const FILLS = 0.03; // s
const HOLDS = 0.3; // s
const SAGS = 2.5; // s
const SETTLED = 4; // s: nothing moves it any more but its door or a fire
const SOFTENS = 3; // s

const scale = new Matrix4();

export function addAirbags(car: Car): void {
  if (car.spec.car) car.bags = airbagDefs(car.spec).map((def) => addBag(car, def));
}

function addBag(car: Car, def: AirbagDef): Airbag {
  const mesh = new Mesh(def.geo);
  const limp = { value: 0 };
  mesh.material = airbagMaterial(car.charU, mesh.matrix, limp);
  mesh.matrixAutoUpdate = false;
  mesh.receiveShadow = true;
  mesh.visible = false;
  car.body.add(mesh);
  const st = car.doorSt.find(({ d }) => d === def.door) ?? null;
  return { ...def, mesh, def: limp, t: -1, st, _burn: -1 };
}

export function packAway(bag: Airbag): void {
  bag.t = bag._burn = -1;
  bag.def.value = 0;
  bag.mesh.visible = false;
}

/** Once a frame, in world time. */
export function moveBags({ bags, char, doorU }: Car, dt: number): void {
  for (let i = 0; i < bags.length; i++) {
    const bag = bags[i];
    if (bag.t < 0) continue;
    const burn = clamp01((char - 0.25) / 0.5);
    const was = bag.t;
    bag.t += dt;
    if (was > SETTLED && !bag.st && bag._burn === burn) continue;
    bag._burn = burn;
    place(bag);
    if (bag.st) bag.mesh.matrix.premultiply(doorU.uDoor.value[bag.st.d.id - 1]); // as the door is drawn
  }
}

/** Curtains unroll downwards, the others grow out of their root. Fire shrivels them. */
function place({ mesh, def, t, _burn, curtain, B, o }: Airbag): void {
  const grown = 1 - (1 - Math.min(1, t / FILLS)) ** 3;
  def.value = Math.max(0.9 * smooth((t - HOLDS) / SAGS), _burn);
  const size = 1 - 0.45 * _burn;
  const across = (curtain ? 0.6 + 0.4 * grown : grown) * size;
  mesh.matrix
    .copy(B)
    .setPosition(...o)
    .multiply(scale.makeScale(across, grown * size, across));
  mesh.matrixWorldNeedsUpdate = true;
  mesh.visible = true;
}

/** x what a crash does to whoever sits there. */
export function softening({ bags }: Car, { x, z }: CarSeat): number {
  let k = 1;
  for (const { t, front, sg, o } of bags) {
    if (t < 0 || t > SOFTENS) continue;
    if (front && Math.sign(o[0]) === Math.sign(x) && z > 0) k = Math.min(k, 0.35);
    if (!front && sg === Math.sign(x)) k = Math.min(k, 0.6);
  }
  return k;
}
