// fight.ts: two sides in a fight. --arg n=4: people a side  --arg load=ak: what they get  --arg from=side|above|near
// --arg apart=3: m between the sides  --arg walls=1: with low and high cover
// --arg down=1: blue lies on the ground, and there is no quarter

import { addMind, live } from '../../../game/src/body/mind/trial';
import type { TrialBox } from '../../../game/src/body/ragdoll/trial';
import { S } from '../../../game/src/core/settings';
import { explode } from '../../../game/src/weapons/blast/explosion';
import { ASTATS } from '../../../game/src/weapons/carried/record';
import { LongGunView } from '../../../game/src/weapons/long-guns/long-gun-view';
import { rangeHub } from '../../../game/src/weapons/trial';
import { Viewmodel } from '../../../game/src/weapons/viewmodel';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * For side and above these are factors, but the z is plain metres. For near all but the height is
 * an offset in metres from the person followed.
 */
const EYES = { side: [1.5, 1.6, 0], above: [0.1, 2.3, 0], near: [1.9, 1.5, 0.4] } as const; // x the width of the fight
const COVER: readonly TrialBox[] = [
  [-3, 0.55, -3.2, 2.4, 1.1, 0.5],
  [2.5, 1.1, -3.4, 1.4, 2.2, 0.5],
  [3, 0.55, 3.2, 2.4, 1.1, 0.5],
  [-2.5, 1.1, 3.4, 1.4, 2.2, 0.5],
];

export const show: Show = ({ scene, camera, args }) => {
  const game = rangeHub(args.has('walls') ? COVER : []);
  game.camera = camera;
  game.explode = (p, opts) => explode(game, p, opts);
  game.vm = new Viewmodel();
  game.longGuns = new LongGunView(game.vm);
  showWorld(scene, game.world);
  // Far from the fight, whose sides stand only half of apart from z = 0.
  game.player.placeAt({ x: 0, y: 0, z: 60 });
  const n = Number(args.get('n') ?? 4);
  const apart = Number(args.get('apart') ?? 3);
  const { factions } = game;
  const load = args.get('load') ?? 'fists';
  // The load can only be stepped through, so this goes on until the name fits. The limit of 12
  // ends the loop for a name that doesn't exist.
  for (let tries = 0; factions.loadout !== load && tries < 12; tries++) factions.cycleLoad(1);
  for (let i = 0; i < 2 * n; i++) {
    const side = i < n ? -1 : 1;
    // Centres each side on x = 0: four people stand at -1.8, -0.6, 0.6 and 1.8. The first n are
    // red at negative z with heading 0, the others blue with half a turn, so the sides face each
    // other.
    const x = 1.2 * ((i % n) - (n - 1) / 2);
    const { h } = addMind(game, { x, z: (side * apart) / 2, heading: side < 0 ? 0 : Math.PI });
    factions.assign(h, side < 0 ? 'red' : 'blue');
  }
  factions.start();
  // Blue was added last, so it is the second half of the creatures. This relies on the order of
  // the loop above.
  const beaten = args.has('down') ? game.creatures.slice(n) : [];
  // Set both ways, since the settings are shared and outlive this scene.
  S.combat.noQuarter = beaten.length > 0;
  for (const c of beaten) c.setState('fallen');
  const [x, y, z] = choose(args, 'from', EYES, 'side');
  return {
    step(dt) {
      // What runs inside the callback advances by a fixed 1/60 s, not by dt. Factions, bullets,
      // grenades and effects must keep the same step.
      live(game, dt, () => {
        for (const c of beaten) c.stateT = 0; // he stays down
        factions.update(0, false, 1 / 60);
        game.bullets.update(1 / 60, camera);
        game.grenades.step(1 / 60);
        game.effects.update(1 / 60);
      });
      // The flat array starts with the first particle, so at[0] and at[2] are its x and z. The
      // camera follows the first blue one if they are down, else the first red one.
      const { x: at } = (beaten[0] ?? game.creatures[0]).rag;
      if (args.get('from') === 'near') {
        camera.position.set(x + at[0], y, z + at[2]);
        camera.lookAt(at[0], beaten.length > 0 ? 0.5 : 1.2, at[2] + 0.4);
      } else {
        // At least 3 m, so that the eye keeps its distance when the sides start close together. At
        // 3 m, side puts it at x = 4.5 and above at a height of 6.9.
        const wide = Math.max(3, apart);
        camera.position.set(x * wide, args.get('from') === 'above' ? y * wide : y, z);
        camera.lookAt(0, 0.9, 0);
      }
      game.world.followShadow(camera.position);
    },
    caption: () =>
      `${game.creatures.map((c) => `${c.state}:${c.wpn?.cov ? c.wpn.cs : (c.fx?.act ?? '')}`)} ${ASTATS.shots}`,
  };
};
