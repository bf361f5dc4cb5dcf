// The terminal as somebody uses it who likes to type.

import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { openGame } from '../../main/scene';

const { game, play, screen } = await openGame('?test=scenes&npc=0&map=lab&day=20807');
/**
 * Imported dynamically because static imports would be evaluated before openGame has run.
 */
const { S } = await import('../../core/settings');
const { HUMAN } = await import('../../body/shape/human-def');
const { HUMAN_BODY } = await import('../../body/shape/human-mesh');

const terminal = game.terminal!;
const { field, log } = terminal.panel;
/**
 * An answer's grey addition is an entry of its own, so this returns that one when there is one.
 */
const lastLine = () => [...log.children].at(-1)?.textContent;
const offered = () => [...terminal.panel.list.children].map((row) => row.textContent);

/**
 * The event does not bubble, but the terminal listens on the window in the capture phase and so
 * hears keys sent to elements of the page before the field does. `key` repeats the code unless
 * `fields` says otherwise.
 */
const press = (code: string, fields = {}, target: EventTarget = window) => {
  const event = new KeyboardEvent('keydown', { code, key: code, ...fields });
  target.dispatchEvent(event);
  return event;
};
const keys = (...codes: string[]) => {
  for (const code of codes) press(code, {}, field);
};
/**
 * Setting the value fires no event, so the one that typing would cause is sent by hand.
 */
const write = (text: string) => {
  field.value = text;
  field.dispatchEvent(new Event('input'));
};

// "/noclip" alone toggles and is expected to switch on, though a row before it did so too: each
// row needs the flag to be off at its start.
test.each([
  ['/', 'Unknown command:    (/? lists all)'],
  ['/Fly high', 'Unknown command: Fly   (/? lists all)'],
  ['NOCLIP ON', 'noclip = true'],
  ['/noclip', 'noclip = true'],
  ['/noclip 0 1', 'noclip = false'],
  ['/noclip maybe', 'Use true or false (or leave it empty to toggle).'],
  ['/playerspeed 0.333', 'playerspeed = 0.33'],
  ['/playerspeed 9', 'playerspeed = 5  (clamped to range)'],
  ['/playerspeed', 'playerspeed = 1  (default)'],
  ['/playerspeed fast', 'Not a number (leave it empty to reset to default).'],
])('"%s" says: %s', (line, answer) => {
  play(`type ${line}`);
  expect(lastLine()).toBe(answer);
});

test('/? says of every command what it does', () => {
  play('type /?');
  expect(screen()).toContain('/noclip [true/false]');
  expect(screen().match(/\bterm\.[\w.]+/g)).toBeNull(); // the key of a text that is missing
});

test('keys complete a line, run it, and bring it back', () => {
  press('Backquote');
  expect(screen()).toContain('Type /? for the list of commands.');
  write('/no');
  expect(offered()).toEqual([
    '/noclip [true/false]  Fly through walls  now false',
    '/norecoil [true/false]  No recoil, no spread bloom  now false',
  ]);
  // Were this key heard, the highlight would move to the second row and the Enter below would
  // complete "/norecoil".
  press('ArrowUp', { isComposing: true }, field); // among composed characters
  keys('Enter');
  expect([field.value, S.debug.noClip]).toEqual(['/noclip ', false]);
  press('Enter', { isComposing: true }, field);
  expect(S.debug.noClip).toBe(false);
  keys('Enter');
  expect([field.value, S.debug.noClip]).toEqual(['', true]);
  // From the top row ArrowUp wraps round: (0 - 1 + 2) % 2 = 1, the second of the two offers. Tab
  // completes it, and Enter then runs it.
  write('/no');
  keys('ArrowUp', 'Tab', 'Enter');
  expect(S.debug.noRecoil).toBe(true);
  // On a blank line either arrow starts from the newest line.
  keys('ArrowDown');
  expect(field.value).toBe('/norecoil');
  // History holds two lines here: the first step reaches index 0, and the second is held there by
  // Math.max.
  keys('ArrowUp', 'ArrowUp');
  expect(field.value).toBe('/noclip');
  // One step leads to index 1, the next past the end, which empties the field and ends the
  // browsing.
  keys('ArrowDown', 'ArrowDown');
  expect(field.value).toBe('');
  // Running an old line must end the browsing. ArrowDown then shows the newest line, the "/noclip"
  // just run; from index 0 it would have gone on to "/norecoil".
  keys('ArrowUp', 'ArrowUp', 'Enter', 'ArrowDown');
  expect(field.value).toBe('/noclip');
  // An input method's full-width tilde arrives as text. It is taken out of the line and closes the
  // terminal, and the rest of the line stays.
  write('/noclip～');
  expect([field.value, terminal.open]).toEqual(['/noclip', false]);
});

