// tool-models.ts: what the player holds besides guns: thrown things, blades, the flamethrower and the wand. They come up
// into the picture, bob with the steps and lag behind the mouse; each then moves in its own way.

import type { Object3D, PerspectiveCamera, Vector3 } from 'three';
import { approach, FRACTION } from '../../core/maths';
import type { Player } from '../../player/player';
import type { Loadout } from '../carried/record';
import { enterHand } from '../enter-hand';
import { HeldSway } from '../held-sway';
import type { GunModel } from '../long-guns/model-data';
import type { Knife } from '../melee/knife';
import { type KnifeModel, knifeModel } from '../melee/models';
import type { ThrownKind } from '../thrown/kinds';
import { type ThrowableModel, throwableModel } from '../thrown/models/throwable-model';
import type { Viewmodel } from '../viewmodel';
import { poseKnife } from './blades';
import { noSlosh } from './slosh';
import { loadedSprayer, nozzleWorld, poseSprayer, type Sprayer, sprayer } from './sprayer';
import { poseThrown, throwTimes } from './thrown';
import { Wand } from './wand';
import { poseWand } from './wand-pose';

const UP = 10; // 1/s
const SWAY = { perPixel: 0.0005, most: 0.04, follows: 9, bob: 0.012, standing: 6, running: 7 };
const SEEN = 0.02;

/** Larger than life, so that small things are seen. */
const THROWN: Readonly<Record<string, readonly [kind: ThrownKind, scale: number]>> = {
  grenade: ['frag', 1.25],
  rock: ['rock', 1],
  flash: ['flash', 1.15],
  molotov: ['molotov', 0.9],
  axe: ['axe', 1],
  c4: ['c4', 1],
  chip: ['chip', 1.6],
};

/** Its neck is too short for a hand. */
const ROUND_THE_BOTTLE = { R: { c: [0, -0.03, 0], a: [0, 1, 0], o: [0.6, 0, 0.8] } };

export class ToolModels {
  held = ''; // the thrown thing that is drawn, or was last
  readonly show = { grenade: FRACTION, flamer: FRACTION, knife: FRACTION }; // 0..1
  readonly sway = new HeldSway(SWAY); // of everything

  // A throw
  throwT = -1; // s since then
  under = false; // from below
  windAt = FRACTION; // 0..1, how far it had been raised
  holdB = FRACTION; // 0..1, raised
  private flying: Object3D | null = null; // what was thrown, until the hand has let go
  readonly slosh = noSlosh();

  // Written each frame by those who know
  flamerReload = FRACTION; // s left
  dragMode = 'grab';
  dragHold = false;
  band: string | undefined; // colour of the wand's
  loadout: Loadout | undefined; // whose charm hangs on it
  point = FRACTION; // 0..1, the wand points at what it holds
  scrub = FRACTION; // rad, of the mop

  // Made when they are first held, or before that by the warm-up: all at once they would hold up the first picture by
  // a tenth of a second.
  private readonly throwables = new Map<string, ThrowableModel>();
  private madeKnife: KnifeModel | null = null;
  private madeSprayer: Sprayer | null = null;
  private madeWand: Wand | null = null;

  /** The small weapon that hangs from the wand while it arms fighters. */
  charmOf: (kind: Loadout) => Object3D | null = () => null;

  constructor(readonly vm: Pick<Viewmodel, 'scene' | 'camera'>) {}

  get visible(): boolean {
    const { show, madeWand } = this;
    return Math.max(show.grenade, show.flamer, show.knife) > SEEN || Boolean(madeWand?.visible);
  }

  get knife(): KnifeModel {
    this.madeKnife ??= enterHand(this.vm.scene, knifeModel());
    return this.madeKnife;
  }

  get flamer(): Sprayer {
    if (!this.madeSprayer) {
      this.madeSprayer = sprayer();
      enterHand(this.vm.scene, this.madeSprayer.model);
    }
    return this.madeSprayer;
  }

  get wand(): Wand {
    this.madeWand ??= new Wand(this.vm.scene, (kind) => this.charmOf(kind));
    return this.madeWand;
  }

