// inspect-glb.ts: finds what the game needs in the model of a gun or an attachment. Nothing that it doesn't know is
// taken out: such meshes stay as a part of the body, such points and places as plain nodes.

import type { Vector3 } from 'three';
import {
  BLOCKS,
  type Block,
  CLASS_LEN,
  type GunClass,
  MOUNTS,
  type MountKey,
  POINTS,
  type PointKind,
  SIZE_OK,
  TRI_ATT,
  TRI_GUN,
} from '../format';
import type { PackReport } from '../report';
import { aimChecks } from './aim';
import { textureCheck, triCheck, weigh } from './budget';
import type { ModelInspection, Mount } from './inspection';
import { loadModel, type PackModel, type PackNode } from './load';
import { quvMats } from './materials';
import { boxOf, isSound, placeOf, sizeOf } from './measure';

/**
 * The scale is applied on top of the automatic fit, not instead of it.
 */
export interface GunSizing {
  auto: boolean; // a model in other units is brought to its class's length
  scale: number;
  class?: GunClass;
  reserved: ReadonlySet<string>; // names of points that belong to variants
}

/** Without `gun` it is an attachment. Null when it can't be read; the report says why. */
export async function inspectGlb(
  glb: Uint8Array,
  report: PackReport,
  where: string,
  gun?: GunSizing,
): Promise<ModelInspection | null> {
  const model = await loadModel(glb, report, where);
  if (!model) return null;
  const scale = gun ? scaleOf(model, gun, report, where) : 1;
  // Has to happen before anything is measured, since points, slots and size are all taken from the
  // scaled scene.
  model.scene.scale.multiplyScalar(scale);
  if (!isSound(model, report, where)) return null;

  // Goes before quvMats, so that the textures counted are those the file brought.
  const { tris, px } = weigh(model);
  const found = new Finder(report, where, gun?.reserved);
  // The order of the nodes matters: of several that fit one point or slot, the first is used.
  for (const node of model.nodes) found.take(node);
  quvMats(model, report, where);
  triCheck(tris, gun ? TRI_GUN : TRI_ATT, report, where);
  textureCheck(px, report, where);
  // Unknown meshes are complete only after the last node, so this can't move into the loop.
  found.summary();
  const size = sizeOf(boxOf(model.scene));
  if (gun) {
    lengthCheck(size.x, report, where);
    // The Finder has the three fields that aimChecks asks for, so it is passed as it is.
    aimChecks(found, report, where);
  }
  const { blocks, points, pointNames, allPoints, slots, vars, unknown, names } = found;
  const { scene } = model;
  return { scene, blocks, points, pointNames, allPoints, slots, vars, unknown, names, tris, size, scale };
}

/**
 * Stands in for a gun that names no class.
 */
const OTHER_CLASS = CLASS_LEN.rifle;

const isLength = (m: number) => m >= SIZE_OK[0] && m <= SIZE_OK[1];

/**
 * Gives the whole factor for the scene. The author's scale is used alone when fitting is off, when
 * the length is already plausible, or when the model has no length to divide by.
 */
function scaleOf({ scene }: PackModel, gun: GunSizing, report: PackReport, where: string): number {
  const length = sizeOf(boxOf(scene)).x;
  if (!gun.auto || !(length > 0) || isLength(length)) return gun.scale;
  // A rifle of 88 m, reported as ×0.0100, comes out 0.88 m long.
  const fit = (gun.class ? CLASS_LEN[gun.class] : OTHER_CLASS) / length;
  const [m, k] = [length.toFixed(2), fit.toFixed(4)];
  report.warn(
    `${where} 全長 ${m} m，不像公尺單位，已自動等比縮放 ×${k}（關掉：gunSizeAuto: false）`,
    `${where} is ${m} m long, not meters; auto-scaled ×${k} (turn off with gunSizeAuto: false)`,
  );
  // With a scale of 0.5 that rifle ends at 0.44 m.
  return fit * gun.scale;
}

