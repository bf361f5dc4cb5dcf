// copies.ts: what is handed out again and again is built once. Every copy shares its shape and its paint: nothing has to be
// freed when it goes.

import type { Object3D } from 'three';
import { once } from '../../core/once';

export function copies<T extends Object3D>(make: () => T): () => T {
  const first = once(make);
  return () => first().clone();
}
