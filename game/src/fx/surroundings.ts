// surroundings.ts: what polished things reflect: the bare world as it is seen from its middle.

import { PMREMGenerator, type Texture, Vector3, type WebGLRenderer } from 'three';
import type { World } from '../world/world';

const EYE = new Vector3(0, 1.4, 0);
const BLUR = 0.02; // rad
const NEAR = 0.1; // m
const FAR = 80; // m

/** Taken once, before anything but the world stands in the scene. Null where the graphics card refuses. */
export function captureSurroundings({ scene }: World, renderer: WebGLRenderer): Texture | null {
  const generator = new PMREMGenerator(renderer);
  try {
    return generator.fromScene(scene, BLUR, NEAR, FAR, { position: EYE }).texture;
  } catch (error) {
    console.warn('env map', error);
    return null;
  } finally {
    generator.dispose();
  }
}
