/*
 * Lets the officers finish ten kinds of attack or flight, each played twice, and prints a report
 * of every run instead of asserting an outcome. The player is kept alive and out of the way while
 * the backup deals with the suspects.
 */
import { test } from 'vitest';
import { openGame } from '../../main/scene';

const { game, play, until, lookAt, screen } = await openGame('?test=scenes&npc=0&map=traffic');
const { TrafficStop } = await import('./stop');
const { scenario: stop } = game;
if (!(stop instanceof TrafficStop)) throw new Error('No car is stopped on this map.');
const { player } = game;
test.each(['window ask', 'paxwin ask', 'idgun card', 'handover handover', 'exit check', 'carcover check', 'flank check', 'ambush check', 'run ask', 'run check'])('%s is ended by officers', (what) => {
  for (let k = 0; k < 2; k++) {
    play(`stop ${what}; wait 0.2; key KeyF`);
    until(() => stop.stage === 'fight' || stop.stage === 'chase', 20);
    // Set again on every turn below, so that hits between two looks can't end the run.
    stop.hp = 1e6;
    player.vehicle && play('key KeyF; wait 1; key KeyF');
    game.placePlayer({ x: -5.5, y: 0, z: -16 }, 0);
    stop.target.active = true;
    const log: string[] = [];
    // At most 45 turns of 2 s, so 90 s a run; every fourth turn logs where everybody is.
    for (let i = 0; i < 45 && !stop.ended; i++) {
      play('wait 2');
      stop.hp = 1e6;
      if (i % 4 === 0) log.push(`${2 * i} ${stop.stage} ${stop.backupState} ${stop.people.map((h) => `${h.state}${h.ride ? ' in' : ''} ${h.wpn?.kind ?? '-'}${h.wpn?.dropped ? '!' : ''} ${h.cuffed ? 'C' : ''}(${h.pelvis.x.toFixed(0)},${h.pelvis.z.toFixed(0)})`).join(' | ')} || ${stop.cops.map((c) => `${c.state} ${c.cop?.task}(${c.pelvis.x.toFixed(0)},${c.pelvis.z.toFixed(0)})`).join(' ')}`);
    }
    // The full log is printed unless the scene was secured.
    console.log(what, stop.ended, stop.ui.paper?.title, stop.timeStr(), stop.ui.paper?.lines.slice(2).join(' / '), stop.ended && stop.ui.paper?.title === 'Scene secured' ? '' : log.join('\n'));
  }
}, 200000);
