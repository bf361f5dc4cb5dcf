/*
 * Plays the whole game through scripted commands and checks what is fitted to cars: the
 * modification panel, the rocket kit, emergency braking and the dashboard screen. `play` runs
 * keys, waits and placements, `until` runs on to a condition, and `screen`, `heard` and `painted`
 * tell what the player would notice. One game serves all tests, so what a test switches on or
 * breaks it has to undo, often by pressing the same key again.
 */
import { describe, expect, test } from 'vitest';
import { openGame } from '../main/scene';

const { game, play, screen, heard, painted, lookAt, until } = await openGame();
/**
 * A static import would be hoisted above the call and evaluated before `openGame` has run.
 */
const { savedChoices } = await import('./mods/saved');

const carOf = (kind: string) => game.cars.find((car) => car.kind === kind)!;
/**
 * Taken once and used throughout, though the tests play `car ev` again and again: they count on
 * that command placing this same object anew.
 */
const ev = carOf('ev');

describe('the panel', () => {
  // Press and release each get a wait of their own, so that the game sees both.
  const rightClick = () => {
    game.input.vmouse(2, true);
    play('wait 0.05');
    game.input.vmouse(2, false);
    play('wait 0.05');
  };

  test('the view turns to what is chosen, and back to the driver for the weapon wheel', () => {
    play('car sedan -20,40; drive inside; key KeyL; wait 0.2');
    const car = carOf('sedan');
    expect(screen()).toContain('Vehicle Sedan Paint Factory Front gear Factory Wheels Factory tires');
    expect(car.fp).toBe(true);
    // Each right click moves on to the next row of the panel, here from paint to front gear.
    rightClick();
    play('wheel -1; wait 0.1');
    expect([car.gearType, car.modCam, car.fp]).toEqual(['pushbar', 'front', false]);
    rightClick();
    play('wheel 1; wait 0.1');
    expect([car.wheelType, car.modCam]).toEqual(['heavy', 'wheel']);
    expect(savedChoices().sedan).toMatchObject({ gear: 'pushbar', wheels: 'heavy' });
    // The key is held for 0.5 s and the wait ends after 0.4, so the weapon wheel is still open at
    // the check; 0.3 s later it has closed and the panel's view is back.
    play('key KeyQ 0.5; wait 0.4');
    expect([game.wheel.open, car.fp]).toEqual([true, true]);
    play('wait 0.3');
    expect([car.modCam, car.fp]).toEqual(['wheel', false]);
    play('wheel -1; wait 0.1; key KeyL; wait 0.1');
    expect([car.wheelType, car.modOpen, car.fp]).toEqual(['stock', false, true]);
    expect(screen()).not.toContain('Front gear');
  });

  test('a car in livery keeps it, but its kind has a new choice', () => {
    play('car bus -20,40; drive; key KeyL; wait 0.1');
    const bus = carOf('bus');
    // Stands in for a livery: the new choice must reach the record of the kind but leave this
    // bus's own paint alone.
    bus.fixedPaint = true;
    play('wheel -1; wait 0.1; key KeyL; wait 0.1');
    bus.fixedPaint = false;
    expect(bus.paintHex).toBe(null);
    expect(savedChoices().bus.paint).toBe('silver');
  });

  test.each([
    { record: 'no JSON', kinds: {} },
    {
      record: '{"sedan":5,"ev":{"paint":"red","rgb":[1,2],"gear":["plow"],"kit":"wings"}}',
      kinds: {
        sedan: { paint: 'stock', rgb: [200, 200, 200], gear: 'stock', wheels: 'stock', kit: 'stock' },
        ev: { paint: 'red', rgb: [200, 200, 200], gear: 'stock', wheels: 'stock', kit: 'wings' },
      },
    },
  ])('a damaged record is read as far as it goes: $record', ({ record, kinds }) => {
    // An entry that is no object, like 5, yields all defaults. Within an object each field is
    // judged by itself: two numbers for `rgb` and a list for `gear` fall back, while `paint` and
    // `kit` are kept.
    localStorage.setItem('quv.carmods', record);
    expect(savedChoices()).toEqual(kinds);
  });
});

