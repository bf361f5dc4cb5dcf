// states.ts: the states of an animal, and what the body does on entering one. Each asks for a way to move: the gait, the
// get-up, or the pose that the body has.

import { findsNoFooting, isAdrift, isCarriedAlong } from '../ragdoll/rest';
import type { Animal } from './animal';
import { Q } from './quadruped/particles';
import { fallsTo } from './topple';

const ON_ITS_LEGS = [
  ...(['calm', 'alert', 'flee', 'charge', 'burning', 'hunt', 'eat'] as const),
  'maul', // holds a victim
  ...(['zwalk', 'zbite'] as const), // one of the turned walks, and holds a victim
] as const;

export type AnimalState =
  | (typeof ON_ITS_LEGS)[number]
  | 'getup'
  | 'drag' // pulls itself along with the legs that are left
  | 'paddle'
  | 'aclimb' // out of the water
  | 'fallen'
  | 'unconscious'
  | 'dead';

export const STANDS: ReadonlySet<string> = new Set(ON_ITS_LEGS);

/** In which the body gathers speed fast. */
export const HURRIES: ReadonlySet<string> = new Set(['flee', 'charge', 'hunt', 'maul', 'zbite']);

export const swims = ({ state }: Animal): boolean => state === 'paddle' || state === 'aclimb';

/** Capacity of a leg below which it carries nothing. */
export const USELESS = 0.35;

/** Asks for a state; nothing leads back from death. */
export function setState(a: Animal, s: AnimalState): void {
  if (s === a.state || a.state === 'dead') return;
  if ((s === 'getup' || s === 'drag') && isAloft(a)) return;
  if (s === 'fallen' && a.state === 'unconscious' && a.phys.conscious < 0.3) return; // a blow doesn't rouse it
  a.state = s;
  a.stateT = 0;
  const { caps, loco, rag, swimmer } = a;
  loco.drag.fill(false);
  if (loco.mode !== 'hold') a._falls = 0;
  if (!swims(a)) swimmer.rest();
  if (STANDS.has(s)) {
    if (loco.mode !== 'stand') standWhereItIs(a);
  } else if (s === 'getup') {
    lieDown(a);
    loco.startGetup(rag.x, 1 / (0.5 + 0.5 * Math.min(1, a.phys.motor)));
  } else if (s === 'drag') {
    lieDown(a);
    standWhereItIs(a);
    for (let leg = 0; leg < 4; leg++) loco.drag[leg] = caps.leg[leg] < USELESS;
  } else {
    if (swims(a)) {
      a._falls = 0; // on the shore it lies already
      swimmer.style = s === 'aclimb' ? 'climb' : 'paddle';
    } else if (loco.mode !== 'hold') a._falls = fallsTo(a);
    loco.mode = 'hold';
  }
}

/** Higher than it stands, and with nothing under it. */
function isAloft({ def, rag, world }: Animal): boolean {
  const o = 3 * Q.LUMBAR;
  const [x, y, z] = [rag.x[o], rag.x[o + 1], rag.x[o + 2]];
  const high = y - world.footingAt(x, z, y) > def.REST[o + 1];
  return (high && findsNoFooting(rag)) || isCarriedAlong(rag) || isAdrift(rag);
}

/** Lays the gait along the body, on the ground under it. */
function lieDown({ loco, rag, world }: Animal): void {
  const { x } = rag;
  const [rump, neck, loins] = [3 * Q.PELVIS, 3 * Q.NECK, 3 * Q.LUMBAR];
  loco.heading = Math.atan2(x[neck] - x[rump], x[neck + 2] - x[rump + 2]);
  loco.root.set(x[loins], world.footingAt(x[loins], x[loins + 2], x[loins + 1]), x[loins + 2]);
}

function standWhereItIs({ loco, rag }: Animal): void {
  const { x } = rag;
  loco.mode = 'stand';
  loco.root.x = x[3 * Q.LUMBAR];
  loco.root.z = x[3 * Q.LUMBAR + 2];
  loco.vel.set(0, 0, 0);
  loco.turn = 0;
  loco.adoptFeet(x);
  loco.blendFrom(x);
}
