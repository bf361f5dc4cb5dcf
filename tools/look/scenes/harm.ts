// harm.ts: what a person suffers after half a second, with the injuries as the caption.
// --arg do=slash|belly|arm-off|head-off|leg-off|torso-off|burn|corpse-burn|fall1|fall3|fall6|crate|slide|tazed
// --arg from=side|front|close

import * as THREE from 'three';
import { traceShot } from '../../../game/src/body/health/ballistics';
import type { Human } from '../../../game/src/body/human/human';
import { addPerson } from '../../../game/src/body/human/test-hub';
import { addMind, live, mindHub, standPlayer } from '../../../game/src/body/mind/trial';
import type { Particle } from '../../../game/src/body/shape/body-def';
import { CUT_NECK, CUT_TORSO } from '../../../game/src/body/skeleton/bones';
import { P } from '../../../game/src/body/skeleton/particles';
import { S } from '../../../game/src/core/settings';
import type { Show } from '../stage';

interface Act {
  y?: number; // m, height of the block that they stand on
  strike?(h: Human): void;
  /** Every frame, t in s since the strike. */
  each?(h: Human, t: number, dt: number): void;
}

const ACTS: Record<string, Act> = {
  slash: { strike: (h) => slash(h, P.FA_L, new THREE.Vector3(0, 1, 0.1), 0.07) },
  belly: { strike: (h) => slash(h, P.PELVIS, new THREE.Vector3(1, 0.2, 0), 0.08) },
  'arm-off': { strike: (h) => cut(h, 0) },
  'leg-off': { strike: (h) => cut(h, 4) },
  'head-off': { strike: (h) => cut(h, CUT_NECK) },
  'torso-off': { strike: (h) => cut(h, CUT_TORSO) },
  burn: {
    strike(h) {
      for (const i of [P.SPINE, P.CHEST, P.HIP_L, P.SHO_L]) h.ignite(i, 12); // a splash of fuel
    },
  },
  'corpse-burn': {
    strike(h) {
      h.phys.kill('debug');
      h.setState('dead');
      for (let i = 0; i < h.def.NP; i++) h.ignite(i, 20);
    },
  },
  fall1: fallFrom(1),
  fall3: fallFrom(3),
  fall6: fallFrom(6),
  crate: crate(),
  slide: {
    strike(h) {
      h.setState('fallen');
      const { x, px } = h.rag;
      for (let o = 0; o < x.length; o += 3) px[o + 2] = x[o + 2] - 12 / S.sim.physicsHz;
    },
  },
  tazed: {
    each(h, t, dt) {
      if (t < 2) h.taze(dt, 0.9, new THREE.Vector3(0, 1.3, 0.15), new THREE.Vector3(0, 1.5, 4));
    },
  },
};

/** Off the far edge of a block of that height. */
function fallFrom(y: number): Act {
  return { y, each: (h) => h.want.set(0, 0, 1.4) };
}

/** 60 kg at 7 m/s against the chest; the crate bounces off and drops. */
function crate(): Act {
  const mesh = new THREE.Mesh(new THREE.BoxGeometry(0.6, 0.6, 0.6));
  mesh.castShadow = true;
  return {
    strike(h) {
      const { movers, scene } = h.world;
      const box = movers.add({ half: [0.3, 0.3, 0.3], mass: 60 });
      box.pos.set(0, 1.3, 2);
      box.vel.set(0, 0, -7);
      scene.add(mesh);
      const preStep = h.preStep.bind(h);
      h.preStep = () => {
        const free = box.vel.z > 0;
        if (!free && box.pos.z < 0.38) box.vel.z = 1.5;
        if (free) box.vel.y -= 9.81 / S.sim.physicsHz;
        box.pos.addScaledVector(box.vel, 1 / S.sim.physicsHz);
        if (box.pos.y < 0.3) box.vel.set(0, 0, 0.001);
        mesh.position.copy(box.pos);
        movers.sync();
        preStep();
      };
    },
  };
}

/** Across the front of a particle, from half a metre before it. */
function slash(h: Human, i: Particle, axis: THREE.Vector3, halfLen: number): void {
  const o = new THREE.Vector3().fromArray(h.rag.x, 3 * i);
  o.z += 0.5;
  const d = new THREE.Vector3(0, 0, -1);
  const res = traceShot(h, o.x, o.y, o.z, d.x, d.y, d.z, 1, 4);
  if (!res) throw new Error('The blade missed.');
  h.applyBlade([{ res, o, d }], { axis: axis.normalize(), halfLen, gape: 0.008, J: 4, dir: d });
}

/** A blow from the person's left. */
function cut(h: Human, ci: number): void {
  const at = new THREE.Vector3().fromArray(h.def.CUT_INFO[ci].at);
  h.sever(ci, new THREE.Vector3(-0.8, 0, 0.6), 2.5, at);
}

const VIEWS: Record<string, THREE.Vector3Tuple> = {
  side: [3, 1.5, 2.2],
  front: [0.4, 1.4, 3.6],
  close: [0.7, 1.5, 1.3],
};

export const show: Show = ({ scene, camera, args }) => {
  const act = ACTS[args.get('do') ?? 'slash'];
  const view = VIEWS[args.get('from') ?? 'side'];
  if (!act || !view) throw new Error(`do is one of ${Object.keys(ACTS)}, from of ${Object.keys(VIEWS)}`);
  const { y } = act;
  const game = mindHub(y ? [[0, y / 2, 0, 2, y, 2]] : []);
  standPlayer(game, 0, 6, { x: 0, z: 0 });
  S.fx.npcShadows = true;
  scene.clear(); // the world brings its own floor and light
  scene.background = game.world.scene.background;
  scene.add(game.world.scene);

  let since = -1;
  const suffer = (person: Human, dt: number) => {
    if (person.time < 0.5) return;
    if (since < 0) act.strike?.(person);
    since = person.time - 0.5;
    act.each?.(person, since, dt);
  };
  // Nobody with a mind of their own walks off a block.
  const h = y ? addPerson(game, { y }, suffer) : addMind(game).h;
  const follow = () => {
    const { x, z } = h.pelvis;
    const reach = y ? 1 + 0.3 * y : 1; // the whole fall must fit in
    camera.position.set(x + reach * view[0], view[1], z + reach * view[2]);
    camera.lookAt(x, y ? 0.5 * y + 0.8 : 0.8, z);
    game.world.followShadow(camera.position);
  };
  follow();
  return {
    step(dt) {
      if (!y) suffer(h, dt);
      live(game, dt);
      game.blood.update(dt, game.creatures); // what has run out stains the skin
      follow();
    },
    caption: () => describe(h),
  };
};

function describe({ state, phys, burning }: Human): string {
  const injuries = phys.injuries.map(({ type, key }) => `${type} ${key.slice(2)}`);
  const fire = burning ? `, ${burning} alight, ${Math.round(100 * phys.burn2)} % burnt` : '';
  const condition = phys.dead ? `dead (${phys.deathCause})` : state;
  return `${condition}${fire}, pain ${phys.pain.toFixed(1)}: ${[...new Set(injuries)].join(', ') || 'unhurt'}`;
}
