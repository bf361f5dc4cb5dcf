// loose.ts: a gun, knife or bat that nobody holds: two ends that fly, tumble, slide, settle on a flank and sleep.

import { Box3, Matrix4, Mesh, type Object3D, Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { pull } from '../../core/gravity';
import { clamp, FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import { againstBodies, againstWorld, offFloor, offWalls } from './loose-contacts';
import { massOf, type NpcWeapon } from './record';

/** The long axis of a model, in its own frame. Metres. */
export interface WeaponEnds {
  readonly a: Vector3; // stock, grip or knob
  readonly b: Vector3; // muzzle, tip or head
  readonly len: number;
  readonly r: number; // half its thickness, lying on a flank
  readonly rT: number; // standing on its edge: magazines stick out
  readonly rHit: number; // within which a bullet strikes it
  readonly bat: boolean; // its long axis is up
}

/** World metres and seconds. `A` and `B` are its ends. */
export interface LooseWeapon {
  readonly A: Vector3;
  readonly B: Vector3;
  readonly vA: Vector3;
  readonly vB: Vector3;
  readonly oA: Vector3; // at the start of the substep
  readonly oB: Vector3;
  readonly side: Vector3; // the model's X
  roll: number; // rad/s about the long axis, in the air
  rest: boolean; // asleep
  stillT: number;
  sndT: number; // until it may sound again
  cA: boolean; // rests on something
  cB: boolean;
  age: number; // since it fell
  wk: number; // until it looks whether something wakes it
}

// ---- its measures

const measured = new WeakMap<object, WeaponEnds | null>();

/** Null while its model has not arrived: then it lies still, and bullets pass it. */
export function armEnds({ mesh, kind }: NpcWeapon): WeaponEnds | null {
  if (!mesh) return null;
  const known = measured.get(mesh.userData);
  if (known !== undefined) return known;
  const ends = measure(mesh, kind === 'bat');
  measured.set(mesh.userData, ends);
  return ends;
}

function measure(model: Object3D, bat: boolean): WeaponEnds | null {
  const box = new Box3();
  const part = new Box3();
  model.updateMatrixWorld(true);
  const toModel = new Matrix4().copy(model.matrixWorld).invert();
  model.traverse((o) => {
    if (!(o instanceof Mesh)) return;
    o.geometry.computeBoundingBox();
    part.copy(o.geometry.boundingBox).applyMatrix4(new Matrix4().multiplyMatrices(toModel, o.matrixWorld));
    box.union(part);
  });
  if (box.isEmpty()) return null;
  const { min, max } = box;
  const c = box.getCenter(new Vector3());
  const half = box.getSize(new Vector3()).multiplyScalar(0.5);
  const thick = bat ? half.z : half.y;
  return {
    a: bat ? new Vector3(c.x, min.y, c.z) : new Vector3(c.x, c.y, max.z),
    b: bat ? new Vector3(c.x, max.y, c.z) : new Vector3(c.x, c.y, min.z),
    len: 2 * (bat ? half.y : half.z),
    r: clamp(half.x, 0.006, 0.05),
    rT: clamp(thick, 0.006, 0.14),
    rHit: clamp(0.8 * Math.max(half.x, thick), 0.012, 0.06),
    bat,
  };
}

// ---- set going

const u = new Vector3(); // from A to B
const v = new Vector3();
const w = new Vector3();

/** From its model's present place. `tumble`: m/s that its ends differ. */
export function initLoose(W: NpcWeapon, speed: Vector3, tumble: number): void {
  const ends = armEnds(W);
  if (!ends || !W.mesh) {
    W.loose = null;
    return;
  }
  W.mesh.updateMatrixWorld(true); // what is drawn is brought up to date later
  const { matrixWorld } = W.mesh;
  v.set(uniform(-1, 1), uniform(-0.5, 0.5), uniform(-1, 1)).multiplyScalar(tumble);
  W.loose = {
    A: ends.a.clone().applyMatrix4(matrixWorld),
    B: ends.b.clone().applyMatrix4(matrixWorld),
    vA: speed.clone().sub(v),
    vB: speed.clone().add(v),
    oA: new Vector3(),
    oB: new Vector3(),
    side: new Vector3().setFromMatrixColumn(matrixWorld, 0).normalize(),
    roll: uniform(-3, 3),
    rest: false,
    stillT: FRACTION,
    sndT: FRACTION,
    cA: false,
    cB: false,
    age: FRACTION,
    wk: FRACTION,
  };
}

const KICKED = 9; // m/s at most

/** `J`: N s at s, 0 end A .. 1 end B. `roll`: rad/s about its axis at most, either way. */
export function looseKick(W: NpcWeapon, J: Vector3, s: number, roll = 0): void {
  const L = W.loose;
  if (!L) return;
  // A pistol bullet would move a shotgun 3 cm by its true mass; heavy ones still move less.
  const m = 0.7 * Math.sqrt(massOf(W));
  u.subVectors(L.B, L.A).normalize();
  v.copy(u).multiplyScalar(J.dot(u));
  w.subVectors(J, v);
  for (const [end, k] of [[L.vA, 2 - 2 * s] as const, [L.vB, 2 * s] as const]) {
    end
      .addScaledVector(v, 1 / m)
      .addScaledVector(w, k / m)
      .clampLength(0, KICKED);
  }
  L.roll += uniform(-roll / 2, roll / 2);
  wake(L);
}

function wake(L: LooseWeapon): void {
  L.rest = false;
  L.stillT = 0;
}

// ---- one frame

const STEP = 0.0085; // s
const MOST_STEPS = 4;
const LOST = -40; // m: out of the world
const WAKES = 0.2; // s

/** `h`: whose it was. */
export function looseTick(h: Human, W: NpcWeapon, dt: number): void {
  const L = W.loose;
  if (!L || dt <= 0) return;
  if (L.rest) {
    L.wk -= dt;
    if (L.wk > 0 || L.A.y < LOST) return;
  }
  const ends = armEnds(W);
  if (!ends || (L.rest && !isWoken(h, L, ends))) return;
  const n = Math.min(MOST_STEPS, Math.ceil(dt / STEP));
  L.sndT -= dt;
  L.cA = L.cB = false;
  const r = thickness(L, ends);
  if (L.age === 0) offFloor(h, L, ends.len, r);
  for (let i = 0; i < n; i++) substep(h, L, ends, r, dt / n);
  turnOntoFlank(L, dt);
  sleep(L, dt);
  pose(W, L, ends);
}

function isWoken(h: Human, L: LooseWeapon, { r }: WeaponEnds): boolean {
  L.wk = WAKES;
  v.copy(L.A);
  w.copy(L.B);
  againstBodies(h, L, r);
  if (v.distanceTo(L.A) <= 1e-4 && w.distanceTo(L.B) <= 1e-4) return false;
  wake(L);
  return true;
}

/** m from its axis to what it rests on, as it lies now. */
function thickness({ A, B, side }: LooseWeapon, { r, rT, bat }: WeaponEnds): number {
  if (bat) return r;
  const sv = Math.min(1, Math.abs(side.y)); // 1 on its flank
  const level = Math.sqrt(Math.max(0, 1 - u.subVectors(B, A).normalize().y ** 2));
  return (r * sv + rT * Math.sqrt(1 - sv * sv)) * level + r * (1 - level);
}

function substep(h: Human, L: LooseWeapon, ends: WeaponEnds, r: number, hh: number): void {
  const { A, B, vA, vB, oA, oB } = L;
  oA.copy(A);
  oB.copy(B);
  vA.y -= pull() * hh;
  vB.y -= pull() * hh;
  A.addScaledVector(vA, hh);
  B.addScaledVector(vB, hh);
  v.subVectors(B, A);
  const length = v.length() || 1e-6;
  v.multiplyScalar((0.5 * (length - ends.len)) / length);
  A.add(v);
  B.sub(v);
  const sound = ends.bat ? 'hard' : 'metal';
  if (againstWorld(h, L, A, oA, vA, r, hh, sound)) L.cA = true;
  if (againstWorld(h, L, B, oB, vB, r, hh, sound)) L.cB = true;
  offWalls(h, L, ends.len, r);
  L.age += hh;
  againstBodies(h, L, r);
}

function turnOntoFlank(L: LooseWeapon, dt: number): void {
  const { side } = L;
  u.subVectors(L.B, L.A).normalize();
  side.addScaledVector(u, -side.dot(u));
  if (L.cA || L.cB) {
    v.set(0, 1, 0).addScaledVector(u, -u.y);
    if (v.length() >= 0.1) side.lerp(v.normalize().multiplyScalar(side.y < 0 ? -1 : 1), Math.min(1, 9 * dt));
    L.roll *= Math.exp(-10 * dt);
  } else if (Math.abs(L.roll) > 0.001) side.applyAxisAngle(u, L.roll * dt);
  side.addScaledVector(u, -side.dot(u));
  if (side.lengthSq() < 1e-8) side.set(-u.z, 0, u.x);
  side.normalize();
}

const STILL = 0.03; // m/s

function sleep(L: LooseWeapon, dt: number): void {
  const still = L.cA && L.cB && L.vA.length() < STILL && L.vB.length() < STILL;
  L.stillT = still ? L.stillT + dt : 0;
  if (L.stillT <= 0.35 && L.A.y >= LOST && L.B.y >= LOST) return;
  L.rest = true;
  L.vA.set(0, 0, 0);
  L.vB.set(0, 0, 0);
}

const axes = new Matrix4();

function pose(W: NpcWeapon, L: LooseWeapon, { a, bat }: WeaponEnds): void {
  const { mesh } = W;
  if (!mesh) return;
  u.subVectors(L.B, L.A).normalize();
  if (bat) axes.makeBasis(L.side, u, v.crossVectors(L.side, u));
  else {
    u.negate(); // the model's Z
    axes.makeBasis(L.side, v.crossVectors(u, L.side), u);
  }
  mesh.quaternion.setFromRotationMatrix(axes);
  mesh.position.copy(L.A).sub(v.copy(a).applyQuaternion(mesh.quaternion));
  W.dropAt.copy(L.A).add(L.B).multiplyScalar(0.5);
}
