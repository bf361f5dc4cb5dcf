// overlay.ts: all that a scenario shows over the picture: what to do, how the player is, who speaks, how far the hands
// are, and in the end the newspaper.

import type { Input } from '../../core/input';
import { addStyles, element, overlay } from '../elements';
import type { PaperRecord } from '../newspaper/record';
import { C, injectTheme } from '../theme';
import { VitalsMonitor } from '../vitals/strip';
import { ResultCard } from './card';
import { StickyNote, type Todo } from './note';

const SAYS = 3.2; // s

// Lengths grow with the picture's height, like those of the prompts below the subtitle; shares of the picture don't.
const STYLES = `
.qv-vig { inset: 0; z-index: 8;
  background: radial-gradient(closest-corner, transparent 45%, rgba(200, 20, 30, 0.75)); }
.qv-sc { left: calc(3vw / var(--qv-size)); top: calc(3vh / var(--qv-size)); z-index: 9; width: 0; /* shrinks to the left */
  flex-direction: column; align-items: flex-start; gap: 8px; }
.qv-goal { display: none; width: max-content; max-width: 360px; box-sizing: border-box; padding: 6px 12px;
  white-space: pre-line; }
.qv-goal b { display: block; color: ${C.red}; font-size: 10px; letter-spacing: 0.14em; }
.qv-scsub { left: 50%; bottom: clamp(150px, 50vh - 120px, 168px); /* in a low picture between prompt and bar */
  transform: translateX(-50%); z-index: 12;
  max-width: calc(70vw / var(--qv-size)); width: max-content; box-sizing: border-box; padding: 6px 14px;
  font-size: 15px; text-align: center; }
.qv-scsub b { margin-right: 8px; color: ${C.red}; }
.qv-scsub.told { opacity: 0.75; }
.qv-work { left: 50%; top: calc(50% + 46px); transform: translateX(-50%); z-index: 12; width: 260px;
  box-sizing: border-box; padding: 6px 12px; text-align: center; }
.qv-work div { height: 4px; margin-top: 5px; background: ${C.line}; }
.qv-work i { display: block; height: 100%; background: ${C.red}; }
`;

let styled = false;

function addLooks(): void {
  injectTheme();
  if (styled) return;
  styled = true;
  addStyles(STYLES);
}

export class ScenarioUI {
  readonly vitals: VitalsMonitor;
  private readonly red: HTMLElement;
  private readonly goal = element('div', 'qv-panel qv-goal');
  private readonly note = new StickyNote();
  private readonly sub: HTMLElement;
  private readonly work: HTMLElement;
  private readonly bar = element('i', '');
  private readonly label = element('span', '');
  private readonly card: ResultCard;
  private goalShown = '';
  private subT = 0; // s left
  private shown = true;

  constructor(input: Input) {
    addLooks();
    this.red = overlay('qv-vig', '');
    this.vitals = new VitalsMonitor();
    overlay('qv-grows qv-sc', 'display:flex').append(this.goal, this.vitals.el, this.note.el);
    this.sub = overlay('qv-panel qv-grows qv-scsub', '');
    this.work = overlay('qv-panel qv-grows qv-work', '');
    const track = element('div', '');
    track.append(this.bar);
    this.work.append(this.label, track);
    this.card = new ResultCard(input);
  }

  /**
   * Once a frame. `hp`: per cent. Subtitle and bar stay away once they were hidden, until they are set again. `asked`: the
   * player has a question to answer, which lies where the subtitle would be: that waits.
   */
  tick(dt: number, hp: number, show: boolean, dead: boolean, asked = false): void {
    this.shown = show;
    display(this.goal, show && !this.note.written && this.goalShown !== '');
    this.vitals.update(dt, hp / 100, dead, show);
    this.note.show(show);
    this.card.show(show);
    display(this.red, show && this.red.style.opacity !== '0');
    if (!show) {
      this.subT = 0;
      display(this.work, false);
    } else if (!asked) this.subT = Math.max(0, this.subT - dt);
    display(this.sub, this.subT > 0 && !asked);
  }

  setObjective(head: string, text: string): void {
    const all = `${head}\n${text}`;
    if (all === this.goalShown) return;
    this.goalShown = all;
    this.goal.replaceChildren(element('b', '', head), text);
  }

  /** Takes the place of the objective. */
  setNote(head: string, items: readonly Todo[]): void {
    this.note.write(head, items);
  }

  /** Without `who` the narrator speaks. */
  say(who: string, text: string, dur = SAYS): void {
    this.sub.classList.toggle('told', !who);
    this.sub.replaceChildren(...(who ? [element('b', '', who)] : []), text);
    this.subT = dur;
  }

  /** k 0..1; below 0 it hides. */
  progress(label: string, k: number): void {
    display(this.work, k >= 0 && this.shown); // some work sets it every frame, also behind menus
    if (k < 0) return;
    this.label.textContent = label;
    this.bar.style.width = `${Math.round(100 * k)}%`;
  }

  /** Red at the edges of the picture, 0..1. */
  vig(k: number): void {
    this.red.style.opacity = String(Math.round(100 * Math.min(1, k)) / 100);
  }

  // ---- the newspaper

  /** What the card reports; null while there is none. */
  get paper(): PaperRecord | null {
    return this.card.record;
  }

  showCard(record: PaperRecord): void {
    this.card.report(record);
  }

  hideCard(): void {
    this.card.clear();
  }

  setPhoto(photo: string): void {
    this.card.add({ photo });
  }

  setWeaponPhoto(photo2: string, photo2Kind: string): void {
    this.card.add({ photo2, photo2Kind });
  }
}

function display({ style }: HTMLElement, on: boolean): void {
  const wanted = on ? 'block' : 'none';
  if (style.display !== wanted) style.display = wanted;
}
