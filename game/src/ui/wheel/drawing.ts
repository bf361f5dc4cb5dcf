// drawing.ts: how the weapon wheel is drawn: six sectors, a ring for the guns of one group, and words in the middle.

import { onLangChange, t } from '../../core/text';
import type { GunGroupItems, WheelCategory, WheelItem } from '../../weapons/tools';
import { overlay } from '../elements';
import { C, injectTheme } from '../theme';
import { ICON, NONZERO } from './icons';
import type { WeaponWheel } from './weapon-wheel';

// Units of a box of 760 x 760 that is scaled to the window
const SIZE = 760;
/**
 * Centre of the box in both directions; `polar` measures from here.
 */
const MIDDLE = SIZE / 2;
const R0 = 92; // of the sectors
const R1 = 232;
/**
 * Taken off at both ends of a sector, so neighbours stand twice this far apart.
 */
const GAP = 0.018; // rad
const RO0 = R1 + 20; // of the ring
const RO1 = R1 + 118;
const RING_GAP = 0.012; // rad
const TAU = 2 * Math.PI;
const MOUSE_STEP = 8; // px: smaller movements are not drawn

/** Where each line of text stands, and how. */
const TEXTS = [
  { y: 356, size: 9, spacing: 1.6, colour: C.grey, weight: 'normal' },
  { y: 376, size: 13, spacing: 0, colour: C.white, weight: 'bold' },
  { y: 396, size: 11, spacing: 0, colour: C.red, weight: 'bold' },
  { y: 414, size: 8, spacing: 0, colour: C.grey, weight: 'normal' }, // wider, it would run into the sectors
  { y: 426, size: 8, spacing: 0, colour: C.grey, weight: 'normal' },
];

/**
 * The four parts are made once by `buildSector`; later draws change only their attributes and the
 * little squares.
 */
interface Sector {
  area: SVGElement;
  held: SVGElement; // marks the category that is in hand
  icon: SVGElement;
  squares: SVGElement;
}

/**
 * Reads the state of the `WeaponWheel` and turns it into SVG. `build` creates the lasting
 * elements, `draw` updates them, and the outer ring is made anew only when its guns change. Two
 * remembered strings, `drawn` and `ringShown`, let repeated calls end early.
 */
export class WheelDrawing {
  private readonly el = overlay(
    'qv-wheel',
    `left:50%;top:50%;width:min(${SIZE}px,98vmin);aspect-ratio:1;transform:translate(-50%,-50%);z-index:15`,
  );
  private sectors: Sector[] = [];
  private lines: SVGElement[] = [];
  /**
   * A placeholder, like `pointer`, until `build` replaces it from the constructor.
   */
  private ring = part('g', {});
  private cells: SVGElement[] = [];
  private pointer = part('line', {});
  private ringShown = ''; // what its cells are
  private drawn = '';

  constructor(private readonly wheel: WeaponWheel) {
    injectTheme();
    this.build();
    onLangChange(() => {
      // The new elements have no text yet, so an open wheel must be drawn at once. A closed one is
      // drawn by `show`.
      this.build();
      if (wheel.open) this.draw();
    });
  }

  show(on: boolean): void {
    this.el.style.display = on ? 'block' : 'none';
    if (!on) return;
    // Forgets the last key, so that opening draws in any case, even if the selection is the same
    // as before.
    this.drawn = '';
    this.draw();
  }

  /** Nothing happens unless what is shown has changed. */
  draw(): void {
    const { cats, hover, exp, outer, cx, cy } = this.wheel;
    // Rounded to steps of 8 px: 17 and 19 both give 2, and so small movements leave the key
    // unchanged.
    const near = [cx, cy].map((at) => Math.round(at / MOUSE_STEP));
    const held = this.wheel._equippedCat(); // a digit key may change it
    // Whatever the drawing depends on has to be in this key; a value left out would not show until
    // something else changed.
    const key = [hover, exp, outer, held, ...near, ...cats.map((cat) => cat.sel)].join();
    if (key === this.drawn) return;
    this.drawn = key;
    cats.forEach((cat, i) => {
      this.drawSector(cat, i);
    });
    // No category is under the pointer if `hover` is outside the list; both methods accept
    // undefined for that.
    this.drawTexts(cats[hover]);
    this.drawRing(cats[hover]);
    // The pointer reaches further when the outer ring is open.
    const length = exp ? 1.7 : 0.45;
    set(this.pointer, { x2: MIDDLE + cx * length, y2: MIDDLE + cy * length });
  }

