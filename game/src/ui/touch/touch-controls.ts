// touch-controls.ts: the game by fingers. Every touch becomes the keys, buttons, mouse movement and wheel steps that the
// game reads anyway.

import type { Rocket } from '../../cars/rocket-kit/rocket';
import type { Input } from '../../core/input';
import { clamp } from '../../core/maths';
import { S } from '../../core/settings';
import { onLangChange } from '../../core/text';
import { type View, viewOf } from '../../core/whose-view';
import type { Game } from '../../game';
import { AIMED, DRAG_MODES } from '../../weapons/tools';
import { addStyles, element } from '../elements';
import { injectTheme } from '../theme';
import { Presses } from './presses';
import { quietPage } from './screen';
import { Shown } from './shown';
import { isDown, type Mode } from './situation';
import { Stick, stickRadius } from './sticks';
import { STYLES } from './styles';
import { ToolBar } from './tool-bar';

const LOOK_K = 2.4; // mouse counts a pixel
const DEAD = 0.22; // of the stick's way
const SPRINT = 0.93;
const DEAD_FLYING = 0.12; // finer: a drone answers to every bit of its sticks
const TILT = 0.12; // rad a tap
const HOVER_DEAD = 0.25;
const LONG_MS = 320;
const FC_LONG_MS = 700; // an ordinary jump is shorter
const REEL = 50; // ms between steps of the wheel
const LEFT = 0.42; // of the window's width, where a free finger moves the player
const ELSEWHERE: readonly View[] = ['drone', 'sniper', 'chip']; // no free camera, no thrusters
const LOWERED: readonly View[] = ['drone', 'crane', 'car']; // no aim

export type Question = '' | 'drone' | 'car';

interface Finger {
  kind: 'stick' | 'stick2' | 'look' | 'btn' | 'group';
  x: number;
  y: number;
  readonly k: string; // the button's key
  timer: number;
  long: boolean;
  kit?: Rocket; // the thrusters that it fires
  unlocks?: boolean; // the car hovered by itself when it came down on them
}

const HELD: Readonly<Record<string, string>> = {
  ...{ jump: 'Space', crouch: 'KeyC', use: 'KeyF', horn: 'KeyH', xray: 'KeyX', glk: 'KeyK' },
  ...{ pL: 'KeyA', pR: 'KeyD', pGas: 'KeyW', pBrk: 'KeyS' },
  ...{ aL: 'ArrowLeft', aR: 'ArrowRight', aU: 'ArrowUp', aD: 'ArrowDown' },
};
const TAPPED: Readonly<Record<string, string>> = {
  ...{ reload: 'KeyR', mods: 'KeyL', freeze: 'KeyP', kComma: 'Comma', kPeriod: 'Period' },
  ...Object.fromEntries([...'BEGLOV'].map((letter) => [`k${letter}`, `Key${letter}`])),
};
/** A stick's way beyond its dead middle, -1..1. */
const past = (v: number) =>
  Math.abs(v) < DEAD_FLYING ? 0 : (v - Math.sign(v) * DEAD_FLYING) / (1 - DEAD_FLYING);

const MOVES = ['KeyW', 'KeyS', 'KeyA', 'KeyD', 'ShiftLeft'];

export class TouchControls {
  enabled = false;
  upright = false; // a device held so must be turned first: play waits
  readonly ptr = new Map<number, Finger>();
  readonly stick = new Stick(element('div', 'qv-hint'));
  readonly stick2 = new Stick(element('div', 'qv-hint second')); // of a drone that is flown with two
  more = false; // the drawer is open
  aim = false;
  choosing: Question = '';
  mode: Mode = '';
  readonly bar: ToolBar;
  private playing = false;
  private readonly presses: Presses;
  private readonly shown: Shown;
  private readonly firing = new Set<string>();
  private reel = 0;