/**
 * Measures after scaling, so it still speaks up when fitting was off or the author's own scale led
 * out of the range.
 */
function lengthCheck(length: number, report: PackReport, where: string): void {
  if (isLength(length)) return;
  const m = length.toFixed(2);
  report.warn(
    `${where} 全長 ${m} m，看起來不像公尺單位，或槍口沒朝 +X`,
    `${where} is ${m} m long; check the unit is meters and the muzzle faces +X`,
  );
}

/**
 * The lazy match ends the id at the first double underscore with something after it.
 * var_drum__mag__AR gives drum, and var_long_mag__x gives long_mag. Capitals in the id don't
 * match.
 */
const VARIANT = /^var_([a-z0-9_]+?)__./;
const LISTED = 6; // unknown names

/** Sorts the nodes, in their order, and tells what it can't sort. */
class Finder {
  /**
   * Mesh names by block; body also takes those that fit no block.
   */
  readonly blocks = new Map<Block, string[]>();
  readonly points: Partial<Record<PointKind, Vector3>> = {};
  readonly pointNames: Partial<Record<PointKind, string>> = {};
  /**
   * Holds reserved, unknown and surplus points too, which the points record leaves out.
   */
  readonly allPoints = new Map<string, Vector3>();
  readonly slots: Partial<Record<MountKey, Mount>> = {};
  readonly vars = new Map<string, string[]>();
  /**
   * These names are also in the body block; this list is for the warning and the caller.
   */
  readonly unknown: string[] = [];
  readonly names: string[] = [];

  constructor(
    private readonly report: PackReport,
    private readonly where: string,
    private readonly reserved: ReadonlySet<string> = new Set(),
  ) {}

  /**
   * Sorts by the beginning of the name. A pt_ node is a point even if it has meshes, and a mesh
   * without a name enters no list.
   */
  take(node: PackNode): void {
    const { name, meshes } = node;
    if (name.startsWith('pt_')) this.point(node);
    else if (meshes.length === 0) {
      // An Empty with a mesh somewhere below it is not taken as a slot.
      if (name.startsWith('slot_') && !holdsMesh(node)) this.mount(node);
    } else if (name) {
      this.names.push(name);
      if (name.startsWith('slot_')) this.mount(node);
      else if (name.startsWith('var_')) this.variant(name);
      else this.part(name);
    }
  }

  private point({ name, object }: PackNode): void {
    const { report, where } = this;
    const at = placeOf(object);
    // Stored before any of the returns below, so a point that is passed over can still be looked
    // up by name.
    this.allPoints.set(name, at);
    const kind = longest(POINTS, name);
    if (!kind) {
      report.warn(
        `${where}：位置點 ${name} 的開頭不在規範的清單裡，會被忽略`,
        `${where}: point ${name} does not start with a known point name and is ignored`,
      );
      return;
    }
    // Without this, a variant's pt_muzzle_long that comes first would take the place of the gun's
    // own pt_muzzle.
    if (this.reserved.has(name)) return;
    const first = this.pointNames[kind];
    if (first !== undefined) {
      report.warn(
        `${where}：有好幾個 ${kind} 開頭的點，用 ${first}，${name} 被忽略`,
        `${where}: several points start with ${kind}; using ${first}, ignoring ${name}`,
      );
      return;
    }
    this.points[kind] = at;
    this.pointNames[kind] = name;
  }

  /**
   * Only the beginning has to fit, so slot_muzzle_box is a muzzle slot.
   */
  private mount({ name, object, meshes }: PackNode): void {
    const { report, where, slots } = this;
    const key = MOUNTS.find((mount) => name.startsWith(`slot_${mount}`));
    if (!key) {
      report.warn(
        `${where}：插槽 ${name} 的開頭不認得（可用 slot_muzzle / slot_optic / slot_under / slot_side）`,
        `${where}: slot ${name} does not start with slot_muzzle / slot_optic / slot_under / slot_side`,
      );
    } else if (slots[key]) {
      report.warn(
        `${where}：有好幾個 slot_${key} 開頭的插槽，${name} 被忽略`,
        `${where}: several slots start with slot_${key}; ignoring ${name}`,
      );
    } else {
      // A null size marks an Empty, and mountText relies on that.
      const size = meshes.length ? sizeOf(boxOf(object)) : null;
      slots[key] = { origin: placeOf(object), size, obj: object, name };
    }
  }

