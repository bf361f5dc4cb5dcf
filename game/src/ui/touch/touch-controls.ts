// touch-controls.ts: the game by fingers. Every touch becomes the keys, buttons, mouse movement and wheel steps that the
// game reads anyway.

import type { Input } from '../../core/input';
import { prefs, savePrefs } from '../../core/prefs';
import { S } from '../../core/settings';
import { onLangChange, t } from '../../core/text';
import { type View, viewOf } from '../../core/whose-view';
import type { Game } from '../../game';
import { AIMED, DRAG_MODES } from '../../weapons/tools';
import { addStyles, element, overlay } from '../elements';
import { injectTheme } from '../theme';
import { buildButtons, DRAWER, PEDALS, touchButton } from './layout';
import { Presses } from './presses';
import { quietPage } from './screen';
import { canPeek, canSwitch, contextList, MAIN, type Mode, mainState, useText } from './situation';
import { Stick } from './sticks';
import { STYLES } from './styles';
import { ToolBar } from './tool-bar';

const LOOK_K = 2.4; // mouse counts a pixel
const DEAD = 0.22; // of the stick's way
const SPRINT = 0.93;
const LONG_MS = 320;
const FC_LONG_MS = 700; // an ordinary jump is shorter
const REEL = 50; // ms between steps of the wheel
const LEFT = 0.42; // of the window's width, where a free finger moves the player
const GROUNDED: readonly View[] = ['drone', 'sniper', 'chip']; // no free camera
const LOWERED: readonly View[] = ['drone', 'crane', 'car']; // no aim

interface Finger {
  kind: 'stick' | 'look' | 'btn' | 'group';
  x: number;
  y: number;
  readonly k: string; // the button's key
  timer: number;
  long: boolean;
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
const MOVES = ['KeyW', 'KeyS', 'KeyA', 'KeyD', 'ShiftLeft'];

export class TouchControls {
  enabled = false;
  readonly ptr = new Map<number, Finger>();
  readonly stick = new Stick(element('div', 'qv-hint'));
  more = false; // the drawer is open
  aim = false;
  choosing: '' | 'car' = '';
  private mode: Mode = '';
  private playing = false;
  private readonly root: HTMLElement;
  private readonly turn: HTMLElement;
  private readonly row = element('div', 'qv-row');
  private readonly ask = element('div', 'qv-ask');
  private readonly presses: Presses;
  private readonly bar: ToolBar;
  private buttons = new Map<string, HTMLElement>();
  private readonly firing = new Set<string>();
  private reel = 0;
  private readonly drawn = new Map<string, string>(); // what each part shows

  constructor(
    readonly game: Game,
    readonly input: Input,
  ) {
    injectTheme();
    addStyles(STYLES);
    this.presses = new Presses(input);
    this.bar = new ToolBar(game, this.presses);
    this.root = overlay('qv-fingers', 'pointer-events:auto;');
    this.turn = overlay('qv-turn', '');
    this.build();
    onLangChange(() => this.build());
    quietPage(() => this.enabled);
    this.root.addEventListener('pointerdown', (e) => this.down(e));
    this.root.addEventListener('pointermove', (e) => this.move(e));
    for (const end of ['pointerup', 'pointercancel'] as const)
      this.root.addEventListener(end, (e) => this.up(e));
    addEventListener('resize', () => this.checkUpright());
  }

  setEnabled(on: boolean): void {
    this.enabled = on;
    this.input.virtual = on;
    document.body.classList.toggle('qv-touch', on);
    this.checkUpright();
  }

  /** Once a frame. `playing`: no menu is open. */
  update(playing: boolean): void {
    const shown = this.enabled && playing;
    if (shown !== this.playing) {
      this.playing = shown;
      this.root.style.display = shown ? 'block' : 'none';
      if (!shown) this.releaseAll();
    }
    this.presses.update();
    if (!shown) return;
    this.lowerGun();
    this.syncMode();
    this.bar.update();
    this.syncMain();
    this.syncRow();
    this.syncUse();
    this.syncDrawer();
  }

  // ---- fingers

