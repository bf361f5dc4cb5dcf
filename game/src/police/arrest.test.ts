/*
 * Plays out arrests in a small trial world: the player looks at somebody, a press starts what is
 * offered, time is stepped, and then the offer, the progress bar, his state and the places of his
 * joints are checked. Most scenes come from meet(), and meetDriver() puts its person into a car.
 * The order in there matters: he settles into his state first, the player is placed by where his
 * pelvis ended up, and only then is the view aimed, since the offer depends on it.
 */
import { Vector3 } from 'three';
import { describe, expect, test, vi } from 'vitest';
import type { Human } from '../body/human/human';
import { addMind, standPlayer } from '../body/mind/trial';
import type { TrialBox } from '../body/ragdoll/trial';
import { LONG, P } from '../body/skeleton/particles';
import { addCar } from '../cars/trial';
import { equip } from '../weapons/carried/equip';
import { restrain, tackle } from './restrain';
import { arrestTrial } from './trial';
import { armsMeet, bendArms } from './wrists';

const lieDown = (h: Human) => {
  h.setState('fallen');
  // Long enough that he doesn't get up by himself while a test plays.
  h.getupWait = 60;
};

/** Somebody at the origin who looks away from the player, `far` m behind him. */
function meet(far: number, begin: (h: Human) => void = () => {}, boxes: readonly TrialBox[] = []) {
  const trial = arrestTrial(boxes);
  const { game, play } = trial;
  const { h } = addMind(game);
  h.script = () => true;
  play(0.2);
  begin(h);
  // Whoever falls gets 1.5 s to reach the ground, as the player is placed by the pelvis
  // afterwards.
  play(lies(h) ? 1.5 : 0.1);
  standPlayer(game, h.pelvis.x, h.pelvis.z - far, h.pelvis);
  // Turns `at` itself into an offset from the eye, so callers pass a new vector or a clone; a live
  // one such as dropAt would be moved. Yaw 0 looks along -z, so a target straight along +z gives
  // half a turn. The frame played at the end renews the offer.
  const look = (at: Vector3) => {
    at.sub(game.player.eyePos);
    game.player.yaw = Math.atan2(-at.x, -at.z);
    game.player.pitch = Math.atan2(at.y, Math.hypot(at.x, at.z));
    play(1 / 30);
  };
  // A dropped weapon comes first, as it has to be secured before the wrists.
  look(h.wpn?.dropped ? h.wpn.dropAt.clone() : new Vector3().fromArray(h.rag.x, 3 * P.SPINE));
  return { ...trial, h, look, offer: () => game.interact.current?.label() };
}

const lies = ({ state }: Human) => state === 'fallen';
/**
 * Distance between particle i and the one after it, three numbers each in the flat array. It
 * relies on the right wrist or ankle being numbered directly after the left.
 */
const apart = ({ rag: { x } }: Human, i: number = P.WRI_L) =>
  Math.hypot(x[3 * i] - x[3 * i + 3], x[3 * i + 1] - x[3 * i + 4], x[3 * i + 2] - x[3 * i + 5]);

