// picking.ts: what lies under the pointer in the inspector: a bullet's track, or else a structure.

import { Matrix4, Ray, Vector2, Vector3 } from 'three';
import type { Figure } from './figure';
import { MASK, type MaskBar } from './masks';
import type { XRayPanel } from './panel';

const NEAR_CLICK = 22; // px beside a track that still pick it
const NEAR_HOVER = 12;
const INTACT = 0.02; // greatest value of the damage texture that counts as none

/** A click chooses what it finds, a hover only lights it up. */
export function pick(panel: XRayPanel, clientX: number, clientY: number, click: boolean): void {
  const rect = panel.bigView.getBoundingClientRect();
  const x = clientX - rect.left;
  const y = clientY - rect.top;
  const track = pickTrack(panel, x, y, rect, click ? NEAR_CLICK : NEAR_HOVER);
  const struct = track < 0 ? pickStruct(panel, x, y, rect) : -1;
  if (click) {
    panel.sel = track;
    panel.selS = struct;
  } else {
    panel.hover = track;
    panel.hoverS = struct;
  }
}

type Size = Pick<DOMRect, 'width' | 'height'>;

const a = new Vector3();
const b = new Vector3();

function pickTrack(panel: XRayPanel, x: number, y: number, { width, height }: Size, limit: number): number {
  const { chan, camera, tracks, masks } = panel;
  if (x < masks[MASK.TRACKS].f * width) return -1;
  chan.updateWorldMatrix(true, false);
  let best = -1;
  let least = limit;
  for (const [i, track] of tracks.entries()) {
    for (const [end, at] of [
      [a, track.a],
      [b, track.b],
    ] as const) {
      end.copy(at).applyMatrix4(chan.matrixWorld).project(camera);
      end.set((0.5 + 0.5 * end.x) * width, (0.5 - 0.5 * end.y) * height, 0);
    }
    const d = toSegment(x, y, a, b);
    if (d >= least) continue;
    least = d;
    best = i;
  }
  return best;
}

/** px from a point to the line between two others. */
function toSegment(x: number, y: number, from: Vector3, to: Vector3): number {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const along = ((x - from.x) * dx + (y - from.y) * dy) / (dx * dx + dy * dy || 1);
  const k = Math.min(1, Math.max(0, along));
  return Math.hypot(from.x + k * dx - x, from.y + k * dy - y);
}

const screen = new Vector2();
const ray = new Ray();
const toModel = new Matrix4();

/** The nearest structure that is drawn there. The skull counts only where nothing inside it is seen. */
function pickStruct(panel: XRayPanel, x: number, y: number, { width, height }: Size): number {
  const { built, camera, masks } = panel;
  if (!built) return -1;
  screen.set((2 * x) / width - 1, 1 - (2 * y) / height);
  built.anat.updateWorldMatrix(true, false);
  toModel.copy(built.anat.matrixWorld).invert();
  ray.origin.setFromMatrixPosition(camera.matrixWorld);
  ray.direction.set(screen.x, screen.y, 0.5).unproject(camera).sub(ray.origin).normalize();
  ray.applyMatrix4(toModel);

  const seen = whatIsSeen(built, masks, x / width);
  const inside = nearestStruct(built.anat, seen);
  return inside >= 0 ? inside : nearestStruct(built.shell, seen);
}

type Seen = (struct: number, group: number) => boolean;

/** At x, a share of the view's width: neither switched off, nor gone with a limb, nor behind a bar. */
function whatIsSeen({ mats }: Figure, masks: readonly MaskBar[], x: number): Seen {
  const { data, u } = mats;
  const show = u.uShow.value.toArray();
  const bars = [MASK.BONE, MASK.ORGAN, MASK.VESSEL, MASK.VESSEL].map((bar) => masks[bar].f); // by group
  const onlyHurt = x < masks[MASK.INTACT].f;
  return (struct, group) => {
    if (show[group] < 0.5 || x < bars[group]) return false;
    const o = 4 * struct;
    if (data[o + 1] < -0.5) return false;
    return !onlyHurt || Math.max(data[o], data[o + 1], data[o + 2], data[o + 3]) >= INTACT;
  };
}

/** Along `ray`. Written out, since a vector's method for each corner of 80,000 triangles took 14 ms at every move. */
function nearestStruct({ geometry }: Figure['anat'], seen: Seen): number {
  const { index, attributes } = geometry;
  if (!index) return -1;
  const { origin: o, direction: d } = ray;
  const corners = index.array;
  const p = attributes.position.array;
  let best = -1;
  let least = Number.POSITIVE_INFINITY;
  for (let t = 0; t < corners.length; t += 3) {
    const a = 3 * corners[t];
    const b = 3 * corners[t + 1];
    const c = 3 * corners[t + 2];
    const ux = p[b] - p[a];
    const uy = p[b + 1] - p[a + 1];
    const uz = p[b + 2] - p[a + 2];
    const vx = p[c] - p[a];
    const vy = p[c + 1] - p[a + 1];
    const vz = p[c + 2] - p[a + 2];
    // With q = d x v the determinant is u . q; it is positive where the triangle faces the eye.
    const qx = d.y * vz - d.z * vy;
    const qy = d.z * vx - d.x * vz;
    const qz = d.x * vy - d.y * vx;
    const det = ux * qx + uy * qy + uz * qz;
    if (det <= 0) continue;
    const sx = o.x - p[a];
    const sy = o.y - p[a + 1];
    const sz = o.z - p[a + 2];
    const k = sx * qx + sy * qy + sz * qz;
    if (k < 0 || k > det) continue;
    const rx = sy * uz - sz * uy;
    const ry = sz * ux - sx * uz;
    const rz = sx * uy - sy * ux;
    const l = d.x * rx + d.y * ry + d.z * rz;
    if (l < 0 || k + l > det) continue;
    const away = (vx * rx + vy * ry + vz * rz) / det;
    if (away < 0 || away >= least) continue;
    const struct = Math.round(attributes.aStruct.getX(corners[t]));
    if (!seen(struct, Math.round(attributes.aGrp.getX(corners[t])))) continue;
    least = away;
    best = struct;
  }
  return best;
}
