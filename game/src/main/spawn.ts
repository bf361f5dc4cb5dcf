// spawn.ts: everybody who enters the world comes through here.

import { Vector3 } from 'three';
import { Animal, type AnimalKind } from '../body/animal/animal';
import type { Creature } from '../body/creature/creature';
import { groundTo, rootOf } from '../body/creature/points';
import { femaleNpc, yoxiOutfit } from '../body/design/person';
import { getYoxi } from '../body/design/record';
import { yoxiHairOn } from '../body/design/wear-hair';
import { Human } from '../body/human/human';
import type { Outfit } from '../body/human/outfit';
import { spawnDev } from '../body/mind/developer';
import { sitByWall } from '../body/mind/hurt';
import { inCar } from '../body/mind/obstacles';
import type { Look } from '../body/shape/looks';
import { scaleDef } from '../body/shape/scaled-def';
import { chance, uniform } from '../core/random';
import { S } from '../core/settings';
import type { Game, PopPin, PopRole } from '../game';
import type { PlanEntry, Rect } from '../world/course';
import { groundUnder } from '../world/floor';
import { arrive } from './arrivals';
import { flags } from './page';
import { clearHumans, detach, remove } from './reset';

/**
 * Bounds for random places when the course names no walk area of its own.
 */
const HALL: Rect = { x0: -11, x1: 11, z0: -11, z1: 11 };
const TRIES = 30;
const ANIMAL_ROOM = 1.2; // m, from its loins to its muzzle
const ANIMAL_FAR = 5; // m from the player, at least
/**
 * Holds for a loudness of 1; onGunshot multiplies it.
 */
const HEARD = 60; // m at which a pistol is heard
const WITNESSED = 14; // m at which a hit is seen

/**
 * Scratch vector that each hit overwrites. It is handed to onWitness as it is, so a brain that
 * wants to keep the point has to copy it.
 */
const place = new Vector3();

/**
 * Binds the functions below to one game. spawnPop, spawnYoxi and the course call back through
 * game.spawn and its siblings, so this must have run before any of them is used.
 */
export function addSpawning(game: Game): void {
  game.spawn = (...who) => spawn(game, ...who);
  game.spawnAs = (...who) => spawnAs(game, ...who);
  game.spawnPop = (...who) => spawnPop(game, ...who);
  game.spawnYoxi = (...where) => spawnYoxi(game, ...where);
  game.spawnAnimal = (...which) => spawnAnimal(game, ...which);
  game.spawnCourse = () => spawnCourse(game);
  game.remove = (c) => remove(game, c);
  game.detach = (c) => detach(game, c);
  game.clearHumans = () => clearHumans(game);
  game.onGunshot = (pos, loud, by) => onGunshot(game, pos, loud, by);
  // A hit whose fx has a piece is noticed by nobody; without fx it counts as a normal hit.
  game.onHumanHit = (c, fx) => !fx?.piece && onHumanHit(game, c);
}

function spawn(game: Game, x?: number, z?: number, heading?: number, y = 0, outfit?: Outfit | null): Human {
  // Without x the place is drawn and a given z is ignored; with x alone, z is 0, so spawn(2)
  // stands at 2, 0.
  const spot = x === undefined ? randomSpot(game) : { x, z: z ?? 0 };
  // The floor is looked up only for a drawn place with y left at 0. A caller who names x must also
  // give the right height.
  const ground = x === undefined && y === 0 ? groundUnder(game.world, spot.x, spot.z) : y;
  return spawnAs(game, game._id++, spot.x, spot.z, heading ?? randomHeading(), ground, outfit);
}

/**
 * Takes the id from the caller and leaves game._id alone, so a person can come back under an old
 * number. Keeping ids distinct is up to the caller.
 */
function spawnAs(
  game: Game,
  id: number,
  x: number,
  z: number,
  heading: number,
  y: number,
  outfit?: Outfit | null,
): Human {
  const h = new Human(game, id, x, z, heading, y, dressed(id, outfit));
  game.creatures.push(h);
  yoxiHairOn(h);
  return h;
}

const randomHeading = () => uniform(0, 2 * Math.PI);

/** Free, and not on the player's toes. A full map gives up after some tries and takes the last. */
function randomSpot(game: Game, room = 0.5, far = 3): { x: number; z: number } {
  const { world, player } = game;
  const { x0, x1, z0, z1 } = world.course.walk ?? HALL;
  const spot = { x: 0, z: 0 };
  for (let i = 0; i < TRIES; i++) {
    spot.x = uniform(x0, x1);
    spot.z = uniform(z0, z1);
    const away = Math.hypot(spot.x - player.position.x, spot.z - player.position.z);
    // With the player at 0, 0 a draw of 2, 2 is 2.83 away, not over 3, so it is drawn again.
    // Animals pass 1.2 and 5 instead.
    if (away > far && !world.blocked(spot.x, spot.z, room) && !inCar(game, spot.x, spot.z, room)) break;
  }
  return spot;
}

/** Women get a body of their own, and everybody the size that people have now. */
function dressed(id: number, outfit: Outfit | null = null): Outfit | null {
  const { npcSize } = S.debug;
  // The body is made from the id, so whoever should return as the same woman needs the same id. A
  // yoxi outfit is left alone.
  const who = outfit?.female && !outfit.yoxi ? femaleNpc(id, colours(outfit)) : outfit;
  if (npcSize === 1) return who;
  if (!who?.yoxi) return { ...who, scale: npcSize };
  // A yoxi carries its size in its def, others in scale. The spreads make new objects, so the
  // caller's outfit keeps its own def.
  return { ...who, yoxi: { ...who.yoxi, def: scaleDef(who.yoxi.def, npcSize) } };
}