describe('what F does', () => {
  // Centre first, then full size: 5 cm thick and 2.5 m high, it stands on the ground between the
  // player at z -1.2 and the person at 0.
  const wall: TrialBox = [0, 1.25, -0.5, 4, 2.5, 0.05];
  const table: TrialBox = [0, 0.75, -0.6, 1.2, 0.04, 0.6];
  // A row without `offers` expects undefined, which is what offer() gives when there is nothing to
  // do.
  test.each<{ who: string; far: number; begin?(h: Human): void; boxes?: TrialBox[]; offers?: string }>([
    { who: 'who stands 1.7 m away', far: 1.7, offers: 'Tackle' },
    { who: 'who stands 2 m away', far: 2 },
    { who: 'who stands behind a thin wall', far: 1.2, boxes: [wall] },
    { who: 'who gives up', far: 1.5, begin: (h) => h.setState('surrender'), offers: 'Restrain (handcuffs)' },
    { who: 'who lies there', far: 1.2, begin: lieDown, offers: 'Restrain (handcuffs)' },
    {
      who: 'who lies there with a table before him',
      far: 1.2,
      begin: lieDown,
      boxes: [table],
      offers: 'Restrain (handcuffs)',
    },
    {
      who: 'who lies there with a broken forearm',
      far: 1.2,
      begin(h) {
        h.rag.fracture(LONG.FOREARM_L, 0.5);
        lieDown(h);
      },
      offers: 'Restrain (leg straps)',
    },
    { who: 'whom an officer restrains', far: 1.2, begin: restrain },
    {
      who: 'who lies there while both hands lie elsewhere',
      far: 1.2,
      // With both forearms off there are no wrists to bind, so the ankles are offered, as with one
      // broken forearm.
      begin(h) {
        for (const bone of [LONG.FOREARM_L, LONG.FOREARM_R]) h.sever(bone, new Vector3(1, 0.5, 0), 12);
        lieDown(h);
      },
      offers: 'Restrain (leg straps)',
    },
  ])('$who: $offers', ({ far, begin, boxes, offers }) => {
    expect(meet(far, begin, boxes).offer()).toBe(offers);
  });

  test('a driver is ordered out when the scenario allows it', () => {
    const { scene, h, offer, look, press, play } = meetDriver();
    const head = () => new Vector3().fromArray(h.rag.x, 3 * P.HEAD);
    look(head());
    expect(offer()).toBe('Open the door');
    scene.canOrderOut = () => true;
    // The head is read anew, and look() plays the frame in which the changed permission reaches
    // the offer.
    look(head());
    expect(offer()).toBe('Order out of the vehicle');
    scene.orderOut = vi.fn();
    press();
    play(0.1);
    expect(scene.orderOut).toHaveBeenCalledExactlyOnceWith(h);
  });
});

/** At the wheel of a sedan, with the player before the door. */
function meetDriver() {
  const trial = meet(1.5);
  const { game, play, h } = trial;
  const car = addCar(game, 'sedan');
  car.noEnter = true;
  h.sitInCar(car, car.seats[0]);
  play(0.2);
  // The player stands to the side, level with the seat: z comes from the pelvis after he has sat
  // down.
  standPlayer(game, 1.9, h.pelvis.z, h.pelvis);
  return { ...trial, car };
}

test.each([
  { from: 'beside his door', side: 1 },
  { from: 'across the car', side: -1 },
])('a dead driver is pulled out from $from, and cuffed', ({ side }) => {
  const { game, car, h, play, press, look, offer } = meetDriver();
  h.phys.kill('brain');
  play(1);
  standPlayer(game, 1.5 * side, h.pelvis.z, h.pelvis);
  const [door] = car.doorSt.filter(({ d }) => d.sg === side);
  look(door.hp.clone());
  expect(offer()).toBe('Open the door');
  // The closed door doesn't hide him: aimed at the body instead of the door, the offer is already
  // to restrain him.
  for (const part of [P.HEAD, P.CHEST]) {
    look(new Vector3().fromArray(h.rag.x, 3 * part));
    expect(offer()).toBe('Restrain (handcuffs)');
  }
  press();
  play(0.5);
  // The door goes first: after half a second it is unlatched while he still sits in the car.
  expect([door.latched, h.ride?.car]).toEqual([false, car]);
  play(6);
  expect([h.ride ?? null, h.inCab ?? null, h._restraint]).toEqual([null, null, 'cuffs']);
  // Multiplied by the side, so that one check serves both: at x -1.3 with side -1 it gives 1.3,
  // out on the player's side.
  expect(side * h.pelvis.x).toBeGreaterThan(1);
});

test('a tackle pitches him forward and keeps him down for 3 s; the player stops short of him', () => {
  const { game, scene, press, play, h } = meet(1.5);
  scene.onForce = vi.fn();
  press();
  play(0.4);
  expect(scene.onForce).toHaveBeenCalledExactlyOnceWith(h);
  expect(h.pelvis.z - game.player.position.z).toBeGreaterThan(0.5);
  // He started at about z -1.5, so the lunge must have carried him some 0.85 m.
  expect(game.player.position.z).toBeGreaterThan(-0.65);
  play(1);
  expect(h.rag.x[3 * P.HEAD + 2]).toBeGreaterThan(h.pelvis.z + 0.3);
  play(1.4);
  // 0.4 + 1 + 1.4 = 2.8 s after the press, just short of the 3 s.
  expect(h.state).toBe('fallen');
});

