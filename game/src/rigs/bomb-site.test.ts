/*
 * Drops four charges around one circle and tells by the names of the cues played which of them the
 * site has greeted and which answer.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { rangeHub } from '../weapons/trial';
import { BombSite } from './bomb-site';

test('a charge that comes to rest in the circle is greeted once, and answers when it goes off elsewhere', () => {
  const game = rangeHub();
  game.explode = () => {};
  const site = new BombSite(game, { x: 5, z: 5, r: 0.75 });
  const smp = vi.spyOn(game.audio, 'smp');
  const cues = () => smp.mock.calls.map(([name]) => name).filter((name) => name.startsWith('bomb_ee'));
  const drop = (x: number, y: number, speed: number) =>
    game.grenades.spawn(new Vector3(x, y, 5), new Vector3(speed, 0, 0), Number.POSITIVE_INFINITY, 'c4');
  // The first lies 0.5 m from the centre, within 0.75; the second moves at 2 m/s, too fast to
  // count as still.
  const [charge, passing] = [drop(5.5, 0.03, 0), drop(5, 0.03, 2)];
  drop(5, 1.2, 0); // on a wall above it
  drop(5.8, 0.03, 0); // beside it
  for (let n = 0; n < 3; n++) site.update();
  expect(cues()).toEqual(['bomb_ee']);
  // Outside the circle now: the answer hangs on the earlier greeting, not on the place.
  charge.p.x = 9;
  for (const each of [charge, passing]) game.grenades._detonate(each);
  expect(cues()).toEqual(['bomb_ee', 'bomb_ee_02']);
  // Charges that are gone leave `armed` only in an update.
  site.update();
  expect(site.armed.size).toBe(0);
});