  private build(): void {
    const { cats } = this.wheel;
    const svg = part('svg', { viewBox: `0 0 ${SIZE} ${SIZE}`, width: '100%', height: '100%' });
    this.ring = part('g', {});
    this.sectors = cats.map((_, i) => buildSector(i, cats.length));
    this.lines = TEXTS.map(({ y, size, spacing, colour, weight }) =>
      part('text', {
        x: MIDDLE,
        y,
        fill: colour,
        'text-anchor': 'middle',
        'font-size': size,
        'font-weight': weight,
        'letter-spacing': spacing,
        'font-family': C.font,
      }),
    );
    const disc = part('circle', { cx: MIDDLE, cy: MIDDLE, r: R0 - 8, fill: C.blackSolid, stroke: C.line });
    this.pointer = part('line', { x1: MIDDLE, y1: MIDDLE, stroke: C.red, 'stroke-width': 2 });
    const sectors = this.sectors.flatMap(({ area, held, icon, squares }) => [area, held, icon, squares]);
    // SVG paints in document order: the disc covers the inner end of the sectors, and the pointer
    // lies on the disc.
    svg.append(this.ring, ...sectors, disc, this.pointer, ...this.lines); // words over the pointer
    this.el.replaceChildren(svg);
    // The new elements are blank, so the remembered strings would wrongly claim that they are up
    // to date.
    this.ringShown = this.drawn = '';
  }

  private drawSector(cat: WheelCategory, i: number): void {
    const { wheel } = this;
    const { area, held, icon, squares } = this.sectors[i];
    const pointed = i === wheel.hover;
    const item = cat.items[cat.sel];
    // With the ring open, the other sectors fade and attention stays on the one it belongs to.
    const opacity = wheel.exp && !pointed ? 0.25 : 1;
    set(area, { fill: pointed ? markOf(item) : C.black, opacity });
    set(held, { opacity: i === wheel._equippedCat() ? opacity : 0 });
    set(icon, { ...shapeOf(item), fill: pointed ? C.white : 'rgba(242,242,242,0.82)', opacity });
    const groups = wheel.groups(cat);
    // With groups the squares stand for groups, otherwise for single items, so the marked index
    // must come from the same list.
    const marked = groups ? wheel.gIndex(cat, groups) : cat.sel;
    squares.replaceChildren(...positions((groups ?? cat.items).length, marked, i, wheel.cats.length));
    set(squares, { opacity });
  }

  private drawTexts(cat: WheelCategory | undefined): void {
    // With nothing pointed at, only the fourth line has text. Arrays shorter than the five lines
    // are filled up with empty strings below.
    const texts = cat ? this.textsOf(cat) : ['', '', '', t('wheel.release')];
    this.lines.forEach((line, i) => {
      line.textContent = (texts[i] ?? '').replaceAll(' ', '\u00a0'); // several blanks would be drawn as one
    });
  }

  private textsOf(cat: WheelCategory): string[] {
    const { wheel } = this;
    const name = t(`wheel.cat.${cat.id}`);
    const groups = wheel.groups(cat);
    if (groups) {
      const at = wheel.gIndex(cat, groups);
      // A group holds places in `cat.items`, so `outer` is translated through it. When it points
      // at no cell, the category's own selection is named.
      const item = cat.items[groups[at].items[wheel.outer] ?? cat.sel];
      const title = `${name} / ${t(`wheel.g.${groups[at].id}`)}`.toUpperCase();
      return [
        title,
        wheel._itemName(item),
        countText(at, groups.length),
        t(wheel.exp ? 'wheel.pull' : 'wheel.push'),
      ];
    }
    const { items, sel } = cat;
    const hints = [t('wheel.scroll'), t('wheel.release')];
    return [name.toUpperCase(), wheel._itemName(items[sel]), countText(sel, items.length), ...hints];
  }

  private drawRing(cat: WheelCategory | undefined): void {
    const { wheel } = this;
    const groups = wheel.exp && cat ? wheel.groups(cat) : null;
    if (!cat || !groups) {
      // Empties the ring once; later calls find `ringShown` empty and leave the document alone.
      if (this.ringShown) this.ring.replaceChildren();
      this.ringShown = '';
      return;
    }
    const group = groups[wheel.gIndex(cat, groups)];
    // Includes `hover` because the ring starts at the angle of its sector, so equal guns under
    // another sector still need a new ring.
    const shown = `${wheel.hover} ${group.items.map((i) => cat.items[i].tool).join()}`;
    if (shown !== this.ringShown) this.buildRing(cat, group);
    this.ringShown = shown;
    // Runs on each draw, also without a rebuild: moving along the ring changes only the fills.
    this.cells.forEach((cell, i) => {
      set(cell, { fill: i === wheel.outer ? markOf(cat.items[group.items[i]]) : C.black });
    });
  }

