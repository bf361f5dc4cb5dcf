// mod-gun.ts: puts the chosen parts on a gun out of a pack. Such a gun brings variants of its own parts and marks the
// places where others go.

import { Color, Group, Mesh, type Object3D, Vector3 } from 'three';
import type { GunModel, GunModelData, Lens } from '../../long-guns/model-data';
import {
  GUN_OPTS,
  MOD_ATT,
  type ModAttachment,
  type ModGun,
  type ModVariant,
  type Selection,
  type Slot,
  variantOf,
} from '../offer';
import { buildLaser, buildLight } from '../parts/housings';
import { buildMuzzle } from '../parts/muzzles';
import { buildOptic } from '../parts/optics';
import { asHeld } from '../parts/part-mesh';
import { RED_DOT, reticleMaterial } from '../parts/reticle';
import { aimThrough, DROP, placeOptic, stripGun } from './long-gun';

/**
 * A minimum: a gun whose own `aimBack0` is larger keeps that.
 */
const EYE = 0.22; // m behind a pack's optic
/**
 * Used where the pack marks no point for an optic.
 */
const ABOVE_SIGHT = 0.01; // m
const DOT_ORDER = 3;

/**
 * Every call starts from the bare gun, so it can be repeated with any choice. The order matters:
 * strip, put all variants back to the gun's own pieces, then fit slot by slot. Ammunition has no
 * part here; `paintModGun` shows it.
 */
export function mountModGun(kind: string, model: GunModel, mod: ModGun, sel: Selection): void {
  const { userData: data } = model;
  stripGun(data);
  data.att = [];
  // All variants are reset before any is shown; otherwise the piece of an earlier choice would
  // stay visible beside the new one.
  for (const { show, hide } of Object.values(mod.vars)) {
    for (const piece of show) piece.visible = false;
    for (const piece of hide) piece.visible = true;
  }
  const sighted = !sel.optic || sel.optic === 'iron';
  for (const piece of [...mod.ironRear, ...mod.opticHide]) piece.visible = sighted;
  const base = GUN_OPTS.get(kind)?.base ?? kind;
  fitMuzzle(model, mod, sel.muzzle, base);
  if (!sighted) fitOptic(model, mod, sel.optic);
  for (const slot of ['under', 'side', 'mag'] as const) fitSlot(model, mod, slot, sel[slot]);
}

/**
 * Returns the variant so that callers can stop there. They ask here before looking at packs or
 * built-in parts, because a variant may share an id with either.
 */
function showVariant(mod: ModGun, slot: Slot, id: string | null): ModVariant | null {
  const variant = variantOf(mod, slot, id);
  for (const piece of variant?.show ?? []) piece.visible = true;
  for (const piece of variant?.hide ?? []) piece.visible = false;
  return variant;
}

/**
 * Expects the fresh `att` list from `mountModGun`. Without a list the part would still be added to
 * the model, but not recorded.
 */
function attach(model: GunModel, part: Object3D): void {
  model.add(asHeld(part));
  model.userData.att?.push(part);
}

function fitMuzzle(model: GunModel, mod: ModGun, id: string | null, base: string): void {
  const { userData: data } = model;
  // Without a marked point, the device goes where the muzzle is before anything moves it.
  const point = mod.slots.muzzle?.p ?? data.muzzle.clone();
  const variant = showVariant(mod, 'muzzle', id);
  const added = MOD_ATT.get(id ?? '');
  // A variant without an effect ends the search: a pack's part with the same id must not lend it
  // one.
  const effect = variant ? variant.effect : added?.json.effect;
  // The id alone counts for the built-in suppressor. A variant of that name hides the flash only
  // if its effect says `suppressed`.
  data.noFlash = (id === 'suppressor' && !variant) || Boolean(effect?.suppressed);
  if (variant) {
    if (variant.muzzle) data.muzzle.copy(variant.muzzle);
    return;
  }
  if (added) {
    const { toGun, copy } = placeCopy(model, added, point, added.info.points.pt_mount);
    const end = added.info.points.pt_muzzle;
    if (end) data.muzzle.copy(toGun(end));
    ontoBarrel(data, copy);
    return;
  }
  const device = buildMuzzle(id, mod.bore, base);
  if (!device) return;
  device.obj.position.copy(point);
  attach(model, device.obj);
  ontoBarrel(data, device.obj);
  // `copy` returns the muzzle, so `point` stays as it was. From -0.6, a device 0.18 long gives
  // -0.78.
  data.muzzle.copy(point).z -= device.len;
}

/** What is screwed on recoils along. */
function ontoBarrel({ barrel }: GunModelData, device: Object3D): void {
  if (!barrel) return;
  // Turns a place in the gun's frame into one in the barrel's. The resting place is preferred to
  // the current one, so mounting during recoil leaves no offset. `add` then takes the device from
  // the model, while `att` still lists it.
  device.position.sub(barrel.userData.home ?? barrel.position);
  barrel.add(device);
}

