// page-layer.ts: what of the title screen is page, not picture: the title, the version, and the words of the choices.

import { onLangChange, t } from '../../core/text';
import { addStyles, element } from '../elements';
import { C, injectTheme } from '../theme';
import { chatLink } from './chat-link';
import { eased, type MenuGun } from './guns';
import { GUN_W, ITEMS, ROW_STEP, ROWS } from './places';

const SETTLED = 0.7; // of a gun's way out: from there on its row takes clicks

/**
 * Rows are measured against the window, because `.qv-mm` fills it. With ROW_STEP 0.175 a row is
 * 16.1% of the height, which leaves a small gap to the next. The word's `left` is a share of the
 * row: 17 / 0.47 is about 36% of the row, and so 17% of the window.
 */
const STYLES = `
.qv-mm { position: fixed; inset: 0; z-index: 40; display: none; user-select: none; touch-action: none; }
.qv-mm > img { position: absolute; left: 3.2%; top: 3.5%; width: min(46vw, 82vh); pointer-events: none; }
.qv-mm .ver { position: absolute; left: max(16px, env(safe-area-inset-left)); bottom: max(12px, env(safe-area-inset-bottom));
  font: 12px/1 ${C.font}; letter-spacing: 0.06em; color: ${C.white}; opacity: 0.72; cursor: pointer; }
.qv-touch .qv-mm .ver { margin: -8px -12px -12px; padding: 8px 12px 12px; } /* for fingers */
.qv-mm .chat { position: absolute; right: max(16px, env(safe-area-inset-right));
  bottom: max(12px, env(safe-area-inset-bottom)); width: clamp(40px, 7vh, 64px); color: ${C.white}; opacity: 0.85; }
.qv-mm .chat:hover { opacity: 1; }
.qv-mm .row { position: absolute; left: 0; width: ${100 * GUN_W}%; height: ${92 * ROW_STEP}%; cursor: pointer; }
.qv-mm .row span { position: absolute; left: ${17 / GUN_W}%; top: 50%; transform: translate(-50%, -50%);
  font: 900 min(9.4vh, 5.6vw)/1 'Arial Black', 'Helvetica Neue', Arial, 'Noto Sans TC', 'PingFang TC', sans-serif;
  color: #cfcfcf; text-shadow: 0 2px 10px rgba(0,0,0,0.75), 0 0 2px rgba(0,0,0,0.9); white-space: nowrap;
  transition: color 0.12s; }
.qv-mm .row.hover span { color: #fff; }
.qv-mm-fade { position: fixed; inset: 0; z-index: 70; display: none; background: #000; opacity: 0;
  pointer-events: none; }
`;

/** Whom the page tells what the player does. */
export interface RowListener {
  /**
   * Counted from the top; -1 when a mouse leaves a row.
   */
  hover(row: number): void;
  select(row: number): void;
  /** Where the pointer is over a row, -0.5 to 0.5. */
  point(row: number, x: number, y: number): void;
  version(): void;
}

/**
 * What the player does goes out through `tell`, and what is seen comes back in through `hover` and
 * `follow`: a row does not light up by itself, but when its owner calls `hover`. The styles keep
 * the layer hidden until `show(true)`.
 */
export class PageLayer {
  readonly el = element('div', 'qv-mm');
  private readonly rows: HTMLElement[];
  /**
   * Filled before the constructor's body runs, since `row` puts these words into the rows. The
   * text comes later, from `write`.
   */
  private readonly labels = ITEMS.map(() => element('span', ''));
  private readonly fade = element('div', 'qv-mm-fade');
  private readonly title = document.createElement('img');

