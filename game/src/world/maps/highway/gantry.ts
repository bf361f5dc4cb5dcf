// gantry.ts: the green signs over each carriageway.

import { Mesh, MeshStandardMaterial, PlaneGeometry } from 'three';
import { drawnTexture, type Pen } from '../../../core/drawn-texture';
import { FONT } from '../../street/fonts';
import { about, every, fixed, post, SIDES, type Side } from '../blocks';
import { CONC_D, type Site, STEEL } from './site';

/**
 * Size is the height of the letters in metres; write turns it into pixels.
 */
type Line = readonly [text: string, size: number, align: 'left' | 'center' | 'right']; // m

const NORTH: readonly Line[] = [
  ['NORTH  17', 0.42, 'center'],
  ['Harbor  Dock   12 km', 0.34, 'left'],
  ['Quilvane Ave   EXIT 4', 0.34, 'left'],
];
const SOUTH: readonly Line[] = [
  ['SOUTH  17', 0.42, 'center'],
  ['Ostrel Street   8 km', 0.34, 'left'],
  ['Old Town   EXIT 2', 0.34, 'left'],
];

const CHORDS = [6.3, 7.1]; // m
/**
 * The y is the middle of the board, so the face reaches from 5.25 to 7.85 m: it covers both chords
 * and rises above the posts, which end at 7.2 m.
 */
const SIGN = { w: 9.6, h: 2.6, y: 6.55 };

export function buildGantries(site: Site): void {
  for (const side of SIDES) gantry(site, side, side < 0 ? NORTH : SOUTH);
}

/** Over the western carriageway it stands in the north and looks south, at who comes towards it. */
function gantry({ W, things: k }: Site, side: Side, lines: readonly Line[]): void {
  const z = -70 * side;
  const [near, far] = [0.9 * side, 16.4 * side];
  for (const x of [near, far]) {
    post(W, x, z, 0.36, [0, 7.2], 0x7a8085);
    k.box(0.7, 0.3, 0.9, CONC_D, x, 0.15, z);
  }
  for (const y of CHORDS) k.beam([near, far], about(y, 0.18), about(z, 0.18), STEEL);
  const [low, high] = CHORDS;
  // Each diagonal starts on the chord where the one before it ended: even ones climb from 6.3 to
  // 7.1 m, odd ones come down again, so the row forms one zigzag.
  for (const [i, x] of every(1.5, 0.9, 15.5).entries()) {
    const [from, to] = i % 2 ? [high, low] : [low, high];
    k.seg(x * side, from, z, Math.min(x + 1.5, 16.4) * side, to, z, 0.07, STEEL);
  }
  const x = 6.6 * side;
  k.box(9.7, 2.7, 0.08, 0x2b2d30, x, SIGN.y, z);
  // Between the board and its face, with air before it: from afar a few millimetres can't be told apart
  k.box(SIGN.w, SIGN.h, 0.06, 0x2b2d30, x, SIGN.y, z + 0.07 * side);
  const face = gantrySign(lines, SIGN.w, SIGN.h);
  // The layers lie one behind the other towards the driver: the board ends 0.04 m before z, the
  // next box fills 0.04 to 0.10, and the face hangs at 0.14.
  face.position.set(x, SIGN.y, z + 0.14 * side);
  // A plane faces +z by itself, so only the western sign has to turn round to look south.
  face.rotation.y = side < 0 ? Math.PI : 0;
  face.updateMatrix();
  W.deco.add(fixed(face));
}

const SHARP = 160; // px per m
const WHITE = '#f2f2ee';

function gantrySign(lines: readonly Line[], w: number, h: number): Mesh {
  const map = drawnTexture(w * SHARP, h * SHARP, (pen) => {
    pen.fillStyle = '#1d5b3a';
    pen.fillRect(0, 0, w * SHARP, h * SHARP);
    // The fill colour stays white after this, and write relies on it for the letters, as it does
    // on the baseline set below.
    pen.strokeStyle = pen.fillStyle = WHITE;
    pen.lineWidth = 0.05 * SHARP;
    const edge = 0.08 * SHARP;
    pen.strokeRect(edge, edge, w * SHARP - 2 * edge, h * SHARP - 2 * edge);
    pen.textBaseline = 'middle';
    // Each line is centred in an equal share of the height: three lines on 2.6 m sit at 0.43, 1.3
    // and 2.17 m from the top.
    for (const [i, line] of lines.entries()) write(pen, line, w, (h * (i + 0.5)) / lines.length);
  });
  return new Mesh(new PlaneGeometry(w, h), new MeshStandardMaterial({ map, roughness: 0.55 }));
}

const MARGIN = 0.35; // m

function write(pen: Pen, [text, size, align]: Line, w: number, y: number): void {
  pen.font = `700 ${size * SHARP}px ${FONT.cond}`;
  pen.textAlign = align;
  // The anchor has to match textAlign, since the canvas counts x from that side of the text: on
  // 9.6 m it is 0.35, 9.25 or 4.8.
  const x = align === 'left' ? MARGIN : align === 'right' ? w - MARGIN : w / 2;
  pen.fillText(text, x * SHARP, y * SHARP);
}
