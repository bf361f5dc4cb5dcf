// scoreboard.ts: the board beside the skeet range. It is drawn again only when it has something new to say.

import { Group, Mesh, MeshBasicMaterial, PlaneGeometry, type Texture } from 'three';
import { blankCanvas, type Pen, textureOf } from '../../core/drawn-texture';
import { t } from '../../core/text';
import type { Point } from '../../world/course';
import { Kit } from '../../world/kit';
import { GREY, METAL } from './turret';

/**
 * Twice as wide as high, like the 2.4 by 1.2 m panel, so the letters are not stretched.
 */
const W = 512; // px
const H = 256;
const INK = '#f2f2f2';
const PALE = '#8b8e92';
const RED = '#c8141e';
const SUNK = 0.35; // m of its legs in the ground

export class Scoreboard {
  readonly group = new Group();
  private readonly pen: Pen | null;
  private readonly picture: Texture | null;
  /**
   * No count is ever -1, so the first call of show() draws in any case.
   */
  private hits = -1; // as drawn last
  private shots = -1;
  private on = false;
  private text = '';

  constructor({ x, y, z, ry }: Point & { ry: number }, envMap: Texture | null) {
    // Without a canvas both stay null: the board still stands there, and show() only keeps the
    // numbers.
    this.pen = blankCanvas(W, H);
    this.picture = this.pen && textureOf(this.pen);
    // Drawn as if it stood farther out: from afar the depth buffer can't tell the millimetre before its panel
    const before = { polygonOffset: true, polygonOffsetFactor: -2, polygonOffsetUnits: -4 };
    const face = new Mesh(
      new PlaneGeometry(2.4, 1.2),
      new MeshBasicMaterial({ map: this.picture, toneMapped: false, ...before }),
    );
    face.position.set(0, y, 0.051);
    const frame = new Kit().box(2.6, 1.4, 0.1, GREY, 0, y);
    // `y` is the height of the board's middle. A leg is `y` long and reaches from -0.35 to y -
    // 0.35, so its top ends behind the board, whose lower edge is at y - 0.7.
    for (const side of [-1.1, 1.1]) frame.box(0.1, y, 0.1, GREY, side, y / 2 - SUNK, -0.02);
    this.group.add(frame.mesh({ ...METAL, envMap }), face);
    this.group.position.set(x, 0, z);
    this.group.rotation.y = ry;
  }

  show(hits: number, shots: number, on: boolean): void {
    // One label stands for the language: if its wording changes, the board is drawn again though
    // the counts are the same.
    const text = t('skeet.hits');
    if (hits === this.hits && shots === this.shots && on === this.on && text === this.text) return;
    // The keys must be named like the fields, or the comparison above would go on seeing old
    // values.
    Object.assign(this, { hits, shots, on, text });
    if (!this.pen || !this.picture) return;
    draw(this.pen, hits, shots, on);
    // three.js uploads a changed canvas to the graphics card only when told to.
    this.picture.needsUpdate = true;
  }
}

function draw(pen: Pen, hits: number, shots: number, on: boolean): void {
  const write = (text: string, x: number, y: number, size: number, colour: string, bold = true) => {
    pen.font = `${bold ? 'bold ' : ''}${size}px monospace`;
    pen.fillStyle = colour;
    pen.fillText(text, x, y);
  };
  // Makes each `y` below the upper edge of its text.
  pen.textBaseline = 'top';
  pen.fillStyle = '#0b0c0d';
  // Covers the last picture, or new digits would be written over the old ones.
  pen.fillRect(0, 0, W, H);
  pen.fillStyle = RED;
  pen.fillRect(0, 0, 10, H);
  write(t('skeet.title'), 34, 22, 30, INK);
  write(t(on ? 'skeet.on' : 'skeet.off'), 34, 62, 22, on ? RED : PALE);
  write(t('skeet.hits'), 34, 120, 24, PALE, false);
  write(t('skeet.shots'), 290, 120, 24, PALE, false);
  write(String(hits), 34, 150, 76, INK);
  write(String(shots), 290, 150, 76, INK);
}
