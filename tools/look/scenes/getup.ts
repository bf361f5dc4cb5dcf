// getup.ts: a person gets up, or down, after half a second. --arg from=back|front|side|sit|chair (sit: against a wall)
// --arg do=getup|panic|hit|crawl|scoot|fireroll|sit|slump|kneel  --arg view=side|front|feet
// --arg body=targets: the pose that the muscles pull toward, instead of the body

import * as THREE from 'three';
import type { Human } from '../../../game/src/body/human/human';
import { addPerson, play, testHub } from '../../../game/src/body/human/test-hub';
import { wearTargets } from '../../../game/src/body/motion/trial';
import { limpBody, run, type TrialBox } from '../../../game/src/body/ragdoll/trial';
import type { Seat } from '../../../game/src/world/course';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const WALL: TrialBox = [0, 1.2, -0.5, 3, 2.4, 0.2];
const WALL_FACE = new THREE.Vector3(0, 0, -0.4);
const OFF_WALL = new THREE.Vector3(0, 0, 1);
const CHAIR: TrialBox[] = [
  [0, 0.225, -0.41, 0.5, 0.45, 0.46],
  [0, 0.7, -0.62, 0.5, 0.5, 0.06],
];
const SEAT: Seat = { x: 0, y: 0.45, z: -0.36, fx: 0, fz: 1, by: null };

/** How the person is before the act; the boxes stand around. */
const FROM: Record<string, { boxes?: TrialBox[]; begin(h: Human): void }> = {
  stand: { begin: () => {} },
  back: { begin: (h) => drop(h, -Math.PI / 2, 0) },
  front: { begin: (h) => drop(h, Math.PI / 2, 0) },
  side: { begin: (h) => drop(h, 0, Math.PI / 2) },
  sit: { boxes: [WALL], begin: slump },
  chair: { boxes: CHAIR, begin: (h) => h.sitAt(SEAT) },
};

/** Lies as a limp body fell that was tipped over by these angles. */
function drop(h: Human, tilt: number, roll: number): void {
  const body = limpBody(h.world, { height: 0.1, tilt, roll });
  run([body], 2);
  for (const x of [h.rag.x, h.rag.px, h.rag.x0]) x.set(body.x);
  h.setState('fallen');
}

function slump(h: Human): void {
  h.loco.startSlump(h.rag.x, WALL_FACE, OFF_WALL, 1);
  h.state = 'sitwall';
}

interface Act {
  from: string; // unless told otherwise
  boxes?: TrialBox[];
  begin(h: Human): void;
  /** Each frame after that. */
  go?(h: Human): void;
}

const ACTS: Record<string, Act> = {
  getup: { from: 'back', begin: (h) => h.setState('getup') },
  panic: {
    from: 'back',
    begin(h) {
      Object.assign(h.brain, { fear: 1, knowsThreat: true });
      h.brain.threat.set(-3, 0, 2);
      h.setState('getup');
    },
    go: (h) => h.state === 'calm' && h.want.set(3, 0, -2),
  },
  // Hit while getting up.
  hit: {
    from: 'front',
    begin: (h) => h.setState('getup'),
    go: (h) => h.loco.seqStage === 'allFours' && h.loco.seqDip === 0 && h.loco.rushGetup(0.45),
  },
  crawl: { from: 'front', begin: (h) => h.setState('crawl'), go: (h) => h.want.set(0, 0, 1) },
  scoot: {
    from: 'back',
    begin(h) {
      h.crawlStyle = 'scoot';
      h.setState('crawl');
    },
    go: (h) => h.want.set(0, 0, -1),
  },
  fireroll: { from: 'front', begin: (h) => h.setState('roll') },
  slump: { from: 'stand', boxes: [WALL], begin: slump },
  sit: {
    from: 'stand',
    boxes: CHAIR,
    begin(h) {
      h.loco.startSitChair(h.rag.x, SEAT, 0, 1);
      h.state = 'sitchair';
    },
  },
  kneel: {
    from: 'stand',
    begin: (h) => h.setState('cuffkneel'),
    go: (h) => h.loco.armMode.fill('cuffed'),
  },
};

const START = 0.5; // s

export const show: Show = ({ scene, camera, args }) => {
  const act = choose(args, 'do', ACTS, 'getup');
  const before = choose(args, 'from', FROM, act.from);
  const eye = choose(args, 'view', EYES, 'side');

  const game = testHub(act.boxes ?? before.boxes);
  showWorld(scene, game.world);
  let begun = false;
  const h = addPerson(game, {}, () => {
    if (begun) act.go?.(h);
    if (h.state === 'getup' && h.loco.seqDone) h.setState('calm');
  });
  before.begin(h);
  play(game, before === FROM.sit ? 3 : 0.2);
  const bare = args.get('body') === 'targets';
  const facing = h.loco.heading;
  const follow = () => {
    const middle = h.pelvis.clone().setY(0.65);
    camera.position.fromArray(eye).applyAxisAngle(THREE.Object3D.DEFAULT_UP, facing).add(middle);
    camera.lookAt(middle);
    game.world.followShadow(camera.position);
  };
  follow();

  let t = 0;
  return {
    step(dt) {
      t += dt;
      if (!begun && t >= START) {
        begun = true;
        act.begin(h);
      }
      play(game, dt);
      if (bare && begun) wearTargets(h);
      follow();
    },
    caption: () => `${h.state}, ${h.loco.mode} ${h.loco.seqStage}`,
  };
};

/** Where the eye is from the person, m, who looks toward +Z or lies with the head there. */
const EYES: Record<string, THREE.Vector3Tuple> = {
  side: [2.6, 1, 0.3],
  front: [0.6, 1.1, 2.7],
  feet: [0.4, 1.1, -2.4],
};
