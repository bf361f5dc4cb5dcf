/*
 * Plays the input code in a real browser, since pointer lock, key repeats and focus are the
 * browser's doing. One server and one browser serve the whole run, and each test opens its own
 * page, where `window.inputScene` holds the input state and a list of the events it told of. A
 * test sends real keys and mouse moves, then calls `frame`, which reads the state and ends the
 * frame. What one `frame` call sees is therefore what came in since the last.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { type Served, serveStage } from '../../../tools/look/build-and-serve';
import { openPage } from '../../../tools/look/open-page';

let served: Served;
let browser: Browser;

beforeAll(async () => {
  [served, browser] = await Promise.all([serveStage('input'), launchBrowser()]);
});
afterAll(async () => {
  await browser.close();
  await served.close();
});

/**
 * device.ts reads the platform once, as it loads, so this has to be in place before the page's own
 * code runs. It also makes the tests behave the same on a Mac.
 */
const ON_LINUX = () => {
  Object.defineProperty(Navigator.prototype, 'platform', { get: () => 'Linux x86_64' });
};
const ON_MAC = () => {
  Object.defineProperty(Navigator.prototype, 'platform', { get: () => 'MacIntel' });
};

async function open(before = ON_LINUX): Promise<Page> {
  const size = { width: 400, height: 300 };
  const { page } = await openPage(browser, `${served.url}stage.html`, 'stageAt', { ...size, before });
  return page;
}

/**
 * The lock comes some time after the click, hence the wait. Its 'lock' event stays in the list
 * until a `frame` call or the test itself clears it.
 */
async function openLocked(before?: () => void): Promise<Page> {
  const page = await open(before);
  await page.mouse.click(200, 150);
  await page.waitForFunction(() => window.inputScene!.input.locked);
  return page;
}

/** Turns the wheel so far down. The browser tells the page when it finds the time. */
async function turnWheel(page: Page, pixels: number): Promise<void> {
  // The listener has to be there before the wheel turns, or the event could pass unseen. The
  // handle keeps `told` alive in the page, where the wait below looks at it.
  const turned = await page.evaluateHandle(() => {
    const told = { wheel: false };
    window.addEventListener('wheel', () => (told.wheel = true), { once: true });
    return told;
  });
  await page.mouse.wheel(0, pixels);
  await page.waitForFunction(({ wheel }) => wheel, turned);
}

/** What the frame sees, which then ends. */
function frame(page: Page) {
  // Reading and ending happen in one call, so no key can slip in between and get lost. The sets
  // are copied into lists because they have to travel out of the page, and `splice` empties the
  // event list for the next frame.
  return page.evaluate(() => {
    const { input, events } = window.inputScene!;
    const seen = {
      held: [...input.keys],
      pressed: [...input.pressed],
      released: [...input.released],
      dx: input.mouse.dx,
      dy: input.mouse.dy,
      buttons: input.mouse.buttons,
      mousePressed: input.mousePressed,
      mouseReleased: input.mouseReleased,
      wheel: input.wheel,
      events: events.splice(0),
    };
    input.endFrame();
    return seen;
  });
}

/**
 * Mouse buttons are bits counted by button number: left is 1 and right is 4, not the 2 of the
 * browser's own `buttons`.
 */
const QUIET = {
  held: [],
  pressed: [],
  released: [],
  dx: 0,
  dy: 0,
  buttons: 0,
  mousePressed: 0,
  mouseReleased: 0,
  wheel: 0,
  events: [],
};

test('a click takes the pointer; then keys, mouse and wheel reach the frame', async () => {
  const page = await open();
  await page.mouse.move(200, 150);
  await turnWheel(page, 100);
  expect(await frame(page)).toEqual(QUIET);
  await page.mouse.click(200, 150);
  await page.waitForFunction(() => window.inputScene!.input.locked);
  // The click that takes the pointer is not a shot: no button shows.
  expect(await frame(page)).toEqual({ ...QUIET, events: ['lock'] });

  await page.keyboard.down('KeyW');
  await page.keyboard.down('KeyW'); // repeats
  await page.mouse.move(230, 140);
  await page.mouse.down({ button: 'right' });
  // Up is positive, and 100 px make one step.
  await turnWheel(page, -100);
  const held = { held: ['KeyW'], buttons: 4 };
  expect(await frame(page)).toEqual({
    ...QUIET,
    ...held,
    pressed: ['KeyW'],
    mousePressed: 4,
    dx: 30,
    dy: -10,
    wheel: 1,
  });
  // Another repeat, now in a new frame: the key is still held but doesn't count as pressed again.
  await page.keyboard.down('KeyW');
  expect(await frame(page)).toEqual({ ...QUIET, ...held });
  await page.keyboard.up('KeyW');
  await page.mouse.up({ button: 'right' });
  expect(await frame(page)).toEqual({ ...QUIET, released: ['KeyW'], mouseReleased: 4 });
});

