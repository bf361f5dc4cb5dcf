// build.ts: a gun out of a pack, ready to be taken up: its model in the frame of all held guns, its numbers, sounds and
// picture. Nothing of the game changes yet.

import { Box3, Group, type Material, Mesh, type Object3D, Vector3 } from 'three';
import { copyPatched } from '../../core/shader-steps';
import type { NameRecord } from '../../core/text';
import { type Base, BLOCKS, type GunJson, type PackFiles, SOUNDS } from '../../packs/format';
import type { ModelInspection } from '../../packs/inspect/inspection';
import type { GunItem } from '../../packs/validate';
import { ICON } from '../../ui/wheel/icons';
import type { GunOffer, ModAttachment, ModGun, ModVariant } from '../attachments/offer';
import { RED_DOT, reticleMaterial } from '../attachments/parts/reticle';
import { AS_HANDGUN } from '../long-guns/gun-models';
import { type CyclingPart, GunModel, type Lens, type MovingBlock } from '../long-guns/model-data';
import type { GunProfile } from '../profiles';
import { offerOf } from './offer';
import { profileOf } from './profile';
import { silhouette } from './silhouette';

export interface BuiltGun {
  kind: string; // "mod:pack:gun", its tool id
  base: Base;
  model: GunModel;
  profile: GunProfile;
  offer: GunOffer;
  icon: string;
  texts: ReadonlyMap<string, NameRecord>;
  samples: ReadonlyMap<string, ArrayBuffer>; // sound files by their key
}

const TRAVEL = { bolt: 0.05, slide: 0.035 }; // m
const DOT_ORDER = 3; // its lens is drawn after the gun

/** Where one aims without sights: over the top of the gun. */
const OVER = 0.005; // m
const LINE = { rear: -0.05, long: 0.3 }; // m

/** A text says what it lacks. `attachments`: of all packs, by full id. */
export function buildGun(
  item: GunItem,
  files: PackFiles,
  attachments: ReadonlyMap<string, Pick<ModAttachment, 'json'>>,
): BuiltGun | string {
  const { json, fullId, info } = item;
  const { base } = json;
  if (!info) return 'model';
  if (!info.points.pt_grip) return 'pt_grip';
  if (!info.points.pt_muzzle) return 'pt_muzzle';
  if (!base) return 'base';
  const kind = `mod:${fullId}`;
  const offer = offerOf(item, info, base, attachments);
  const model = modelOf(kind, json, info, base, offer.bore);
  const samples = new Map<string, ArrayBuffer>();
  const sample = (field: 'fire' | 'reload' | 'reloadDone') => {
    const key = `${kind}_${field}`;
    const bytes = soundFile(json.sound[field], files);
    if (bytes) samples.set(key, bytes);
    return bytes ? key : undefined;
  };
  const profile = {
    ...profileOf(json, base),
    fireSample: sample('fire'),
    reloadSample: sample('reload'),
    doneSample: sample('reloadDone'),
  };
  const icon = silhouette(model) ?? ICON[base];
  return { kind, base, model, profile, offer, icon, texts: textsOf(kind, json, offer, attachments), samples };
}

const soundFile = (path: string | undefined, files: PackFiles): ArrayBuffer | undefined =>
  path === undefined || SOUNDS.some((id) => id === path) ? undefined : files.get(path)?.slice().buffer;

function textsOf(
  kind: string,
  { name, variants }: GunJson,
  offer: GunOffer,
  attachments: ReadonlyMap<string, Pick<ModAttachment, 'json'>>,
): Map<string, NameRecord> {
  const texts = new Map([[`tool.${kind}`, name]]);
  for (const [id, variant] of variants) texts.set(`modpart.${kind}|${id}`, variant.name);
  for (const id of [offer.muzzle, offer.optic, offer.under, offer.side].flatMap((ids) => ids ?? [])) {
    const added = attachments.get(id);
    if (added) texts.set(`modpart.${kind}|${id}`, added.json.name);
  }
  return texts;
}

// ---- the model

function modelOf(kind: string, json: GunJson, info: ModelInspection, base: Base, bore: number): GunModel {
  const { points, scene } = info;
  const grip = points.pt_grip ?? new Vector3();
  const toGun = (p: Vector3) => new Vector3(p.z - grip.z, p.y - grip.y, grip.x - p.x);
  const place = (p: Vector3 | undefined) => p && toGun(p);
  const gun = new GunModel(kind, {
    glb: true,
    ...(base === 'pistol' && AS_HANDGUN),
    muzzle: place(points.pt_muzzle) ?? new Vector3(),
    sightRear: place(points.pt_sight_rear) ?? null,
    sightFront: place(points.pt_sight_front) ?? null,
    support: place(points.pt_support),
  });
  const holder = new Group().add(scene); // +X becomes -Z
  holder.rotation.y = Math.PI / 2;
  holder.position.copy(toGun(new Vector3()));
  gun.add(holder);
  gun.updateMatrixWorld(true);
  const { userData: data } = gun;
  if (!data.sightRear || !data.sightFront) {
    const top = new Box3().setFromObject(gun, true).max.y + OVER;
    data.sightRear = new Vector3(0, top, LINE.rear);
    data.sightFront = new Vector3(0, top, LINE.rear - LINE.long);
  }
  for (const part of named(scene, (name) => /^(slot|var)_/.test(name))) part.visible = false;
  data.dot = addReticle(scene);
  data.mod = modOf(json, info, toGun, bore);
  // Last: whoever looks for a part by its name finds it in the pack's own model
  data.mag = moving(gun, scene, (name) => /^(mag|tank)__/.test(name) || goesWithMagazine(name, json));
  data.pump = moving(gun, scene, (name) => name.startsWith('pump__'));
  data.barrel = moving(gun, scene, (name) => name.startsWith('barrel__'));
  data.cyc = cycling(gun, scene, json);
  return gun;
}