  constructor(
    readonly game: Game,
    readonly input: Input,
  ) {
    injectTheme();
    addStyles(STYLES);
    this.presses = new Presses(input);
    this.bar = new ToolBar(game);
    this.shown = new Shown(this);
    this.shown.build();
    onLangChange(() => this.shown.build());
    quietPage(() => this.enabled);
    const { root } = this.shown;
    root.addEventListener('pointerdown', (e) => this.down(e));
    root.addEventListener('pointermove', (e) => this.move(e));
    for (const end of ['pointerup', 'pointercancel'] as const) {
      root.addEventListener(end, (e) => this.up(e));
    }
    addEventListener('resize', () => this.checkUpright());
    addEventListener('blur', () => this.leavePage());
    document.addEventListener('visibilitychange', () => this.leavePage());
  }

  setEnabled(on: boolean): void {
    this.enabled = on;
    this.input.virtual = on;
    document.body.classList.toggle('qv-touch', on);
    this.checkUpright();
  }

  /** A question lies over the picture. */
  get asks(): boolean {
    return this.enabled && this.choosing !== '';
  }

  private checkUpright(): void {
    this.upright = this.enabled && innerHeight > innerWidth;
    this.shown.askToTurn(this.upright);
  }

  /** Nobody hears of fingers that are lifted elsewhere. */
  private leavePage(): void {
    if (this.enabled) this.releaseAll();
  }

  /** Once a frame. `playing`: no menu is open. */
  update(playing: boolean): void {
    const shown = this.enabled && playing;
    if (shown !== this.playing) {
      this.playing = shown;
      this.shown.root.style.display = shown ? 'block' : 'none';
      if (!shown) this.releaseAll();
    }
    this.presses.update();
    if (!shown) return;
    this.lowerGun();
    this.shown.update();
  }

  // ---- fingers

  private down(e: PointerEvent): void {
    e.preventDefault();
    const k = e.target instanceof Element ? (e.target.closest<HTMLElement>('[data-k]')?.dataset.k ?? '') : '';
    const finger: Finger = { kind: k ? 'btn' : 'look', x: e.clientX, y: e.clientY, k, timer: 0, long: false };
    if (this.choosing) {
      this.shown.choose(k);
      return;
    }
    if (k.startsWith('item')) {
      this.bar.take(Number(k.slice(4)));
      return;
    }
    this.ptr.set(e.pointerId, finger);
    if (k.startsWith('group')) {
      finger.kind = 'group';
      this.whenLong(finger, LONG_MS, () => this.bar.group(Number(k.slice(5)), true));
      return;
    }
    if (!k.startsWith('bar')) this.bar.close();
    if (k) this.pressButton(finger);
    else if (e.clientX < LEFT * innerWidth && this.stick.id < 0 && this.mode !== 'pedals') {
      finger.kind = 'stick';
      this.stick.start(e.pointerId, e.clientX, e.clientY);
      this.stickKeys();
    } else if (this.mode === 'drone2' && e.clientX >= LEFT * innerWidth && this.stick2.id < 0) {
      finger.kind = 'stick2';
      this.stick2.start(e.pointerId, e.clientX, e.clientY);
      this.stickKeys();
    }
    try {
      this.shown.root.setPointerCapture(e.pointerId);
    } catch {
      // Refused: the finger is followed while it stays inside.
    }
  }

  private whenLong(finger: Finger, ms: number, act: () => void): void {
    finger.timer = window.setTimeout(() => {
      finger.long = true;
      act();
    }, ms);
  }

  private pressButton(finger: Finger): void {
    const { k } = finger;
    this.shown.light(k, true);
    if (k.startsWith('bar')) {
      const i = Number(k.slice(3));
      this.whenLong(finger, LONG_MS, () => (this.bar.tray === i ? this.bar.close() : this.bar.openTray(i)));
    } else if (k === 'jump' && this.thrusters) this.thrust(finger, this.thrusters);
    else {
      if (k === 'jump' && this.mayFly()) this.whenLong(finger, FC_LONG_MS, () => this.leaveBody());
      this.press(k, true);
    }
  }

  /** Unless the button means something else by now. */
  private leaveBody(): void {
    if (!this.mayFly()) return;
    this.releaseAll();
    this.game.quickFreeCam();
  }

