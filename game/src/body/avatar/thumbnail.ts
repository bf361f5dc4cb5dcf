// thumbnail.ts: a small picture of an avatar, as it stands in its file.

import {
  AmbientLight,
  Box3,
  DirectionalLight,
  PerspectiveCamera,
  Scene,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { CanvasPicture } from '../../world/canvas-picture';
import type { Avatar } from './parse';

/** Goes up when pictures are drawn otherwise: older ones are drawn anew. Those of the first version show backs. */
export const THUMB_V = 2;

const WIDTH = 192; // px
const HEIGHT = 256;
const FOV = 22; // degrees
const MARGIN = 1.08;
const TURN = 0.3; // rad, to the viewer's right
const QUALITY = 0.85;

/** A JPEG's data address. */
export function drawThumb(renderer: WebGLRenderer, { scene: figure }: Avatar): string {
  const scene = new Scene();
  const key = new DirectionalLight(0xffffff, 2.2);
  key.position.set(-1.2, 2.4, 3);
  const rim = new DirectionalLight(0xffe0d0, 0.9);
  rim.position.set(2, 1.5, -2);
  scene.add(key, rim, new AmbientLight(0xffffff, 0.9), figure);
  figure.rotateY(TURN);
  figure.updateMatrixWorld(true);

  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: WIDTH, height: HEIGHT });
  const picture = new CanvasPicture();
  try {
    picture.draw(renderer, scene, facing(new Box3().setFromObject(figure)), canvas);
  } finally {
    picture.dispose();
    figure.removeFromParent();
  }
  return canvas.toDataURL('image/jpeg', QUALITY);
}

/** All of the figure fills the picture. */
function facing(box: Box3): PerspectiveCamera {
  const middle = box.getCenter(new Vector3());
  const size = box.getSize(new Vector3());
  const camera = new PerspectiveCamera(FOV, WIDTH / HEIGHT, 0.05, 50);
  const height = Math.max(size.y, (size.x * HEIGHT) / WIDTH) * MARGIN;
  const away = height / 2 / Math.tan((FOV * Math.PI) / 360);
  camera.position.set(middle.x, middle.y + 0.04 * size.y, middle.z + away);
  camera.lookAt(middle);
  return camera;
}
