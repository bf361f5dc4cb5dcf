// Where the player's hands, seats, views and menus meet.

import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { WOUND } from '../body/creature/wound-kind';
import { B } from '../body/skeleton/bones';
import { openGame } from './scene';

/**
 * One game serves all tests here, so tool, place and seat carry over from one to the next.
 * Whatever a test switches on and the next can't bear must be put back.
 */
const { game, play, press, screen, heard, lookAt } = await openGame();
/**
 * A static import would be evaluated before openGame runs; this one waits until the game is there.
 */
const { setKit } = await import('../cars/rocket-kit/rocket');
const { player, input } = game;

test('with the right button held, E and Q lean: also while the AK is reloaded', () => {
  play(
    'tool ak; wait 0.6; click 0.1; wait 0.2; aim; key KeyR; wait 0.3; key KeyE; wait 0.1; key KeyQ; wait 0.05',
  );
  // Pressed during the reload, the two keys must reach neither the spawn tool nor the wheel. The
  // last step of the test is the counter-check: without aiming, the same E does open the spawn
  // tool.
  expect([game.spawner.active, game.wheel.open]).toEqual([false, false]);
  // E is held for 0.5 s and the lean is read after 0.45 s, while the key is still down.
  play('wait 4; key KeyE 0.5; wait 0.45');
  expect(player.peekK).toBeGreaterThan(0.8);
  play('aim off; wait 0.1; key KeyE; wait 0.1');
  expect(game.spawner.active).toBe(true);
});

test('who has run to the car holds the gun in it as at rest', () => {
  play('key ShiftLeft 1; key KeyW 1; wait 1');
  expect(player.sprintK).toBeGreaterThan(0.9);
  play('car sedan 0,4; drive; wait 0.5');
  // Exactly 0 is asked for: a sprint that merely fades would still show in the way the gun is
  // held.
  expect([player.sprinting, player.sprintK]).toEqual([false, 0]);
});

test('in the main menu time runs, however it stood before', () => {
  play('key KeyP; wait 0.7');
  expect(game.freeze).toMatchObject({ on: true, k: 1 });
  play('menu main; wait 0.7');
  // Both must be undone: the switch, and the amount that had reached 1 by then.
  expect(game.freeze).toMatchObject({ on: false, k: 0 });
});

test('a chair holds who aims the sniper: Space is for the breath; W in the pause menu moves nobody', () => {
  const [seat] = game.world.seats;
  play('tool barrett; wait 0.8');
  game.sitdown.sit(seat);
  play('wait 0.2; aim; wait 1; key Space 0.3; wait 0.4');
  expect(player.seat).toBe(seat);
  // W is pressed in the halted game and let go of before play resumes, so the seat must be the
  // same afterwards. The last step shows that Space without aiming does get him up.
  game.xrayPanel.big = true; // play is halted
  play('key KeyW; wait 0.2');
  game.xrayPanel.big = false;
  expect(player.seat).toBe(seat);
  play('aim off; wait 0.2; key Space; wait 0.2');
  expect(player.seat).toBeNull();
});

test('the free camera: no ghost in its picture, shadows where it flies; "Go to" ends it and leaves the chair', () => {
  game.sitdown.sit(game.world.seats[0]);
  play('key KeyE; wait 0.2');
  // The ghosts are seen first, so that their absence under the free camera means something.
  expect(game.spawner.ghosts.group.visible).toBe(true);
  play('key Quote; wait 0.2; key KeyW 3; wait 3');
  expect(game.freecam.on).toBe(true);
  expect(game.spawner.ghosts.group.visible).toBe(false);
  const { target } = game.world.sun;
  const away = (p: Vector3) => Math.hypot(target.position.x - p.x, target.position.z - p.z);
  // Measured on the ground, the sun's target must be nearer to the flying camera than to the
  // player who stayed behind.
  expect(away(game.camera.position)).toBeLessThan(away(player.position));
  play('menu pause');
  press('Scene Settings');
  press('Go to: Fall test stairs');
  play('wait 0.2');
  expect([game.freecam.on, player.seat]).toEqual([false, null]);
  expect(game.camera.position.distanceTo(new Vector3(33, 1.6, 0))).toBeLessThan(0.5);
  // Being placed somewhere must also end a running trailer. With 0 digits, closeTo lets the camera
  // be up to 0.5 m off.
  game.trailer?.toggle();
  game.placePlayer(new Vector3(), 0);
  play('wait 0.1');
  expect([game.trailer?.on, game.camera.position.z]).toEqual([false, expect.closeTo(0, 0)]);
});

test('in frozen time bullets hang in the air, those of the sniper too, and no film begins', () => {
  // At 1 a film cannot fail to come by mere chance. The value goes back to null at the end, as
  // later tests use the same sniper.
  game.sniper.kcChance = 1;
  play('player 0,-9,0; person 0,-1; tool barrett; wait 0.8; aim; wait 1');
  lookAt(0, 1.2, -1);
  play('key KeyP; wait 0.6; click; wait 2; click; wait 0.3');
  expect(game.sniper.busy).toBe(false);
  // The first bullet has had 2.3 s by now and the second 0.3 s; in running time they would be long
  // gone.
  expect(game.bullets.list).toHaveLength(2);
  game.sniper.kcChance = null;
});

