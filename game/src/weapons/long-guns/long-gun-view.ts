// long-gun-view.ts: every gun but the pistol in the player's hand. One view for all of them: it holds their models,
// shows the one that is held, and moves it.

import type { Mesh, MeshBasicMaterial, PerspectiveCamera, PlaneGeometry, Vector3 } from 'three';
import { approach, FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import { enterHand } from '../enter-hand';
import { HeldSway } from '../held-sway';
import { KickSpring } from '../kick-spring';
import { createFlash } from '../muzzle-flash';
import type { GunId } from '../profiles';
import type { Reload } from '../reloading';
import { seenThrough } from '../seen-through';
import type { UnderBarrel } from '../under-barrel/under-barrel';
import { type GunLook, type Holding, MUZZLE_WORLD_DIST, type Viewmodel } from '../viewmodel';
import type { GunView } from '../weapon';
import { BARREL_CYCLE, BOLT_CYCLE, moveAction, PUMP_CYCLE } from './action';
import { bareCopy } from './bare-copy';
import { lightFlash, moveFlash } from './flash';
import { kick } from './kick';
import type { GunModel } from './model-data';
import { aimReticles, maskEyepiece, poseGun, restAtHip, SWAY, sway } from './pose';
import { chamberCue, HAMMER_CYCLE, moveCylinder } from './revolver';
import { akModel, barrettModel, glbPending, shotgunModel } from './stand-ins';

const DRAWN = 10; // 1/s
const OUT_OF_SIGHT = 0.02; // of `show`

export type Chamber = 'live' | 'spent' | 'empty';

export class LongGunView {
  readonly models = new Map<string, GunModel>(); // by gun
  readonly pristine = new Map<string, GunModel>(); // bare copies, for other people's guns
  readonly baseOf = new Map<string, GunId | 'pistol'>(); // the gun as which a mod gun kicks and reloads
  kind = 'ak'; // the gun that is drawn, or was last
  show = FRACTION; // 0 put away .. 1 drawn

  // What moves it
  readonly kick = new KickSpring(380, 26); // backward
  readonly rot = new KickSpring(340, 24); // muzzle up
  readonly sway = new HeldSway(SWAY);

  // Written by the attachments
  inspect = false; // their menu is open for the held gun
  insp = FRACTION; // 0..1, eased
  look: GunLook | null = null;
  onModel: ((kind: string) => void) | null = null; // a model has been replaced
  ugl: UnderBarrel | null = null;

  private atHip: GunModel | null = null; // waits there since it was put away
  scoped = false; // the eye is at the Barrett's scope, and the gun is not seen

  private readonly reloads = new Map<string, Readonly<Reload>>(); // each gun's own: put away, it goes on

  // What a shot sets going in the held gun: s since then, -1 while it rests
  pumpT = -1;
  boltT = -1; // the Barrett's barrel
  cycT = -1;
  revT = -1;

  // The revolver
  readonly cham: Chamber[] = Array.from({ length: 6 }, () => 'live');
  revN = 0; // shots: chamber -revN mod 6 is in line with the barrel
  spin = FRACTION; // rad
  roundsChanged = true; // their mesh is out of date

  readonly flash: Mesh<PlaneGeometry, MeshBasicMaterial>;
  flashT = -1; // s since it was lit
  flashGl = false; // it is the launcher's

  constructor(readonly vm: Viewmodel) {
    this.flash = createFlash();
    vm.scene.add(this.flash);
    const standIns = {
      ak: akModel(),
      shotgun: shotgunModel(),
      barrett: barrettModel(),
      uzi: glbPending(0.2),
      revolver: glbPending(0.2),
      ar: glbPending(0.5),
      mp5: glbPending(0.4),
    } satisfies Record<GunId, GunModel>;
    for (const [kind, model] of Object.entries(standIns)) {
      this.pristine.set(kind, bareCopy(model));
      this.enter(kind, model);
    }
  }

  get visible(): boolean {
    return this.show > OUT_OF_SIGHT;
  }

  /** 0..1 of the held gun's reload, -1 while none runs. */
  get reloadT(): number {
    const reload = this.reloads.get(this.kind);
    return reload && reload.t >= 0 ? reload.t / reload.duration : -1;
  }

  /** s that it takes. */
  get reloadDur(): number {
    return this.reloads.get(this.kind)?.duration ?? 1;
  }

  /** m after the mouse. */
  get swX(): number {
    return this.sway.lagX;
  }

  get swY(): number {
    return this.sway.lagY;
  }

  /** Once a frame, on real time, after the guns have fired. `tool` is what is held, "none" while the hands are busy. */
  update(dt: number, tool: string, player: Holding, mouseDX: number, mouseDY: number): void {
    const held = this.models.has(tool);
    if (held) this.take(tool);
    this.runClocks(dt);
    this.show += ((held ? 1 : 0) - this.show) * approach(DRAWN, dt);
    const model = this.models.get(this.kind);
    if (!model) return;
    model.visible = this.visible && !(this.scoped && this.kind === 'barrett');
    if (!this.visible) {
      this.flash.visible = false;
      if (this.atHip !== model) restAtHip(model);
      this.atHip = model;
      return;
    }
    this.atHip = null;
    this.kick.settle(dt);
    this.rot.settle(dt);
    sway(this, player, mouseDX, mouseDY, dt);
    poseGun(this, model, player, dt);
    moveCylinder(this, model.userData);
    moveAction(this, model.userData);
    model.updateMatrixWorld(true);
    maskEyepiece(this, model.userData, player);
    moveFlash(this, model, dt);
  }

  /** After the camera of held things has taken its place for this frame. */
  aimReticles(): void {
    const model = this.models.get(this.kind);
    if (model?.visible) aimReticles(model, this.vm.camera);
  }

  /** What is seen of one shot. */
  fire(kind: string): void {
    kick(this, kind);
  }

  /** The flash of the launcher under the barrel. */
  glFlash(): void {
    lightFlash(this, uniform(0.12, 0.15), true);
  }

  /** Where the world shows the muzzle, also of a gun that isn't drawn yet. */
  getMuzzleWorld(kind: string, camera: PerspectiveCamera, out: Vector3): Vector3 {
    const model = this.models.get(kind);
    if (!model) return out.copy(camera.position);
    out.copy(model.userData.muzzle).applyMatrix4(model.matrixWorld);
    return seenThrough(this.vm.camera, camera, MUZZLE_WORLD_DIST, out);
  }

  /** And its cylinder. */
  getCylinderWorld(kind: string, camera: PerspectiveCamera, out: Vector3): Vector3 {
    const cylinder = this.models.get(kind)?.userData.cyl;
    if (!cylinder) return this.getMuzzleWorld(kind, camera, out);
    return seenThrough(this.vm.camera, camera, MUZZLE_WORLD_DIST, cylinder.getWorldPosition(out));
  }

  /** The view as one gun's own. */
  adapter(kind: string): GunView {
    return {
      getMuzzleWorld: (camera, out) => this.getMuzzleWorld(kind, camera, out),
      getCylinderWorld: (camera, out) => this.getCylinderWorld(kind, camera, out),
      fire: () => this.fire(kind),
      startReload: (reload) => {
        this.reloads.set(kind, reload);
      },
      event: (cue) => this.reloadEvent(kind, cue),
    };
  }

  reloadEvent(kind: string, cue: string): void {
    if (kind === 'revolver') chamberCue(this, cue);
  }

  // ---- models

  /** In place of a stand-in. */
  setModel(kind: string, model: GunModel): void {
    this.pristine.set(kind, bareCopy(model));
    this.models.get(kind)?.removeFromParent();
    this.enter(kind, model);
    this.roundsChanged = true;
    this.onModel?.(kind);
  }

  /** A mod gun. One that is held already stays in the hand, with its new looks. */
  addModel(kind: string, model: GunModel, base: GunId | 'pistol'): void {
    this.models.get(kind)?.removeFromParent();
    this.reloads.delete(kind);
    this.enter(kind, model);
    this.baseOf.set(kind, base);
  }

  removeModel(kind: string): void {
    this.models.get(kind)?.removeFromParent();
    this.models.delete(kind);
    this.reloads.delete(kind);
    this.baseOf.delete(kind);
    if (this.kind !== kind) return;
    this.kind = 'ak';
    this.show = 0; // or the AK would be seen to sink in its place
  }

  /** The built-in gun that `kind` is or goes by. */
  base(kind: string): string {
    return this.baseOf.get(kind) ?? kind;
  }

  /** Also while everything is put away: what comes back into the hand has finished long ago. */
  private runClocks(dt: number): void {
    this.pumpT = clock(this.pumpT, dt, PUMP_CYCLE);
    this.boltT = clock(this.boltT, dt, BARREL_CYCLE);
    this.cycT = clock(this.cycT, dt, BOLT_CYCLE);
    this.revT = clock(this.revT, dt, HAMMER_CYCLE);
  }

  private enter(kind: string, model: GunModel): void {
    enterHand(this.vm.scene, model).visible = this.models.get(kind)?.visible ?? false;
    this.models.set(kind, model);
    restAtHip(model);
  }

  /** From one long gun to another at once: only an empty hand has to be raised. */
  private take(kind: string): void {
    if (kind === this.kind) return;
    const before = this.models.get(this.kind);
    if (before) {
      before.visible = false;
      restAtHip(before);
    }
    this.kind = kind;
    this.roundsChanged = true;
    this.pumpT = this.boltT = this.cycT = this.revT = -1;
  }
}

/** -1 while it rests, and again once it has passed `end`. */
const clock = (t: number, dt: number, end: number) => (t < 0 || t + dt > end ? -1 : t + dt);