  private down(e: PointerEvent): void {
    e.preventDefault();
    const k = e.target instanceof Element ? (e.target.closest<HTMLElement>('[data-k]')?.dataset.k ?? '') : '';
    const finger: Finger = { kind: k ? 'btn' : 'look', x: e.clientX, y: e.clientY, k, timer: 0, long: false };
    if (this.choosing) {
      if (k === 'chC1' || k === 'chC2') this.choose(k === 'chC1' ? 'stick' : 'pedals');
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
    }
    try {
      this.root.setPointerCapture(e.pointerId);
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
    this.light(k, true);
    if (!k.startsWith('bar')) {
      if (k === 'jump' && this.mayFly()) {
        this.whenLong(finger, FC_LONG_MS, () => {
          this.releaseAll();
          this.game.quickFreeCam();
        });
      }
      this.press(k, true);
      return;
    }
    const i = Number(k.slice(3));
    this.whenLong(finger, LONG_MS, () => (this.bar.tray === i ? this.bar.close() : this.bar.openTray(i)));
  }

  private move(e: PointerEvent): void {
    const finger = this.ptr.get(e.pointerId);
    if (!finger) return;
    e.preventDefault();
    const [dx, dy] = [e.clientX - finger.x, e.clientY - finger.y];
    finger.x = e.clientX;
    finger.y = e.clientY;
    if (finger.kind === 'stick') {
      this.stick.move(e.clientX, e.clientY);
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
    if (kind === 'stick') {
      this.stick.release();
      this.stickKeys();
    } else if (kind === 'group') {
      if (!long) this.bar.group(Number(k.slice(5)), false);
    } else if (k.startsWith('bar')) {
      const i = Number(k.slice(3));
      if (!long) {
        this.bar.close();
        this.bar.tap(i);
      }
      this.light(k, this.bar.tray === i);
    } else if (kind === 'btn') {
      this.light(k, this.isLit(k));
      this.press(k, false);
    }
  }

  /** W, A, S, D and Shift; the pedals hold them by themselves. */
  private stickKeys(): void {
    if (this.mode === 'pedals') return;
    const { x, y } = this.stick;
    const wanted = [y < -DEAD, y > DEAD, x < -DEAD, x > DEAD, this.sprints()];
    for (const [i, code] of MOVES.entries()) this.input.vkey(code, wanted[i]);
  }

  private sprints(): boolean {
    const { x, y } = this.stick;
    return this.mode === '' && Math.hypot(x, y) > SPRINT && y < -DEAD;
  }

  // ---- buttons

  private press(k: string, down: boolean): void {
    const { game, input, presses } = this;
    if (k === 'fire' || k === 'lfire') {
      if (down) this.firing.add(k);
      else this.firing.delete(k);
      presses.hold('fire', this.firing.size > 0, (on) => input.vmouse(0, on));
    } else if (k === 'aim' && game.tool === 'axe') presses.hold(k, down, (on) => input.vmouse(2, on));
    else if (HELD[k]) presses.hold(k, down, (on) => input.vkey(HELD[k], on));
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
    else if (k === 'more') {
      this.more = !this.more;
      this.drawn.delete('drawer');
    } else if (k === 'menu') {
      this.releaseAll();
      input.virtualEscape();
    } else if (k === 'fcx') {
      this.releaseAll();
      game.toggleFreeCam();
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
    this.light('aim', on);
  }

  private peek(side: -1 | 0 | 1): void {
    this.game.player.peekTouch = side;
    this.light('peekL', side === -1);
    this.light('peekR', side === 1);
  }

  private mayFly(): boolean {
    const { player, playerDown } = this.game;
    const free = !player.vehicle && !player.crane && !player._swim && !playerDown;
    return free && !viewOf(this.game, GROUNDED);
  }

  private lowerGun(): void {
    if (!this.aim || this.game.chip.host) return;
    const { tool, guns, mods, spawner } = this.game;
    const away = viewOf(this.game, LOWERED);
    if (away || mods.open || spawner.active || !(guns.has(tool) || AIMED.has(tool))) this.setAim(false);
  }

  releaseAll(): void {
    const { input, game, ptr } = this;
    for (const finger of ptr.values()) clearTimeout(finger.timer);
    ptr.clear();
    clearInterval(this.reel);
    this.presses.clear();
    this.firing.clear();
    this.stick.release();
    for (const code of [...MOVES, ...Object.values(HELD)]) input.vkey(code, false);
    input.vmouse(0, false);
    this.setAim(false);
    this.peek(0);
    game.accDown = false;
    this.bar.close();
    for (const el of this.root.querySelectorAll<HTMLElement>('.on')) {
      el.classList.toggle('on', this.isLit(el.dataset.k ?? ''));
    }
  }

  // ---- what is shown

  private build(): void {
    this.buttons = buildButtons();
    this.row.replaceChildren();
    this.root.replaceChildren(
      this.stick.hint,
      ...this.buttons.values(),
      ...this.bar.cells,
      this.row,
      this.bar.row,
      this.stick.base,
      this.ask,
    );
    this.turn.textContent = t('tc.rotate');
    this.drawn.clear();
    this.bar.redraw();
    if (this.choosing) this.putQuestion(this.choosing);
  }

  private light(k: string, on: boolean): void {
    this.button(k)?.classList.toggle('on', on);
  }

  private button(k: string): HTMLElement | null {
    return this.buttons.get(k) ?? this.root.querySelector<HTMLElement>(`[data-k="${k}"]`);
  }

  /** Whether its light shows a state. */
  private isLit(k: string): boolean {
    const { game } = this;
    const { peekTouch } = game.player;
    const states: Readonly<Record<string, boolean>> = {
      ...{ aim: this.aim, more: this.more, peekL: peekTouch === -1, peekR: peekTouch === 1 },
      ...{ xray: game.xray.enabled, slow: S.sim.slowMo, freeze: game.freeze.on },
      mods: game.mods.open || (game.carMods?.open ?? false),
    };
    return states[k] ?? false;
  }

  private show(k: string, shown: boolean): void {
    const el = this.buttons.get(k);
    if (el) el.style.display = shown ? 'flex' : 'none';
  }

  /** Runs `draw` when what a part shows has changed. */
  private changed(part: string, now: string, draw: () => void): void {
    if (this.drawn.get(part) === now) return;
    this.drawn.set(part, now);
    draw();
  }

  private syncMode(): void {
    const { player, freecam, drone } = this.game;
    const drives = player.vehicle && !player.crane && !freecam.on && !drone?.busy;
    const question = drives && prefs.touchCar === '' ? 'car' : '';
    if (question !== this.choosing) this.putQuestion(question);
    const mode: Mode = drives && prefs.touchCar === 'pedals' ? 'pedals' : '';
    this.changed('mode', mode, () => {
      this.stick.release();
      this.stickKeys();
      this.mode = mode;
      document.body.classList.toggle('qv-pedals', mode === 'pedals');
      for (const k of PEDALS) this.show(k, mode === 'pedals');
      this.stick.hint.style.display = mode === 'pedals' ? 'none' : 'block';
    });
  }

  private putQuestion(question: '' | 'car'): void {
    this.releaseAll();
    this.choosing = question;
    this.ask.style.display = question ? 'flex' : 'none';
    const option = (k: string, name: string) => {
      const el = touchButton(k, t(`tc.ch.${name}`));
      el.append(element('i', '', t(`tc.ch.${name}D`)));
      return el;
    };
    const choices = element('div', '');
    choices.append(option('chC1', 'stick'), option('chC2', 'pedals'));
    this.ask.replaceChildren(element('b', '', t('tc.ch.carT')), choices, element('i', '', t('tc.ch.later')));
  }

  private choose(way: 'stick' | 'pedals'): void {
    prefs.touchCar = way;
    savePrefs();
    this.putQuestion('');
  }

  private syncMain(): void {
    const { game, mode } = this;
    const state = mainState(game, mode);
    const peeks = canPeek(game, state);
    if (!peeks && game.player.peekTouch !== 0) this.peek(0);
    const switches = canSwitch(game);
    const now = JSON.stringify([state, peeks, switches, game.freecam.on, prefs.touchLeftFire]);
    this.changed('main', now, () => {
      for (const k of MAIN) {
        this.show(k, !state.hidden.includes(k));
        const el = this.buttons.get(k);
        if (el && k !== 'use') el.textContent = t(state.text[k] || `tc.${k}`);
      }
      const left = this.buttons.get('lfire');
      if (left) left.textContent = t(state.text.fire ?? 'tc.fire');
      this.show('lfire', prefs.touchLeftFire && !state.hidden.includes('fire'));
      this.show('peekL', peeks);
      this.show('peekR', peeks);
      for (const cell of this.bar.cells) {
        cell.style.display = game.freecam.on ? 'none' : 'flex';
        cell.style.opacity = switches ? '1' : '0.35';
      }
      if (game.freecam.on) this.bar.close();
    });
  }

  private syncRow(): void {
    const list = contextList(this.game);
    this.changed('row', list.join(), () => {
      this.row.replaceChildren(
        ...list.map(([k, label]) => {
          const el = touchButton(k, label);
          el.style.textTransform = 'none';
          el.style.pointerEvents = 'auto';
          return el;
        }),
      );
    });
  }

  private syncUse(): void {
    const text = useText(this.game);
    this.changed('use', text, () => {
      const el = this.buttons.get('use');
      if (!el) return;
      el.textContent = text || t('tc.use');
      el.classList.toggle('eq', text !== '');
      // Characters of East Asia are twice as wide
      const width = [...text].reduce((sum, c) => sum + (c > '\u2e80' ? 2 : 1), 0);
      el.classList.toggle('wrap', width > 9);
      el.classList.toggle('long', width > 14);
    });
  }

  private syncDrawer(): void {
    const drives = this.game.player.vehicle !== null;
    const lit = DRAWER.map((k) => this.isLit(k));
    this.changed('drawer', [this.more, drives, ...lit].join(), () => {
      this.light('more', this.more);
      for (const [i, k] of DRAWER.entries()) {
        this.show(k, this.more);
        this.light(k, lit[i]);
      }
      const mods = this.buttons.get('mods');
      if (mods) mods.textContent = t(drives ? 'tc.carmods' : 'tc.mods');
    });
  }

  private checkUpright(): void {
    this.turn.style.display = this.enabled && innerHeight > innerWidth ? 'flex' : 'none';
  }
}
