// input.ts: keyboard, mouse, wheel and pointer lock as state that every system polls once per frame.

import { MAC_KEYS } from './device';
import { S } from './settings';
import { WheelNotches } from './wheel-notches';

export type UnlockReason = 'esc' | 'menu';

export interface InputEvents {
  escape: [];
  secret: []; // the debug sequence was typed
  tab: [];
  lock: [];
  unlock: [reason: UnlockReason];
}

type Listeners = { [E in keyof InputEvents]: ((...args: InputEvents[E]) => void)[] };

const LEFT = 0; // mouse buttons
const RIGHT = 2;
export const SECRET = 'U8U36'; // opens the debug menu: Up 8 Up 3 6
// Keys by which the browser scrolls or moves the focus
const PAGE_KEYS = new Set(['Space', 'Tab', 'ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight']);
const TEXT_FIELDS = new Set(['text', 'number', 'search', 'email', 'password', 'url', 'tel']);
const LINE = 33; // px, for wheels that report lines
const PAGE = 600; // px, for wheels that report pages

/**
 * Keys go by their physical codes ("KeyW", "ShiftLeft"), mouse buttons by number: 0 left, 1 middle, 2 right.
 * Without a page, as in simulation tests, only `vkey` and `vmouse` feed it.
 */
export class Input {
  readonly keys = new Set<string>(); // held now
  readonly mouse = { dx: 0, dy: 0, buttons: 0 }; // movement since endFrame, y downwards; mask of held buttons

  // Since the last endFrame
  readonly pressed = new Set<string>();
  readonly released = new Set<string>();
  mousePressed = 0; // masks, 1 << button
  mouseReleased = 0;
  wheel = 0; // notches, positive for scrolling up

  locked = false; // the pointer is ours: play runs
  virtual = false; // touch controls are on: the lock is only pretended
  noLock = false; // behind the main menu nothing takes the lock
  mirror = false; // left and right are swapped
  armed = false; // the next key press asks for the lock, until it is granted

  private readonly listeners: Listeners = { escape: [], secret: [], tab: [], lock: [], unlock: [] };
  private readonly notches = new WheelNotches();
  private typed = ''; // the latest tokens of the debug sequence
  private menuUnlock = false; // a menu asked for the coming loss of the lock
  private backAgain = false; // and has closed before the browser came to it
  private optionHeld = false; // Mac: the Option key holds the right button
  private controlClick = false; // Mac: the left button went down with Control, as the right one

  // What a long frame must not swallow or mix up
  private readonly taps = new Set<string>(); // keys that were let go in the frame in which they went down
  private clicks = 0; // mask of such buttons
  private readonly later = new Set<string>(); // keys that went down after a button did

  constructor(readonly canvas: HTMLCanvasElement) {
    if (typeof window !== 'undefined') this.listen();
  }

  down(code: string): boolean {
    return this.keys.has(this.mirror ? mirrored(code) : code);
  }

  justPressed(code: string): boolean {
    return this.pressed.has(code);
  }

  justReleased(code: string): boolean {
    return this.released.has(code);
  }

  mouseDown(btn: number): boolean {
    return (this.mouse.buttons & (1 << btn)) !== 0;
  }

  mouseJustPressed(btn: number): boolean {
    return (this.mousePressed & (1 << btn)) !== 0;
  }

  mouseJustReleased(btn: number): boolean {
    return (this.mouseReleased & (1 << btn)) !== 0;
  }

  /** The last step of every frame. */
  endFrame(): void {
    this.pressed.clear();
    this.released.clear();
    this.mousePressed = 0;
    this.mouseReleased = 0;
    this.mouse.dx = 0;
    this.mouse.dy = 0;
    this.wheel = 0;
    this.endTaps();
  }

  /**
   * Asks for the pointer. The browser grants it later, if at all: listen for `lock`. It refuses for a second after
   * Escape, for one, so the next click or key asks again.
   */
  requestLock(): void {
    this.backAgain = this.menuUnlock;
    if (this.locked || this.noLock) return;
    if (this.virtual) {
      this.gainLock();
    } else {
      this.armed = true;
      void lockPointer(this.canvas);
    }
  }

  /** Frees the pointer for a menu, so that no pause menu opens. */
  releaseLockForMenu(): void {
    if (!this.locked) return;
    if (this.virtual) {
      this.loseLock('menu');
      return;
    }
    this.menuUnlock = true;
    this.backAgain = false;
    document.exitPointerLock();
  }

