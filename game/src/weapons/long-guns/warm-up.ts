// warm-up.ts: makes ready what guns out of model files are drawn with, before the first of them is taken in the hand.

import { BoxGeometry, BufferAttribute, Group, Mesh } from 'three';
import type { Game } from '../../game';
import { readyInHand } from '../ready-in-hand';
import { sharedMat } from './gun-materials';

export function* warmUpLongGuns(game: Game): Generator<Promise<void>> {
  const geometry = new BoxGeometry(0.01, 0.01, 0.01);
  const { count } = geometry.getAttribute('position');
  geometry.setAttribute('color', new BufferAttribute(new Float32Array(3 * count), 3));
  geometry.setAttribute('aWood', new BufferAttribute(new Float32Array(count), 1));
  const kinds = ['metal', 'wood'] as const; // a red dot's lens is made ready with the attachments
  const samples = new Group().add(...kinds.map((kind) => new Mesh(geometry, sharedMat(kind))));
  if (game.vm.mag) samples.add(game.vm.mag.clone()); // the pistol's, which is first seen in a reload
  yield readyInHand(game, samples);
}
