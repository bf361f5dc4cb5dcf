// flies.ts: a corpse with twelve wounds, and who finds it. Best at 10, 30 and 70 s.
// --arg from=standing|chest|face  --arg come=S  after S seconds somebody walks up to it and stays for a moment

import { Vector3 } from 'three';
import { traceShot } from '../../../game/src/body/health/ballistics';
import type { Human } from '../../../game/src/body/human/human';
import { addMind, live, mindHub, standPlayer } from '../../../game/src/body/mind/trial';
import type { Particle } from '../../../game/src/body/shape/body-def';
import { P } from '../../../game/src/body/skeleton/particles';
import { S } from '../../../game/src/core/settings';
import { Flies } from '../../../game/src/fx/flies/flies';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const WOUNDS = 12;
const LIES = 1.5; // s until it has come to rest
const STAYS = 0.5; // s
const DOWN = new Vector3(0, -1, 0);

/** What the camera looks at, and from how far. */
const VIEWS: Record<string, { at: Particle; away: number }> = {
  standing: { at: P.PELVIS, away: 2.4 },
  chest: { at: P.CHEST, away: 0.6 },
  face: { at: P.HEAD, away: 0.35 },
};

export const show: Show = ({ scene, camera, args }) => {
  const view = choose(args, 'from', VIEWS, 'standing');
  // Without the argument nobody comes: no time is later than infinity, so near stays false.
  const come = Number(args.get('come') ?? Number.POSITIVE_INFINITY);
  S.fx.fliesDelay = 2;
  const game = mindHub([]);
  standPlayer(game, 0, 8, { x: 0, z: 0 });
  const flies = new Flies(game);
  showWorld(scene, game.world);
  const { h } = addMind(game);
  h.phys.kill('debug');
  h.setState('dead');
  const eye = new Vector3();
  // Serves twice: the loop below runs it to let the body settle, and the stage then calls it for
  // each frame.
  const step = (dt: number) => {
    live(game, dt);
    const near = game.simTime > come && game.simTime < come + STAYS;
    eye.fromArray(h.rag.x, 3 * h.def.CHEST);
    // The flies get an eye of their own, apart from the camera, which may be 0.35 m from the face.
    // It hangs 5 m above the chest, and comes down to 0.9 m during the visit.
    eye.y += near ? 0.9 : 5;
    flies.update(dt, game.creatures, eye);
    const at = new Vector3().fromArray(h.rag.x, 3 * view.at);
    // The direction stays the same for all views; only its length changes. For the face the camera
    // is about 0.18 m aside on x and z, and 0.25 m up.
    camera.position.copy(at).add(new Vector3(0.5, 0.7, 0.5).setLength(view.away));
    camera.lookAt(at);
    game.world.followShadow(at);
  };
  // The body must lie still before the shots, because they are aimed at where its particles are
  // now. In the other order the wounds would be made while it still falls.
  for (let t = 0; t < LIES; t += 1 / 60) step(1 / 60);
  for (let i = 0; i < WOUNDS; i++) shootFromAbove(h, i);
  return {
    step,
    caption() {
      const all = flies.swarms.flatMap((swarm) => swarm.flies);
      return `${all.length} flies, ${all.filter(({ mode }) => mode === 'land').length} on the skin`;
    },
  };
};

/**
 * Even numbers aim at the pelvis and odd ones at the chest, so twelve shots make six each. They
 * start 1 m above, on a circle of 6 cm with one radian between numbers, so that no two strike the
 * same spot: shot 0 is 0.06 m along x.
 */
function shootFromAbove(h: Human, i: number): void {
  const o = new Vector3().fromArray(h.rag.x, 3 * (i % 2 ? P.CHEST : P.PELVIS));
  o.add(new Vector3(0.06 * Math.cos(i), 1, 0.06 * Math.sin(i)));
  const res = traceShot(h, o.x, o.y, o.z, DOWN.x, DOWN.y, DOWN.z, 2, 4);
  // A shot that misses the body leaves no wound, so there can be fewer than asked for.
  if (res) h.applyShot(res, o, DOWN, 300);
}
