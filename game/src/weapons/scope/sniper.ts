// sniper.ts: the telescopic sight of the Barrett, and the camera that may follow its bullet.

import {
  type Mesh,
  PerspectiveCamera,
  Quaternion,
  type Scene,
  Vector2,
  Vector3,
  type WebGLRenderer,
} from 'three';
import type { Input } from '../../core/input';
import { approach, clamp, FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { firstHit } from '../../world/first-hit';
import { RANGE, type ShotState } from '../bullets/shot-state';
import { liftForZero } from '../firing';
import { GUNS } from '../profiles';
import type { Weapon } from '../weapon';
import { breathe, lagTube, sway } from './breath';
import { type BulletCamState, beginFlight, endFlight, followBullet } from './bullet-camera';
import { drawBulletMarks } from './bullet-marks';
import { ScopeOverlay } from './overlay';
import { type ImpactPrediction, noImpact, predict } from './predict';
import { ScopePicture } from './scope-picture';
import { KC_LAYER, XRayDisc } from './x-ray-disc';

const ZOOMS = GUNS.barrett.scope ?? [1];
const AT_EYE = 0.9; // of the aim, from where on the eye is at the scope
const FADE_IN = 22; // 1/s
const FADE_OUT = 30; // 1/s
const UNSEEN = 0.01; // of the scope's opacity
const CLICK = 0.25; // volume
const SIGHT = 900; // m that the range finder reaches
const FORESIGHT = 600; // m
const SETTLE = 1.4; // s until the marks of a prediction have closed in
const FORGET = 0.25; // s
const FIELD = 42; // deg, vertical, of the bullet camera
const BACKDROP = 12; // m: most of what is seen stands before what is aimed at, and shadows reach 24 m around their middle
const REFOCUS = 4; // 1/s, of the shadows: the aim passes near and far things in turn

const forward = new Vector3();
const up = new Vector3();
const turn = new Quaternion();

export class Sniper {
  // The scope
  zoomI = 0; // in its list of magnifications
  scoped = FRACTION; // 0..1, opacity of its picture
  range = Number.POSITIVE_INFINITY; // m to what lies in the middle
  readonly shadow = new Vector2(); // px by which the tube lags behind the hand
  readonly lock: ImpactPrediction = noImpact(); // while the breath is held

  // Breath
  breath = 1; // 0..1
  holding = false;
  gasp = FRACTION; // s left
  swayA = 0.004; // rad
  swT = 100 * Math.random(); // s
  beatT = this.swT; // s, faster while gasping

  // The bullet camera
  kc: BulletCamState | null = null;
  kcChance: number | null = null; // instead of the player's setting
  warp = 1; // x world time
  maskK = FRACTION; // 0..1, strength of the x-ray disc
  readonly kcCam = new PerspectiveCamera(FIELD, 1, 0.02, 600);
  readonly slugs = new Map<string, Mesh>(); // by look
  slug: Mesh | null = null;
  _maskR = 0; // of the disc as it was last drawn, half heights of the picture; 0 without one
  readonly _maskC = new Vector2(); // its middle, -1..1

  private shadowsAt = FRACTION; // m from the eye
  private readonly disc = new XRayDisc();
  private readonly overlay = new ScopeOverlay();
  private readonly picture = new ScopePicture();

  constructor(readonly game: Game) {
    this.kcCam.layers.enable(KC_LAYER);
  }

  /** x */
  get zoom(): number {
    return ZOOMS[this.zoomI];
  }

  /** Its bullet camera runs. */
  get busy(): boolean {
    return this.kc !== null;
  }

  get timeWarp(): number {
    return this.kc ? this.warp : 1;
  }

  get viewCam(): PerspectiveCamera | null {
    return this.kc ? this.kcCam : null;
  }

  /** Each frame, after the bullets have moved. `active`: the Barrett is in the hand and free to be used. */
  update(dt: number, input: Input, active: boolean, simDt: number): void {
    const film = this.game.live ? dt : 0; // halted, the game keeps its picture
    if (this.kc) followBullet(this, this.kc, film, simDt, input);
    else this.aim(dt, input, active);
    this.draw();
  }

  /** The gun has fired; its bullet is on its way. */
  onFire({ W, projKind }: Weapon, st: ShotState): void {
    this.lock.p = 0;
    if (this.game.freeze?.on) return; // the bullet hangs before the muzzle
    const reach = Math.min(FORESIGHT, W.maxRange || RANGE);
    const impact = this.predict(st.o, st.dir, st.speed, W.dragK ?? 0, reach, noImpact(), W.gravK || 1);
    if (!impact.c || Math.random() >= (this.kcChance ?? S.player.bulletCam)) return;
    beginFlight(this, projKind, st, impact.c, impact.point);
  }

  /** Where a bullet would end its flight. gk: x gravity. */
  predict(
    o: Vector3,
    dir: Vector3,
    speed: number,
    dragK: number,
    maxD: number,
    out: ImpactPrediction,
    gk = 1,
  ): ImpactPrediction {
    return predict(this.game, o, dir, speed, dragK, maxD, out, gk);
  }

  /** What the bullet camera sees, in place of the usual picture. */
  render(renderer: WebGLRenderer, scene: Scene): void {
    const { game, kc, kcCam, maskK } = this;
    renderer.render(scene, kcCam);
    game.censor?.render(renderer, kcCam);
    this._maskR = 0;
    if (!kc || maskK < 0.02) return;
    const entry = game.xray?.soloPrep(kc.c);
    if (entry) this.disc.draw(this, renderer, scene, kc, entry);
  }

  /** Ends the bullet camera. */
  clear(): void {
    endFlight(this);
  }

  /** The middle of what is seen, where shadows must be sharp; null while the player's own eyes see. */
  shadowFocus(out: Vector3): Vector3 | null {
    if (this.kc) return out.copy(this.kc.lookAt);
    if (this.scoped <= 0.5) return null;
    const { camera } = this.game;
    return camera.getWorldDirection(out).multiplyScalar(this.shadowsAt).add(camera.position);
  }

  // ---- the scope

  private aim(dt: number, input: Input, active: boolean): void {
    const { player, longGuns } = this.game;
    const aiming = active && player.ads;
    const full = aiming && player.adsBlend > AT_EYE;
    if (full && input.wheel !== 0) this.turnZoom(Math.sign(input.wheel));
    player.noJump = aiming;
    player.scopeZoom = active ? this.zoom : 1;
    this.scoped += ((full ? 1 : 0) - this.scoped) * approach(full ? FADE_IN : FADE_OUT, dt);
    longGuns.scoped = this.scoped > 0.5;
    breathe(this, full && input.down('Space'), dt);
    sway(this, player, aiming, dt);
    lagTube(this, player, input.mouse.dx, input.mouse.dy, dt);
    if (this.scoped > UNSEEN) this.measureRange(dt);
    this.foresee(full, dt);
  }

  private turnZoom(way: number): void {
    this.zoomI = clamp(this.zoomI + way, 0, ZOOMS.length - 1);
    this.game.audio.click(CLICK); // also at the ends of the list: the ring turns on
  }

  private measureRange(dt: number): void {
    const { camera, player } = this.game;
    camera.getWorldDirection(forward);
    this.range = firstHit(this.game, camera.position, forward, SIGHT, true, player.vehicle).t;
    if (this.range > SIGHT) return; // the sky: what was looked at last still stands below it
    const at = Math.max(0, this.range - BACKDROP);
    this.shadowsAt += (at - this.shadowsAt) * (this.scoped < 0.5 ? 1 : approach(REFOCUS, dt));
  }

  /** Only a steady hand tells where the bullet will go. */
  private foresee(full: boolean, dt: number): void {
    const { lock, game } = this;
    const gun = game.guns.get('barrett');
    if (!this.holding || !full || !gun) {
      lock.p = Math.max(0, lock.p - dt / FORGET);
      return;
    }
    const { W } = gun;
    game.player.aimQuat(turn);
    forward.set(0, 0, -1).applyQuaternion(turn);
    up.set(0, 1, 0).applyQuaternion(turn);
    liftForZero(forward, up, W);
    const reach = Math.min(FORESIGHT, W.maxRange || RANGE);
    this.predict(game.camera.position, forward, W.muzzleVelocity, W.dragK ?? 0, reach, lock, W.gravK || 1);
    lock.p = Math.min(1, lock.p + dt / SETTLE);
  }

  private draw(): void {
    const { kc, scoped, overlay } = this;
    const pen = kc || scoped > UNSEEN ? overlay.open() : overlay.close();
    if (!pen) return;
    if (kc) drawBulletMarks(pen, overlay, this, kc);
    else this.picture.draw(pen, overlay, this);
  }
}
