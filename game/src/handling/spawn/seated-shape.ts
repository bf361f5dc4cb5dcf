// seated-shape.ts: bends a body's rest shape at hips and knees, as it sits on a seat.

/** Angles swing what hangs down forwards, rad. */
interface SeatedPose {
  thigh: number;
  shin: number;
  hip: number; // m above the floor
}

export const SEAT: SeatedPose = { thigh: 1.59, shin: 0.05, hip: 0.54 };
/** A car's, close to its floor. */
export const LOW_SEAT: SeatedPose = { thigh: 1.94, shin: 0.72, hip: 0.2 };

// The joints in the rest shape, m
const HIP = { y: 0.925, z: 0.02 };
const KNEE = { y: 0.5, z: 0.03 };

/** The points of the seated shape. The floor is at height 0, under the hips. */
export function seated(rest: Float32Array, { thigh, shin, hip }: SeatedPose): Float32Array {
  const points = rest.slice();
  const knee = { y: 0, z: 0 };
  swing(KNEE.y - HIP.y, KNEE.z - HIP.z, thigh, knee);
  const moved = { y: 0, z: 0 };
  for (let i = 0; i < points.length; i += 3) {
    const y = rest[i + 1];
    const z = rest[i + 2];
    moved.y = y - HIP.y;
    moved.z = z - HIP.z;
    if (y < KNEE.y) {
      swing(y - KNEE.y, z - KNEE.z, shin, moved);
      moved.y += knee.y;
      moved.z += knee.z;
    } else if (y < HIP.y) {
      swing(moved.y, moved.z, thigh, moved);
    }
    points[i + 1] = moved.y + hip;
    points[i + 2] = moved.z + HIP.z;
  }
  return points;
}

function swing(dy: number, dz: number, angle: number, out: { y: number; z: number }): void {
  const c = Math.cos(angle);
  const s = Math.sin(angle);
  out.y = dy * c + dz * s;
  out.z = dz * c - dy * s;
}
