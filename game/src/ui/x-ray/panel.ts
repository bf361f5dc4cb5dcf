// panel.ts: the x-ray panel: the body that was looked at last, standing and slowly turning, with all that is hurt in
// it. Held, its key opens the same picture over the whole window, the inspector. Here are its fields and the frame;
// figure.ts draws the body, inspector.ts answers the pointer.

import {
  DirectionalLight,
  Group,
  HemisphereLight,
  type InstancedMesh,
  PerspectiveCamera,
  Scene,
  type WebGLRenderer,
} from 'three';
import type { Creature } from '../../body/creature/creature';
import { FRACTION } from '../../core/maths';
import { t } from '../../core/text';
import type { Game } from '../../game';
import { addStyles, element } from '../elements';
import { injectTheme } from '../theme';
import {
  buildFigure,
  clearFigure,
  createTracks,
  type DrawnTrack,
  drawFigure,
  type Figure,
  FOV,
  placeTracks,
} from './figure';
import { createInspector, hideInspector, openInspector, shrinkInspector } from './inspector';
import { createMasks, type MaskBar } from './masks';
import { refreshSide } from './side-column';
import { STYLES } from './styles';

const TURN = 0.7; // rad/s
const TITLE_EVERY = 0.25; // s

export class XRayPanel {
  // The small panel
  readonly el = element('div', 'hud-xrp');
  readonly viewEl = element('div', 'hud-xrp-view'); // what is drawn lies in the picture below it
  locked: Creature | null = null; // whom it shows
  spin = FRACTION; // rad
  private readonly title = element('div', 'hud-xrp-title');
  private titleIn = 0; // s
  shown = false; // the small one

  // What is drawn, see figure.ts
  readonly scene = new Scene();
  readonly camera = new PerspectiveCamera(FOV, 1);
  readonly rig = new Group(); // turns about the body's own axis
  readonly chan: InstancedMesh;
  readonly chanMask = { value: -1 }; // device px, left of which no track is drawn; -1: all are
  readonly tracks: DrawnTrack[] = []; // of this frame
  built: Figure | null = null;

  // The inspector, see inspector.ts
  readonly bigEl = element('div', 'xrb');
  readonly bigView = element('div', 'xrb-view');
  readonly bigSide = element('div', 'xrb-side');
  readonly tipEl = element('div', 'xrb-tip');
  readonly bigTexts: Record<string, HTMLElement> = {}; // by text key
  readonly masks: readonly MaskBar[];
  big = false; // open
  full = false; // has grown over the whole window: the world behind it need not be drawn
  closing = false; // shrinks back
  openedAt = FRACTION; // ms
  growing: ReturnType<typeof setTimeout> | undefined; // or shrinking
  onCloseBig: (() => void) | null = null;
  yaw = FRACTION; // rad, the body's
  pitch = FRACTION; // rad, the eye's
  zoom = 1 + FRACTION;
  panX = FRACTION; // m, along the eye's right and up
  panY = FRACTION;
  fitted = FRACTION; // m from which the whole body is seen
  sel = -1; // tracks: chosen, and under the pointer; -1: none
  hover = -1;
  selS = -1; // structures
  hoverS = -1;
  sideShows = ''; // see side-column.ts

  constructor(readonly renderer: WebGLRenderer) {
    injectTheme();
    addStyles(STYLES);
    this.el.append(this.title, this.viewEl);
    this.chan = createTracks(this.chanMask);
    this.rig.add(this.chan);
    this.scene.add(this.rig, ...nearNeutralLight());
    this.masks = createMasks(this.bigView);
    createInspector(this);
  }

  /** The inspector takes the small panel's place, also while it shrinks. */
  get inspected(): boolean {
    return this.big || this.closing;
  }

  /** Each frame, on real time, after the x-ray view. */
  update(dt: number, game: Game): void {
    const { xray, focus } = game;
    const on = xray.enabled || this.big;
    if (on && !this.big && focus) this.lock(focus);
    const c = on ? this.locked : null;
    const entry = c && xray.per.get(c);
    this.show(Boolean(entry) && !this.inspected);
    if (!c && this.big) this.closeBig();
    if (!c || !entry) return;

    if (this.built?.entry !== entry) buildFigure(this, c, entry);
    this.spin = this.inspected ? this.yaw : (this.spin + TURN * dt) % (2 * Math.PI); // goes on from where it was left
    this.rig.rotation.y = this.spin;
    placeTracks(this, c);
    if (this.big) refreshSide(this, c);
    this.titleIn -= dt;
    if (this.titleIn <= 0) this.writeTitle(c);
  }

  /** Over what is already drawn. */
  render(): void {
    if (this.inspected) drawFigure(this, this.bigView);
    else if (this.shown) drawFigure(this, this.viewEl);
  }

  /** Shows whom the small panel shows, or else who is looked at. False when there is nobody. */
  openBig({ focus, xray }: Game): boolean {
    const c = this.locked ?? focus;
    if (!c || !xray.per.has(c)) return false; // or the anatomy is still being built
    this.lock(c);
    openInspector(this);
    return true;
  }

  closeBig(): void {
    if (!this.big) return;
    shrinkInspector(this);
    this.onCloseBig?.();
  }

  /** Hides all of it at once, and forgets whom it showed. */
  close(): void {
    hideInspector(this);
    this.lock(null);
    this.show(false);
  }

  /** Somebody leaves the game. */
  forget(c: Creature): void {
    if (c === this.locked) this.lock(null);
  }

  private show(on: boolean): void {
    if (on === this.shown) return;
    this.shown = on;
    this.el.classList.toggle('on', on);
  }

  private lock(c: Creature | null): void {
    if (c === this.locked) return;
    clearFigure(this);
    this.locked = c;
    this.titleIn = 0;
  }

  private writeTitle({ def, phys }: Creature): void {
    this.titleIn = TITLE_EVERY;
    const dead = phys.dead || phys.cardiacArrest;
    const text = t(`c.${def.kind}`) + (dead ? ` - ${t('s.dead')}` : '');
    if (text !== this.title.textContent) this.title.textContent = text;
  }
}

/** Bones keep the colour of bone, and organs that of organs. */
function nearNeutralLight(): (HemisphereLight | DirectionalLight)[] {
  const key = new DirectionalLight(0xffffff, 1.3);
  key.position.set(0.6, 1.5, 2);
  const fill = new DirectionalLight(0xffffff, 0.6);
  fill.position.set(-1.2, 0.4, -1.5);
  return [new HemisphereLight(0xffffff, 0x5a5f66, 1.5), key, fill];
}
