// crushing.ts: who is under a box when it comes down.

import { Quaternion, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { injured } from '../../body/health/injured';
import type { Ragdoll } from '../../body/ragdoll/ragdoll';
import type { Particle } from '../../body/shape/body-def';
import type { ContainerBody } from './body';
import type { Containers } from './containers';

const LEVEL = 0.8; // downward part of its floor's normal: a box that rolls over somebody doesn't crush them
const SINKS = 0.05; // m/s: slower than that a load only sways
const LIFTED = 0.3; // m that free a pinned part,
const MOVED = 0.6; // and aside
const HOLDS = 0.6; // of the way back, each substep

/** A part of somebody under a box. */
export interface CrushPin {
  readonly i: Particle;
  readonly box: ContainerBody;
  readonly lx: number; // where in the box's frame it was caught
  readonly lz: number;
}

const at = new Vector3();
const local = new Vector3();
const turned = new Quaternion();
const FLAT = new Vector3(0, 0.2, 0);

/**
 * Asked in every constraint pass: only the first does harm. False for who has room below: they hang there, or lie beside
 * a box that is lifted.
 */
export function crush(C: Containers, b: ContainerBody, rag: Ragdoll, i: Particle): boolean {
  const c = rag.owner;
  const known = c && C.crushed.get(c);
  if (known?.some((pin) => pin.i === i)) return true;
  if (!isPressed(b, rag)) return false;
  if (!c || c.invuln || b.R.elements[4] < LEVEL) return true;
  const pins = known ?? [];
  at.fromArray(rag.x, 3 * i);
  local.subVectors(at, b.pos).applyQuaternion(turned.copy(b.quat).conjugate());
  pins.push({ i, box: b, lx: local.x, lz: local.z });
  C.crushed.set(c, pins); // before the blow: what it sets off may ask again
  const falls = Math.max(0, -(b.holdBy ?? b).vel.y);
  c._impactZone = 'crush';
  c._applyImpact(24 + Math.min(20, 1.5 * falls), i);
  harm(c, i);
  return true;
}

/** Between the box and something solid. What the crane holds presses nobody while it hangs still or rises. */
function isPressed({ holdBy }: ContainerBody, { _air, wet, _prevC }: Ragdoll): boolean {
  if (holdBy && holdBy.vel.y > -SINKS) return false;
  return _air === 0 && (wet === 0 || _prevC.some(Boolean));
}

/** What several tonnes do beyond the blow, which has broken bones and burst what bursts. */
function harm(c: Creature, i: Particle): void {
  const { def, phys, game, rag } = c;
  if (i === def.CHEST || i === def.CORE || i === def.ROOT) {
    if (!injured(c, 'artery', 'a.crush')) phys.addBleed('artery', 'a.crush', 60, true, null, 0.4);
    phys.lungL = phys.lungR = 0;
  }
  const isHead = i === def.HEAD || i === def.MOUTH;
  if (isHead) {
    phys.brainDamage = 1;
    phys.brainHit = true;
  }
  if ((isHead || i === def.CHEST) && !phys.dead) phys.kill('crush');
  at.y = 0.05 + game.world.groundAt(at.x, at.z, at.y);
  game.blood?.spray(at, FLAT, 40, 1.5, 4, 1, 0.004, 0.014, 0, 0, c.id + 1);
  game.audio?.crack(at, true);
  rag.wake();
}

/** Once a substep: what is under a box stays there until it is lifted or moved off. */
export function holdCrushed({ crushed, game }: Containers): void {
  for (const [c, pins] of crushed) {
    for (let n = pins.length - 1; n >= 0; n--) if (!hold(c.rag, pins[n])) pins.splice(n, 1);
    if (pins.length === 0 || !game.creatures.includes(c)) crushed.delete(c);
  }
}

function hold({ x, px }: Ragdoll, { i, box, lx, lz }: CrushPin): boolean {
  const k = 3 * i;
  at.set(lx, -box.half.y, lz).applyMatrix3(box.R).add(box.pos);
  const dx = at.x - x[k];
  const dz = at.z - x[k + 2];
  if (at.y - x[k + 1] > LIFTED || dx * dx + dz * dz > MOVED * MOVED) return false;
  x[k] += HOLDS * dx;
  x[k + 2] += HOLDS * dz;
  px[k] = x[k];
  px[k + 1] = Math.max(px[k + 1], x[k + 1]);
  px[k + 2] = x[k + 2];
  return true;
}
