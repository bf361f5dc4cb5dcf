// gore.ts: what a close explosion tears off and open. Cutting a skin takes milliseconds, so it is done in the frames
// after the explosion: first every limb, while the bodies are still near the ground, then bellies and holes.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { WOUND } from '../../body/creature/wounds';
import { type SkinHit, traceSkin } from '../../body/health/ballistics';
import type { Particle } from '../../body/shape/body-def';
import { clamp, clamp01 } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import type { Game, Job } from '../../game';
import type { Blast } from './explosion';

const LIMBS_OFF = 1800; // kPa
const TRUNK_OFF = 9000;

/** A body beside an explosion, until nothing more is torn. */
interface Torn {
  readonly game: Game;
  readonly c: Creature;
  readonly blast: Blast;
  readonly centre: Vector3; // moves along with the body
  readonly root: Vector3; // where the body was when it last did
}

/** `root`: where the body was before the blast moved it. Who was shielded keeps everything. */
export function queueGore(game: Game, blast: Blast, c: Creature, root: Vector3, shielded: boolean): void {
  if (shielded) return;
  const torn: Torn = { game, c, blast, centre: blast.centre.clone(), root };
  const { later } = game;
  const cut: Job = () => tearOff(torn, 0, false);
  cut.cut = true;
  const others = later.findIndex((job) => !job.cut);
  later.splice(others < 0 ? later.length : others, 0, cut);
  later.push(
    () => openBelly(torn),
    () => openCavities(torn),
  );
}

const now = new Vector3();
const way = new Vector3();
const a = new Vector3();
const b = new Vector3();

/** False once the body is gone. By now the blast has moved it: the centre keeps its place beside it. */
function follow({ game, c, centre, root }: Torn): boolean {
  if (!game.creatures.includes(c)) return false;
  rootOf(c, now);
  centre.add(now).sub(root);
  root.copy(now);
  return true;
}

// ---- what comes off

/** One cut each time: the rest waits at the head of the queue. */
function tearOff(torn: Torn, from: number, trunkDone: boolean): void {
  if (!follow(torn)) return;
  const { game, c } = torn;
  if (!trunkDone && tearTrunk(torn)) {
    game.later.unshift(() => tearOff(torn, 0, true));
    return;
  }
  for (let ci = from; ci < c.def.CUTS.length; ci++) {
    if (!tearLimb(torn, ci)) continue;
    game.later.unshift(() => tearOff(torn, ci + 1, true));
    return;
  }
}

function tearTrunk({ c, blast, centre }: Torn): boolean {
  const { CUT_TORSO, ROOT, NECK } = c.def;
  if (CUT_TORSO === undefined || c.rag.severed[CUT_TORSO]) return false;
  nearestOnBone(c, ROOT, NECK, centre, 0.06, 0.64);
  const P = blast.OP(a.distanceTo(centre));
  if (P <= TRUNK_OFF || !chance(Math.min(0.8, (P - TRUNK_OFF) / 18_000 + 0.2))) return false;
  const D = away(a, centre);
  if (!c.sever(CUT_TORSO, D, Math.min(5, 0.0004 * P), a.clone())) return false;
  const speed = clamp(2 + 0.0004 * P, 3, 9) * uniform(0.8, 1.2);
  launch(c, CUT_TORSO, D.setY(Math.max(D.y, -0.2) + 0.3), speed, uniform(2, 6));
  return true;
}

