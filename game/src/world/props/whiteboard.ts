// whiteboard.ts: a whiteboard on a wall, covered in notes: what the developer has still to do, and what players think.

import { type CanvasTexture, Mesh, MeshStandardMaterial, PlaneGeometry } from 'three';
import { drawnTexture } from '../../core/drawn-texture';
import type { Kit } from '../kit';
import type { World } from '../world';
import {
  arrow,
  circle,
  ghosts,
  heart,
  type Ink,
  type Line,
  measure,
  scribble,
  underline,
  write,
} from './handwriting';

/**
 * The canvas has nearly the proportions of the 4.18 by 1.18 m plane it is stretched over (3.49
 * against 3.54), about 490 pixels to the metre. Change one without the other and the handwriting
 * is distorted.
 */
const PX = { wide: 2048, high: 586 };
const BLACK = '#1d1e22';
const RED = '#c3161f';
const BLUE = '#1f4aa0';
const ALUMINIUM = 0xb8bcc0;

/** Around its centre; the writing looks toward +X when `face` is 1 and -X when it is -1. */
export function whiteboard(
  W: World,
  k: Kit,
  x: number,
  y: number,
  z: number,
  face: 1 | -1,
  kind: 'notes' | 'report',
): Mesh {
  board(k, x, y, z, face);
  const look = { roughness: 0.32, metalness: 0, map: drawn(kind === 'notes' ? notes : report) };
  const writing = new Mesh(new PlaneGeometry(4.18, 1.18), new MeshStandardMaterial(look));
  // The panel is 0.04 m thick around x, so its surface lies 0.02 m out; one millimetre more keeps
  // the two from flickering in the same plane.
  writing.position.set(x + 0.021 * face, y, z);
  // A plane geometry looks toward +Z; a quarter turn about Y brings that to +X, or to -X when
  // `face` is -1.
  writing.rotation.y = (face * Math.PI) / 2;
  writing.receiveShadow = true;
  writing.updateMatrix();
  // The matrix is computed just once, above, so whoever moves the returned mesh must call
  // updateMatrix() again.
  writing.matrixAutoUpdate = false;
  W.deco.add(writing);
  return writing;
}

function board(k: Kit, x: number, y: number, z: number, face: number): void {
  k.box(0.04, 1.2, 4.2, 0xf2f3f1, x, y, z);
  for (const s of [-1, 1]) {
    // The rails begin 0.6 m from the centre, where the panel ends. Shifted by 0.01 m, the 0.06 m
    // deep frame is flush with the panel's back and stands 0.02 m proud in front.
    k.box(0.06, 0.04, 4.28, ALUMINIUM, x + 0.01 * face, y + 0.62 * s, z);
    k.box(0.06, 1.28, 0.04, ALUMINIUM, x + 0.01 * face, y, z + 2.12 * s);
  }
  // `ledge` is the height of the lower rail's upper edge; each thing is raised from it by half its
  // own thickness.
  const [out, ledge] = [x + 0.07 * face, y - 0.6];
  k.box(0.05, 0.035, 0.13, 0x3a3d42, out, ledge + 0.018, z - 1.2);
  const marker = (color: number, at: number, turned = 0): void => {
    k.cyl(0.009, 0.13, color, out, ledge + 0.009, z + at, Math.PI / 2, 0, turned, 8);
  };
  // The three inks again, as numbers: change both together.
  marker(0x1d1e22, 0.6);
  marker(0xc3161f, 0.8);
  marker(0x1f4aa0, 1.35, 0.3);
}

function drawn(draw: (c: Ink) => void): CanvasTexture | null {
  const onWhite = (c: Ink) => {
    // The ground has to be filled first, since a canvas paints over what is already there.
    c.fillStyle = '#f4f5f3';
    c.fillRect(0, 0, PX.wide, PX.high);
    draw(c);
  };
  return drawnTexture(PX.wide, PX.high, onWhite, 8);
}

