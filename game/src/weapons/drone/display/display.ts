// display.ts: what lies over the picture while a drone is away: the goggles' figures, bad reception, a dead link, and the
// bars of the film.

import { t } from '../../../core/text';
import { context2d, element, overlay } from '../../../ui/elements';
import { injectTheme } from '../../../ui/theme';
import type { DroneTool } from '../drone';
import type { Sticks } from '../flight';
import { type DroneKind, KINDS, RECALL_HOLD } from '../kinds';
import { BomberMarks } from './bomber-marks';
import { injectStyles, place } from './drawing';
import { FlightOverlay } from './flight-overlay';
import { KindMenu } from './kind-menu';
import { RifleMarks } from './rifle-marks';

/**
 * A noisy frame refills all 192 × 108 = 20,736 pixels in a script loop, so the cost grows with the
 * product of these two.
 */
const NOISE = { width: 192, height: 108 }; // px, blown up to the window
const LAYER = 11; // over the game and its figures
const BARS = 7; // vh

/**
 * `as` has to be 'flex' for a part laid out as a flex box: with the default, 'block' would replace
 * that layout and its centring would be lost.
 */
const shown = (el: HTMLElement, on: boolean, as = 'block') => {
  el.style.display = on ? as : 'none';
};

/**
 * Built once and reused from flight to flight. `launch` shows the root and clears what the last
 * flight left, `fly` feeds the figures frame by frame, `noSignal` and `film` swap layers over the
 * picture, and `hide` takes the root away.
 */
export class DroneDisplay {
  private readonly root: HTMLElement;
  private readonly noise = document.createElement('canvas');
  private readonly noisePen = context2d(this.noise);
  private readonly snow: ImageData;
  private readonly goggles = layer('');
  private readonly flight: FlightOverlay;
  private readonly load = element('div', 'qv-osd'); // that of this kind alone
  private marks: BomberMarks | RifleMarks | null = null;
  private readonly badLink = element('span', '', 'LQ LOW');
  private readonly recall = element('span', '');
  private readonly recallBar = element('i', '');
  private readonly dead = layer(
    'background:#000;display:none;align-items:center;justify-content:center;font:bold 28px ui-monospace,monospace;letter-spacing:0.3em',
  );
  private readonly hint = element('div', '');
  /**
   * `layer` pins all four sides, so the side opposite the bar's edge is freed again, or the bar
   * would not sit at its own edge by its height alone.
   */
  private readonly bars = ['top', 'bottom'].map((edge) =>
    layer(`${edge === 'top' ? 'bottom' : 'top'}:auto;height:${BARS}vh;background:#000;display:none`),
  );
  private readonly menu = new KindMenu();

  constructor() {
    injectTheme();
    injectStyles();
    this.root = overlay(
      'qv-drone',
      `inset:0;z-index:${LAYER};color:#f0f0f0;font:13px ui-monospace,Menlo,Consolas,monospace;letter-spacing:0.06em`,
    );
    // Sets the canvas's own pixel size; the style below stretches that small picture over the
    // window.
    Object.assign(this.noise, NOISE);
    this.noise.style.cssText =
      'position:absolute;inset:0;width:100%;height:100%;opacity:0;image-rendering:pixelated';
    this.snow = this.noisePen.createImageData(NOISE.width, NOISE.height);
    const figures = element('div', 'qv-osd');
    this.flight = new FlightOverlay(figures);
    const warnings = element('div', 'qv-osd');
    warnings.append(place(this.badLink, 50, 30, 'middle'), place(this.recall, 50, 80, 'middle'));
    this.goggles.append(figures, this.load, warnings);
    this.dead.textContent = 'NO SIGNAL';
    this.hint.style.cssText =
      'position:absolute;left:0;right:0;bottom:26px;display:none;text-align:center;font-weight:bold;letter-spacing:0.2em';
    // The order of painting too: the black `dead` layer covers the noise and the goggles, so
    // neither needs clearing for it to be read.
    this.root.append(this.noise, this.goggles, this.dead, ...this.bars, this.hint); // which lies on the lower bar
  }

  openMenu(kind: DroneKind): void {
    this.menu.open(kind);
  }

  closeMenu(): void {
    this.menu.close();
  }

