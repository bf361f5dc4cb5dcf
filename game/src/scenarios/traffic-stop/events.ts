// events.ts: what a stop turns into, drawn before it begins and hidden from the player.

import type { Human } from '../../body/human/human';
import { chance, oneOf, pick, uniform } from '../../core/random';
import { scenOpt } from '../../core/scenario-options';
import { type Plan, roleOf } from './occupant';
import type { IdResult, Moment } from './records';
import type { TrafficStop } from './stop';

/** With how often each comes up. */
export const EVENTS = [
  ['none', 0.3],
  ['window', 0.07], // the driver shoots when asked for his licence
  ['idgun', 0.05], // hands it out, and draws with the other hand
  ['paxwin', 0.04], // a passenger shoots past the driver
  ['exit', 0.09], // somebody gets out during the check, and attacks
  ['carcover', 0.06], // from behind the car's front
  ['flank', 0.05], // comes along the houses
  ['ambush', 0.06], // walks up as if to talk
  ['handover', 0.05], // the driver shoots when he gets his citation
  ['run', 0.12],
  ['drive', 0.11],
] as const;

export type EventId = (typeof EVENTS)[number][0];

/** Attackers fight to the death. */
export const VIOLENT: ReadonlySet<EventId> = new Set<EventId>([
  ...(['window', 'idgun', 'paxwin', 'exit', 'carcover', 'flank', 'ambush', 'handover'] as const),
]);

export interface Violation {
  readonly text: string; // the police system is in English
  readonly fine: number; // $
}

export const VIOLATIONS: readonly Violation[] = [
  { text: 'SPEEDING 52/35', fine: 238 },
  { text: 'RED LIGHT', fine: 490 },
  { text: 'ROLLING STOP', fine: 180 },
  { text: 'TAIL LIGHT OUT', fine: 25 },
  { text: 'PHONE WHILE DRIVING', fine: 162 },
  { text: 'EXPIRED REGISTRATION', fine: 115 },
];

const QUIET = 0.2; // x, how often nothing happens where crime is high
const HELPS = { normal: 0.35, high: 0.6 }; // chance that another occupant takes part
const RUNS_TOO = 0.4;

export function rollEvent(stop: TrafficStop): void {
  const high = scenOpt('crime') === 'high';
  const lots = EVENTS.map(([id, weight]) => [id, high && id === 'none' ? QUIET * weight : weight] as const);
  stop.setEvent(pick<EventId>(lots), high ? HELPS.high : HELPS.normal);
}

/** Everything that follows from it. `helps`: chance that another occupant takes part. */
export function setEvent(stop: TrafficStop, wanted: EventId, helps = HELPS.normal): void {
  const { people } = stop;
  const [driver, other] = people;
  const event = other ? wanted : alone(wanted);
  stop.event = event;
  stop.idResult = checkOf(event);
  const isOther = event === 'flank' || event === 'paxwin' || (event === 'exit' && other && chance(0.5));
  stop.attacker = isOther ? other : driver;
  for (const h of people) roleOf(h).plan = planOf(stop, h, helps);
  stop.when = momentOf(event);
  stop.trigAt = uniform(0.3, 0.65);
}

function alone(event: EventId): EventId {
  if (event === 'flank') return 'exit';
  return event === 'paxwin' ? 'window' : event;
}

function checkOf(event: EventId): IdResult {
  const q = Math.random();
  if (event === 'none') return q < 0.78 ? 'valid' : q < 0.94 ? 'suspended' : 'warrant';
  return q < 0.55 ? 'warrant' : q < 0.85 ? 'suspended' : 'valid';
}

function planOf({ event, attacker, driver }: TrafficStop, h: Human, helps: number): Plan {
  if (VIOLENT.has(event)) return h === attacker ? 'attack' : chance(helps) ? 'accomplice' : 'none';
  if (event === 'none') return 'none';
  return h === driver || chance(RUNS_TOO) ? 'run' : 'none';
}

function momentOf(event: EventId): Moment {
  if (event === 'drive') return oneOf<Moment>(['approach', 'ask', 'check', 'check']);
  if (event === 'run') return oneOf<Moment>(['ask', 'check', 'check']);
  return 'check';
}
