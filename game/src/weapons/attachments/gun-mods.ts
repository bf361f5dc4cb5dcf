// gun-mods.ts: the parts on the player's guns. Every change counts at once: for how a gun shoots, how it sounds, how it
// looks and how one aims with it.

import type { Object3D } from 'three';
import { type GearKey, getCustom, onCustomChange } from '../../core/custom';
import type { Input } from '../../core/input';
import { FRACTION } from '../../core/maths';
import type { Game } from '../../game';
import type { LongGunView } from '../long-guns/long-gun-view';
import type { Lens } from '../long-guns/model-data';
import type { LauncherType } from '../rocket/kinds';
import type { GunLook, Viewmodel } from '../viewmodel';
import { offerCustom, paintLongGun, paintPistol } from './ammunition';
import { updateMenu } from './menu';
import { mountLongGun } from './mounting/long-gun';
import { mountModGun, paintModGun } from './mounting/mod-gun';
import { aimPistolReticle, mountPistol, type PistolMount } from './mounting/pistol';
import {
  factoryChoice,
  GUN_OPTS,
  type ModVariant,
  type Selection,
  type Slot,
  slotsOf,
  variantOf,
} from './offer';
import { overlayOf } from './overlay';
import { loadOptics } from './parts/optics';
import { type Payload, restore, restoreGun } from './saved';

export class GunMods {
  readonly sel = new Map<string, Selection>(); // by gun
  gren: 'frag' | 'custom' = 'frag';
  rl: LauncherType = 'normal';
  il: Payload = 'vehicle';

  // The menu
  open = false;
  kind = ''; // the tool to which it belongs
  slot = 0; // among those that the gun offers
  changes = 0; // counts whatever the panel shows

  readonly look: GunLook = {
    w: FRACTION,
    rx: FRACTION,
    ry: FRACTION,
    rz: FRACTION,
    y: FRACTION,
    z: FRACTION,
  };
  pz = 4; // x, of every optic that can be turned up and down
  pistol: PistolMount | null = null; // until its model is there

  _clock = FRACTION; // s
  _pressed = Number.NEGATIVE_INFINITY; // when L was last pressed
  _lookT = -1; // s since the player began to look the gun over, -1 when not
  _looked = ''; // that gun
  private fetching = false; // the optics' files have been asked for

  constructor(
    readonly game: Game,
    readonly vm: Viewmodel,
    readonly longGuns: LongGunView,
  ) {
    for (const [kind, offer] of GUN_OPTS) {
      this.sel.set(kind, factoryChoice(offer));
      offerCustom(kind, this.sel.get(kind));
    }
    restore(this);
    vm.look = longGuns.look = this.look;
    for (const kind of this.sel.keys()) this.apply(kind);
    longGuns.onModel = (kind) => this.dress(kind);
    onCustomChange((key) => this.gearChanged(key));
  }

  /** Once a frame, on real time, before the guns. True while its menu is open and the weapons rest. */
  update(dt: number, input: Input, tool: string, free: boolean): boolean {
    if (!this.pistol && this.vm.parts) this.dress('pistol');
    return updateMenu(this, dt, input, tool, free);
  }

  /** After a choice has changed. */
  apply(kind: string): void {
    this.rate(kind);
    this.dress(kind);
    if (this.holds(kind, 'light')) this.game.flashlight.ensure();
    if (this.holds(kind, 'laser')) this.game.laser.ensure();
    this.changes++;
  }

  /** A pack's gun, whose offer has just been entered. */
  register(kind: string): void {
    const offer = GUN_OPTS.get(kind);
    if (!offer) return;
    this.sel.set(kind, factoryChoice(offer));
    offerCustom(kind, this.sel.get(kind));
    restoreGun(this, kind);
    this.apply(kind);
  }

  unregister(kind: string): void {
    this.sel.delete(kind);
    if (this.kind === kind) this.open = false;
  }

  // ---- what others ask

  /** The mounted lamp or laser itself: it shines from its origin along its -Z. */
  lampOf(tool: string, part: 'light' | 'laser'): Object3D | null {
    if (tool === 'pistol') return this.pistol?.[part] ?? null;
    return this.longGuns.models.get(tool)?.userData[part] ?? null;
  }