test('who is shoved away behind his back hangs together when the player turns round in frozen time', () => {
  play('player 0,-9,0; person 0,-4; wait 0.1');
  const [c] = game.creatures;
  const [x, y, z] = c.rag.x; // of the pelvis, m
  const w = c.addWound(B.SPINE, x, y + 0.12, z - 0.13, 0, 0, -1, WOUND.DEFECT, 0.05);
  expect(c.eviscerate(w, 0.9)).toBe(true);
  // He is pushed while the player looks the other way, then time is frozen, and only then does the
  // player turn back. What was not brought along out of sight has no running time left to catch up
  // in.
  play('turn -1500,0; wait 0.1; push 0,4; wait 1.5; key KeyP; wait 0.7; turn 1500,0; wait 0.1');
  expect(game.freeze.k).toBe(1);
  const gut = new Vector3().fromBufferAttribute(c.viscera[0].mesh.geometry.attributes.position, 0);
  // The first vertex of the mesh must lie within 10 cm of the wound's present place, not of where
  // it was before the push.
  expect(gut.distanceTo(c.woundWorld(w, new Vector3()))).toBeLessThan(0.1);
});

test('a rope in the hand is dropped by who drives off and looks from behind the car', () => {
  play('player 0,-9,0; person 0,-7; tool drag; wait 0.5');
  game.drag.mode = 'rope';
  lookAt(0, 1.2, -7);
  play('click; wait 0.2');
  // Without this check an empty list at the end could also mean that no rope was ever taken up.
  expect(game.ropes.held).not.toBeNull();
  play('car sedan 0,4; drive; wait 0.2; key KeyV; wait 0.5; key KeyV; wait 0.5');
  expect(game.ropes.list).toHaveLength(0);
});

test('after an aimed gun the knife sees without a scope', () => {
  play('tool barrett; wait 0.8; aim; wait 1');
  expect(game.camera.fov).toBeLessThan(30);
  // No wait stands between letting go of the aim and taking the knife, so the zoom must come
  // undone although the gun is already leaving the hand.
  play('aim off; tool knife; wait 1');
  expect(game.camera.fov).toBeGreaterThan(60);
  expect(screen()).toContain('Knife');
});

test('a grenade in a hand goes off when a bullet strikes it', () => {
  play('player 0,-9,0,-16; brawl 1 thrown; wait 0.3');
  const W = game.creatures[0].wpn;
  if (!W?.mesh) throw new Error('He holds nothing.');
  // Set by hand, so that the test does not depend on which thrown weapon the brawl gave him.
  W.item = 'frag';
  const { x, y, z } = W.mesh.position;
  play(`shoot ${x},${y},${z}; wait 0.3`);
  expect([...heard]).toContain('boom');
});

test('whoever the player leads by chip reloads with R', () => {
  play('player 0,-9,0,-16; brawl 1 ak; wait 0.1; person 0,-6; chip; key KeyV; wait 0.3');
  // Index 2 counts on the brawl having put two creatures into the list before this person.
  const led = game.creatures[2];
  game.factions.assign(led, 'red');
  const { wpn: W } = led;
  if (!W) throw new Error('He holds nothing.');
  W.ammo = 3;
  play('key KeyR; slow 2; wait 2');
  expect(W.ammo).toBeGreaterThan(20);
});

test('by fingers: held upright, play waits; who leaves the page finds the gun as its button says', () => {
  const { touch } = game;
  if (!touch) throw new Error('There are no touch controls.');
  touch.setEnabled(true);
  // The new size alone goes unnoticed; the resize event is what tells the game.
  const turn = (innerWidth: number, innerHeight: number) => {
    Object.assign(window, { innerWidth, innerHeight });
    window.dispatchEvent(new Event('resize'));
  };
  const z = () => player.position.z;
  play('key KeyW 9; wait 0.5');
  turn(390, 844);
  const before = z();
  play('wait 1');
  // W is held for 9 s, far longer than the whole stretch, so the key is down all along. Upright,
  // not even a tiny step is allowed; turned back, the same key press moves him on.
  expect(z()).toBe(before);
  turn(844, 390);
  play('wait 0.5');
  expect(z()).toBeGreaterThan(before + 0.5);

  touch.aim = true;
  input.vmouse(2, true);
  window.dispatchEvent(new Event('blur'));
  // Button and input must be cleared together, or the touch control would show an aim that the gun
  // does not have.
  expect([touch.aim, input.mouseDown(2)]).toEqual([false, false]);
  touch.setEnabled(false);
  turn(1280, 720);
});

// ---- by fingers

/** On a button of the touch controls, or at a place of the window where there is none. */
function finger(type: 'down' | 'move' | 'up', button: string, clientX = 0, clientY = 0, pointerId = 1): void {
  const el = document.querySelector(button ? `.qv-fingers [data-k="${button}"]` : '.qv-fingers');
  const event = new PointerEvent(`pointer${type}`, { pointerId, clientX, clientY });
  if (!el?.dispatchEvent(event)) return;
  throw new Error(`No finger finds the button "${button}".`);
}

