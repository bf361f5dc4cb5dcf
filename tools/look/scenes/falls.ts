// falls.ts: forty people side by side who all die or trip at once, so that rare ways to fall are seen too.
// --arg of=heart|brain|burns|trip  --arg doing=stand|walk|run  --arg row=0..3: only these ten, from near

import type { Human } from '../../../game/src/body/human/human';
import { addPerson, play, testHub } from '../../../game/src/body/human/test-hub';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const ROW = 10;
const APART = 2.2; // m
const DIE_AT = 1; // s

const CAUSES: Record<string, (h: Human) => void> = {
  heart: (h) => h.phys.kill('debug'),
  brain(h) {
    h.phys.brainHit = true;
    h.phys.kill('brainstem');
  },
  trip: (h) => h.setState('fallen'),
  burns(h) {
    h.phys.kill('burns');
    h.marks.heat.fill(0.9);
  },
};

const SPEEDS: Record<string, number> = { stand: 0, walk: 1.35, run: 3.5 }; // m/s

export const show: Show = ({ scene, camera, args }) => {
  const die = choose(args, 'of', CAUSES, 'heart');
  const speed = choose(args, 'doing', SPEEDS, 'stand');
  const game = testHub();
  showWorld(scene, game.world);
  const people = Array.from({ length: 4 * ROW }, (_, n) => {
    const at = { x: (n % ROW) * APART, z: -Math.floor(n / ROW) * APART, heading: 0.7 * n };
    return addPerson(game, at, (h) => {
      h.want.set(speed * Math.sin(at.heading), 0, speed * Math.cos(at.heading));
    });
  });
  const middle = ((ROW - 1) * APART) / 2;
  const row = args.get('row');
  if (row === undefined) camera.position.set(middle, 13, 9);
  else camera.position.set(middle, 5, 8 - Number(row) * APART);
  camera.lookAt(middle, 0, row === undefined ? -3 : -Number(row) * APART);
  game.world.followShadow(camera.position);
  let dead = false;
  return {
    step(dt) {
      play(game, dt);
      if (dead || people[0].time < DIE_AT) return;
      dead = true;
      people.forEach(die);
    },
    caption: () => `${people.filter(({ rag }) => rag.sleeping).length} at rest`,
  };
};