describe('the rocket kit', () => {
  const begin = 'car ev -20,40,180; kit rocket; drive; wait 0.5';

  test('a tap: up 5.7 m, once round, and down on its wheels 11 m ahead, unharmed', () => {
    play(begin);
    let [top, turned, roll] = [0, 0, 0];
    play('key Space 0.1; wait 0.12');
    const began = game.simTime;
    until(() => {
      top = Math.max(top, ev.pos.y);
      // The step in roll is wrapped to -π..π: from 3.1 to -3.1 counts as 0.08 rad, not 6.2.
      // Without that, passing π would add nearly a whole turn.
      turned += Math.abs(Math.atan2(Math.sin(ev.roll - roll), Math.cos(ev.roll - roll)));
      roll = ev.roll;
      return !ev.rocket?.active;
    });
    expect(top).toBeCloseTo(5.7, 1);
    expect(turned / (2 * Math.PI)).toBeCloseTo(1, 0);
    expect(game.simTime - began).toBeCloseTo(2.25, 0);
    // At 180° the car faces -z, so the way it has gone is 40 minus its z.
    expect(40 - ev.pos.z).toBeGreaterThan(10.8);
    play('wait 1');
    expect(Math.abs(ev.roll) + Math.abs(ev.pitch)).toBeLessThan(0.02);
    expect(heard).not.toContain('crash');
  });

  test('held, it hovers 3.5 m up and is steered; let go, it falls softly', () => {
    // Space stays down for 4 s in all: the hover is checked at 2.5 s, steering lasts until 3.5,
    // and the last wait leaves about 1.5 s for the descent.
    play(`${begin}; key Space 4; wait 2.5`);
    expect(ev.pos.y).toBeCloseTo(3.5, 1);
    const { heading } = ev;
    play('key KeyW 1; key KeyA 1; wait 1');
    expect(ev.speed).toBeGreaterThan(3);
    expect(ev.heading - heading).toBeGreaterThan(1);
    play('wait 2');
    expect([ev.rocket?.mode, Math.round(ev.pos.y)]).toEqual(['idle', 0]);
    expect(heard).not.toContain('crash');
  });

  test('held under a beam, it hovers below it', () => {
    play('car ev 0,14.5,0; kit rocket; drive; wait 0.5; key Space 2');
    let top = 0;
    // The rocket may not be active yet in the first frames; asking for a top above 1.7 m keeps the
    // loop from ending before lift-off.
    until(() => {
      top = Math.max(top, ev.pos.y + ev.spec.y1);
      return !ev.rocket?.active && top > 1.7;
    });
    expect(top).toBeCloseTo(3.2, 1);
  });

  test("off a bus's roof it hops higher than the outer wall, and still comes down inside", () => {
    play('car ev 52,-30,90; kit rocket; drive; wait 0.5');
    // Lifting the car by hand stands for the roof of a bus, and the hop is begun directly as there
    // is no ground to take off from.
    ev.pos.y = 3;
    ev.rocket?.begin('hop');
    let top = 0;
    until(() => {
      top = Math.max(top, ev.pos.y);
      return !ev.rocket?.active;
    });
    expect(top).toBeGreaterThan(6.5);
    expect(ev.pos.x).toBeLessThan(60);
    expect(ev.pos.y).toBeLessThan(1);
  });

  test('without power it comes down hard, and in the middle of a roll on its side or roof', () => {
    let landings = 0;
    const { _land } = ev;
    // Shadows the method on this one car to count landings, and still calls the real one with the
    // right `this`.
    ev._land = function land(v) {
      landings++;
      _land.call(this, v);
    };
    play(`${begin}; key Space 2; wait 2`);
    ev.dmg.engine = 0;
    play('wait 1.5');
    expect(landings).toBe(1);
    play('car ev -20,40,180; drive; wait 0.5; key Space 0.1; wait 0.75');
    ev.dmg.engine = 0;
    play('wait 0.1');
    expect(ev.tumble).not.toBe(null);
    expect(until(() => ev.pos.y < 2)).toBe(true);
    // Deleting the car's own property uncovers the original method again for the tests that
    // follow.
    Reflect.deleteProperty(ev, '_land');
  });
});

