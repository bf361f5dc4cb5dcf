/*
 * Plays stops on the traffic map with scripted keys and reads the outcome from the screen text and
 * the fields of the stop. The tests share one game and one stop object, so each starts with a
 * `stop` command that names the event and, if need be, the stage. `walk`, `use`, `getOut` and
 * `toWindow` are the moves they are built from; where a walk isn't the point, the player is simply
 * placed.
 */
import { expect, test, vi } from 'vitest';
import { flat } from '../../core/maths';
import { setScenOpt } from '../../core/scenario-options';
import { openGame } from '../../main/scene';

const { game, play, until, screen, lookAt } = await openGame('?test=scenes&npc=0&map=traffic');
/**
 * Imported only after openGame has resolved: static imports would be evaluated before it is even
 * called.
 */
const { TrafficStop } = await import('./stop');
const { writePlate } = await import('../../cars/details/number-plate');
const { rollEvent } = await import('./events');
const { roleOf } = await import('./occupant');
const { scenario: stop } = game;
if (!(stop instanceof TrafficStop)) throw new Error('No car is stopped on this map.');
const { player } = game;
/**
 * Readonly fields, so these references outlast a restart. `stop.car` and `stop.people` can be
 * replaced and are read afresh.
 */
const { winPos, police } = stop;

/** With the keys, straight on, until `near` m are left. */
function walk(x: number, z: number, near = 0.4): void {
  const far = () => flat(player.position.x - x, player.position.z - z);
  // He aims anew at each step of 0.2 s. The limit of 100 keeps a player who is stuck from looping
  // for ever; the check below then fails.
  for (let i = 0; i < 100 && far() > near; i++) {
    lookAt(x, 1.5, z);
    play('key KeyW 0.1; wait 0.1');
  }
  expect(far()).toBeLessThan(near + 0.1);
}

/** Looks there and presses F. */
function use({ x, y, z }: { x: number; y: number; z: number }): void {
  // The wait lets the game run with the new view before F is pressed.
  lookAt(x, y, z);
  play('wait 0.1; key KeyF; wait 0.2');
}

const getOut = () => play('key KeyF; wait 1.2; key KeyF; wait 0.3'); // first the door
function toWindow(): void {
  walk(-6.2, -9); // round the open door
  walk(-6.2, -3);
  walk(winPos.x + 0.7, winPos.z);
}

test('a quiet stop, by keys alone, from the seat to the newspaper', () => {
  play('stop none; wait 0.5');
  // Set once the stop has begun, so that the result of the licence check below is known.
  stop.idResult = 'suspended';
  expect(screen()).toContain('Step out of the patrol car');
  expect(screen()).toContain(`plate ${stop.plate}`);
  const { geo } = stop.car.deform;
  // A copy, as otherwise both sides of the comparison could be the same array. Writing the plate
  // again changes no colour only if the car already wears it.
  const seen = geo.attributes.color.array.slice();
  writePlate(geo, stop.plate);
  expect(geo.attributes.color.array).toEqual(seen); // the car bears it, too
  getOut();
  toWindow();
  expect(until(() => stop.winK === 1)).toBe(true);
  use(winPos);
  expect(screen()).toContain('Evening. License and registration, please.');
  expect(until(() => stop.card.visible, 8)).toBe(true);
  play('wait 0.5');
  use(stop.cardPos);
  play('wait 2'); // it isn't looked up while the player stands about
  expect([stop.stage, stop.prog]).toEqual(['check', 0]);
  walk(-6.2, -3);
  walk(-6.2, -9);
  use(police.intPos);
  expect(until(() => stop.stage === 'write', 7)).toBe(true);
  expect(screen()).toContain('License is suspended.');
  expect(until(() => stop.stage === 'handover')).toBe(true);
  play('key KeyF; wait 0.3'); // its door is open still
  toWindow();
  use(winPos);
  expect(until(() => stop.ticket.visible, 3)).toBe(true);
  expect(until(() => stop.stage === 'leave')).toBe(true);
  // The direction is the same, but the number is a full turn larger: driving off must not depend
  // on a small heading.
  stop.car.heading += 2 * Math.PI; // as of a car that has spun
  const { x, z } = stop.car.pos;
  game.placePlayer({ x, y: 0, z: z + 4 }, 0);
  play('wait 5');
  // With 0 digits, less than 0.5 m of movement passes.
  expect(stop.car.pos.z).toBeCloseTo(z, 0); // the player stands in its way
  game.placePlayer({ x, y: 0, z: z - 4 }, 0);
  // Now he stands 4 m behind the car instead of ahead of it, so it can drive off, and that ends
  // the stop.
  expect(until(() => stop.ended, 10)).toBe(true);
  expect(screen()).toContain('License check');
});

test('behind a jammed door the player gets out all the same, and in again', () => {
  play('stop none; wait 0.5');
  const door = police.driverDoor;
  if (door) door.jam = true;
  // One press is enough here, while `getOut` needs a first one for the door.
  play('key KeyF; wait 0.3');
  expect(player.vehicle).toBeNull();
  use(police.intPos);
  expect(player.vehicle).toBe(police);
});

