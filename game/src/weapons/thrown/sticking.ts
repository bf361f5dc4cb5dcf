// sticking.ts: charges, chips and axes that hold on to what they have struck, and ride along with it.

import { Matrix4, Raycaster, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { traceSkin } from '../../body/health/ballistics';
import type { SkinBone } from '../../body/shape/body-def';
import type { VehicleHit } from '../../cars/ray-vehicles';
import { S } from '../../core/settings';
import type { Panel } from '../../doors/records';
import type { Game } from '../../game';
import type { ContainerBody } from '../../rigs/containers/body';
import type { Mover } from '../../world/movers';
import { KINDS, type LiveThrowable } from './kinds';

/** Half its thickness, m. */
const THICK = 0.016;
const CHIP_THICK = 0.0014;

const LEAST = 0.5; // m/s: what touches a body more gently slips off
const BEHIND = 0.25; // m

const x = new Vector3();
const z = new Vector3();
const basis = new Matrix4();
const pose = new Matrix4();
const local = new Matrix4();
const way = new Vector3();
const scale = new Vector3();

/** Flat on a surface with the normal n, its long side the way that it flew. `g.p` is the point on the surface. */
function stickToWorld({ audio }: Game, g: LiveThrowable, n: Readonly<Vector3>): void {
  x.copy(g.v).addScaledVector(n, -g.v.dot(n));
  if (x.length() < 0.001) {
    x.set(1, 0, 0);
    if (Math.abs(n.x) >= 0.9) x.set(0, 0, 1);
    x.addScaledVector(n, -x.dot(n));
  }
  x.normalize();
  z.crossVectors(x, n);
  g.mesh.quaternion.setFromRotationMatrix(basis.makeBasis(x, way.copy(n), z));
  g.p.addScaledVector(n, g.kind === 'chip' ? CHIP_THICK : THICK);
  holdStill(g);
  g.stuck = { to: 'world' };
  if (g.kind === 'chip') audio.click(0.15);
  else audio.thud(0.4, 2, g.p);
}

export function holdStill(g: LiveThrowable): void {
  g.v.set(0, 0, 0);
  g.w.set(0, 0, 0);
  g.stuckT = 0;
}

/** False where it slips off, or finds no skin. */
export function stickToBody(game: Game, g: LiveThrowable, c: Creature): boolean {
  const speed = g.v.length();
  if (speed < LEAST) return false;
  const v = g.v.clone();
  const d = v.clone().divideScalar(speed);
  const o = g.p.clone().addScaledVector(d, -BEHIND);
  const [hit] = traceSkin(c, o.x, o.y, o.z, d.x, d.y, d.z, 0.7);
  if (!hit) return false;
  g.p.copy(o).addScaledVector(d, hit.t);
  stickToWorld(game, g, new Vector3(hit.nx, hit.ny, hit.nz));
  rideBone(g, c, hit.bone);
  const J = KINDS[g.kind].mass / 12;
  c.rag.impulse(c.def.CHEST, J * v.x, 0, J * v.z, 1 / S.sim.physicsHz);
  game.lastTouched = c;
  if (g.kind === 'chip') game.chip?.attach(g, { c });
  return true;
}

export function rideBone(g: LiveThrowable, c: Creature, bone: SkinBone): void {
  g.stuck = { to: 'body', c, bone, local: placeIn(g, basis.fromArray(c.rag.frames, 16 * bone)) };
}

export function stickToCar(game: Game, g: LiveThrowable, n: Vector3, { car, leaf }: VehicleHit): void {
  stickToWorld(game, g, n);
  g.stuck = { to: 'car', car, leaf, local: placeIn(g, car.poseOf(leaf)) };
  game.chip?.attach(g, { car });
}

export function stickToDoor(game: Game, g: LiveThrowable, n: Vector3, door: Panel, cell: number): void {
  stickToWorld(game, g, n);
  rideDoor(g, door, cell);
  const car = game.cars.find((each) => each === door.door?.attach);
  if (car && g.kind === 'chip') game.chip?.attach(g, { car }); // on its window
}

export function rideDoor(g: LiveThrowable, door: Panel, cell: number): void {
  g.stuck = { to: 'door', door, cell, local: placeIn(g, door.M) };
}

/** On a wall, or on a container that may move. */
export function stickToBox(game: Game, g: LiveThrowable, n: Vector3, box: ContainerBody | null): void {
  stickToWorld(game, g, n);
  if (box) g.stuck = { to: 'container', box, local: placeIn(g, box.mesh.matrixWorld) };
}

const ABOVE = 0.3; // m
const DEEP = 2.5; // m that a machine's box reaches beyond what is drawn of it, as over a locomotive's nose
const ray = new Raycaster();

/** On a machine, as it is drawn: that is where it was a moment ago. False where its box is empty. */
export function stickToMachine(game: Game, g: LiveThrowable, n: Vector3, m: Mover): boolean {
  if (!m.drawn) return false;
  way.crossVectors(m.angVel, way.subVectors(g.p, m.pos)).add(m.vel);
  way.multiplyScalar((game.physAlpha - 1) / S.sim.physicsHz).add(g.p);
  m.drawn.updateWorldMatrix(true, true);
  ray.set(way.addScaledVector(n, ABOVE), x.copy(n).negate());
  ray.far = DEEP;
  const [hit] = ray.intersectObject(m.drawn);
  if (!hit?.face) return false;
  g.p.copy(hit.point);
  stickToWorld(game, g, hit.face.normal.clone().transformDirection(hit.object.matrixWorld));
  g.stuck = { to: 'machine', drawn: m.drawn, local: placeIn(g, m.drawn.matrixWorld) };
  return true;
}

/** Its pose in the frame of what it sticks to. */
function placeIn({ mesh }: LiveThrowable, host: Readonly<Matrix4>): Matrix4 {
  mesh.updateMatrix();
  return new Matrix4().copy(host).invert().multiply(mesh.matrix);
}

/** Moves it with what it sticks to. False when that is gone: then it falls. */
export function follow(game: Game, g: LiveThrowable): boolean {
  const { stuck } = g;
  if (!stuck || stuck.to === 'world') return true;
  if (!isThere(game, stuck)) return false;
  pose.multiplyMatrices(hostPose(stuck), stuck.local).decompose(g.p, g.mesh.quaternion, scale);
  if (stuck.to === 'machine') g.mesh.visible = stuck.drawn.visible; // a train takes it along out of sight
  return true;
}

type Riding = Exclude<NonNullable<LiveThrowable['stuck']>, { to: 'world' }>;

function isThere(game: Game, stuck: Riding): boolean {
  if (stuck.to === 'body') return game.creatures.includes(stuck.c) && !stuck.c.sharkBones?.has(stuck.bone);
  if (stuck.to === 'car') return game.cars.includes(stuck.car);
  if (stuck.to === 'container' || stuck.to === 'machine') return true;
  const { door, cell } = stuck;
  if (!game.doors?.list.includes(door)) return false;
  return !door.sheet || cell < 0 || (door.sheet.alive[cell] === 1 && door.sheet.owner[cell] === door.pid);
}

function hostPose(stuck: Riding): Readonly<Matrix4> {
  if (stuck.to === 'body') return local.fromArray(stuck.c.rag.frames, 16 * stuck.bone);
  if (stuck.to === 'car') return stuck.car.poseOf(stuck.leaf);
  if (stuck.to === 'machine') {
    stuck.drawn.updateWorldMatrix(true, false);
    return stuck.drawn.matrixWorld;
  }
  return stuck.to === 'door' ? stuck.door.M : stuck.box.mesh.matrixWorld;
}
