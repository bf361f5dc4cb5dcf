// player-body.ts: the player's own body, which has no ragdoll: it is drawn where the player is and does what the player
// does, with hands that hold what is held. Off at every start, and free of cost then.

import { Matrix4, type Object3D, type PerspectiveCamera, Quaternion, Vector3 } from 'three';
import { ensureMyYoxi, getMyYoxi, type MyYoxiData, onMyYoxiChange } from '../../body/design/record';
import { B, NB } from '../../body/skeleton/bones';
import { LONG, NP } from '../../body/skeleton/particles';
import { clamp01 } from '../../core/maths';
import { moveFlat } from '../../core/move-flat';
import { S } from '../../core/settings';
import { type View, viewOf } from '../../core/whose-view';
import { compileSafe } from '../../fx/compile-safe';
import type { Game } from '../../game';
import type { Viewmodel } from '../../weapons/viewmodel';
import { gripFrame, type HandGrip } from '../hands/grip';
import { type HandMesh, paintHand } from '../hands/hand-mesh';
import { alsoHeld, type Fits, fitFor, forgetFit, forgetFits, heldModel } from '../hands/held';
import { eyeOver } from '../view';
import { armSide, poseArm, scaleAboutEye, shoulderAt, wishPalm } from './arms';
import { type BuiltBody, buildBody, disposeBody, hideFromEye, setHand } from './build';
import { nowhere, poseBody } from './stance';

/** Through which the player is seen from outside. */
const OUTSIDE: readonly View[] = ['chip', 'drone', 'sniper', 'freecam', 'trailer'];
const SEES_TRUNK = -1.2; // rad of pitch
const HAND_BONE = [B.HAND_R, B.HAND_L] as const;

/** What one hand does: reused every frame. */
interface HandTarget {
  on: boolean;
  readonly m: Matrix4; // the hand's bone before the eye, at the size in which the thing is drawn
  k: number; // that size, x life
  mesh: HandMesh | null;
  model: Object3D | null; // what it holds
}

const target = (): HandTarget => ({ on: false, m: new Matrix4(), k: 1, mesh: null, model: null });

const frame = new Matrix4();
const bone = new Matrix4();
const at = new Vector3();
const size = new Vector3();
const wrist = new Vector3();
const dir = new Vector3();
const palm = new Vector3();
const pole = new Vector3();
const turn = new Quaternion();
const about = new Vector3();

export class PlayerBody {
  built: BuiltBody | null = null;
  key: MyYoxiData | null = null; // whom it shows
  vmVisible = false; // a hand is drawn before the eye
  bent = 0; // rad, of the wrist that bends most

  readonly _fits: Fits = new Map();
  readonly x = new Float32Array(3 * NP); // m, in the world
  readonly xv = new Float32Array(3 * NP); // and before the eye
  private readonly inWorld = { frames: new Float32Array(16 * NB), poses: 0 };
  private readonly inView = { frames: new Float32Array(16 * NB), poses: 0 };
  private readonly zw = new Float32Array(3 * NB);
  private readonly zv = new Float32Array(3 * NB);
  private readonly pw = new Float32Array(6);
  private readonly pv = new Float32Array(6);
  private readonly eye = new Matrix4();
  private readonly eyeInv = new Matrix4();
  private readonly place = nowhere();
  readonly hands: readonly [HandTarget, HandTarget] = [target(), target()]; // right, left
  private heading = 0; // rad, to which `zw` belongs
  private shown = -1; // what is hidden from the eye, as bits
  private ready = false; // its shaders

  constructor(
    readonly game: Game,
    readonly vm: Viewmodel,
    private readonly atOnce = false, // doesn't wait for its shaders
  ) {
    onMyYoxiChange(() => {
      this.key = null;
    });
  }

  /** A held model that is no more. */
  forget(model: Object3D): void {
    forgetFit(this._fits, model);
  }

  /** Once a frame, after everything that is held has been posed. */
  update(dt: number, camera: PerspectiveCamera): void {
    if (!S.player.body || this.game.mainMenu?.active) {
      if (this.built) this._dispose();
      this.vmVisible = false;
      return;
    }
    const rec = getMyYoxi() ?? ensureMyYoxi();
    if (rec !== this.key || !this.built) this._build(rec);
    const { built } = this;
    if (!built || !this.ready) return;
    const { player, noHands } = this.game;
    const fp = !noHands && !viewOf(this.game, OUTSIDE);
    built.root.visible = !(player.vehicle || player.crane || player.onLadder || player._swim || player.seat);
    this.placeEye(camera, fp);
    poseBody(this.game, this.x, built.def, built.s, this.place, dt);
    this.vm.scene.updateMatrixWorld();
    this.aimHands(built);
    this.vmVisible = fp && (this.hands[0].on || this.hands[1].on);
    this._arms(built);
    this.bones(built);
    this._setFP(built, fp);
  }

