// rehearse.ts: begins a stop with a given event and at a given stage, for scripts that show or test it.

import { oneOf } from '../../core/words';
import { offerCard, takeCard } from './conversation';
import { EVENTS, type EventId } from './events';
import { addOccupant } from './in-seat';
import type { Stage } from './records';
import type { TrafficStop } from './stop';
import { moveWindow } from './window';

const IDS: Record<string, EventId> = Object.fromEntries(EVENTS.map(([id]) => [id, id]));

type Begin = (stop: TrafficStop) => void;

/** The player is where the stage expects it. */
const STAGES: Record<string, Begin> = {
  incar() {},
  approach(stop) {
    stop.when = 'approach';
    stand(stop, 6);
  },
  ask(stop) {
    stop.when = 'ask';
    atWindow(stop, 'ask');
  },
  card(stop) {
    atWindow(stop, 'card');
    offerCard(stop);
  },
  check(stop) {
    stop.when = 'check';
    lowerWindow(stop);
    takeCard(stop);
  },
  write(stop) {
    lowerWindow(stop);
    stop.stage = 'write';
  },
  handover: (stop) => atWindow(stop, 'handover'),
  leave: (stop) => atWindow(stop, 'leave'),
  warrant(stop) {
    stop.idResult = 'warrant';
    atWindow(stop, 'warrant');
  },
};

export function rehearse(stop: TrafficStop, event: string, stage = 'incar'): void {
  const begin = oneOf(STAGES, stage);
  const id = oneOf(IDS, event);
  stop.game.resetScene();
  const { people, car } = stop;
  if (people.length < 2 && (id === 'flank' || id === 'paxwin')) people.push(addOccupant(stop, car.seats[1]));
  stop.setEvent(id);
  if (stage !== 'incar') stop._interrupt(); // the call that begins a stop is long over
  begin(stop);
}

function atWindow(stop: TrafficStop, stage: Stage): void {
  stand(stop, 0.6);
  lowerWindow(stop);
  stop.stage = stage;
}

/** `away`: m from the window, on the road. */
function stand(stop: TrafficStop, away: number): void {
  moveWindow(stop, 0);
  const { x, z } = stop.winPos;
  stop.game.placePlayer({ x: x + away, y: 0, z }, Math.PI / 2);
}

function lowerWindow(stop: TrafficStop): void {
  stop.winK = stop.winWant = 1;
  stop.car.setWindow(stop.winIdx, 1);
}
