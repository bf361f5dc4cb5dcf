// tablet.ts: the remote control in the player's right hand, with what its screen says while the drone is there.

import { BoxGeometry, Group, Mesh, MeshBasicMaterial, MeshStandardMaterial, PlaneGeometry } from 'three';
import { blankCanvas, type Pen, textureOf } from '../../../core/drawn-texture';
import { C } from '../../../ui/theme';
import type { DroneKind } from '../kinds';

export type TabletState = 'ready' | 'launch';

/**
 * A new kind needs its line here, or the record doesn't compile.
 */
const LOADS: Readonly<Record<DroneKind, string>> = {
  kamikaze: 'WARHEAD  PG-7  1.0kg',
  bomber: 'DROP  VOG-17  x1',
  rifle: 'AK  7.62x39  30RD',
  fpv: 'FREESTYLE  NO PAYLOAD',
};

/**
 * 512 / 352 is about 1.45, close to the screen's 0.232 / 0.158, so letters are hardly stretched.
 */
const WIDTH = 512; // px
const HEIGHT = 352;
const TEXT = '#e8e8e8';

export class Tablet extends Group {
  private readonly pen = blankCanvas(WIDTH, HEIGHT);
  /**
   * Must come after `pen`, since fields are set in order; without a pen there is no picture
   * either.
   */
  private readonly picture = this.pen && textureOf(this.pen);

  constructor() {
    super();
    const body = new Mesh(
      new BoxGeometry(0.25, 0.175, 0.008),
      new MeshStandardMaterial({ color: 0x2b2d30, roughness: 0.4, metalness: 0.4 }),
    );
    const screen = new Mesh(
      new PlaneGeometry(0.232, 0.158),
      new MeshBasicMaterial({ map: this.picture, toneMapped: false }),
    );
    // The body's front is at 0.004, so the screen lies 0.2 mm before it and the two don't flicker.
    screen.position.z = 0.0042;
    this.add(body, screen);
  }

  /**
   * The constructor draws nothing: `HandPose` calls this when a drone is fitted, then every 0.15 s
   * while the tablet shows.
   */
  draw(state: TabletState, kind: DroneKind): void {
    const { pen, picture } = this;
    if (!pen || !picture) return;
    drawScreen(pen, state, kind);
    // Without this the graphics card would keep the previous picture.
    picture.needsUpdate = true;
  }
}

/** What its camera sees where it lies, and whether it can fly. */
function drawScreen(pen: Pen, state: TabletState, kind: DroneKind): void {
  pen.fillStyle = '#0b0b0b';
  // Covers the last picture whole, or texts and specks would pile up.
  pen.fillRect(0, 0, WIDTH, HEIGHT);
  // New places at each call, so the noise flickers at the pace of the redraws.
  for (let i = 0; i < 500; i++) {
    const grey = Math.floor(60 * Math.random());
    pen.fillStyle = `rgb(${grey},${grey},${grey})`;
    pen.fillRect(Math.random() * WIDTH, Math.random() * HEIGHT, 3, 2);
  }
  pen.font = `bold 22px ${C.font}`;
  pen.fillStyle = TEXT;
  pen.fillText('FPV LINK', 18, 34);
  const ready = kind === 'kamikaze' ? 'ARMED  READY' : 'READY';
  // Only for this one word: the fill is set again before the lines below.
  if (state === 'launch') pen.fillStyle = C.red;
  pen.fillText(state === 'ready' ? ready : 'LAUNCH', 18, 66);
  pen.font = `18px ${C.font}`;
  pen.fillStyle = '#9a9a9a';
  pen.fillText('BAT 16.8V  100%', 18, HEIGHT - 44);
  pen.fillText(LOADS[kind], 18, HEIGHT - 18);
  pen.strokeStyle = TEXT;
  pen.lineWidth = 2;
  pen.beginPath();
  // A cross about (256, 176), 44 px wide and 32 high; the second `moveTo` keeps its bars from
  // being joined.
  pen.moveTo(WIDTH / 2 - 22, HEIGHT / 2);
  pen.lineTo(WIDTH / 2 + 22, HEIGHT / 2);
  pen.moveTo(WIDTH / 2, HEIGHT / 2 - 16);
  pen.lineTo(WIDTH / 2, HEIGHT / 2 + 16);
  pen.stroke();
}
