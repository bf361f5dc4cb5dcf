// water.ts: what explosions, fuel and blood do in the lab's pool.
// --arg show=blast|fuel|fire|blood|ripples|cabin  --arg tnt=0.25  --arg from=edge|top|under

import * as THREE from 'three';
import { addMind, live, mindHub, standPlayer } from '../../../game/src/body/mind/trial';
import { P } from '../../../game/src/body/skeleton/particles';
import { cabinWaterMesh } from '../../../game/src/fx/water/cabin-surface';
import type { Game } from '../../../game/src/game';
import { HNY, HNZ } from '../../../game/src/world/water/underwater';
import { choose } from '../choose';
import { mirrorWorld } from '../mirror-world';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const X = -5;
const Z = 9.5;

/**
 * An act gets the time before the step is added, so t is exactly 0 on the first call and a
 * comparison with 0 marks what should happen once. Acts without such a test go on in each step.
 */
type Act = (game: Game, t: number, args: URLSearchParams) => void;

/** Each frame; the first comes at 0 s. */
const ACTS: Record<string, Act> = {
  blast(game, t, args) {
    if (t === 0) game.water.blast(X, game.water.y - 1, Z, Number(args.get('tnt') ?? 0.25));
  },
  fuel(game, t) {
    if (t === 0) game.oil.add(X, Z, 0.3, 0.35);
  },
  fire(game, t) {
    if (t === 0) addFloating(game);
    // At 60 steps a second this lets one step through: the 120th lands on 2 s, and its neighbours
    // are 0.0167 s off, outside the 0.009.
    if (Math.abs(t - 2) > 0.009) return;
    // The array is flat, three numbers per particle: x, height, z. The fuel goes where the chest
    // is by now, not where the swimmer began. This counts on the swimmer being the first creature.
    const { x } = game.creatures[0].rag;
    game.oil.add(x[3 * P.CHEST], x[3 * P.CHEST + 2], 0.6, 0.7);
    game.oil.ignite(x[3 * P.CHEST] + 0.5, x[3 * P.CHEST + 2], 0.15);
  },
  blood(game, t) {
    game.water.blood(X, -0.9, Z, 0.4); // lies still
    // This source starts at x -7 and moves half a metre each second, so it is level with the
    // resting one after 4 s and then swims on.
    game.water.blood(X - 2 + 0.5 * t, -0.4, Z + 1.2, 0.4); // swims
  },
  cabin(game, t) {
    if (t === 0) sinkCabin(game);
  },
  ripples(game, t) {
    // One splash for every 45 steps of 1/60 s, which is 0.75 s, the first at 0 s.
    if (Math.round(60 * t) % 45 === 0) game.water.splash(X, Z, 24, 3);
  },
};

/** A box of a car that fills, its water half a metre under the pool's. */
function sinkCabin({ world }: Game): void {
  const hull = { data: new Uint8Array(HNZ * HNY).fill(102), z0: -1.4, z1: 1.4, y0: -0.6, y1: 0.9 };
  const level = world.pool.water - 0.5;
  // The inverse of where the car is: it takes the point X, -0.4, Z to the car's origin. The hull,
  // from -0.6 to 0.9 in its own measure, so reaches from -1.0 to 0.5 in the world.
  const inv = new THREE.Matrix4().makeTranslation(-X, 0.4, -Z);
  const dry = {
    aboard: [],
    cabinWaterY: () => null,
    // Returns its last argument as it came, so the car adds no floor of its own.
    floorAt: (_x: number, _z: number, _y: number, g: number) => g,
  };
  // This replaces the whole list of cars. The car and the surface below share the same hull and
  // inverse, and cabWY has to equal the height of the surface.
  world.cars = [{ hull, inv, cabAir: true, cabWY: level, cabWet: true, ...dry }];
  const surface = cabinWaterMesh({ hull, inv, spec: { cab: { hw: 0.8 } } });
  surface.uniforms.uChurn.value = 0.7;
  surface.position.set(X, level, Z);
  surface.visible = true;
  world.scene.add(surface);
}

/** Somebody who swims just well enough to keep the head up. */
function addFloating(game: Game): void {
  // Placed 0.2 m to the side of the middle.
  const { h, b } = addMind(game, { x: X + 0.2, z: Z, y: -1.6 });
  b.skill = h.phys.skill = 0.28;
}

const VIEWS: Record<string, [eye: THREE.Vector3Tuple, at: THREE.Vector3Tuple]> = {
  edge: [
    [-0.6, 1.7, 13.2],
    [X, 0, Z],
  ],
  top: [
    [X, 3.4, Z + 1.6],
    [X, -0.2, Z],
  ],
  under: [
    [-2.4, -0.9, 11.5],
    [X, -0.6, Z],
  ],
};

export const show: Show = ({ renderer, scene, camera, args }) => {
  const act = choose(args, 'show', ACTS, 'ripples');
  const [eye, at] = choose(args, 'from', VIEWS, 'edge');
  const game = mindHub();
  standPlayer(game, 6, -6, { x: 8, z: -8 });
  showWorld(scene, game.world);
  camera.position.set(...eye);
  camera.lookAt(...at);
  game.world.followShadow(camera.position);
  mirrorWorld(renderer, game, new THREE.Vector3(X, 1.6, Z));
  let t = 0;
  return {
    step(dt) {
      // The act comes before the updates, so what it adds is already simulated in the same step.
      act(game, t, args);
      t += dt;
      live(game, dt);
      game.water.update(dt, camera);
      game.fire.update(dt, game.creatures);
      game.oil.update(dt, game.creatures);
    },
    caption() {
      // A creature whose chest is at -1 m or lower is left out, so the list can be shorter than
      // the number of creatures.
      const burning = game.creatures.filter(({ rag }) => rag.x[3 * P.CHEST + 1] > -1).map((c) => c.burning);
      return `fuel ${game.oil.total.toFixed(3)} l, fire ${game.oil.burnTotal.toFixed(2)}, aflame ${burning.join()}`;
    },
  };
};
