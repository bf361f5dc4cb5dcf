// screen-target.ts: an off-screen picture that looks and costs like the screen.

import { LinearFilter, type WebGLRenderer, WebGLRenderTarget } from 'three';

export interface ScreenTargetOptions {
  width?: number; // px
  height?: number;
  samples?: number; // for smooth edges
}

/**
 * Whatever is drawn into it is tone-mapped and encoded as on the screen, by the programs that the screen has already
 * needed. To any other target the renderer draws linear colours, for which it compiles every material anew.
 *
 * Its texture holds colours as they are seen: who samples it decodes them with `sRGBTransferEOTF`, who reads its pixels
 * has those of a picture file. It has a stencil buffer: without one, bodies would show their insides.
 */
export function screenTarget(
  renderer: WebGLRenderer,
  { width = 64, height = 64, samples = 0 }: ScreenTargetOptions = {},
): WebGLRenderTarget {
  const target = new WebGLRenderTarget(width, height, {
    internalFormat: 'RGBA8', // chosen by its colour space, it would encode a second time
    minFilter: LinearFilter,
    magFilter: LinearFilter,
    stencilBuffer: true,
    samples,
  });
  target.texture.colorSpace = renderer.outputColorSpace;
  // The mark of pictures that a headset shows: the renderer treats them as the screen.
  return Object.assign(target, { isXRRenderTarget: true });
}
