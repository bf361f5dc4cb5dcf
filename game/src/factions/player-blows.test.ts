/*
 * Sets one committed attacker on a player and collects every hit that the game reports. The first
 * test covers fists, bat, knife and gun against a standing player, and checks the kind of hit; the
 * second seats the player in a car and expects the door to be opened and a stab to follow. Both go
 * through attack, which registers the target before the fighter is made.
 */
import { expect, test } from 'vitest';
import { addMind, standPlayer } from '../body/mind/trial';
import { driven, roadHub } from '../cars/trial';
import type { Game, PlayerHitEvent } from '../game';
import { PlayerTarget } from '../scenarios/player-target';
import type { ArmKind } from '../weapons/carried/record';
import { addGuns } from '../weapons/trial';
import { makeFighter } from './fighter';
import { arena, fight } from './trial';

/** What reaches a player who stands still, from somebody 3 m ahead. */
function attack(game: Game, kind: ArmKind, seconds: number): PlayerHitEvent[] {
  const target = new PlayerTarget(game);
  // The target has to be active, and known both as playerTarget and among the extra foes, before
  // the fight begins.
  target.active = true;
  game.playerTarget = target;
  game.factions.extra.push(target);
  game.factions.fighting = true;
  const events: PlayerHitEvent[] = [];
  game.playerHit = (e) => events.push(e);
  makeFighter(addMind(game, { z: 3, heading: Math.PI }).h, 'sus', kind, { committed: true });
  fight(game, seconds, () => {
    // Camera first, then target, after every step, so that the target is refreshed from the
    // player's present state.
    game.player.syncCamera(0);
    target.update();
  });
  return events;
}

test.each<[ArmKind, PlayerHitEvent['kind']]>([
  ['fists', 'blunt'],
  ['bat', 'blunt'],
  ['knife', 'stab'],
  ['glock', 'bullet'],
])('%s reach the player', (arm, kind) => {
  const game = arena();
  standPlayer(game, 0, 0, { x: 0, z: 3 });
  const events = attack(game, arm, 8);
  // A single hit isn't enough: at least two of the expected kind must arrive within 8 s.
  expect(events.filter((e) => e.kind === kind).length).toBeGreaterThan(1);
});

test('who has only a knife opens the door of a player at the wheel', () => {
  const game = addGuns(roadHub());
  const car = driven(game, 'sedan');
  const events = attack(game, 'knife', 15);
  // A car without a driver's door fails here too, as undefined isn't true.
  expect(car.driverDoor && car.doorIsOpen(car.driverDoor)).toBe(true);
  expect(events.some(({ kind }) => kind === 'stab')).toBe(true);
});