/** The game plays on, and so do the clocks that tell a tap from a long press. */
function goOn(seconds: number): void {
  // Game and faked timeouts advance by the same 20 ms each round, so 0.4 s is about twenty rounds.
  // It needs the fake timers that the test below sets up.
  for (let t = 0; t < seconds; t += 0.02) {
    play('wait 0.02');
    vi.advanceTimersByTime(20);
  }
}

/**
 * Finger 2 by default, as finger 1 may be holding the stick or another button meanwhile.
 */
const tap = (button: string, id = 2) => {
  finger('down', button, 0, 0, id);
  goOn(0.06);
  finger('up', button, 0, 0, id);
};

/** Up to the stick's rim. */
const run = () => {
  finger('down', '', 90, 300);
  finger('move', '', 90, 200);
};

test.each([
  {
    what: 'a tap on the thrusters makes the car hop, and it comes down again',
    story() {
      play('car ev 0,-6; drive; wait 0.2');
      const { vehicle } = player;
      if (!vehicle) throw new Error('Nobody drives.');
      setKit(vehicle, 'rocket');
      tap('jump');
      goOn(0.4);
      // Noted in mid-hop, before the next 4 s bring the car back to idle.
      const hops = vehicle.rocket?.mode;
      goOn(4);
      return [hops, vehicle.rocket?.mode, vehicle.rocket?.latch];
    },
    gives: ['hop', 'idle', false],
  },
  {
    what: 'at the scope the button of a jump holds the breath for as long as the finger stays',
    story() {
      play('tool barrett; wait 0.8');
      tap('aim');
      goOn(1);
      // This finger is not lifted within the story. Held for 1.5 s, the button must steady the
      // breath and not start the free camera.
      finger('down', 'jump');
      goOn(1.5);
      return [game.freecam.on, game.sniper.scoped > 0.9, game.sniper.holding];
    },
    gives: [false, true, true],
  },
  {
    what: 'who runs with the wand in hand gets the gun that is tapped',
    story() {
      play('tool drag; wait 0.3');
      run();
      goOn(0.3);
      const runs = player.sprinting;
      tap('bar0');
      goOn(0.2);
      return [runs, game.tool];
    },
    gives: [true, 'pistol'],
  },
  {
    what: 'a gun taken while the axe is raised is not aimed once the finger has left',
    story() {
      play('tool axe; wait 0.3');
      finger('down', 'aim');
      goOn(0.3);
      tap('bar0');
      goOn(0.2);
      // Changing the tool does not end the press, since finger 1 is still on the button. Only its
      // leaving may, and unlike a tap on a gun's aim button it must not leave the aim on.
      const raised = input.mouseDown(2);
      finger('up', 'aim');
      goOn(0.2);
      return [game.tool, raised, input.mouseDown(2)];
    },
    gives: ['pistol', true, false],
  },
  {
    what: 'with the stick at its rim a crane turns at full speed, which Shift would slow down',
    story() {
      const sits = (crane: object | null) => {
        // The empty object only has to be there: no game time passes while it is set, and the
        // second call puts null back.
        Object.assign(player, { crane });
        run();
        const slow = input.down('ShiftLeft');
        finger('up', '');
        return slow;
      };
      return [sits({}), sits(null)];
    },
    gives: [false, true],
  },
  {
    what: 'who is not yet awake in the maze has neither another camera nor another tool',
    story() {
      Object.assign(game, { backrooms: { intro: { lies: true } } });
      finger('down', 'jump');
      // Only the timeouts move on, not the game, which could take no step with so bare a maze. It
      // is gone again before the story ends.
      vi.advanceTimersByTime(800);
      finger('down', 'bar3', 0, 0, 2);
      finger('up', 'bar3', 0, 0, 2);
      Object.assign(game, { backrooms: null });
      // The pistol is what the axe story left in the hand, so the order of these stories counts.
      return [game.freecam.on, game.tool];
    },
    gives: [false, 'pistol'],
  },
])('by fingers: $what', ({ story, gives }) => {
  // Just these two are faked; other clocks, such as performance.now, go on for real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  game.touch?.setEnabled(true);
  play('wait 0.1');
  try {
    expect(story()).toEqual(gives);
  } finally {
    // Some stories end with a finger down, and a failing one may stop anywhere. Without this the
    // press would reach into the next story.
    game.touch?.releaseAll();
    game.touch?.setEnabled(false);
    vi.useRealTimers();
  }
});

test('Space holds the car', () => {
  const speedWith = (key: string) => {
    play(`car sedan 4,-6,0,8; drive; ${key}; wait 0.7`);
    // Read before he leaves the car, as the vehicle is reached through the player.
    const speed = game.player.vehicle?.speed;
    game.exitCar();
    play('wait 0.2');
    return speed;
  };
  // The same start with a key that does not brake gives the measure: above 6 rolling, below 4 with
  // Space held.
  const rolls = speedWith('key KeyH 0.1');
  expect(rolls).toBeGreaterThan(6);
  expect(speedWith('key Space 0.7')).toBeLessThan(4);
});
