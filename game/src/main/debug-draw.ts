// debug-draw.ts: the bodies' colliders and the targets of their muscles, drawn over everything.

import {
  BufferAttribute,
  BufferGeometry,
  LineBasicMaterial,
  LineSegments,
  type Object3D,
  Points,
  PointsMaterial,
} from 'three';
import type { Creature } from '../body/creature/creature';
import { S } from '../core/settings';
import type { Game } from '../game';

/**
 * Draws two overlays, line segments along the pick capsules and dots at the muscle targets, out of
 * buffers whose size is fixed at load. For each overlay that is switched on, updateDebugDraw has
 * addOverAll put it in the scene and fill copy this frame's points into its buffer. The generators
 * hand over pairs, an array of coordinates and the number of a point in it, so no list of points
 * is built in between.
 */
const MOST_ENDS = 4096; // of capsule lines
const MOST_TARGETS = 1024;

const lines = new LineSegments(emptyPoints(MOST_ENDS), new LineBasicMaterial({ color: 0x7dff9a }));
const targets = new Points(
  emptyPoints(MOST_TARGETS),
  new PointsMaterial({ color: 0xffd24a, size: 5, sizeAttenuation: false }),
);

/** Once a frame. The buffers join the scene when they are first asked for. */
export function updateDebugDraw({ world, creatures }: Game): void {
  const { showColliders, showTargets } = S.debug;
  lines.visible = showColliders;
  targets.visible = showTargets;
  if (showColliders) {
    addOverAll(world.scene, lines, 20);
    fill(lines.geometry, capsuleEnds(creatures));
  }
  if (showTargets) {
    addOverAll(world.scene, targets, 21);
    fill(targets.geometry, muscleTargets(creatures));
  }
}

function* capsuleEnds(creatures: readonly Creature[]): Generator<[Float32Array, number]> {
  for (const { rag, def } of creatures) {
    for (const [a, b] of def.PICK_CAPSULES) {
      yield [rag.x, a];
      yield [rag.x, b];
    }
  }
}

function* muscleTargets(creatures: readonly Creature[]): Generator<[Float32Array, number]> {
  for (const { rag, def } of creatures) for (let i = 0; i < def.NP; i++) yield [rag.T, i];
}

function emptyPoints(count: number): BufferGeometry {
  return new BufferGeometry().setAttribute('position', new BufferAttribute(new Float32Array(3 * count), 3));
}

function fill(geometry: BufferGeometry, points: Iterable<[Float32Array, number]>): void {
  const position = geometry.getAttribute('position');
  let n = 0;
  for (const [from, i] of points) {
    // Points past the capacity are left out; 4096 ends hold 2048 capsules.
    if (n === position.count) break;
    position.setXYZ(n++, from[3 * i], from[3 * i + 1], from[3 * i + 2]);
  }
  // The buffer keeps what earlier, fuller frames wrote, so the range must end at n. With no
  // creatures n is 0 and nothing is drawn.
  geometry.setDrawRange(0, n);
  position.needsUpdate = true;
}

function addOverAll(scene: Object3D, drawn: LineSegments | Points, order: number): void {
  if (drawn.parent) return;
  const { material } = drawn;
  // Without the depth test walls and skin cannot hide the overlay.
  for (const m of Array.isArray(material) ? material : [material]) m.depthTest = m.depthWrite = false;
  // Culling would go by a bounding sphere that three.js keeps from an earlier frame, while the
  // points move on.
  drawn.frustumCulled = false;
  drawn.renderOrder = order;
  scene.add(drawn);
}
