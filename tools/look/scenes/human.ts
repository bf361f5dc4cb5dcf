// human.ts: a person and what happens to them after one second. --arg do=NAME: one of ACTS
// --arg from=side|front|back|player  --arg seed=N for another look and other chances
// --arg mind=own: they do as they like, and fear the player, who stands 5 m in front

import * as THREE from 'three';
import { traceShot } from '../../../game/src/body/health/ballistics';
import type { Human } from '../../../game/src/body/human/human';
import { addPerson, play, testHub } from '../../../game/src/body/human/test-hub';
import { addMind, live, mindHub, standPlayer } from '../../../game/src/body/mind/trial';
import { addGrips } from '../../../game/src/body/motion/grips-trial';
import type { TrialBox } from '../../../game/src/body/ragdoll/trial';
import { P } from '../../../game/src/body/skeleton/particles';
import { randomizer } from '../../../game/src/core/random';
import { S } from '../../../game/src/core/settings';
import { choose } from '../choose';
import { injuries } from '../injuries';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

interface Act {
  boxes?: TrialBox[];
  y?: number; // m, ground under the feet at the start
  /** Once, after a second. */
  strike?(h: Human): void;
  /** Every frame; t in s, dt the frame's length. */
  order?(h: Human, t: number, dt: number): void;
}

/** Whether the time `when` lies in the frame that ends at t. */
const due = (when: number, t: number, dt: number): boolean => t > when && t - dt <= when;

const after = (strike: (h: Human) => void): Act => ({ strike });

/** Off the far edge of a block of that height. */
const fallFrom = (height: number): Act => ({
  boxes: [[0, height / 2, 0, 2, height, 2]],
  y: height,
  order: (h) => h.want.set(0, 0, 1.4),
});

/** Drops past the top of a wall, which it faces. */
const ledge: Act = { boxes: [[0, 1.5, 1.6, 1.2, 3, 2.5]], y: 3 };

const ACTS: Record<string, Act> = {
  stand: {},
  walk: { order: (h, t) => h.want.set(0, 0, t < 6 ? 1.35 : 0) },
  run: { order: (h, t) => h.want.set(Math.sin(t / 2) * 4, 0, Math.cos(t / 2) * 4) },
  shove: after((h) => h.onShove(0, -1, 1.8, 'body')),
  push: after((h) => h.onShove(0, -1, 4.5, 'body')),
  'shot-leg': after((h) => shoot(h, P.KNEE_L, 0.18)),
  'shot-shin': after((h) => shoot(h, P.ANK_L, 0.2)),
  'shot-arm': after((h) => shoot(h, P.ELB_R, 0.08)),
  'shot-belly': after((h) => shoot(h, P.SPINE, -0.08, 0.03)),
  'shot-chest': after((h) => shoot(h, P.CHEST, 0, 0.04)),
  'shot-neck': after((h) => shoot(h, P.NECK, 0)),
  'shot-head': after((h) => shoot(h, P.HEAD, 0.02)),
  shotgun: after((h) => {
    for (let n = 0; n < 9; n++) shoot(h, P.CHEST, (n % 3) * 0.03 - 0.05, Math.floor(n / 3) * 0.03 - 0.03);
  }),
  fall1: fallFrom(1),
  fall3: fallFrom(3),
  fall6: fallFrom(6),
  ledge,
  trip: after((h) => knockOver(h, 0, 2)),
  back: after((h) => knockOver(h, 0, -2)),
  aside: after((h) => knockOver(h, 2, 0)),
  pain: {
    order: (h, t, dt) => {
      if (due(1, t, dt)) h.onShove(0.4, -1, 4.5, 'body');
      if (t > 1) h.phys.pain = Math.max(h.phys.pain, 1.5);
    },
  },
  'shot-lying': {
    order(h, t, dt) {
      if (due(0.5, t, dt)) knockOver(h, 0, -2);
      if (due(5, t, dt)) shootFrom(h, P.SPINE, new THREE.Vector3(0, 5, 0), new THREE.Vector3(0.05, 0, 0.1));
    },
  },
  crate: after(throwCrate),
  burn: after((h) => {
    for (const i of [P.CHEST, P.SPINE, P.ELB_L]) h.ignite(i, 3);
  }),
  tazed: {
    order: (h, t, dt) => {
      if (t > 1 && t < 3) h.taze(dt, 0.9, new THREE.Vector3(0, 1.3, 0.15), new THREE.Vector3(0, 1.5, 4));
    },
  },
  slide: after((h) => {
    h.setState('fallen');
    const { x, px } = h.rag;
    for (let o = 0; o < x.length; o += 3) px[o + 2] = x[o + 2] - 12 / S.sim.physicsHz;
  }),
  convulse: after((h) => {
    knockOver(h, 0, -1.5);
    h.setState('unconscious');
    h.phys.conscious = 0;
    h.phys.convulse = 12;
  }),
  sit: {
    boxes: [[0, 0.225, -0.6, 0.5, 0.45, 0.5]],
    strike: (h) => h.sitAt({ x: 0, y: 0.45, z: -0.5, fx: 0, fz: 1, by: null }),
  },
  'sit-shot': {
    boxes: [[0, 0.225, -0.6, 0.5, 0.45, 0.5]],
    order(h, t, dt) {
      if (due(0.5, t, dt)) h.sitAt({ x: 0, y: 0.45, z: -0.5, fx: 0, fz: 1, by: null });
      if (due(1.5, t, dt)) shoot(h, P.SPINE, -0.05, 0.05);
    },
  },
  held: {
    order(h, t, dt) {
      h.grabbed = t > 1;
      if (due(1, t, dt)) h.setState('fallen');
      if (h.grabbed) h.rag.setGrab(P.NECK, 0, Math.min(1.9, 1.5 + 0.2 * (t - 1)), 0);
    },
  },
  cuffed: {
    order(h, t, dt) {
      h.cuffed = t > 1;
      if (due(1, t, dt)) knockOver(h, 0.3, 1.5);
    },
  },
  getup: {
    order: (h, t, dt) => {
      if (due(1, t, dt)) h.setState('fallen');
      if (t > 4 && h.state === 'fallen') h.setState('getup');
      if (h.state === 'getup' && h.loco.seqDone) h.setState('calm');
    },
  },
  crawl: {
    order: (h, t, dt) => {
      if (due(1, t, dt)) h.setState('fallen');
      if (t > 3 && h.state === 'fallen') h.setState('crawl');
      if (h.state === 'crawl') h.want.set(0, 0, 1);
    },
  },
};

