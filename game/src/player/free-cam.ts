// free-cam.ts: the view leaves the player's body and flies through the map while the world goes on. A small
// sphere that walls, doors, vehicles and other moving colliders hold back.

import { type PerspectiveCamera, Vector3 } from 'three';
import { MAC } from '../core/device';
import type { Input } from '../core/input';
import { approach, clamp } from '../core/maths';
import { S } from '../core/settings';
import { t } from '../core/text';
import { OWN_PICTURE, viewOf } from '../core/whose-view';
import type { Game } from '../game';
import { GAP, overlay } from '../ui/elements';
import { injectTheme } from '../ui/theme';
import { ahead, aside, shiftDown } from './keys';
import { setFov } from './view';

const RAD = 0.2; // m
const SPEED = 6; // m/s
const ACCEL = 10; // 1/s: short start and stop
const FAST = 3; // x
const SLOW = 0.3;
const LOWEST = -20; // m
const MOST_MOVES = 24; // of a frame, each no longer than half the radius
const RIGHT = 2; // mouse button

const feet = new Vector3();
const noVelocity = new Vector3();
const normal = new Vector3();
const view = new Vector3();
const wish = new Vector3();

export class FreeCam {
  on = false;
  readonly p = new Vector3(); // m
  readonly v = new Vector3(); // m/s
  yaw = 0; // rad, as the player's
  pitch = 0;
  hint: HTMLElement | null = null; // line of keys
  private readonly _saved = { noHands: false, zoom: 1 };

  constructor(
    private readonly game: Game,
    private readonly camera: PerspectiveCamera,
  ) {}

  /** Starts where the view is now: at the player's eye or at a vehicle's camera. */
  start(): void {
    const { game, camera, _saved } = this;
    if (this.on || viewOf(game, OWN_PICTURE)) return;
    camera.updateMatrixWorld();
    this.p.setFromMatrixPosition(camera.matrixWorld);
    view.set(0, 0, -1).applyQuaternion(camera.quaternion);
    this.yaw = Math.atan2(-view.x, -view.z);
    this.pitch = Math.asin(clamp(view.y, -1, 1));
    this.v.set(0, 0, 0);
    _saved.noHands = game.noHands;
    _saved.zoom = game.player.zoom;
    game.noHands = true;
    game.player.zoom = 1;
    this.on = true;
    this.pushOut();
  }

  stop(): void {
    if (!this.on) return;
    this.on = false;
    this.game.noHands = this._saved.noHands;
    this.game.player.zoom = this._saved.zoom || 1;
  }

  /** After all other cameras, on real time. Without `ctl` it glides to rest. */
  update(dt: number, input: Input, ctl: boolean): void {
    if (!this.on || dt <= 0) return;
    const step = Math.min(dt, 0.1);
    if (ctl) this.look(input);
    this.steer(input, ctl);
    this.v.lerp(wish, approach(ACCEL, step));
    this.fly(step);
    this.p.y = Math.max(LOWEST, this.p.y);
    this.placeCamera();
  }

  private look({ mouse }: Input): void {
    const { sensitivity } = S.player;
    this.yaw -= mouse.dx * sensitivity;
    this.pitch = clamp(this.pitch - mouse.dy * sensitivity, -1.55, 1.55);
  }

  /** Writes the wanted velocity to `wish`: along the view and its right, then straight up or down. */
  private steer(input: Input, ctl: boolean): void {
    wish.set(0, 0, 0);
    if (!ctl) return;
    const fwd = ahead(input);
    const right = aside(input);
    const sin = Math.sin(this.yaw);
    const cos = Math.cos(this.yaw);
    const level = Math.cos(this.pitch) * fwd;
    wish.set(cos * right - sin * level, Math.sin(this.pitch) * fwd, -sin * right - cos * level);
    wish.clampLength(0, 1);
    wish.y += Number(either(input, 'Space', 'KeyE')) - Number(either(input, 'KeyC', 'KeyQ'));
    wish.multiplyScalar(SPEED * haste(input));
  }

  private fly(dt: number): void {
    const moves = clamp(Math.ceil((this.v.length() * dt) / (RAD / 2)), 1, MOST_MOVES);
    for (let i = 0; i < moves; i++) {
      this.p.addScaledVector(this.v, dt / moves);
      this.pushOut();
    }
  }

  private pushOut(): void {
    const { p, v } = this;
    for (let pass = 0; pass < 4; pass++) {
      this.giveWay();
      const depth = this.game.world.sphereDyn(p.x, p.y, p.z, RAD, normal);
      if (depth <= 1e-5) return;
      p.addScaledVector(normal, depth + 1e-4);
      const into = v.dot(normal);
      if (into < 0) v.addScaledVector(normal, -into);
    }
  }

  /** To doors and to what moves, as a player who stands still: nothing swings, breaks or shakes. */
  private giveWay(): void {
    const { doors, world } = this.game;
    feet.set(this.p.x, this.p.y - RAD, this.p.z);
    doors?.pushPlayer(feet, noVelocity.set(0, 0, 0), RAD, 2 * RAD, 0);
    world.movers.pushPlayer(feet, noVelocity.set(0, 0, 0), RAD, 2 * RAD, 0);
    world.movers.playerHit = 0;
    this.p.x = feet.x;
    this.p.z = feet.z;
  }

  private placeCamera(): void {
    const { camera } = this;
    camera.position.copy(this.p);
    camera.rotation.set(this.pitch, this.yaw, 0, 'YXZ');
    setFov(camera, S.player.fov);
    camera.updateMatrixWorld();
  }

  /** The line of keys at the bottom left. */
  showHint(on: boolean): void {
    if (typeof document === 'undefined') return;
    if (on) {
      this.hint ??= createHint();
      const keys = t('fc.keys');
      const working = this.game.pauseMenu ? keys : keys.slice(0, keys.lastIndexOf(GAP)); // the last opens the menu
      this.hint.textContent = MAC ? working.replace('ALT', 'OPTION') : working;
    }
    if (this.hint) this.hint.style.display = on ? 'block' : 'none';
  }
}

function either(input: Input, a: string, b: string): boolean {
  return input.down(a) || input.down(b);
}

function haste(input: Input): number {
  if (shiftDown(input)) return FAST;
  return either(input, 'AltLeft', 'AltRight') || input.mouseDown(RIGHT) ? SLOW : 1;
}

function createHint(): HTMLElement {
  injectTheme();
  return overlay(
    'qv-panel qv-label qv-grows qv-fchint',
    'left:24px;bottom:22px;z-index:5;padding:6px 10px;font-size:11px;white-space:pre-wrap;' +
      'max-width:calc(100vw / var(--qv-size) - 72px)',
  );
}