  private placeEye(camera: PerspectiveCamera, fp: boolean): void {
    const { eye, eyeInv } = this;
    if (fp) eye.copy(camera.matrixWorld);
    else {
      const { player } = this.game;
      const { x, y, z } = player.position;
      about.set(x, (player._eyeY ?? y) + eyeOver(player), z);
      turn.setFromAxisAngle(at.set(0, 1, 0), player.yaw);
      turn.multiply(lift.setFromAxisAngle(at.set(1, 0, 0), player.pitch));
      eye.compose(about, turn, at.set(1, 1, 1));
    }
    eyeInv.copy(eye).invert();
  }

  // ---- the hands

  private aimHands(built: BuiltBody): void {
    const { hands, vm, game } = this;
    for (const hand of hands) {
      hand.on = false;
      hand.model = null;
    }
    if (game.melee?.fistOn) {
      this.aimFist(built, 0, game.melee.fistR.matrixWorld);
      this.aimFist(built, 1, game.melee.fistL.matrixWorld);
      return;
    }
    const model = heldModel(vm.scene, vm, built.vmGroup);
    if (!model) return;
    this.aimModel(built, model);
    const other = alsoHeld(vm.scene, model);
    if (other) this.aimModel(built, other);
  }

  private aimModel(built: BuiltBody, model: Object3D): void {
    const { vm, hands } = this;
    const known = this._fits.get(model);
    const entry = fitFor(this._fits, model, vm, built.s);
    if (entry !== known) {
      for (const mesh of [entry.R, entry.L]) if (mesh) paintHand(mesh, built.skinColour);
    }
    const { fit, R, L, k } = entry;
    if (fit?.R && R && !hands[0].on) this.aimGrip(0, fit.R, R, model, k * built.s, k);
    if (fit?.L && L && !hands[1].on) this.aimGrip(1, fit.L, L, model, k * built.s, k);
  }

  private aimGrip(
    i: number,
    grip: HandGrip,
    mesh: HandMesh,
    model: Object3D,
    scale: number,
    k: number,
  ): void {
    gripFrame(grip, frame).premultiply(model.matrixWorld);
    this.aim(i, mesh, scale, k);
    this.hands[i].model = model;
  }

  private aimFist(built: BuiltBody, i: number, fist: Matrix4): void {
    // A fist's -Z is its knuckles, and its fingers are stacked toward the body's middle
    frame.makeBasis(at.set(0, 0, 1), dir.set(-armSide(i), 0, 0), size.set(0, -armSide(i), 0));
    frame.premultiply(fist);
    this.aim(i, built.fists[i], built.s, 1);
  }

  /** `frame` without the model's own scale: the hand has its own. */
  private aim(i: number, mesh: HandMesh, scale: number, k: number): void {
    const hand = this.hands[i];
    frame.decompose(at, turn, size);
    hand.m.compose(at, turn, size.setScalar(scale)).multiply(mesh.bone);
    hand.on = true;
    hand.k = k;
    hand.mesh = mesh;
  }

  // ---- the arms

  _arms(built: BuiltBody): void {
    const { x, xv, eyeInv, hands, pw, pv } = this;
    pw.fill(0);
    pv.fill(0);
    this.bent = 0;
    xv.set(x);
    moveFlat(xv, eyeInv);
    for (let i = 0; i < 2; i++) {
      if (hands[i].on) this.holdWith(built, i);
      else this.hang(built, i);
    }
  }

  private holdWith({ def, s }: BuiltBody, i: number): void {
    const { m, k } = this.hands[i];
    const side = armSide(i);
    // At real size, and as near as that: a tool drawn k times larger is drawn k times farther out
    wrist.setFromMatrixPosition(m).divideScalar(k);
    dir.setFromMatrixColumn(m, 1).normalize().negate();
    palm.setFromMatrixColumn(m, 0).normalize().multiplyScalar(side);
    const hides = this.viewShoulder(i, s);
    wishPalm(this.pv, i, palm.x, palm.y, palm.z);
    pole.set(0.9 * side, -1, 0.35);
    this.bent = Math.max(this.bent, poseArm(this.xv, i, def, s, wrist, dir, pole, true, hides));

    wrist.setFromMatrixPosition(m).divideScalar(k).applyMatrix4(this.eye);
    dir.transformDirection(this.eye);
    palm.transformDirection(this.eye);
    wishPalm(this.pw, i, palm.x, palm.y, palm.z);
    poseArm(this.x, i, def, s, wrist, dir, pole.transformDirection(this.eye), false);
    this.wrists[i].copy(wrist);
  }

  /** Out of view below the eye; looking down, the shoulder that is seen. Returns how far it is the first, 0..1. */
  private viewShoulder(i: number, s: number): number {
    const o = shoulderAt(i);
    const down = clamp01((SEES_TRUNK + 0.2 - this.game.player.pitch) / 0.4);
    at.set(0.19 * s * armSide(i), -0.25 * s, 0.07 * s);
    about.fromArray(this.xv, o);
    at.lerp(about, down).toArray(this.xv, o);
    return 1 - down;
  }