  /**
   * A malformed name is in no variant list, though take has already put it in names.
   */
  private variant(name: string): void {
    const id = VARIANT.exec(name)?.[1];
    if (id) listIn(this.vars, id).push(name);
    else {
      this.report.warn(
        `${this.where}：變體 ${name} 格式不對，要是 var_<變體id>__<描述>`,
        `${this.where}: variant ${name} should be var_<variantId>__<desc>`,
      );
    }
  }

  private part(name: string): void {
    // The double underscore is part of the match: mag__AR is a mag, mag_AR goes to the body.
    const block = BLOCKS.find((known) => name.startsWith(`${known}__`));
    if (!block) this.unknown.push(name);
    listIn(this.blocks, block ?? 'body').push(name);
  }

  /** What it has recognised, each only when there is any. */
  summary(): void {
    const { report, where, unknown, blocks, pointNames, slots } = this;
    if (unknown.length) {
      // Of seven names, six are shown, followed by the ellipsis.
      const names = unknown.slice(0, LISTED).join(', ') + (unknown.length > LISTED ? '…' : '');
      report.warn(
        `${where}：${unknown.length} 個 mesh 名稱不認得，當成 body：${names}`,
        `${where}: ${unknown.length} meshes have unknown names and are treated as body: ${names}`,
      );
    }
    // Each entry is a pair with Chinese at 0 and English at 1; joined picks one side for each
    // message.
    const told = (zh: string, en: string, list: readonly (readonly [zh: string, en: string])[]) => {
      if (list.length === 0) return;
      const joined = (language: 0 | 1) => list.map((entry) => entry[language]).join(' ');
      report.ok(`${where} ${zh}：${joined(0)}`, `${where} ${en}: ${joined(1)}`);
    };
    told(
      '認得的塊',
      'blocks',
      [...blocks].map(([block, { length }]) => [`${block}×${length}`, `${block}×${length}`]),
    );
    told('位置點', 'points', Object.entries(pointNames).map(pointText));
    told('插槽', 'slots', Object.entries(slots).map(mountText));
  }
}

/**
 * The author's name is added only where it differs from the kind.
 */
function pointText([kind, name]: [string, string]): [zh: string, en: string] {
  return name === kind ? [kind, kind] : [`${kind}（${name}）`, `${kind} (${name})`];
}

function mountText([key, { name, size }]: [string, Mount]): [zh: string, en: string] {
  const slot = `slot_${key}`;
  const [zh, en] = size ? ['方塊', 'box'] : ['空體', 'Empty'];
  if (name === slot) return [`${slot}（${zh}）`, `${slot} (${en})`];
  return [`${slot}（${name}，${zh}）`, `${slot} (${name}, ${en})`];
}

/**
 * The search begins with the object itself and goes through everything below it.
 */
const holdsMesh = ({ object }: PackNode) => object.getObjectByProperty('isMesh', true) !== undefined;

/**
 * When one beginning contains another, the longer and more exact one wins. Filter has made a new
 * array, so sorting leaves the given list alone.
 */
function longest<T extends string>(beginnings: readonly T[], name: string): T | undefined {
  const fitting = beginnings.filter((beginning) => name.startsWith(beginning));
  return fitting.sort((a, b) => b.length - a.length)[0];
}

/**
 * Stores a new list before returning it, so what the caller pushes ends up in the map.
 */
function listIn<K>(lists: Map<K, string[]>, key: K): string[] {
  const list = lists.get(key) ?? [];
  lists.set(key, list);
  return list;
}
