// inspector.ts: the x-ray panel over the whole window. It grows out of the small one's corner and shrinks back into it;
// the pointer turns the body, brings it closer and picks what it points at.

import { pixels } from '../../core/input';
import { clamp } from '../../core/maths';
import { t } from '../../core/text';
import { button, element } from '../elements';
import { HALF } from './figure';
import { placeMasks } from './masks';
import type { XRayPanel } from './panel';
import { pick } from './picking';
import { kindName, structName } from './side-column';

const GROWS = 250; // ms, a little longer than the style's transitions
const STILL_HELD = 350; // ms after opening in which its key need not have been let go
const FIRST_PITCH = 0.08; // rad

/** Its elements, and what listens to keys and pointer. */
export function createInspector(panel: XRayPanel): void {
  const { bigEl, bigTexts, bigView, bigSide, tipEl } = panel;
  const top = element('div', 'xrb-top');
  const close = button('', '', () => panel.closeBig());
  bigTexts['xr.big.title'] = element('b', '');
  bigTexts['xr.big.hint'] = element('span', '');
  bigTexts['xr.big.close'] = close;
  top.append(...Object.values(bigTexts));
  const main = element('div', 'xrb-main');
  main.append(bigView, bigSide);
  bigEl.append(top, main, tipEl);
  document.body.append(bigEl);
  bigEl.addEventListener('contextmenu', (e) => e.preventDefault());
  window.addEventListener('keydown', (e) => onKey(panel, e), { capture: true }); // before the game's input
  listenToPointer(panel);
}

export function openInspector(panel: XRayPanel): void {
  panel.big = true;
  panel.yaw = panel.spin;
  panel.pitch = FIRST_PITCH;
  panel.zoom = 1;
  panel.panX = panel.panY = 0;
  panel.sel = panel.hover = panel.selS = panel.hoverS = -1;
  panel.sideShows = '';
  panel.openedAt = performance.now();
  showTip(panel);
  for (const [key, el] of Object.entries(panel.bigTexts)) el.textContent = t(key);
  placeMasks(panel.masks);

  clearTimeout(panel.growing);
  panel.closing = panel.full = false;
  const { bigEl } = panel;
  bigEl.classList.add('on');
  void bigEl.offsetWidth; // laid out small first, else nothing would grow
  bigEl.classList.add('open');
  panel.growing = setTimeout(() => {
    panel.full = panel.big;
  }, GROWS);
}

export function shrinkInspector(panel: XRayPanel): void {
  panel.big = panel.full = false;
  panel.closing = true;
  panel.hoverS = -1;
  showTip(panel);
  panel.bigEl.classList.remove('open');
  clearTimeout(panel.growing);
  panel.growing = setTimeout(() => hideInspector(panel), GROWS);
}

/** At once. */
export function hideInspector(panel: XRayPanel): void {
  clearTimeout(panel.growing);
  panel.big = panel.full = panel.closing = false;
  panel.hoverS = -1;
  showTip(panel);
  panel.bigEl.classList.remove('on', 'open');
}

function onKey(panel: XRayPanel, e: KeyboardEvent): void {
  if (!panel.big || (e.code !== 'KeyX' && e.code !== 'Escape')) return;
  e.preventDefault();
  e.stopImmediatePropagation();
  const held = e.repeat || performance.now() - panel.openedAt < STILL_HELD;
  if (e.code === 'Escape' || !held) panel.closeBig();
}

// ---- the pointer

const YAW = 0.01; // rad/px
const PITCH = 0.008;
const STEEPEST = 1.35; // rad
const CLICK = 8; // px that a click may slip
const PINCHED = 10; // px, so that no pinch ends as a click
const WHEEL = 0.0015; // 1/px

interface Place {
  x: number; // px of the page
  y: number;
}

