// harm.ts: what blades and fire do to a person after half a second, with the injuries as the caption.
// --arg do=slash|belly|gutted|arm-off|leg-off|head-off|torso-off|corpse-burn  --arg from=side|front|close|before: the last goes with the person's heading

import * as THREE from 'three';
import { finishAnatomy } from '../../../game/src/body/anatomy/warm-up';
import { traceShot } from '../../../game/src/body/health/ballistics';
import type { Human } from '../../../game/src/body/human/human';
import { addMind, live, mindHub, standPlayer } from '../../../game/src/body/mind/trial';
import type { Particle } from '../../../game/src/body/shape/body-def';
import { CUT_NECK, CUT_TORSO } from '../../../game/src/body/skeleton/bones';
import { P } from '../../../game/src/body/skeleton/particles';
import { S } from '../../../game/src/core/settings';
import { choose } from '../choose';
import { injuries } from '../injuries';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Each entry is called once, from step, when the person's clock reaches half a second. The plain
 * numbers given to cut index CUT_INFO just as CUT_NECK and CUT_TORSO do. The last number given to
 * slash is half the length of the cut, so 0.07 makes one of 14 cm.
 */
const ACTS: Record<string, (h: Human) => void> = {
  slash: (h) => slash(h, P.FA_L, new THREE.Vector3(0, 1, 0.1), 0.07),
  belly: (h) => slash(h, P.PELVIS, new THREE.Vector3(1, 0.2, 0), 0.08),
  gutted(h) {
    slash(h, P.PELVIS, new THREE.Vector3(1, 0.2, 0), 0.08);
    // The slash has to come first: it puts the wound into the list from which wounds[0] is taken
    // here. The person comes to this act unhurt.
    h.eviscerate(h.wounds[0], 0.9);
    h.phys.kill('debug');
    h.setState('dead');
  },
  'arm-off': (h) => cut(h, 0),
  'leg-off': (h) => cut(h, 4),
  'head-off': (h) => cut(h, CUT_NECK),
  'torso-off': (h) => cut(h, CUT_TORSO),
  'corpse-burn'(h) {
    h.phys.kill('debug');
    h.setState('dead');
    // Every particle from 0 to NP - 1 is lit, and after the death, so that what burns is a corpse
    // from the start.
    for (let i = 0; i < h.def.NP; i++) h.ignite(i, 20);
  },
};

/** Across the front of a particle, from half a metre before it. */
function slash(h: Human, i: Particle, axis: THREE.Vector3, halfLen: number): void {
  // rag.x packs three numbers for each particle, so particle i begins at 3 * i.
  const o = new THREE.Vector3().fromArray(h.rag.x, 3 * i);
  o.z += 0.5;
  const d = new THREE.Vector3(0, 0, -1);
  const res = traceShot(h, o.x, o.y, o.z, d.x, d.y, d.z, 1, 4);
  // A miss ends the scene with an error instead of showing an unhurt person as if the blade had
  // done nothing.
  if (!res) throw new Error('The blade missed.');
  // normalize changes the vector that was passed in, so callers hand over a fresh one. The belly's
  // (1, 0.2, 0) is 1.02 long and becomes about (0.98, 0.2, 0).
  h.applyBlade([{ res, o, d }], { axis: axis.normalize(), halfLen, gape: 0.008, J: 4, dir: d });
}

/** A blow from the person's left. */
function cut(h: Human, ci: number): void {
  // The same index picks both the cut and the point of the blow. The direction below already has
  // length 1, as 0.64 + 0.36 = 1.
  const at = new THREE.Vector3().fromArray(h.def.CUT_INFO[ci].at);
  h.sever(ci, new THREE.Vector3(-0.8, 0, 0.6), 2.5, at);
}

/**
 * Here x and z count from the pelvis, but y is the height above the world's zero, since follow
 * adds no height.
 */
const VIEWS: Record<string, THREE.Vector3Tuple> = {
  side: [3, 1.5, 2.2],
  front: [0.4, 1.4, 3.6],
  close: [0.7, 1.5, 1.3],
  before: [0.4, 1, 1.1],
};

const UP = new THREE.Vector3(0, 1, 0);

export const show: Show = async ({ scene, camera, args }) => {
  const act = choose(args, 'do', ACTS, 'slash');
  const [x, y, z] = choose(args, 'from', VIEWS, 'side');
  const game = mindHub([]);
  standPlayer(game, 0, 6, { x: 0, z: 0 });
  S.fx.npcShadows = true;
  showWorld(scene, game.world);
  const { h } = addMind(game);
  // Awaited before the scene is handed back, so that no step, and thus no blow, can come before
  // this has finished.
  await finishAnatomy();
  const follow = () => {
    // Read anew each frame, so the view called before turns along with the person. The others keep
    // to the world's axes, however the person turns.
    const heading = args.get('from') === 'before' ? h.loco.heading : 0;
    camera.position.set(x, y, z).applyAxisAngle(UP, heading);
    camera.position.x += h.pelvis.x;
    camera.position.z += h.pelvis.z;
    camera.lookAt(h.pelvis.x, 0.8, h.pelvis.z);
    game.world.followShadow(camera.position);
  };
  follow();
  let harmed = false;
  return {
    step(dt) {
      // Tested before the frame is simulated, so the harm already counts in the frame that
      // strikes. The flag keeps it from striking again.
      if (!harmed && h.time >= 0.5) {
        harmed = true;
        act(h);
      }
      live(game, dt);
      game.blood.update(dt, game.creatures); // what has run out stains the skin
      follow();
    },
    caption: () => `${h.state}, pain ${h.phys.pain.toFixed(1)}: ${injuries(h)}`,
  };
};