test('a lunge ends at the first place without room, however thin the wall and long the frame', () => {
  const { game, arrest, press, play } = meet(1.7, undefined, [[0, 0.5, -1, 4, 1, 0.05]]);
  press();
  play(1 / 60);
  // Steps of 0.1 s are long enough to jump over a wall of 5 cm if only the end of each step were
  // tested. Its near face is at z -1.025.
  for (let n = 0; n < 4; n++) arrest.update(0.1);
  expect(game.player.position.z).toBeLessThan(-1.2);
});

test('first the weapon, then the wrists, which come together behind the back', () => {
  const { game, scene, press, play, h, look, offer } = meet(1.2, (who) => {
    equip(who, 'glock');
    lieDown(who);
  });
  const taken = vi.spyOn(game.audio, 'impact');
  expect(offer()).toBe('Secure the weapon');
  press();
  play(0.5);
  // 0.5 s at 83 % means 0.6 s in all, so the next 0.2 s finish it. Below, 2 s at 91 % means 2.2 s
  // for the handcuffs.
  expect([scene.bar, h.wpn?.kind]).toEqual(['Securing the weapon 83 %', 'glock']);
  play(0.2);
  expect([scene.bar, h.wpn, taken.mock.calls.length]).toEqual(['', null, 1]);
  look(new Vector3().fromArray(h.rag.x, 0));
  press();
  play(2);
  expect([h.cuffed, scene.bar]).toEqual([undefined, 'Restraining: handcuffs 91 %']);
  play(2);
  expect(h._restraint).toBe('cuffs');
  expect(apart(h)).toBeLessThan(0.125);
});

test('a pistol that a blast has thrown onto a roof keeps nobody from being restrained', () => {
  const { arrest, h } = meet(1.2, (who) => {
    equip(who, 'glock');
    lieDown(who);
  });
  expect(arrest.actionFor(h)).toBe('weapon');
  // Changes the live drop point on purpose: 9 m up, the pistol no longer counts and the wrists are
  // next.
  h.wpn?.dropAt.copy(h.pelvis).setY(9);
  expect(arrest.actionFor(h)).toBe('cuff');
});

test('a hand that is torn off takes no chain along', () => {
  const { game, play, h } = meet(1.2, lieDown);
  restrain(h);
  play(1);
  expect(h._cuffs?.chain.parent).toBe(game.world.scene);
  h.sever(LONG.FOREARM_L, null);
  play(0.1);
  expect(h._cuffs?.chain.parent).toBeNull();
});

test('who kneels in handcuffs lies where the wand lets go of him', () => {
  const { play, h } = meet(1.5, (who) => who.setState('surrender'));
  restrain(h);
  play(3);
  expect(h.state).toBe('cuffkneel');
  h.grabbed = true;
  play(0.1);
  expect(h.state).toBe('fallen');
});

test('twenty ways to fall: hands end behind the back', () => {
  const at = new Vector3();
  let astray = 0;
  for (let n = 0; n < 20; n++) {
    const { game, play } = arrestTrial();
    // Heading and push turn by different angles each time, so he is hit from many sides.
    const { h } = addMind(game, { heading: 2.4 * n });
    play(0.3);
    tackle(h, new Vector3(Math.sin(n), 0, Math.cos(n)));
    play(n % 2 ? 1.2 : 2.2);
    // Does by hand what an arrest does: the arms are bent for the full 2.2 s, and then on until
    // they meet. armsMeet() is asked only after that, with the seconds gone beyond it.
    for (let t = 0; t < 2.2 || !armsMeet(h, t - 2.2); t += 1 / 60) {
      h.cuffing = game.player.position;
      bendArms(h, t);
      play(1 / 60);
    }
    restrain(h);
    play(1.5);
    // Each bone has a matrix of 16 numbers, and from the 8th on stands its third axis, here the
    // chest's front. A wrist with a positive share along it, seen from the pelvis, lies before the
    // body.
    const front = at.fromArray(h.rag.frames, 16 * h.def.CHEST_BONE + 8);
    const before = [P.WRI_L, P.WRI_R].some(
      (i) => front.dot(new Vector3().fromArray(h.rag.x, 3 * i).sub(h.pelvis)) > 0,
    );
    if (before || apart(h) > 0.125) astray++;
  }
  // Falls differ, so up to two of the twenty may go astray.
  expect(astray).toBeLessThan(3);
});

