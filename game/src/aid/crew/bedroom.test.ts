// In a small room full of furniture: a crew gets to whoever lies there, both find room, and they leave by the door.

import { expect, test } from 'vitest';
import type { Human } from '../../body/human/human';
import { openGame } from '../../main/scene';

const scene = await openGame('?test=scenes&npc=0&map=bedroom');
const { game, play } = scene;
const { isPerson } = await import('../../body/human/person');
const { P } = await import('../../body/skeleton/particles');
const { visit } = await import('./trial');

/** Falls forwards. */
function falls(x: number, z: number, facing: 0 | 180): Human {
  play(`person ${x},${z},${facing}; wait 0.3`);
  const [h] = game.creatures.filter(isPerson);
  h.rag.impulse(P.CHEST, 0, 0, facing === 0 ? 60 : -60, 1 / 120);
  return h;
}

/** On the bed's edge, at its foot, or at the desk. */
function sits(n: 0 | 1 | 2): Human {
  const seat = game.world.seats[n];
  const h = game.spawn(seat.x, seat.z, Math.atan2(seat.fx, seat.fz));
  h.sitAt(seat);
  return h;
}

test.each([
  { where: 'on the rug, the head to the window', dead: false, put: () => falls(0.6, -1, 0) },
  { where: 'on the rug, the feet to the window', dead: false, put: () => falls(0.6, -0.6, 180) },
  { where: 'across the bed', dead: false, put: () => sits(0) },
  { where: 'before the desk', dead: false, put: () => sits(2) },
  { where: 'between bed and wall', dead: true, put: () => falls(-2.3, 1.2, 0) },
])('who lies $where (dead: $dead)', ({ dead, put }) => {
  play('player 0.6,-4.2,0');
  const h = put();
  if (dead) h.phys.kill('brain');
  else h.phys.addBleed('organ', 'a.liver', 1.6, true, null, 0.6);
  h.setState('fallen');
  h.getupWait = 99;
  play('wait 3');
  expect(visit(scene, h)).toEqual({ end: dead ? 'carried off' : 'treated', crowded: false, left: true });
});
