/*
 * Plays scripted traffic stops in one simulated game and checks how attacks, flights, needless
 * force by the player and passing street traffic turn out. Each test opens with a `stop` command
 * naming an event and mostly a stage, then moves or aims the player, steps simulated time with
 * `play` and `until`, and reads the stop's fields, the sounds heard or the text on screen. The
 * game, player and stop are shared by the whole suite, so that opening command is what sets up the
 * next scene. Outcomes that depend on chance or timing are retried in loops with a fixed limit.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import type { Human } from '../../body/human/human';
import { openGame } from '../../main/scene';

const { game, play, until, heard, screen, lookAt } = await openGame('?test=scenes&npc=0&map=traffic');
/**
 * These modules are loaded with a dynamic import because static imports are evaluated before any
 * statement here, and so before openGame has run. The type import of Human is erased and loads
 * nothing.
 */
const { displace } = await import('../../body/creature/carried');
const { headOf } = await import('../../body/creature/points');
const { B } = await import('../../body/skeleton/bones');
const { infect } = await import('../../body/zombie/infection');
const { roleOf } = await import('./occupant');
const { restrain } = await import('../../police/restrain');
const { TrafficStop } = await import('./stop');
const { StreetLife } = await import('./street-life');
const { scenario: stop } = game;
// Besides stopping early on a wrong map, this narrows the type of stop for the statements and
// arrow functions below.
if (!(stop instanceof TrafficStop)) throw new Error('No car is stopped on this map.');
const { player } = game;
const { winPos } = stop;

const title = () => stop.ui.paper?.title;
/**
 * His place in the car's own coordinates. The pelvis is cloned first because applyMatrix4 changes
 * the vector it is called on, which would move the body itself.
 */
const inCar = (h: Human) => h.pelvis.clone().applyMatrix4(stop.car.inv);
/**
 * Distance over the ground; the height is left out, so a fallen body is as near as a standing one.
 */
const away = ({ pelvis }: Human) => Math.hypot(pelvis.x - player.position.x, pelvis.z - player.position.z);

/** Beside somebody, with the eyes on him. */
function standBy(h: Human, dx: number, dz = 0): void {
  const { x, z } = h.pelvis;
  game.placePlayer({ x: x + dx, y: 0, z: z + dz }, 0);
  player.syncCamera(0);
  watch(h);
}
function watch(h: Human): void {
  const { x, y, z } = h.pelvis;
  lookAt(x, y, z);
}
/** With F, whatever it takes. */
function arrest(h: Human): void {
  // At most 40 tries of about half a second each. He may move between them, so the player steps
  // beside him again once the gap exceeds 1.3, and looks at him anew before each F.
  for (let i = 0; i < 40 && !h.cuffed; i++) {
    if (away(h) > 1.3) standBy(h, 0.9);
    watch(h);
    play('wait 0.1; key KeyF; wait 0.4');
  }
  expect(h.cuffed).toBe(true);
}

// ---- attacks

test.each([
  { event: 'window', stage: 'ask' },
  { event: 'idgun', stage: 'card' },
  { event: 'handover', stage: 'handover' },
  { event: 'paxwin', stage: 'ask' },
])('$event: shots from the seat hit the player and nobody in the car, and then he gets out', (at) => {
  play(`stop ${at.event} ${at.stage}; wait 0.2; key KeyF; wait 0.1`);
  player.placeAt({ x: winPos.x + 0.9, y: 0, z: winPos.z - (at.event === 'paxwin' ? 0 : 0.5) }); // the driver is between
  const { attacker: h, people } = stop;
  // The stage and the seat are checked right after the first hit, so this shows that he fired
  // while still sitting in the car.
  expect(until(() => stop.hits > 0, 8)).toBe(true);
  if (!h?.wpn?.mesh) throw new Error('He has no gun.');
  expect([stop.stage, h.ride?.car]).toEqual(['fight', stop.car]);
  // The barrel points along the gun's local -z. A dot product of two unit vectors above 0.8 means
  // that it is less than about 37 degrees off the line to the player's eyes.
  const barrel = new Vector3(0, 0, -1).applyQuaternion(h.wpn.mesh.quaternion);
  expect(barrel.dot(player.eyePos.clone().sub(h.wpn.mesh.position).normalize())).toBeGreaterThan(0.8);
  expect(until(() => !h.ride)).toBe(true);
  for (const o of people) expect(o.wounds).toHaveLength(0);
  // Remembered so that the next wait needs a new hit and isn't met by those fired from the seat.
  const { hits } = stop;
  standBy(h, 0.6);
  expect(until(() => stop.hits > hits)).toBe(true); // chest to chest
});

