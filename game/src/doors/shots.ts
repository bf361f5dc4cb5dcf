// shots.ts: bullets, and the fragments of explosions, through doors and panes.

import { Vector3 } from 'three';
import { DROP } from '../body/health/fluids';
import { chance } from '../core/random';
import { strikeCarGlass } from './car-glass';
import type { Doors } from './doors';
import { markHole } from './leaf-marks';
import type { DoorHit, DoorPiece } from './records';
import { FRAME, GLASS } from './sheet/materials';
import { crackWindow } from './window-cracks';

const WEAR = 1 / 12; // hit points of a hinge or lock for each J
const PLATED = 0.5; // of the harm to the wood under them: else the third bullet would fly through the holes of the others
const OFF = 0.002; // m: a grain of dust that starts on a surface would count as inside it

const d = new Vector3(); // the way it flies, on the panel
const far = new Vector3(); // where it comes out
const out = new Vector3();
const at = new Vector3();

/** Copies of what the shared record holds: breaking a door asks for more rays. */
const lp = new Vector3();
const ln = new Vector3();
const wn = new Vector3();

export function shot(
  D: Doors,
  hit: DoorHit,
  p: Vector3,
  dir: Vector3,
  speed: number,
  mass: number,
  frag: boolean,
): number {
  const { door: e, cell, mat } = hit;
  const E = 0.5 * mass * speed * speed; // J
  const { x: u, y: v } = lp.copy(hit.lp);
  if (e.window) {
    crackWindow(D, e, u, v, frag ? 0.3 * E : E);
    return frag ? 0.3 : 0.85;
  }
  if (e.kind === 'carglass') return throughCarGlass(D, e, u, v, dir, E, frag);

  ln.copy(hit.ln);
  wn.copy(hit.wn);
  const glass = mat === GLASS;
  const k = passes(e, mat, E, frag);
  const J = mass * speed * (k === 0 ? 1 : glass ? 0.05 : 0.35) * (frag ? 0.5 : 1); // N s
  D.impulse(e, p.x, p.y, p.z, J * dir.x, J * dir.y, J * dir.z);
  if (glass) D.game.audio.glassCrack(p, 0.45);
  else pierce(D, e, p, dir, hit.t1 - hit.t, E, k > 0, frag);
  const zone = glass ? -1 : D._zone(e, lp);
  D._damageAt(e, cell, u, v, zone < 0 ? E : PLATED * E, { frag });
  D._queue(e.door, dir, glass ? 1.8 : 1.2);
  if (zone >= 0) D.damage(e, zone, E * WEAR * (frag ? 0.3 : 1)); // last: without its hinge, the door regroups at once
  return k;
}

/** Share of its speed that a bullet of E J keeps; 0 when it stays inside. */
function passes({ kind, sheet }: DoorPiece, mat: number, E: number, frag: boolean): number {
  if (mat === GLASS) return frag ? 0.5 : 0.93;
  if (sheet.bodyKind === 'frame' || mat === FRAME) return keeps(E, 260);
  if (kind === 'steel') {
    const pierces = E > 3200 || chance(Math.min(0.12, (E - 1200) / 9000));
    return pierces ? Math.sqrt(Math.max(0.05, (E - 1500) / E)) : 0;
  }
  if (frag) return chance(0.35) ? 0.6 : 0;
  return keeps(E, 90);
}

const keeps = (E: number, cost: number): number => Math.sqrt(Math.max(0, (E - cost) / Math.max(1, E)));

/** A vehicle may have thicker panes, which hold many a bullet. */
function throughCarGlass(
  D: Doors,
  e: DoorPiece,
  u: number,
  v: number,
  dir: Vector3,
  E: number,
  frag: boolean,
): number {
  const g = e.door.attach?.armor?.glass ?? 1;
  strikeCarGlass(D, e, u, v, ((frag ? 0.3 : 1) * E) / g, dir, false);
  if (g <= 1) return frag ? 0.4 : 0.9;
  if (frag) return chance(0.15) ? 0.3 : 0;
  return chance(0.75 - E / (900 * g)) ? 0 : 0.9 * Math.sqrt(Math.max(0.2, 1 - (160 * g) / E));
}

/** Its hole, or both, with what flies out of them. `deep`: m to where it would come out. */
function pierce(
  D: Doors,
  e: DoorPiece,
  p: Vector3,
  dir: Vector3,
  deep: number,
  E: number,
  through: boolean,
  frag: boolean,
): void {
  const steel = e.kind === 'steel';
  const r = frag ? 0.0035 : steel ? 0.005 : 0.006; // m
  markHole(D, e, lp, ln, r, frag ? 0.8 : 1);
  if (through) {
    d.copy(dir).transformDirection(e.inv);
    far.copy(lp).addScaledVector(d, deep);
    far.z = (Math.sign(d.z) * e.t) / 2;
    markHole(D, e, far, out.set(0, 0, Math.sign(d.z)), r * (steel ? 1.2 : 1.8), 1);
  }
  const { blood, audio } = D.game;
  if (!frag || chance(0.3)) {
    out.copy(wn).multiplyScalar(0.8).addScaledVector(dir, -0.3).normalize();
    at.copy(p).addScaledVector(wn, OFF);
    const [count, fast, large] = steel ? [4, 4, 0.006] : [9, 2.6, 0.012];
    blood.spray(at, out, frag ? 2 : count, 0.8, fast, 0.55, 0.003, large, 0, DROP.DUST);
    if (through && !steel) {
      at.copy(p).addScaledVector(dir, deep + 0.01);
      blood.spray(at, dir, 6, 1, 3, 0.45, 0.003, 0.014, 0, DROP.DUST);
    }
  }
  if (!frag) audio.door(steel ? 'hitSteel' : 'hitWood', p, e.kind, Math.min(1, E / 2000));
}
