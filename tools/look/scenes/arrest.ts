// arrest.ts: people are arrested: the player presses F as soon as it is offered.
// --arg who=runner|armed|surrendered|broken|dead|lying|kneeling
// --arg from=eye|side|front|back|above|hands|feet|X,Y,Z    hands, feet: from 0.4 m; else m from the person
// --arg drag=1               is then dragged by the collar

import { Vector3 } from 'three';
import { chestOf, rootOf } from '../../../game/src/body/creature/points';
import type { Human } from '../../../game/src/body/human/human';
import { addMind, standPlayer } from '../../../game/src/body/mind/trial';
import { LONG, P } from '../../../game/src/body/skeleton/particles';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import type { Game } from '../../../game/src/game';
import { arrestTrial } from '../../../game/src/police/trial';
import { equip } from '../../../game/src/weapons/carried/equip';
import { emptyCourse } from '../../../game/src/world/course';
import { World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

interface Suspect {
  begin?(h: Human): void;
  each?(h: Human): void;
}

const WHO: Record<string, Suspect> = {
  runner: {
    begin(h) {
      h.script = () => {
        h.want.set(0, 0, 3.2);
        return true;
      };
    },
  },
  armed: {
    begin(h) {
      equip(h, 'glock');
      h.setState('fallen');
      h.holdDown = 60;
    },
  },
  surrendered: {
    begin(h) {
      h.script = () => {
        h.loco.armMode[0] = h.loco.armMode[1] = 'surrender';
        return true;
      };
      h.setState('surrender');
    },
  },
  broken: {
    begin(h) {
      h.rag.fracture(LONG.FOREARM_L, 0.5);
      h.setState('fallen');
      h.holdDown = 60;
    },
  },
  dead: {
    begin(h) {
      h.phys.kill('brain');
    },
  },
  lying: {
    begin(h) {
      h.setState('fallen');
      h.holdDown = 60;
    },
  },
};

const FRAME = 1 / 60; // s
const NEAR = 0.3; // m
const EYES: Record<string, readonly [number, number, number]> = {
  side: [2.2, 1.1, 0.6],
  front: [0.4, 1.2, 2.6],
  back: [0.4, 1.5, -2],
  above: [0.6, 2.6, 0],
};

export const show: Show = ({ renderer, scene, camera, args }) => {
  const world = new World(renderer, null, { id: 'trial', build: () => emptyCourse() });
  const trial = arrestTrial(world, renderer.domElement);
  const { game, arrest } = trial;
  game.blood = new BloodFX(world, renderer);
  game.blood.surf.envRT?.capture();
  showWorld(scene, world);
  const who = choose(args, 'who', WHO, 'runner');
  const far = Number(args.get('far') ?? 1.8);
  standPlayer(game, 0, -far, { x: 0, z: 0 });
  const { h } = addMind(game, { heading: who === WHO.surrendered ? Math.PI : 0 });
  trial.play(0.2);
  who.begin?.(h);
  const { player } = game;
  const from = args.get('from') ?? 'eye';
  let offered = 0; // s
  const at = new Vector3();
  const look = () => {
    if (from === 'eye') {
      camera.copy(player.camera, false);
      return;
    }
    if (from === 'hands' || from === 'feet') {
      const i = from === 'hands' ? P.WRI_L : P.ANK_L;
      at.fromArray(h.rag.x, 3 * i)
        .add(goal.fromArray(h.rag.x, 3 * i + 3))
        .multiplyScalar(0.5);
      goal.fromArray(h.rag.frames, 16 * h.def.CHEST_BONE + 8).negate();
      if (goal.y < -0.3 || from === 'feet') goal.set(0.8, 0.3, 0.5); // else from below the floor
      camera.position.copy(at).addScaledVector(goal, NEAR).y += 0.2;
    } else {
      const eye = EYES[from] ?? from.split(',').map(Number);
      rootOf(h, at);
      at.y = Math.max(0.3, 0.8 * at.y);
      camera.position.set(at.x + eye[0], eye[1], at.z + eye[2]);
    }
    camera.lookAt(at);
  };
  return {
    step() {
      // The player looks at whom he can reach
      if (!arrest.busy) aim(game, h);
      if (h.state !== 'calm' && !arrest.busy) walkUp(game, h);
      if (args.has('chase') && h.state === 'calm') player.position.z = h.pelvis.z - far;
      if (h.time < Number(args.get('after') ?? 1)) offered = -FRAME;
      offered = game.interact.current ? offered + FRAME : 0;
      if (offered > 0.4) {
        trial.press();
        offered = 0;
      }
      if (args.has('drag') && h.cuffed) drag(h);
      trial.play(FRAME);
      look();
      world.followShadow(rootOf(h, at));
    },
    caption: () => `${h.state} ${h._restraint ?? ''} ${trial.scene.bar}`,
  };
};

const goal = new Vector3();

function aim({ player }: Game, h: Human): void {
  (h.wpn?.dropped ? goal.copy(h.wpn.dropAt) : chestOf(h, goal)).sub(player.eyePos);
  player.yaw = Math.atan2(-goal.x, -goal.z);
  player.pitch += (Math.atan2(goal.y, Math.hypot(goal.x, goal.z)) - player.pitch) * 0.15;
}

const BESIDE = 0.9; // m

function walkUp({ player }: Game, h: Human): void {
  rootOf(h, goal).sub(player.position).setY(0);
  const d = goal.length() - BESIDE;
  if (d > 0) player.position.addScaledVector(goal.normalize(), Math.min(d, 2.5 * FRAME));
}

/** By the collar, along the floor. */
function drag(h: Human): void {
  const { x } = h.rag;
  const o = 3 * P.NECK;
  h.grabbed = true;
  h.rag.setGrab(P.NECK, x[o] - 0.08, 0.55, x[o + 2]);
}