test('who stands in his door keeps a runner in the car, until he steps aside', () => {
  play('stop run ask; wait 0.2');
  player.placeAt({ x: winPos.x + 0.1, y: 0, z: winPos.z });
  // Called directly, without the licence check during which `_trigger` would do it for the event
  // 'run'.
  stop._bolt();
  play('wait 4.5');
  const [h] = stop.people;
  expect([!!h.ride, screen().includes('SUSPECT GAVE UP')]).toEqual([true, true]);
  player.placeAt({ x: 5, y: 0, z: 0 });
  stop.orderOut(h);
  expect(until(() => !h.ride, 3)).toBe(true);
});

test('who walks away from the window is called back, and has to ask again', () => {
  play('stop none ask; wait 0.2; key KeyF; wait 1');
  expect(stop.stage).toBe('talk');
  play('player 0,0; wait 0.1');
  expect(stop.stage).toBe('ask');
  expect(screen()).toContain('...Officer?');
  // Longer than the 8 s within which the licence must appear in the quiet stop, so a talk that
  // secretly went on would show up here.
  play('wait 9');
  expect([stop.stage, stop.card.visible]).toEqual(['ask', false]);
});

// Each row: the test's name, what Math.random returns as he is addressed, and the title of the
// final report, or null where a chase begins instead.
test.each([
  ['gets out and is arrested', 0.9, 'Arrest made'],
  ['gets out and runs', 0.1, null],
])('a wanted driver %s', (_, luck, title) => {
  play('stop none warrant; wait 0.2');
  const driver = stop.people[0];
  // Fixed only around the key press that decides what he does: 0.9 makes him comply, 0.1 makes him
  // run. After that chance is real again.
  const random = vi.spyOn(Math, 'random').mockReturnValue(luck);
  play('key KeyF; wait 0.1');
  random.mockRestore();
  expect(screen()).toContain('Step out of the car.');
  player.placeAt({ x: winPos.x + 1.5, y: 0, z: winPos.z + 2 }); // lets him open his door
  expect(until(() => !driver.ride, 10)).toBe(true);
  play('wait 1');
  if (!title) {
    expect([stop.stage, stop.runners]).toEqual(['chase', [driver]]);
    return;
  }
  expect(driver.state).toBe('surrender');
  const { root } = driver.loco;
  walk(root.x, root.z, 1);
  lookAt(root.x, 1, root.z);
  play('wait 0.1; key KeyF; wait 4');
  expect(stop.ui.paper?.title).toBe(title);
});

test('the laptop follows the stop, and draws nothing while nothing changes', () => {
  const mdt = police.police?.mdt;
  if (!mdt) throw new Error('There is no laptop.');
  const drawn = vi.spyOn(mdt, 'draw');
  // The first argument of `draw` tells one picture from another, so repeated calls with the same
  // key count once.
  const keys = () => new Set(drawn.mock.calls.map(([key]) => key));
  play('stop none; wait 3');
  expect(keys().size).toBe(1);
  expect([...keys()][0]).toContain(stop.plate);
  play('stop none check; wait 3.5');
  expect(keys().size).toBeGreaterThan(20);
  // A Set keeps the order of insertion, so the last entry is the newest picture that hadn't been
  // seen before.
  expect([...keys()].at(-1)).toContain('DMV / NCIC');
  drawn.mockRestore();
});

test('events come as often as they should, and nobody needs a passenger who is not there', () => {
  const rolls = 4000;
  const shares = (crime: string) => {
    setScenOpt('crime', crime);
    const seen: Record<string, number> = {};
    for (let i = 0; i < rolls; i++) {
      rollEvent(stop);
      // Each roll adds 1/4000, so the entries are shares that sum to 1.
      seen[stop.event] = (seen[stop.event] ?? 0) + 1 / rolls;
    }
    return seen;
  };
  play('stop none');
  // Only the driver stays.
  stop.people.splice(1);
  const normal = shares('normal');
  // One digit allows an error below 0.05. For a share of 0.3 in 4000 rolls the standard deviation
  // is about 0.007, so chance hardly ever fails this.
  expect(normal.none).toBeCloseTo(0.3, 1);
  expect(normal.window).toBeCloseTo(0.11, 1); // and those with which a passenger would have begun
  expect([normal.flank, normal.paxwin]).toEqual([undefined, undefined]);
  expect(roleOf(stop.people[0]).plan).toBeDefined();
  expect(shares('high').none).toBeCloseTo(0.08, 1);
});

test('after Enter nothing of the old stop goes on', () => {
  play('stop none card; wait 1');
  expect(stop.card.visible).toBe(true);
  const late = vi.fn();
  // Two ways in which something can come late: the list of delayed calls, and the end of a spoken
  // line. The 4 s after the reset are well past the 1 s asked for here.
  stop._after(1, late);
  stop.talk([{ who: '', text: '', fn: late }]);
  game.resetScene();
  play('wait 4');
  expect([stop.stage, stop.card.visible, stop.offer, stop.winK]).toEqual(['incar', false, null, 0]);
  expect(late).not.toHaveBeenCalled();
});
