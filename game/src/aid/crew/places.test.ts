// At the harbour: where crews get to their patient, and where they say that they can't.

import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { Human } from '../../body/human/human';
import { openGame } from '../../main/scene';

/**
 * One game serves all the tests here, so creatures and teams live in shared state.
 */
const { game, play, until, screen } = await openGame('?test=scenes&npc=0&map=dock');
const { isPerson } = await import('../../body/human/person');
const { startTeam } = await import('./team');
const { firstAid } = game;

const person = (): Human => game.creatures.filter(isPerson)[0];

/** Until the crew leaves. Returns what became of both sides. */
function call(h: Human): { wet: boolean; treated: boolean; said: boolean } {
  startTeam(firstAid, h);
  // Takes the first team in the list, so none from an earlier call may still stand before it.
  const [team] = firstAid.teams;
  let wet = false;
  until(() => {
    // Latches: a single wet moment on the way counts, even if the medic is dry again later.
    wet ||= team.medics.some((medic) => medic.h.inWater);
    return !firstAid.teams.includes(team) || team.phase === 'leave';
  }, 90);
  const said = screen().includes("Can't reach the patient");
  play('wait 6'); // and on their way off
  wet ||= team.medics.some((medic) => medic.h.inWater);
  // The same bound under which stabilise counts bleeding as steady.
  return { wet, treated: h.phys.bleedRate < 0.25, said };
}

test('a crew on the pier says that it cannot reach who swims beside it, and stays dry', () => {
  play('slow 2; player 38,17; swimmer 38,12.5; wait 0.5');
  const h = person();
  // Without a wound the rate could be under the bound with no help at all, and `treated` would
  // prove nothing.
  h.phys.addBleed('organ', 'a.liver', 1.6, true, null, 0.6);
  h.brain.skill = 0; // climbs up nowhere
  expect(call(h)).toEqual({ wet: false, treated: false, said: true });
});

test('who is shot on the pier crawls to its edge, not over it, and is treated there', () => {
  play('slow 2; player 40,15,0; person 40,18.5; wait 0.3; shoot thigh; wait 6');
  const h = person();
  // Checked before the crew comes, since drawInland would pull the body from the edge and hide a
  // crawl too far.
  expect(h.loco.root.z).toBeLessThan(20);
  expect(call(h)).toEqual({ wet: false, treated: true, said: false });
});

test('beside another car a casualty comes out on the other side, and is treated', () => {
  play('slow 2; player -6,-30,0; car sedan -6,-20,0; car ev -2.9,-20,0; person -12,-20; board 0; wait 0.3');
  const h = person();
  h.phys.addBleed('organ', 'a.liver', 1.6, true, null, 0.6);
  expect(call(h)).toEqual({ wet: false, treated: true, said: false });
  // The other car stands on the +x side, at -2.9. Within 1.5 of x = -8.5 means -10 to -7, which is
  // wholly on the far side of the sedan's centre at -6.
  expect(h.pelvis.distanceTo(new Vector3(-8.5, 0, -20))).toBeLessThan(1.5);
});
