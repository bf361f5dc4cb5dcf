// inspect-melee.ts: finds the grip and the tip in the model of a melee weapon.

import { type Box3, Vector3 } from 'three';
import { MELEE_SIZE_OK, TRI_MELEE } from '../format';
import type { PackReport } from '../report';
import { textureCheck, triCheck, weigh } from './budget';
import type { MeleeInspection } from './inspection';
import { loadModel, type PackNode } from './load';
import { quvMats } from './materials';
import { boxOf, isSound, placeOf, sizeOf } from './measure';

const SHORT_REACH = 0.3; // of the length: the tip probably points backwards

/** Null when it can't be read; the report says why. */
export async function inspectMelee(
  glb: Uint8Array,
  report: PackReport,
  where: string,
  scale = 1,
): Promise<MeleeInspection | null> {
  const model = await loadModel(glb, report, where);
  if (!model) return null;
  const { scene, nodes } = model;
  // The scale comes before every measurement, as reach, size and box are read from the scaled
  // scene.
  scene.scale.multiplyScalar(scale);
  if (!isSound(model, report, where)) return null;

  const { tris, px } = weigh(model);
  // Grip and tip are looked for among nodes without meshes only, so a mesh called handle__grip
  // doesn't count.
  const empty = nodes.filter(({ meshes }) => meshes.length === 0);
  const grip = gripOf(empty, report, where);
  const point = empty.find(({ name }) => name.startsWith('tip__'));
  quvMats(model, report, where);
  triCheck(tris, TRI_MELEE, report, where);
  textureCheck(px, report, where);

  const box = boxOf(scene);
  const size = sizeOf(box);
  lengthCheck(size.x, report, where);
  const handle = grip ? placeOf(grip.object) : null;
  // Distance from the grip to the front end of the box along +X. A grip beyond the front gives 0,
  // not a negative reach.
  const reach = handle ? Math.max(0, box.max.x - handle.x) : 0;
  reachCheck(grip, reach, size.x, report, where);
  // The author's own tip__ point goes before the derived one. With neither that nor a grip, the
  // tip is null.
  return {
    scene,
    melee: true,
    handle,
    handleName: grip?.name ?? '',
    tip: point ? placeOf(point.object) : tipOf(box, handle),
    names: nodes.filter(({ name, meshes }) => name && meshes.length).map(({ name }) => name),
    tris,
    size,
    box,
    reach,
    blood: [],
  };
}

/**
 * The first in node order is used. The loop runs only when there are at least two, so first is
 * defined inside it.
 */
function gripOf(empty: readonly PackNode[], report: PackReport, where: string): PackNode | undefined {
  const [first, ...others] = empty.filter(({ name }) => name.startsWith('handle__'));
  for (const { name } of others) {
    report.warn(
      `${where}：有好幾個 handle__ 開頭的握持點，用 ${first.name}，${name} 被忽略`,
      `${where}: several grip points start with handle__; using ${first.name}, ignoring ${name}`,
    );
  }
  return first;
}

/** The front, level with the grip. */
const tipOf = ({ max }: Box3, handle: Vector3 | null) => handle && new Vector3(max.x, handle.y, handle.z);

/**
 * Both ends of the range are allowed.
 */
function lengthCheck(length: number, report: PackReport, where: string): void {
  if (length >= MELEE_SIZE_OK[0] && length <= MELEE_SIZE_OK[1]) return;
  const m = length.toFixed(2);
  report.warn(
    `${where} 全長 ${m} m，看起來不像公尺單位，或刀尖沒朝 +X（可以用 modelScale 縮放）`,
    `${where} is ${m} m long; check the unit is meters and the tip faces +X (modelScale can resize it)`,
  );
}

/**
 * A missing grip is an error and ends the check, because a reach of 0 would mean nothing then.
 */
function reachCheck(
  grip: PackNode | undefined,
  reach: number,
  length: number,
  report: PackReport,
  where: string,
): void {
  if (!grip) {
    report.err(
      `${where} 缺 handle__ 開頭的握持點（空體，必填）`,
      `${where} is missing a grip point starting with handle__ (an Empty, required)`,
    );
    return;
  }
  const cm = (100 * reach).toFixed(0);
  report.ok(
    `${where} 握持點：${grip.name}；往前 ${cm} cm`,
    `${where} grip point: ${grip.name}; ${cm} cm in front of it`,
  );
  // A blade 0.88 m long needs 0.264 m in front of the grip. A reach of 0.8 m passes, one of 0
  // warns.
  if (reach >= SHORT_REACH * length) return;
  report.warn(
    `${where} 的握持點在模型很前面（前方只剩 ${cm} cm），刀尖可能沒朝 +X`,
    `${where}: the grip point is near the front (only ${cm} cm ahead); the tip may not face +X`,
  );
}
