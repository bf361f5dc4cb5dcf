/*
 * Prints how a concussed passenger hangs at a broken window, and checks nothing. The head is
 * pulled to the window, the glass is breached, then the pull ends and the body is left to itself
 * for 3 s, with a line of positions after each step.
 */
import { test } from 'vitest';
import { openGame } from '../main/scene';
const { game, play } = await openGame('?test=scenes&npc=0&map=airbus');
const say = (...w: unknown[]) => process.stdout.write(w.join(' ') + '\n');

test('head at window', () => {
  game.resetScene();
  const a = game.plane!;
  say([...new Set(a.maskList.map((m) => `${m.anchor.z.toFixed(2)} ${m.anchor.y.toFixed(2)}`))].join(' | '));
  const w = a.windows.find((o) => o.side === -1 && Math.abs(o.cu - 2.75) < 0.4)!;
  const seat = a.seats.find((s) => s.side < 0 && s.col === 2 && Math.abs(s.x - 2.75) < 0.01)!;
  play('player 5,0');
  const h = game.spawn(seat.x, seat.z, Math.PI / 2);
  h.sitAt(seat, Infinity);
  play('wait 0.2');
  h.phys.concuss = 1;
  const tell = () => { const p = (i: number) => [...h.rag.x.slice(3 * i, 3 * i + 3)].map((v) => v.toFixed(2)).join();
    // Counts particles more than 1.98 m off the middle, on either side.
    let out = 0; for (let i = 0; i < h.def.NP; i++) if (Math.abs(h.rag.x[3*i+2]) > 1.98) out++;
    say('head', p(h.def.HEAD), 'chest', p(h.def.CHEST), 'root', p(h.def.ROOT), 'hands', p(h.def.HANDS[0][1]), p(h.def.HANDS[1][1]), 'out', out, h.state); };
  // Pulls only as far as the intact glass until there is a hole, then beyond it.
  game.onSubstep = () => h.rag.setGrab(h.def.HEAD, w.cu, w.cy, a.cab.holes.length ? -2.1 : -1.72);
  for (let i = 0; i < 5; i++) { play('wait 0.2'); tell(); }
  a._breach(w, 0.08); play('wait 0.4'); tell();
  play('wait 0.1'); tell();
  game.onSubstep = null; h.rag.grabI = -1;
  for (let i = 0; i < 30; i++) { play('wait 0.1'); tell(); }
  say(a.cab.holes[0].p.toArray(), w.cu, w.cy);
});
