// drawing.ts: the letters, icons and lines that a drone's display lays over its picture: white with a black edge, sized by
// the window's height.

import { once } from '../../../core/once';
import { addStyles, element } from '../../../ui/elements';

export const injectStyles = once(() => addStyles(STYLES));

const EDGE = '-1px -1px #000, 1px -1px #000, -1px 1px #000, 1px 1px #000';

const STYLES = `
.qv-osd { position: absolute; inset: 0; color: #fff; text-shadow: ${EDGE}; letter-spacing: 0.04em;
  font: bold 2.75vh/1.25 'Arial Rounded MT Bold', 'Helvetica Neue', Arial, sans-serif; }
.qv-osd > span { position: absolute; white-space: pre; }
.qv-osd svg { fill: #fff; vertical-align: -0.1em; overflow: visible; }
.qv-osd .icon { stroke: #000; stroke-width: 1; paint-order: stroke; fill-rule: evenodd; }
.qv-osd .marks { position: absolute; inset: 0; width: 100%; height: 100%; fill: none; }
.qv-osd .marks path { vector-effect: non-scaling-stroke; stroke-linejoin: miter; }
`;

const SVG = 'http://www.w3.org/2000/svg';

export function svg(tag: string, attributes: Readonly<Record<string, string | number>>): SVGElement {
  const el = document.createElementNS(SVG, tag) as SVGElement;
  for (const [name, value] of Object.entries(attributes)) el.setAttribute(name, String(value));
  return el;
}

// ---- icons: width and height in em, drawn in tenths of it

const ICONS = {
  signal: [1.1, 0.9, 'M0 7h2v2H0zM3 5h2v4H3zM6 2.5h2V9H6zM9 0h2v9H9z'],
  tilt: [1, 1, 'M.5 3H6v5H.5zM6 5.5L9.5 2.8v5.4z'],
  home: [1, 1, 'M3.5.5h3v3h3v3h-3v3h-3v-3h-3v-3h3z'],
  battery: [0.7, 1, 'M2.2 0h2.6v1.2H7V10H0V1.2h2.2zM1.2 2.4v6.4h4.6V2.4zM2 5h3v3H2z'],
  camera: [
    1.2,
    0.9,
    'M1 1.5h6a1 1 0 0 1 1 1v4a1 1 0 0 1-1 1H1a1 1 0 0 1-1-1v-4a1 1 0 0 1 1-1zM8.6 4.5L12 2v5z',
  ],
  acro: [1, 1, 'M0 0h10v10H0zM1.5 1.5v7h7v-7zM3.2 3.2h3.6v3.6H3.2z'],
  antenna: [
    1,
    1,
    'M4.4 4h1.2v6H4.4zM2.2 4.2a3.4 3.4 0 0 1 5.6 0l-.9.7a2.3 2.3 0 0 0-3.8 0zM.6 2.6a5.4 5.4 0 0 1 8.8 0l-1 .7a4.2 4.2 0 0 0-6.8 0z',
  ],
  pin: [
    0.8,
    1,
    'M4 10C1.5 6.5.6 5 .6 3.4a3.4 3.4 0 0 1 6.8 0C7.4 5 6.5 6.5 4 10zM4 2a1.4 1.4 0 1 0 0 2.8A1.4 1.4 0 0 0 4 2z',
  ],
} as const;

export type Icon = keyof typeof ICONS;

function iconOf(icon: Icon): SVGElement {
  const [w, h, d] = ICONS[icon];
  const el = svg('svg', { class: 'icon', viewBox: `0 0 ${10 * w} ${10 * h}` });
  el.style.cssText = `width:${w}em;height:${h}em`;
  el.append(svg('path', { d }));
  return el;
}

// ---- text

/** One figure of the display. The page is touched only when it changes. */
export class Readout {
  readonly el = element('span', '');
  private readonly text = element('i', '');
  private shown = '';

  constructor(text: string, before?: Icon, after?: Icon) {
    this.text.style.fontStyle = 'normal';
    if (before) this.el.append(iconOf(before), ' ');
    this.el.append(this.text);
    if (after) this.el.append(' ', iconOf(after));
    this.write(text);
  }

  write(text: string): void {
    if (text === this.shown) return;
    this.shown = text;
    this.text.textContent = text;
  }
}

type Anchor = 'left' | 'right' | 'middle';

const SHIFT: Readonly<Record<Anchor, string>> = {
  left: 'none',
  right: 'translateX(-100%)',
  middle: 'translateX(-50%)',
};

/** At x and y percent of the window: its top left corner, its top right one, or the middle of its top. */
export function place<T extends HTMLElement>(el: T, x: number, y: number, anchor: Anchor = 'left'): T {
  el.style.left = `${x}%`;
  el.style.top = `${y}%`;
  el.style.transform = SHIFT[anchor];
  return el;
}

// ---- lines

/** Lies over the whole window, 1000 units wide and high. */
export function markLayer(...marks: readonly Mark[]): SVGElement {
  const el = svg('svg', { class: 'marks', viewBox: '0 0 1000 1000', preserveAspectRatio: 'none' });
  for (const mark of marks) el.append(...mark.strokes);
  return el;
}

/** Black under white, so that it is seen on any ground. */
export class Mark {
  readonly strokes: readonly SVGElement[];

  constructor(d = '', dashes = '') {
    const dashed: Record<string, string> = dashes ? { 'stroke-dasharray': dashes } : {};
    this.strokes = [
      svg('path', { stroke: '#000', 'stroke-width': 4, d, ...dashed }),
      svg('path', { stroke: '#fff', 'stroke-width': 2, d, ...dashed }),
    ];
  }

  draw(d: string): void {
    for (const stroke of this.strokes) stroke.setAttribute('d', d);
  }
}
