// burnt-look.ts: a screen that the fire has reached: brown from its edges, scorched, blistered and cracked.

import type { Pen } from '../../core/drawn-texture';
import { randomizer } from '../../core/random';
import { PICTURE } from './picture';

const SEED = 1234567; // the same marks grow as it burns on
/**
 * Three colour channels without an alpha, since `scorch` puts each into `rgba()` with three
 * different opacities.
 */
const BROWN = '46,29,14';
const TAN = '62,47,25';
const ASH = '58,56,53';

/** k: 0..1. */
export function drawBurnt(pen: Pen, k: number): void {
  // The sequence starts anew at each call, and a scorch takes six numbers from it, so the nth
  // scorch keeps its place and tint while its radius and opacity rise with k.
  const chance = randomizer(SEED);
  const { w, h } = PICTURE;
  const edges = pen.createRadialGradient(w / 2, h / 2, 0.2 * h, w / 2, h / 2, 0.62 * w);
  edges.addColorStop(0, 'rgba(34,21,11,0)');
  edges.addColorStop(1, `rgba(38,24,12,${0.75 * k})`);
  pen.fillStyle = edges;
  pen.fillRect(0, 0, w, h);
  // 6 scorches at k = 0, though fully transparent, 19 at 0.5 and 32 at 1.
  for (let n = Math.round(6 + 26 * k); n > 0; n--) scorch(pen, chance, k);
  for (let n = 0; n < 60 * k; n++) blister(pen, chance, k);
  pen.strokeStyle = `rgba(90,86,80,${0.5 * k})`;
  pen.lineWidth = 1.2;
  for (let n = 0; n < 2 + 5 * k; n++) crack(pen, chance);
}

function scorch(pen: Pen, chance: () => number, k: number): void {
  const [x, y] = [PICTURE.w * chance(), PICTURE.h * chance()];
  const r = (20 + 90 * chance()) * (0.5 + k);
  const tone = chance();
  const colour = tone < 0.55 ? BROWN : tone < 0.8 ? TAN : ASH;
  // Centred on the origin, because the translation, turn and squeeze below apply to the gradient
  // too: it fades out exactly at the ellipse's rim.
  const fill = pen.createRadialGradient(0, 0, 0, 0, 0, r);
  fill.addColorStop(0, `rgba(${colour},${0.55 * k})`);
  fill.addColorStop(0.6, `rgba(${colour},${0.25 * k})`);
  fill.addColorStop(1, `rgba(${colour},0)`);
  const flat = 0.5 + 0.5 * chance();
  pen.save();
  pen.translate(x, y);
  pen.rotate(3 * chance());
  pen.scale(1, flat);
  pen.fillStyle = fill;
  disc(pen, 0, 0, r);
  pen.restore();
}

function blister(pen: Pen, chance: () => number, k: number): void {
  const [x, y] = [PICTURE.w * chance(), PICTURE.h * chance()];
  const r = 2 + 6 * chance();
  pen.fillStyle = `rgba(72,58,40,${0.5 * k})`;
  disc(pen, x, y, r);
  pen.fillStyle = `rgba(10,6,3,${0.6 * k})`;
  // Shifted down and to the right, the darker disc leaves a pale crescent at the upper left.
  disc(pen, x + 0.3 * r, y + 0.3 * r, 0.7 * r);
}

/**
 * A walk of 12 steps of 18 units, each turning at most 0.45 rad either way; stroke colour and
 * width come from `drawBurnt`.
 */
function crack(pen: Pen, chance: () => number): void {
  let [x, y] = [PICTURE.w * chance(), PICTURE.h * chance()];
  let angle = 6.283 * chance();
  pen.beginPath();
  pen.moveTo(x, y);
  for (let i = 0; i < 12; i++) {
    angle += (chance() - 0.5) * 0.9;
    x += 18 * Math.cos(angle);
    y += 18 * Math.sin(angle);
    pen.lineTo(x, y);
  }
  pen.stroke();
}

export function disc(pen: Pen, x: number, y: number, r: number): void {
  pen.beginPath();
  pen.arc(x, y, r, 0, 2 * Math.PI);
  pen.fill();
}
