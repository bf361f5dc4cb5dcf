// panel.ts: with the x-ray view on, the state of the body under the crosshair: readings, a bedside monitor, its injuries.

import type { Creature } from '../../body/creature/creature';
import { S } from '../../core/settings';
import { t } from '../../core/text';
import type { Game } from '../../game';
import { addStyles, element } from '../elements';
import { C } from '../theme';
import { record } from './history';
import { Monitor } from './monitor';
import { injuryList, type Reading, readings } from './readings';

/**
 * The column is limited by the window's height. The large flex-shrink makes the injuries give way
 * long before the canvas, down to their min-height, and `.view` hides what no longer fits.
 */
const STYLES = `
.hud-vit { position: absolute; right: 24px; top: 22px; width: 300px; box-sizing: border-box; padding: 10px 11px;
  max-height: calc(100vh / var(--qv-size) - 120px); overflow: hidden; display: none; flex-direction: column; gap: 8px;
  background: rgba(9,9,10,0.78); border: 1px solid ${C.line}; font: 12px/1.5 ${C.font}; }
.hud-vit .row { display: flex; justify-content: space-between; gap: 12px; white-space: pre; }
.hud-vit .row > :first-child { color: ${C.grey}; }
.hud-vit .row:first-child > :first-child { color: ${C.white}; }
.hud-vit .bad { color: #ff9a90; }
.hud-vit canvas { border-top: 1px solid ${C.line}; padding-top: 8px; min-height: 0; object-fit: contain; }
.hud-vit .inj { border-top: 1px solid ${C.line}; padding-top: 6px; color: #ecc4bf; display: flex; flex-shrink: 99;
  min-height: calc(6.5em + 31px); flex-direction: column; max-height: calc(34vh / var(--qv-size)); }
.hud-vit .inj > .view { overflow: hidden; min-height: 6.5em; }
.hud-vit .inj .list { white-space: pre-line; }
.hud-vit .bar { height: 2px; margin-top: 4px; background: ${C.line}; visibility: hidden; }
.hud-vit .bar > i { display: block; height: 2px; background: ${C.red}; }
@media (max-width: 940px), (max-height: 599px) {
  .hud-vit { right: 12px; top: 12px; width: 186px; padding: 6px 8px; gap: 6px;
    font: 10px/1.3 ${C.font}; }
  .hud-vit canvas { display: none; }
  .hud-vit .inj, .hud-vit .inj > .view { min-height: 3em; }
}
.qv-touch .hud-vit canvas { display: none; }
`;

const UNWATCHED = 0.1; // s of world time from one look at all bodies to the next, while nobody's waves are drawn
const SLOW = 0.2; // s between new readings: nobody reads faster
const HOLD = 2; // s at both ends of a long list
const ROLL = 22; // px/s

/**
 * Each frame `update` first records history, then renews the text at intervals, then draws the
 * waves and rolls the list. The readings are slower than the waves because they rebuild elements.
 */
export class VitalsPanel {
  readonly el = element('div', 'hud-vit');
  private readonly rows = element('div', '');
  private readonly monitor = new Monitor();
  private readonly heading = element('div', 'qv-label');
  private readonly view = element('div', 'view');
  private readonly list = element('div', 'list');
  private readonly bar = element('div', 'bar');
  private readonly thumb = element('i', '');

  private simT = 0; // s of world time at the last frame
  private refreshIn = 0; // s
  /**
   * The body that the elements now describe; null while the panel is hidden.
   */
  private shown: Creature | null = null;
  /**
   * The text that the list holds, kept after the panel is hidden as the element keeps it too.
   */
  private injuries = '';
  private offset = 0; // px that the list has rolled up
  private way = 1;
  private hold = HOLD; // s
  private heights = { view: 0, list: 0 }; // px; measured seldom, for it forces a layout

  constructor() {
    addStyles(STYLES);
    this.bar.append(this.thumb);
    this.view.append(this.list);
    const injured = element('div', 'inj');
    injured.append(this.heading, this.view, this.bar);
    this.el.append(this.rows, this.monitor.el, injured);
  }

