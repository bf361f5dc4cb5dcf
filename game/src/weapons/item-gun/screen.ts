// screen.ts: the display on the item launcher's back: what it fires, and how fast.

import { type CanvasTexture, type Mesh, MeshBasicMaterial } from 'three';
import { blankCanvas, type Pen, textureOf } from '../../core/drawn-texture';
import { t } from '../../core/text';
import { C } from '../../ui/theme';
import { ICON } from '../../ui/wheel/icons';
import type { Payload } from '../attachments/saved';
import { layPicture } from '../taser/screen';

const SIZE = 160; // px
/**
 * Serves as background and for the sedan's windows, which therefore look cut out.
 */
const DARK = '#050505';
const PALE = '#9a9ea3';

/** A sedan, in the icons' box of 100 by 50. */
const SEDAN =
  'M5 33L7 25L23 22.5L34 13H63L75 22L92 24.5L95 30V35H5Z' +
  'M18 35a8 8 0 1 1 16 0a8 8 0 1 1 -16 0zM66 35a8 8 0 1 1 16 0a8 8 0 1 1 -16 0z';
const WINDOWS = 'M37 15.5L29.5 22H48V15.5ZM51 15.5V22H70L62 15.5Z';

/**
 * Draws the display on a canvas that serves as the texture of its material. `draw` may be called
 * each frame: it compares a key of what is to be seen and paints just when that has changed.
 */
export class PayloadScreen {
  private readonly pen = blankCanvas(SIZE, SIZE);
  /**
   * Null without a canvas; the material then has no picture, and `draw` returns at once. It must
   * stand after `pen` and before `material`, as fields are set in this order.
   */
  private readonly picture: CanvasTexture | null = this.pen && textureOf(this.pen);
  readonly material = new MeshBasicMaterial({ map: this.picture, toneMapped: false });
  private key = ''; // what it shows

  install(screen: Mesh): void {
    layPicture(screen);
    screen.material = this.material;
  }

  /** `shown`: what it fires, or fired last where that is left to chance. */
  draw(type: Payload, shown: Payload, kmh: number): void {
    const { pen, picture } = this;
    if (!pen || !picture) return;
    const text = t(`il.${type}`);
    // The translated text is part of the key, so a change of language redraws the display as well.
    if (this.key === `${type} ${shown} ${kmh} ${text}`) return;
    this.key = `${type} ${shown} ${kmh} ${text}`;
    pen.fillStyle = DARK;
    pen.fillRect(0, 0, SIZE, SIZE);
    pen.fillStyle = C.red;
    pen.fillRect(0, 0, SIZE, 34);
    pen.textAlign = 'center';
    pen.textBaseline = 'middle';
    write(pen, text.toUpperCase(), 80, 18, 'bold 20px', C.white);
    drawPayload(pen, shown);
    // Marks that the picture is the last draw and not a fixed choice. Before the first launch
    // `shown` is itself random, and the large question mark stands alone.
    if (type === 'random' && shown !== 'random') write(pen, '?', 144, 54, 'bold 26px', C.red);
    write(pen, String(kmh), 62, 138, 'bold 26px', C.white);
    write(pen, 'km/h', 122, 141, '600 13px', PALE);
    // Without this, three.js would go on showing the canvas as it was uploaded before.
    picture.needsUpdate = true;
  }
}

function write(pen: Pen, text: string, x: number, y: number, font: string, colour: string): void {
  pen.font = `${font} ${C.font}`;
  pen.fillStyle = colour;
  // The last argument is the greatest width: a longer word is squeezed into 148 of the 160 px.
  pen.fillText(text, x, y, 148);
}

function drawPayload(pen: Pen, shown: Payload): void {
  pen.save();
  pen.translate(14, 46);
  // The icons' box of 100 by 50 becomes 132 by 66 px, from 14 to 146 across and from 46 to 112
  // down: between the red band and the speed.
  pen.scale(1.32, 1.32);
  pen.fillStyle = C.white;
  if (shown === 'vehicle') {
    pen.fill(new Path2D(SEDAN));
    pen.fillStyle = DARK;
    pen.fill(new Path2D(WINDOWS));
  } else if (shown === 'animal') pen.fill(new Path2D(ICON.animal_l), 'evenodd');
  else if (shown === 'random') write(pen, '?', 50, 26, 'bold 44px', C.white);
  else {
    pen.translate(-25, -3);
    // Stretches the figure about the middle of the box: x = 50 comes to -25 + 75 = 50 again.
    pen.scale(1.5, 1.08);
    pen.fill(new Path2D(ICON.human), 'evenodd');
  }
  // Takes back shift and scale, which would otherwise add up from one drawing to the next and
  // displace the speed.
  pen.restore();
}
