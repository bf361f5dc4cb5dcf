// view.ts: the launcher on the player's shoulder: painted by type, with the sight of that type, and how it moves.

import {
  type BufferAttribute,
  type BufferGeometry,
  Color,
  Mesh,
  MeshStandardMaterial,
  type PerspectiveCamera,
  Vector3,
} from 'three';
import { approach, FRACTION, smooth } from '../../core/maths';
import type { Player } from '../../player/player';
import { enterHand } from '../enter-hand';
import { HeldSway } from '../held-sway';
import { KickSpring } from '../kick-spring';
import type { GunModel } from '../long-guns/model-data';
import { seenThrough } from '../seen-through';
import { MUZZLE_WORLD_DIST, type Viewmodel } from '../viewmodel';
import { type LauncherType, SPEC } from './kinds';
import type { Launcher } from './launcher';
import { type Sight, scopeModel, stingerSight } from './models';

type Category = 'body' | 'ring' | 'vent' | 'bore' | 'stock' | 'grip';

const CAT: readonly Category[] = ['body', 'ring', 'vent', 'bore', 'stock', 'grip'];

type Paint = Record<Category, number> & { roughness: number; metalness: number };

const PAL: Readonly<Record<LauncherType, Paint>> = {
  normal: {
    body: 0x56603a,
    ring: 0x3c4229,
    vent: 0x2c2f25,
    bore: 0x121311,
    stock: 0x4b5333,
    grip: 0x24261f,
    roughness: 0.62,
    metalness: 0.15,
  },
  stinger: {
    body: 0xa9aeb3,
    ring: 0x6b7177,
    vent: 0x5d6267,
    bore: 0x151618,
    stock: 0x3c3f43,
    grip: 0x2a2c2f,
    roughness: 0.45,
    metalness: 0.25,
  },
};

const RAISED = 8; // 1/s
const SWAY = { perPixel: 0.0003, most: 0.03, follows: 7, bob: 0.012, standing: 5, running: 6 };
const HIP = new Vector3(0.2, -0.17, -0.24); // on the right shoulder
const SHOWN = new Vector3(0, -0.16, -0.95);

/**
 * Scratch vectors shared by the methods below: `pose` sets `at` and `turn` afresh, `showAround`
 * bends them, and `update` then copies them to the model. They hold nothing from one frame to the
 * next.
 */
const color = new Color();
const at = new Vector3();
const aimed = new Vector3();
const turn = new Vector3();
const held = new Vector3();

/**
 * Holds the launcher's model and places it before the viewmodel's camera. `paint`, `update` and
 * `muzzleWorld` do nothing useful until `setModel` has run, and a new model needs `paint` after
 * it: until then both sights show at once.
 */
export class LauncherView {
  show = FRACTION; // 0 put away .. 1 raised
  readonly kick = new KickSpring(160, 14);
  private model: GunModel | null = null;
  private body: Mesh<BufferGeometry, MeshStandardMaterial> | null = null;
  private cat: Uint8Array = new Uint8Array(); // of each corner, in CAT
  private optics: Record<LauncherType, Sight> | null = null;
  private readonly sway = new HeldSway(SWAY);
  private insp = FRACTION; // 0..1, its menu is open

  constructor(private readonly vm: Pick<Viewmodel, 'scene' | 'camera'>) {}

  setModel(model: GunModel): void {
    this.model?.removeFromParent();
    this.model = model;
    // Only the geometry of the first child is kept. It goes into a new mesh whose material takes
    // its colours from the corners, which is what `paint` writes.
    const [mesh] = model.children;
    if (!(mesh instanceof Mesh)) throw new Error('The launcher has no mesh.');
    this.body = new Mesh(mesh.geometry, new MeshStandardMaterial({ vertexColors: true }));
    this.cat = categories(model, mesh.geometry);
    this.optics = { normal: scopeModel(), stinger: stingerSight() };
    mesh.removeFromParent();
    model.add(this.body, this.optics.normal.object, this.optics.stinger.object);
    enterHand(this.vm.scene, model);
  }

  paint(type: LauncherType): void {
    const { body, cat, optics } = this;
    if (!body || !optics) return;
    const paint = PAL[type];
    const colors = body.geometry.getAttribute('color') as BufferAttribute;
    // `cat` holds one entry for each corner, so repainting needs no new geometry, just other
    // colours at the same indices.
    for (let i = 0; i < cat.length; i++) {
      color.setHex(paint[CAT[cat[i]]]);
      colors.setXYZ(i, color.r, color.g, color.b);
    }
    // Without this the new colours would stay in memory and never reach the graphics card.
    colors.needsUpdate = true;
    body.material.roughness = paint.roughness;
    body.material.metalness = paint.metalness;
    optics.normal.object.visible = type === 'normal';
    optics.stinger.object.visible = type === 'stinger';
  }

  /** False while it isn't drawn. */
  muzzleWorld(camera: PerspectiveCamera, out: Vector3): boolean {
    if (!this.model?.visible) return false;
    // The matrix is the one left by the last `update`, so the muzzle is where the model was last
    // placed.
    out.copy(this.model.userData.muzzle).applyMatrix4(this.model.matrixWorld);
    seenThrough(this.vm.camera, camera, MUZZLE_WORLD_DIST, out);
    return true;
  }

