// talk.ts: who speaks during a stop, and what silences them.

import type { Human } from '../../body/human/human';
import { tr } from '../../core/text';
import type { TrafficStop } from './stop';

export type Words = readonly [en: string, zh: string];

export const you = (): string => tr('You', '你');
export const dispatch = (): string => tr('Dispatch', '勤務中心');
export const unit27 = (): string => tr('Unit 27', '27 號車');
export const officer = (): string => tr('Officer', '員警');

/** The driver is known by his name. */
export const speaker = (stop: TrafficStop, h: Human): string =>
  h === stop.driver ? stop.name : tr('Passenger', '乘客');

const GUN_SILENCES = 0.6; // s of pointing at the car

/** Nobody talks after a shot, nor before a gun. */
export const goesOn = ({ panicT, aimT }: TrafficStop): boolean => panicT <= 0 && aimT <= GUN_SILENCES;

/** What was still to be said, and would have been done at that, is dropped. */
export function interrupt(stop: TrafficStop): void {
  stop.dialog.length = stop.dlgT = 0;
  stop.offer = null;
  stop.card.visible = stop.ticket.visible = false;
  stop.ui.progress('', -1);
}
