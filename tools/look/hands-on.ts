// hands-on.ts: the player's own hands on each thing of in-hand.ts, and how well they hold it.

import { MathUtils, type PerspectiveCamera, Vector3 } from 'three';
import { S } from '../../game/src/core/settings';
import { PlayerBody } from '../../game/src/player/body/player-body';
import { type HoldQuality, heldBy, judgeHold } from '../../game/src/player/hands/trial';
import { rangeHub } from '../../game/src/weapons/trial';
import { type Holding, Viewmodel } from '../../game/src/weapons/viewmodel';
import { IN_HAND, type InHand } from './in-hand';

const SUN = new Vector3(9, 16, 6); // the lab's
const RAISE = 1.5; // s

export interface HandsOn {
  readonly tool: string;
  readonly vm: Viewmodel;
  readonly held: InHand;
  readonly body: PlayerBody;
  step(dt: number, player: Holding, away?: boolean): void;
}

/** Takes it up. */
export async function handsOn(tool: string, player: Holding, eye: PerspectiveCamera): Promise<HandsOn> {
  const take = IN_HAND[tool];
  if (!take) throw new Error(`Nobody can hold "${tool}". There are: ${Object.keys(IN_HAND).join(', ')}`);
  // S is shared by the whole page, so this stays on after handsOn has returned.
  S.player.body = true;
  const vm = new Viewmodel();
  const game = rangeHub();
  game.vm = vm;
  const held = await take(vm);
  // Only the fists bring a Melee; the body reaches it through the game that it is built with.
  if (held.melee) game.melee = held.melee;
  const body = new PlayerBody(game, vm, true);
  const step = (dt: number, who: Holding, away = false) => {
    // The last argument is true for all but the pistol, the one tool whose model is given to the
    // view model itself.
    vm.update(dt, who, 0, 0, SUN, eye, away || tool !== 'pistol');
    held.step(dt, who, away);
    // The body comes last, when the view and the tool have moved for this step.
    body.update(dt, game.camera);
  };
  // About 90 steps, so that the caller gets the thing already raised and need not wait.
  for (let t = 0; t < RAISE; t += 1 / 60) step(1 / 60, player);
  return { tool, vm, held, body, step };
}

/** Of the right and the left hand; null for one that is free or a fist. */
export function holds({ hands, built }: PlayerBody): (HoldQuality | null)[] {
  // The order of `hands` is kept, with null in the gaps, because callers tell right from left by
  // the index.
  return hands.map(({ on, k, mesh, model }, i) =>
    on && mesh && model && built
      ? judgeHold(built.view.hands[i], mesh.holds, heldBy({ built, hands }, i), k)
      : null,
  );
}

export function describe(body: PlayerBody): string {
  const mm = (m: number) => (1000 * m).toFixed(1);
  // Free hands drop out here. A right hand with off 0.0042 and sunk 0.001 reads "right off 4.2 in
  // 1.0 mm".
  const said = holds(body).flatMap((hand, i) =>
    hand ? [`${i ? 'left' : 'right'} off ${mm(hand.off)} in ${mm(hand.sunk)} mm`] : [],
  );
  return [...said, `wrists ${MathUtils.radToDeg(body.bent).toFixed(0)} deg`].join(', ');
}
