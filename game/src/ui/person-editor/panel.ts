// panel.ts: the editor of the person that the player designs: tabs, the figure, its controls, and what it is in numbers.
// Every change counts at once.

import type { WebGLRenderer } from 'three';
import { yoxiPhotoMat } from '../../body/design/photo';
import { getYoxi } from '../../body/design/record';
import { t } from '../../core/text';
import { onDrag } from '../drag';
import { addStyles, button, element } from '../elements';
import { controlsOf, heightText, weightText } from './controls';
import { drawing, TAB_ICONS } from './drawings';
import { renderYoxiPreview } from './preview';
import { STYLES } from './styles';

/** The tabs, and how close the figure is seen in each. */
const ZOOM: Readonly<Record<string, number>> = {
  face: 0.8,
  hair: 0.62,
  brow: 0.92,
  eye: 0.92,
  nose: 0.92,
  mouth: 0.92,
  ear: 0.85,
  body: 0,
  clothes: 0,
};

const TURN = 0.012; // rad a pixel

export class YoxiPanel {
  renderer: WebGLRenderer | null = null;
  tab = 'face';
  yaw = 0.3; // rad
  private el: HTMLElement | null = null;
  private compact = false;
  private readonly canvas = document.createElement('canvas');
  private controls = element('div', 'controls');
  private summary = element('div', 'summary');
  private waits = false; // for the next frame, to draw the figure

  constructor() {
    addStyles(STYLES);
    this.turnByHand();
  }

  /** Builds the whole editor; tab and turn are those of the last time. */
  mount(el: HTMLElement, compact: boolean): void {
    this.el = el;
    this.compact = compact;
    const width = compact ? 170 : 250; // px
    const height = Math.round(1.35 * width);
    Object.assign(this.canvas, { width: 2 * width, height: 2 * height });
    this.canvas.style.cssText = `width:${width}px;height:${height}px`;
    const figure = element('div', 'figure');
    figure.append(this.canvas, element('span', 'qv-dim', t('yoxi.drag')));
    this.controls = element('div', 'controls');
    this.controls.style.minHeight = `${0.6 * height}px`;
    this.summary = element('div', 'summary');
    const columns = element('div', 'studio');
    columns.append(figure, this.controls);
    el.replaceChildren(this.tabs(), columns, this.summary, element('div', 'qv-dim note', t('yoxi.hint')));
    this.awaitPhoto();
    this.refresh();
  }

  private tabs(): HTMLElement {
    const row = element('div', 'tabs');
    for (const tab of Object.keys(ZOOM)) {
      const label = t(`yoxi.t.${tab}`);
      const el = button(tab === this.tab ? 'lit' : '', '', () => {
        this.tab = tab;
        if (this.el) this.mount(this.el, this.compact);
      });
      el.title = label;
      el.dataset.tab = tab;
      el.append(drawing(TAB_ICONS[tab], this.compact ? 22 : 26), label);
      row.append(el);
    }
    return row;
  }

  /** Only the controls and the numbers. */
  private refresh(): void {
    const k = getYoxi();
    if (!k) return;
    const moved = () => {
      this.sumUp();
      this.redraw();
    };
    const chosen = () => this.refresh();
    this.controls.replaceChildren(...controlsOf(this.tab, { k, compact: this.compact, moved, chosen }));
    moved();
  }

  private sumUp(): void {
    const k = getYoxi();
    if (!k) return;
    this.summary.replaceChildren(
      ...[`${t('yoxi.height').toUpperCase()} `, element('b', '', heightText(k))],
      ...[`   ${t('yoxi.weight').toUpperCase()} `, element('b', '', weightText(k))],
    );
  }

  // ---- the figure

  private redraw(): void {
    if (this.waits) return;
    this.waits = true;
    requestAnimationFrame(() => {
      this.waits = false;
      if (this.canvas.isConnected) {
        renderYoxiPreview(this.renderer, getYoxi(), this.canvas, this.yaw, ZOOM[this.tab]);
      }
    });
  }

  /** A photo out of the storage can't be drawn at once. */
  private awaitPhoto(): void {
    const map = yoxiPhotoMat()?.map;
    const image: unknown = map?.image;
    if (map?.version !== 0 || !(image instanceof HTMLImageElement)) return;
    image.addEventListener('load', () => this.redraw(), { once: true });
  }

  private turnByHand(): void {
    onDrag(this.canvas, (from) => {
      const { yaw } = this;
      const turn = (x: number) => {
        this.yaw = yaw + TURN * (x - from);
        this.redraw();
      };
      return { to: turn, undo: () => turn(from) };
    });
  }
}
