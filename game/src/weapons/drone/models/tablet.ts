// tablet.ts: the remote control in the player's right hand, with what its screen says while the drone is there.

import {
  BoxGeometry,
  CanvasTexture,
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
  SRGBColorSpace,
} from 'three';
import { context2d } from '../../../ui/elements';
import { C } from '../../../ui/theme';
import type { DroneKind } from '../kinds';

export type TabletState = 'ready' | 'launch';

export const TAB_LOAD: Readonly<Record<DroneKind, string>> = {
  kamikaze: 'WARHEAD  PG-7  1.0kg',
  bomber: 'DROP  VOG-17  x1',
  rifle: 'AK  7.62x39  30RD',
  fpv: 'FREESTYLE  NO PAYLOAD',
};

const WIDTH = 512; // px
const HEIGHT = 352;
const TEXT = '#e8e8e8';

export class Tablet extends Group {
  private readonly canvas = document.createElement('canvas');
  private readonly texture: CanvasTexture;

  constructor() {
    super();
    this.canvas.width = WIDTH;
    this.canvas.height = HEIGHT;
    this.texture = new CanvasTexture(this.canvas);
    this.texture.colorSpace = SRGBColorSpace;
    const body = new Mesh(
      new BoxGeometry(0.25, 0.175, 0.008),
      new MeshStandardMaterial({ color: 0x2b2d30, roughness: 0.4, metalness: 0.4 }),
    );
    const screen = new Mesh(
      new PlaneGeometry(0.232, 0.158),
      new MeshBasicMaterial({ map: this.texture, toneMapped: false }),
    );
    screen.position.z = 0.0042;
    this.add(body, screen);
  }

  draw(state: TabletState, kind: DroneKind): void {
    drawTablet(this.canvas, state, kind);
    this.texture.needsUpdate = true;
  }
}

/** What its camera sees where it lies, and whether it can fly. */
export function drawTablet(canvas: HTMLCanvasElement, state: TabletState, kind: DroneKind): void {
  const pen = context2d(canvas);
  const { width: W, height: H } = canvas;
  pen.fillStyle = '#0b0b0b';
  pen.fillRect(0, 0, W, H);
  for (let i = 0; i < 500; i++) {
    const grey = Math.floor(60 * Math.random());
    pen.fillStyle = `rgb(${grey},${grey},${grey})`;
    pen.fillRect(Math.random() * W, Math.random() * H, 3, 2);
  }
  pen.font = `bold 22px ${C.font}`;
  pen.fillStyle = TEXT;
  pen.fillText('FPV LINK', 18, 34);
  const ready = kind === 'kamikaze' ? 'ARMED  READY' : 'READY';
  if (state === 'launch') pen.fillStyle = C.red;
  pen.fillText(state === 'ready' ? ready : 'LAUNCH', 18, 66);
  pen.font = `18px ${C.font}`;
  pen.fillStyle = '#9a9a9a';
  pen.fillText('BAT 16.8V  100%', 18, H - 44);
  pen.fillText(TAB_LOAD[kind], 18, H - 18);
  pen.strokeStyle = TEXT;
  pen.lineWidth = 2;
  pen.beginPath();
  pen.moveTo(W / 2 - 22, H / 2);
  pen.lineTo(W / 2 + 22, H / 2);
  pen.moveTo(W / 2, H / 2 - 16);
  pen.lineTo(W / 2, H / 2 + 16);
  pen.stroke();
}
