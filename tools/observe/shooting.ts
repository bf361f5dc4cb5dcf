// shooting.ts: people who walk about in the lab, a shot into the floor, then one of them is hit.

import { Vector3 } from 'three';
import { addMind, live, type Minded, mindHub, standPlayer } from '../../game/src/body/mind/trial';
import { P } from '../../game/src/body/skeleton/particles';
import { Effects } from '../../game/src/fx/effects';
import { HeatHaze } from '../../game/src/fx/haze/heat-haze';
import type { Game } from '../../game/src/game';
import { shootAt } from '../../game/src/main/debug-aids';
import { addSpawning } from '../../game/src/main/spawn';
import { Bullets } from '../../game/src/weapons/bullets/bullets';
import { GrenadeTool } from '../../game/src/weapons/thrown/grenade-tool';
import { UNSEEN } from '../../game/src/weapons/trial';
import { Weapon } from '../../game/src/weapons/weapon';

export const FLOOR_SHOT = 5; // s
export const HIT = 20; // s

const HALF = 10; // m, of the square in which people begin

export interface Shooting {
  game: Game;
  crowd: Minded[];
  /** Goes on; `each` sees every frame's end. */
  play(seconds: number, each?: (time: number) => void): void;
}

/** `part`: particle of the body that the second shot strikes. */
export function stageShooting(people: number, part = 'SHO_L'): Shooting {
  // Compared with undefined below, so that a particle whose index is 0 would still count as found.
  const struck = Object.entries(P).find(([name]) => name === part)?.[1];
  if (struck === undefined) throw new Error(`No particle "${part}". There are: ${Object.keys(P).join(' ')}`);
  const game = mindHub();
  game.effects = new Effects(game.world);
  game.haze = new HeatHaze(game);
  game.bullets = new Bullets(game);
  game.grenades = new GrenadeTool(game);
  game.weapon = new Weapon(game, UNSEEN);
  addSpawning(game);
  standPlayer(game, 0, 9, { x: 0, z: 0 });
  const crowd = Array.from({ length: people }, () => placeSomebody(game));
  // Must stay in order of time, because play looks at the first entry alone. The second event
  // chooses its victim when it fires, from where people stand by then, not from where they began.
  const due: [t: number, event: () => void][] = [
    [FLOOR_SHOT, () => shootAt(game, new Vector3(0, 0, 6))],
    [HIT, () => shootAt(game, placeOf(nearest(crowd, game.camera.position), struck))],
  ];
  // Shared by all calls of play, as is the list of events: each call goes on where the last one
  // ended.
  let time = 0;
  return {
    game,
    crowd,
    play(seconds, each) {
      const start = time;
      live(game, seconds, (t) => {
        time = start + t;
        // An event leaves the list as it fires, so it happens once, and at most one fires in a
        // frame. It comes before `each`, which therefore sees the shot already made.
        if (due.length > 0 && time >= due[0][0]) due.shift()?.[1]();
        each?.(time);
      });
    },
  };
}

function placeSomebody(game: Game): Minded {
  for (;;) {
    // From -10 to just under 10: a draw of 0.75 gives 5. A blocked place is thrown away and both
    // coordinates are drawn anew.
    const x = HALF * (2 * Math.random() - 1);
    const z = HALF * (2 * Math.random() - 1);
    if (!game.world.blocked(x, z, 0.6)) return addMind(game, { x, z, heading: 6.28 * Math.random() });
  }
}

function nearest(crowd: readonly Minded[], to: Vector3): Minded {
  const distance = ({ h }: Minded) => h.pelvis.distanceTo(to);
  // On a tie the earlier person stays. Without a starting value reduce throws on an empty crowd,
  // so the second shot needs at least one person.
  return crowd.reduce((a, b) => (distance(b) < distance(a) ? b : a));
}

function placeOf({ h }: Minded, particle: number): Vector3 {
  // Coordinates lie in one flat array, three to a particle: particle 4 begins at index 12.
  return new Vector3().fromArray(h.rag.x, 3 * particle);
}