test('it opens in play alone, and closes wherever the focus is, with nothing else opening', () => {
  // With this panel big the backquote key must do nothing. It is set back before the check, so a
  // failure does not leave it on.
  game.xrayPanel.big = true;
  press('Backquote');
  game.xrayPanel.big = false;
  expect(terminal.open).toBe(false);
  press('Backquote', {}, document.createElement('textarea'));
  press('Backquote');
  // A held key repeats. Without the check for that, the terminal would close again right after
  // opening.
  press('Backquote', { repeat: true }, field); // the key is still down
  expect(terminal.open).toBe(true);
  const heard = vi.fn();
  game.input.on('escape', heard);
  // Sent to the log rather than the field, as Escape has to work wherever the focus is. The game's
  // own listener must not hear it, or the pause menu could open as well.
  press('Escape', {}, log);
  expect([terminal.open, heard.mock.calls.length]).toEqual([false, 0]);
  terminal.toggle(true);
  game.input.emit('lock'); // a click on the game
  expect(terminal.open).toBe(false);
});

// `armed` shows whether the next key may take the pointer. Opening clears it, and end() asks for
// the lock only if play had the pointer before or no menu needs it free. The first two cases work
// only because play did not have it.
test('when it closes play takes the pointer back, unless a menu needs it', () => {
  const { input, debugMenu } = game;
  const picking = vi.spyOn(game.carMods!, 'picking', 'get').mockReturnValue(true);
  terminal.toggle(true);
  terminal.toggle(false);
  expect(input.armed).toBe(false); // a car's colour is being mixed
  picking.mockRestore();
  debugMenu?.toggle(true);
  terminal.toggle(true);
  terminal.toggle(false);
  expect(input.armed).toBe(false);
  // The debug menu closes while the terminal is open: end() looks at the menus when the terminal
  // closes, not as they were when it opened.
  terminal.toggle(true);
  debugMenu?.toggle(false); // as its button does
  terminal.toggle(false);
  expect(input.armed).toBe(true); // for the next key
  press('Backquote');
  expect(input.armed).toBe(false);
});

test('the small come nearer to a wall, and cars go as fast as they are told', () => {
  // Walks at the wall from the same spot for a second and returns where the player stops. The
  // terminal is closed first so that the key reaches the game.
  const bump = (size: number) => {
    play(`type /playersize ${size}`);
    terminal.toggle(false);
    play('player 5,-14,180; key KeyW 1; wait 1');
    return game.player.position.z;
  };
  // The sizes differ by 0.8, so 0.24 means the distance kept from the wall grows by 0.3 for each
  // unit of size. One digit allows an error of 0.05.
  expect(bump(1) - bump(0.2)).toBeCloseTo(0.24, 1);
  const speed = (k: number) => {
    play(`type /carspeed ${k}`);
    terminal.toggle(false);
    play('car sedan -20,40,180; drive; key KeyW 1; wait 1');
    return game.cars[0].speed;
  };
  expect(speed(3)).toBeGreaterThan(1.5 * speed(1));
  // Without an argument both go back to their defaults, so the tests that follow are not affected.
  play('type /playersize; type /carspeed');
});

test('cars dance with everybody, and whoever drives keeps their eyes where they are', () => {
  play('person 3,-3; car sedan 0,-3,90; drive inside; type /edance');
  const car = game.player.vehicle!;
  // The height is 1 + 0.3 * sin(pi * time / 0.55): near 0.275 s it peaks at 1.3, and one beat
  // later it is lowest at 0.7. Steps of 0.05 s do not hit these moments exactly, hence the limits
  // of 1.25 and 0.75.
  const shapes = [0.27, 0.55].map((seconds) => {
    for (let t = 0; t < seconds; t += 0.05) {
      play('wait 0.05');
      // Brings the matrices of the body and its ancestors up to date, so that the stretch is part
      // of the conversion below. worldToLocal changes the vector it is given, so the camera's
      // position is cloned.
      car.body.updateWorldMatrix(true, false);
      const eye = car.body.worldToLocal(game.camera.position.clone());
      expect(eye.distanceTo(new Vector3(...car.spec.eye))).toBeLessThan(0.001);
    }
    return car.group.scale.toArray();
  });
  expect(shapes[0][1]).toBeGreaterThan(1.25);
  expect(shapes[1][1]).toBeLessThan(0.75);
  expect(game.creatures[0]).toHaveProperty('_ed.face');
  play('type /edance; wait 0.05');
  expect(car.group.scale.toArray()).toEqual([1, 1, 1]);
});

