// warm-up.ts: makes the first shark ready, which would stop play at the press of the button.

import type { Object3D } from 'three';
import type { Game } from '../game';
import { sharkMesh } from './material';

export function* warmUpSharks({ shark }: Game): Generator<Object3D> {
  if (shark) yield sharkMesh();
}
