// loose.ts: what lies loose in the airliner is thrown onto a table and the floor.
// --arg kind=all|bag|can|cup|bottle|tray|cart   n=40   speed=3 (m/s)

import { Euler, Vector3 } from 'three';
import { mindHub } from '../../../game/src/body/mind/trial';
import { H, type TrialBox } from '../../../game/src/body/ragdoll/trial';
import { uniform } from '../../../game/src/core/random';
import { Loose } from '../../../game/src/world/loose/loose';
import { airbus } from '../../../game/src/world/maps/airliner/airliner';
import { World } from '../../../game/src/world/world';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Throws loose things from the airliner's templates over a table with random turns and directions,
 * and lets them come to rest. The step function advances them in fixed steps of H and then updates
 * what is drawn, and the caption counts those asleep.
 */
const TABLE: TrialBox = [0, 0.37, 0, 1.4, 0.74, 0.7];
const CALM = new Vector3();

export const show: Show = async ({ scene, camera, args }) => {
  await airbus.prepare?.();
  const { tpls = [] } = new World(null, null, airbus).course.airbus ?? {};
  const kind = args.get('kind') ?? 'all';
  const speed = Number(args.get('speed') ?? 3);
  const shown = tpls.filter((tpl) => kind === 'all' || tpl.kind === kind);
  const game = mindHub([TABLE]);
  const loose = new Loose(game, shown);
  for (let i = 0; i < Number(args.get('n') ?? 40); i++) {
    // The templates are dealt out in turn: with three of them, the fifth thing (i = 4) gets
    // template 1 again.
    const tpl = shown[i % shown.length];
    const q = new Euler(uniform(0, 6), uniform(0, 6), uniform(0, 6));
    const it = loose.add(tpl.kind, uniform(-2, 2), uniform(1.2, 2.5), uniform(-1.5, 1.2), { tpl });
    // When nothing more can be added the loop ends, so there may be fewer than n.
    if (!it) break;
    it.q.setFromEuler(q);
    it.v.randomDirection().multiplyScalar(speed);
    loose.wake(it);
  }
  showWorld(scene, game.world);
  camera.position.set(1.4, 2.1, 4.2);
  camera.lookAt(0, 0.4, 0);
  return {
    step(dt) {
      // Half a step of slack rounds dt to the nearest whole number of steps: 2.4 H runs two, 2.6 H
      // runs three. The rest isn't carried over.
      for (let t = 0; t < dt - H / 2; t += H) loose.step(H, CALM, () => false);
      loose.update();
    },
    caption: () => `${loose.list.filter(({ sleep }) => sleep).length} of ${loose.list.length} asleep`,
  };
};