test('who has given up turns his back, is cuffed, and kneels', () => {
  const { press, play, h } = meet(1.5, (who) => {
    who.setState('surrender');
    who.loco.heading = Math.PI;
  });
  press();
  play(2);
  // At first he faced the player. A cosine over 0.9 means that he has turned away to within 0.45
  // rad.
  expect(Math.cos(h.loco.heading)).toBeGreaterThan(0.9);
  play(2);
  expect([h.state, h._restraint]).toEqual(['cuffkneel', 'cuffs']);
  expect(apart(h)).toBeLessThan(0.2);
  const [chain, wrist] = [new Vector3(), new Vector3().fromArray(h.rag.x, 3 * P.WRI_L)];
  if (h._cuffs) chain.setFromMatrixPosition(h._cuffs.chain.matrix);
  expect(chain.distanceTo(wrist)).toBeLessThan(0.15);
});

test('a broken arm is left alone: the ankles are bound', () => {
  const { press, play, h } = meet(1.2, (who) => {
    who.rag.fracture(LONG.FOREARM_L, 0.5);
    lieDown(who);
  });
  press();
  play(4);
  expect([h._restraint, apart(h, P.ANK_L) < 0.165]).toEqual(['strap', true]);
  // The wrists were never drawn together.
  expect(apart(h)).toBeGreaterThan(0.25);
});

// Each row breaks off the arrest at 0.5 s, well before the 2.2 s are over.
test.each<{ what: string; happens(t: ReturnType<typeof meet>): void }>([
  { what: 'the player walks off', happens: ({ game }) => game.player.position.setZ(-4) },
  {
    what: 'the scenario ends',
    happens: ({ scene }) => {
      scene.ended = true;
    },
  },
  {
    what: 'he is taken out of the world',
    // The slice is empty, so nothing is put in: the splice just takes out the first creature.
    happens: ({ game, h }) => game.creatures.splice(0, 1, ...[h].slice(1)),
  },
])('$what: nobody is restrained, and he is free', ({ happens }) => {
  const trial = meet(1.5, (h) => h.setState('surrender'));
  trial.press();
  trial.play(0.5);
  // The very vector of the player's position, not a copy, so it moves along with him.
  expect(trial.h.cuffing).toBe(trial.game.player.position);
  happens(trial);
  trial.play(3);
  expect([trial.h.cuffing, trial.h.cuffed, trial.scene.bar]).toEqual([null, undefined, '']);
});

test('who sits dead on a motorbike is lifted off it, away from a post, and cuffed there', () => {
  const post: TrialBox = [1.6, 0.5, -0.5, 0.3, 1, 0.3];
  const onBike = (who: Human) => {
    const moto = addCar(who.game, 'moto');
    who.sitInCar(moto, moto.seats[1]);
    who.phys.kill('brain');
  };
  const { game, press, play, h } = meet(1.2, onBike, [post]);
  press();
  play(5);
  expect([h.ride, h.inCab, h._restraint]).toEqual([null, null, 'cuffs']);
  // The post stands at x 1.6, so he has to come down on the other side, at negative x.
  expect([h.pelvis.y < 0.3, h.pelvis.x < -0.9]).toEqual([true, true]);
  expect(game.cars[0].aboard).toHaveLength(0);
});

test('a cuffed corpse comes to rest', () => {
  const { game, play } = arrestTrial();
  const { h } = addMind(game);
  h.phys.kill('brain');
  play(1.5);
  restrain(h);
  play(6);
  // The bound wrists must not keep the body stirring: it has to fall asleep with them still
  // together.
  expect([h.rag.sleeping, apart(h) < 0.125]).toEqual([true, true]);
});
