// sheet.ts: the black over the picture: closed eyes, and the dark at the end of a fall.

import { clamp01 } from '../../core/maths';
import { overlay } from '../../ui/elements';

export class Sheet {
  readonly el = typeof document === 'undefined' ? null : overlay('', 'inset:0;background:#000;z-index:9');

  /** 0 clear .. 1 black */
  set(opacity: number): void {
    if (!this.el) return;
    const k = clamp01(opacity);
    this.el.style.opacity = k.toFixed(3);
    this.el.style.display = k > 0 ? 'block' : 'none';
  }
}
