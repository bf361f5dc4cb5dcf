import { expect, test } from 'vitest';
import { openGame } from '../../main/scene';

const { game, play, until, heard, screen, lookAt } = await openGame('?test=scenes&npc=0&map=traffic');
const { TrafficStop } = await import('./stop');
const { scenario: stop } = game;
if (!(stop instanceof TrafficStop)) throw new Error('No car is stopped on this map.');

const line = () => screen().replace(/\s+/g, ' ').match(/(OFFICER|FOOT|FLEEING|USE OF|SUSPECT|TRAFFIC STOP|DONE).{0,60}/)?.[0];
const people = () => stop.people.map((h) => `${h.state} ${h.wpn?.kind ?? '-'}${h.wpn?.dropped ? ' dropped' : ''} (${h.loco.root.x.toFixed(1)},${h.loco.root.z.toFixed(1)}) ${h.ride ? 'in' : 'out'}`).join(' | ');

test.each([
  ['window', 'ask'], ['paxwin', 'ask'], ['idgun', 'card'], ['handover', 'handover'],
  ['exit', 'check'], ['carcover', 'check'], ['flank', 'check'], ['ambush', 'check'],
])('%s %s', (event, stage) => {
  play(`stop ${event} ${stage}; wait 0.2`);
  if (stage === 'ask' || stage === 'handover') play('key KeyF');
  const log: string[] = [];
  for (let i = 0; i < 20 && !stop.ended; i++) {
    play('wait 1');
    log.push(`${i + 1} ${stop.stage} hp ${stop.hp.toFixed(0)} hits ${stop.hits} prog ${stop.prog.toFixed(2)} | ${people()} | shots ${heard.has('gunshot')} cops ${stop.cops.map((c) => c.state + ' ' + c.cop?.task)} ${stop.backupState}`);
  }
  console.log(event, stage, stop.event, game.player.position, '\n' + log.join('\n'), '\n', line());
});