  /** The pause button of the touch controls. */
  virtualEscape(): void {
    if (this.virtual && this.locked) this.loseLock('esc');
  }

  /** A touch button that acts as a key. */
  vkey(code: string, down: boolean): void {
    if (this.keys.has(code) === down) return;
    if (down) this.pressKey(code);
    else this.releaseKey(code);
  }

  /** A touch button that acts as a mouse button. */
  vmouse(btn: number, down: boolean): void {
    if (this.mouseDown(btn) === down) return;
    if (down) this.pressButton(btn);
    else this.releaseButton(btn);
  }

  on<E extends keyof InputEvents>(evt: E, fn: (...args: InputEvents[E]) => void): this {
    this.listeners[evt].push(fn);
    return this;
  }

  emit<E extends keyof InputEvents>(evt: E, ...args: InputEvents[E]): void {
    for (const fn of this.listeners[evt]) fn(...args);
  }

  private listen(): void {
    const { canvas } = this;
    window.addEventListener('keydown', (e) => this.onKeyDown(e));
    window.addEventListener('keyup', (e) => this.onKeyUp(e));
    window.addEventListener('mousemove', (e) => this.onMouseMove(e));
    window.addEventListener('mouseup', (e) => this.onMouseUp(e));
    window.addEventListener('wheel', (e) => this.onWheel(e), { passive: false });
    window.addEventListener('blur', () => this.letGo());
    canvas.addEventListener('mousedown', (e) => this.onMouseDown(e));
    canvas.addEventListener('contextmenu', (e) => e.preventDefault());
    canvas.addEventListener('auxclick', (e) => e.preventDefault());
    document.addEventListener('pointerlockchange', () => this.onLockChange());
  }

  private onKeyDown(e: KeyboardEvent): void {
    const typing = isTextEntry(e.target);
    if (!typing && this.completesSecret(e)) {
      e.preventDefault();
      this.emit('secret');
      return;
    }
    if (e.code === 'Escape') {
      this.emit('escape');
      return;
    }
    if (typing) return;
    if (this.armed) this.requestLock(); // also at repeats: any key press is the gesture that browsers ask for
    if (PAGE_KEYS.has(e.code)) e.preventDefault(); // also of repeats: a held Tab would carry the focus away
    if (e.repeat) return;
    if (e.code === 'Tab') this.emit('tab');
    if (isOption(e)) {
      e.preventDefault();
      this.pressOption();
    } else {
      this.keyDown(e.code);
    }
  }

  private onKeyUp(e: KeyboardEvent): void {
    if (isOption(e) && this.optionHeld) {
      this.optionHeld = false;
      this.buttonUp(RIGHT);
    } else if (this.pressed.has(e.code) || this.later.has(e.code)) {
      this.taps.add(e.code);
    } else {
      this.releaseKey(e.code);
    }
  }

  /** After a click it is told in the next frame: the click is for what was in the hand before. */
  private keyDown(code: string): void {
    this.taps.delete(code);
    if (this.mousePressed === 0) {
      this.pressKey(code);
      return;
    }
    this.keys.add(code);
    this.later.add(code);
  }

  private buttonUp(btn: number): void {
    if (this.mouseJustPressed(btn)) this.clicks |= 1 << btn;
    else this.releaseButton(btn);
  }

  /** However short a tap was, one frame sees it held, and the next sees it let go. */
  private endTaps(): void {
    this.mouseReleased = this.clicks;
    this.mouse.buttons &= ~this.clicks;
    this.clicks = 0;
    if (this.taps.size + this.later.size === 0) return;
    for (const code of this.taps) {
      if (this.later.has(code)) continue;
      this.taps.delete(code);
      this.releaseKey(code);
    }
    for (const code of this.later) this.pressed.add(code);
    this.later.clear();
  }

  /** Keys without a character of their own, such as Shift, neither extend nor break the sequence. */
  private completesSecret(e: KeyboardEvent): boolean {
    this.typed = (this.typed + sequenceToken(e)).slice(-SECRET.length);
    if (this.typed !== SECRET) return false;
    this.typed = '';
    return true;
  }

  /** On a trackpad the right button is hard to hold for aiming. */
  private pressOption(): void {
    if (this.mouseDown(RIGHT)) return;
    this.optionHeld = true;
    this.pressButton(RIGHT);
  }