  private buildRing(cat: WheelCategory, { items }: GunGroupItems): void {
    const { wheel } = this;
    // The middle of the hovered sector. The quarter turn taken off puts sector 0 at the top; with
    // six sectors, sector 1 is 60 degrees clockwise from it.
    const start = (wheel.hover / wheel.cats.length - 0.25) * TAU;
    const span = TAU / items.length;
    // A lone gun gets almost the full circle. Some gap must remain, as an SVG arc that ends where
    // it starts is not drawn.
    const gap = items.length === 1 ? RING_GAP / 2 : RING_GAP;
    // A short line from the sector to the ring, in the direction of the first cell.
    const [x1, y1] = polar(start, R1 + 9);
    const [x2, y2] = polar(start, RO0);
    const link = part('line', { x1, y1, x2, y2, stroke: C.red, 'stroke-width': 3 });
    this.cells = [];
    const parts = items.flatMap((place, j) => {
      const item = cat.items[place];
      const middle = start + j * span;
      const [x, y] = polar(middle, (RO0 + RO1) / 2);
      const d = arc(middle - span / 2 + gap, middle + span / 2 - gap, RO0, RO1);
      const cell = part('path', { d, stroke: C.line });
      // Pushed in the group's order, so that a cell's index can be compared with `wheel.outer`.
      this.cells.push(cell);
      const icon = part('path', {
        ...shapeOf(item),
        fill: C.white,
        transform: `translate(${x - 40} ${y - 26}) scale(0.8)`,
      });
      const label = part('text', {
        x,
        y: y + 26,
        fill: C.white,
        'text-anchor': 'middle',
        'font-size': 9,
        'letter-spacing': 1,
        'font-family': C.font,
      });
      label.textContent = wheel._itemName(item).toUpperCase();
      return [cell, icon, label];
    });
    this.ring.replaceChildren(link, ...parts);
  }
}

const markOf = (item: WheelItem | null) => (item?.mod ? C.orange : C.red);

/**
 * The key is taken from `spawn`, then from a drag mode, then from `icon` and last from `tool`. A
 * key without an icon gives an empty path, which draws nothing.
 */
function shapeOf(item: WheelItem | null): { d: string; 'fill-rule': string } {
  const drag = item?.mode && `drag.${item.mode}`;
  const key = item?.spawn ?? (drag || (item?.icon ?? item?.tool ?? ''));
  return { d: ICON[key] ?? '', 'fill-rule': NONZERO.has(key) ? 'nonzero' : 'evenodd' };
}

/**
 * Empty for a single choice, as there is nothing to scroll through.
 */
const countText = (at: number, count: number) => (count > 1 ? `<  ${at + 1} / ${count}  >` : '');

function buildSector(i: number, count: number): Sector {
  // Half a sector to each side of its middle: with six, sector 0 runs from -120 to -60 degrees,
  // less the gaps.
  const from = ((i - 0.5) / count - 0.25) * TAU + GAP;
  const to = ((i + 0.5) / count - 0.25) * TAU - GAP;
  const [x, y] = anchor(i, count);
  return {
    area: part('path', { d: arc(from, to, R0, R1), stroke: C.line }),
    held: part('path', { d: arc(from, to, R1 + 4, R1 + 9), fill: C.red, opacity: 0 }),
    icon: part('path', { transform: `translate(${x - 52} ${y - 32}) scale(1.04)` }),
    squares: part('g', {}),
  };
}

/** Below the icon, one for each thing that can be chosen. */
function positions(count: number, marked: number, sector: number, sectors: number): SVGElement[] {
  if (count < 2) return [];
  const [x, y] = anchor(sector, sectors);
  return Array.from({ length: count }, (_, i) =>
    part('rect', {
      x: x + (i - (count - 1) / 2) * 11 - 3,
      y: y + 31,
      width: 6,
      height: 6,
      fill: i === marked ? C.white : 'none',
      stroke: C.white,
    }),
  );
}

/**
 * Radius 166, slightly outside the middle between the two edges of a sector.
 */
const anchor = (i: number, count: number) => polar((i / count - 0.25) * TAU, (R0 + R1) / 2 + 4);

/**
 * SVG's y grows downwards, so a growing angle turns clockwise.
 */
const polar = (angle: number, radius: number): [x: number, y: number] => [
  MIDDLE + radius * Math.cos(angle),
  MIDDLE + radius * Math.sin(angle),
];

/** A piece of a ring, angles clockwise from the right. */
function arc(a0: number, a1: number, r0: number, r1: number): string {
  const at = (angle: number, radius: number) =>
    polar(angle, radius)
      .map((n) => n.toFixed(1))
      .join(' ');
  // An arc over half a turn needs this flag, or SVG would take the shorter way round. That happens
  // for a ring with one gun.
  const large = a1 - a0 > Math.PI ? 1 : 0;
  // Goes outwards along the first side, clockwise along the outer edge, inwards, and back
  // counterclockwise along the inner edge.
  return `M${at(a0, r0)}L${at(a0, r1)}A${r1} ${r1} 0 ${large} 1 ${at(a1, r1)}L${at(a1, r0)}A${r0} ${r0} 0 ${large} 0 ${at(a0, r0)}Z`;
}

type Attributes = Record<string, string | number>;

function part(tag: string, attributes: Attributes): SVGElement {
  // SVG elements need their namespace; made with plain createElement they would not be drawn.
  const el = document.createElementNS('http://www.w3.org/2000/svg', tag);
  set(el, attributes);
  return el;
}

/**
 * Touches only the attributes that are passed: a sector keeps its path and outline when its fill
 * changes.
 */
function set(el: SVGElement, attributes: Attributes): void {
  for (const [name, value] of Object.entries(attributes)) el.setAttribute(name, String(value));
}