test.each([
  { event: 'exit', there: (h: Human) => h.ride !== null },
  { event: 'flank', there: (h: Human) => h.pelvis.x < -10.5 && away(h) < 7 },
  { event: 'ambush', there: (h: Human) => away(h) < 5.5 },
])('$event: during the check he comes with empty hands, and draws where he wants to be', (trick) => {
  play(`stop ${trick.event} check`);
  const { attacker: h } = stop;
  if (!h) throw new Error('There is nobody.');
  // Looks every 0.1 s, for at most 20 s of the stop's time, so a gun shown before the fight begins
  // fails the test. wpn may be undefined as well as null, hence the `??`.
  while (stop.stage !== 'fight' && game.simTime - stop.t0 < 20) {
    expect(h.wpn ?? null).toBeNull();
    play('wait 0.1');
  }
  // Judged straight after the stage has changed, before he can walk on: this is the place where he
  // chose to draw.
  expect(trick.there(h)).toBe(true);
  // A miss is enough, since the sound of the shot counts as well as a hit.
  expect(until(() => heard.has('gunshot') || stop.hits > 0, 12)).toBe(true);
});

test('when one attacks, his accomplice joins in', () => {
  play('stop flank check'); // with a passenger
  stop.setEvent('exit', 1);
  // Equal lengths mean that everybody from the car has turned hostile, not just the one whom the
  // event names.
  expect(until(() => stop.hostiles.length === stop.people.length, 12)).toBe(true);
});

test('from behind his car a gunman fires at the player, who calls for help, and two officers come', () => {
  play('stop carcover check; wait 3');
  game.playerHit = null; // until all is over
  const [h] = stop.people;
  // In the car's coordinates its end lies at half its length, so a greater z puts him behind it.
  expect(until(() => inCar(h).z > stop.car.spec.len / 2, 8)).toBe(true);
  game.placePlayer({ x: -5, y: 0, z: -22 }, 0);
  expect(until(() => heard.has('gunshot'))).toBe(true);
  expect(until(() => heard.has('panic'), 6)).toBe(true);
  expect(until(() => stop.backupState === 'enroute', 6)).toBe(true);
  expect(heard).toContain('siren');
  expect(stop.backup.pos.z).toBeLessThan(-60); // in the fog
  // The spy still calls the real method and merely records the arguments. The third one tells
  // whether the siren is to sound.
  const siren = vi.spyOn(game.audio, 'siren');
  // KeyP toggles the pause: the first press halts the world, and the second, below, lets it run
  // again.
  play('key KeyP; wait 0.7'); // while the world stands it is silent
  expect(siren.mock.lastCall?.[2]).toBe(false);
  play('key KeyP; wait 0.7');
  expect(siren.mock.lastCall?.[2]).toBe(true);
  expect(until(() => stop.backupState === 'arrived', 8)).toBe(true);
  expect(until(() => stop.cops.every((o) => !o.ride), 4)).toBe(true);
  // They die at once here, but the stop stays open for the next 2 s and ends when each body has
  // been restrained.
  for (const o of stop.hostiles) o.phys.kill('brain');
  play('wait 2');
  expect(stop.ended).toBe(false); // the dead are restrained, too
  for (const o of stop.hostiles) restrain(o);
  expect(until(() => stop.ended, 3)).toBe(true);
  expect(title()).toBe('Scene secured');
  expect(screen()).toContain('after the attack began');
});