  private onMouseMove(e: MouseEvent): void {
    if (!this.locked || this.virtual) return; // a mouse counts as a finger there
    this.mouse.dx += this.mirror ? -e.movementX : e.movementX;
    this.mouse.dy += e.movementY;
  }

  private onMouseDown(e: MouseEvent): void {
    if (this.virtual && !this.armed) return; // touches raise mouse events too
    if (!this.locked) {
      this.requestLock();
      return;
    }
    e.preventDefault();
    if (e.button === LEFT) this.controlClick = MAC_KEYS && e.ctrlKey;
    this.pressButton(e.button === LEFT && this.controlClick ? RIGHT : e.button);
  }

  private onMouseUp(e: MouseEvent): void {
    const asRight = e.button === LEFT && this.controlClick;
    if (asRight) this.controlClick = false;
    this.buttonUp(asRight ? RIGHT : e.button);
  }

  private onWheel(e: WheelEvent): void {
    if (e.ctrlKey || this.locked) e.preventDefault(); // with Control it is a pinch, which would zoom the page
    if (!this.locked) return;
    const { scrollSens, invertScroll } = S.player;
    const notches = this.notches.turn(pixels(e), e.timeStamp, scrollSens);
    this.wheel += invertScroll ? -notches : notches;
  }

  private onLockChange(): void {
    if (document.pointerLockElement === this.canvas) {
      leaveFocus();
      this.gainLock();
    } else if (this.locked) {
      const reason = this.menuUnlock ? 'menu' : 'esc';
      this.menuUnlock = false;
      this.loseLock(reason);
      if (this.backAgain) this.requestLock();
    }
  }

  private gainLock(): void {
    this.locked = true;
    this.armed = false;
    this.emit('lock');
  }

  private loseLock(reason: UnlockReason): void {
    this.locked = false;
    this.letGo();
    this.emit('unlock', reason);
  }

  /** Nothing stays held when the player turns elsewhere, where we would miss the release. */
  private letGo(): void {
    this.keys.clear();
    this.mouse.buttons = 0;
    this.optionHeld = false;
    this.controlClick = false;
    this.taps.clear();
    this.later.clear();
    this.clicks = 0;
  }

  private pressKey(code: string): void {
    this.keys.add(code);
    this.pressed.add(code);
  }

  private releaseKey(code: string): void {
    this.keys.delete(code);
    this.released.add(code);
  }

  private pressButton(btn: number): void {
    this.clicks &= ~(1 << btn);
    this.mouse.buttons |= 1 << btn;
    this.mousePressed |= 1 << btn;
  }

  private releaseButton(btn: number): void {
    this.mouseReleased |= this.mouse.buttons & (1 << btn);
    this.mouse.buttons &= ~(1 << btn);
  }
}

/** Raw movement when the browser has it, so that no system setting bends the aim. */
async function lockPointer(canvas: HTMLCanvasElement): Promise<void> {
  try {
    await canvas.requestPointerLock({ unadjustedMovement: true });
  } catch {
    try {
      await canvas.requestPointerLock();
    } catch {
      // Refused: it stays armed.
    }
  }
}

/** Otherwise Space would press the menu button that was clicked last. */
function leaveFocus(): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && focused !== document.body) focused.blur();
}

/** Sliders, switches and buttons don't count: after using one, movement keys still reach the game. */
function isTextEntry(target: EventTarget | null): boolean {
  if (target instanceof HTMLInputElement) return TEXT_FIELDS.has(target.type);
  return target instanceof HTMLTextAreaElement || (target instanceof HTMLElement && target.isContentEditable);
}

function sequenceToken({ code, key }: KeyboardEvent): string {
  if (code === 'ArrowUp') return 'U';
  if (code.startsWith('Arrow')) return '.';
  return key.length === 1 ? key.toLowerCase() : '';
}

function isOption({ code }: KeyboardEvent): boolean {
  return MAC_KEYS && (code === 'AltLeft' || code === 'AltRight');
}

function mirrored(code: string): string {
  if (code === 'KeyA') return 'KeyD';
  return code === 'KeyD' ? 'KeyA' : code;
}

/** By which the wheel would scroll a page. */
export function pixels({ deltaY, deltaMode }: WheelEvent): number {
  if (deltaMode === WheelEvent.DOM_DELTA_LINE) return deltaY * LINE;
  return deltaMode === WheelEvent.DOM_DELTA_PAGE ? deltaY * PAGE : deltaY;
}
