// arrest.ts: people are arrested, by the player, who presses F as soon as it is offered, or by officers.
// --arg who=runner|armed|surrendered|broken|dead|lying|bat|driver|slumped
// --arg by=player|officer|two
// --arg far=M                how far they come from
// --arg drag=1               whoever is restrained is then dragged by the collar
// --arg from=eye|side|front|back|above|X,Y,Z|hands|feet|officer   m from the person; hands, feet: from near

import { Vector3 } from 'three';
import { chestOf, rootOf } from '../../../game/src/body/creature/points';
import type { Human } from '../../../game/src/body/human/human';
import { addMind, standPlayer } from '../../../game/src/body/mind/trial';
import { LONG, P } from '../../../game/src/body/skeleton/particles';
import { addCar } from '../../../game/src/cars/trial';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import type { Game } from '../../../game/src/game';
import { addOfficer, arrestTrial } from '../../../game/src/police/trial';
import { equip } from '../../../game/src/weapons/carried/equip';
import { emptyCourse } from '../../../game/src/world/course';
import { World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Puts one suspect into an empty world and plays an arrest, a fixed frame per step. The chosen
 * suspect function sets a state, a script, a weapon or a car seat, after the player is placed and
 * a short stretch has been played. With no officers, step steers the player through follow and
 * presses once the offer has lasted; otherwise the officers act within the trial. The vectors at
 * and goal are scratch space shared by the camera and follow, so nothing may be kept in them
 * between calls.
 */
const GIVES_UP: Suspect = (h) => {
  h.script = () => {
    h.loco.armMode[0] = h.loco.armMode[1] = 'surrender';
    return true;
  };
  h.setState('surrender');
};

type Suspect = (h: Human, game: Game) => void;

/**
 * The wait is written after setState, so it stands whatever the state change may have put there.
 */
const fall = (h: Human) => {
  h.setState('fallen');
  h.getupWait = 60;
};

const WHO: Record<string, Suspect> = {
  runner(h) {
    // Heads along +z, away from the player or officers, who start at z = -far.
    h.script = () => {
      h.want.set(0, 0, 3.2);
      return true;
    };
  },
  armed(h) {
    equip(h, 'glock');
    fall(h);
  },
  surrendered: GIVES_UP,
  broken(h) {
    h.rag.fracture(LONG.FOREARM_L, 0.5);
    fall(h);
  },
  dead: (h) => h.phys.kill('brain'),
  lying: fall,
  bat(h) {
    equip(h, 'bat');
    h.script = () => {
      // Towards -z, where the others start; the face angle matches the heading that show gives
      // this suspect.
      h.want.set(0, 0, -1);
      h.face = Math.PI;
      return true;
    };
  },
  driver(h, game) {
    const car = addCar(game, 'sedan', 0, 0.3);
    car.noEnter = true;
    h.sitInCar(car, car.seats[0]);
    h.stayPut = h.noFlee = true;
  },
  slumped(h, game) {
    // Seated first and killed afterwards, so the body is already in its seat.
    WHO.driver(h, game);
    h.phys.kill('brain');
  },
};

const FRAME = 1 / 60; // s
const NEAR = 0.3; // m
/**
 * x and z are offsets from the person's root, but y is the height above the world's zero.
 */
const EYES: Record<string, readonly [number, number, number]> = {
  side: [2.2, 1.1, 0.6],
  front: [0.4, 1.2, 2.6],
  back: [0.4, 1.5, -2],
  above: [0.6, 2.6, 0],
  officer: [2.6, 1.4, 1],
};

export const show: Show = ({ renderer, scene, camera, args }) => {
  const world = new World(renderer, null, { id: 'trial', build: () => emptyCourse() });
  const trial = arrestTrial(world, renderer.domElement);
  const { game } = trial;
  game.blood = new BloodFX(world, renderer);
  game.blood.surf.envRT?.capture();
  showWorld(scene, world);
  const who = choose(args, 'who', WHO, 'runner');
  const officers = choose(args, 'by', { player: 0, officer: 1, two: 2 }, 'player');
  const far = Number(args.get('far') ?? 1.6);
  const from = args.get('from') ?? 'eye';
  // Suspects are told apart by comparing functions, so a new entry that should face -z must be
  // named here too.
  const { h } = addMind(game, { heading: who === GIVES_UP || who === WHO.bat ? Math.PI : 0 });
  if (officers) standPlayer(game, 5, -far, { x: 0, z: 0 });
  else if (who === WHO.driver || who === WHO.slumped)
    standPlayer(game, far + 0.2, -0.6, { x: 0, z: 0 }); // beside the door's leaf
  else standPlayer(game, 0, -far, { x: 0, z: 0 });
  trial.play(0.2);
  who(h, game);
  // The first officer stands straight behind on x = 0, the second 1.2 m beside. For the player the
  // list is empty.
  const team = Array.from({ length: officers }, (_, i) => addOfficer(game, { x: 1.2 * i, z: -far }));
  trial.play(FRAME);

  const look = (): void => {
    if (from === 'eye') camera.copy(game.player.camera, false);
    else if (from === 'hands' || from === 'feet') lookNear(h, from === 'feet');
    else {
      // A name that is not in EYES is read as three numbers: '2,1,3' becomes [2, 1, 3].
      const eye = EYES[from] ?? from.split(',').map(Number);
      rootOf(from === 'officer' ? team[0] : h, at);
      // Aims a little below the root but never under 0.3 m: a root at 1 m gives 0.8, one at 0.2 m
      // gives 0.3.
      at.y = Math.max(0.3, 0.8 * at.y);
      camera.position.set(at.x + eye[0], eye[1], at.z + eye[2]);
      camera.lookAt(at);
    }
  };
  const lookNear = ({ rag, def }: Human, feet: boolean): void => {
    const i = 3 * (feet ? P.ANK_L : P.WRI_L);
    // Particles lie in one flat array, three numbers each, so i + 3 is the next particle; the view
    // centres midway between the two.
    at.fromArray(rag.x, i)
      .add(goal.fromArray(rag.x, i + 3))
      .multiplyScalar(0.5);
    goal.fromArray(rag.frames, 16 * def.CHEST_BONE + 8).negate();
    if (goal.y < -0.3 || feet) goal.set(0.8, 0.3, 0.5); // else from below the floor
    camera.position.copy(at).addScaledVector(goal, NEAR).y += 0.2;
    camera.lookAt(at);
  };
  look();
  let offered = 0; // s
  return {
    step() {
      if (!officers) {
        follow(game, h, far);
        // Any frame without an offer sets the count back to 0, so only an unbroken offer of more
        // than 0.4 s, some 24 frames, leads to a press.
        offered = game.interact.current && h.time > 1 ? offered + FRAME : 0;
        // Someone who has just gone down gets 1.2 s to come to rest first.
        const settled = h.state !== 'fallen' || h.stateT > 1.2;
        if (offered > 0.4 && settled) {
          trial.press();
          offered = 0;
        }
      }
      if (args.has('drag') && h.cuffed) drag(h);
      trial.play(FRAME);
      for (const car of game.cars) car.update(FRAME);
      look();
      world.followShadow(rootOf(h, at));
    },
    caption: () =>
      `${h.state} ${h._restraint ?? ''} ${trial.scene.bar} ${team.map(({ cop }) => `${cop?.task}`)}`,
  };
};

const at = new Vector3();
const goal = new Vector3();
const BESIDE = 0.9; // m

/** The player keeps behind whom he wants, looks at him, and walks up once he is down. */
function follow({ player }: Game, h: Human, far: number): void {
  if (h.cuffing || h.cuffed) return;
  // Once the weapon is dropped, the player looks at where it fell instead of at the chest.
  (h.wpn?.dropped ? goal.copy(h.wpn.dropAt) : chestOf(h, goal)).sub(player.eyePos);
  // Yaw 0 looks along -z, hence both minus signs.
  player.yaw = Math.atan2(-goal.x, -goal.z);
  player.pitch += (Math.atan2(goal.y, Math.hypot(goal.x, goal.z)) - player.pitch) * 0.15;
  rootOf(h, goal).sub(player.position).setY(0);
  // Someone fallen 2.5 m away leaves 1.6 m to walk. A negative rest moves nothing, so the player
  // does not step back.
  const d = goal.length() - (h.state === 'fallen' ? BESIDE : far);
  // At most 3.4 / 60, about 0.057 m, a frame; the smaller of the two prevents overshooting.
  if (d > 0) player.position.addScaledVector(goal.normalize(), Math.min(d, 3.4 * FRAME));
}

/** By the collar, along the floor. */
function drag(h: Human): void {
  // The hold is set anew each frame 0.08 m to the -x side of where the neck is now, so it keeps
  // leading the body that way.
  const { x } = h.rag;
  const o = 3 * P.NECK;
  h.grabbed = true;
  h.rag.setGrab(P.NECK, x[o] - 0.08, 0.55, x[o + 2]);
}