test('a long frame swallows no tap, and a key after a click comes in the next', async () => {
  const page = await openLocked();
  await frame(page);
  await page.keyboard.press('KeyI');
  await page.mouse.click(200, 150);
  await page.keyboard.press('Digit2');
  // All three taps are over before the frame looks. A release that comes in the same frame as its
  // press waits for the next one, so the tap is seen. Digit2 came after the click: it is held
  // already, but its press is told one frame later.
  const tapped = { ...QUIET, held: ['KeyI', 'Digit2'], pressed: ['KeyI'], buttons: 1, mousePressed: 1 };
  expect(await frame(page)).toEqual(tapped);
  const next = { ...QUIET, held: ['Digit2'], pressed: ['Digit2'], released: ['KeyI'], mouseReleased: 1 };
  expect(await frame(page)).toEqual(next);
  expect(await frame(page)).toEqual({ ...QUIET, released: ['Digit2'] });

  await page.keyboard.press('KeyI'); // twice, and the second time it stays down
  // This second press has to cancel the release that is still waiting from the first, or the key
  // would drop while the finger is on it.
  await page.keyboard.down('KeyI');
  await frame(page);
  expect((await frame(page)).held).toEqual(['KeyI']);
});

test('losing the pointer lets go of everything and says whether a menu asked for it', async () => {
  const page = await openLocked();
  await page.keyboard.down('KeyW');
  await page.mouse.down();
  await frame(page);
  await page.evaluate(() => document.exitPointerLock());
  await page.waitForFunction(() => !window.inputScene!.input.locked);
  // The key and the button vanish without being told as released. A loss that no menu has
  // announced counts as Escape.
  expect(await frame(page)).toEqual({ ...QUIET, events: ['unlock esc'] });

  await page.evaluate(() => {
    window.inputScene!.input.armed = true;
  });
  await page.keyboard.press('KeyE'); // an armed key press takes the pointer back
  await page.waitForFunction(() => window.inputScene!.input.locked);
  await page.evaluate(() => window.inputScene!.input.releaseLockForMenu());
  await page.waitForFunction(() => !window.inputScene!.input.locked);
  expect((await frame(page)).events).toEqual(['lock', 'unlock menu']);

  await page.evaluate(() => {
    const { input, events } = window.inputScene!;
    input.noLock = true;
    // Stands in for the browser's method, so that a request made in spite of `noLock` would show
    // up among the events.
    input.canvas.requestPointerLock = async () => {
      events.push('asked for the pointer');
    };
  });
  await page.mouse.click(200, 150);
  expect(await frame(page)).toEqual(QUIET);
});

test('a menu that closes before the browser has freed the pointer gives it back', async () => {
  const page = await openLocked();
  // Both calls run before the browser can act on the first, so the pointer still counts as locked
  // when it is asked for again. The request must survive until the release has come through.
  await page.evaluate(() => {
    const { input, events } = window.inputScene!;
    events.length = 0;
    input.releaseLockForMenu();
    input.requestLock();
  });
  await page.waitForFunction(() => window.inputScene!.events.length === 2);
  expect(await page.evaluate(() => window.inputScene!.events)).toEqual(['unlock menu', 'lock']);
  await page.close();
});

test('a browser that refuses the pointer at a click and at a key is asked again by the next key', async () => {
  const page = await open();
  await page.evaluate(() => {
    const { canvas } = window.inputScene!.input;
    // The click uses up two refusals and the first KeyE the other two, so the second KeyE is the
    // first to get through.
    let refusals = 4; // each time with raw movement and without
    canvas.requestPointerLock = async (options) => {
      if (refusals-- > 0) throw new DOMException('Too soon after Escape', 'SecurityError');
      // The method on the canvas itself now hides the browser's, which has to be fetched from the
      // prototype.
      return HTMLCanvasElement.prototype.requestPointerLock.call(canvas, options);
    };
  });
  await page.mouse.click(200, 150);
  await page.keyboard.press('KeyE');
  expect((await frame(page)).events).toEqual([]);
  await page.keyboard.press('KeyE');
  await page.waitForFunction(() => window.inputScene!.input.locked);
  expect((await frame(page)).events).toEqual(['lock']);
});

