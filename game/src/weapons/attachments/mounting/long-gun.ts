// long-gun.ts: puts the chosen parts on a rifle, shotgun or other built-in long gun, and tells where one now aims, where
// the muzzle is and where lamps shine from.

import { type Group, Mesh, type Object3D, Vector3 } from 'three';
import type { GunModel, GunModelData } from '../../long-guns/model-data';
import { buildUGL } from '../../under-barrel/model';
import { GUN_OPTS, type Selection } from '../offer';
import { buildLaser, buildLight, CLAMP_TOP, type LongHousing } from '../parts/housings';
import { magGeometry, shotgunTube } from '../parts/magazines';
import { buildMuzzle } from '../parts/muzzles';
import { buildOptic, type OpticMount, opticRiser } from '../parts/optics';
import { asHeld, takeOff } from '../parts/part-mesh';

/** m by which an optic hangs lower than the line of sight: its reticle sits that much above the window's middle. */
export const DROP: Readonly<Record<string, number>> = { holo: 0.002 };
const SIGHT_LINE = 0.3; // m between its two points
const ABOVE_SIGHTS = 0.004; // m between iron sights and the foot of an optic
const BEHIND_SIGHT = 0.015; // m
const INTO_GUN = 0.04; // m below the rear sight, where the riser's foot is hidden
const NOSE = 0.006; // m that a lamp stays behind the front of its rail

export function mountLongGun(kind: string, model: GunModel, sel: Selection): void {
  const { userData: data } = model;
  const { bore = 0.008 } = GUN_OPTS.get(kind) ?? {};
  stripGun(data);
  const att: Object3D[] = [];
  data.att = att;
  const add = <T extends Object3D>(part: T, to: Object3D = model): T => {
    to.add(asHeld(part));
    att.push(part);
    return part;
  };
  addMuzzle(kind, data, sel, bore, add);
  const optic = sel.optic && sel.optic !== 'iron' && data.sightRear ? buildOptic(sel.optic) : null;
  if (optic) add(placeOptic(data, optic, DROP[sel.optic ?? ''] ?? 0));
  if (data.iron) data.iron.visible = !optic;
  changeMagazine(kind, data, sel);
  const tube = kind === 'shotgun' && sel.mag === 'ext' ? shotgunTube(data) : null;
  if (tube) add(tube);
  for (const [slot, build] of [
    ['light', buildLight],
    ['laser', buildLaser],
  ] as const) {
    const housing = lampFor(kind, data, sel, slot, build, bore);
    if (housing) data[slot] = add(housing);
  }
  if (sel.under === 'gl') for (const part of buildUGL(kind, data) ?? []) add(part);
}

/** As the factory made it. The first call remembers that. */
export function stripGun(data: GunModelData): void {
  takeOff(data.att ?? []);
  for (const shape of Object.values(data.ugl?.projGeos ?? {})) shape.dispose();
  if (!data.muzzle0) {
    data.muzzle0 = data.muzzle.clone();
    data.sightRear0 = data.sightRear?.clone() ?? null;
    data.sightFront0 = data.sightFront?.clone() ?? null;
    data.aimBack0 = data.aimBack;
    data.mag0 = data.mag instanceof Mesh ? data.mag.geometry : undefined;
  }
  data.muzzle.copy(data.muzzle0);
  data.sightRear = data.sightRear0?.clone() ?? null;
  data.sightFront = data.sightFront0?.clone() ?? null;
  data.aimBack = data.aimBack0;
  data.att = data.ugl = data.light = data.laser = undefined;
  data.optLens = data.optMask = data.zooms = data.zoom = undefined;
  data.noFlash = false;
}

type Add = <T extends Object3D>(part: T, to?: Object3D) => T;

function addMuzzle(kind: string, data: GunModelData, { muzzle }: Selection, bore: number, add: Add): void {
  const device = buildMuzzle(muzzle, bore, kind);
  data.noFlash = muzzle === 'suppressor';
  if (!device) return;
  device.obj.position.copy(data.muzzle);
  const { barrel } = data;
  if (barrel) device.obj.position.sub(barrel.userData.home ?? barrel.position); // it recoils along
  add(device.obj, barrel);
  data.muzzle.z -= device.len;
}

