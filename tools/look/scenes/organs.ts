// organs.ts: somebody who was shot in one organ after a second, and how it shows.
// --arg organ=stomach|liver|kidney_r|lung_l|trachea|heart or any other  --arg walk=M/S towards the eye  --arg seed=N

import { Vector3 } from 'three';
import { traceShot } from '../../../game/src/body/health/ballistics';
import type { Human } from '../../../game/src/body/human/human';
import { addPerson, play, testHub } from '../../../game/src/body/human/test-hub';
import { xformPoint } from '../../../game/src/body/skeleton/transform';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

export const show: Show = ({ scene, camera, args }) => {
  const organ = args.get('organ') ?? 'stomach';
  const speed = Number(args.get('walk') ?? 0);
  const game = testHub();
  game._id = Number(args.get('seed') ?? 3);
  showWorld(scene, game.world);

  let shot = false;
  const h = addPerson(game, {}, (person) => {
    person.want.set(0, 0, speed);
    if (shot || person.time < 1) return;
    shot = true;
    shoot(person, organ);
  });
  const follow = () => {
    const { x, z } = h.pelvis;
    camera.position.set(x - 1.6, 1.3, z + 2.2);
    camera.lookAt(x, 0.85, z);
    game.world.followShadow(camera.position);
  };
  follow();
  return {
    step(dt) {
      play(game, dt);
      follow();
    },
    caption() {
      const { bend, dysp, periPain } = h.organs;
      return `${h.state}, bent ${bend.toFixed(2)}, short of breath ${dysp.toFixed(2)}, belly ${periPain.toFixed(2)}`;
    },
  };
};

/** A pistol bullet from the front, through the middle of the organ. */
function shoot(h: Human, organ: string): void {
  const s = h.def.STRUCTS.find(({ id }) => id === organ);
  if (!s) throw new Error(`no organ "${organ}"`);
  const [x, y, z] = [0, 1, 2].map((k) => (s.la[k] + (s.lb ?? s.la)[k]) / 2);
  const at = new Float32Array(3);
  xformPoint(h.rag.frames, 16 * s.bone, x, y, z, at, 0);
  const o = new Vector3(at[0], at[1], at[2] + 5);
  const d = new Vector3(0, 0, -1);
  const res = traceShot(h, o.x, o.y, o.z, d.x, d.y, d.z, 10, 62);
  if (res) h.applyShot(res, o, d, 375);
}
