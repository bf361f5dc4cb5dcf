// crushed.ts: a person on the back, right after a wheel has gone over one part.
// --arg part=shin|thigh|arm|head|chest|belly  --arg v=M/S

import { Vector3 } from 'three';
import { play, TrialCreature, trialGame } from '../../../game/src/body/creature/trial';
import { impactTrauma, openFracture } from '../../../game/src/body/health/trauma';
import { P } from '../../../game/src/body/skeleton/particles';
import { choose } from '../choose';
import { injuries } from '../injuries';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/** The particle under the wheel, and its long bone. */
const PARTS: Record<string, readonly [particle: number, longBone: number]> = {
  shin: [P.TIB_L, 6],
  thigh: [P.FEM_L, 4],
  arm: [P.FA_L, 2],
  head: [P.HEAD, -1],
  chest: [P.CHEST, -1],
  belly: [P.SPINE, -1],
};

export const show: Show = ({ scene, camera, args }) => {
  const [particle, li] = choose(args, 'part', PARTS, 'shin');
  const v = Number(args.get('v') ?? 20);

  const game = trialGame();
  showWorld(scene, game.world);
  const body = new TrialCreature(game);
  layDown(body);
  play(game, 1);
  if (li >= 0) openFracture(body, li);
  impactTrauma(body, v, particle, 'under', li, particle === P.HEAD, v, false);
  play(game, 1 / 60);

  // Looks at the first wound, else at what was under the wheel, from above.
  const at = new Vector3().fromArray(body.rag.x, 3 * particle);
  const out = new Vector3(0.3, 0.6, 0.3);
  const [wound] = body.wounds;
  if (wound) {
    body.woundWorld(wound, at);
    body.woundNormal(wound, out);
  }
  out.y = Math.max(out.y, 0.5);
  camera.position.copy(at).addScaledVector(out.normalize(), 0.45);
  camera.position.x += 0.15;
  camera.lookAt(at);
  game.world.followShadow(camera.position);
  return {
    step: (dt) => play(game, dt),
    caption: () => injuries(body),
  };
};

/** On the back, head towards -Z. */
function layDown(body: TrialCreature): void {
  const { x, px, x0 } = body.rag;
  for (let o = 0; o < x.length; o += 3) [x[o + 1], x[o + 2]] = [x[o + 2] + 0.15, 0.9 - x[o + 1]];
  px.set(x);
  x0.set(x);
  body.setState('fallen');
}
