// sheet.ts: the sheet of paper that warns of the game's content and asks to be signed, in both languages.

import { context2d } from '../elements';
import { wrap } from './wrap';

/**
 * The whole sheet uses these few colours; the text takes the two inks and the red, the paper its
 * own tone.
 */
const INK = '#141414';
const RED = '#a8121a';
const FAINT_INK = 'rgba(20,20,20,0.6)';
const FAINT_RULE = 'rgba(20,20,20,0.35)';
const PAPER = '#ebe6dc';
const GRAIN = 9; // of 255, from darkest to lightest
const SANS =
  '"Helvetica Neue",Helvetica,Arial,"PingFang TC","Noto Sans TC","Noto Sans CJK TC","Microsoft JhengHei",sans-serif';

// The text is as large as fits between these scales.
const SMALLEST = 0.5;
const LARGEST = 1.9;
const FITTINGS = 9;

const BREADTH = 760; // layout units in the paper's width at scale 1
const MARGIN = 0.075; // of the paper's width
/**
 * A paragraph of size 17 moves down 17 * 1.38 = 23.46 units per line, unless it is given its own
 * advance.
 */
const LEADING = 1.38; // line distance by letter size

/** Where to sign, in pixels of the paper. */
export interface SignField {
  /**
   * The box in which one signs: x equals px, and the lower edge y + h lies on the upper edge of
   * the drawn line.
   */
  x: number;
  y: number;
  w: number;
  h: number;
  px: number; // start of the line
  py: number; // its baseline
  /**
   * Holds the scale that was found, too. Signature multiplies its points by it, so a stroke grows
   * and shrinks with the text.
   */
  unit: number; // pixels per layout unit
}

/** Fills the paper, whose size is set already. */
export function drawSheet(paper: HTMLCanvasElement, version: string): SignField {
  const context = context2d(paper);
  // A pen that doesn't paint runs through the very same layout, so what is measured here is what
  // gets painted later.
  const fits = (scale: number) => write(new Pen(context, scale, false), version).bottom <= paper.height;
  let low = SMALLEST;
  let high = LARGEST;
  // Halves the range each time: 1.2 is tried first, then 0.85 or 1.55. Nine steps narrow 1.4 to
  // less than 0.003. This counts on the text reaching further down as the scale grows.
  for (let k = 0; k < FITTINGS; k++) {
    const middle = (low + high) / 2;
    // low moves only to scales that fit, so it is the one to paint with. If none fits, it stays at
    // SMALLEST and the text is written at that scale all the same.
    if (fits(middle)) low = middle;
    else high = middle;
  }
  // Must come before the writing, since it covers the whole canvas.
  paintPaper(context);
  return write(new Pen(context, low, true), version).field;
}

/** Moves down the paper and writes, or only measures how far the text reaches. */
class Pen {
  readonly margin: number;
  readonly unit: number;
  readonly width: number; // of the text
  y: number;

  constructor(
    readonly context: CanvasRenderingContext2D,
    scale: number,
    private readonly paints: boolean,
  ) {
    const paper = context.canvas.width;
    // Margin and text width follow the paper alone. Only unit follows the scale, so larger letters
    // break into more lines instead of widening the column. On a paper of 1000 pixels the margin
    // is 75 and the text 850 wide.
    this.margin = Math.round(MARGIN * paper);
    this.unit = (paper / BREADTH) * scale;
    this.width = paper - 2 * this.margin;
    this.y = 0.8 * this.margin;
  }

  down(units: number): void {
    this.y += units * this.unit;
  }

  /**
   * Has to run in the measuring pass as well, because measureText goes by the font that is set on
   * the context.
   */
  font(weight: number, size: number): void {
    this.context.font = `${weight} ${Math.round(size * this.unit)}px ${SANS}`;
  }

  /**
   * y is the baseline, so callers move down before they write. Nothing here moves the pen.
   */
  line(text: string, colour: string, x = this.margin): void {
    if (!this.paints) return;
    this.context.fillStyle = colour;
    this.context.fillText(text, x, this.y);
  }

  lineToMargin(text: string, colour: string): void {
    // Measured in the current font, so font() comes first. With a margin of 75, a width of 850 and
    // a text of 200, it starts at 725.
    this.line(text, colour, this.margin + this.width - this.context.measureText(text).width);
  }

  /**
   * y is the upper edge. However small the scale, a rule is at least one pixel thick; it leaves
   * the pen where it was.
   */
  rule(thickness: number, colour: string, x = this.margin, width = this.width, y = this.y): void {
    if (!this.paints) return;
    this.context.fillStyle = colour;
    this.context.fillRect(x, y, width, Math.max(1, thickness * this.unit));
  }

  paragraph(text: string, weight: number, size: number, colour: string, advance = size * LEADING): void {
    this.font(weight, size);
    for (const line of wrap(text, this.width, (part) => this.context.measureText(part).width)) {
      // Moves before each line, so the pen ends on the last baseline and not below it. An empty
      // text moves nothing.
      this.down(advance);
      this.line(line, colour);
    }
  }
}

/**
 * Each part goes on from where the one before left the pen, so the order of calls is the order on
 * the paper. The bottom counts 0.6 of a margin as free space under the last line.
 */
function write(pen: Pen, version: string): { bottom: number; field: SignField } {
  writeHead(pen, version);
  writeWarning(pen);
  const field = writeSignatureLine(pen);
  writePrompt(pen, field.px);
  return { bottom: pen.y + 0.6 * pen.margin, field };
}

