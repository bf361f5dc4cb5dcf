// mind.ts: what people do by themselves, with the player as the threat where there is one.
// --arg do=cover|slump|chair|crawl|fall|blind|burning|cuffed|pinned|limp|wander  --arg from=above|side

import * as THREE from 'three';
import { addMind, live, type Minded, mindHub, standPlayer } from '../../../game/src/body/mind/trial';
import type { TrialBox } from '../../../game/src/body/ragdoll/trial';
import type { Game } from '../../../game/src/game';
import type { Show } from '../stage';

interface Act {
  boxes?: TrialBox[];
  at: [x: number, z: number][]; // people
  player?: [x: number, z: number];
  /** After half a second. */
  begin?(who: Minded, game: Game): void;
  /** Each frame after that. */
  go?(who: Minded): void;
}

const WALL: TrialBox = [0, 1.25, 3, 5, 2.5, 0.3];
const COVER: TrialBox[] = [
  [-4, 1.25, 2, 3, 2.5, 0.3], // a wall
  [1, 0.55, 3, 2.4, 1.1, 0.4], // a low one
  [5, 0.5, 1, 1, 1, 1], // a crate
];
const CHAIRS = [-1, 1];
const CHAIR_BOXES: TrialBox[] = CHAIRS.flatMap((x) => [
  [x, 0.225, 2.95, 0.5, 0.45, 0.46],
  [x, 0.7, 3.2, 0.5, 0.5, 0.06],
]);

const afraid = ({ b }: Minded, game: Game, fear = 1): void => {
  b.threat.copy(game.player.position);
  b.knowsThreat = true;
  b.fear = fear;
};

const ACTS: Record<string, Act> = {
  wander: {
    boxes: COVER,
    at: [
      [-1, 0],
      [0, 1],
      [2, 0],
    ],
  },
  cover: {
    boxes: COVER,
    at: [
      [-1, 0],
      [0, 1],
      [2, 0],
    ],
    begin: (who, game) => who.b.onHeard(game.player.position, 1, 2),
  },
  slump: {
    boxes: [WALL],
    at: [[0, 0]],
    begin({ h }) {
      h.phys.blood *= 0.66;
    },
  },
  chair: {
    boxes: CHAIR_BOXES,
    at: [
      [0, 0],
      [1.5, 0.5],
    ],
    begin({ b }, { world }) {
      world.seats = CHAIRS.map((x) => ({ x, y: 0.45, z: 2.9, fx: 0, fz: -1, by: null }));
      b.idle = 0;
      b.stamina = 0.3;
    },
  },
  fall: { at: [[0, 0]], begin: ({ h }) => h.setState('fallen') },
  crawl: {
    boxes: [WALL],
    at: [[0, 0]],
    begin(who, game) {
      afraid(who, game);
      who.h.rag.fracture(4, 0.5);
      who.h.rag.fracture(5, 0.5);
    },
  },
  blind: {
    boxes: [WALL],
    at: [
      [0, 0],
      [1, 1.5],
    ],
    begin(who, game) {
      afraid(who, game, 0.8);
      who.h.phys.eyeL = who.h.phys.eyeR = 0;
    },
  },
  burning: {
    at: [[0, 0]],
    go({ h }) {
      h.burning = h.time < 9 ? 3 : 0;
    },
  },
  cuffed: {
    at: [[0, 0]],
    begin({ h }) {
      h.cuffing = new THREE.Vector3(0, 0, -1);
    },
    go({ h }) {
      if (h.time > 3) h.cuffed = true;
    },
  },
  pinned: {
    at: [[0, 0]],
    begin(who, game) {
      afraid(who, game);
      who.h.pinned = { x: 0, y: 0, z: 0 };
    },
  },
  limp: {
    boxes: [WALL],
    at: [[-1.5, 2.2]],
    begin({ h, b }) {
      h.phys.nerve.femoral[0] = 0.4;
      b.dest.set(2, 0, 2.2);
      b.hasDest = true;
    },
  },
};

const START = 0.5; // s

export const show: Show = ({ scene, camera, args }) => {
  const what = args.get('do') ?? 'cover';
  const act = ACTS[what];
  if (!act) throw new Error(`do is one of ${Object.keys(ACTS).join(' ')}`);
  const game = mindHub(act.boxes ?? []);
  scene.clear(); // the world brings its own floor and light
  scene.background = game.world.scene.background;
  scene.add(game.world.scene);
  const [px, pz] = act.player ?? [0, -6];
  standPlayer(game, px, pz, { x: 0, z: 0 });
  const people = act.at.map(([x, z]) => addMind(game, { x, z, heading: Math.PI }));

  const follow = () => {
    const middle = people[0]!.h.pelvis.clone().setY(0.7);
    if (args.get('from') === 'above') camera.position.set(0, 12, -5);
    else camera.position.copy(middle).add(new THREE.Vector3(-2.2, 1, -2.8));
    camera.lookAt(args.get('from') === 'above' ? new THREE.Vector3(0, 0, 1) : middle);
    game.world.followShadow(camera.position);
  };
  follow();
  let t = 0;
  let begun = false;
  return {
    step(dt) {
      t += dt;
      if (!begun && t >= START) {
        begun = true;
        for (const who of people) act.begin?.(who, game);
      }
      if (begun) for (const who of people) act.go?.(who);
      live(game, dt);
      follow();
    },
    caption: () => people.map(({ h, b }) => `${h.state} ${b.fear.toFixed(2)}`).join(', '),
  };
};