  private move(e: PointerEvent): void {
    const finger = this.ptr.get(e.pointerId);
    if (!finger) return;
    e.preventDefault();
    const [dx, dy] = [e.clientX - finger.x, e.clientY - finger.y];
    if (finger.k === 'jump') {
      steerHover(finger, dx, dy);
      return;
    }
    finger.x = e.clientX;
    finger.y = e.clientY;
    if (finger.kind === 'stick' || finger.kind === 'stick2') {
      this[finger.kind].move(e.clientX, e.clientY);
      this.stickKeys();
    } else if (finger.kind === 'look' || finger.k === 'fire' || finger.k === 'aim') {
      const k = LOOK_K * (S.player.touchLook || 1);
      this.input.mouse.dx += (this.input.mirror ? -dx : dx) * k;
      this.input.mouse.dy += dy * k;
    }
  }

  private up(e: PointerEvent): void {
    const finger = this.ptr.get(e.pointerId);
    if (!finger) return;
    e.preventDefault();
    this.ptr.delete(e.pointerId);
    clearTimeout(finger.timer);
    const { kind, k, long } = finger;
    if (kind === 'stick' || kind === 'stick2') {
      this[kind].release();
      this.stickKeys();
    } else if (kind === 'group') {
      if (!long) this.bar.group(Number(k.slice(5)), false);
    } else if (k.startsWith('bar')) {
      const i = Number(k.slice(3));
      if (!long) {
        this.bar.close();
        this.bar.tap(i);
      }
      this.shown.light(k, this.bar.tray === i);
    } else if (kind === 'btn') {
      if (finger.kit) this.endThrust(finger, finger.kit);
      this.shown.light(k, this.shown.isLit(k));
      if (!finger.kit) this.press(k, false);
    }
  }

  /** What was held under the old one is let go, and a finger on a stick must come down anew. */
  setMode(mode: Mode): void {
    for (const [id, { kind }] of this.ptr) if (kind === 'stick' || kind === 'stick2') this.ptr.delete(id);
    this.stick.release();
    this.stick2.release();
    this.stickKeys();
    this.mode = mode;
    this.stickKeys();
  }

  /** W, A, S, D and Shift; the pedals hold them by themselves. Two sticks fly a drone without any. */
  stickKeys(): void {
    this.flyDrone();
    if (this.mode === 'pedals') return;
    const { x, y } = this.stick;
    const wanted = [y < -DEAD, y > DEAD, x < -DEAD, x > DEAD, this.sprints()];
    const walks = this.mode !== 'drone2';
    for (const [i, code] of MOVES.entries()) this.input.vkey(code, walks && wanted[i]);
  }

  private flyDrone(): void {
    const { game, mode, stick, stick2 } = this;
    if (!game.drone) return;
    const dual = mode === 'drone2';
    game.drone.touchPad = dual
      ? { yaw: past(stick.x), thr: past(-stick.y), side: past(stick2.x), fwd: past(-stick2.y) }
      : null;
  }

  private sprints(): boolean {
    const { x, y } = this.stick;
    const runs = this.mode === '' && !this.game.player.crane; // there the key means slow
    return runs && Math.hypot(x, y) > SPRINT && y < -DEAD;
  }

  // ---- the thrusters of a car

  private get thrusters(): Rocket | null {
    return viewOf(this.game, ELSEWHERE) ? null : (this.game.player.vehicle?.rocket ?? null);
  }

  /** A long press holds the car in the air until the next tap; a short one makes it hop. */
  private thrust(finger: Finger, kit: Rocket): void {
    finger.kit = kit;
    finger.unlocks = kit.latch;
    this.whenLong(finger, LONG_MS, () => {
      kit.latch = true;
    });
  }

  private endThrust({ long, unlocks }: Finger, kit: Rocket): void {
    kit.pad = null;
    if (long) return;
    if (unlocks) kit.latch = false;
    else this.presses.tap('Space');
  }

  // ---- buttons

  private press(k: string, down: boolean): void {
    const { game, input, presses } = this;
    if (k === 'fire' || k === 'lfire') {
      if (down) this.firing.add(k);
      else this.firing.delete(k);
      presses.hold('fire', this.firing.size > 0, (on) => input.vmouse(0, on));
    } else if (k === 'aim' && (game.tool === 'axe' || !(down || this.aim))) {
      presses.hold(k, down, (on) => input.vmouse(2, on)); // also when the raised axe has left the hand meanwhile
    } else if (HELD[k]) presses.hold(k, down, (on) => input.vkey(HELD[k], on));
    else if (k === 'acc') {
      presses.hold(k, down, (on) => {
        game.accDown = on;
      });
    } else if (k === 'wup' || k === 'wdn') this.turnWheel(k === 'wup' ? 1 : -1, down);
    else if (down) this.tap(k);
  }