test('typing in a field is not playing, using a slider is', async () => {
  const page = await open();
  await page.focus('input[type=text]');
  await page.keyboard.press('KeyW');
  // The debug sequence, which must not work from inside a text field, while Escape is told even
  // there.
  for (const key of ['ArrowUp', '8', 'ArrowUp', '3', '6', 'Escape']) await page.keyboard.press(key);
  expect(await frame(page)).toMatchObject({ held: [], pressed: [], events: ['escape'] });
  await page.focus('input[type=range]');
  await page.keyboard.press('KeyW');
  expect((await frame(page)).pressed).toEqual(['KeyW']);
});

// A Shift in between is passed over and a wrong key before the start does no harm, but another
// arrow in the middle breaks the sequence. Shift+Digit8 types a different character and doesn't
// count as 8.
test.each([
  { keys: ['ArrowUp', '8', 'Shift', 'ArrowUp', '3', '6'], events: ['secret'] },
  { keys: ['1', 'ArrowUp', '8', 'ArrowUp', '3', '6'], events: ['secret'] },
  { keys: ['ArrowUp', '8', 'ArrowLeft', 'ArrowUp', '3', '6'], events: [] },
  { keys: ['ArrowUp', 'Shift+Digit8', 'ArrowUp', '3', '6'], events: [] },
])('the debug sequence as $keys gives $events', async ({ keys, events }) => {
  const page = await open();
  for (const key of keys) await page.keyboard.press(key);
  const seen = await frame(page);
  expect(seen.events).toEqual(events);
  // The key that completes the sequence is swallowed; otherwise it is a key like any other.
  expect(seen.pressed.includes('Digit6')).toBe(events.length === 0);
});

test('a held Tab stays in the game, Escape is told at every repeat', async () => {
  const page = await open();
  // With a button in focus, a Tab that reached the browser would move the focus on, which the last
  // line would notice.
  await page.focus('button');
  for (const key of ['Tab', 'Tab', 'Space', 'Escape', 'Escape']) await page.keyboard.down(key);
  const seen = await frame(page);
  expect(seen.events).toEqual(['tab', 'escape', 'escape']);
  expect(seen.held).toEqual(['Tab', 'Space']);
  expect(await page.evaluate(() => document.activeElement?.tagName)).toBe('BUTTON');
});

test('on a Mac, Option and Control with the left button are the right button', async () => {
  const page = await openLocked(ON_MAC);
  await frame(page);
  await page.keyboard.down('AltLeft');
  // Option by itself is the button, and it doesn't show among the keys.
  expect(await frame(page)).toEqual({ ...QUIET, buttons: 4, mousePressed: 4 });
  await page.keyboard.up('AltLeft');
  expect(await frame(page)).toEqual({ ...QUIET, mouseReleased: 4 });

  await page.mouse.down({ button: 'right' });
  // Letting go of Option must not let go of the real right button, which is still down.
  await page.keyboard.press('AltLeft');
  expect((await frame(page)).buttons).toBe(4);
  await page.mouse.up({ button: 'right' });

  await page.keyboard.down('ControlLeft');
  await page.mouse.down();
  // Control goes up before the mouse button. What the click became when it went down holds until
  // it comes up, so the release is told as 4 and not as 1.
  await page.keyboard.up('ControlLeft');
  expect((await frame(page)).buttons).toBe(4);
  await page.mouse.up();
  expect(await frame(page)).toMatchObject({ buttons: 0, mouseReleased: 4 });
});

test('touch controls play through the same state, without a real lock', async () => {
  const page = await open();
  const seen = await page.evaluate(() => {
    const { input, events } = window.inputScene!;
    input.virtual = true;
    input.mirror = true;
    input.requestLock();
    input.vkey('KeyA', true);
    input.vkey('KeyA', true);
    input.vkey('KeyE', false);
    input.vmouse(0, true);
    // Read before `virtualEscape`, which lets go of everything. With `mirror` on, a held KeyA
    // answers as KeyD, while `justPressed` still goes by the key that was sent. KeyE was never
    // down, so letting go of it counts for nothing.
    const state = {
      mirrored: [input.down('KeyA'), input.down('KeyD'), input.justPressed('KeyA')],
      fire: [input.mouseDown(0), input.mouseJustPressed(0)],
      released: input.justReleased('KeyE'),
    };
    input.virtualEscape();
    return { ...state, after: [input.down('KeyD'), input.mouseDown(0), input.locked], events };
  });
  expect(seen).toEqual({
    mirrored: [false, true, true],
    fire: [true, true],
    released: false,
    after: [false, false, false],
    events: ['lock', 'unlock esc'],
  });
});