  constructor(version: string, tell: RowListener) {
    injectTheme();
    addStyles(STYLES);
    const { title } = this;
    title.alt = 'Quilvane';
    const notes = element('div', 'ver', `v${version}`);
    onPress(notes, () => tell.version());
    this.rows = ITEMS.map((_, i) => this.row(i, tell));
    this.el.append(title, ...this.rows, notes, ...chatLink());
    // The black stands beside the menu, not in it, so it can still cover the window after
    // `show(false)` has hidden the menu.
    document.body.append(this.el, this.fade);
    this.write();
    onLangChange(() => this.write());
  }

  show(on: boolean): void {
    if (on) this.title.src ||= 'assets/ui/logo.png'; // who plays at once never sees it
    this.el.style.display = on ? 'block' : 'none';
  }

  hover(row: number): void {
    this.rows.forEach((el, i) => {
      el.classList.toggle('hover', i === row);
    });
  }

  /** Each word moves with its gun. */
  follow(guns: readonly MenuGun[]): void {
    // `guns` must be in the order of ITEMS and no longer, because the index picks word and row.
    guns.forEach((gun, i) => {
      const e = eased(gun);
      // A gun that is fully in, level and at rest gives 0. At e = 0 the word is 60% of the
      // window's width further left, out of sight; a kick of 1 pushes it back by 0.4%. The margin
      // carries this because `transform` already centres the word.
      const aside = 0.6 * gun.tilt - 0.4 * gun.kick - 60 * (1 - e); // % of the window's width
      const label = this.labels[i];
      label.style.marginLeft = `${aside.toFixed(2)}vw`;
      label.style.opacity = e.toFixed(2);
      // An empty value hands the choice back to the stylesheet, which lets the row take the
      // pointer.
      this.rows[i].style.pointerEvents = e > SETTLED ? '' : 'none';
    });
  }

  /** To so much black within so many seconds. */
  fadeTo(opacity: number, seconds: number): void {
    const { style } = this.fade;
    style.display = 'block';
    style.transition = `opacity ${seconds}s linear`;
    // The new opacity waits for the next frame, so that the layer is already displayed with its
    // transition when the value changes.
    requestAnimationFrame(() => {
      style.opacity = String(opacity);
    });
    if (opacity > 0) return;
    setTimeout(
      () => {
        // 50 ms after the fade should be over. If a later call has turned the opacity to black
        // meanwhile, the layer has to stay.
        if (style.opacity === '0') style.display = 'none';
      },
      1000 * seconds + 50,
    );
  }

  private row(i: number, tell: RowListener): HTMLElement {
    const el = element('div', 'row');
    // 0.46 is half of the 0.92 steps a row is high, so the row's middle falls on ROWS[i]: the
    // first begins at 44.95% and is centred on 53%.
    el.style.top = `${100 * (ROWS[i] - 0.46 * ROW_STEP)}%`;
    el.append(this.labels[i]);
    // A finger also raises enter and leave events, but it cannot hover, so those are passed over.
    el.addEventListener('pointerenter', ({ pointerType }) => {
      if (pointerType === 'mouse') tell.hover(i);
    });
    el.addEventListener('pointerleave', ({ pointerType }) => {
      if (pointerType === 'mouse') tell.hover(-1);
    });
    el.addEventListener('pointermove', ({ clientX, clientY }) => {
      const { left, top, width, height } = el.getBoundingClientRect();
      // From the middle of the row: a quarter of the way across gives x = -0.25.
      tell.point(i, (clientX - left) / width - 0.5, (clientY - top) / height - 0.5);
    });
    onPress(el, () => tell.select(i));
    return el;
  }

  private write(): void {
    ITEMS.forEach((item, i) => {
      this.labels[i].textContent = t(`mm.${item}`);
    });
  }
}

/**
 * Acts as the button goes down, and inside the event itself. Button 0 is the main mouse button and
 * also the touch of a finger or pen. Listeners further up the page don't get a press that was
 * taken here.
 */
function onPress(el: HTMLElement, press: () => void): void {
  el.addEventListener('pointerdown', (event) => {
    if (event.button !== 0) return;
    event.stopPropagation();
    press();
  });
}