function colours({ skin, shirt, pants, shoes, hair }: Outfit): Partial<Look> {
  const all = Object.entries({ skin, shirt, pants, shoes, hair });
  // Unset colours lose their key altogether, because a key holding undefined would still overwrite
  // a default when spread. A colour of 0 stays.
  return Object.fromEntries(all.filter(([, colour]) => colour !== undefined));
}

function spawnYoxi(game: Game, x: number, z: number, heading: number, y = 0): Human {
  const design = getYoxi();
  // With no design the outfit is empty too, and an ordinary person appears.
  return game.spawn(x, z, heading, y, design && { yoxi: yoxiOutfit(design) });
}

function spawnAnimal(game: Game, kind: AnimalKind, x?: number, z?: number, heading?: number, y = 0): Animal {
  const spot = x === undefined ? randomSpot(game, ANIMAL_ROOM, ANIMAL_FAR) : { x, z: z ?? 0 };
  const ground = x === undefined && y === 0 ? groundUnder(game.world, spot.x, spot.z) : y;
  // Animals and people draw from the same counter, so a new animal never gets the number of a
  // person spawned before it.
  const a = new Animal(game, game._id++, kind, spot.x, spot.z, heading ?? randomHeading(), ground);
  game.creatures.push(a);
  return a;
}

/** People of maps, scenarios and street life: some of them wear the player's avatars. */
function spawnPop(
  game: Game,
  role: PopRole | null,
  x?: number,
  z?: number,
  heading?: number,
  y = 0,
  outfit: Outfit | null = null,
  pin: PopPin | null = null,
): Human {
  const drawn = pin?.done ? pin : draw(game, role);
  // Compared with undefined further down, since 0 is a valid id. A known person without x goes to
  // 0, 0 and not to a random place.
  const known = pin?.id;
  const who = drawn.female && !outfit?.yoxi ? { ...outfit, female: true } : outfit;
  const h =
    known === undefined
      ? game.spawn(x, z, heading, y, who)
      : spawnAs(game, known, x ?? 0, z ?? 0, heading ?? randomHeading(), y, who);
  // Writes the draw and the id into the caller's own object; passing that object again brings the
  // same person.
  if (pin) Object.assign(pin, drawn, { id: h.id });
  const avatar = drawn.vrm ? game.vrmLib?.find(drawn.vrm) : null;
  // Not waited for: the person is returned at once, whether or not the avatar is on yet.
  if (avatar) void game.vrmLib?.apply(h, avatar);
  return h;
}

function draw({ vrmLib }: Game, role: PopRole | null): PopPin {
  const vrm = flags.test || !role ? null : (vrmLib?.pickFor(role)?.id ?? null);
  const share = flags.test ? flags.female : S.body.femaleShare;
  // An avatar rules out female, and chance is then not even asked. The share matters only for
  // those without one.
  return { done: true, vrm, female: !vrm && chance(share) };
}

// ---- the people of the map

function spawnCourse(game: Game): void {
  arrive(game, placePeople(game));
}

/** Ends early when others are placed instead. */
function* placePeople(game: Game): Generator<undefined> {
  const { stairs, npcs, animals, plan = [] } = game.world.course;
  const placed: Creature[] = [];
  // This very array marks the current run: as soon as game.courseBodies is another one, the loop
  // below stops.
  game.courseBodies = placed;
  const arrivals = [
    ...[...stairs, ...npcs].map(({ x, z, heading, y }) => () => {
      game.spawnPop('map', x, z, heading, y).stayPut = true;
    }),
    ...animals.map((a) => () => game.spawnAnimal(a.kind, a.x, a.z, a.heading)),
    () => game.plane?.populate(),
    ...plan.map((entry) => () => placePlanned(game, entry)),
  ];
  // One arrival per step, so the caller of the generator decides how many are built at a time.
  for (const arrive of arrivals) {
    const others = game.creatures.length;
    arrive();
    // Takes whatever the step added, be it none or several: with 5 creatures before and 8 after,
    // slice(5) yields the 3 new ones.
    placed.push(...game.creatures.slice(others));
    yield;
    // Checked after the yield, because other code can run during the pause and start a new set of
    // people.
    if (game.courseBodies !== placed) return;
  }
}

function placePlanned(game: Game, entry: PlanEntry): void {
  const { mode, x, z, heading, y, seat } = entry;
  if (mode === 'dev') {
    spawnDev(game, entry);
    return;
  }
  const h = game.spawnPop('map', x, z, heading, y);
  if (mode === 'stand') h.stayPut = true;
  // A chair entry without a seat leaves the person standing, and without stayPut.
  if (mode === 'chair' && seat) {
    h.sitAt(seat);
    h.syncPose(); // or the first picture shows a person who stands in the chair
  }
  if (mode === 'sit') sitByWall(h);
}

// ---- what everybody notices

function onGunshot({ creatures }: Game, pos: Vector3, loud = 1, by?: Creature): void {
  for (let n = 0; n < creatures.length; n++) {
    const c = creatures[n];
    const d = groundTo(c, pos.x, pos.z);
    // At loudness 0.5 the reach is 30 m, and exactly 30 is already too far. The shooter is not
    // skipped; by tells a brain who fired.
    if (d < HEARD * loud) c.brain?.onHeard(pos, d, loud, by);
  }
}

function onHumanHit(game: Game, victim: Creature): void {
  game.armsHit?.(victim);
  rootOf(victim, place).setY(1);
  for (const c of game.creatures) {
    // The victim is no witness of its own hit.
    if (c === victim) continue;
    const d = groundTo(c, place.x, place.z);
    if (d < WITNESSED) c.brain?.onWitness(place, d);
  }
}
