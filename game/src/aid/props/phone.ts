// phone.ts: a phone that calls an ambulance. Its screen shows the call, and now and then a notice that slides down.

import { type CanvasTexture, Group, Mesh, MeshBasicMaterial, PlaneGeometry } from 'three';
import { blankCanvas, type Pen, textureOf } from '../../core/drawn-texture';
import { Kit } from '../../world/kit';
import { copies } from './copies';

export interface Notice {
  from: string;
  text: string;
  time: string;
  k: number; // 0..1, how far it has come down
}

const SCALE = 2; // pixels for each unit of the layout, 128 by 256

/** All phones share one screen: a medic's shows what the player's shows. */
let screen: { texture: CanvasTexture; g: Pen } | null = null;

/**
 * Made at the first need and kept in `screen`. Without a canvas it returns null and keeps nothing,
 * so the next call tries again.
 */
function sharedScreen(): typeof screen {
  if (screen) return screen;
  const g = blankCanvas(128 * SCALE, 256 * SCALE);
  if (!g) return null;
  g.scale(SCALE, SCALE);
  screen = { texture: textureOf(g), g };
  // The idle picture, so that a phone has something to show before the first showOnPhone.
  drawPhone(g, -1, null);
  return screen;
}

/** Its screen looks toward +Z. */
export const phoneModel = copies((): Group => {
  const k = new Kit();
  k.rbox(0.072, 0.152, 0.0085, 0.004, 0x1b1c1f);
  k.rbox(0.074, 0.154, 0.005, 0.0024, 0x8d9096);
  k.rbox(0.026, 0.03, 0.003, 0.0014, 0x26282c, 0.018, 0.054, -0.005);
  for (const y of [0.047, 0.061]) k.cyl(0.006, 0.002, 0x050506, 0.018, y, -0.0068, Math.PI / 2, 0, 0, 24);
  const shown = sharedScreen();
  const glass = new Mesh(
    new PlaneGeometry(0.066, 0.144),
    new MeshBasicMaterial(shown ? { map: shown.texture, toneMapped: false } : {}),
  );
  // Just in front of the body, whose face is at 0.0085 / 2 = 0.00425: any deeper and the body
  // would cover it.
  glass.position.z = 0.0047;
  return new Group().add(k.mesh({ roughness: 0.3, metalness: 0.5 }), glass);
});

/**
 * Repaints the whole screen, so the last notice needs no wiping. Without needsUpdate three.js
 * would go on showing the old picture.
 */
export function showOnPhone(sec: number, note: Notice | null): void {
  const shown = sharedScreen();
  if (!shown) return;
  drawPhone(shown.g, sec, note);
  shown.texture.needsUpdate = true;
}

/** sec: of the call, -1 without one. */
function drawPhone(g: Pen, sec: number, note: Notice | null): void {
  const calls = sec >= 0;
  g.fillStyle = '#0d0f12';
  g.fillRect(0, 0, 128, 256);
  g.textAlign = 'center';
  write(g, '911', 64, 62, 'bold 32px sans-serif', '#e6e6e6');
  write(g, calls ? clock(sec) : 'Emergency', 64, 84, '13px sans-serif', calls ? '#7fcf8f' : '#8b8e92');
  for (let key = 0; key < 12; key++) {
    // The bottom row has only its middle key: 10 lands at x 64, y 189 and bears the 0.
    if (key === 9 || key === 11) continue;
    const [x, y] = [28 + 36 * (key % 3), 108 + 27 * Math.floor(key / 3)];
    g.fillStyle = '#2a2d31';
    disc(g, x, y, 10.5);
    const faint = key === 10 ? '0' : [1, 5, 9].includes(key + 1) ? String(key + 1) : '';
    if (faint) write(g, faint, x, y + 4, 'bold 11px sans-serif', '#4b4f55');
  }
  g.fillStyle = calls ? '#c8141e' : '#2f9a4a';
  disc(g, 64, 230, 15);
  // Last, so that it covers what is drawn beneath it.
  if (note && note.k > 0.001) drawNote(g, note);
}

/**
 * 75 gives 01:15. Whole seconds only: a fraction would show up in the text.
 */
const clock = (sec: number): string =>
  [Math.floor(sec / 60), sec % 60].map((n) => String(n).padStart(2, '0')).join(':');

function drawNote(g: Pen, { from, text, time, k }: Notice): void {
  // Set before wrapping, since measureText goes by the current font; it must match the one the
  // lines are written in below.
  g.font = '9px sans-serif';
  const lines = wrapText(g, text, 102).slice(0, 3);
  const high = 30 + 11 * lines.length;
  // Two lines make it 52 high: at k 0 its top is at -56, out of sight, at k 1 it is 6 below the
  // edge.
  const top = -high - 4 + (high + 10) * k;
  g.fillStyle = '#26292e';
  g.beginPath();
  g.roundRect(6, top, 116, high, 6);
  g.fill();
  g.fillStyle = '#c8141e';
  g.fillRect(13, top + 8, 6, 6);
  g.textAlign = 'left';
  write(g, time, 94, top + 14, '8px sans-serif', '#9a9da2');
  write(g, from, 23, top + 14.5, 'bold 9.5px sans-serif', '#f0f0f0');
  lines.forEach((line, i) => {
    write(g, line, 13, top + 29 + 11 * i, '9px sans-serif', '#d6d8db');
  });
}

function write(g: Pen, text: string, x: number, y: number, font: string, color: string): void {
  g.font = font;
  g.fillStyle = color;
  g.fillText(text, x, y);
}

function disc(g: Pen, x: number, y: number, r: number): void {
  g.beginPath();
  g.arc(x, y, r, 0, 2 * Math.PI);
  g.fill();
}

/** A Chinese character, a word, or blanks. */
const TOKENS = /[\u3000-\u9fff\uff00-\uffef]|[^\s\u3000-\u9fff\uff00-\uffef]+|\s+/g;
const CLOSING = '，。？！、～）」』：；'; // never begin a line

/**
 * Fills each line token by token for as long as it fits. Blanks at its end don't count, a word
 * wider than maxW isn't split, and text of blanks alone gives no lines.
 */
export function wrapText(g: Pick<Pen, 'measureText'>, text: string, maxW: number): string[] {
  const lines: string[] = [];
  let line = '';
  for (const token of text.match(TOKENS) ?? []) {
    const wide = g.measureText((line + token).trimEnd()).width > maxW;
    // A closing mark stays on its line even when that gets too wide.
    if (line && wide && !CLOSING.includes(token[0])) {
      lines.push(line.trimEnd());
      line = token.trimStart();
    } else line += token;
  }
  if (line.trim()) lines.push(line);
  return lines;
}