test('a gunman leaves his cover for a player who hides in the fog', () => {
  play('stop carcover check; wait 3');
  const [h] = stop.people;
  expect(until(() => inCar(h).z > stop.car.spec.len / 2, 8)).toBe(true);
  play('wait 1');
  // The number is copied now because pelvis moves with him. Both distances below are measured from
  // this start: first 9 towards the player, then 13 in all, so he has to keep going after the
  // player has come back into view.
  const { z } = h.pelvis;
  game.placePlayer({ x: 13, y: 0.14, z: -48 }, 0);
  expect(until(() => h.pelvis.z < z - 9, 20)).toBe(true);
  game.playerHit = null;
  game.placePlayer({ x: 5, y: 0, z: -20 }, 0); // in sight: he doesn't turn back
  expect(until(() => h.pelvis.z < z - 13, 12)).toBe(true);
});

test('backup that something stops on its way has arrived there', () => {
  play('stop none');
  // Turned by a quarter, the car stands across the way on which the backup comes.
  stop.pool[5].placeAt({ x: -6, y: 0, z: -35 }, Math.PI / 2, 0);
  // Makes the backup due now, without an attack or a call for help before it.
  stop.backupAt = game.simTime;
  expect(until(() => stop.backupState === 'arrived', 12)).toBe(true);
  // It counts as arrived although it is still far down the street.
  expect(stop.backup.pos.z).toBeLessThan(-20);
  expect(until(() => stop.cops.some((o) => !o.ride))).toBe(true);
});

test('who loses his gun in the seat gives up, gets out when told, and the scene is secure', () => {
  play('stop window ask; wait 0.2; key KeyF; wait 4.6');
  const [h, ...others] = stop.people;
  // With the others gone, whether the scene is secure depends on him alone.
  for (const o of others) game.remove(o);
  // If nothing were installed as armsKnock the call would be skipped, and the check of the dropped
  // gun would fail next.
  game.armsKnock?.(h, new Vector3(0, 0, 5));
  expect(h.wpn?.dropped).toBe(true);
  play('wait 1');
  expect(h.loco.armMode).toEqual(['surrender', 'surrender']);
  game.placePlayer({ x: winPos.x + 0.7, y: 0, z: winPos.z }, 0);
  const { x, y, z } = h.pelvis;
  lookAt(x, y + 0.6, z);
  play('wait 0.1');
  // He has given up but still sits, so the action offered is the order to get out; the arrest
  // follows once he stands outside with his hands up.
  expect(stop.arrest.actionFor(h)).toBe('order');
  stop.orderOut(h);
  expect(until(() => h.state === 'surrender')).toBe(true);
  arrest(h);
  expect(until(() => stop.ended, 3)).toBe(true);
  expect(title()).toBe('Scene secured');
});

// ---- flights

test('a runner is tackled and restrained; another gives up before a gun', () => {
  play('stop run ask; wait 0.2; key KeyF');
  expect(until(() => stop.stage === 'chase', 6)).toBe(true);
  const [h, ...others] = stop.people;
  for (const o of others) game.remove(o);
  expect(until(() => !h.ride)).toBe(true);
  play('wait 1');
  // A tackle may miss, so there are up to ten tries, each with the player put afresh in front of
  // him.
  for (let i = 0; i < 10 && h.state !== 'fallen'; i++) {
    // The sign of his speed along z picks the side: if he runs towards -z, the player lands 1.3
    // further that way and 0.3 aside.
    standBy(h, 0.3, 1.3 * Math.sign(h.loco.vel.z)); // in his way
    play('wait 0.05; key KeyF; wait 0.1');
  }
  expect(h.state).toBe('fallen');
  arrest(h);
  play('wait 0.1');
  expect(title()).toBe('Suspect in custody');

  play('stop run check; tool pistol');
  expect(until(() => stop.runners.some((o) => !o.ride), 8)).toBe(true);
  const [second] = stop.runners;
  roleOf(second).runGive = 1;
  play('wait 1; aim');
  // Aims anew every 0.1 s because he keeps running, but moves the player just at turns 0, 10, 20
  // and 30, to 8 ahead of him, so that the gun can stay on him in between.
  for (let i = 0; i < 40 && second.state !== 'surrender'; i++) {
    if (i % 10 === 0) standBy(second, 0.3, 8 * Math.sign(second.loco.vel.z));
    watch(second);
    play('wait 0.1');
  }
  expect(second.state).toBe('surrender');
});