/** 60 kg at 7 m/s against the chest; the crate bounces off and drops. */
function throwCrate(h: Human): void {
  const { movers, scene } = h.world;
  const wood = new THREE.MeshStandardMaterial({ color: 0x9c7a52 });
  const mesh = new THREE.Mesh(new THREE.BoxGeometry(0.6, 0.6, 0.6), wood);
  mesh.castShadow = true;
  scene.add(mesh);
  const box = movers.add({ half: [0.3, 0.3, 0.3], mass: 60 });
  box.pos.set(0, 1.3, 2);
  box.vel.set(0, 0, -7);
  const step = 1 / S.sim.physicsHz;
  const preStep = h.preStep.bind(h);
  h.preStep = () => {
    if (box.vel.z > 0) box.vel.y -= 9.81 * step;
    else if (box.pos.z < 0.38) box.vel.z = 1.5;
    box.pos.addScaledVector(box.vel, step);
    if (box.pos.y < 0.3) box.vel.set(0, 0, 0.001);
    mesh.position.copy(box.pos);
    movers.sync();
    preStep();
  };
}

/** By the head, so to speak: the feet stay where they are. Speed of the hips in m/s. */
function knockOver(h: Human, vx: number, vz: number): void {
  const { x, px } = h.rag;
  for (let o = 0; o < x.length; o += 3) {
    px[o] -= (vx * x[o + 1]) / S.sim.physicsHz;
    px[o + 2] -= (vz * x[o + 1]) / S.sim.physicsHz;
  }
  h.setState('fallen');
}

/** A pistol bullet from 5 m in front, at a point beside the particle. */
function shoot(h: Human, i: number, up: number, aside = 0): void {
  shootFrom(h, i, new THREE.Vector3(0, 0, 5), new THREE.Vector3(aside, up, 0));
}

/** The same from `away` of it. */
function shootFrom(h: Human, i: number, away: THREE.Vector3, beside = new THREE.Vector3()): void {
  const o = new THREE.Vector3()
    .fromArray(h.rag.x, 3 * i)
    .add(beside)
    .add(away);
  const d = away.clone().normalize().negate();
  const res = traceShot(h, o.x, o.y, o.z, d.x, d.y, d.z, 10, 62);
  if (res) h.applyShot(res, o, d, 375);
}

export const show: Show = ({ scene, camera, args }) => {
  const act = choose(args, 'do', ACTS, 'stand');
  const view = choose(args, 'from', VIEWS, 'side');
  const seed = Number(args.get('seed') ?? 3);
  Math.random = randomizer(seed);
  const own = args.get('mind') === 'own';
  const game = own ? mindHub(act.boxes ?? []) : testHub(act.boxes);
  game._id = seed;
  S.fx.npcShadows = true;
  showWorld(scene, game.world);
  let struck = false;
  const perform = (person: Human, dt: number) => {
    if (!struck && person.time > 1) {
      struck = true;
      act.strike?.(person);
    }
    act.order?.(person, person.time, dt);
  };
  if (own) standPlayer(game, 0, 5, { x: 0, z: 0 });
  const h = own ? addMind(game, { y: act.y }).h : addPerson(game, { y: act.y }, perform);
  const grips = addGrips(game);
  camera.fov = view.fov;
  camera.updateProjectionMatrix();
  // The eye stays while the person does: so it shows how they sway and slide.
  const middle = new THREE.Vector3(0, act.y ?? 0, 0);
  const follow = () => {
    const away = h.pelvis.setY(Math.max(0, h.pelvis.y - 1)).sub(middle);
    middle.addScaledVector(away, Math.max(0, 1 - 0.6 / away.length()));
    camera.position.fromArray(view.eye).add(middle);
    camera.lookAt(middle.x, middle.y + 0.85, middle.z);
    game.world.followShadow(camera.position);
  };
  follow();
  return {
    step(dt) {
      if (own) perform(h, dt);
      (own ? live : play)(game, dt);
      grips.update(dt);
      game.blood.update(dt, game.creatures); // what has run out stains the skin
      follow();
    },
    caption: () => `${h.state}, ${h.loco.mode}, carries ${h.support.toFixed(2)}; ${injuries(h)}`,
  };
};

/** Where the eye is from the person, m. */
const VIEWS: Record<string, { eye: number[]; fov: number }> = {
  side: { eye: [-3.6, 1.2, 0.6], fov: 40 },
  front: { eye: [0.5, 1.2, 3.8], fov: 40 },
  player: { eye: [-1.6, 1.62, 2.6], fov: 62 },
  back: { eye: [-2.8, 1.4, -2.6], fov: 40 },
};
