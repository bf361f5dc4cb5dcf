// fire.ts: what burns, and how it looks.
// --arg of=jet    burning fuel strikes somebody, the ground and a wall
// --arg of=own    the same through the eyes of who throws it
// --arg of=person somebody burns all over, seen from near
// --arg of=crowd  ten people burn at once
// --arg of=heap   two people lie against each other, one of them alight, a third lies a metre away
// --arg of=blast  a ball of fire and what it throws around
// --arg slow=0.1  slow motion; --arg dark=1  only the fire gives light

import { Vector3, type Vector3Tuple } from 'three';
import type { Creature } from '../../../game/src/body/creature/creature';
import { addMind, live, mindHub, standPlayer } from '../../../game/src/body/mind/trial';
import { uniform } from '../../../game/src/core/random';
import type { Game } from '../../../game/src/game';
import { sprayFire } from '../../../game/src/main/debug-aids';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

interface Act {
  camera: [from: Vector3Tuple, to: Vector3Tuple];
  follows?: boolean; // the camera stays beside the first person
  begin(game: Game): void;
  each?(game: Game, t: number, dt: number): void;
}

const ACTS: Record<string, Act> = {
  jet: {
    camera: [
      [4.2, 1.7, -1.2],
      [-0.3, 0.9, -4.6],
    ],
    begin(game) {
      standPlayer(game, 0, 0, { x: 0, z: -5 });
      addMind(game, { z: -5 });
    },
    each(game, t, dt) {
      if (t < 1.5) sprayFire(game, dt);
    },
  },
  own: {
    camera: [
      [0, 1.65, 0],
      [0, 1.6, -5],
    ],
    begin(game) {
      standPlayer(game, 0, 0, { x: 0, z: -5 });
      addMind(game, { x: 0.6, z: -5 });
    },
    each(game, t, dt) {
      if (t < 1.5) sprayFire(game, dt);
    },
  },
  person: {
    camera: [
      [0, 1.5, 2.6],
      [0, 0.9, 0],
    ],
    follows: true,
    begin: (game) => burn(addMind(game).h, 6),
  },
  crowd: {
    camera: [
      [0, 2.4, 5.5],
      [0, 0.7, 0],
    ],
    begin(game) {
      for (let n = 0; n < 10; n++) burn(addMind(game, { x: (n % 5) * 1.3 - 2.6, z: n < 5 ? 0 : -2 }).h, 3);
    },
  },
  heap: {
    camera: [
      [0.3, 1.9, 2.6],
      [0.3, 0, 0],
    ],
    begin(game) {
      const [lit] = [-0.12, 0.12, 1.8].map((x) => {
        const { h } = addMind(game, { x });
        h.phys.kill('debug');
        h.rag.k.fill(0);
        return h;
      });
      live(game, 3);
      burn(lit, 20);
    },
  },
  blast: {
    camera: [
      [3.5, 1.7, 4],
      [0, 0.9, 0],
    ],
    begin({ fire }) {
      fire.fireball(new Vector3(0, 0, 0), 0.9);
      fire.addPatch(0, 0, 0, 0, 1, 0, 14);
      for (let n = 0; n < 40; n++) {
        const a = uniform(0, 2 * Math.PI);
        const v = uniform(1, 5);
        fire.fuelDrop(0, 0.1, 0, v * Math.sin(a), uniform(1, 4), v * Math.cos(a), 0.3);
      }
    },
  },
};

/** All over, for so many seconds. */
function burn(c: Creature, seconds: number): void {
  for (let i = 0; i < c.fuel.length; i++) if (!c.rag.attached[i]) c.ignite(i, seconds);
}

export const show: Show = ({ scene, camera, args }) => {
  const { camera: view, follows, begin, each } = choose(args, 'of', ACTS, 'jet');
  const slow = Number(args.get('slow') ?? 1);
  const game = mindHub([[0, 1.5, -8, 8, 3, 0.3]]);
  showWorld(scene, game.world);
  if (args.has('dark')) {
    game.world.sun.intensity = 0;
    game.world.hemi.intensity = 0.1;
  }
  camera.position.set(...view[0]);
  camera.lookAt(...view[1]);
  game.world.followShadow(camera.position);
  begin(game);
  const middle = new Vector3();
  let t = 0;
  return {
    step(dt) {
      t += dt;
      const simDt = dt * slow;
      each?.(game, t, simDt);
      live(game, simDt);
      game.fire.update(simDt, game.creatures);
      if (!follows) return;
      const { x, z } = game.creatures[0].rag.com(middle);
      camera.position.set(x + view[0][0], view[0][1], z + view[0][2]);
    },
    caption: () => `${game.fire.flames.n} flames, ${game.creatures.map((c) => c.burning).join(' ')} alight`,
  };
};
