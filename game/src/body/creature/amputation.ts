// amputation.ts: limbs, heads and trunks that come off, and what becomes of the pieces.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { RopeEnd } from '../../handling/rope/ends';
import { armorSever } from '../armor/severed';
import { yoxiHairOn } from '../design/wear-hair';
import { fromRest, particleAt } from '../health/rest-places';
import { partInsides } from '../insides/parted';
import { BODY_LOOPS, Viscera } from '../insides/viscera';
import { takeOut } from '../ragdoll/gone';
import type { Particle, SkinBone } from '../shape/body-def';
import { BELLY, type CutPlane, cutPlane } from '../skin/cut-plane';
import { sliceSkin } from '../skin/slice-skin';
import { worldDirToRest, worldToRest } from './bone-space';
import type { Creature } from './creature';
import { WOUND, type Wound } from './wounds';

/** Cuts the body at point ci; see Creature.sever. `dir` and `at`: the way and the place that the cause struck. */
export function sever(
  c: Creature,
  ci: number,
  dir: Vector3 | null,
  speed: number,
  at: Vector3 | null,
): boolean {
  const { def, rag, phys, game } = c;
  if (rag.severed[ci] || c.invuln || !S.fx.dismember) return false;
  // From the pose as it was: the ragdoll lets the piece go.
  const plane = isCutFree(c, ci) ? planeThrough(c, ci, dir, at) : null;
  if (!rag.sever(ci)) return false;

  game.audio.sever(at ?? particleAt(c, def.BONE_PARTICLES[def.CUT_BONES[ci][0]][0]));
  partCovers(c, ci, plane);
  leaveWounds(c);
  const face = plane?.p ?? new Vector3().fromArray(def.CUT_INFO[ci].at);
  const [stump, piece] = openFaces(c, ci, face);
  game.blood.severSpray(c, stump, piece);
  if (dir && speed > 0) throwPiece(c, ci, dir, speed);

  if (ci === def.CUT_NECK) phys.kill('decapitation');
  if (ci === def.CUT_TORSO) partTrunk(c, face.y, stump, piece);
  c.structVer++;
  c.onSevered(ci);
  return true;
}

/** People's limbs may be set to part at mid-shaft only, where faces are ready; the trunk never does. */
function isCutFree({ def }: Creature, ci: number): boolean {
  const fixed = 'freeCut' in S.body && S.body.freeCut === false;
  return !fixed || def.kind !== 'human' || def.CUTS[ci].axis !== undefined;
}

function planeThrough(c: Creature, ci: number, dir: Vector3 | null, at: Vector3 | null): CutPlane {
  const { def } = c;
  const { skin } = def.CUTS[ci];
  // A bent trunk maps a point at the chest badly through the pelvis.
  const bone = skin && at ? nearestOf(c, skin, at) : def.CUT_BONES[ci][0];
  const toRest = (v: Vector3, convert: typeof worldToRest) =>
    new Vector3().fromArray(convert(c, bone, v.x, v.y, v.z, new Float32Array(3)));
  return cutPlane(def, ci, at && toRest(at, worldToRest), dir && toRest(dir, worldDirToRest));
}

function nearestOf({ rag: { frames } }: Creature, bones: readonly SkinBone[], at: Vector3): SkinBone {
  const origin = new Vector3();
  const distance = (b: SkinBone) => origin.fromArray(frames, 16 * b + 12).distanceToSquared(at);
  return bones.reduce((best, b) => (distance(b) < distance(best) ? b : best));
}

/** Parts the skin and what is worn over it. */
function partCovers(c: Creature, ci: number, plane: CutPlane | null): void {
  if (plane) sliceSkin(c, ci, plane);
  c.vrm?.onCut(ci, plane ?? cutPlane(c.def, ci, null, null));
  armorSever(c, ci, plane);
  if (ci === c.def.CUT_NECK) yoxiHairOn(c);
  partInsides(c.mats.u, c.def, ci, plane);
  c.cutMask |= 1 << ci;
  c.mats.u.uCutMask.value = c.cutMask;
}

