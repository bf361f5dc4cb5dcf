// gore.ts: what a close explosion tears off and open. Cutting a skin takes milliseconds, so it is done in the frames
// after the explosion: first every limb, while the bodies are still near the ground, then bellies and holes.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { WOUND } from '../../body/creature/wounds';
import { type SkinHit, traceSkin } from '../../body/health/ballistics';
import type { Particle } from '../../body/shape/body-def';
import { keepSpare } from '../../body/skin/skin-draft';
import { clamp, clamp01 } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import type { Game, Job } from '../../game';
import type { Blast } from './explosion';
import { putOff } from './put-off';

const LIMBS_OFF = 1800; // kPa
const TRUNK_OFF = 9000;
const TRUNK_CUT = [0.06, 0.64] as const; // shares of the way from hips to neck

/** A body beside an explosion, until nothing more is torn. What will be is settled at once, from where the body stood. */
interface Torn {
  readonly game: Game;
  readonly c: Creature;
  readonly centre: Vector3; // moves along with the body
  readonly root: Vector3; // where the body was when it last did
  readonly off: Tear[]; // still to come off
  readonly belly: boolean; // is opened
  readonly holes: readonly Hole[];
}

interface Tear {
  readonly ci: number; // of the body's cuts
  readonly P: number; // kPa
}

interface Hole {
  readonly i: Particle; // under it
  readonly near: number; // 0..1
}

/** `root`: where the body was before the blast moved it. Who was shielded keeps everything. */
export function queueGore(game: Game, blast: Blast, c: Creature, root: Vector3, shielded: boolean): void {
  if (shielded) return;
  const { centre } = blast;
  const off = [...trunkOff(c, blast), ...limbsOff(c, blast)];
  const holes = holesIn(c, blast);
  const belly = bellyOpens(c, centre);
  if (off.length === 0 && holes.length === 0 && !belly) return; // like all who are some way off
  const torn: Torn = { game, c, centre: centre.clone(), root, off, belly, holes };
  const cut: Job = () => tearOff(torn);
  cut.cut = true;
  putOff(game, [cut]);
  game.later.push(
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

// ---- what is torn: once the queue comes to a body, its limbs have flown different ways from the charge

function trunkOff(c: Creature, { centre, OP }: Blast): Tear[] {
  const { CUT_TORSO, ROOT, NECK } = c.def;
  if (CUT_TORSO === undefined) return [];
  nearestOnBone(c, ROOT, NECK, centre, ...TRUNK_CUT);
  const P = OP(a.distanceTo(centre));
  const tears = P > TRUNK_OFF && chance(Math.min(0.8, (P - TRUNK_OFF) / 18_000 + 0.2));
  return tears ? [{ ci: CUT_TORSO, P }] : [];
}

function limbsOff({ rag, def }: Creature, { centre, OP }: Blast): Tear[] {
  return def.CUTS.flatMap(({ long }, ci) => {
    if (ci === def.CUT_NECK || long < 0) return [];
    const P = OP(a.fromArray(rag.x, 3 * def.LONG_BONES[long].mid).distanceTo(centre));
    return P > LIMBS_OFF && chance(Math.min(0.95, (P - LIMBS_OFF) / 3750 + 0.35)) ? [{ ci, P }] : [];
  });
}

function bellyOpens({ rag, def }: Creature, centre: Vector3): boolean {
  return Boolean(def.gutAt) && chance(0.65 * (1 - a.fromArray(rag.x, 3 * def.CORE).distanceTo(centre)));
}

function holesIn({ rag, def }: Creature, { centre, big }: Blast): Hole[] {
  return [def.CHEST, def.CORE, def.HEAD].flatMap((i) => {
    const near = clamp01(1 - a.fromArray(rag.x, 3 * i).distanceTo(centre) / (0.9 * big));
    return near > 0 && chance(0.75 * near) ? [{ i, near }] : [];
  });
}

// ---- what comes off

/** One cut each time: the rest waits at the head of the queue. */
function tearOff(torn: Torn): void {
  if (!follow(torn)) return;
  for (let tear = torn.off.shift(); tear; tear = torn.off.shift()) {
    const isTrunk = tear.ci === torn.c.def.CUT_TORSO;
    if (!(isTrunk ? tearTrunk(torn, tear) : tearLimb(torn, tear))) continue;
    const { later, creatures } = torn.game;
    later.unshift(() => tearOff(torn));
    if (torn.off.length === 0) later.push(() => keepSpare(creatures));
    return;
  }
}

function tearTrunk({ c, centre }: Torn, { ci, P }: Tear): boolean {
  nearestOnBone(c, c.def.ROOT, c.def.NECK, centre, ...TRUNK_CUT);
  const D = away(a, centre);
  if (!c.sever(ci, D, Math.min(5, 0.0004 * P), a.clone())) return false;
  const speed = clamp(2 + 0.0004 * P, 3, 9) * uniform(0.8, 1.2);
  launch(c, ci, D.setY(Math.max(D.y, -0.2) + 0.3), speed, uniform(2, 6));
  return true;
}

function tearLimb({ c, centre }: Torn, { ci, P }: Tear): boolean {
  const { long, piece } = c.def.CUTS[ci];
  const { prox, mid, dist } = c.def.LONG_BONES[long];
  const D = away(b.fromArray(c.rag.x, 3 * mid), centre);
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
  const { c, centre, belly } = torn;
  if (!belly || !follow(torn)) return;
  const skin = firstSkin(c, centre, c.def.CORE);
  if (!skin) return;
  const { bone, nx, ny, nz } = skin;
  const across = new Vector3(-way.z, 0, way.x).normalize();
  const w = c.gash(bone, a.x, a.y, a.z, nx, ny, nz, across, uniform(0.05, 0.09), 0.012);
  c.eviscerate(w, uniform(0.7, 1.1));
}

function openCavities(torn: Torn): void {
  if (torn.holes.length === 0 || !follow(torn)) return;
  const { c, centre } = torn;
  for (const { i, near } of torn.holes) {
    const skin = firstSkin(c, centre, i);
    if (!skin) continue;
    const { bone, nx, ny, nz } = skin;
    const head = bone === c.def.HEAD_BONE;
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