  /** Undefined for what isn't thrown. */
  throwable(tool: string): ThrowableModel | undefined {
    const spec = THROWN[tool];
    if (!spec) return undefined;
    let model = this.throwables.get(tool);
    if (!model) {
      model = enterHand(this.vm.scene, throwableModel(spec[0]));
      model.scale.setScalar(spec[1]);
      if (tool === 'molotov') model.userData.hold = ROUND_THE_BOTTLE;
      this.throwables.set(tool, model);
    }
    return model;
  }

  /** One after the other, each a frame's worth of work. */
  *makeAll(): Generator<unknown> {
    for (const tool of Object.keys(THROWN)) yield this.throwable(tool);
    yield this.knife;
    yield this.flamer;
    yield this.wand;
  }

  /** Copies of what differs to the renderer. */
  samples(): Object3D[] {
    const thrown = [...this.throwables.values()];
    return [...thrown, this.knife, this.flamer.model, ...this.wand.parts].map((part) => part.clone());
  }

  /** Once a frame, on real time. `tool`: what is held, "none" while the hands are busy. */
  update(
    dt: number,
    tool: string,
    player: Player,
    mouseDX: number,
    mouseDY: number,
    holding: boolean,
    firing: boolean,
    knife: Knife,
    axe: Knife,
  ): void {
    this.fade(dt, tool);
    if (this.throwT >= 0) this.swingOn(dt);
    this.sway.update(dt, player, mouseDX, mouseDY);
    const model = this.throwables.get(this.held);
    if (model) {
      model.visible = this.show.grenade > SEEN;
      if (model.visible) poseThrown(this, model, dt, player, holding, axe);
    }
    if (this.show.flamer > SEEN || this.madeSprayer?.model.visible) {
      this.flamer.model.visible = this.show.flamer > SEEN;
      poseSprayer(this, dt, firing);
    }
    if (this.show.knife > SEEN || this.madeKnife?.visible) {
      this.knife.visible = this.show.knife > SEEN;
      poseKnife(this, knife);
    }
    if (tool === 'drag' || this.madeWand?.visible) poseWand(this, dt, tool === 'drag', player);
  }

  /** `flying` has left for the world, where it isn't seen before the hand has swung forward. */
  throwAnim(under: boolean, flying: Object3D | null = null): void {
    this.letGo();
    this.throwT = 0;
    this.under = under;
    this.windAt = this.holdB;
    this.holdB = 0;
    this.flying = flying;
    if (flying) flying.visible = false;
  }

  private swingOn(dt: number): void {
    const { total, gone } = throwTimes(this.held);
    this.throwT += dt;
    if (this.throwT >= gone) this.letGo();
    if (this.throwT >= total) this.throwT = -1;
  }

  private letGo(): void {
    if (this.flying) this.flying.visible = true;
    this.flying = null;
  }

  /** In place of the built one. */
  setFlamerModel(model: GunModel): void {
    const old = this.madeSprayer;
    this.madeSprayer = loadedSprayer(model, old?.pilot);
    enterHand(this.vm.scene, model);
    model.visible = old?.model.visible ?? false;
    old?.model.removeFromParent();
  }

  /** Where the world shows its nozzle. False while it isn't drawn. */
  flamerNozzle(camera: PerspectiveCamera, out: Vector3, far = 0.75): boolean {
    return this.show.flamer > SEEN && nozzleWorld(this, camera, out, far);
  }

  /** m by which a thing that is still coming up hangs lower. */
  lowered(show: number): number {
    return 0.3 * (1 - show);
  }

  private fade(dt: number, tool: string): void {
    const { show } = this;
    const k = approach(UP, dt);
    const thrown = this.throwable(tool) !== undefined;
    if (thrown && tool !== this.held) {
      const old = this.throwables.get(this.held);
      if (old) old.visible = false;
      this.held = tool;
    }
    show.grenade += ((thrown ? 1 : 0) - show.grenade) * k;
    show.flamer += ((tool === 'flamer' ? 1 : 0) - show.flamer) * k;
    show.knife += ((tool === 'knife' ? 1 : 0) - show.knife) * k;
  }
}