  /** Whether the gun is in the picture. */
  drawn(tool: string): boolean {
    return tool === 'pistol' ? this.vm.holder.visible : this.longGuns.visible;
  }

  /** The launcher under the barrel. */
  glOf(kind: string): boolean {
    return this.sel.get(kind)?.under === 'gl' && !this.variant(kind, 'under');
  }

  /** What is chosen in that slot, if it is a variant of the gun itself. */
  variant(kind: string, slot: Slot): ModVariant | null {
    const { mod } = this.longGuns.models.get(kind)?.userData ?? {};
    return variantOf(mod, slot, this.sel.get(kind)?.[slot] ?? null);
  }

  /** How much the whole view is magnified while aiming. */
  zoomFor(tool: string): number {
    const data = this.opticOf(tool);
    if (!data || data.optMask) return 1;
    return data.zooms ? this.pz : (data.zoom ?? 1);
  }

  /** The lens of an optic that magnifies only inside itself. */
  pipLens(tool: string): Lens | null {
    const data = this.opticOf(tool);
    return (data?.optMask && data.optLens) || null;
  }

  lensZoom(tool: string): number {
    return this.pipLens(tool) ? this.pz : 1;
  }

  /** After the camera of held things has taken its place for this frame. */
  aimReticle(): void {
    if (this.pistol) aimPistolReticle(this.vm, this.pistol);
  }

  /** Null while one looks over the launcher's sight instead. */
  private opticOf(tool: string) {
    const { ugl } = this.game;
    if (ugl.mode && ugl.has(tool)) return null;
    return this.longGuns.models.get(tool)?.userData ?? null;
  }

  private holds(kind: string, part: string): boolean {
    const sel = this.sel.get(kind);
    return sel?.under === part || sel?.side === part;
  }

  // ---- what a choice changes

  /** Its numbers. */
  private rate(kind: string): void {
    const [gun, sel] = [this.game.guns.get(kind), this.sel.get(kind)];
    if (!gun || !sel) return;
    gun.over = null;
    gun.over = overlayOf(kind, sel, gun.W, this.longGuns.models.get(kind)?.userData.mod);
    gun.ammo = Math.min(gun.ammo, gun.W.magSize);
  }

  /** Its looks, also when its model has just arrived. */
  private dress(kind: string): void {
    const sel = this.sel.get(kind);
    if (!sel) return;
    if (sel.optic && sel.optic !== 'iron') this.fetchOptics();
    if (kind === 'pistol') {
      const { parts } = this.vm;
      if (parts) this.pistol = mountPistol(this.vm, parts, this.pistol, sel);
    } else {
      const model = this.longGuns.models.get(kind);
      if (!model) return;
      const { mod } = model.userData;
      if (mod) mountModGun(kind, model, mod, sel);
      else {
        paintLongGun(kind, model, { ...sel, ammo: null }); // a new magazine copies the factory's colours
        mountLongGun(kind, model, sel);
      }
    }
    this.paint(kind, sel);
  }

  private paint(kind: string, sel: Selection): void {
    const model = this.longGuns.models.get(kind);
    if (kind === 'pistol') {
      if (this.vm.parts) paintPistol(this.vm.parts, sel);
    } else if (model?.userData.mod) paintModGun(model.userData.mod, sel);
    else if (model) paintLongGun(kind, model, sel);
  }

  /** Their files are asked for when the first gun wants one. Until then it keeps its iron sights. */
  fetchOptics(): void {
    if (this.fetching) return;
    this.fetching = true;
    void loadOptics().then(() => {
      for (const [kind, { optic }] of this.sel) if (optic && optic !== 'iron') this.dress(kind);
    });
  }

  private gearChanged(key: GearKey): void {
    this.changes++;
    if (key === 'grenade' && !getCustom('grenade')) {
      this.gren = 'frag';
      this.game.ugl.forgetCustom();
    }
    if (key !== 'bullet') return;
    for (const kind of GUN_OPTS.keys()) {
      const sel = this.sel.get(kind);
      const before = sel?.ammo;
      offerCustom(kind, sel);
      if (!sel) continue;
      if (before === 'custom' || sel.ammo === 'custom') this.rate(kind);
      if (before !== sel.ammo) this.paint(kind, sel);
    }
    this.slot = Math.min(this.slot, Math.max(0, slotsOf(this.kind).length - 1));
  }
}
