/*
 * Lets simulated time run over one or more corpses and checks how many flies come, what mode they
 * are in, what is drawn and what is heard. Each test starts with a fresh hub, one dead human and a
 * `Flies` that has not been updated yet, so its swarm is born during the first waits. `wait`
 * drives both clocks: `simTime` decides arrivals, and the frame's dt moves the flies. Bodies are
 * not simulated meanwhile, so tests stir them by writing to the ragdoll or the creature list
 * directly.
 */
import { Vector3 } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { traceSkin } from '../../body/health/ballistics';
import { newBallisticsFrame } from '../../body/health/posed-skin';
import type { Human } from '../../body/human/human';
import { addPerson, play, testHub } from '../../body/human/test-hub';
import { B } from '../../body/skeleton/bones';
import { Zombie } from '../../body/zombie/record';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { Flies } from './flies';

/**
 * More than 1.1 m from the body, so it scares nothing, and within 35 m, so the flies are still
 * stepped and drawn.
 */
const AWAY = new Vector3(0, 1.7, 6);
const WOUNDED = B.THIGH1_L;

let game: Game;
let flies: Flies;
let h: Human;

/** Somebody who has just died and lies there. */
beforeEach(() => {
  S.fx.fliesDelay = 2;
  game = testHub();
  flies = new Flies(game);
  h = addPerson(game);
  h.phys.kill('debug');
  h.setState('dead');
  play(game, 4);
});
afterEach(() => {
  // Settings are shared by all tests, so what one changes would leak into the next.
  S.fx.fliesDelay = 50;
  S.fx.flies = true;
});

/** World time passes for the flies alone; the bodies lie still. */
function wait(seconds: number, eye = AWAY, fps = 60): void {
  for (let n = Math.round(seconds * fps); n > 0; n--) {
    newBallisticsFrame();
    game.simTime += 1 / fps;
    flies.update(1 / fps, game.creatures, eye);
  }
}

const modes = () => flies.swarms.flatMap((swarm) => swarm.flies.map(({ mode }) => mode));
const landed = () => modes().filter((mode) => mode === 'land').length;

/** Where the player's eye is when they stand at the body. */
const over = (c: Human) => new Vector3().fromArray(c.rag.x, 3 * c.def.CHEST).add(new Vector3(0.5, 1.3, 0));

function wound(n: number): void {
  // A bone's frame takes 16 numbers with its origin at 12 to 14, so all these wounds lie at the
  // origin of the thigh bone.
  const [x, y, z] = h.rag.frames.subarray(16 * WOUNDED + 12);
  for (let i = 0; i < n; i++) h.addWound(WOUNDED, x, y, z, 0, 1, 0, 0, 0.004);
}

// Six flies come to any corpse, and one more for each wound up to ten: 12 wounds give 6 + 10 = 16.
test.each([
  { wounds: 0, most: 6 },
  { wounds: 12, most: 16 },
])('with $wounds wounds a corpse draws $most flies, one by one', ({ wounds, most }) => {
  wound(wounds);
  wait(1.9);
  expect(flies.total).toBe(0);
  let before = 0;
  // The sixteenth is wanted at an age of 60 s past the delay. Gaps of up to 4.5 s may put it off
  // to about 2 + 15 * 4.5 = 69.5 s, still within the 80.
  for (let t = 0; t < 80; t += 0.5) {
    wait(0.5);
    expect(flies.total - before).toBeLessThanOrEqual(1);
    before = flies.total;
  }
  expect(flies.total).toBe(most);
  expect(flies.mesh.count).toBe(most);
});

test('somebody long dead does not draw a cloud at once', () => {
  S.fx.fliesDelay = 60;
  wait(50);
  // By age the full six are wanted now, but arrivals stay 1.5 to 4.5 s apart, so 5 s bring two to
  // four.
  S.fx.fliesDelay = 2;
  wait(5);
  expect(flies.total).toBeGreaterThan(1);
  expect(flies.total).toBeLessThan(5);
});

test.each([20, 60, 144])('at %i frames a second half of them sit on the skin, and crawl there', (fps) => {
  wound(12);
  const { HEAD, MOUTH } = h.def;
  // Done before the first update, so no fly has yet chosen a spot there.
  for (const i of [HEAD, MOUTH]) h.rag.detached[i ?? HEAD] = 1; // it has rolled away
  wait(60, AWAY, fps);
  let sitting = 0;
  let off = 0;
  let atWounds = 0;
  const runs = new Set<number>();
  for (let n = 0; n < 40; n++) {
    wait(0.5, AWAY, fps);
    for (const [i, { mode, seat, spot }] of flies.swarms[0].flies.entries()) {
      if (mode !== 'land') continue;
      sitting++;
      expect([HEAD, MOUTH]).not.toContain(spot);
      // The goal changes when a new place on the skin is found, so distinct values count the runs.
      runs.add(seat.goal[0]);
      if (heightOver(i) > 0.006) off++;
      if (h.def.BONE_PARTICLES[WOUNDED].includes(spot)) atWounds++;
    }
  }
  expect(sitting / (40 * flies.total)).toBeGreaterThan(0.35);
  expect(off).toBeLessThan(0.03 * sitting); // who has just touched down
  expect(runs.size).toBeGreaterThan(0.15 * sitting);
  expect(atWounds).toBeGreaterThan(0.25 * sitting);
});