describe('emergency braking', () => {
  // The car starts at z 40 and faces -z, so a person `ahead` metres on stands at 40 - ahead. KeyB
  // toggles the emergency brake.
  const at = (speed: number, ahead: number) =>
    `car ev -20,40,180,${speed}; person -20,${40 - ahead},0; drive; key KeyB; wait 0.034`;

  // By distance over speed, 12 m at 10 m/s is 1.2 s and calls for nothing, 8 m is 0.8 s and brakes
  // straight. At 20 m/s it also steers, twice as hard at 0.5 s as at 1 s. The slow car, at about
  // 1.5 s, is left alone.
  test.each([
    { speed: 10, ahead: 12, steers: undefined },
    { speed: 10, ahead: 8, steers: 0 },
    { speed: 20, ahead: 20, steers: -0.35 },
    { speed: 20, ahead: 10, steers: -0.7 },
    { speed: 2.4, ahead: 3.5, steers: undefined },
  ])('at $speed m/s, somebody $ahead m ahead: $steers', ({ speed, ahead, steers }) => {
    play(at(speed, ahead));
    expect(ev.tech?.act?.s).toBe(steers);
    expect(heard.has('aebAlert')).toBe(steers !== undefined);
    play('wait 0.1; key KeyB; wait 0.1');
    // The same object, not an equal one: with the brake off, the driver's own controls are in
    // force again.
    expect(ev.ctlNow).toBe(ev.ctl);
  });

  test('it stops short of them, holds, and then lets the driver go on', () => {
    play(`${at(10, 20)}; wait 2.7`);
    const [person] = game.creatures;
    expect(Math.abs(ev.speed)).toBeLessThan(0.3);
    expect(ev.pos.z - person.rag.x[2]).toBeGreaterThan(2.7);
    play('wait 1; key KeyS 1; wait 1');
    expect(ev.speed).toBeLessThan(-1);
    play('key KeyB; wait 0.1');
  });

  test('on a platform its floor is no wall', () => {
    play('car ev 0,40; drive; key KeyB; wait 0.1');
    ev.placeAt({ x: -11, y: 0.9, z: 39.8 }, Math.PI / 2);
    // The brake is on while the car drives along the platform; reaching 4 m/s shows that it took
    // nothing there for an obstacle.
    play('key KeyW 1; wait 1');
    expect(ev.pos.y).toBeGreaterThan(0.8);
    expect(ev.speed).toBeGreaterThan(4);
    play('key KeyB; wait 0.1');
  });
});

describe('the screen', () => {
  const sit = () => {
    play('car ev -16,36,180; drive inside; wait 0.2');
    // Cloned, because `applyMatrix4` writes in place and would move the button itself within the
    // car.
    const { x, y, z } = ev.buttons.at(-1)!.local.clone().applyMatrix4(ev.mat);
    lookAt(x, y, z);
    play('wait 0.1');
    return `${x},${y},${z}`;
  };

  test('F switches the emergency brake at the crosshair, until the display is dead', () => {
    sit();
    expect(screen()).toContain('Turn AEB on');
    play('key KeyF; wait 0.2');
    // F is taken by the button: the player must still be in the car.
    expect([ev.tech?.aeb, game.player.vehicle]).toEqual([true, ev]);
    expect(screen()).toContain('Turn AEB off');
    ev.shorted = true;
    // With the display dead KeyB has no effect, so the brake stays on until the short is undone
    // and the key pressed once more.
    play('key KeyB; wait 0.1');
    expect(ev.tech?.aeb).toBe(true);
    expect(screen()).not.toContain('AEB');
    ev.shorted = false;
    play('key KeyB; wait 0.1');
  });

  test('a bullet cracks it and flies on; a bat does, too; some more, and it is dead; a repair mends all', () => {
    const spot = sit();
    play(`shoot ${spot}; wait 0.2`);
    // Held across the repair, so the damage must be mended on this same object.
    const { tech } = ev;
    expect(tech?.dmg).toMatchObject({ hits: 1, cracks: [{ hole: true }] });
    expect(painted).toContain('HOLE'); // where it ends
    play('tool bat; wait 0.5; click 0.1; wait 1');
    expect(tech?.dmg.cracks).toMatchObject([{ hole: true }, { hole: false }]);
    // With the first bullet and the bat that makes nine blows, one more than needed.
    play(`shoot ${spot}; wait 0.1; `.repeat(7)); // no display outlives its eighth
    expect(tech?.dmg.dead).toBe(true);
    ev.repair();
    expect(tech?.dmg).toMatchObject({ hits: 0, cracks: [], dead: false });
  });

  test('the camera shows at once when it reverses, and 0.8 s longer; lines of dead pixels end it', () => {
    sit();
    const { tech } = ev;
    play('key KeyS 0.5; wait 0.1');
    expect(tech?.camOn).toBe(true);
    // KeyS is up by now and the car is in D, but less than 0.8 s have passed since reverse, so the
    // picture stays. The next wait of 0.9 s outlasts it.
    play('wait 0.5; key KeyW 0.4; wait 0.4');
    expect([tech?.gear(), tech?.camOn]).toEqual(['D', true]);
    play('wait 0.9');
    expect(tech?.camOn).toBe(false);
    play('key KeyS 1.5; wait 1');
    // A single dead line is enough to keep the camera off, even in R.
    tech?.dmg.lines.push({ vert: true, p: 9, w: 2, c: '#fff', a: 1 });
    play('wait 0.1');
    expect([tech?.gear(), tech?.camOn]).toEqual(['R', false]);
    tech?.repair();
  });
});