test('a runner whose door something blocks gives up in his seat, and gets out later when told', () => {
  play('stop run check; wait 0.2');
  // The last car of the pool serves as the obstacle beside the stopped car.
  const [other] = stop.pool.slice(-1);
  other.placeAt({ x: stop.car.pos.x + 1.95, y: 0, z: 0.5 }, 0, 0);
  expect(until(() => stop.stage === 'chase', 8)).toBe(true);
  play('wait 4.5');
  const [h] = stop.runners;
  // He is still in his seat and his hands are up: giving up didn't need the door.
  expect([!!h.ride, h.loco.armMode[0]]).toEqual([true, 'surrender']);
  expect(screen()).toContain('SUSPECT GAVE UP');
  expect(stop.arrest.actionFor(h)).toBe('order');
  // The obstacle has to go before the order, or he could not open his door.
  other.placeAt({ x: 5, y: 0, z: 0 }, 0, 0);
  stop.orderOut(h);
  expect(until(() => h.state === 'surrender')).toBe(true);
});

test('a driver who speeds off is gone in 4 to 6 s; one who is shot rolls to a stop, to be secured', () => {
  // Starts a fresh stop and returns the simulated time at which the flight began.
  const leaves = () => {
    play('stop drive check');
    expect(until(() => stop.stage === 'flee', 8)).toBe(true);
    return game.simTime;
  };
  let began = 0;
  // A flight may end in a crash instead of an escape. That costs one of four tries, which is why
  // the result of `until` is ignored; if no try succeeds, the title below is wrong and the test
  // fails.
  for (let i = 0; i < 4 && !stop.ended; i++) {
    began = leaves();
    until(() => stop.stage !== 'flee' || stop.ended, 10); // some crash
  }
  expect(title()).toBe('Suspect fled');
  expect(game.simTime - began).toBeGreaterThan(4);
  expect(game.simTime - began).toBeLessThan(6.5);

  leaves();
  play('wait 1.5');
  const [h] = stop.people;
  h.phys.kill('brain');
  expect(until(() => stop.stage === 'fight', 6)).toBe(true);
  // He alone is listed as hostile, and panicAt still holds -1: a shot driver's car rolling to a
  // stop sets off no call for help.
  expect([stop.hostiles, stop.panicAt]).toEqual([[h], -1]);
  expect(Math.abs(stop.car.speed)).toBeLessThan(0.5);
});

// ---- the player's own doing

test('a shot into the air: hands up for 5 s, nobody talks, and the newspaper counts it', () => {
  play('stop none ask; tool pistol; wait 1.6; key KeyF; wait 0.3');
  lookAt(winPos.x + 3, 20, winPos.z);
  play('wait 0.1; click; wait 0.5');
  const [h] = stop.people;
  const arms = () => h.loco.armMode[0];
  expect([stop.discharges, stop.stage, arms()]).toEqual([1, 'talk', 'surrender']);
  // The second shot starts the 5 s again. At the check 6.5 s have passed since the first shot but
  // 3 s since the second, so the hands are still up; 2.5 s later it is 5.5 s, and they are down.
  play('wait 3; click; wait 3');
  expect([stop.discharges, stop.stage, arms()]).toEqual([2, 'talk', 'surrender']);
  play('wait 2.5');
  expect(arms()).not.toBe('surrender');
  expect(until(() => stop.stage === 'card')).toBe(true);
  // Ended by hand, so that the newspaper appears without playing the rest of the stop.
  stop.end(true, 'Stop complete', stop.statLines());
  expect(screen()).toContain('Fired 2 time(s) without cause');
});

test('what goes off near the car counts like a shot, but a tank that bursts after it does not count again', () => {
  play('stop none ask; wait 1.6');
  const [h] = stop.people;
  const parked = stop.pool.find((car) => car !== stop.car && car.kind === 'sedan')!;
  // Near the coming blast, so that its tank could plausibly burst as a result of it.
  parked.placeAt({ x: winPos.x + 9, y: 0, z: 4 }, 0, 0);
  game.playerHit = null;
  const afraid = () => h.loco.armMode[0] === 'surrender';
  game.explode(new Vector3(winPos.x + 9, 0.1, 0));
  play('wait 0.3');
  expect([stop.discharges, afraid()]).toEqual([1, true]);
  play('wait 6');
  expect(afraid()).toBe(false);
  // Heat above boomAt makes the tank burst in the next moments. The driver is frightened again,
  // yet discharges stays at 1.
  parked.fuel!.heat = parked.fuel!.boomAt + 1;
  play('wait 0.3');
  expect([stop.discharges, stop.stage, afraid()]).toEqual([1, 'ask', true]);
  stop.end(true, 'Stop complete', stop.statLines());
  expect(screen()).toContain('Fired 1 time(s) without cause');
});

