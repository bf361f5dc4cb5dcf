// warm-up.ts: makes ready what a scenario shows late: its evidence, and the marks on the last photo.

import type { Object3D } from 'three';
import type { Game } from '../game';
import { evidenceMesh } from './evidence/items';
import { evidenceRuler, evidenceTent } from './evidence/marks';

export function* warmUpScenario({ scenario }: Game): Generator<Object3D> {
  if (!scenario) return;
  yield evidenceMesh('folder');
  yield evidenceTent();
  yield evidenceRuler(0.3);
}
