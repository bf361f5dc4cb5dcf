// trailer-cam.ts: the camera for filming: as if carried on a stabiliser. It starts and stops softly, leans into its turns,
// zooms evenly, keeps somebody in the picture and passes through walls. On real time, so it also flies round a frozen world.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { chestOf } from '../body/creature/points';
import type { Input } from '../core/input';
import { clamp, wrapPi } from '../core/maths';
import { S } from '../core/settings';
import type { Game } from '../game';
import { ahead, aside, shiftDown } from './keys';
import { follow, spring } from './springs';
import { setFov } from './view';

const LOWEST = -20; // m
const STEEPEST = 1.5; // rad
const MOST_ZOOM = 25;
const WHEEL_ZOOM = 1.15; // x a notch
const KEY_ZOOM = 1.2; // 1/s, of the zoom's logarithm
const FAST = 3; // x
const SLOW = 0.3;
const SPEEDS = [0.1, 60] as const; // m/s
const SPEED_STEP = 1.25;
const MOST_ROLL = 0.35; // rad
const NEAR = 0.3; // m to whom it can be locked
const FAR = 40;
const AIM = Math.cos(0.12); // of the angle beside the picture's middle
const RIGHT = 2; // mouse button

// 1/s, from stiff to heavy
const LOOK = [40, 2.2] as const;
const MOVE = [30, 1.4] as const;
const ZOOM = [30, 2.4] as const;
const stiffness = ([stiff, heavy]: readonly [number, number], k: number) => stiff + (heavy - stiff) * k;

const wish = new Vector3();
const view = new Vector3();
const to = new Vector3();

export class TrailerCam {
  on = false;
  armed = false; // its key works, once the debug menu has been open
  readonly p = new Vector3(); // m
  readonly vel = [spring(), spring(), spring()] as const; // m/s
  readonly yaw = spring(); // rad, as the player's
  readonly pitch = spring();
  readonly roll = spring();
  readonly lz = spring(); // logarithm of the zoom
  tYaw = 0; // where they shall go
  tPitch = 0;
  tZoom = 1;
  lock: Creature | null = null; // who stays in the picture's middle
  private readonly _saved = { hideUI: false, noHands: false, zoom: 1 };

  constructor(
    private readonly game: Game,
    private readonly camera: PerspectiveCamera,
  ) {}

  get active(): boolean {
    return this.on;
  }

  set active(on: boolean) {
    this.toggle(Boolean(on));
  }

  toggle(force = !this.on): void {
    if (force === this.on) return;
    if (force) this.start();
    else this.stop();
  }

  private start(): void {
    const { game, camera, _saved } = this;
    game.freecam?.stop(); // what both hide would stay hidden for good
    const { player } = game;
    camera.updateMatrixWorld();
    this.p.setFromMatrixPosition(camera.matrixWorld);
    this.yaw.x = this.tYaw = player.yaw;
    this.pitch.x = this.tPitch = player.pitch;
    this.tZoom = Math.max(1, player.zoom || 1);
    this.lz.x = Math.log(this.tZoom);
    for (const axis of this.vel) axis.x = 0;
    this.roll.x = 0;
    for (const s of [...this.vel, this.yaw, this.pitch, this.roll, this.lz]) s.v = 0;
    _saved.hideUI = S.debug.hideUI;
    _saved.noHands = game.noHands;
    _saved.zoom = player.zoom;
    if (S.trailer.hideUI) S.debug.hideUI = true;
    game.noHands = true;
    this.lock = null;
    this.on = true;
  }

  stop(): void {
    if (!this.on) return;
    const { game, _saved } = this;
    S.debug.hideUI = _saved.hideUI;
    game.noHands = _saved.noHands;
    game.player.zoom = _saved.zoom || 1;
    this.lock = null;
    this.on = false;
  }

  /** After the player's own cameras and before the free one. Without `ctl` it glides on to rest. */
  update(dt: number, input: Input, ctl: boolean): void {
    if (!this.on || !this.game.player || dt <= 0) return;
    const step = Math.min(dt, 0.1);
    const { stabilize, inertia, zoomSmooth, bank } = S.trailer;
    if (ctl) this.control(step, input);
    this.aimAtLocked();
    follow(this.yaw, this.tYaw, stiffness(LOOK, stabilize), step);
    follow(this.pitch, this.tPitch, stiffness(LOOK, stabilize), step);
    follow(this.roll, clamp(this.yaw.v * bank * 0.1, -MOST_ROLL, MOST_ROLL), 5, step);
    this.steer(input, ctl);
    for (const [i, axis] of this.vel.entries()) {
      follow(axis, wish.getComponent(i), stiffness(MOVE, inertia), step);
      this.p.setComponent(i, this.p.getComponent(i) + axis.x * step);
    }
    this.p.y = Math.max(LOWEST, this.p.y);
    follow(this.lz, Math.log(this.tZoom), stiffness(ZOOM, zoomSmooth), step);
    this.game.player.zoom = Math.max(1, Math.exp(this.lz.x));
    this.placeCamera();
  }

