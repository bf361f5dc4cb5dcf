// prints.ts: bloody hands and feet leave their prints, each fainter than the one before.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { BR, STAMP } from '../paint/brushes';
import type { BloodFX } from './blood-fx';
import { rnd } from './chances';
import { ANY_FACE, DOWN, mark, UP } from './mark';
import type { BodyWetness } from './wet-bodies';

/** What prints need to know of a body's walk. Events name the side on which they happened in this frame, or are -1. */
export interface Steps {
  readonly heading: number; // rad
  readonly mode?: string;
  readonly stepEvent?: number; // a foot came down
  readonly feet?: readonly { readonly pos: Vector3; readonly yaw?: number }[];
  readonly braceEvent?: number; // a hand was pressed on a wall or a table
  readonly braceN?: readonly Vector3[];
  readonly braceAnc?: readonly Vector3[];
  readonly braceTan?: readonly Vector3[];
  readonly handPlant?: number; // a crawling hand came down
}

const DRY = 0.12; // wetness of a hand that prints no longer

export function leavePrints(fx: BloodFX, c: Creature, b: BodyWetness): void {
  const { loco } = c;
  if (!loco) return;
  if (loco.braceEvent !== undefined && loco.braceEvent >= 0) leanOn(fx, c, b, loco, loco.braceEvent);
  if (loco.handPlant !== undefined && loco.handPlant >= 0) crawlOn(fx, c, b, loco, loco.handPlant);
  step(fx, c, b, loco);
}

const at = new Vector3();
const way = new Vector3();

const handWet = (b: BodyWetness, [wrist, hand]: readonly number[]) => Math.max(b.wet[wrist], b.wet[hand]);

function leanOn(fx: BloodFX, c: Creature, b: BodyWetness, loco: Steps, s: number): void {
  const pair = c.def.HANDS[s];
  const n = loco.braceN?.[s];
  const palm = loco.braceAnc?.[s];
  const along = loco.braceTan?.[s];
  if (!pair || !n || !palm || !along) return;
  const [wrist, hand] = pair;
  const wet = handWet(b, pair);
  if (wet <= DRY) return;
  const onTop = n.y > 0.7;
  at.copy(palm).addScaledVector(n, -0.004);
  if (onTop)
    way
      .fromArray(c.rag.x, 3 * wrist)
      .sub(palm)
      .negate()
      .setY(0);
  else way.copy(UP).addScaledVector(along, 0.6 * (rnd() - 0.5));
  const size = 0.9 + 0.2 * rnd();
  const long = 0.13 * size * (0.92 + 0.16 * rnd());
  const wide = 0.08 * size * (0.86 + 0.28 * rnd()); // fingers more or less apart
  mark(fx.surf, ANY_FACE, BR.STAMP, at, n, way, long, wide, 0.08 + 0.35 * wet, rnd(), 0, STAMP.HAND, s);
  if (!onTop) {
    if (rnd() < 0.45) {
      at.y -= 0.07; // it slides a little
      const amount = 0.12 * wet;
      mark(fx.surf, ANY_FACE, BR.STAMP, at, n, DOWN, 0.07, 0.06 * size, amount, rnd(), 0, STAMP.WIPE);
      at.y += 0.07;
    }
    at.y -= 0.05;
    if (wet > 0.6) fx._wallFeed(at, 0.4 + 0.4 * wet, n);
  }
  b.wet[hand] *= 0.6;
  b.wet[wrist] *= 0.7;
}

function crawlOn(fx: BloodFX, c: Creature, b: BodyWetness, { heading }: Steps, s: number): void {
  const pair = c.def.HANDS[s];
  if (!pair) return;
  const [wrist, hand] = pair;
  const wet = handWet(b, pair);
  if (wet <= DRY) return;
  at.fromArray(c.rag.x, 3 * wrist);
  at.y = fx.world.groundAt(at.x, at.z, at.y);
  forward(heading, at, 0.08);
  forward(heading + 0.7 * (rnd() - 0.5), way.set(0, 0, 0), 1);
  const long = 0.13 * (0.9 + 0.2 * rnd());
  const wide = 0.08 * (0.85 + 0.3 * rnd());
  mark(fx.surf, ANY_FACE, BR.STAMP, at, UP, way, long, wide, 0.1 + 0.35 * wet, rnd(), 0, STAMP.HAND, s);
  b.wet[hand] *= 0.65;
}

/** Moves p so many metres along a heading. */
function forward(heading: number, p: Vector3, m: number): void {
  p.x += m * Math.sin(heading);
  p.z += m * Math.cos(heading);
}

const WEAKER = 0.72; // x, from print to print
export const CLEAN = 0.05; // blood on a sole that prints no longer

/** From the feet. */
export function soakSoles({ def: { FEET } }: Creature, b: BodyWetness): void {
  for (let s = 0; s < FEET.length; s++) {
    const soles = FEET[s];
    let wet = 0;
    for (let i = 1; i < soles.length; i++) wet += b.wet[soles[i]];
    b.foot[s] = Math.max(b.foot[s], wet / Math.max(1, soles.length - 1));
  }
}

function step(fx: BloodFX, c: Creature, b: BodyWetness, loco: Steps): void {
  const s = loco.stepEvent ?? -1;
  if (s < 0 || loco.mode !== 'stand' || b.foot[s] <= CLEAN) return;
  const foot = loco.feet?.[s];
  if (!foot) return;
  const { FEET, kind, pawSize = 1 } = c.def;
  const human = kind === 'human';
  const scale = human ? 1 : pawSize;
  const yaw = foot.yaw ?? loco.heading;
  forward(yaw, at.copy(foot.pos), human ? 0.04 : 0.01);
  forward(yaw, way.set(0, 0, 0), 1);
  const long = scale * (human ? 0.145 : 0.1);
  const wide = scale * (human ? 0.105 : 0.1);
  const print = human ? STAMP.SHOE : STAMP.PAW;
  mark(fx.surf, ANY_FACE, BR.STAMP, at, UP, way, long, wide, 0.05 + 0.3 * b.foot[s], rnd(), 0, print);
  b.foot[s] *= WEAKER;
  for (let i = 1; i < FEET[s].length; i++) b.wet[FEET[s][i]] *= WEAKER;
}
