// animal-mind.ts: animals that do as they like, or as the player leads them.  --arg kind=large|small
// --arg do=hunt|eat|brawl|truce|charge|led  --arg from=side|near|above  --arg away=5: m to the other one

import { Vector3 } from 'three';
import type { Animal, AnimalKind } from '../../../game/src/body/animal/animal';
import { addFierce, addWild, wildHub } from '../../../game/src/body/animal/mind/trial';
import { addMind, live, standPlayer } from '../../../game/src/body/mind/trial';
import type { Game } from '../../../game/src/game';
import { newPossessInput } from '../../../game/src/player/chip/host-keys';
import { choose, entry } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const KINDS: Record<string, AnimalKind> = { large: 'animal_l', small: 'animal_s' };
/**
 * A heading h looks along (sin h, cos h) in x and z, as in lead, so this one looks back from
 * `away` to the animal at 0, 0.
 */
const TO_MINUS_X = -Math.PI / 2;

/** Puts them up, the one to watch at 0, 0 and facing +x. Returns what is done in each frame. */
type Act = (game: Game, kind: AnimalKind, away: number) => ((t: number) => void) | undefined;

/**
 * Both sides are assigned before the factions start. Nothing is left to do in each frame: their
 * own minds do the rest. `truce` begins with the same fight.
 */
const fight: Act = (game, kind, away) => {
  const { factions } = game;
  factions.assign(addWild(game, kind, { heading: Math.PI / 2 }), 'red');
  factions.assign(addWild(game, kind, { x: away, heading: TO_MINUS_X }), 'blue');
  factions.start();
  return undefined;
};

/**
 * Each act runs once, while the scene is set up. It has to add the animal to watch first, because
 * the camera follows the first of game.creatures.
 */
const ACTS: Record<string, Act> = {
  hunt(game, kind, away) {
    addFierce(game, kind, { heading: Math.PI / 2 });
    addMind(game, { x: away, heading: TO_MINUS_X }).h.stayPut = true;
    return undefined;
  },
  eat(game, kind, away) {
    const a = addFierce(game, kind, { heading: Math.PI / 2 });
    const { h } = addMind(game, { x: away, heading: TO_MINUS_X });
    // The person dies during set-up, so the body is there from the first frame.
    h.phys.kill('brainstem');
    a.brain.eatOn = h;
    return undefined;
  },
  brawl: fight,
  truce(game, kind, away) {
    fight(game, kind, away);
    game.factions.truce();
    return undefined;
  },
  charge(game, kind, away) {
    const a = addWild(game, kind, { heading: Math.PI / 2 });
    // Moves the player here from the distant place where `show` has put him just before.
    standPlayer(game, away, 0, { x: 0, z: 0 });
    return (t) => {
      // Leaving calm ends this by itself; should the animal calm down again, it is sent off once
      // more.
      if (t < 0.5 || a.state !== 'calm') return;
      a.brain.onHit(game.player.position);
      a.brain.chargeT = 1.5;
      a.setState('charge');
    };
  },
  led: (game, kind) => lead(addWild(game, kind, { heading: Math.PI / 2 })),
};

/** W, then Shift too, D, both buttons, and Space after a fall. */
function lead(a: Animal): (t: number) => void {
  // The animal keeps this one object, and every frame changes it in place.
  const input = newPossessInput();
  a.possessed = input;
  return (t) => {
    // Runs along +x, turns to +z from 3 to 4.5 s, goes back to +x until 5 s and then stands.
    const right = t > 3 && t < 4.5;
    input.mag = t < 5 ? 1 : 0;
    input.mx = t < 5 && !right ? 1 : 0;
    input.mz = right ? 1 : 0;
    input.sprint = t > 1.5 && t < 3;
    input.face = right ? 0 : Math.PI / 2;
    input.aimDir.set(Math.sin(input.face), 0, Math.cos(input.face));
    input.aimPt.copy(a.loco.root).addScaledVector(input.aimDir, 5).setY(1);
    input.aim = t > 5 && t < 6;
    // t is a sum of steps and seldom exactly 6, hence the tolerance. At 60 steps a second the
    // neighbouring frames are 0.017 off, so just one matches.
    input.fireJust = Math.abs(t - 6) < 0.01;
    if (Math.abs(t - 7) < 0.01) a.setState('fallen');
    input.jumpJust = t > 8;
  };
}

/**
 * Metres from the animal's chest in x and z, but y is the height above the ground.
 */
const FROM: Record<string, [number, number, number]> = {
  side: [0.3, 1.5, 5],
  near: [0.9, 1.3, 2.6],
  above: [0, 3.4, 1.6],
};

export const show: Show = ({ scene, camera, args }) => {
  const game = wildHub();
  game.camera = camera;
  showWorld(scene, game.world);
  standPlayer(game, 0, 30, { x: 0, z: 0 });
  const kind = entry(KINDS, args.get('kind') ?? 'large', 'kind');
  const act = choose(args, 'do', ACTS, 'hunt')(game, kind, Number(args.get('away') ?? 5));
  const eye = choose(args, 'from', FROM, 'side');
  const [first] = game.creatures;
  let t = 0;
  const look = () => {
    // The height is fixed, so that the picture doesn't bob with the chest.
    const at = new Vector3().fromArray(first.rag.x, 3 * first.def.CHEST).setY(0.5);
    camera.position.fromArray(eye).add(at).setY(eye[1]);
    camera.lookAt(at);
    game.world.followShadow(camera.position);
  };
  look();
  return {
    step(dt) {
      t += dt;
      act?.(t);
      live(game, dt);
      game.blood.update(dt, game.creatures);
      look();
    },
    caption: () => game.creatures.map((c) => `${c.state} ${c.stateT.toFixed(1)}`).join(', '),
  };
};