test('who is struck with a bat does not cry that he was shot', () => {
  play('stop none ask; tool bat; wait 1.6');
  const [h] = stop.people;
  // Measured once, before the blows. The player is then lined up with it along z.
  const head = headOf(h, new Vector3());
  game.placePlayer({ x: winPos.x + 0.25, y: 0, z: head.z }, 0);
  // Swings until a blow has changed the stage, at most ten times.
  for (let i = 0; i < 10 && stop.stage === 'ask'; i++) {
    lookAt(head.x, head.y - 0.1, head.z);
    play('wait 0.1; click; wait 0.5');
  }
  expect(screen()).toContain("I'm bleeding");
  play('wait 2.5');
  expect(screen()).toContain('someone hurt');
});

test.each([
  { event: 'none', bone: B.UPARM1_L, ends: 'Unjustified use of force' },
  { event: 'none', stage: 'leave', bone: B.UPARM1_L, ends: 'Unjustified use of force' },
  { event: 'none', bone: B.HEAD, ends: 'An unarmed person died' },
  { event: 'run', bone: B.HEAD, ends: 'An unarmed person died' }, // nobody is left who could
])('$event: a shot at somebody who did nothing ends in "$ends"', ({ event, stage = 'ask', bone, ends }) => {
  play(`stop ${event} ${stage}`);
  const [h, ...others] = stop.people;
  // Nobody else is left whose acts could change how the stop ends.
  for (const o of others) game.remove(o);
  // Blows in the first 1.5 s of a stop are not heeded, while people settle in their seats, so the
  // shot has to come later.
  play('wait 2');
  game.debugShootBone(h, bone);
  play('wait 0.3');
  expect([stop.stage, stop.victims, [...stop.firedOn]]).toEqual(['incident', [h], [h]]);
  expect(screen()).toContain('You used force on someone');
  // Someone who is only wounded is restrained first; a dead one needs nothing before the stop
  // ends.
  if (h.alive) restrain(h);
  expect(until(() => stop.ended, 4)).toBe(true);
  expect(title()).toBe(ends);
});

test('who drives off leaves the scene; a fight ends without those whom a menu removes or a blast throws over the houses', () => {
  play('stop run; wait 0.2');
  // With the player still at the wheel, the police car is put more than 30 m from where it
  // belongs, which counts as leaving.
  stop.police.placeAt({ x: -5, y: 0, z: 25 }, 0, 0);
  play('wait 0.1');
  expect(title()).toBe('You left the scene');
  expect(screen()).not.toContain('Witnesses say'); // of what never happened
  play('stop exit check');
  expect(until(() => stop.stage === 'fight', 8)).toBe(true);
  const [thrown] = stop.hostiles;
  expect(until(() => !thrown.ride)).toBe(true);
  for (const h of stop.people) if (h !== thrown) game.remove(h);
  thrown.phys.kill('brain');
  // He is dead but never restrained. Out here he no longer holds up the end of the fight.
  displace(thrown, new Vector3(-30, 0, 0));
  expect(until(() => stop.ended, 3)).toBe(true);
  expect(title()).toBe('Scene secured');
});

