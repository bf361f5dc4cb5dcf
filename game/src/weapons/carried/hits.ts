// hits.ts: bullets and blasts that reach the weapons of others, held or lying about.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Human } from '../../body/human/human';
import { isPerson } from '../../body/human/person';
import { P } from '../../body/skeleton/particles';
import { flat } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { ArmsHit, Game } from '../../game';
import { dropNow, knockWeapon } from './drop';
import { loseItem } from './equip';
import { fireOnce, muzzleOf } from './fire';
import { type GunKind, isGun } from './gun-table';
import { armEnds, looseKick } from './loose';
import { ASTATS, massOf, type NpcWeapon } from './record';
import { hitReflex } from './reflex-shots';
import { gunOf } from './shared-guns';

/** Bullets, blasts and blows know nothing of who carries what: they ask the hub. */
export function bindArms(game: Game): void {
  game.armsRay = rayArms;
  game.armsShot = shotArms;
  game.armsBlast = blastArms;
  game.armsHit = hitReflex;
  game.armsKnock = knockWeapon;
}

// ---- which weapon a bullet meets

const ITEM = 0.045; // m, radius of a throwable
const a = new Vector3();
const b = new Vector3();
const v = new Vector3();
const w = new Vector3();

/** Along the unit vector d. `skip`: whose hands are passed over; `self` is never hit. */
function rayArms(
  { creatures }: Game,
  o: Vector3,
  d: Vector3,
  maxT: number,
  skip?: Set<Creature> | null,
  self?: NpcWeapon | null,
): ArmsHit | null {
  let hit: ArmsHit | null = null;
  let nearest = maxT;
  for (let n = 0; n < creatures.length; n++) {
    const h = creatures[n];
    const W = h.wpn;
    if (!W?.mesh || W === self || (!W.dropped && skip?.has(h))) continue;
    v.subVectors(W.mesh.position, o);
    const tc = v.dot(d);
    if (tc < -1 || tc > nearest + 1 || v.lengthSq() - tc * tc > 1) continue;
    const thick = segmentOf(W);
    if (thick < 0) continue;
    const s = nearestShare(o, d);
    v.copy(a).addScaledVector(b, s).sub(o);
    const t = v.dot(d);
    if (t < 0 || t > nearest || v.addScaledVector(d, -t).length() > thick) continue;
    nearest = t;
    hit = { t, h, W, s };
  }
  return hit;
}

/** Writes one end to `a`, and the way to the other to `b`. Returns how thick it is, m; -1 while it has no shape. */
function segmentOf(W: NpcWeapon): number {
  const { mesh } = W;
  if (!mesh) return -1;
  if (W.kind === 'thrown') {
    a.copy(mesh.position);
    b.set(0, 0, 0);
    return ITEM;
  }
  const ends = armEnds(W);
  if (!ends) return -1;
  a.copy(ends.a).applyQuaternion(mesh.quaternion).add(mesh.position);
  b.copy(ends.b).applyQuaternion(mesh.quaternion).add(mesh.position).sub(a);
  return ends.rHit;
}

/** 0..1 along the segment, where it comes nearest to the ray. */
function nearestShare(o: Vector3, d: Vector3): number {
  w.subVectors(o, a);
  const bd = b.dot(d);
  const square = b.lengthSq() - bd * bd;
  if (square < 1e-10) return 0.5 * Math.min(1, b.lengthSq() * 1e9);
  return Math.max(0, Math.min(1, (w.dot(b) - w.dot(d) * bd) / square));
}

// ---- a bullet strikes it

const J = new Vector3();
const muzzle = new Vector3();

/** `mom`: N s along d. `by`: who fired, if not the player. True: the bullet flies on. */
function shotArms({ h, W, s }: ArmsHit, p: Vector3, d: Vector3, mom: number, by?: Creature): boolean {
  if (!isPerson(h) || !W.mesh) return false;
  const { game } = h;
  ASTATS.armHits++;
  game.lastTouched = h;
  if (W.kind === 'thrown') return strikeItem(h, W, p, d, by);
  game.audio.impact('metal', p);
  J.copy(d).multiplyScalar(0.55 * mom);
  const size = J.length();
  const lay = W.dropped;
  // It can't be driven into the ground: there it slides and hops.
  if (lay && (W.loose?.cA || W.loose?.cB)) J.y = flat(J.x, J.z) * uniform(0.3, 0.65);
  else J.y += size * uniform(0.12, 0.32);
  if (lay) looseKick(W, J, s, 4);
  else {
    shotOut(h, W, d, mom, s);
    h.brain.onHit(p, false, by);
  }
  if (isGun(W.kind) && W.ammo > 0 && chance(GOES_OFF[W.kind] * (lay ? 1 : 0.7))) goOff(h, W, W.kind);
  return false;
}