function writeHead(pen: Pen, version: string): void {
  pen.font(700, 11);
  pen.down(11);
  pen.line('QUILVANE', INK);
  pen.lineToMargin(`FORM QUV-01  /  v${version}`, INK);
  pen.down(8);
  pen.rule(2, INK);
  pen.down(66);
  pen.font(900, 64);
  // Measured while the font is still at 64; the space at the end of the text makes the gap before
  // the Chinese word, which is then set at 50.
  const beside = pen.margin + pen.context.measureText('WARNING ').width;
  pen.line('WARNING', RED, pen.margin - 3 * pen.unit);
  pen.font(900, 50);
  pen.line('警告', RED, beside);
  pen.down(10);
  pen.rule(1, INK);
  pen.down(8);
}

function writeWarning(pen: Pen): void {
  pen.paragraph(
    'This game contains large amounts of extreme, graphic violence and disgusting content, along with anti-democratic elements.',
    700,
    17,
    INK,
  );
  pen.paragraph('本遊戲含有大量極端暴力、噁心的內容，以及反民主的元素。', 700, 17, INK);
  pen.down(10);
  // The advance of 25 is tighter than the 28.98 that size 21 would get by LEADING.
  pen.paragraph('VIOLENCE   MURDER   DISMEMBERMENT   EXCRETION   GORE   MASSACRE', 900, 21, RED, 25);
  pen.paragraph('暴力   謀殺   肢解   排泄   血腥   屠殺', 900, 21, RED, 27);
  pen.down(10);
  pen.paragraph(
    'If you cannot accept even a little violence, murder, dismemberment, excretion, gore or massacre, please leave now.',
    400,
    15.5,
    INK,
  );
  pen.paragraph('但凡你接受不了一點暴力、謀殺、肢解、排泄、血腥、屠殺等元素，請迴避。', 400, 15.5, INK);
  pen.down(14);
  pen.rule(1, FAINT_RULE);
  pen.down(6);
  pen.paragraph('PHOTOSENSITIVITY WARNING  /  光敏性癲癇警告', 900, 15, RED);
  pen.paragraph(
    'Gunfire, explosions, flashbangs and other effects produce flashing lights and rapid changes in brightness that may trigger seizures in people with photosensitive epilepsy. Play with care, and stop immediately if you feel unwell.',
    400,
    14.5,
    INK,
  );
  pen.paragraph(
    '槍口火光、爆炸、閃光彈等效果包含閃光與快速的明暗變化，可能誘發光敏性癲癇。請小心遊玩，感到不適請立即停止。',
    400,
    14.5,
    INK,
  );
  pen.down(14);
  pen.rule(1, FAINT_RULE);
}

function writeSignatureLine(pen: Pen): SignField {
  const { unit, margin } = pen;
  pen.down(44);
  pen.font(400, 30);
  pen.line('X', INK);
  // Leaves 30 units for the X in front of the line.
  const px = margin + 30 * unit;
  // Both limits count from the margin, hence the 30 units off again. On a paper of 760 at scale 1,
  // the text is 646 wide: 0.62 * 646 = 400.5 is below 420, so the line is 370.5 long and ends
  // 400.5 from the margin.
  const length = Math.min(0.62 * pen.width, 420 * unit) - 30 * unit;
  pen.rule(1.5, INK, px, length, pen.y + 6 * unit);
  pen.font(400, 13);
  pen.lineToMargin(`DATE / 日期   ${today()}`, INK);
  // The top is 42 units above the baseline and the height 48, which reaches the rule 6 units below
  // it. Taken before writePrompt moves the pen on.
  return { x: px, y: pen.y - 42 * unit, w: length, h: 48 * unit, px, py: pen.y, unit };
}

/**
 * x is the start of the line, so the prompt stands under it and not under the X.
 */
function writePrompt(pen: Pen, x: number): void {
  pen.font(700, 13.5);
  pen.down(26);
  pen.line('If you can accept all of this, sign here.', RED, x);
  pen.down(19);
  pen.line('如果你能接受，請在這裡簽名。', RED, x);
  pen.font(400, 11);
  pen.down(20);
  pen.line('Click the line, or hold and drag to write your own', FAINT_INK, x);
  pen.down(15);
  pen.line('點一下那條線，或按住拖曳自己簽', FAINT_INK, x);
}

function today(): string {
  const now = new Date();
  const two = (n: number) => String(n).padStart(2, '0');
  // In the player's local time. getMonth counts from 0, so March is 2 and is written 03.
  return `${now.getFullYear()}-${two(now.getMonth() + 1)}-${two(now.getDate())}`;
}

function paintPaper(context: CanvasRenderingContext2D): void {
  const { width, height } = context.canvas;
  context.fillStyle = PAPER;
  context.fillRect(0, 0, width, height);
  // Needs a canvas with some width and height: getImageData throws when either is 0.
  const grain = context.getImageData(0, 0, width, height);
  for (let i = 0; i < grain.data.length; i += 4) {
    // One shift for all three colours changes the lightness but not the hue: the paper's red of
    // 235 ends between about 230 and 239. Alpha is left alone, and the pixel array rounds and
    // clamps by itself.
    const shift = (Math.random() - 0.5) * GRAIN;
    for (let c = 0; c < 3; c++) grain.data[i + c] += shift;
  }
  context.putImageData(grain, 0, 0);
  const [x, y] = [width / 2, height / 2];
  // Clear up to `near`, then browner towards `far`. At 800 by 1000 these are 280 and 750; a corner
  // lies 640 from the centre and gets about 0.12 of the 0.16.
  const near = 0.35 * Math.min(width, height);
  const far = 0.75 * Math.max(width, height);
  const edges = context.createRadialGradient(x, y, near, x, y, far);
  edges.addColorStop(0, 'rgba(90,70,40,0)');
  edges.addColorStop(1, 'rgba(90,70,40,0.16)');
  context.fillStyle = edges;
  context.fillRect(0, 0, width, height);
}