test('a box encloses everybody in the picture from head to toe, however the view turns and zooms', () => {
  play('person 0,-4; person 0,-20; type /justcoolframe; wait 0.05');
  const canvas = [...document.querySelectorAll('canvas')].at(-1)!;
  const draw = vi.fn<(x: number, y: number, w: number, h: number) => void>();
  // A canvas returns the same 2d context each time, so replacing the method here catches what the
  // game draws.
  canvas.getContext('2d')!.strokeRect = draw;
  play('key Equal 0.4; wait 0.4; turn 200,0; wait 0.0167');
  const { camera, player, creatures } = game;
  expect(player.zoom).toBeGreaterThan(1.2);
  // Works on a copy so that the game's camera keeps its own zoom. A new zoom counts only once the
  // projection matrix is updated.
  const lens = camera.clone();
  lens.zoom = player.zoom; // as the picture is drawn
  lens.updateProjectionMatrix();
  lens.updateMatrixWorld();
  const [x, y, width, height] = draw.mock.calls.at(-1)!;
  const { rag, def } = creatures[0];
  const xs: number[] = [];
  const ys: number[] = [];
  // Projected coordinates run from -1 to 1: x = 0.5 lands at 0.75 of the width. On the screen y
  // grows downward, hence the 1 - p.y. project() overwrites its vector, so each call gets a fresh
  // one.
  const see = (p: Vector3) => {
    p.project(lens);
    xs.push(((p.x + 1) / 2) * innerWidth);
    ys.push(((1 - p.y) / 2) * innerHeight);
  };
  // The first two columns of the camera's world matrix are its right and up directions. Going a
  // radius along them finds a joint's outermost points as the picture shows them.
  const [right, up] = [0, 1].map((axis) => new Vector3().setFromMatrixColumn(lens.matrixWorld, axis));
  for (const [i, radius] of def.RADIUS.entries()) {
    for (const side of [right, up]) {
      for (const r of [-radius, radius]) see(new Vector3().fromArray(rag.x, 3 * i).addScaledVector(side, r));
    }
  }
  // Each vertex takes three numbers, and the remainder 1 picks its y. The highest of them less the
  // head's height at rest is how far the skull rises above that joint.
  const skull = Math.max(...HUMAN_BODY.pos.filter((_, o) => o % 3 === 1)) - HUMAN.REST[3 * HUMAN.HEAD + 1];
  see(new Vector3().fromArray(rag.x, 3 * def.HEAD).addScaledVector(up, skull * (def.scale ?? 1)));
  // How far the box reaches beyond the body at the left, top, right and bottom, in pixels. A
  // negative number would mean that something sticks out.
  const beyond = [
    Math.min(...xs) - x,
    Math.min(...ys) - y,
    x + width - Math.max(...xs),
    y + height - Math.max(...ys),
  ];
  for (const px of beyond) {
    expect(px).toBeGreaterThan(2.9);
    expect(px).toBeLessThan(8);
  }
  const pen = canvas.getContext('2d')!;
  // The context keeps its last colour after drawing, so it can be read between frames and compared
  // once everybody is dead.
  const living = pen.strokeStyle;
  for (const { phys } of creatures) phys.kill('debug');
  play('wait 0.0167');
  expect(pen.strokeStyle).not.toBe(living);
  draw.mockClear();
  // Either switch must hide the canvas and stop the drawing, and switching it back must show it
  // again. Clearing the mock at the end of a round keeps its redraw out of the next count.
  for (const [owner, key] of [[S.debug, 'hideUI'] as const, [game.xrayPanel, 'big'] as const]) {
    Reflect.set(owner, key, true);
    terminal.update();
    expect([canvas.style.display, draw.mock.calls.length]).toEqual(['none', 0]);
    Reflect.set(owner, key, false);
    terminal.update();
    expect(canvas.style.display).toBe('block');
    draw.mockClear();
  }
});

test.each([
  { line: '/dailyfx 2', says: "Today's effect has no number to set." },
  { line: '/dailyfx maybe', says: 'Use true, false or a number (or leave it empty to toggle).' },
  { line: '/dailyfx', says: 'Daily FX on: Incendiary Rounds', again: 'Daily FX off.' },
])('the effect of the day: "$line"', ({ line, says, again }) => {
  play(`type ${line}`);
  expect(screen()).toContain(says);
  // Only the line that toggles has an `again`; the two refused ones changed nothing that a second
  // run could undo.
  if (!again) return;
  expect(lastLine()).toContain('Your bullets set fire to whatever they hit');
  play(`type ${line}`);
  expect(lastLine()).toBe(again);
});
