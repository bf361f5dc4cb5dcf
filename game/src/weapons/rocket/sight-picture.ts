// sight-picture.ts: what the eye sees at the launcher's sight: a telescope with range marks, or an open window that
// frames the target. All marks are true angles, whatever the window's size.

import { MathUtils, type PerspectiveCamera, Vector3 } from 'three';
import { G } from '../../core/gravity';
import { across } from '../../core/mirrored';
import { C } from '../../ui/theme';
import type { ScopeOverlay } from '../scope/overlay';
import { SPEC } from './kinds';
import type { Launcher } from './launcher';
import { sightWindow, targetPos } from './lock';
import { V_HEAT } from './missile';

type Pen = CanvasRenderingContext2D;

const DARK = '#050505';
const LINE = '#0a0a0a';
const CAR = 4.4; // m long

export function drawSight(
  pen: Pen,
  { width: W, height: H }: ScopeOverlay,
  launcher: Launcher,
  camera: PerspectiveCamera,
): void {
  const { zoom } = launcher.game.player; // it magnifies the drawn world alone
  // A point at slope s from the line of sight lies s * k px from the middle. With a 60 degree
  // field, 720 px of height and a zoom of 1, k is 360 / 0.577, about 624; a zoom of 2 doubles it.
  const k = (zoom * H) / 2 / Math.tan(MathUtils.degToRad(camera.fov) / 2); // px for a slope of 1
  if (launcher.type === 'stinger') drawWindow(pen, W, H, k, launcher, camera);
  else drawScope(pen, W, H, k);
}

/** Slope by which the rocket has fallen at d m. */
const drop = (d: number) => (0.5 * G * (d / V_HEAT) ** 2) / d;

function drawScope(pen: Pen, W: number, H: number, k: number): void {
  const [x, y, R] = [W / 2, H / 2, 0.46 * Math.min(W, H)];
  pen.fillStyle = DARK;
  pen.beginPath();
  pen.rect(0, 0, W, H);
  pen.arc(x, y, R, 0, 2 * Math.PI);
  // The circle lies inside the rectangle, so by the even-odd rule it stays open and only the
  // surroundings turn dark.
  pen.fill('evenodd');
  const edge = pen.createRadialGradient(x, y, 0.8 * R, x, y, R);
  edge.addColorStop(0, 'rgba(0,0,0,0)');
  edge.addColorStop(1, 'rgba(0,0,0,0.85)');
  pen.fillStyle = edge;
  pen.beginPath();
  pen.arc(x, y, R, 0, 2 * Math.PI);
  pen.fill();
  pen.strokeStyle = 'rgba(150,185,230,0.55)';
  pen.lineWidth = 2.5;
  pen.beginPath();
  pen.arc(x, y, R - 1.5, 0, 2 * Math.PI);
  pen.stroke();

  // The clip keeps hairs, curves and numbers inside the round picture. It must be undone by
  // `restore`, or later drawing on this canvas would be cut as well.
  pen.save();
  pen.beginPath();
  pen.arc(x, y, R, 0, 2 * Math.PI);
  pen.clip();
  pen.strokeStyle = pen.fillStyle = LINE;
  drawHairs(pen, x, y, R, k);
  drawRanges(pen, x, y, R, k);
  drawStadia(pen, x, y, k);
  pen.font = `600 11px ${C.font}`;
  // `drawRanges` has left the alignment at 'right'.
  pen.textAlign = 'center';
  pen.fillText(`${SPEC.normal.zoom}x`, x + 0.32 * R, y - 0.55 * R);
  pen.restore();
}

function drawHairs(pen: Pen, x: number, y: number, R: number, k: number): void {
  pen.lineWidth = 1.2;
  pen.beginPath();
  line(pen, x - R, y, x + R, y);
  line(pen, x, y - R, x, y + R);
  for (let i = 1; i <= 6; i++) {
    const high = i % 2 === 0 ? 7 : 4;
    for (const side of [-1, 1]) {
      // Ticks are 0.005 apart in slope, which is 0.5 m at a distance of 100 m; the even ones are
      // longer.
      const at = x + side * i * 0.005 * k;
      line(pen, at, y - high, at, y + high);
    }
  }
  pen.stroke();
}

