// run-over.ts: a car drives over somebody who lies before its left wheels.
// --arg kind=sedan|ev|bus, v=M/S, wheels=runflat|spike|heavy
// --arg lies=back|belly|side, turn=DEG: 90 across, 0 head first, alive=1; or animal=large|small
// --arg side=M              how far to the car's left, 0.78: under the sedan's wheels
// --arg stop=1              it stops with a front wheel on him, and drives on after 2 s
// --arg rolls=M/S          it slides sideways at that speed, and rolls over onto him
// --arg from=side|low|behind|above, slow=0.2; from=wheel stays with the front wheel, from=track sees what it prints

import { Vector3 } from 'three';
import { finishAnatomy } from '../../../game/src/body/anatomy/warm-up';
import { Animal } from '../../../game/src/body/animal/animal';
import type { Creature } from '../../../game/src/body/creature/creature';
import { live } from '../../../game/src/body/mind/trial';
import { rollAlong } from '../../../game/src/cars/driving/rollover-start';
import type { CarKind } from '../../../game/src/cars/specs/spec';
import { addCar, layDown, press, roadHub } from '../../../game/src/cars/trial';
import { Doors } from '../../../game/src/doors/doors';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import { Effects } from '../../../game/src/fx/effects';
import { Shards } from '../../../game/src/fx/splinters';
import type { Game } from '../../../game/src/game';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const DEG = Math.PI / 180;
const FRAME = 1 / 60; // s
const KINDS: Record<string, CarKind> = { sedan: 'sedan', ev: 'ev', bus: 'bus' };

const POSES = { back: 'back', belly: 'belly', side: 'side' } as const;

/** The eye stays with the body. */
const VIEWS: Record<string, Vector3> = {
  side: new Vector3(5, 1.5, 1.5),
  low: new Vector3(2.6, 0.7, 1.2),
  behind: new Vector3(1.5, 2.2, -5),
  above: new Vector3(1.6, 2.6, 0.5),
  wheel: new Vector3(1.2, 0.4, 1.5),
  track: new Vector3(0.4, 1.5, 0.6),
};

export const show: Show = async ({ renderer, scene, camera, args }) => {
  const game = roadHub([]);
  game.blood = new BloodFX(game.world, renderer);
  game.shards = new Shards(game);
  game.doors = new Doors(game, [], []);
  game.effects = new Effects(game.world);
  showWorld(scene, game.world);
  game.blood.surf.envRT?.capture();
  const kind = choose(args, 'kind', KINDS, 'sedan');
  const c = place(game, args, Number(args.get('side') ?? (kind === 'bus' ? 1.05 : 0.78)));
  const v = Number(args.get('v') ?? 8);
  const car = addCar(game, kind);
  const ahead = car.spec.zf + 0.6;
  car.home.z = -ahead - 0.1 * v;
  car.npcDrive = true;
  car.respawn(false, true);
  car.setWheels(args.get('wheels') ?? 'stock');
  car.setVel(0, v);
  const rolls = Number(args.get('rolls') ?? 0);
  if (rolls) {
    car.pos.set(-1.8, 0, 0);
    car.setVel(rolls, 0);
    rollAlong(car);
  }
  await finishAnatomy();

  const eye = choose(args, 'from', VIEWS, 'side');
  const at = args.get('from') === 'track' ? new Vector3(0.8, 0, 2.4) : new Vector3(0.5, 0.4, 0);
  camera.fov = 45;
  camera.updateProjectionMatrix();
  camera.position.copy(eye);
  camera.lookAt(at);
  game.world.followShadow(at);
  const follow = () => {
    if (args.get('from') !== 'wheel') return;
    at.set(0.8, 0.3, car.pos.z + car.spec.zf);
    camera.position.copy(at).add(eye);
    camera.lookAt(at);
    game.world.followShadow(at);
  };
  const slow = Number(args.get('slow') ?? 1);
  let rests = args.has('stop') ? 2 : 0; // s
  let owed = 0; // s of world time, less than a frame
  return {
    step(real) {
      owed += real * slow;
      const dt = Math.floor(owed / FRAME + 0.001) * FRAME;
      if (dt === 0) return;
      owed -= dt;
      live(game, dt, () => {
        const stands = rests > 0 && car.pos.z > -car.spec.zf;
        if (stands) rests -= 1 / 60;
        if (stands) car.setVel(0, 0);
        press(car, { throttle: !stands && !rolls && car.speed < v ? 1 : 0, brake: stands });
      });
      car.update(dt, 1);
      game.later.shift()?.();
      game.doors?.draw(1);
      game.fire.update(dt, game.creatures);
      game.effects.update(dt);
      game.blood.update(dt, game.creatures);
      follow();
    },
    caption: () =>
      `${car.speed.toFixed(1)} m/s at ${car.pos.z.toFixed(2)}, lifts ${Array.from(car._lifts, (m) => m.toFixed(2)).join(' ')}, ${c.state}`,
  };
};

function place(game: Game, args: URLSearchParams, x: number): Creature {
  const heading = Number(args.get('turn') ?? 90) * DEG;
  const animal = args.get('animal');
  if (animal) {
    const beast = new Animal(game, game._id++, animal === 'small' ? 'animal_s' : 'animal_l', x, 0, heading);
    game.creatures.push(beast);
    beast.phys.kill('brain');
    live(game, 2);
    return beast;
  }
  const lies = choose(args, 'lies', POSES, 'back');
  return layDown(game, x, lies, heading, args.has('alive'));
}