  private control(dt: number, input: Input): void {
    const { trailer, player } = S;
    if (!this.lock) {
      const k = player.sensitivity * trailer.lookSens;
      this.tYaw -= input.mouse.dx * k;
      this.tPitch = clamp(this.tPitch - input.mouse.dy * k, -STEEPEST, STEEPEST);
    }
    if (input.justPressed('BracketRight')) trailer.speed = Math.min(SPEEDS[1], trailer.speed * SPEED_STEP);
    if (input.justPressed('BracketLeft')) trailer.speed = Math.max(SPEEDS[0], trailer.speed / SPEED_STEP);
    if (input.justPressed('KeyJ')) this.lock = this.lock ? null : this._pick();
    const closer = Number(input.down('Equal') || input.down('NumpadAdd'));
    const wider = Number(input.down('Minus') || input.down('NumpadSubtract'));
    const zoom = this.tZoom * WHEEL_ZOOM ** input.wheel * Math.exp(KEY_ZOOM * dt * (closer - wider));
    this.tZoom = clamp(zoom, 1, MOST_ZOOM);
  }

  private aimAtLocked(): void {
    const { lock, yaw } = this;
    if (!lock) return;
    if (!this.game.creatures.includes(lock)) {
      this.lock = null;
      return;
    }
    chestOf(lock, to).sub(this.p);
    this.tYaw = yaw.x + wrapPi(Math.atan2(-to.x, -to.z) - yaw.x); // the short way round
    this.tPitch = clamp(Math.atan2(to.y, Math.hypot(to.x, to.z)), -STEEPEST, STEEPEST);
  }

  /** Writes the wanted velocity to `wish`, along the view as it is: in a turn it never slides aside. */
  private steer(input: Input, ctl: boolean): void {
    wish.set(0, 0, 0);
    if (!ctl) return;
    const [sin, cos] = [Math.sin(this.yaw.x), Math.cos(this.yaw.x)];
    const [forward, right] = [ahead(input), aside(input)];
    const level = Math.cos(this.pitch.x) * forward;
    wish.set(cos * right - sin * level, Math.sin(this.pitch.x) * forward, -sin * right - cos * level);
    wish.clampLength(0, 1);
    wish.y += Number(input.down('Space')) - Number(input.down('KeyC'));
    wish.multiplyScalar(S.trailer.speed * haste(input));
  }

  private placeCamera(): void {
    const { camera } = this;
    camera.position.copy(this.p);
    camera.rotation.set(this.pitch.x, this.yaw.x, this.roll.x, 'YXZ');
    setFov(camera, S.trailer.fov);
    camera.updateMatrixWorld();
  }

  /** Who is nearest to the picture's middle. */
  _pick(): Creature | null {
    this.camera.getWorldDirection(view);
    let best = AIM;
    let found: Creature | null = null;
    for (const creature of this.game.creatures) {
      const far = chestOf(creature, to).sub(this.camera.position).length();
      if (far < NEAR || far > FAR) continue;
      const cos = to.dot(view) / far;
      if (cos <= best) continue;
      best = cos;
      found = creature;
    }
    return found;
  }

  /** For the debug menu. */
  status(): string {
    if (!this.on) return '-';
    const { p, vel, lz, tZoom, lock } = this;
    const speed = Math.hypot(vel[0].x, vel[1].x, vel[2].x);
    const at = [p.x, p.y, p.z].map((x) => x.toFixed(1)).join(', ');
    const zoom = `zoom x${Math.exp(lz.x).toFixed(2)} -> x${tZoom.toFixed(2)}`;
    return `pos ${at}   ${speed.toFixed(1)} m/s\n${zoom}   lock ${lock ? `#${lock.id}` : '-'}`;
  }
}

function haste(input: Input): number {
  if (shiftDown(input)) return FAST;
  return input.down('AltLeft') || input.down('AltRight') || input.mouseDown(RIGHT) ? SLOW : 1;
}
