// rigs.ts: what corpses cost below the lab's machines, which stand still, against the open ground; and what the machines
// cost by themselves.

import { addMind, live } from '../../game/src/body/mind/trial';
import { H } from '../../game/src/body/ragdoll/trial';
import { addCar, roadHub } from '../../game/src/cars/trial';
import type { Game } from '../../game/src/game';
import { Train } from '../../game/src/rigs/train';
import { Windmill } from '../../game/src/rigs/windmill';
import { WreckingBall } from '../../game/src/rigs/wrecking-ball';
import type { Row } from './rows';
import { bestRounds } from './timing';

const CORPSES = 20;
const FRAMES = 600;
const ROUNDS = 8;
const SETTLE = 12; // s until all lie still

/**
 * Builds four separate games, so no case disturbs another, and hands them to perFrame, whose
 * results come back in the order of the games. The three with corpses hold the same machines, so a
 * difference between them comes from the place.
 */
export function benchRigs(): Row[] {
  const places = [corpses(40, 22), corpses(-32, -30), corpses(0, -45)];
  const machines = lab();
  // The cars stand only in the fourth game, the one without corpses.
  for (const x of [-22, -25, -28]) addCar(machines, 'sedan', x, -6);
  const { windmill, pendulum } = machines;
  // Switched on here alone: the games with corpses keep whatever state lab() leaves. The check
  // also satisfies the types, as both fields are optional.
  if (windmill && pendulum) windmill.on = pendulum.on = true;
  const [below, ball, elsewhere, atWork] = perFrame([...places, machines]);
  return [
    { what: `${CORPSES} corpses below the standing windmill`, value: below, unit: 'ms per frame' },
    { what: `${CORPSES} corpses below the raised ball`, value: ball, unit: 'ms per frame' },
    { what: `${CORPSES} corpses on open ground`, value: elsewhere, unit: 'ms per frame' },
    { what: 'below the windmill / on open ground', value: below / elsewhere, unit: '(goal: at most 1.2)' },
    {
      what: 'windmill and ball at work, train parked',
      value: 1000 * atWork,
      unit: 'us per frame',
    },
  ];
}

/** The whole lab with them around that place, once they lie still. */
function corpses(x: number, z: number): Game {
  const game = lab();
  for (let i = 0; i < CORPSES; i++) {
    // Five to a row, 1 m apart, the rows 0.9 m apart: i = 7 lies at x, z + 0.9. The heading
    // differs from one to the next.
    const { h } = addMind(game, { x: x - 2 + (i % 5), z: z + 0.9 * Math.floor(i / 5), heading: i, y: 0.2 });
    h.phys.kill('brain');
    h.setState('dead');
  }
  // Run before the game is handed out, so that the fall itself stays out of the timing.
  live(game, SETTLE);
  return game;
}

function lab(): Game {
  const game = roadHub();
  const { windmill, pendulum, track } = game.world.course;
  if (!windmill || !pendulum || !track) throw new Error('The lab has them all.');
  game.windmill = new Windmill(game, windmill);
  game.pendulum = new WreckingBall(game, pendulum);
  game.train = new Train(game, track);
  // The substep below holds on to these very objects: another machine put into game.windmill later
  // would not be stepped.
  const machines = [game.windmill, game.pendulum, game.train];
  game.onSubstep = (h) => {
    for (const machine of machines) machine.step(h);
    // Once, after all three have moved, so that the movers are synced with the places of this
    // substep.
    game.world.movers.sync();
  };
  return game;
}

/** Milliseconds for a frame of each. */
const perFrame = (games: readonly Game[]): number[] =>
  bestRounds(ROUNDS, ...games.map((game) => () => live(game, 2 * H * FRAMES))).map((ms) => ms / FRAMES);
