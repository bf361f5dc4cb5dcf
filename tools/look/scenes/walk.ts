// walk.ts: a person who does as told. --arg do=stand|walk|back|aside|circle|turn|run|limp|hop|stairs|stop|aim|brace|
// guard|hit, or any mode of the arms like do=surrender  --arg speed=2.2: m/s of the walk
// --arg from=side|front|player  --arg body=targets: the pose that the muscles pull toward, instead of the body

import * as THREE from 'three';
import type { Human } from '../../../game/src/body/human/human';
import { addPerson, play, testHub } from '../../../game/src/body/human/test-hub';
import { MODES } from '../../../game/src/body/motion/arm-modes';
import type { ArmMode } from '../../../game/src/body/motion/locomotion';
import { wearTargets } from '../../../game/src/body/motion/trial';
import type { TrialBox } from '../../../game/src/body/ragdoll/trial';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

interface Act {
  boxes?: TrialBox[];
  /** Sets the goals of each frame; t in s. */
  order(h: Human, t: number): void;
}

const STEP = 0.17; // m
const STAIRS = [1, 2, 3, 4, 5, 5, 5, 4, 3, 2, 1].map(
  (n, i): TrialBox => [0, (n * STEP) / 2, 1 + 0.3 * i, 1.6, n * STEP, 0.3],
);

const ahead = (h: Human, speed: number) => h.want.set(0, 0, speed);
function faceAhead(h: Human, x: number, z: number): void {
  h.face = 0;
  h.faceLock = true;
  h.want.set(x, 0, z);
}

const BLOWS = ['torso', 'abdomen', 'legL', 'armR', 'head'] as const;

const acts = (speed: number): Record<string, Act> => ({
  stand: {
    order({ loco }, t) {
      loco.lookActive = t > 4 && t < 7;
      loco.look.set(3, 1.2, 2);
    },
  },
  walk: { order: (h) => ahead(h, speed) },
  // Facing somebody it steps away from, or around.
  back: { order: (h) => faceAhead(h, 0, -speed) },
  aside: { order: (h) => faceAhead(h, speed, 0) },
  // Around a threat, as fighters do.
  circle: { order: (h, t) => faceAhead(h, speed * Math.sin(t), speed * Math.cos(t)) },
  // A wide arc, then about-face on the spot.
  turn: {
    order(h, t) {
      const way = 0.9 * Math.min(t, 4);
      if (t < 4) h.want.set(Math.sin(way), 0, Math.cos(way)).multiplyScalar(speed);
      else if (t > 5.5) h.face = way + Math.PI;
    },
  },
  run: { order: (h, t) => ahead(h, t < 2 ? 2.8 : 4.6) },
  limp: {
    order(h) {
      ahead(h, 0.8);
      h.loco.limp[1] = 0.9;
    },
  },
  hop: {
    order(h) {
      ahead(h, 0.7);
      h.loco.hop = 1;
      h.loco.armMode.fill('balance');
    },
  },
  stairs: { boxes: STAIRS, order: (h) => ahead(h, 0.9) },
  stop: { order: (h, t) => ahead(h, t < 2 ? speed : 0) },
  // A pistol, then a long gun.
  aim: {
    order({ loco }, t) {
      loco.rifleHeld = loco.aimRifle = t > 2;
      loco.armMode.fill('aim');
      loco.aimPt.set(Math.sin(t) * 2, 1.4, 6);
    },
  },
  brace: {
    boxes: [[0.6, 1.25, 3, 0.2, 2.5, 8]],
    order(h, t) {
      const { loco } = h;
      ahead(h, t < 1 ? 0 : 0.6);
      loco.leanF = 0.15;
      loco.armMode[0] = 'brace';
      loco.armTarget[0].set(0.5, 1.15, loco.root.z + 0.3);
      loco.armNormal[0].set(-1, 0, 0);
      loco.braceTan[0].set(0, 0, 1);
    },
  },
  guard: {
    order({ loco }, t) {
      loco.armMode.fill('fight');
      const jab = t % 1.5;
      loco.punch[0] = Math.max(0, Math.sin(jab * 12) * Number(jab < 0.26));
      for (const target of loco.armTarget) target.set(loco.root.x, 1.6, loco.root.z + 0.8);
    },
  },
  // From the front, one each 2 s.
  hit: {
    order({ loco }, t) {
      const n = Math.floor(t / 2);
      if (t % 2 > 1 / 60 || n >= BLOWS.length) return;
      loco.hit(-1, 0, BLOWS[n], 0, 1, new THREE.Vector3(0, 0, -1), 12);
    },
  },
});

const isArmMode = (name: string): name is ArmMode => name in MODES;

/** Standing with the arms in one mode; bats and throws go once a second. */
const armActs = (): Record<string, Act> =>
  Object.fromEntries(
    Object.keys(MODES)
      .filter(isArmMode)
      .map((mode) => [mode, { order: (h, t) => holdArms(h, mode, t) }]),
  );

function holdArms({ loco }: Human, mode: ArmMode, t: number): void {
  loco.armMode.fill(mode);
  loco.swing = loco.throwT = t < 1 ? -1 : t % 1;
}

export const show: Show = ({ scene, camera, args }) => {
  const speed = Number(args.get('speed') ?? 1.3);
  const act = choose(args, 'do', { ...armActs(), ...acts(speed) }, 'walk');
  const view = choose(args, 'from', VIEWS, 'side');

  const game = testHub(act.boxes);
  showWorld(scene, game.world);
  const h = addPerson(game, {}, (person) => act.order(person, person.time));
  const bare = args.get('body') === 'targets';
  camera.fov = view.fov;
  camera.updateProjectionMatrix();
  const step = (dt: number) => {
    play(game, dt);
    if (bare) wearTargets(h);
    const { root } = h.loco;
    camera.position.fromArray(view.eye).add(root);
    camera.lookAt(root.x, root.y + view.at, root.z);
    game.world.followShadow(camera.position);
  };
  step(1 / 60);
  return { step, caption: () => `${h.state}, ${feet(h)}` };
};

const feet = ({ loco: { feet, phase } }: Human): string =>
  `phase ${phase.toFixed(2)}, ${feet.map(({ swing }) => (swing ? 'up' : 'down')).join(' ')}`;

/** Where the eye is from the person, m, and how high it looks. */
const VIEWS: Record<string, { eye: THREE.Vector3Tuple; fov: number; at: number }> = {
  side: { eye: [-3.4, 1.2, 0.4], fov: 40, at: 0.9 },
  front: { eye: [0.5, 1.2, 3.6], fov: 40, at: 0.9 },
  player: { eye: [-1.9, 1.62, 2.3], fov: 62, at: 1.2 },
};
