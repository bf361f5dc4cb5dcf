// seen-through.ts: from the scene of held things into the world.

import type { PerspectiveCamera, Vector3 } from 'three';

/**
 * Moves `point`, which the camera of held things sees at some spot of the picture, to the world point that the main
 * camera sees at the same spot, `distance` metres from the eye.
 */
export function seenThrough(
  viewCamera: PerspectiveCamera,
  mainCamera: PerspectiveCamera,
  distance: number,
  point: Vector3,
): Vector3 {
  point.project(viewCamera);
  point.z = 0.5; // any depth will do: only the direction counts
  point.unproject(mainCamera).sub(mainCamera.position);
  return point.setLength(distance).add(mainCamera.position);
}
