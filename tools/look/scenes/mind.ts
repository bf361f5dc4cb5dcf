// mind.ts: what people do by themselves; the player, who stands behind the camera, is the threat.
// --arg do=cover|slump|chair|crawl|fall|blind|burning|cuffed|pinned|limp|wander  --arg from=side|above

import { Vector3 } from 'three';
import { addMind, live, type Minded, mindHub, standPlayer } from '../../../game/src/body/mind/trial';
import type { TrialBox } from '../../../game/src/body/ragdoll/trial';
import type { Game } from '../../../game/src/game';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Puts one or more people among a few boxes and sets up the act that the do argument names, to
 * show what they then do by themselves. The act's boxes make the world, and its seats and people
 * fill it. Each step first lets the act change the people, through begin once and go every time,
 * then advances the game and moves the camera. Without other orders the camera keeps beside the
 * first person.
 */
interface Act {
  boxes?: TrialBox[];
  seats?: number[]; // x of chairs
  people?: number[]; // x of each; one at 0
  /** To each person after half a second. */
  begin?(who: Minded, game: Game): void;
  /** Each frame. */
  go?(who: Minded): void;
}

/**
 * A box is its centre and then its full size: 2.5 m high around y = 1.25, this wall stands on the
 * floor at 0.
 */
const WALL: TrialBox = [0, 1.25, -3, 5, 2.5, 0.3];
const COVER: TrialBox[] = [
  [4, 1.25, -2, 3, 2.5, 0.3], // a wall
  [-1, 0.55, -3, 2.4, 1.1, 0.4], // a low one
  [-5, 0.5, -1, 1, 1, 1], // a crate
];
const CHAIRS = [-1, 1];

/**
 * The seat's top is at 0.225 + 0.45 / 2 = 0.45 m, the same height as the entries of world.seats.
 * The back rises from there to 0.95 m.
 */
const chair = (x: number): TrialBox[] => [
  [x, 0.225, -2.95, 0.5, 0.45, 0.46],
  [x, 0.7, -3.2, 0.5, 0.5, 0.06],
];

function frighten({ b }: Minded, { player }: Game, fear: number): void {
  // The position is copied, so the remembered threat stays where the player stood at that moment.
  b.threat.copy(player.position);
  b.knowsThreat = true;
  b.fear = fear;
}

const ACTS: Record<string, Act> = {
  wander: { boxes: COVER, people: [-2, 0, 2] },
  cover: {
    boxes: COVER,
    people: [-2, 0, 2],
    begin: ({ b }, { player }) => b.onHeard(player.position, 1, 2),
  },
  slump: {
    boxes: [WALL],
    begin({ h }) {
      h.phys.blood *= 0.66;
    },
  },
  chair: {
    boxes: CHAIRS.flatMap(chair),
    seats: CHAIRS,
    people: [0, 1.5],
    begin: ({ b }) => Object.assign(b, { idle: 0, stamina: 0.3 }),
  },
  fall: { begin: ({ h }) => h.setState('fallen') },
  crawl: {
    boxes: [WALL],
    begin(who, game) {
      frighten(who, game, 1);
      for (const thigh of [4, 5]) who.h.rag.fracture(thigh, 0.5);
    },
  },
  blind: {
    boxes: [WALL],
    people: [0, 1.5],
    begin(who, game) {
      frighten(who, game, 0.8);
      who.h.phys.eyeL = who.h.phys.eyeR = 0;
    },
  },
  burning: {
    go({ h }) {
      // Set anew in each frame, so the fire keeps its strength of 3 between 0.5 s and 9 s and is
      // put out after that.
      h.burning = h.time > 0.5 && h.time < 9 ? 3 : 0;
    },
  },
  cuffed: {
    begin({ h }) {
      h.cuffing = new Vector3(0, 0, -1);
    },
    go({ h }) {
      // begin has set the direction of cuffing at half a second; the cuffs themselves count as on
      // only once h.time is past 3.
      h.cuffed = h.time > 3;
    },
  },
  pinned: {
    begin(who, game) {
      frighten(who, game, 1);
      who.h.pinned = { x: 0, y: 0, z: 0 };
    },
  },
  limp: {
    boxes: [WALL],
    people: [-1.5],
    begin({ h, b }) {
      h.phys.nerve.femoral[0] = 0.4;
      b.dest.set(2, 0, -2.2);
      b.hasDest = true;
    },
  },
};

const START = 0.5; // s
const BESIDE = new Vector3(2.2, 1, 2.8); // m, from the first person
const ABOVE = new Vector3(0, 13, 5);

export const show: Show = ({ scene, camera, args }) => {
  const act = choose(args, 'do', ACTS, 'cover');
  const game = mindHub(act.boxes ?? []);
  const { world } = game;
  showWorld(scene, world);
  world.seats = (act.seats ?? []).map((x) => ({ x, y: 0.45, z: -2.9, fx: 0, fz: 1, by: null }));
  standPlayer(game, 0, 6, { x: 0, z: 0 });
  const people = (act.people ?? [0]).map((x) => addMind(game, { x }));

  const follow = () => {
    // The clone keeps setY away from the pelvis itself. With the height fixed at 0.7 the view
    // follows a person along the floor but doesn't drop when they fall.
    const middle = people[0].h.pelvis.clone().setY(0.7);
    const above = args.get('from') === 'above';
    if (above) middle.set(0, 0, -1);
    camera.position.copy(middle).add(above ? ABOVE : BESIDE);
    camera.lookAt(middle);
    world.followShadow(middle);
  };
  follow();
  let t = 0;
  return {
    step(dt) {
      const before = t;
      t += dt;
      for (const who of people) {
        // True in just the one step that crosses START, however long it is: with steps of 0.2 s,
        // the one from 0.4 to 0.6.
        if (before < START && t >= START) act.begin?.(who, game);
        act.go?.(who);
      }
      // The game advances after the acts, so what they set already counts in this step.
      live(game, dt);
      follow();
    },
    caption: () => people.map(({ h, b }) => `${h.state} ${b.fear.toFixed(2)}`).join(', '),
  };
};
