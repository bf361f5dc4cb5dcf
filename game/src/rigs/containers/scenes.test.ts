import { expect, test } from 'vitest';
import { openGame } from '../../main/scene';

const { game, play } = await openGame('?test=scenes&npc=0&map=dock');

test('try', () => {
  const C = game.containers!;
  const last = C.list.findLast((b) => b.kind === 'c20')!;
  const deep = () => { const e=last.R.elements; return game.world.pool.water-(last.pos.y-(last.half.x*Math.abs(e[1])+last.half.y*Math.abs(e[4])+last.half.z*Math.abs(e[7])));};
  const say = (t: string) => console.log(t, last.pos.toArray().map((x) => +x.toFixed(3)).join(), last.R.elements[4].toFixed(2), last.asleep, last.vel.length().toFixed(2), C.list.filter((b) => !b.asleep).length);
  for (let k=0;k<3;k++) {
  play('container c20 20,'+(3+8*k)+',0'); if (k===2) last.quat.set(.3,.1,.4,.8).normalize();
  for (let i = 0; i < 16; i++) { play('wait 0.5'); say(`water ${last.mass.toFixed()} flood ${last.flood.toFixed(3)} deep ${deep().toFixed(2)}`); }
  }
  const T = performance.now();
  let t = 0;
  for (; t < 900 && !last.asleep; t += 1 / 120) C.step(1 / 120);
  say(`sunk after ${t.toFixed(0)} flood ${last.flood.toFixed(3)} deep ${deep().toFixed(2)} ${(performance.now() - T).toFixed(0)} ms`);
  for (const cargo of [0, 12000]) {
    const b = C._add({ kind: 'c20', x: 25, y: 0, z: -20, cargo }); C.wake(b); 
    for (t = 0; t < 900 && !b.asleep; t += 1 / 120) { C.step(1 / 120); if (Math.abs(t%60)<1/120) console.log(cargo, t.toFixed(), b.pos.y.toFixed(2), b.flood.toFixed(2), b.R.elements[4].toFixed(2)); }
    console.log(cargo, 'sunk', t.toFixed(), b.pos.y);
  }
  expect(1).toBe(1);
});