/** m from the skin under the i-th fly that is drawn, along its own legs. */
function heightOver(i: number): number {
  // With a single swarm near, instance i is fly i. Numbers 4 to 6 of its matrix are its up vector,
  // 12 to 14 its place.
  const m = flies.mesh.instanceMatrix.array.slice(16 * i);
  const [x, y, z] = [4, 5, 6].map((k) => -m[k]);
  const [first] = traceSkin(h, m[12], m[13], m[14], x, y, z, 1);
  // No skin below, or a way out of the body first, counts as a whole metre off.
  return first?.entry ? first.t : 1;
}

test.each<{ what: string; stir(): Vector3 }>([
  { what: 'the player walks up', stir: () => over(h) },
  {
    what: 'somebody else passes',
    stir() {
      const [x, , z] = h.rag.x.subarray(3 * h.def.CHEST);
      addPerson(game, { x: x + 0.6, z });
      return AWAY;
    },
  },
  {
    what: 'the body is dragged',
    stir() {
      // Speed is read from the step between `px` and `x`: 0.7 m/s here, just over the 0.6 that
      // stirs them.
      h.rag.px[3 * h.def.CHEST] += 0.7 / S.sim.physicsHz;
      return AWAY;
    },
  },
])('they burst away when $what, and come back', ({ stir }) => {
  wound(6);
  wait(40);
  expect(landed()).toBeGreaterThan(0);
  // Other people are looked for every 0.4 s, so half a second is enough to notice them.
  wait(0.5, stir());
  expect(new Set(modes())).toEqual(new Set(['scat']));
  game.creatures.length = 1;
  h.rag.px.set(h.rag.x);
  // A scare lasts at least 3 s, and 0.5 + 2.4 s is still short of that, so none may land yet.
  wait(2.4);
  expect(landed()).toBe(0);
  wait(12);
  expect(landed()).toBeGreaterThan(0);
});

test.each<{ what: string; happens(): void }>([
  { what: 'is taken away', happens: () => game.remove(h) },
  {
    what: 'rises again',
    happens() {
      h.zombie = new Zombie(true);
    },
  },
  {
    what: 'sinks',
    happens() {
      game.world.waterY = () => 3;
    },
  },
])('when the body $what, all leave it and fall silent', ({ happens }) => {
  // Replaced before `happens` runs, so removal just empties the list that the flies are given.
  game.remove = () => {
    game.creatures.length = 0;
  };
  const buzz = vi.spyOn(game.audio, 'flies');
  wound(6);
  wait(40);
  const loudness = buzz.mock.calls.flatMap(([, at, k]) => (at ? [k] : []));
  // One fly in the air gives 1.2 / 8 = 0.15.
  expect(loudness[0]).toBeLessThan(0.2); // a single one
  expect(Math.max(...loudness)).toBeGreaterThan(0.7);
  happens();
  // Longer than the 0.5 s between two reviews, so one has surely noticed.
  wait(0.6);
  expect(new Set(modes())).toEqual(new Set(['leave']));
  expect(buzz.mock.lastCall?.slice(1)).toEqual([null, 0]);
  // Leaving takes up to 5 s, and the next review then drops the empty swarm.
  wait(6);
  expect(flies.swarms).toEqual([]);
  expect(flies.total).toBe(0);
  expect(flies.mesh.count).toBe(0);
});

test('from afar they are not seen, and a body that is taken away meanwhile keeps none', () => {
  wait(20);
  const far = new Vector3(0, 1.7, 40);
  wait(0.1, far);
  expect(flies.mesh.count).toBe(0);
  expect(flies.total).toBeGreaterThan(2);
  wait(0.1);
  expect(flies.mesh.count).toBe(flies.total);
  game.creatures.length = 0;
  // The first review may still hold the old, near distance and merely tell them to leave; the one
  // after it drops the swarm with its flies.
  wait(0.6, far);
  expect([flies.total, flies.swarms.length]).toEqual([0, 0]);
});

test('while the world stands still they hang in the air; switched off they are gone', () => {
  wait(30);
  const places = () => flies.swarms[0].flies.map(({ p }) => p.toArray());
  const before = places();
  // The eye is at the body, which would scatter them if any time passed.
  for (let n = 0; n < 60; n++) flies.update(0, game.creatures, over(h));
  expect(places()).toEqual(before);
  expect(flies.mesh.count).toBe(before.length);
  S.fx.flies = false;
  flies.update(0, game.creatures, AWAY);
  expect(flies.mesh.count).toBe(0);
});

test('of many corpses only the two nearest buzz, and no more flies come than can be drawn', () => {
  const buzz = vi.spyOn(game.audio, 'flies');
  // Sixty corpses with six flies each would make 360, more than the 320 there is room for.
  for (let i = 1; i < 60; i++) {
    const other = addPerson(game, { x: 0.4 * i, z: -3 });
    other.phys.kill('debug');
  }
  wait(45, AWAY, 20);
  expect(flies.total).toBe(320);
  expect(flies.mesh.count).toBe(320);
  buzz.mockClear();
  // A single frame as long as the interval between sound updates, so each swarm with flies is told
  // exactly once.
  wait(0.05, AWAY, 20);
  const heard = buzz.mock.calls.filter(([, at]) => at);
  expect(heard).toHaveLength(2);
  expect(buzz).toHaveBeenCalledTimes(flies.swarms.filter((swarm) => swarm.flies.length > 0).length);

  buzz.mockClear();
  // Six frames, each counted as 1/60 s for the sounds. By world time alone, 0.005 s would not
  // reach the 0.05 s interval.
  wait(0.005, AWAY, 1200); // 0.1 s of a player who walks among them in slow motion
  expect(buzz).toHaveBeenCalled();
});
