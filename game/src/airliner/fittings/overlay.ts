// overlay.ts: darkens, narrows and blurs what the player sees.

import { overlay } from '../../ui/elements';

const EDGES = 'radial-gradient(ellipse 60% 55% at center,transparent 30%,rgba(0,0,0,0.92) 100%)';
const STEP = 0.004; // of an opacity, below which nothing is written

export class Overlay {
  readonly el = layer('background:#000;z-index:13'); // the sheet over all: also over what the HUD and prompts say
  readonly vig = layer(`background:${EDGES};z-index:8`);
  private black = -1;
  private vg = -1;
  private blur = -1;

  /** Opacities of the sheet and of the dark edges, 0..1, and how many pixels the picture is blurred. */
  set(black: number, vig: number, blur: number): void {
    if (Math.abs(black - this.black) > STEP) {
      this.black = black;
      show(this.el, black);
    }
    if (Math.abs(vig - this.vg) > STEP) {
      this.vg = vig;
      show(this.vig, vig);
    }
    const px = Math.round(10 * blur) / 10;
    if (px === this.blur) return;
    this.blur = px;
    const view = this.el && document.querySelector<HTMLElement>('#view');
    if (view) view.style.filter = px ? `blur(${px}px) saturate(${(1 - 0.12 * px).toFixed(2)})` : '';
  }
}

/** Null without a page. */
function layer(look: string): HTMLElement | null {
  return typeof document === 'undefined' ? null : overlay('', `inset:0;opacity:0;${look}`);
}

function show(el: HTMLElement | null, opacity: number): void {
  if (!el) return;
  el.style.opacity = opacity.toFixed(3);
  el.style.display = opacity > 0.002 ? 'block' : 'none';
}
