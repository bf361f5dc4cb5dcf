// rig.ts: what is drawn of a motorbike: body, fork, wheels, lamps, side stand and the player who rides it.

import { type BufferGeometry, Group, Mesh, type MeshStandardMaterial, Vector3 } from 'three';
import { once } from '../../core/once';
import { bikeKit } from './body-kit';
import { bikeMaterial, finished } from './finish';
import { forkKit } from './fork-kit';
import type { Moto } from './moto';
import { copyIn } from './paint';
import { riderMesh } from './rider';
import { addSmallParts, sideStand } from './small-parts';
import { HEAD_Y, HEAD_Z, MOTO_SPEC, RAKE } from './spec';
import { wheelGeo } from './wheel';

export interface Rig {
  readonly fork: Group; // steers
  readonly wheels: readonly RigWheel[]; // front, rear
  readonly kick: Mesh; // side stand
  readonly rider: Group;
  readonly lenses: readonly MeshStandardMaterial[]; // by lamp
  readonly painted: readonly Mesh[];
}

interface RigWheel {
  readonly hub: Group; // stands upright while the wheel rolls in it
  readonly mesh: Mesh;
  readonly y: number; // m, of its hub
}

const FORK = Math.hypot(HEAD_Y - MOTO_SPEC.wr, MOTO_SPEC.zf - HEAD_Z); // m, from the steering head to the axle
const WHITE = 0xffffff; // until a bike takes its colour
const bodyShape = once(() => finished(bikeKit(WHITE)));
const forkShape = once(() => finished(forkKit(FORK, WHITE)));
const wheel = once(() => wheelGeo(MOTO_SPEC));

export function* addRig(m: Moto): Generator<void> {
  const { lean, body, baseColor: color, charU, spec, game } = m;
  body.geometry = copyIn(color, bodyShape());
  yield;

  const head = new Group();
  head.position.set(0, HEAD_Y, HEAD_Z);
  head.rotation.x = -RAKE;
  const fork = new Group();
  const forkBody = solid(copyIn(color, forkShape()), bikeMaterial(charU, new Vector3(0, 0.72, 0.66)));
  const rubber = bikeMaterial(charU, new Vector3(0, 0.45, 0), 1.3);
  const [front, rear] = [
    [-FORK, 0],
    [spec.wr, spec.zr],
  ].map(([y, z]): RigWheel => {
    const hub = new Group();
    const mesh = solid(wheel(), rubber);
    hub.add(mesh);
    hub.position.set(0, y, z);
    return { hub, mesh, y };
  });
  front.hub.rotation.x = RAKE;
  const kick = sideStand(rubber);
  lean.add(head, rear.hub, kick);
  head.add(fork);
  fork.add(forkBody, front.hub);
  yield;

  const lenses = addSmallParts(m, fork);
  const rider = riderMesh(game.blood?.surf.envRT?.texture ?? null);
  const [seat] = spec.seats;
  rider.position.set(0, seat.y - 0.5, seat.z + 0.02);
  rider.visible = false;
  lean.add(rider);
  m.rig = { fork, wheels: [front, rear], kick, rider, lenses, painted: [body, forkBody] };
}

function solid(geometry: BufferGeometry, material: MeshStandardMaterial): Mesh {
  const mesh = new Mesh(geometry, material);
  mesh.castShadow = mesh.receiveShadow = true;
  return mesh;
}
