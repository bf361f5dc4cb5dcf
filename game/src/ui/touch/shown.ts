// shown.ts: which buttons the fingers find, what they say and which of them are lit.

import { prefs, savePrefs } from '../../core/prefs';
import { S } from '../../core/settings';
import { t } from '../../core/text';
import { element, overlay } from '../elements';
import { buildButtons, DRAWER, PEDALS, touchButton } from './layout';
import { canPeek, canSwitch, contextList, MAIN, type Mode, mainState, useText } from './situation';
import type { Question, TouchControls } from './touch-controls';

/** What the player may choose, by the keys of the buttons. */
const ANSWERS: Readonly<Record<string, Partial<typeof prefs>>> = {
  chD1: { touchDrone: 'one' },
  chD2: { touchDrone: 'dual' },
  chC1: { touchCar: 'stick' },
  chC2: { touchCar: 'pedals' },
};

/**
 * Keeps the touch buttons in step with the game. build() makes the elements and must run before
 * update(), which then works out in every frame what each part should show, as a string, and
 * touches the page where that string differs from the last one. State that the strings leave out
 * doesn't reach the screen until something else changes.
 */
export class Shown {
  readonly root = overlay('qv-fingers', 'pointer-events:auto;');
  private readonly turn = overlay('qv-turn', '');
  private readonly row = element('div', 'qv-row');
  private readonly ask = element('div', 'qv-ask');
  private readonly names = [element('div', 'qv-name'), element('div', 'qv-name')]; // of two sticks
  private buttons = new Map<string, HTMLElement>();
  private readonly drawn = new Map<string, string>(); // what each part shows

  constructor(private readonly touch: TouchControls) {}

  /** Anew, in the language of now. */
  build(): void {
    const { stick, stick2, bar, choosing } = this.touch;
    this.buttons = buildButtons();
    this.row.replaceChildren();
    this.root.replaceChildren(
      stick.hint,
      stick2.hint,
      ...this.names,
      ...this.buttons.values(),
      ...bar.cells,
      this.row,
      bar.row,
      stick.base,
      stick2.base,
      this.ask,
    );
    this.turn.textContent = t('tc.rotate');
    for (const [i, key] of ['tc.thrYaw', 'tc.pitchRoll'].entries()) this.names[i].textContent = t(key);
    // The new buttons carry no lights, labels or visibility yet. With the old strings forgotten,
    // the next update draws every part again.
    this.drawn.clear();
    bar.redraw();
    // Fills the open question again, so that it too changes language.
    if (choosing) this.putQuestion(choosing);
  }

  /** Once a frame while they are shown. */
  update(): void {
    // Goes first, because it passes the mode on to `touch`, and syncMain and syncRow read the mode
    // from there.
    this.syncMode();
    this.touch.bar.update();
    this.syncMain();
    this.syncRow();
    this.syncUse();
    this.syncDrawer();
  }

  /** Nobody can play under it. */
  askToTurn(on: boolean): void {
    this.turn.style.display = on ? 'flex' : 'none';
  }

  /** The answer to the question that is asked. */
  choose(k: string): void {
    // Keys that answer nothing end here, so a caller may pass the key of another button.
    const chosen = ANSWERS[k];
    if (!chosen) return;
    Object.assign(prefs, chosen);
    savePrefs();
    this.putQuestion('');
  }

  // ---- lights

  light(k: string, on: boolean): void {
    this.button(k)?.classList.toggle('on', on);
  }

  /**
   * The map holds the fixed buttons; those of the row and the answers to a question are made anew
   * as needed and are found in the page by their key.
   */
  private button(k: string): HTMLElement | null {
    return this.buttons.get(k) ?? this.root.querySelector<HTMLElement>(`[data-k="${k}"]`);
  }

  /** No finger is on any. */
  relight(): void {
    // Goes through lit elements alone, so it can put a light out or leave it, but not switch one
    // on. The list is a snapshot, and removing the class on the way skips none.
    for (const el of this.root.querySelectorAll<HTMLElement>('.on')) {
      el.classList.toggle('on', this.isLit(el.dataset.k ?? ''));
    }
  }

  /** Whether its light shows a state. */
  isLit(k: string): boolean {
    const { game, aim, more } = this.touch;
    const { peekTouch } = game.player;
    const states: Readonly<Record<string, boolean>> = {
      ...{ aim, more, peekL: peekTouch === -1, peekR: peekTouch === 1 },
      ...{ xray: game.xray.enabled, slow: S.sim.slowMo, freeze: game.freeze.on },
      mods: game.mods.open || (game.carMods?.open ?? false) || (game.drone?.modOpen ?? false),
      jump: game.player.vehicle?.rocket?.latch ?? false,
    };
    // Keys without a state, such as fire, count as dark, so relight puts them out.
    return states[k] ?? false;
  }

  // ---- parts

  private show(k: string, shown: boolean): void {
    const el = this.buttons.get(k);
    if (el) el.style.display = shown ? 'flex' : 'none';
  }

  /** Runs `draw` when what a part shows has changed. */
  private changed(part: string, now: string, draw: () => void): void {
    // Before the first drawing the stored value is undefined, which differs even from an empty
    // string, so a part whose first state is '' is drawn too.
    if (this.drawn.get(part) === now) return;
    this.drawn.set(part, now);
    draw();
  }