/** The topmost objects with a shape whose name is so. */
function named(from: Object3D, isSo: (name: string) => boolean): Object3D[] {
  if (isSo(nameOf(from)) && hasShape(from)) return [from];
  return from.children.flatMap((part) => named(part, isSo));
}

const nameOf = (part: Object3D): string => part.userData.quvName ?? '';
const startsWithAny = (name: string, starts: readonly string[]) =>
  starts.some((start) => name.startsWith(start));

/** A mesh with two materials is a group of meshes. */
const hasShape = (part: Object3D) =>
  part instanceof Mesh || part.children.some((child) => child instanceof Mesh);

/** A variant moves with the magazine if it is named as a part of it, or else is offered as one. */
function goesWithMagazine(name: string, { variants }: GunJson): boolean {
  const [, id, block] = /^var_([a-z0-9_]+?)__(.*?)(?:__|$)/.exec(name) ?? [];
  if (id === undefined) return false;
  if (BLOCKS.some((known) => known === block)) return block === 'mag' || block === 'tank';
  return variants.get(id)?.slot === 'mag';
}

/** A group around the middle of these parts, which stay where they are. */
function moving(gun: GunModel, scene: Object3D, isSo: (name: string) => boolean): MovingBlock | undefined {
  const parts = named(scene, isSo);
  if (parts.length === 0) return undefined;
  const box = new Box3();
  for (const part of parts) if (part.visible) box.expandByObject(part, true);
  const block = new Group();
  if (!box.isEmpty()) box.getCenter(block.position);
  block.userData.home = block.position.clone();
  gun.add(block);
  block.updateMatrixWorld(true);
  const inverse = block.matrixWorld.clone().invert();
  for (const part of parts) {
    // Not attach(): a part that leans in a stretched parent has no position, turn and size of its own
    part.matrix.copy(part.matrixWorld).premultiply(inverse);
    part.matrixAutoUpdate = false;
    block.add(part);
  }
  return block;
}

function cycling(gun: GunModel, scene: Object3D, { travel }: GunJson): CyclingPart[] | undefined {
  const parts: CyclingPart[] = [];
  for (const block of ['bolt', 'slide'] as const) {
    const obj = moving(gun, scene, (name) => name.startsWith(`${block}__`));
    if (!obj) continue;
    const home = obj.position.clone();
    parts.push({ obj, home, dir: new Vector3(0, 0, 1), travel: travel[block] ?? TRAVEL[block] });
  }
  return parts.length > 0 ? parts : undefined;
}

/** Several panes show one mark. */
function addReticle(scene: Object3D): Lens | undefined {
  let lens: Lens | undefined;
  scene.traverse((part) => {
    if (!(part instanceof Mesh) || !nameOf(part).startsWith('dot__')) return;
    part.material = lens?.material ?? reticleMaterial(RED_DOT);
    part.renderOrder = DOT_ORDER;
    lens ??= part;
  });
  return lens;
}

// ---- what attachments change

function modOf(json: GunJson, info: ModelInspection, toGun: (p: Vector3) => Vector3, bore: number): ModGun {
  const { scene, slots } = info;
  const vars: Record<string, ModVariant> = {};
  for (const [id, { slot, hides, effect, muzzle }] of json.variants) {
    const exit = info.allPoints.get(muzzle ?? '');
    vars[id] = {
      slot,
      effect,
      show: named(scene, (name) => name.startsWith(`var_${id}__`)),
      hide: named(scene, (name) => startsWithAny(name, hides) && !name.startsWith('var_')),
      muzzle: exit && toGun(exit),
    };
  }
  const mounts = Object.entries(slots).map(([slot, { origin }]) => [slot, { p: toGun(origin) }]);
  return {
    vars,
    slots: Object.fromEntries(mounts),
    ironRear: named(scene, (name) => name.startsWith('iron__rear')),
    opticHide: named(scene, (name) => startsWithAny(name, json.opticHides)),
    bore,
    pepper: json.pepperColor === undefined ? undefined : { meshes: ownPaint(scene), color: json.pepperColor },
  };
}

/** What is painted for pepper balls gets materials of its own: others may share them with parts that aren't. */
function ownPaint(scene: Object3D): Mesh[] {
  const meshes = new Set<Mesh>();
  scene.traverse((part) => {
    if (!/pepper/i.test(nameOf(part))) return;
    part.traverse((piece) => {
      if (piece instanceof Mesh) meshes.add(piece);
    });
  });
  for (const mesh of meshes) {
    const { material }: { material: Material | Material[] } = mesh;
    mesh.material = Array.isArray(material) ? material.map(copyPatched) : copyPatched(material);
  }
  return [...meshes];
}
