// warm-up.ts: makes ready what the item launcher is drawn with, before it is first taken up.

import { compileSafe } from '../../fx/compile-safe';
import { drawUnseen } from '../../fx/draw-unseen';
import type { Game } from '../../game';

export function* warmUpItemGun({ renderer, vm, itemGun }: Game): Generator<Promise<void>> {
  const samples = itemGun.view.samples();
  yield compileSafe(renderer, samples, vm.camera, undefined, vm.scene).then(() =>
    drawUnseen(samples, vm.scene),
  );
}