function fitOptic(model: GunModel, mod: ModGun, id: string | null): void {
  const { userData: data } = model;
  if (showVariant(mod, 'optic', id) || !id) return;
  data.optSlot = mod.slots.optic?.p ?? null;
  const added = MOD_ATT.get(id);
  data.zoom = added?.json.effect?.zoom;
  if (!added) {
    const optic = buildOptic(id);
    // An id that yields no optic must not leave the gun without sights, so the pieces hidden by
    // `mountModGun` come back.
    if (optic) attach(model, placeOptic(data, optic, DROP[id] ?? 0, false));
    else for (const piece of [...mod.ironRear, ...mod.opticHide]) piece.visible = true;
    return;
  }
  const rear = data.sightRear0 ?? data.muzzle;
  // `clone` keeps the stored rear sight from being raised as well. A sight at 0.08 gives a point
  // at 0.09.
  const point = data.optSlot ?? rear.clone().setY(rear.y + ABOVE_SIGHT);
  const { toGun, lens } = placeCopy(model, added, point);
  const eye = added.info.points.pt_eye;
  if (eye) aimThrough(data, toGun(eye), Math.max(EYE, data.aimBack0 ?? 0));
  data.optLens = lens;
}

function fitSlot(model: GunModel, mod: ModGun, slot: 'under' | 'side' | 'mag', id: string | null): void {
  const point = mod.slots[slot]?.p;
  // `showVariant` has to come first: it shows the pieces, and a variant needs no marked point.
  if (showVariant(mod, slot, id) || !point || !id) return;
  const added = MOD_ATT.get(id);
  if (added) placeCopy(model, added, point);
  else if (id === 'light' || id === 'laser') model.userData[id] = lamp(model, slot, point, id);
}

/** Beside the gun on the point's own side, or hanging below it. */
function lamp(
  model: GunModel,
  slot: 'under' | 'side' | 'mag',
  { x, y, z }: Vector3,
  id: 'light' | 'laser',
): Group {
  const isLight = id === 'light';
  // Metres from the point: `off` sideways or down, `back` along -Z. A light at z = -0.3 ends up at
  // -0.35.
  const [off, back] = isLight ? [0.0176, 0.05] : [0.0175, 0.033];
  const housing = isLight ? buildLight({ len: 0.1, clampZ: 0.05 }) : buildLaser({ len: 0.064 });
  if (slot === 'side') {
    // A point at exactly x = 0 counts as the right side.
    const left = x < 0;
    housing.rotation.z = left ? Math.PI : 0;
    housing.position.set(x + (left ? -off : off), y, z - back);
  } else {
    housing.rotation.z = -Math.PI / 2;
    housing.position.set(x, y - off, z - back);
  }
  attach(model, housing);
  return housing;
}

// ---- parts of packs

const UP = new Vector3(0, 1, 0);

/** A copy of its model: +X becomes -Z, and `anchor` lands on `point`. The shapes stay those of the pack. */
function placeCopy(
  model: GunModel,
  { info }: ModAttachment,
  point: Vector3,
  anchor = new Vector3(),
): { copy: Object3D; toGun: (p: Vector3) => Vector3; lens?: Lens } {
  // Takes (x, y, z) to (z, y, -x). It works on a clone because the points belong to the pack and
  // serve later mounts too.
  const turn = (p: Vector3) => p.clone().applyAxisAngle(UP, Math.PI / 2);
  const at = point.clone().sub(turn(anchor));
  // The group carries the turn and the place, so a transform on the scene itself is kept.
  const copy = new Group().add(info.scene.clone());
  copy.rotation.y = Math.PI / 2;
  copy.position.copy(at);
  let lens: Lens | undefined;
  copy.traverse((piece) => {
    const name: string = piece.userData.quvName ?? '';
    if (/^(slot|var)_/.test(name)) piece.visible = false;
    if (!(piece instanceof Mesh) || !name.startsWith('dot__')) return;
    piece.material = lens?.material ?? reticleMaterial(RED_DOT); // several panes show one mark
    piece.renderOrder = DOT_ORDER;
    // Set after the material, so the first pane makes it and later ones reuse it. Only the copy's
    // meshes get it; the pack's keep their own.
    lens ??= piece;
  });
  copy.userData.lent = true;
  attach(model, copy);
  // `toGun` holds on to `at`, so it stays right after `ontoBarrel` has changed the copy's
  // position.
  return { copy, toGun: (p) => turn(p).add(at), lens };
}

/** Painted for ammunition that doesn't kill. No other mesh has these materials. */
export function paintModGun({ pepper }: ModGun, { ammo }: Selection): void {
  for (const { material } of pepper?.meshes ?? []) {
    for (const paint of [material].flat()) {
      if (!('color' in paint && paint.color instanceof Color)) continue;
      // Stored at the first paint only, before the colour changes; later calls would otherwise
      // take the pepper colour for the factory's. `??=` also keeps a stored 0, which is black.
      paint.userData.factory ??= paint.color.getHex();
      paint.color.setHex(ammo === 'pepper' && pepper ? pepper.color : paint.userData.factory);
    }
  }
}
