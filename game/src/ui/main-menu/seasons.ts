// seasons.ts: on some days of the year the people of the title screen carry something.

import type { Scene, Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import type { ArmMode } from '../../body/motion/locomotion';
import { Pumpkin } from './pumpkin';

type Day = readonly [month: number, day: number];

export interface Season {
  id: string;
  from: Day;
  to: Day; // belongs to it too; earlier in the year than `from`, it lies in the next
  prop: string;
}

/** One thing in one person's hands. */
export interface SeasonalProp {
  readonly arm: ArmMode;
  /** Each frame, on real time. */
  place(carrier: Human, dt: number): void;
  /** Lets go of it when a shot comes along `dir`. */
  drop(dir: Vector3): void;
  dispose(): void;
}

const SEASONS: readonly Season[] = [{ id: 'halloween', from: [10, 25], to: [11, 1], prop: 'pumpkin' }];

const PROPS: Readonly<Record<string, new (layer: number, scene: Scene) => SeasonalProp>> = {
  pumpkin: Pumpkin,
};

/** The address may name a season, or a day like "10-28". */
export function currentSeason(date = new Date()): Season | null {
  const asked = new URLSearchParams(typeof location === 'undefined' ? '' : location.search);
  const named = asked.get('season');
  if (named) return SEASONS.find(({ id }) => id === named) ?? null;
  const [, month, day] = asked.get('date')?.match(/^(\d\d?)-(\d\d?)$/) ?? [];
  const today: Day = month ? [Number(month), Number(day)] : [date.getMonth() + 1, date.getDate()];
  return SEASONS.find(({ from, to }) => within(order(today), order(from), order(to))) ?? null;
}

export function seasonProp(season: Season | null, layer: number, scene: Scene): SeasonalProp | null {
  const Prop = season && PROPS[season.prop];
  return Prop ? new Prop(layer, scene) : null;
}

const order = ([month, day]: Day) => 100 * month + day;
const within = (k: number, a: number, b: number) => (a <= b ? a <= k && k <= b : k >= a || k <= b);
