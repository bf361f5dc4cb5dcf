// interact.ts: the things the player can use with F. Each frame the one that is near and looked at is
// offered at the bottom of the picture.

import { type Camera, Vector3 } from 'three';
import type { Input } from '../core/input';
import { element, overlay } from '../ui/elements';
import { injectTheme } from '../ui/theme';
import type { Point } from '../world/course';
import type { Player } from './player';
import { reachTo } from './stature';

/** What can be picked without being a place: leaving a vehicle, a button on its dashboard. */
export interface InteractEntry {
  label(): string; // in the current language
  fn(): void;
  /** Runs once F was held for HOLD_T; a shorter press then runs `fn` when F is let go. */
  hold?(camera: Camera): void;
  /** A shorter label, without keys, for the touch controls. */
  touchLabel?(): string;
}

/** Registered once and never removed. Its owner keeps the record and may move it or turn it off. */
export interface InteractPoint extends InteractEntry {
  pos: Vector3;
  range: number; // m from the eye
  enabled?(): boolean;
}

const HOLD_T = 0.35; // s
const BUTTON_RANGE = 2.4; // m
const CLOSE = 1.3; // m: so near, the player need not aim at the point
const FACING_CLOSE = 0.2; // least cosine between the view and the point
const FACING = 0.8;
const FAR_COST = 0.08; // of a point's score, 1/m

/** Where the prompt stands: low, and in the smallest windows still below the crosshair; or below the slow motion's tag. */
const LOW = { top: 'auto', bottom: 'min(118px, 50vh - 58px)' };
const HIGH = { top: '56px', bottom: 'auto' };

const way = new Vector3();
const view = new Vector3();

export class Interact {
  readonly list: InteractPoint[] = [];
  current: InteractEntry | null = null; // picked in this frame
  private readonly el = createPrompt();
  private isHigh = false;
  private shown = '';
  private _press: { point: InteractEntry; time: number; done: boolean } | null = null; // time in s that F is down

  add<P extends InteractPoint>(point: P): P {
    this.list.push(point);
    return point;
  }

  /** A button on the map, for who stands before it. */
  addButton(at: Point, label: () => string, fn: () => void): InteractPoint {
    return this.add({ pos: new Vector3(at.x, at.y, at.z), range: BUTTON_RANGE, label, fn });
  }

  /** Once a frame of dt s. `override` is the only choice when there is one. `player`: whose hands reach out. */
  update(
    dt: number,
    camera: Camera,
    input: Input,
    override: InteractEntry | null = null,
    enabled = true,
    player: Player | null = null,
  ): void {
    this.current = enabled ? (override ?? this.pick(camera, player)) : null;
    this.prompt(this.current?.label() ?? '');
    this.followPress(dt, camera, input);
    if (this.current && input.justPressed('KeyF')) this.press(this.current);
  }

  /** Hides the prompt along with the rest of the interface. */
  showPrompt(on: boolean): void {
    if (this.el) this.el.style.visibility = on ? 'visible' : 'hidden';
  }

  /** High, it leaves instruments free that are read in the lower half of the picture. */
  raisePrompt(high: boolean): void {
    if (high === this.isHigh) return;
    this.isHigh = high;
    if (this.el) Object.assign(this.el.style, high ? HIGH : LOW);
  }

  private pick(camera: Camera, player: Player | null): InteractPoint | null {
    view.set(0, 0, -1).applyQuaternion(camera.quaternion);
    let best: InteractPoint | null = null;
    let bestScore = Number.NEGATIVE_INFINITY;
    for (const point of this.list) {
      way.subVectors(point.pos, camera.position);
      const dist = player ? reachTo(player, point.pos) : way.length();
      if (dist > point.range) continue;
      const facing = facingOf(way, view, dist);
      if (facing < (dist < CLOSE ? FACING_CLOSE : FACING)) continue;
      const score = facing - FAR_COST * dist;
      if (score <= bestScore || (point.enabled && !point.enabled())) continue;
      bestScore = score;
      best = point;
    }
    return best;
  }

  private press(entry: InteractEntry): void {
    if (entry.hold) this._press = { point: entry, time: 0, done: false };
    else entry.fn();
  }

  /** A press on a point with two actions: which one it becomes shows when F is let go, or held on. */
  private followPress(dt: number, camera: Camera, input: Input): void {
    const press = this._press;
    if (!press) return;
    press.time += dt;
    if (press.point !== this.current) {
      this._press = null;
    } else if (!input.down('KeyF')) {
      this._press = null;
      if (!press.done) press.point.fn();
    } else if (!press.done && press.time > HOLD_T) {
      press.done = true;
      press.point.hold?.(camera);
    }
  }

  private prompt(text: string): void {
    if (text === this.shown) return;
    this.shown = text;
    if (!this.el) return;
    this.el.replaceChildren(element('span', 'qv-key', 'F'), element('span', 'qv-label', text));
    this.el.style.display = text ? 'block' : 'none';
  }
}

/**
 * The cosine between the view and the way to a point, as if that were `dist` m long: from a giant's eye, things that are
 * metres apart would lie in nearly one direction.
 */
function facingOf(way: Vector3, view: Vector3, dist: number): number {
  const ahead = way.dot(view);
  const aside = way.lengthSq() - ahead * ahead; // m2
  return ahead > 0 ? Math.sqrt(Math.max(0, 1 - aside / Math.max(1e-6, dist * dist))) : -1;
}

/** Null without a page. */
function createPrompt(): HTMLElement | null {
  if (typeof document === 'undefined') return null;
  injectTheme();
  return overlay(
    'qv-panel qv-grows qv-int',
    `left:50%;bottom:${LOW.bottom};transform:translateX(-50%);z-index:12;padding:6px 12px 6px 8px;white-space:nowrap`,
  );
}