function shotOut(h: Human, W: NpcWeapon, d: Vector3, mom: number, s: number): void {
  const { rag, def } = h;
  const k = 0.6 * mom;
  rag.impulse(P.HAND_R, k * d.x, k * d.y + 0.3 * def.MASS[P.HAND_R], k * d.z, 1 / S.sim.physicsHz);
  h.flinch = Math.max(h.flinch, 0.7);
  W.why = 'shotOut';
  dropNow(h, J, s);
}

/** Of a loaded gun on the ground that a bullet strikes. */
const GOES_OFF: Readonly<Record<GunKind, number>> = {
  glock: 0.14,
  revolver: 0.1,
  uzi: 0.2,
  mp5: 0.12,
  shotgun: 0.12,
  ak: 0.18,
  ar: 0.16,
};

function goOff(h: Human, W: NpcWeapon, kind: GunKind): void {
  if (!W.mesh) return;
  W.mesh.updateMatrixWorld(true);
  muzzle.copy(muzzleOf(W));
  v.set(0, 0, -1).applyQuaternion(W.mesh.quaternion);
  fireOnce(h, kind, muzzle, w.copy(muzzle).addScaledVector(v, 60), 0.3, {
    noSkip: true,
    self: W,
    noRecoil: true,
  });
  W.ammo--;
  ASTATS.dropFire++;
  const { bulletMass, muzzleVelocity } = gunOf(h.game, kind).W;
  const m = massOf(W);
  // The slide takes half of the recoil; the rest as by the gun's true mass, for which `looseKick` takes another.
  const k = (0.5 * 0.7 * Math.sqrt(m)) / m;
  v.set(0, 0, -1).applyQuaternion(W.mesh.quaternion);
  looseKick(W, v.multiplyScalar(-bulletMass * muzzleVelocity * k), 0.3, 2);
}

const SPEED = new Vector3();

function strikeItem(h: Human, W: NpcWeapon, p: Vector3, d: Vector3, by?: Creature): boolean {
  const { grenades, audio } = h.game;
  const { item, mesh } = W;
  if (!item || !mesh) return false;
  const at = w.copy(mesh.position);
  loseItem(h, W);
  if (item === 'frag') {
    grenades.spawn(at, SPEED.set(0, 0, 0), uniform(0.01, 0.03), 'frag');
    return false;
  }
  if (item === 'rock') {
    grenades.spawn(at, SPEED.copy(d).multiplyScalar(4).setY(1.5), Number.POSITIVE_INFINITY, 'rock');
    audio.impact('hard', p);
    return false;
  }
  const bottle = grenades.spawn(at, SPEED.copy(d).multiplyScalar(0.6), Number.POSITIVE_INFINITY, 'molotov', {
    inert: true,
  });
  bottle.hitC = h;
  bottle.hitI = P.HAND_R;
  grenades._shatter(bottle);
  h.brain.onHit(p, false, by);
  return true;
}

// ---- blasts

const REACH = 8; // m

/** OP: kPa at d m. Weapons in hands go where the body goes. */
function blastArms({ creatures }: Game, centre: Vector3, OP: (d: number) => number): void {
  for (const { wpn: W } of creatures) {
    if (!W?.mesh || !W.dropped || !W.loose) continue;
    v.subVectors(W.mesh.position, centre);
    const far = v.length();
    const kPa = far > REACH ? 0 : OP(far);
    if (kPa < 8) continue;
    const m = massOf(W);
    v.y = 0;
    if (v.lengthSq() < 1e-8) v.set(1, 0, 0);
    v.normalize().setY(0.6);
    v.multiplyScalar(m * Math.min(14, (0.12 * kPa) / m));
    const { A, B } = W.loose;
    looseKick(W, v, A.distanceTo(centre) < B.distanceTo(centre) ? 0.3 : 0.7, 10);
  }
}
