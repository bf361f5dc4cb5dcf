// reactions.ts: what a hit, a lost leg or a push does to an animal.

import { Vector3 } from 'three';
import { clamp, flat } from '../../core/maths';
import type { ShoveKind } from '../creature/brain-stimuli';
import { rootOf } from '../creature/points';
import type { ShotFx } from '../creature/shots';
import type { Particle } from '../shape/body-def';
import type { Animal } from './animal';
import { Q } from './quadruped/particles';
import { USELESS } from './states';

const from = new Vector3();

export function onShot(a: Animal, fx: ShotFx, d: Vector3, J: number): void {
  const { game, loco } = a;
  loco.hitV = Math.min(0.08, 0.01 * J) * loco.Z.H;
  loco.hitDir.set(d.x, 0, d.z).normalize();
  if (fx.by) rootOf(fx.by, from);
  else if (game.player) from.copy(game.player.position);
  else from.copy(fx.entry).addScaledVector(d, -10);
  a.brain.onHit(from.setY(1.5), fx.frag, fx.by);
}

const FELLS = 2.6; // m/s
const REELS = 0.35; // s for each m/s

/** Muscles that hold a pose would swallow the push: its legs carry it along until they have caught it, or give way. */
export function onBlast(a: Animal, way: Vector3, s: number): void {
  const { loco } = a;
  if (loco.mode !== 'stand' || !a.alive) return;
  if (s > FELLS) {
    a.setState('fallen');
    return;
  }
  loco.vel.addScaledVector(way, s);
  loco.hitDir.copy(way);
  loco.hitV = Math.max(loco.hitV, 0.06 * s * loco.Z.H);
  a._reels = Math.max(a._reels, REELS * s);
}

const YIELDS = 0.7; // share of a blow that a leg feels whose joints give way

/** Who runs with a leg into a step or beam trips over it: the leg folds, and hardly ever breaks. */
export const felt = ({ phys, rag }: Animal, part: Particle): number =>
  part >= Q.ELB_L && !rag.wallFloor && phys.conscious > 0.5 ? YIELDS : 1;

const LEG_CUTS = 8;

export function onSevered(a: Animal, ci: number): void {
  let good = 0; // before this cut
  for (let leg = 0; leg < 4; leg++) if (a.caps.leg[leg] > USELESS) good++;
  if (ci < LEG_CUTS && a.state !== 'dead' && good < 3) a.setState('fallen');
  a.brain.onTrauma(1);
}

export function onShove(a: Animal, dx: number, dz: number, s: number, kind: ShoveKind): void {
  const { vel, mode, Z } = a.loco;
  if (kind !== 'body' || mode !== 'stand' || !a.alive) return;
  const length = flat(dx, dz) || 1;
  const [ux, uz] = [dx / length, dz / length];
  const walksOff = (0.35 + 0.55 * s) * clamp(0.56 / Z.H, 0.3, 1.4); // m/s
  const missing = walksOff - (vel.x * ux + vel.z * uz);
  if (missing <= 0) return;
  vel.x += 0.6 * missing * ux;
  vel.z += 0.6 * missing * uz;
}
