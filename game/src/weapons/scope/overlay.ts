// overlay.ts: the canvas over the whole picture on which the scope and the marks of the bullet camera are drawn.

const LAYER = 6; // over the game, under the HUD
const MOST_PIXELS = 2; // for each pixel of the layout

export class ScopeOverlay {
  width = 0; // px of the layout, in which everything is drawn
  height = 0;
  private canvas: HTMLCanvasElement | null = null;
  private pen: CanvasRenderingContext2D | null = null;
  private ratio = 0;
  private shown = false;

  /** Shows it, empty and as large as the window. Null without a page. */
  open(): CanvasRenderingContext2D | null {
    if (typeof document === 'undefined') return null;
    this.canvas ??= this.create();
    if (!this.shown) this.canvas.style.display = 'block';
    this.shown = true;
    this.fit(this.canvas);
    this.pen?.clearRect(0, 0, this.width, this.height);
    return this.pen;
  }

  close(): void {
    if (this.shown && this.canvas) this.canvas.style.display = 'none';
    this.shown = false;
  }

  private create(): HTMLCanvasElement {
    const canvas = document.createElement('canvas');
    canvas.style.cssText = `position:fixed;inset:0;width:100%;height:100%;z-index:${LAYER};pointer-events:none`;
    document.body.append(canvas);
    this.pen = canvas.getContext('2d');
    return canvas;
  }

  private fit(canvas: HTMLCanvasElement): void {
    const ratio = Math.min(MOST_PIXELS, devicePixelRatio);
    if (this.width === innerWidth && this.height === innerHeight && this.ratio === ratio) return;
    this.width = innerWidth;
    this.height = innerHeight;
    this.ratio = ratio;
    canvas.width = Math.round(innerWidth * ratio);
    canvas.height = Math.round(innerHeight * ratio);
    this.pen?.scale(ratio, ratio); // a new size has reset it
  }
}
