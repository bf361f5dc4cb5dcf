// soft-joins.ts: shades a limb and the trunk that it grows out of as one surface. The two are tubes that
// pass through each other; with normals of their own, a hard crease would run around every shoulder and hip.

import { smoothstep } from '../../core/maths';
import type { MeshBody, VertexRange } from './mesh-builder';
import { NO_CUT } from './regions';
import { add, lerp3, normalize, scale, type Vec3 } from './vectors';

const WIDTH = 0.035; // m to either side of the crease
const GRAIN = 0.03; // m over which a vertex stands for the surface around it
const REACH = 3.5 * GRAIN;

/**
 * Near the other part, a vertex takes on the normal of the smooth union of both surfaces.
 * @param fade the heights between which the effect sets in; below, a hanging arm only lies on the ribs
 */
export function softenJoin(
  body: MeshBody,
  a: VertexRange,
  b: VertexRange,
  fade: readonly [none: number, full: number],
): void {
  const normals = body.geometry.getAttribute('normal');
  const own = Float32Array.from(normals.array);
  const [skinA, skinB] = [skinOf(body, a), skinOf(body, b)];
  const soften = (v: number, others: readonly number[]) => {
    const strength = smoothstep(fade[0], fade[1], body.pos[3 * v + 1]!);
    const near = strength > 0 && surfaceAt(body.pos, own, v, others);
    if (!near) return;
    const share = strength * (1 - smoothstep(-WIDTH, WIDTH, near.distance));
    normals.setXYZ(
      v,
      ...normalize(lerp3([own[3 * v]!, own[3 * v + 1]!, own[3 * v + 2]!], near.normal, share)),
    );
  };
  for (const v of skinA) soften(v, skinB);
  for (const v of skinB) soften(v, skinA);
}

function skinOf(body: MeshBody, [first, end]: VertexRange): number[] {
  const cut = body.geometry.getAttribute('aCut');
  return Array.from({ length: end - first }, (_, k) => first + k).filter((v) => cut.getX(v) === NO_CUT);
}

/** The surface through `others` as vertex v sees it: its normal, and v's signed distance from it, m. */
function surfaceAt(
  pos: Float32Array,
  normals: Float32Array,
  v: number,
  others: readonly number[],
): { distance: number; normal: Vec3 } | undefined {
  let normal: Vec3 = [0, 0, 0];
  let distance = 0;
  let sum = 0;
  for (const i of others) {
    const dx = pos[3 * v]! - pos[3 * i]!;
    const dy = pos[3 * v + 1]! - pos[3 * i + 1]!;
    const dz = pos[3 * v + 2]! - pos[3 * i + 2]!;
    const r2 = dx * dx + dy * dy + dz * dz;
    if (r2 > REACH * REACH) continue;
    const w = Math.exp(-r2 / (GRAIN * GRAIN));
    const n: Vec3 = [normals[3 * i]!, normals[3 * i + 1]!, normals[3 * i + 2]!];
    normal = add(normal, scale(n, w));
    distance += w * (dx * n[0] + dy * n[1] + dz * n[2]);
    sum += w;
  }
  return sum > 0 ? { distance: distance / sum, normal: scale(normal, 1 / sum) } : undefined;
}