// ---- wounds

const OLD_WOUND_BLOOD = 60; // ml that a wound made before can still take from the piece

/** Wounds on what has come off no longer drain the body. */
function leaveWounds(c: Creature): void {
  for (const w of c.wounds) {
    if (w.detached || !c._onPiece(w.bone)) continue;
    w.detached = true;
    w.budget = Math.min(w.budget ?? OLD_WOUND_BLOOD, OLD_WOUND_BLOOD);
    for (const injury of c.phys.injuries) if (injury.wound === w) injury.bleed = 0;
  }
}

/** The wounds of both cut faces, whose centre lies at `face` in the rest pose. */
function openFaces(c: Creature, ci: number, face: Vector3): [stump: Wound, piece: Wound] {
  const { def, phys } = c;
  const [near, far] = def.CUT_BONES[ci];
  const p = fromRest(c, near, face);
  const q = fromRest(c, far, face);
  const n = alongBone(c, ci, near);
  const m = alongBone(c, ci, far).negate();
  const stump = c.addWound(near, p.x, p.y, p.z, n.x, n.y, n.z, WOUND.STUMP, 0.01, { arterial: true });
  const { key, bleed } = def.CUT_INFO[ci];
  phys.addBleed('artery', key, bleed, false, stump, 1.2);
  phys.addBleed('tissue', 'a.muscle', 2, false, stump, 0.4);
  phys.addPlain('amputation', `a.cut_${def.CUTS[ci].id}`, 1.4);

  const budget = ci === def.CUT_TORSO ? 1200 : ci === def.CUT_NECK ? 450 : uniform(90, 150);
  const piece = c.addWound(far, q.x, q.y, q.z, m.x, m.y, m.z, WOUND.STUMP, 0.01, {
    detached: true,
    budget,
    rate: 1.5,
  });
  return [stump, piece];
}

/**
 * A bone's axis in the direction of the piece. The way from one face to the other would not do: before they part, it is
 * nothing but the bend between both bones, which in a trunk points anywhere.
 */
function alongBone({ rag: { frames }, def }: Creature, ci: number, bone: SkinBone): Vector3 {
  const y = new Vector3().fromArray(frames, 16 * bone + 4).normalize();
  return def.CUTS[ci].long < 0 ? y : y.negate(); // Y runs up the spine, and up every limb toward the trunk
}

function partTrunk(c: Creature, height: number, stump: Wound, piece: Wound): void {
  const { phys, viscera } = c;
  phys.kill('transection');
  if (height >= BELLY) {
    phys.lungL = phys.lungR = 0;
    return;
  }
  for (const w of [stump, piece]) {
    if (Viscera.canSpawn() && viscera.length < BODY_LOOPS) viscera.push(new Viscera(c, w, uniform(0.7, 1.1)));
  }
  phys.organ.intestine = 0;
  phys.addBleed('organ', 'a.intestine', 3, false, stump, 1);
}

// ---- pieces

/** What came off with cut ci, without smaller pieces that had come off it before and may lie far away. */
const pieceOf = ({ def, rag }: Creature, ci: number): Particle[] =>
  def.CUTS[ci].piece.filter((i) => rag.detached[i] === ci + 1);

function throwPiece(c: Creature, ci: number, dir: Vector3, speed: number): void {
  const { x, y, z } = dir;
  const h = 1 / S.sim.physicsHz;
  for (const i of pieceOf(c, ci)) {
    const m = c.def.MASS[i];
    c.rag.impulse(i, m * speed * x, m * (speed * y + 1.5), m * speed * z, h);
  }
}