  update(
    dt: number,
    launcher: Launcher,
    inHand: boolean,
    player: Player,
    mouseDX: number,
    mouseDY: number,
  ): void {
    // This runs even while nothing is drawn; otherwise a launcher once put away could not come up
    // again.
    this.show += ((inHand ? 1 : 0) - this.show) * approach(RAISED, dt);
    const { model, optics } = this;
    if (!model || !optics) return;
    model.visible = this.show > 0.02 && launcher.scoped < 0.5; // the sight's picture covers it
    // While hidden, the kick, the sway and the turn for the menu stand still, and go on from there
    // when it reappears.
    if (!model.visible) return;
    this.settle(dt, player, mouseDX, mouseDY);
    this.pose(launcher, optics[launcher.type].eye, player);
    // Must follow `pose`, which overwrites whatever `at` and `turn` held.
    this.showAround(dt, launcher);
    model.position.copy(at);
    model.rotation.set(turn.x, turn.y, turn.z);
    // Done at once, so that `muzzleWorld` doesn't read the place of the frame before.
    model.updateMatrixWorld(true);
  }

  private settle(dt: number, player: Player, mouseDX: number, mouseDY: number): void {
    this.kick.settle(dt);
    this.sway.update(dt, player, mouseDX, mouseDY, player.adsBlend);
  }

  private pose(launcher: Launcher, { x, y, z }: Vector3, { adsBlend: a, sprintK }: Player): void {
    // Fully aimed, the model is shifted by the negative of the sight's eye point, which brings
    // that point onto the camera's axis, `aimBack` m in front of it. For the telescope, whose eye
    // is 0.104 m up, the model goes 0.104 m down.
    at.lerpVectors(HIP, aimed.set(-x, -y, -SPEC[launcher.type].aimBack - z), a);
    // Running tilts and lowers the tube only as far as it isn't aimed.
    const run = sprintK * (1 - a);
    at.x += this.sway.x;
    // Put away, it hangs 0.4 m lower, and rises as `show` nears 1.
    at.y += this.sway.y - 0.4 * (1 - this.show) - 0.06 * run;
    at.z += 0.03 * this.kick.off;
    turn.set(0.035 * this.kick.off - 0.25 * run, 0.025 * (1 - a), 0);
    const r = launcher.reloadT;
    if (r < 0) return;
    // The tube dips, stays down and comes back: b is 0.5 at r = 0.1, 1 from 0.2 to 0.8, and 0.5
    // again at 0.9. A negative r means that no reload is running.
    const b = Math.min(1, 5 * r, 5 * (1 - r));
    at.y -= 0.16 * b;
    at.x -= 0.03 * b;
    turn.x += 0.5 * b;
    turn.z += 0.35 * b;
  }

  private showAround(dt: number, { game: { mods } }: Launcher): void {
    const open = mods?.open && mods.kind === 'rocket';
    this.insp += ((open ? 1 : 0) - this.insp) * approach(RAISED, dt);
    if (this.insp > 0.001) {
      const q = smooth(this.insp);
      // Blends from the pose so far, so opening or closing the menu midway causes no jump.
      at.lerp(SHOWN, q);
      turn.x += 0.2 * q;
      turn.y += 1.25 * q;
      turn.z -= 0.08 * q;
    }
    const look = mods?.look;
    if (!look || look.w <= 0.001) return;
    // `w` weighs the whole look: the place moves toward its target by that share, while the angles
    // are added on top of the present ones.
    at.lerp(held.set(0, SHOWN.y + look.y, SHOWN.z + look.z), look.w);
    turn.x += look.rx * look.w;
    turn.y += 1.2 * look.ry * look.w;
    turn.z += 0.6 * look.rz * look.w;
  }
}

/** The tube's colours go by the place of each corner. */
function categories({ userData: { ranges = {} } }: GunModel, shape: BufferGeometry): Uint8Array {
  const position = shape.getAttribute('position');
  const cat = new Uint8Array(position.count);
  // Corners outside the named ranges keep 0, which is 'body'; so does the whole shape if the model
  // has no ranges.
  for (const [name, { start, count }] of Object.entries(ranges)) {
    for (let i = start; i < start + count; i++) {
      // Distance from the Z axis, along which the tube lies.
      const r = Math.hypot(position.getX(i), position.getY(i));
      cat[i] = CAT.indexOf(
        name === 'tube' ? ofTube(r, position.getZ(i)) : name === 'shoulder-rest' ? 'stock' : 'grip',
      );
    }
  }
  return cat;
}

/**
 * The radius decides first: at 0.06 m a corner is 'ring' wherever it lies along the tube. Between
 * the two radii, z = 0.5 gives 'vent', at the rear end, and z = 0.1 gives 'body'.
 */
function ofTube(r: number, z: number): Category {
  if (r < 0.045) return 'bore';
  if (r > 0.0596) return 'ring';
  return z > 0.47 ? 'vent' : 'body';
}