  private tap(k: string): void {
    const { game, input, presses } = this;
    if (TAPPED[k]) presses.tap(TAPPED[k]);
    else if (k === 'aim') this.setAim(!this.aim);
    else if (k === 'm0' || k === 'm2') presses.click(Number(k[1]));
    else if (k === 'slow') presses.tap('KeyM', true, () => input.vkey('ShiftLeft', this.sprints()));
    else if (k === 'more') this.more = !this.more;
    else if (k === 'menu') {
      this.releaseAll();
      input.virtualEscape();
    } else if (k === 'fcx') {
      this.releaseAll();
      game.toggleFreeCam();
    } else if (k === 'dtu' || k === 'dtd') {
      game.drone.look = clamp(game.drone.look + (k === 'dtu' ? TILT : -TILT), -1.45, 1.2);
    } else if (k === 'glam') game.ugl.cycleAmmo(game.tool);
    else if (k === 'dragm' && game.tool === 'drag') {
      const next = (DRAG_MODES.indexOf(game.drag.mode) + 1) % DRAG_MODES.length;
      presses.tap(`Digit${next + 1}`, true, () => input.vkey('ShiftLeft', this.sprints()));
    } else if (k === 'peekL' || k === 'peekR') {
      const side = k === 'peekL' ? -1 : 1;
      this.peek(game.player.peekTouch === side ? 0 : side);
    }
  }

  /** A rope is reeled for as long as the finger stays. */
  private turnWheel(step: number, down: boolean): void {
    clearInterval(this.reel);
    if (!down) return;
    const turn = () => {
      this.input.wheel += step;
    };
    turn();
    const { tool, drag } = this.game;
    if (tool === 'drag' && drag.mode === 'rope') this.reel = window.setInterval(turn, REEL);
  }

  private setAim(on: boolean): void {
    this.aim = on;
    this.input.vmouse(2, on);
    this.shown.light('aim', on);
  }

  peek(side: -1 | 0 | 1): void {
    this.game.player.peekTouch = side;
    this.shown.light('peekL', side === -1);
    this.shown.light('peekR', side === 1);
  }

  private mayFly(): boolean {
    const { player } = this.game;
    const jumps = !player._swim && !player.noJump && !S.debug.noClip; // else the button is held for something else
    const onFoot = !player.vehicle && !player.crane && !isDown(this.game);
    return jumps && onFoot && !viewOf(this.game, ELSEWHERE);
  }

  private lowerGun(): void {
    if (!this.aim || this.game.chip.host) return;
    const { tool, guns, mods, spawner } = this.game;
    const away = viewOf(this.game, LOWERED);
    if (away || mods.open || spawner.active || !(guns.has(tool) || AIMED.has(tool))) this.setAim(false);
  }

  releaseAll(): void {
    const { input, game, ptr } = this;
    for (const { timer, kit } of ptr.values()) {
      clearTimeout(timer);
      if (kit) kit.pad = null;
    }
    ptr.clear();
    clearInterval(this.reel);
    this.presses.clear();
    this.firing.clear();
    this.stick.release();
    this.stick2.release();
    this.flyDrone(); // or it would fly on without a finger
    for (const code of [...MOVES, ...Object.values(HELD)]) input.vkey(code, false);
    input.vmouse(0, false);
    this.setAim(false);
    this.peek(0);
    game.accDown = false;
    this.bar.close();
    this.shown.relight();
  }
}

/** dx and dy: px from where the finger came down. */
function steerHover({ kit }: Finger, dx: number, dy: number): void {
  if (!kit) return;
  const R = stickRadius();
  const steers = Math.hypot(dx, dy) >= HOVER_DEAD * R;
  kit.pad = steers ? { x: clamp(dx / R, -1, 1), y: clamp(-dy / R, -1, 1) } : null;
}