export function launchPiece(c: Creature, ci: number, vx: number, vy: number, vz: number, spin: number): void {
  const { rag, def } = c;
  const piece = pieceOf(c, ci);
  const mass = piece.reduce((sum, i) => sum + def.MASS[i], 0);
  if (mass <= 0) return;
  const centre = new Vector3();
  for (const i of piece) centre.addScaledVector(particleAt(c, i), def.MASS[i] / mass);

  // End over end, never about its own long axis.
  const axis = particleAt(c, piece.at(-1)!).sub(particleAt(c, piece[0]));
  const turn = axis.cross(new Vector3().random().subScalar(0.5)).setLength(spin);
  for (const i of piece) {
    const at = particleAt(c, i);
    const u = turn.clone().cross(at.clone().sub(centre));
    u.x += vx;
    u.y += vy;
    u.z += vz;
    at.addScaledVector(u, -1 / S.sim.physicsHz).toArray(rag.px, 3 * i);
  }
  rag.wake();
}

export function erasePiece(c: Creature, d: number, ox: number, oy: number, oz: number): boolean | null {
  const { def, rag } = c;
  c.sharkEaten ??= new Uint8Array(def.NP);
  const gone = c.sharkEaten;
  const taken: Particle[] = [];
  for (let i = 0; i < def.NP; i++) if (!gone[i] && (d < 0 || rag.detached[i] === d)) taken.push(i);
  if (taken.length === 0) return null;

  for (const i of taken) gone[i] = 1;
  takeOut(rag, gone);
  if (rag.grabI >= 0 && gone[rag.grabI]) rag.grabI = -1;
  untie(c, gone);
  hideBones(c, gone, d);
  park(c, taken, new Vector3(ox, oy, oz));
  rag.wake();
  return gone.every((eaten, i) => eaten || rag.attached[i]);
}

/** Ropes and chains would else be dragged along to where it is put, with whoever hangs on their other end. */
function untie(c: Creature, gone: Uint8Array): void {
  const { ropes, restraints } = c.game;
  const held = (end: RopeEnd) => end.k === 'body' && end.c === c && gone[end.i] === 1;
  for (const rope of [...(ropes?.list ?? [])]) if (held(rope.a) || held(rope.b)) ropes._remove(rope);
  for (const w of [...(restraints?.weights ?? [])]) if (w.c === c && gone[w.i]) restraints.removeWeight(w);
}

/** Draws the bones of what is gone as a point: at the stump, so that it closes, else where they are. */
function hideBones(c: Creature, gone: Uint8Array, d: number): void {
  const { def } = c;
  c.sharkBones ??= new Map();
  const hidden = c.sharkBones;
  const [stump, piece] = d > 0 ? def.CUT_BONES[d - 1] : [-1, -1];
  for (let b = 0; b < def.NB; b++) {
    const particles = def.BONE_PARTICLES[b];
    const isGone = gone[particles.at(-1)!] && (gone[particles[0]] || b === piece);
    if (isGone && !hidden.has(b)) hidden.set(b, stump >= 0 && !hidden.has(stump) ? stump : b);
  }
  for (const w of c.wounds) if (w.detached && hidden.has(w.bone)) w.budget = 0;
}

/** Moves particles as one block, at rest, with their middle to the point. */
function park(c: Creature, particles: readonly Particle[], to: Vector3): void {
  const { x, px } = c.rag;
  const shift = to.clone();
  for (const i of particles) shift.addScaledVector(particleAt(c, i), -1 / particles.length);
  for (const i of particles) {
    const at = particleAt(c, i).add(shift);
    at.toArray(x, 3 * i);
    at.toArray(px, 3 * i);
  }
}

/** Whether a skin bone hangs on a severed piece. Both halves of a parted trunk count as the body. */
export function onPiece(c: Creature, bone: SkinBone): boolean {
  const piece = c.rag.detached[c.def.BONE_PARTICLES[bone].at(-1)!];
  return piece !== 0 && piece !== (c.def.CUT_TORSO ?? -1) + 1;
}