test.each<{ driver: string; happens(h: Human): void; ends: string }>([
  { driver: 'whose heart stops', happens: (h) => h.phys.kill('arrest'), ends: 'An unarmed person died' },
  {
    driver: 'beside whom a grenade goes off',
    happens: ({ pelvis: { x, z } }) => game.explode(new Vector3(x + 1.3, 0.1, z)),
    ends: 'Unjustified use of force',
  },
  { driver: 'who is pulled out', happens: (h) => stop.car.forceOut(h, null), ends: 'Stop broken off' },
  { driver: 'who turns', happens: (h) => infect(h, true), ends: 'Scene secured' },
  {
    driver: 'whom a menu removes',
    happens(h) {
      game.remove(h);
      play('wait 0.1');
      expect(screen()).toContain('Drive off');
      // With the driver gone the stage is 'alone', and there driving off breaks the stop off
      // instead of counting as leaving the scene.
      game.enterCar(stop.police);
      stop.police.placeAt({ x: -5, y: 0, z: 25 }, 0, 0);
    },
    ends: 'Stop broken off',
  },
])('a driver $driver: the stop ends in "$ends"', (lost) => {
  play('stop none ask; wait 0.2');
  const [h, ...others] = stop.people;
  for (const o of others) game.remove(o);
  game.playerHit = null;
  // Together with the first 0.2 s this passes the 1.5 s in which hits are not heeded.
  play('wait 1.5');
  lost.happens(h);
  expect(until(() => stop.ended, 50)).toBe(true);
  // An empty firedOn shows that none of these losses is blamed on a shot by the player, not even
  // the blast.
  expect([title(), stop.firedOn.size]).toEqual([lost.ends, 0]);
});

test('a driver at whom the player aims raises his hands', () => {
  play('stop none ask; tool pistol; wait 1; aim; wait 0.2');
  const [h] = stop.people;
  watch(h);
  // Hands go up once the aim has rested on somebody for more than 0.5 s.
  play('wait 1');
  expect(h.loco.armMode).toEqual(['surrender', 'surrender']);
});

// ---- the street

function street(): InstanceType<typeof StreetLife> {
  // The check above doesn't narrow stop inside a function declaration, which is hoisted, so it is
  // repeated here together with that of the street.
  if (!(stop instanceof TrafficStop && stop.life instanceof StreetLife)) throw new Error('Nobody passes by.');
  return stop.life;
}

test('a car stops before the player and sounds its horn; a driver who turns gets out', () => {
  play('stop none ask');
  const { cars } = street();
  // Asked anew each time, as cars come into view and vanish.
  const onWay = () => cars.find(({ car }) => car.group.visible)?.car;
  expect(until(() => onWay() !== undefined, 15)).toBe(true);
  const car = onWay();
  if (!car) return;
  game.placePlayer({ x: car.pos.x, y: 0, z: 0 }, 0);
  // Forgets earlier sounds, so that the horn must be one for this player.
  heard.clear();
  expect(until(() => heard.has('carHorn'), 12)).toBe(true);
  play('wait 2');
  // The player stands at z = 0, so this is the gap to the car's front. A car 5 long that halts
  // with its centre at 5 leaves 2.5, within the limits below.
  const room = Math.abs(car.pos.z) - car.spec.len / 2;
  expect(car.speed).toBeCloseTo(0, 1);
  expect(room).toBeGreaterThan(2);
  expect(room).toBeLessThan(3);
  const [{ c: driver }] = car.riders;
  infect(driver, true);
  game.placePlayer({ x: 12, y: 0, z: 0 }, 0); // the way is free again
  expect(until(() => !driver.ride, 10)).toBe(true);
  // Once out, he is one of the game's creatures.
  expect(game.creatures).toContain(driver);
});

test('after a shot people run into the fog, and nobody else comes; who is hit counts', () => {
  play('stop none ask; tool pistol; wait 1');
  const { people } = street();
  // A copy of who is here now, against which anybody who turns up later would show.
  const before = people.list.map(({ h }) => h);
  expect(before.length).toBeGreaterThan(0);
  game.debugShootBone(before[0], B.SHIN1_L);
  // Begins the incident by hand with the driver, and with false for the player's part in it, so
  // the passer-by must get into firedOn by his own wound.
  stop._incident(stop.people[0], false);
  play('wait 0.5');
  expect([...stop.firedOn]).toContain(before[0]);
  const others = before.slice(1);
  expect(others.every(({ state }) => state === 'flee')).toBe(true);
  expect(until(() => !others.some((h) => game.creatures.includes(h)), 20)).toBe(true);
  // Whoever is still listed was there before the shot: nobody has been added.
  expect(people.list.every(({ h }) => before.includes(h))).toBe(true);
});