  /**
   * Settles which question to ask and which controls to show. A flying drone comes before a car in
   * both. While a choice is still open the mode stays '', that of the single stick: a driver with
   * touchCar '' is asked 'car' and steers with the stick until 'pedals' is chosen.
   */
  private syncMode(): void {
    const { touch } = this;
    const { player, freecam, drone } = touch.game;
    const drives = player.vehicle && !player.crane && !freecam.on && !drone?.busy;
    const flies = drone?.state === 'fly';
    const askDriver = drives && prefs.touchCar === '' ? 'car' : '';
    const question = flies && prefs.touchDrone === '' ? 'drone' : askDriver;
    // Compared with `choosing` and not through changed(), because choose() also closes the
    // question. Without the comparison every frame would call releaseAll and rebuild the answers.
    if (question !== touch.choosing) this.putQuestion(question);
    const pedals = drives && prefs.touchCar === 'pedals' ? 'pedals' : '';
    const mode: Mode = flies && !freecam.on && prefs.touchDrone === 'dual' ? 'drone2' : pedals;
    this.changed('mode', mode, () => {
      touch.setMode(mode);
      document.body.classList.toggle('qv-pedals', mode === 'pedals');
      document.body.classList.toggle('qv-twosticks', mode === 'drone2');
      for (const k of PEDALS) this.show(k, mode === 'pedals');
      touch.stick.hint.style.display = mode === 'pedals' ? 'none' : 'block';
      for (const el of [touch.stick2.hint, ...this.names])
        el.style.display = mode === 'drone2' ? 'block' : 'none';
    });
    // Also true for a drone set to two sticks while the free camera is on, since that rules out
    // drone2.
    const one = flies && mode !== 'drone2';
    this.changed('onestick', String(one), () => document.body.classList.toggle('qv-onestick', one));
  }

  /**
   * An empty question hides the box. It is still filled, with the texts for the car, but nobody
   * sees them.
   */
  private putQuestion(question: Question): void {
    this.touch.releaseAll();
    this.touch.choosing = question;
    this.ask.style.display = question ? 'flex' : 'none';
    const option = (k: string, name: string) => {
      const el = touchButton(k, t(`tc.ch.${name}`));
      el.append(element('i', '', t(`tc.ch.${name}D`)));
      return el;
    };
    const choices = element('div', '');
    if (question === 'drone') choices.append(option('chD1', 'one'), option('chD2', 'dual'));
    else choices.append(option('chC1', 'stick'), option('chC2', 'pedals'));
    const title = element('b', '', t(`tc.ch.${question || 'car'}T`));
    this.ask.replaceChildren(title, choices, element('i', '', t('tc.ch.later')));
  }

  private syncMain(): void {
    const { game, mode, bar } = this.touch;
    const state = mainState(game, mode);
    const peeks = canPeek(game, state);
    // Outside changed(), so a peek ends in whatever frame it stops being possible, even if nothing
    // needs drawing.
    if (!peeks && game.player.peekTouch !== 0) this.touch.peek(0);
    const switches = canSwitch(game);
    const overPedal = mode === 'pedals' && Boolean(game.player.vehicle?.rocket);
    // Holds everything the drawing below reads. Whatever is added there must be added here too, or
    // its change goes unnoticed.
    const now = JSON.stringify([state, peeks, switches, game.freecam.on, prefs.touchLeftFire, overPedal]);
    this.changed('main', now, () => {
      for (const k of MAIN) {
        this.show(k, !state.hidden.includes(k));
        // The label of `use` belongs to syncUse; writing it here would overwrite the text that
        // syncUse believes is still shown.
        const el = this.buttons.get(k);
        if (el && k !== 'use') el.textContent = t(state.text[k] || `tc.${k}`);
      }
      this.buttons.get('jump')?.classList.toggle('qv-rcsp', overPedal);
      const left = this.buttons.get('lfire');
      if (left) left.textContent = t(state.text.fire ?? 'tc.fire');
      // The left fire button follows the right one: where `fire` is hidden, the preference alone
      // doesn't bring it up.
      this.show('lfire', prefs.touchLeftFire && !state.hidden.includes('fire'));
      this.show('peekL', peeks);
      this.show('peekR', peeks);
      for (const cell of bar.cells) {
        cell.style.display = game.freecam.on ? 'none' : 'flex';
        cell.style.opacity = switches ? '1' : '0.35';
      }
      if (game.freecam.on) bar.close();
    });
  }

  private syncRow(): void {
    const list = contextList(this.touch.game, this.touch.mode);
    // Joining flattens the pairs to key,label,key,label, so a new label under the same key also
    // redraws the row.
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
    const { game } = this.touch;
    const text = useText(game);
    const pilots = game.player.seat?.fly ?? false;
    this.changed('use', `${pilots} ${text}`, () => {
      const el = this.buttons.get('use');
      if (!el) return;
      el.textContent = text || t('tc.use');
      el.classList.toggle('eq', text !== '');
      el.classList.toggle('high', pilots);
      // Characters of East Asia are twice as wide
      const width = [...text].reduce((sum, c) => sum + (c > '\u2e80' ? 2 : 1), 0);
      // Width counts Latin letters: five characters of East Asia make 10 and wrap, eight make 16
      // and are long as well. The fallback label isn't measured, as the empty text gives 0.
      el.classList.toggle('wrap', width > 9);
      el.classList.toggle('long', width > 14);
    });
  }

  private syncDrawer(): void {
    const { game, more } = this.touch;
    // Wider than in syncMode: the label speaks of the car even while the free camera is on.
    const drives = game.player.vehicle !== null;
    // Asked anew in every frame, so a state that was switched by other means than these buttons
    // lights up as well.
    const lit = DRAWER.map((k) => this.isLit(k));
    this.changed('drawer', [more, drives, ...lit].join(), () => {
      this.light('more', more);
      for (const [i, k] of DRAWER.entries()) {
        this.show(k, more);
        this.light(k, lit[i]);
      }
      const mods = this.buttons.get('mods');
      if (mods) mods.textContent = t(drives ? 'tc.carmods' : 'tc.mods');
    });
  }
}