  /** An empty hand hangs, and swings against the leg of its side. */
  private hang({ def, s }: BuiltBody, i: number): void {
    const { player } = this.game;
    const side = armSide(i);
    const [sin, cos] = [Math.sin(player.yaw), Math.cos(player.yaw)];
    const swing = 0.5 * Math.sin(player.bobT) * side * 0.18 * Math.min(1, player.speedRatio);
    const arm = 0.96 * (def.LONG_LEN[LONG.HUMERUS_L] + def.LONG_LEN[LONG.FOREARM_L]);
    const out = 0.05 * s * side;
    wrist.fromArray(this.x, shoulderAt(i));
    wrist.x += -sin * swing + cos * out;
    wrist.y -= arm;
    wrist.z += -cos * swing - sin * out;
    dir.set(0, -1, 0);
    poseArm(this.x, i, def, s, wrist, dir, pole.set(sin, 0, cos), false);
  }

  private readonly wrists = [new Vector3(), new Vector3()] as const;

  private bones(built: BuiltBody): void {
    const { x, xv, inWorld, inView, zw, zv, pw, pv, hands, game } = this;
    const fw = inWorld.frames;
    const fv = inView.frames;
    const { def, world, view } = built;
    turnTwist(zw, game.player.yaw - this.heading);
    this.heading = game.player.yaw;
    def.computeFrames(x, fw, zw, null, null, pw);
    def.computeFrames(xv, fv, zv, null, null, pv);
    const g = Math.max(hands[0].on ? hands[0].k : 1, hands[1].on ? hands[1].k : 1);
    scaleAboutEye(fv, NB, g);
    for (let i = 0; i < 2; i++) {
      const { on, m, k } = hands[i];
      if (!on) continue;
      m.toArray(fv, 16 * HAND_BONE[i]);
      bone
        .copy(m)
        .premultiply(shrink.makeScale(1 / k, 1 / k, 1 / k))
        .premultiply(this.eye);
      bone.setPosition(this.wrists[i]).toArray(fw, 16 * HAND_BONE[i]);
    }
    inWorld.poses++;
    inView.poses++;
    world.skin.skeleton.follow(inWorld);
    view.skin.skeleton.follow(inView);
  }

  // ---- what is seen

  _setFP(built: BuiltBody, fp: boolean): void {
    const [right, left] = this.hands;
    for (let i = 0; i < 2; i++) {
      const { on, mesh } = this.hands[i];
      const shape = (on && mesh) || built.relaxed[i];
      setHand(built.world.hands[i], shape);
      setHand(built.view.hands[i], shape);
      built.view.hands[i].visible = on;
    }
    built.vmGroup.visible = this.vmVisible;
    // Looking down, the trunk's own upper arms are seen
    const whole = this.game.player.pitch > SEES_TRUNK;
    const shown = Number(fp) + 2 * Number(right.on) + 4 * Number(left.on) + 8 * Number(whole);
    if (shown === this.shown) return;
    this.shown = shown;
    hideFromEye(built, fp, right.on, left.on);
    const { leftArm, arms, upper } = built.parts;
    const [start, end] = whole ? [0, arms.count] : [upper[0], arms.count - upper[1]];
    const from = left.on ? start : leftArm;
    built.view.skin.geometry.setDrawRange(from, (right.on ? end : leftArm) - from);
  }

  _build(rec: MyYoxiData): void {
    if (this.built) this._dispose();
    const { game, vm } = this;
    const built = buildBody(rec, game.blood?.surf.envRT?.texture ?? null);
    this.built = built;
    this.key = rec;
    this.heading = game.player.yaw;
    for (let b = 0; b < NB; b++) {
      this.zw.set([-Math.sin(this.heading), 0, -Math.cos(this.heading)], 3 * b);
      this.zv.set([0, 0, -1], 3 * b);
    }
    this.ready = false;
    const show = () => {
      if (this.built !== built) return;
      game.world.scene.add(built.root);
      vm.scene.add(built.vmGroup);
      this.ready = true;
    };
    hideFromEye(built, true, true, true);
    if (this.atOnce) {
      show();
      return;
    }
    const { renderer, world, camera } = game;
    // All at once in one frame, their shaders would hold up the picture
    void Promise.all([
      compileSafe(renderer, built.root, camera, undefined, world.scene),
      compileSafe(renderer, built.vmGroup, vm.camera, undefined, vm.scene),
    ]).then(show);
  }

  _dispose(): void {
    if (this.built) disposeBody(this.built);
    this.built = null;
    this.key = null;
    this.shown = -1;
    forgetFits(this._fits);
  }
}

const lift = new Quaternion();
const shrink = new Matrix4();

/** A bone's twist is remembered in the world: it turns along with the player. */
function turnTwist(twists: Float32Array, by: number): void {
  if (by === 0) return;
  const [c, s] = [Math.cos(by), Math.sin(by)];
  for (let o = 0; o < twists.length; o += 3) {
    const [x, z] = [twists[o], twists[o + 2]];
    twists[o] = x * c + z * s;
    twists[o + 2] = z * c - x * s;
  }
}
