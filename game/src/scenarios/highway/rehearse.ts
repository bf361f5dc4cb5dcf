// rehearse.ts: accidents on order, for scripts that play the game.

import { oneOf } from '../../core/words';
import type { Game } from '../../game';
import { FLOW, Highway, SPEED } from './highway';

function there({ scenario }: Game): Highway {
  if (scenario instanceof Highway) return scenario;
  throw new Error('That is for the highway.');
}

const ids = <I extends string>(of: Readonly<Record<I, unknown>>): Readonly<Record<I, I>> =>
  Object.fromEntries(Object.keys(of).map((id) => [id, id])) as Record<I, I>;

/** Begins anew with that much traffic. */
export function setRoad(game: Game, flow: string, speed = 'fast'): void {
  const hw = there(game);
  hw.flow = oneOf(ids(FLOW), flow);
  hw.speed = oneOf(ids(SPEED), speed);
  hw._lampSync();
  game.resetScene();
}

/** A tyre of the vehicle under way that is nearest to the player. */
export function burst(game: Game): void {
  const { position } = game.player;
  const drives = there(game).cars.filter(({ st, limp }) => st === 'drive' && !limp);
  const away = ({ x, z }: { x: number; z: number }) => Math.hypot(x - position.x, z - position.z);
  const [nearest] = drives.sort((a, b) => away(a.car.pos) - away(b.car.pos));
  if (!nearest) throw new Error('Nobody drives there now.');
  nearest.car._blowout(Math.floor(4 * Math.random()));
}

/** The bus stands across the northbound lanes, abandoned. */
export function block(game: Game, z: number): void {
  const hw = there(game);
  const bus = hw.cars.find(({ car }) => car.spec.bus);
  if (!bus) throw new Error('There is no bus.');
  hw._hide(bus);
  bus.car.placeAt({ x: -hw.lanes[1], y: 0, z }, Math.PI / 2);
  bus.car.group.visible = true;
  bus.fresh = true; // or it would be made whole at home
  hw._toWreck(bus);
}