// ---- the optic

/** On its rail, or on a block behind the rear sight. From now on one aims through it. */
export function placeOptic(data: GunModelData, optic: OpticMount, drop: number, blocks = true): Group {
  const { obj, base, front, back, eye } = optic;
  const { optSlot, sightRear0, sightFront0 } = data;
  const lift = blocks ? (data.optLift ?? 0) : 0;
  const rear = sightRear0 ?? data.muzzle;
  const sights = Math.max(rear.y, sightFront0?.y ?? rear.y);
  const y = optSlot ? optSlot.y + base + lift : sights + base + ABOVE_SIGHTS;
  const z = optSlot ? optSlot.z - (front + back) / 2 : rear.z + BEHIND_SIGHT - front;
  obj.position.set(0, y - drop, z);
  const riser = optSlot ? (lift ? lift + 0.002 : 0) : y - base - (rear.y - INTO_GUN);
  if (blocks && riser > 0) obj.add(opticRiser(optic, riser));
  aimThrough(data, new Vector3(0, y, z), data.handgun ? Math.max(eye, data.aimBack0 ?? 0) : eye);
  data.optLens = optic.lens;
  data.optMask = optic.mask ?? undefined;
  data.zooms = optic.vari ?? undefined;
  return obj;
}

/** The line of sight runs through `lens` as the barrel does. */
export function aimThrough(data: GunModelData, lens: Vector3, eye: number): void {
  data.sightRear = lens;
  data.sightFront = lens.clone().setZ(lens.z - SIGHT_LINE);
  data.aimBack = eye;
}

// ---- the magazine

function changeMagazine(kind: string, { mag, mag0 }: GunModelData, sel: Selection): void {
  if (!(mag instanceof Mesh) || !mag0) return;
  if (mag.geometry !== mag0) mag.geometry.dispose();
  mag.geometry = magGeometry(sel.mag, mag0, kind);
}

// ---- lamps and lasers

type Lamp = 'light' | 'laser';

function lampFor(
  kind: string,
  data: GunModelData,
  { under, side }: Selection,
  id: Lamp,
  build: (long?: LongHousing) => Group,
  bore: number,
): Group | null {
  const { underPt } = data;
  if (under === id && underPt) {
    const small = build();
    small.position.set(0, underPt.y - CLAMP_TOP, underPt.z + NOSE);
    return small;
  }
  if (side !== id) return null;
  const { x, y, z, ...shape } = sideOf(kind, data, bore, id);
  const long = build(id === 'light' ? shape : { len: 0.064, gap: shape.gap });
  long.rotation.z = Math.PI; // its clamp toward the gun
  long.position.set(x, y, z);
  return long;
}

type SidePlace = LongHousing & { x: number; y: number; z: number };

/** On the left: at a marked point, on the handguard, on the barrel's band, or beside the barrel. */
function sideOf(kind: string, data: GunModelData, bore: number, id: Lamp): SidePlace {
  const off = id === 'light' ? 0.0146 : 0.0145;
  const { sidePt, boxes = {}, muzzle0 = data.muzzle } = data;
  const long = { len: 0.11, clampZ: 0.06, gap: 0.004 };
  if (sidePt) return { ...long, x: sidePt.x - off, y: sidePt.y, z: sidePt.z };
  const block = kind === 'ak' ? boxes.handguard : kind === 'shotgun' ? boxes.clamp : undefined;
  if (!block) {
    const z = muzzle0.z + (kind === 'shotgun' ? 0.06 : 0.2);
    return { len: 0.09, x: -2.2 * bore - 0.016, y: muzzle0.y - 0.012, z };
  }
  const { min, max } = block;
  const middle = (min.y + max.y) / 2;
  if (kind === 'shotgun') {
    return { len: 0.08, clampZ: 0.022, gap: 0.004, x: min.x - off, y: middle - 0.002, z: min.z - 0.012 };
  }
  return { ...long, x: min.x - off, y: middle - 0.004, z: min.z + (id === 'light' ? -0.004 : 0.004) };
}