function tearLimb({ c, blast, centre }: Torn, ci: number): boolean {
  const { CUTS, CUT_NECK, LONG_BONES } = c.def;
  const { long, piece } = CUTS[ci];
  if (c.rag.severed[ci] || ci === CUT_NECK || long < 0) return false;
  const { prox, mid, dist } = LONG_BONES[long];
  const middle = b.fromArray(c.rag.x, 3 * mid);
  const P = blast.OP(middle.distanceTo(centre));
  if (P <= LIMBS_OFF || !chance(Math.min(0.95, (P - LIMBS_OFF) / 3750 + 0.35))) return false;
  const D = away(middle, centre);
  nearestOnBone(c, prox, dist, centre, 0, 1);
  if (!c.sever(ci, D, Math.min(8, 0.004 * P), a.clone())) return false;

  const q = D.set(0, 0, 0);
  for (const i of piece) q.add(b.fromArray(c.rag.x, 3 * i));
  q.divideScalar(piece.length).sub(centre).normalize();
  const speed = clamp(5 + 0.003 * P, 6, 16) * uniform(0.8, 1.2);
  launch(c, ci, q.setY(Math.max(q.y, -0.3) + 0.35), speed, uniform(6, 18));
  return true;
}

const away = (p: Vector3, centre: Vector3) => {
  const D = p.clone().sub(centre);
  D.y += 0.2;
  return D.normalize();
};

function launch(c: Creature, ci: number, dir: Vector3, speed: number, spin: number): void {
  const { x, y, z } = dir.normalize().multiplyScalar(speed);
  c.launchPiece(ci, x, y, z, spin);
}

/** Writes `a`: the point of the bone nearest to p, between the shares lo and hi of its length. */
function nearestOnBone(c: Creature, i: Particle, j: Particle, p: Vector3, lo: number, hi: number): void {
  a.fromArray(c.rag.x, 3 * i);
  way.fromArray(c.rag.x, 3 * j).sub(a);
  const t = now.copy(p).sub(a).dot(way) / (way.lengthSq() || 1);
  a.addScaledVector(way, clamp(t, lo, hi));
}

// ---- what is opened

/** The wall of the belly splits where it faced the blast. */
function openBelly(torn: Torn): void {
  if (!follow(torn)) return;
  const { c, centre } = torn;
  const far = now.fromArray(c.rag.x, 3 * c.def.CORE).distanceTo(centre);
  if (!c.def.gutAt || !chance(0.65 * (1 - far))) return;
  const skin = firstSkin(c, centre, c.def.CORE);
  if (!skin) return;
  const { bone, nx, ny, nz } = skin;
  const across = new Vector3(-way.z, 0, way.x).normalize();
  const w = c.gash(bone, a.x, a.y, a.z, nx, ny, nz, across, uniform(0.05, 0.09), 0.012);
  c.eviscerate(w, uniform(0.7, 1.1));
}

function openCavities(torn: Torn): void {
  if (!follow(torn)) return;
  const { c, centre, blast } = torn;
  const { CHEST, CORE, HEAD, HEAD_BONE } = c.def;
  const reach = 0.9 * blast.big;
  for (const i of [CHEST, CORE, HEAD]) {
    const far = now.fromArray(c.rag.x, 3 * i).distanceTo(centre);
    const near = clamp01(1 - far / reach);
    if (near === 0 || !chance(0.75 * near)) continue;
    const skin = firstSkin(c, centre, i);
    if (!skin) continue;
    const { bone, nx, ny, nz } = skin;
    const head = bone === HEAD_BONE;
    const w = c.addWound(bone, a.x, a.y, a.z, nx, ny, nz, WOUND.FRAGMENT, 0.008);
    c.addCavity(w, head, (head ? 0.03 : 0.035) + 0.05 * near);
  }
}

/** Where the way to particle i meets the skin, written to `a`; that way to `way`. */
function firstSkin(c: Creature, centre: Vector3, i: Particle): SkinHit | null {
  way.fromArray(c.rag.x, 3 * i).sub(centre);
  const far = way.length();
  if (far === 0) return null;
  way.divideScalar(far);
  const [hit] = traceSkin(c, centre.x, centre.y, centre.z, way.x, way.y, way.z, far + 0.5);
  if (!hit) return null;
  a.copy(centre).addScaledVector(way, hit.t);
  return hit;
}
