// canvas-picture.ts: draws a scene into a canvas of the page, with the renderer that the game has anyway.

import { type Camera, Color, type Scene, type WebGLRenderer, type WebGLRenderTarget } from 'three';
import { context2d } from '../ui/elements';
import { screenTarget } from './screen-target';

const BACKGROUND = new Color(0x101113);

/** Whoever draws again and again keeps one: it is ready for the next canvas of the same size. */
export class CanvasPicture {
  private target: WebGLRenderTarget | null = null;
  private pixels = new Uint8Array();
  private picture: ImageData | null = null;

  /**
   * Renders into a target off screen, reads the pixels back and puts them on the canvas. The
   * canvas must be at least one pixel wide and high, since an ImageData cannot be empty.
   */
  draw(renderer: WebGLRenderer, scene: Scene, camera: Camera, canvas: HTMLCanvasElement): void {
    const { width, height } = canvas;
    const target = this.targetOf(renderer, width, height);
    // The game draws with the same renderer, so its target and clear colour are kept and put back
    // even if drawing throws.
    const before = renderer.getRenderTarget();
    const color = renderer.getClearColor(new Color());
    const alpha = renderer.getClearAlpha();
    try {
      renderer.setRenderTarget(target);
      renderer.setClearColor(BACKGROUND, 1);
      renderer.clear();
      renderer.render(scene, camera);
      renderer.readRenderTargetPixels(target, 0, 0, width, height, this.pixels);
    } finally {
      renderer.setRenderTarget(before);
      renderer.setClearColor(color, alpha);
    }

    const context = context2d(canvas);
    this.picture ??= context.createImageData(width, height);
    const row = 4 * width;
    for (let y = 0; y < height; y++) {
      // WebGL gives the bottom row first, a canvas wants the top one. With a height of 3, row 0 of
      // the picture comes from row 2 of the pixels.
      this.picture.data.set(this.pixels.subarray((height - 1 - y) * row, (height - y) * row), y * row);
    }
    context.putImageData(this.picture, 0, 0);
  }

  dispose(): void {
    this.target?.dispose();
    this.target = null;
  }

  /**
   * Target, pixels and picture must agree in size, so a new size replaces the first two and drops
   * the picture, which `draw` then makes anew.
   */
  private targetOf(renderer: WebGLRenderer, width: number, height: number): WebGLRenderTarget {
    if (this.target?.width === width && this.target.height === height) return this.target;
    this.target?.dispose();
    this.target = screenTarget(renderer, { width, height, samples: 4 });
    this.pixels = new Uint8Array(4 * width * height);
    this.picture = null;
    return this.target;
  }
}