function listenToPointer(panel: XRayPanel): void {
  const { bigView } = panel;
  const down = new Map<number, Place>(); // pointers
  let moved = 0; // px since the first of them came down
  let pinch: { apart: number; zoom: number } | null = null;

  bigView.addEventListener('pointerdown', (e) => {
    bigView.setPointerCapture(e.pointerId);
    bigView.classList.add('drag');
    down.set(e.pointerId, { x: e.clientX, y: e.clientY });
    if (down.size === 1) moved = 0;
    if (down.size === 2) pinch = { apart: spread(down).apart, zoom: panel.zoom };
  });
  bigView.addEventListener('pointermove', (e) => {
    const last = down.get(e.pointerId);
    if (!last) {
      if (e.pointerType === 'mouse' && down.size === 0) hover(panel, e);
      return;
    }
    const [dx, dy] = [e.clientX - last.x, e.clientY - last.y];
    last.x = e.clientX;
    last.y = e.clientY;
    if (down.size > 1) {
      moved += PINCHED;
      const { apart, middle } = spread(down);
      if (pinch) zoomAt(panel, middle.x, middle.y, (pinch.zoom * apart) / pinch.apart);
      return;
    }
    moved += Math.abs(dx) + Math.abs(dy);
    panel.yaw += YAW * dx;
    panel.pitch = clamp(panel.pitch + PITCH * dy, -STEEPEST, STEEPEST);
  });
  for (const end of ['pointerup', 'pointercancel'] as const) {
    bigView.addEventListener(end, (e) => {
      const pressed = down.delete(e.pointerId);
      if (down.size < 2) pinch = null;
      if (down.size === 0) bigView.classList.remove('drag');
      if (end === 'pointerup' && pressed && moved < CLICK) pick(panel, e.clientX, e.clientY, true);
    });
  }
  bigView.addEventListener('pointerleave', () => {
    panel.hoverS = -1;
    showTip(panel);
  });
  bigView.addEventListener(
    'wheel',
    (e) => {
      e.preventDefault();
      zoomAt(panel, e.clientX, e.clientY, panel.zoom * Math.exp(-WHEEL * pixels(e)));
    },
    { passive: false },
  );
}

function hover(panel: XRayPanel, { clientX, clientY }: PointerEvent): void {
  pick(panel, clientX, clientY, false);
  showTip(panel, { x: clientX, y: clientY });
}

/** Of the first two pointers. */
function spread(down: ReadonlyMap<number, Place>): { apart: number; middle: Place } {
  const [a, b] = [...down.values()];
  const middle = { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 };
  return { apart: Math.hypot(a.x - b.x, a.y - b.y) || 1, middle };
}

const NEAREST = 6; // zoom
const FARTHEST = 0.35;
const LEAST = 4; // px

/** Keeps what lies at a point of the page where it is. */
function zoomAt(panel: XRayPanel, clientX: number, clientY: number, wanted: number): void {
  const zoom = clamp(wanted, FARTHEST, NEAREST);
  const { left, top, width, height } = panel.bigView.getBoundingClientRect();
  if (panel.fitted > 0 && width > LEAST) {
    const x = (2 * (clientX - left)) / width - 1;
    const y = 1 - (2 * (clientY - top)) / height;
    const nearer = HALF * panel.fitted * (1 / panel.zoom - 1 / zoom);
    const most = 1.2 * (panel.built?.halfH ?? 1);
    const back = Math.min(1, zoom); // whoever goes away again finds the body in the middle
    panel.panX = back * clamp(panel.panX + (x * nearer * width) / height, -most, most);
    panel.panY = back * clamp(panel.panY + y * nearer, -most, most);
  }
  panel.zoom = zoom;
}

const BESIDE = { x: 14, y: 12 }; // px from the pointer

/** Names the structure under the pointer, unless a track lies over it. */
function showTip({ tipEl, hoverS, hover, locked }: XRayPanel, at?: Place): void {
  const s = hover < 0 ? locked?.def.STRUCTS[hoverS] : undefined;
  tipEl.style.display = s ? 'block' : 'none';
  if (!s) return;
  tipEl.textContent = `${structName(s)} · ${kindName(s.kind)}`;
  if (at) tipEl.style.transform = `translate(${at.x + BESIDE.x}px, ${at.y + BESIDE.y}px)`;
}
