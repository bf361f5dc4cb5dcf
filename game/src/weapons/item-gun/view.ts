// view.ts: the item launcher in the hand: its pose, its bands of light, its screen and the charm on its left side.

import {
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  type PerspectiveCamera,
  PlaneGeometry,
  Vector3,
} from 'three';
import { approach, FRACTION, smooth } from '../../core/maths';
import type { Player } from '../../player/player';
import { enterHand } from '../enter-hand';
import { HeldSway } from '../held-sway';
import { KickSpring } from '../kick-spring';
import type { GunModel } from '../long-guns/model-data';
import type { Viewmodel } from '../viewmodel';
import { Charm } from './charm';
import type { ItemGun } from './item-gun';
import { PayloadScreen } from './screen';

const RAISED = 8; // 1/s
const SWAY = {
  ...{ perPixel: 0.0003, most: 0.03, follows: 7, bob: 0.012, standing: 5, running: 6 },
  soft: true,
} as const;
const HIP = new Vector3(0.15, -0.19, -0.44);
const AIM = new Vector3(0, -0.112, -0.3);
const SHOWN = new Vector3(0, -0.08, -0.52); // its left side and its back to the eye
const LOOKED_AT = -0.5; // m ahead, while it is looked over
const HUES = 4000; // ms for all of them

const at = new Vector3();
const turn = new Vector3();
const held = new Vector3();

/**
 * Moves the launcher's model before the eye. `update` builds the pose in the shared vectors `at`
 * and `turn`: first hip or aim with sway and kick, then the menu's view, then a free look over it.
 * Just the finished pose goes to the model, and the charm follows from the model's matrix.
 */
export class ItemGunView {
  show = FRACTION; // 0 put away .. 1 raised
  readonly kick = new KickSpring(180, 15);
  private model: GunModel | null = null;
  private readonly sway = new HeldSway(SWAY);
  private insp = FRACTION; // 0..1, its menu is open
  /**
   * Made at first need and then kept, so the warm-up and a later `setModel` use the same
   * materials.
   */
  private parts: { screen: PayloadScreen; charm: Charm; light: MeshBasicMaterial } | null = null;

  constructor(private readonly vm: Pick<Viewmodel, 'scene'>) {}

  get visible(): boolean {
    // `show` creeps towards 0 without quite getting there, so a small rest counts as put away.
    return this.show > 0.02;
  }

  setModel(model: GunModel): void {
    const { screen: display, rgb, boxes, points } = model.userData;
    // Checked before anything is changed: if a part is lacking, the former model stays in place.
    if (!display || !rgb || !boxes || !points) throw new Error('The item launcher lacks a part.');
    this.model?.removeFromParent();
    this.model = model;
    const { screen, charm, light } = this.make();
    for (const part of model.children) {
      // The display and the light bands are left out, as they get materials of their own below.
      if (part instanceof Mesh && part !== display && part !== rgb) part.material = bodyMaterial();
    }
    rgb.material = light;
    screen.install(display);
    charm.hangOn(boxes.shell, points.keychain);
    enterHand(this.vm.scene, model);
  }

  /** One of everything that is drawn, for the warm-up. */
  samples(): Object3D {
    const { screen, charm, light } = this.make();
    const flat = new PlaneGeometry(0.01, 0.01);
    return new Group().add(new Mesh(flat, screen.material), new Mesh(flat, light), charm.samples());
  }

  private make() {
    this.parts ??= {
      screen: new PayloadScreen(),
      charm: new Charm(this.vm.scene),
      light: new MeshBasicMaterial({ color: 0xff0000, toneMapped: false }),
    };
    return this.parts;
  }

  update(
    dt: number,
    gun: ItemGun,
    inHand: boolean,
    player: Player,
    mouseDX: number,
    mouseDY: number,
    camera: PerspectiveCamera,
  ): void {
    // Runs even without a model, so `show` is right by the time one is set.
    this.show += ((inHand ? 1 : 0) - this.show) * approach(RAISED, dt);
    const { model, parts } = this;
    if (!model || !parts) return;
    model.visible = this.visible;
    if (!model.visible) {
      // The charm has to be hidden by its own call; hiding the model isn't relied on for it.
      parts.charm.hide();
      return;
    }
    this.settle(dt, player, mouseDX, mouseDY);
    this.pose(player);
    this.showAround(dt, gun);
    model.position.copy(at);
    model.rotation.set(turn.x, turn.y, turn.z);
    // The charm reads `matrixWorld` right below; without this it would hang where the model was a
    // frame ago.
    model.updateMatrixWorld(true);
    // Goes by the clock of the day, so the colours also change while game time stands still: a
    // quarter of the circle each second.
    parts.light.color.setHSL((Date.now() / HUES) % 1, 1, 0.5);
    parts.screen.draw(gun.type, gun.type === 'random' ? (gun.last ?? 'random') : gun.type, gun.kmh);
    parts.charm.update(dt, model.matrixWorld, camera);
  }

  private settle(dt: number, player: Player, mouseDX: number, mouseDY: number): void {
    this.kick.settle(dt);
    this.sway.update(dt, player, mouseDX, mouseDY, player.adsBlend);
  }

  private pose({ adsBlend: a, sprintK }: Player): void {
    // Overwrites `at` completely, so nothing of the last frame's pose is left in it; the later
    // steps add to it.
    at.lerpVectors(HIP, AIM, a);
    // Aiming takes the running pose away: with `adsBlend` at 1 nothing of it remains.
    const run = sprintK * (1 - a);
    at.x += this.sway.x;
    // Put away, it hangs 0.4 m lower; at `show` 0.5 it is still 0.2 m down.
    at.y += this.sway.y - 0.4 * (1 - this.show) - 0.06 * run;
    at.z += 0.04 * this.kick.off;
    turn.set(0.05 * this.kick.off - 0.3 * run, 0.04 * (1 - a), 0);
  }

  private showAround(dt: number, { game: { mods } }: ItemGun): void {
    const open = mods.open && mods.kind === 'itemgun';
    this.insp += ((open ? 1 : 0) - this.insp) * approach(RAISED, dt);
    if (this.insp > 0.001) {
      const q = smooth(this.insp);
      // At `q` = 1 the place is `SHOWN` alone, without sway or kick. The turn is added instead, up
      // to 1.15 rad, about 66 degrees.
      at.lerp(SHOWN, q);
      turn.x += 0.12 * q;
      turn.y += 1.15 * q;
    }
    const { look } = mods;
    if (!look || look.w <= 0.001) return;
    // Comes last, so it outweighs the menu's view: with `look.w` at 1 the place depends on `look`
    // alone. `held` is a separate vector because `at` is being blended.
    at.lerp(held.set(0, SHOWN.y + look.y, LOOKED_AT + look.z), look.w);
    turn.x += look.rx * look.w;
    turn.y += look.ry * look.w;
    turn.z += look.rz * look.w;
  }
}

const bodyMaterial = () => new MeshStandardMaterial({ vertexColors: true, roughness: 0.5, metalness: 0.04 });
