// debug-aids.ts: looks inside the running game: figures, drawn colliders and muscle targets, a fight at the
// crosshair, and a shot at a chosen bone.

import {
  BufferAttribute,
  BufferGeometry,
  LineBasicMaterial,
  LineSegments,
  type Object3D,
  Points,
  PointsMaterial,
  Vector3,
} from 'three';
import type { Creature } from '../body/creature/creature';
import type { SkinBone } from '../body/shape/body-def';
import { S } from '../core/settings';
import type { Game } from '../game';
import type { FrameLoop } from './frame';
import { crossPoint } from './transitions';

const MOST_ENDS = 4096; // of capsule lines
const MOST_TARGETS = 1024;

export function addDebugAids(game: Game, loop: Pick<FrameLoop, 'fps' | 'frameMs'>): void {
  game.statsText = () => statsText(game, loop);
  game.debugShootBone = (c, bone, lx = 0, ly = 0, lz = 0) => shootBone(game, c, bone, lx, ly, lz);
}

// ---- figures

function statsText(game: Game, { fps, frameMs }: Pick<FrameLoop, 'fps' | 'frameMs'>): string {
  const { creatures, blood, renderer } = game;
  const { calls, triangles } = renderer.info.render;
  const ms = (name: string, value: number) => `${name} ${value.toFixed(2)} ms`;
  const awake = creatures.filter(({ rag }) => !rag.sleeping).length;
  return [
    [`FPS ${fps.toFixed(0)}`, ms('frame', frameMs), ms('logic', game.stepMs)],
    [ms('physics', game.physMs), ms('blood', game.bloodMs), `awake ${awake}/${creatures.length}`],
    [`draw ${calls}`, `tris ${triangles}`],
    [`blood ${blood.n ?? 0}`, `surface tiles ${blood.tilesText ?? '0'}`, `pools ${blood.pools?.length ?? 0}`],
  ]
    .map((line) => line.join('  '))
    .join('\n');
}

// ---- drawn over everything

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
    if (n === position.count) break;
    position.setXYZ(n++, from[3 * i], from[3 * i + 1], from[3 * i + 2]);
  }
  geometry.setDrawRange(0, n);
  position.needsUpdate = true;
}

function addOverAll(scene: Object3D, drawn: LineSegments | Points, order: number): void {
  if (drawn.parent) return;
  const { material } = drawn;
  for (const m of Array.isArray(material) ? material : [material]) m.depthTest = m.depthWrite = false;
  drawn.frustumCulled = false;
  drawn.renderOrder = order;
  scene.add(drawn);
}

// ---- people

const ROWS_APART = 6; // m
const ELBOW_ROOM = 1.3; // m

/** Two rows of `n` people face each other across the line of sight, and fight. */
export function brawl(game: Game, n: number): void {
  const { world, player, factions } = game;
  const p = crossPoint(game);
  const sin = Math.sin(player.yaw);
  const cos = Math.cos(player.yaw);
  for (const [team, side] of [['red', -1] as const, ['blue', 1] as const]) {
    for (let i = 0; i < n; i++) {
      const along = (i - (n - 1) / 2) * ELBOW_ROOM;
      const x = p.x + (cos * side * ROWS_APART) / 2 + sin * along;
      const z = p.z - (sin * side * ROWS_APART) / 2 + cos * along;
      if (world.blocked(x, z, 0.4)) continue;
      const heading = Math.atan2(-cos * side, sin * side);
      factions.assign(game.spawn(x, z, heading, world.groundAt(x, z, p.y + 2)), team);
    }
  }
  factions.start();
}

/** An instant shot from the eye at a point in the frame of a bone. */
function shootBone(game: Game, c: Creature, bone: SkinBone, lx: number, ly: number, lz: number): void {
  const m = c.rag.frames.subarray(16 * bone, 16 * bone + 16);
  const target = new Vector3(
    m[0] * lx + m[4] * ly + m[8] * lz + m[12],
    m[1] * lx + m[5] * ly + m[9] * lz + m[13],
    m[2] * lx + m[6] * ly + m[10] * lz + m[14],
  );
  shootAt(game, target);
}

export function shootAt({ camera, weapon, onGunshot }: Game, target: Vector3): void {
  const eye = camera.position.clone();
  weapon.trace(eye, target.clone().sub(eye).normalize());
  onGunshot(eye);
}
