// warm-up.ts: makes ready what attachments are drawn with, before the first of them is mounted.

import { Group, Mesh, type Object3D, PlaneGeometry } from 'three';
import type { Game } from '../../game';
import { readyInHand } from '../ready-in-hand';
import { beamMesh } from './beam';
import { beamStrips, dotMesh } from './laser-drawing';
import { buildLaser, buildLight } from './parts/housings';
import { maskMaterial } from './parts/optics';
import { RED_DOT, reticleMaterial } from './parts/reticle';

/**
 * A generator: each batch is built only when the caller asks for the next.
 */
export function* warmUpAttachments(game: Game): Generator<Object3D | Promise<void>> {
  // The sight's mode is a uniform, so the red dot's program serves all three; plain planes need no
  // model file.
  const glass = [reticleMaterial(RED_DOT), maskMaterial()].map(
    (material) => new Mesh(new PlaneGeometry(), material),
  );
  // Small housings suffice, as long ones use the same shared materials.
  yield readyInHand(game, new Group().add(buildLight(), buildLaser(), ...glass));
  yield new Group().add(beamMesh(), dotMesh(), beamStrips());
}
