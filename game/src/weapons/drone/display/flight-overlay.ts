// flight-overlay.ts: what every drone's goggles show in flight: link, tilt, battery, throttle, distance and the sticks.

import { element } from '../../../ui/elements';
import type { DroneTool } from '../drone';
import type { Sticks } from '../flight';
import { type Icon, place, Readout } from './drawing';

const CELLS = 4;
/**
 * Degrees in a radian, rounded.
 */
const DEG = 57.3;

/** Also what they say before the first frame. */
const NAMED = {
  lq: ['3:74', 13.4, 22.5, 'signal'],
  tilt: ['TILT:10°', 6.2, 50.8, 'tilt'],
  pack: ['16.1v', 16.4, 82.6, 'battery'],
  cell: ['4.0v', 16.4, 87.4, 'battery'],
  th: ['TH76', 81.2, 18.5],
} satisfies Record<string, [text: string, x: number, y: number, icon?: Icon]>;

/**
 * Builds its elements once and afterwards only rewrites texts and two bar heights. Readouts that
 * are placed without being kept in a field, such as FOV or ACRO, hold their first text for good.
 */
export class FlightOverlay {
  private readonly named: Readonly<Record<keyof typeof NAMED, Readout>>;
  private readonly mah = new Readout('120 mAh');
  private readonly dist = new Readout('25m', undefined, 'pin');
  private readonly stickBars: readonly HTMLElement[];

  constructor(root: HTMLElement) {
    const make = (name: keyof typeof NAMED) => {
      // The wider type lets `icon` be missing, as it is for `th`.
      const [text, x, y, icon]: readonly [string, number, number, Icon?] = NAMED[name];
      const readout = new Readout(text, icon);
      root.append(place(readout.el, x, y));
      return readout;
    };
    this.named = {
      lq: make('lq'),
      tilt: make('tilt'),
      pack: make('pack'),
      cell: make('cell'),
      th: make('th'),
    };
    const row = element('span', '');
    row.style.cssText = 'display:flex;align-items:flex-end;height:4.5vh;gap:1.1vh';
    const bars = [bar(), bar(), bar(), bar()];
    const dot = bar(0.5, 0.5);
    dot.style.marginBottom = '0.6vh';
    // The two bars next to the dot, 1 and 2, follow the sticks; the outer ones keep their full
    // height. The row aligns at the bottom, so bars grow upwards.
    row.append(bars[0], bars[1], dot, bars[2], bars[3]);
    this.stickBars = bars;
    const middle = element('span', '', '-·-');
    middle.style.cssText = 'font-size:2vh;letter-spacing:0.2em';
    root.append(
      place(new Readout('LQ').el, 13.1, 18.5),
      place(new Readout('FOV:130°').el, 6.6, 45.5),
      place(new Readout('HED', 'home').el, 16.2, 76.5),
      place(this.mah.el, 95.8, 37.2, 'right'),
      place(new Readout('FULL', 'camera').el, 95.8, 42.2, 'right'),
      place(new Readout('ACRO', 'acro').el, 77.6, 74),
      place(new Readout('V8', undefined, 'antenna').el, 81.2, 80.2),
      place(this.dist.el, 81.2, 86.2),
      place(row, 50, 89, 'middle'),
      place(middle, 50, 50, 'middle'),
    );
    // Must follow `place`, whose 'middle' centres across only and would overwrite this.
    middle.style.transform = 'translate(-50%,-50%)';
  }

  /** Once a frame of flight. */
  update(d: DroneTool, { fwd, up }: Sticks): void {
    const { lq, tilt, pack, cell, th } = this.named;
    const bad = Math.min(1, d.glitch);
    // With a full signal and no glitch this is 92 to 100, shown as 99 at most. A glitch of 1
    // leaves 7 to 15. The floor is 12 on a good link and 2 on a bad one.
    const quality = 100 * d.sig * (1 - 0.85 * bad) - 8 * Math.random();
    lq.write(`3:${Math.min(99, Math.max(bad > 0 ? 2 : 12, Math.round(quality)))}`);
    tilt.write(`TILT:${Math.round(d.look * DEG)}°`);
    // Time takes at most 0.7, reached at `d.t` = 182, and throttle sags it at once by up to 0.2 at
    // full. At `d.t` 130 and half throttle: 4.2 - 0.5 - 0.1 = 3.6 a cell, 14.4 for the four.
    const volts = 4.2 - Math.min(0.7, d.t / 260) - 0.2 * d.thr;
    pack.write(`${(CELLS * volts).toFixed(1)}v`);
    cell.write(`${volts.toFixed(1)}v`);
    th.write(`TH${Math.round(100 * d.thr)}`);
    // Throttle is not summed over time: it adds 3 at most for the moment, so the figure can drop
    // slightly when the throttle is released.
    this.mah.write(`${Math.round(9 * d.t + 3 * d.thr)} mAh`);
    this.dist.write(`${Math.round(d.pos.distanceTo(d.game.camera.position))}m`);
    // From 1.2vh at -1 through 2.1vh at 0 to 3vh at 1, the height `bar` starts with.
    this.stickBars[1].style.height = `${(1.2 + 1.8 * (0.5 + 0.5 * fwd)).toFixed(2)}vh`;
    this.stickBars[2].style.height = `${(1.2 + 1.8 * (0.5 + 0.5 * up)).toFixed(2)}vh`;
  }
}

function bar(width = 0.45, height = 3): HTMLElement {
  const el = element('b', '');
  el.style.cssText = `width:${width}vh;height:${height}vh;background:#fff;outline:1px solid #000`;
  return el;
}
