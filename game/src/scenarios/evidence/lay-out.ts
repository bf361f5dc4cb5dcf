// lay-out.ts: puts a suspect's weapon on the ground for the evidence photo, with a ruler and a numbered tent.

import { Box3, Matrix4, type Object3D, Vector3 } from 'three';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { clamp, flat } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import { weaponModel } from '../../weapons/carried/models';
import type { ArmKind } from '../../weapons/carried/record';
import { evidenceRuler, evidenceTent } from './marks';

export interface LaidOut {
  readonly centre: Vector3; // of the weapon
  readonly length: number; // m
  readonly axis: Vector3; // along it, on the ground
  readonly ground: number; // m
  readonly show: Object3D[]; // there for the photo alone
  clear(): void; // takes them away again
}

type Lying = Pick<LaidOut, 'centre' | 'length' | 'axis' | 'ground'>;

const OUT_OF_CAR = 1.1; // m
const BESIDE = [0.6, 0.9, 1.2]; // m from the body
const TRIES = 8; // all round it
const OVER_GROUND = 0.004; // m
const ASKEW = 0.5; // rad
const UP = new Vector3(0, 1, 0);

/** Null for a weapon that has no model. */
export function layOutEvidence(game: Game, h: Human, kind: ArmKind): LaidOut | null {
  const { scene } = game.world;
  const show: Object3D[] = [];
  const lying = dropped(game, h, kind) ?? placed(game, h, kind, show);
  if (!lying) return null;
  const { centre, length, axis, ground } = lying;
  const side = new Vector3(-axis.z, 0, axis.x);
  if (side.dot(rootOf(h, at).sub(centre)) > 0) {
    axis.negate(); // the camera must not stand over the body
    side.negate();
  }

  const ruler = evidenceRuler(clamp(0.6 * length, 0.3, 0.6));
  ruler.position
    .copy(centre)
    .addScaledVector(side, 0.13)
    .setY(ground + 0.002);
  ruler.rotation.y = Math.atan2(-axis.z, axis.x);
  const tent = evidenceTent();
  tent.position
    .copy(centre)
    .addScaledVector(axis, length / 2 + 0.1)
    .addScaledVector(side, -0.08)
    .setY(ground);
  tent.rotation.y = Math.atan2(side.x, side.z);
  show.push(ruler, tent);
  for (const thing of show) {
    thing.visible = false;
    scene.add(thing);
  }
  return {
    ...lying,
    show,
    clear() {
      scene.remove(...show);
      ruler.release();
      tent.release();
    },
  };
}

/** Where it fell. */
function dropped({ world }: Game, { wpn }: Human, kind: ArmKind): Lying | null {
  if (wpn?.kind !== kind || !wpn.dropped || !wpn.mesh?.parent) return null;
  const box = new Box3().setFromObject(wpn.mesh);
  const centre = box.getCenter(new Vector3());
  const { x, z } = box.getSize(new Vector3());
  const axis = x >= z ? new Vector3(1, 0, 0) : new Vector3(0, 0, 1);
  const ground = world.groundAt(centre.x, centre.z, centre.y + 0.1);
  return { centre, length: Math.max(x, z), axis, ground };
}

/** Another of its kind, flat beside the body, for one that was taken away or is still held. */
function placed(game: Game, h: Human, kind: ArmKind, show: Object3D[]): Lying | null {
  const model = weaponModel(game, kind);
  if (!model || new Box3().setFromObject(model).isEmpty()) return null; // its file isn't there yet
  const length = layFlat(model);
  const spot = besideBody(game, h, length / 2);
  const yaw = Math.atan2(spot.x - at.x, spot.z - at.z) + uniform(-ASKEW, ASKEW); // along the body's side
  model.rotateOnWorldAxis(UP, yaw);
  const ground = game.world.groundAt(spot.x, spot.z, spot.y + 0.3);
  const box = new Box3().setFromObject(model);
  const middle = box.getCenter(new Vector3());
  model.position.set(spot.x - middle.x, ground + OVER_GROUND - box.min.y, spot.z - middle.z);
  show.push(model);
  const centre = middle.add(model.position);
  return { centre, length, ground, axis: new Vector3(Math.cos(yaw), 0, -Math.sin(yaw)) };
}

/** Turns the thing so that its thinnest axis stands upright and its longest lies along x. Returns its length, m. */
function layFlat(model: Object3D): number {
  const size = new Box3().setFromObject(model).getSize(new Vector3()).toArray();
  const [thin, , long] = [0, 1, 2].sort((i, k) => size[i] - size[k]);
  const x = new Vector3().setComponent(long, 1); // the world's axes among the thing's own
  const y = new Vector3().setComponent(thin, 1);
  const z = new Vector3().crossVectors(x, y);
  model.quaternion.setFromRotationMatrix(new Matrix4().makeBasis(x, y, z).transpose());
  return size[long];
}

const at = new Vector3(); // of the body's root

/** Neither in furniture nor, if there is room elsewhere, on anybody. */
function besideBody(game: Game, h: Human, half: number): Vector3 {
  rootOf(h, at);
  const spot = new Vector3();
  if (h.ride) {
    spot.copy(at).sub(h.ride.car.pos).setY(0).setLength(OUT_OF_CAR);
    return spot.add(at);
  }
  let free: Vector3 | null = null;
  for (const away of BESIDE) {
    for (let k = 0; k < TRIES; k++) {
      const a = 0.785 * k + 0.4;
      spot.set(at.x + away * Math.sin(a), at.y, at.z + away * Math.cos(a));
      if (game.world.blocked(spot.x, spot.z, 0.25)) continue;
      if (!liesOnSomebody(game, spot, half)) return spot;
      free ??= spot.clone();
    }
  }
  return free ?? at.clone();
}

function liesOnSomebody({ creatures }: Game, { x, z }: Vector3, half: number): boolean {
  return creatures.some(({ rag, def }) => {
    for (let i = 0; i < 3 * def.NP; i += 3) if (flat(rag.x[i] - x, rag.x[i + 2] - z) < half) return true;
    return false;
  });
}