/** Each 50 m; the hundreds have their number. */
function drawRanges(pen: Pen, x: number, y: number, R: number, k: number): void {
  pen.font = `600 13px ${C.font}`;
  pen.textAlign = 'right';
  pen.textBaseline = 'middle';
  pen.beginPath();
  for (let d = 50; d <= 700; d += 50) {
    const at = y + drop(d) * k;
    // The drop grows with the distance, so once one mark is below the rim the rest are too.
    if (at > y + R) break;
    const half = d % 100 === 0 ? 9 : 5;
    line(pen, x - half, at, x + half, at);
    if (d % 100 === 0) pen.fillText(String(d / 100), x - 13, at);
  }
  pen.stroke();
}

/** A target 2 m wide just fills the gap between the curves at the height of its range. */
function drawStadia(pen: Pen, x: number, y: number, k: number): void {
  pen.lineWidth = 1.4;
  for (const side of [-1, 1]) {
    pen.beginPath();
    // Half of 2 m at d m is a slope of 1/d: at 100 m each curve is 0.01 * k px from the middle.
    // The first `lineTo` of an empty path only sets its start.
    for (let d = 40; d <= 600; d += 10) pen.lineTo(x + side * k * Math.atan(1 / d), y + drop(d) * k);
    pen.stroke();
  }
}

function line(pen: Pen, x0: number, y0: number, x1: number, y1: number): void {
  pen.moveTo(x0, y0);
  pen.lineTo(x1, y1);
}

// ---- the window

const COLOURS = [C.lockGreen, C.orange, C.red]; // by stage
const FLASH = 85; // ms on, and as long off

const at = new Vector3();
const seen = new Vector3();

function drawWindow(
  pen: Pen,
  W: number,
  H: number,
  k: number,
  { game, lock, stage }: Launcher,
  camera: PerspectiveCamera,
): void {
  // The same frame as the one in which `search` accepts targets, so what is lockable is what the
  // window shows.
  const { x0, y0, w, h } = sightWindow(W, H);
  pen.fillStyle = DARK;
  pen.beginPath();
  pen.rect(0, 0, W, H);
  pen.rect(x0, y0, w, h);
  pen.fill('evenodd');
  pen.strokeStyle = 'rgba(242,242,242,0.35)';
  pen.lineWidth = 1;
  pen.strokeRect(x0 + 0.5, y0 + 0.5, w - 1, h - 1);

  const { tgt } = lock;
  if (!tgt || !targetPos(game, tgt, at)) return;
  seen.copy(at).project(camera);
  // A depth above 1 is outside the camera's range, and a point behind the eye gives one too. In
  // the last stage the frame blinks: at 100 ms it is hidden, at 200 ms shown.
  if (seen.z > 1 || (stage === 2 && Math.floor(performance.now() / FLASH) % 2 === 1)) return;
  // Half the target's size in m; `||` also replaces a length of 0 by the usual one.
  const r = tgt.car ? (tgt.car.spec.len || CAR) / 2 : 0.9;
  const far = Math.max(1, at.distanceTo(camera.position));
  // With k at 2000, a car 4.4 m long gives s = 44 px at 100 m. At 300 m it would be under 15 px,
  // so 18 px applies. The upper bound stops a near target's frame from outgrowing the window.
  const s = Math.max(18, Math.min(0.4 * h, (r / far) * k));
  pen.save();
  pen.beginPath();
  pen.rect(x0, y0, w, h);
  pen.clip();
  pen.strokeStyle = COLOURS[stage];
  pen.lineWidth = stage === 2 ? 3 : 2;
  const { zoom } = game.player;
  // Projected coordinates run from -1 to 1 and don't contain the zoom, so it is multiplied in
  // here, as `search` does. The page's y grows downwards, hence the minus. With `across()` at 1, a
  // zoom of 2 and seen.x = 0.1, the middle lands at 0.6 * W.
  pen.strokeRect(
    ((1 + across() * zoom * seen.x) / 2) * W - s,
    ((1 - zoom * seen.y) / 2) * H - s,
    2 * s,
    2 * s,
  );
  pen.restore();
}
