// tracks.ts: the ways of bullets and fragments through bodies, drawn as thin tubes: all of them in one draw.

import {
  type Color,
  CylinderGeometry,
  DynamicDrawUsage,
  InstancedMesh,
  Matrix4,
  MeshBasicMaterial,
  Quaternion,
  Vector3,
} from 'three';
import { restToWorld } from '../../body/creature/bone-space';
import type { Creature } from '../../body/creature/creature';
import type { ShotChannel } from '../../body/creature/shots';
import type { SkinBone } from '../../body/shape/body-def';
import { xformPoint } from '../../body/skeleton/transform';

const SIDES = 6;

/** Room for `most` tubes, each drawn in a colour of its own. placeTube and showTubes fill it. */
export function createTubes(most: number): InstancedMesh<CylinderGeometry, MeshBasicMaterial> {
  const tubes = new InstancedMesh(
    new CylinderGeometry(1, 1, 1, SIDES, 1),
    new MeshBasicMaterial({ toneMapped: false }),
    most,
  );
  tubes.instanceMatrix.setUsage(DynamicDrawUsage);
  tubes.setColorAt(0, tubes.material.color);
  tubes.instanceColor?.setUsage(DynamicDrawUsage);
  tubes.frustumCulled = false;
  tubes.count = 0;
  return tubes;
}

const UP = new Vector3(0, 1, 0);
const way = new Vector3();
const middle = new Vector3();
const size = new Vector3();
const turn = new Quaternion();
const matrix = new Matrix4();

/** Tube i runs from a to b with the radius r, m. */
export function placeTube(
  tubes: InstancedMesh,
  i: number,
  a: Vector3,
  b: Vector3,
  r: number,
  color: Color,
): void {
  way.subVectors(b, a);
  const length = way.length();
  if (length < 1e-5) way.copy(UP);
  else way.divideScalar(length);
  turn.setFromUnitVectors(UP, way);
  middle.lerpVectors(a, b, 0.5);
  size.set(r, Math.max(length, r), r);
  tubes.setMatrixAt(i, matrix.compose(middle, turn, size));
  tubes.setColorAt(i, color);
}

/** Draws the first `count` tubes as they were placed last. */
export function showTubes(tubes: InstancedMesh, count: number): void {
  tubes.count = count;
  if (count === 0) return;
  upload(tubes.instanceMatrix, count);
  if (tubes.instanceColor) upload(tubes.instanceColor, count);
}

function upload(values: InstancedMesh['instanceMatrix'], count: number): void {
  values.clearUpdateRanges();
  values.addUpdateRange(0, count * values.itemSize);
  values.needsUpdate = true;
}

const end = new Float32Array(3);

/** A point in the frame of `bone`, carried by one set of bone frames: the present ones, or those of the rest pose. */
export function onBone(frames: Float32Array, bone: SkinBone, p: Float32Array, out: Vector3): Vector3 {
  xformPoint(frames, 16 * bone, p[0], p[1], p[2], end, 0);
  return out.fromArray(end);
}

// ---- in the world

const STRETCHED = 1.3; // times its length in the rest pose
const SLACK = 0.04; // m

const inRest = new Vector3();

/**
 * Both ends of a track, where the body has carried them. False once a severed piece has taken one of them away: a line
 * would run from the stump to it.
 */
export function trackAt(c: Creature, track: ShotChannel, a: Vector3, b: Vector3): boolean {
  const { def, rag } = c;
  const { b0, p0, b1, p1 } = track;
  if (track.restL === undefined) {
    onBone(def.REST_FRAMES, b0, p0, a);
    track.restL = onBone(def.REST_FRAMES, b1, p1, b).distanceTo(a) * (def.scale ?? 1);
  }
  onBone(rag.frames, b0, p0, a);
  onBone(rag.frames, b1, p1, b);
  if (c.cutMask === 0) return b0 === b1 || a.distanceTo(b) <= STRETCHED * track.restL + SLACK;
  const from = sinceCut(c, b0, p0, a);
  return from === sinceCut(c, b1, p1, b) || a.distanceTo(b) <= STRETCHED * track.restL + SLACK;
}

/**
 * Puts `at` where a point in the frame of `bone` has gone since the body was cut, and returns the bone that carries it
 * now: above the knee it may have become the thigh's upper half. The same rule as in body/insides/parted.ts.
 */
function sinceCut(c: Creature, bone: SkinBone, p: Float32Array, at: Vector3): SkinBone {
  const { uCutEnds, uCutPlanes } = c.mats.u;
  const ends = uCutEnds.value;
  const { x, y, z } = onBone(c.def.REST_FRAMES, bone, p, inRest);
  let carrier = bone;
  for (let ci = 0, o = 0; ci < c.rag.severed.length; ci++, o += 4) {
    const asks = ends[o + 3];
    if (!c.rag.severed[ci] || ((asks >> carrier) & 1) === 0) continue;
    const plane = uCutPlanes.value[ci];
    const isBeyond = plane.x * x + plane.y * y + plane.z * z + plane.w > 0;
    const wasBeyond = ((ends[o + 2] >> carrier) & 1) === 1;
    if (isBeyond !== wasBeyond) carrier = ends[isBeyond ? o + 1 : o];
  }
  if (carrier !== bone) at.fromArray(restToWorld(c, carrier, x, y, z, end));
  return carrier;
}
