// warm-up.ts: makes ready what the first shot at a window would stop for.

import type { Game } from '../game';
import type { WarmUp } from '../main/warm-up';

export const warmUpAirliner: WarmUp = function* ({ plane }: Game) {
  if (plane?.cracks) yield Object.assign(plane.cracks.clone(), { count: 1 });
  if (plane?.tubes) yield Object.assign(plane.tubes.clone(), { visible: true }); // the masks fall soon after
};