function notes(c: Ink): void {
  ghosts(c, 3);
  circle(c, write(c, 'read more papers on ragdolls!!', 90, 118, 66, BLACK, -0.02, 11, 760), RED);
  write(c, '“this is pretty tiring”', 560, 205, 46, BLUE, -0.04, 12, 480);
  arrow(c, 545, 190, 490, 160, BLUE);
  const demand = write(c, 'MAKE A DESKTOP VERSION!!!', 80, 318, 74, BLACK, 0.015, 21, 640);
  write(c, '“the web version is so easy to ship…', 120, 385, 44, BLUE, 0.01, 22, 900);
  write(c, 'but ok, I will think about it”', 170, 438, 44, BLUE, 0.01, 23, 860);
  // The 80 repeats the x at which `demand` starts, so the arrow sets off 20 pixels beyond its end.
  arrow(c, 80 + demand.w + 20, 300, 80 + demand.w + 110, 350, BLUE);
  write(c, 'ugh, have to open the 3D modelling program again', 80, 548, 66, BLACK, -0.012, 31, 1020);
  underline(c, write(c, 'it runs on PHONES!!! yay', 1170, 130, 76, BLACK, -0.025, 41, 820), RED, true);
  write(c, 'THX everyone', 1260, 262, 60, RED, -0.04, 42, 600);
  circle(c, write(c, 'earns nothing, made for fun :)', 1190, 430, 62, BLACK, 0.02, 51, 760), BLUE);
  write(c, 'bruh', 1800, 556, 62, RED, -0.08, 52, 220);
  arrow(c, 1790, 532, 1740, 485, RED);
}

function report(c: Ink): void {
  ghosts(c, 7);
  complaint(c);
  write(c, 'Party pooper LOL', 640, 560, 54, BLUE, 0.03, 81, 480);
  write(c, 'serious guy', 1220, 556, 50, RED, -0.06, 82, 300);
  write(c, 'Bruh', 1400, 66, 58, BLUE, 0.1, 83, 180);
  write(c, 'I love this Game', 40, 100, 54, RED, -0.04, 91, 410);
  heart(c, 482, 80, 36, RED);
  write(c, 'this game is amazing!!', 50, 215, 50, BLUE, 0.03, 92, 470);
  write(c, 'words cannot', 40, 345, 42, BLACK, -0.01, 93, 480);
  write(c, 'describe it, it is simply', 60, 400, 42, BLACK, -0.01, 94, 470);
  underline(c, write(c, 'a masterpiece', 80, 468, 56, BLACK, -0.02, 95, 440), BLACK);
  write(c, 'I love this game', 1560, 110, 48, BLUE, 0.02, 101, 440);
  write(c, 'so so much, and', 1580, 172, 48, BLUE, 0.02, 102, 430);
  const last = write(c, 'its maker too', 1565, 238, 48, BLUE, 0.02, 103, 380);
  const q = last.x + last.w + 18;
  write(c, '?', q, 212, 40, BLACK, -0.2, 104);
  write(c, '?', q + 30, 240, 34, BLACK, 0.15, 105);
  write(c, '?', q + 14, 272, 28, BLACK, 0.3, 106);
  heart(c, 1720, 360, 32, BLUE);
}

/** Somebody wants the map gone; the developer has corrected what it is called. */
function complaint(c: Ink): void {
  const centred = (text: string, y: number, rot: number, seed: number): Line => {
    // The cap of 950 must match the one given to write(): a text that measures 1100 is held to 950
    // and starts at (2048 - 950) / 2 = 549, one of 800 at 624.
    const x = (PX.wide - Math.min(950, measure(c, text, 74))) / 2;
    return write(c, text, x, y, 74, BLACK, rot, seed, 950);
  };
  centred('you have to remove the', 150, -0.008, 61);
  const second = centred('School map from the game', 330, 0, 62);
  centred('or I am going to report it!', 450, 0.008, 63);
  scribble(c, second, BLACK, 0, 6);
  underline(c, write(c, 'Developer Classroom', second.x - 30, 245, 54, RED, -0.03, 71, 560), RED);
  // Three of the six letters of "School" lie before this offset, so the arrow comes down on the
  // middle of the crossed-out word.
  const tip = second.x + second.at[3];
  arrow(c, tip, 262, tip, second.y - 0.75 * second.px, RED, 3.5);
}
