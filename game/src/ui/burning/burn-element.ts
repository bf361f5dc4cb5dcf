// burn-element.ts: a panel that was shot burns away, from nine holes outward.

import { noise2 } from '../../core/noise';
import { context2d } from '../elements';
import { FireFront, type FrontLook } from './fire-front';
import { type FlakeRain, Flakes, sparkColour } from './flakes';

const DURATION = 1.25; // s, for a progress of PACE
const PACE = 1.15;
const START = -0.05; // progress: the holes open at once, the fire follows
const GIVE_UP = 3 * DURATION; // s
const LONGEST_FRAME = 0.05; // s
const COLUMNS = 110;

const HOLES = 9;
const HOLE_RADIUS = 0.022; // like all lengths here a part of the panel's width
const HOLE_SPREAD = 0.22; // side of the square that the pellets strike
const OPEN = -0.2; // burnt through before the first frame

const LOOK: FrontLook = {
  browning: 0.06,
  burning: 0.03,
  charring: 0.025,
  brown: [90, 50, 15],
  brownAlpha: 190,
  flame: [255, 175, 60],
  char: [20, 15, 12],
};

const RAIN: FlakeRain = {
  tries: 4,
  chance: 1,
  sparks: 0.75,
  flutter: 0,
  spark: {
    speedX: [-25, 50],
    speedY: [-70, -80],
    fall: 0,
    life: [0.4, 0.5],
    size: [2, 0],
    colour: sparkColour,
  },
  ash: {
    speedX: [-25, 50],
    speedY: [20, 0],
    fall: 0,
    life: [1, 0],
    size: [3, 0],
    colour: (strength) => `rgba(60,50,45,${0.7 * strength})`,
  },
};

/** A point on an element, from 0, 0 at its upper left corner to 1, 1. */
export interface Hit {
  x: number;
  y: number;
}

/**
 * The element keeps its place and content; when all is burnt it looks as before and `onDone` is called, which
 * should hide it. Until then it must take no clicks.
 */
export function burnElement(element: HTMLElement, hit: Hit, onDone?: () => void): void {
  const { left, top, width, height } = element.getBoundingClientRect();
  const front = spreadFrom(hit, height / Math.max(1, width));
  const scale = Math.min(2, window.devicePixelRatio || 1);
  const canvas = canvasOver(left, top, width, height, scale);
  const context = context2d(canvas);
  const flakes = new Flakes(RAIN, scale);
  const began = performance.now();
  let last = began;

  const frame = (now: number) => {
    const elapsed = Math.max(0, now - began) / 1000;
    const dt = Math.min(LONGEST_FRAME, Math.max(0, now - last) / 1000);
    last = now;
    front.burn(START + (elapsed / DURATION) * PACE);
    cutAway(element, front);
    drawFire(context, front);
    flakes.rise(front, 0, 0, canvas.width, canvas.height);
    flakes.draw(context, dt);
    if ((front.alive > 0 || !flakes.none) && elapsed <= GIVE_UP) {
      requestAnimationFrame(frame);
      return;
    }
    canvas.remove();
    setMask(element, '');
    onDone?.();
  };
  requestAnimationFrame(frame);
}

/** `aspect` is height by width. */
function spreadFrom(hit: Hit, aspect: number): FireFront {
  const rows = Math.max(8, Math.round(COLUMNS * aspect));
  const seed = Math.random() * 50;
  const holes = Array.from({ length: HOLES }, () => ({
    x: hit.x + (Math.random() - 0.5) * HOLE_SPREAD,
    y: hit.y + ((Math.random() - 0.5) * HOLE_SPREAD) / Math.max(aspect, 1e-3),
  }));
  return new FireFront(COLUMNS, rows, LOOK, (column, row) => {
    const u = (column + 0.5) / COLUMNS;
    const v = (row + 0.5) / rows;
    const from = (point: Hit) => Math.hypot(u - point.x, (v - point.y) * aspect);
    if (holes.some((hole) => from(hole) < HOLE_RADIUS)) return OPEN;
    const ragged =
      0.22 * noise2(0.08 * column + seed, 0.08 * row) + 0.08 * noise2(0.22 * column, 0.22 * row + seed);
    return 0.62 * from(hit) + ragged;
  });
}

function canvasOver(left: number, top: number, width: number, height: number, scale: number) {
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width * scale));
  canvas.height = Math.max(1, Math.round(height * scale));
  canvas.style.cssText = `position:fixed;left:${left}px;top:${top}px;width:${width}px;height:${height}px;z-index:43;pointer-events:none`;
  document.body.append(canvas);
  return canvas;
}

function cutAway(element: HTMLElement, front: FireFront): void {
  setMask(element, `url(${front.remains.canvas.toDataURL()})`);
}

function setMask({ style }: HTMLElement, picture: string): void {
  for (const prefix of ['', '-webkit-']) {
    style.setProperty(`${prefix}mask-image`, picture);
    style.setProperty(`${prefix}mask-size`, picture && '100% 100%');
    style.setProperty(`${prefix}mask-repeat`, picture && 'no-repeat');
  }
}

// The colours end where the panel ends, or the holes would be filled with char.
function drawFire(context: CanvasRenderingContext2D, front: FireFront): void {
  const { width, height } = context.canvas;
  context.clearRect(0, 0, width, height);
  context.drawImage(front.colours.canvas, 0, 0, width, height);
  context.globalCompositeOperation = 'destination-in';
  context.drawImage(front.remains.canvas, 0, 0, width, height);
  context.globalCompositeOperation = 'source-over';
}