  /** Once a frame, on real time. */
  update(dt: number, game: Game): void {
    // Decides whose waves are recorded, even if the setting below keeps the panel hidden.
    const watched = game.xray?.enabled ? game.focus : null;
    const passed = Math.max(0, game.simTime - this.simT);
    // While nobody is watched, `simT` stays put and the time adds up: with frames of 0.016 s the
    // seventh records 0.112 s at once, so none is lost. If world time jumps back, `record` gets 0
    // and does nothing, but `simT` must follow, or sampling would stop until the clock had caught
    // up.
    if (watched || passed > UNWATCHED || game.simTime < this.simT) {
      record(game, passed, watched);
      this.simT = game.simTime;
    }
    const body = S.xray.showVitals ? watched : null;
    this.refreshIn -= dt;
    // Another body is described at once instead of under the old one's readings. Hiding the panel
    // can wait for the next refresh.
    const fresh = this.refreshIn <= 0 || (body !== null && body !== this.shown);
    if (fresh) this.refresh(body);
    if (!body) return;
    // The touch style hides the canvas, so drawing it would be wasted.
    if (!document.body.classList.contains('qv-touch')) this.monitor.draw(body);
    this.roll(dt, fresh);
  }

  private refresh(body: Creature | null): void {
    this.refreshIn = SLOW;
    // Hidden before and hidden now: there is nothing to change.
    if (!body && !this.shown) return;
    this.el.style.display = body ? 'flex' : 'none';
    // A different body's list starts at its top, with a full pause before it moves.
    if (body !== this.shown) {
      this.shown = body;
      this.offset = 0;
      this.way = 1;
      this.hold = HOLD;
    }
    if (!body) return;
    this.rows.replaceChildren(...readings(body).map(rowOf));
    this.heading.textContent = t('v.injuries');
    const injuries = injuryList(body.phys).join('\n');
    // Rewrites the element only when the text differs, which spares a new layout at each refresh.
    if (injuries !== this.injuries) this.list.textContent = injuries;
    this.injuries = injuries;
  }

  /** Down and up again, as a list that is too long for the panel. */
  private roll(dt: number, fresh: boolean): void {
    // Measured after `refresh` has put the new text in place; in between, the stored heights are
    // used.
    if (fresh) this.heights = { view: this.view.clientHeight, list: this.list.scrollHeight };
    const { view, list } = this.heights;
    const over = list - view;
    this.bar.style.visibility = over > 1 ? 'visible' : 'hidden';
    if (over <= 1) {
      if (this.offset !== 0) this.list.style.transform = '';
      this.offset = 0;
      return;
    }
    // An overlong list rests for 2 s, moves and rests again. If it is 44 px too long, each way
    // takes 2 s at 22 px/s.
    if (this.hold > 0) this.hold -= dt;
    else {
      this.offset += this.way * ROLL * dt;
      if (this.offset >= over || this.offset <= 0) {
        // Turns upwards at the end and downwards at the top.
        this.way = this.offset <= 0 ? 1 : -1;
        this.hold = HOLD;
      }
    }
    // Takes back the overshoot of a long frame, and fits the offset to a list that has become
    // shorter.
    this.offset = Math.max(0, Math.min(over, this.offset));
    this.list.style.transform = `translateY(${-this.offset.toFixed(1)}px)`;
    // Thumb and margin are shares of the whole list: with 100 px of 400 visible the thumb is 25%
    // wide, and at the end its margin is 75%, so it just touches the right edge.
    this.thumb.style.width = `${((100 * view) / list).toFixed(1)}%`;
    this.thumb.style.marginLeft = `${((100 * this.offset) / list).toFixed(1)}%`;
  }
}

/**
 * Only the value takes the warning colour; the label stays as it is.
 */
function rowOf({ label, value, bad }: Reading): HTMLElement {
  const row = element('div', 'row');
  row.append(element('span', '', label), element('span', bad ? 'bad' : '', value));
  return row;
}