  launch(kind: DroneKind): void {
    shown(this.root, true);
    shown(this.goggles, true);
    this.endFilm();
    shown(this.dead, false);
    // Throws out the marks of the previous kind, which would otherwise stay under the new ones.
    // Kamikaze and bare FPV get none, hence the null.
    this.load.replaceChildren();
    this.marks =
      kind === 'bomber' ? new BomberMarks(this.load) : kind === 'rifle' ? new RifleMarks(this.load) : null;
    shown(this.recall, KINDS[kind].recall, 'flex');
    if (KINDS[kind].recall) this.offerRecall();
  }

  /**
   * Made anew at each launch, so that the key's name follows the language and the touch mode of
   * the moment. The same `recallBar` moves into the new track, back at width 0.
   */
  private offerRecall(): void {
    const key = keyBox(byTouch() ? t('tc.recall') : 'F');
    const track = element('i', '');
    track.style.cssText = 'width:9vh;height:1vh;border:1px solid #fff;outline:1px solid #000';
    this.recallBar.style.cssText = 'display:block;width:0;height:100%;background:#fff';
    track.append(this.recallBar);
    // Appended, not assigned: `place` has put the position and `shown` the display into this same
    // style, and both must survive. Repeated launches only override equal properties.
    this.recall.style.cssText += ';align-items:center;gap:0.8em;font-size:2vh';
    this.recall.replaceChildren(key, t('dm.recall'), track);
  }

  /** Once a frame of flight. */
  fly(d: DroneTool, sticks: Sticks, foreseen: boolean): void {
    const bad = Math.min(1, d.glitch);
    // At a glitch of 0.5 the opacity flickers between 0.125 and 0.25; from 1 upwards it stays
    // between 0.25 and 0.5.
    this.drawNoise(bad > 0 ? bad * (0.25 + 0.25 * Math.random()) : 0);
    // Blinks while reception is bad: on while `d.t` is in 0 to 1/6, off from 1/6 to 1/3, and so
    // on.
    shown(this.badLink, bad > 0 && Math.floor(6 * d.t) % 2 === 0);
    this.flight.update(d, sticks);
    this.recallBar.style.width = `${Math.min(100, Math.round((100 * d.recallT) / RECALL_HOLD))}%`;
    this.marks?.update(d, foreseen);
  }

  /**
   * The opacity is written before the early return, so that 0 really hides the old snow; the
   * costly refill is then skipped.
   */
  private drawNoise(opacity: number): void {
    this.noise.style.opacity = opacity.toFixed(2);
    if (opacity < 0.01) return;
    const { data } = this.snow;
    for (let i = 0; i < data.length; i += 4) {
      // One value for red, green and blue makes grey. The array clamps, so a value that rounds to
      // 256 is stored as 255.
      data[i] = data[i + 1] = data[i + 2] = 256 * Math.random();
      data[i + 3] = 255;
    }
    this.noisePen.putImageData(this.snow, 0, 0);
  }

  noSignal(): void {
    shown(this.goggles, false);
    shown(this.dead, true, 'flex');
  }

  /**
   * Leaves the goggles alone, and so counts on `noSignal` having hidden them.
   */
  film(): void {
    shown(this.dead, false);
    this.drawNoise(0);
    for (const bar of this.bars) shown(bar, true);
    this.hint.replaceChildren(keyBox(byTouch() ? t('tc.jump') : 'SPACE'), ` ${t('skip')}`);
    shown(this.hint, true);
  }

  private endFilm(): void {
    for (const part of [...this.bars, this.hint]) shown(part, false);
  }

  /**
   * Resets the warning and the noise because `launch` does not; the dead screen and the film's
   * bars may stay set under the hidden root, as `launch` clears those.
   */
  hide(): void {
    shown(this.root, false);
    shown(this.badLink, false);
    this.drawNoise(0);
  }
}

const byTouch = () => document.body.classList.contains('qv-touch');

/**
 * `style` comes after `inset:0`, so a caller can override single sides.
 */
function layer(style: string): HTMLElement {
  const el = element('div', '');
  el.style.cssText = `position:absolute;inset:0;${style}`;
  return el;
}

function keyBox(key: string): HTMLElement {
  const box = element('b', '', key);
  box.style.cssText = 'border:2px solid #fff;outline:1px solid #000;padding:0 0.4em';
  return box;
}
