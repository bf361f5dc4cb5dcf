// bodies.ts: flesh, bone and cloth: bullets, blades and bats that meet them, and bodies that meet the ground.

import type { Random } from '../../../game/src/fx/audio/synthesis/blocks';
import { BLOW, LOSS, struck, type Thing, type Touch } from './modes';
import { inARow, lay, rush, silence, uneven } from './noises';
import { makerOf, type Recipes } from './recording';

/**
 * Builds the sounds of bodies that are shot, dropped, stabbed or beaten, by adding layers into one
 * buffer of samples. A builder starts from silence, lays in the ringing of the things that are
 * struck, and adds bursts of noise on top, some of them wet smacks. The layers share a few moments
 * in seconds, so a blow and its noises have to be moved together. The table at the end binds each
 * sound's name to a builder and its settings, and some entries join several takes with pauses
 * between them. All chance comes from the generator handed down, so adding or reordering draws
 * changes whatever is drawn later.
 */
const TRUNK: Thing = { low: 75, high: 420, modes: 7, loss: LOSS.flesh, blow: 0.006 };
const SKIN: Thing = { low: 260, high: 1900, modes: 9, loss: 0.22, blow: 0.0012 };
const FLOOR: Thing = { low: 58, high: 240, modes: 5, loss: 0.16, blow: BLOW.flesh };
const BONE: Thing = { low: 620, high: 6200, modes: 13, loss: LOSS.bone, blow: 0.00022 };
const BAT: Thing = { low: 165, high: 3400, modes: 12, loss: LOSS.wood, blow: BLOW.wood };
const WALL: Thing = { low: 110, high: 1500, modes: 10, loss: 0.08, blow: 0.0009 };
const PLATE: Thing = { low: 850, high: 8200, modes: 14, loss: 0.035, blow: 0.00012 };
const BLADE: Thing = { low: 1900, high: 10_500, modes: 9, loss: 0.012, blow: BLOW.steel };

/** Wet things part and close: short smacks, none like the other. */
function squelch(out: Float32Array, rnd: Random, from: number, to: number, level: number): void {
  // Smacks follow each other 6 to 26 ms apart, so a span of 0.1 s gets about six. An empty span
  // adds nothing, and the division by its length below is not reached.
  for (let t = from; t < to; t += 0.006 + 0.02 * rnd()) {
    const left = 1 - (t - from) / (to - from);
    // The band moves but keeps its proportions: a lower edge of 800 Hz gives an upper one of 1920
    // Hz.
    const low = 350 + 900 * rnd();
    rush(out, rnd, {
      at: t,
      rise: 0.003,
      fall: 0.006 + 0.01 * rnd(),
      low,
      high: 2.4 * low,
      grain: 220,
      level: level * left * uneven(rnd, 4),
    });
  }
}

/**
 * Both kinds share the thump and the torn flesh. Armour adds the plate and its webbing, and takes
 * the place of the wet smacks.
 */
function bulletHit(rnd: Random, armoured: boolean): Float32Array {
  const out = silence(0.5);
  const hard = uneven(rnd, 1.5);
  lay(out, struck(0.5, TRUNK, [{ at: 0.002, level: 0.85 * hard }], rnd), 0);
  lay(out, struck(0.5, SKIN, [{ at: 0.001, level: 0.6 }], rnd), 0);
  rush(out, rnd, { rise: 0.0004, fall: 0.007, low: 500, high: 6500, end: 1800, grain: 0, level: 0.7 });
  rush(out, rnd, { rise: 0.001, fall: 0.03, low: 130, high: 1100, end: 400, grain: 60, level: 0.55 }); // flesh gives way
  if (armoured) {
    // The plate is touched again 11.5 ms after the hit, at about a fifth of the level.
    lay(
      out,
      struck(
        0.5,
        PLATE,
        [
          { at: 0.0005, level: 0.95 },
          { at: 0.012, level: 0.2 },
        ],
        rnd,
      ),
      0,
    );
    rush(out, rnd, { at: 0.02, rise: 0.01, fall: 0.05, low: 900, high: 4500, grain: 160, level: 0.13 }); // webbing
  } else squelch(out, rnd, 0.012, 0.1 + 0.05 * rnd(), 0.28);
  return out;
}

interface Fall {
  length: number; // s
  parts: number; // of the body that land one after the other
  over: number; // s in which they do
  weight: number; // 0..1
}

/** Knees, hips, shoulders, arms and at last the head; clothes rub all the while. */
function bodyFall(rnd: Random, { length, parts, over, weight }: Fall): Float32Array {
  const out = silence(length);
  // Touches are gathered per material first, so that each thing is struck once below with its
  // whole list.
  const [floor, trunk, skin]: Touch[][] = [[], [], []];
  const first = 0.02;
  // Counts from 0: of 4 parts the second is the loudest, of 6 the third.
  const main = Math.floor(parts * 0.4); // the trunk
  for (let k = 0; k < parts; k++) {
    // Each landing strays by up to 0.3 of a step either way, too little for two to change places.
    // With 6 parts in 0.6 s a step is 100 ms and the stray 30 ms. The first stays put, so that the
    // fall starts on time.
    const at = first + over * ((k + (k === 0 ? 0 : 0.6 * rnd() - 0.3)) / parts);
    const level = (k === main ? 1 : 0.25 + 0.3 * rnd()) * uneven(rnd, 1.5);
    // Weight changes the floor's share alone: 0.25 leaves about half of it, 1 leaves it whole.
    floor.push({ at, level: level * (0.35 + 0.65 * weight) });
    trunk.push({ at: at + 0.002, level: 0.7 * level });
    skin.push({ at, level: 0.3 * level });
    rush(out, rnd, {
      at,
      rise: 0.001,
      fall: 0.02,
      low: 220,
      high: 3600,
      end: 900,
      grain: 120,
      level: 0.5 * level,
    });
  }
  lay(out, struck(length, FLOOR, floor, rnd), 0);
  lay(out, struck(length, TRUNK, trunk, rnd), 0, 0.8);
  lay(out, struck(length, SKIN, skin, rnd), 0, 1.3);
  // The rubbing is tied to `over`, not to the buffer: 0.6 s of landing gives 0.48 s of hold, 0.58
  // s with both slopes.
  rush(out, rnd, { rise: 0.03, hold: 0.8 * over, fall: 0.07, low: 700, high: 4200, grain: 38, level: 0.09 });
  return out;
}

/** The bone gives way in jerks before it parts. */
function fracture(rnd: Random, jerks: number): Float32Array {
  const out = silence(0.6);
  const cracks: Touch[] = [{ at: 0.03, level: 1 }];
  // Jerks come 2 to 18 ms apart. The 3 added to the count keeps the last from fading to nothing:
  // with 9 jerks it still has a third of its level, with 5 a half.
  for (let k = 0, at = 0.034; k < jerks; k++, at += 0.002 + 0.016 * rnd()) {
    cracks.push({ at, level: 0.6 * uneven(rnd, 5) * (1 - k / (jerks + 3)) });
  }
  lay(out, struck(0.6, BONE, cracks, rnd), 0);
  lay(out, struck(0.6, TRUNK, [{ at: 0.03, level: 0.35 }], rnd), 0);
  // Every crack, the first included, gets a tick of noise at its own moment and in proportion to
  // its level, so the list must be complete by now.
  for (const { at, level } of cracks) {
    rush(out, rnd, { at, rise: 0.0002, fall: 0.003, low: 900, high: 8000, grain: 0, level: 0.4 * level });
  }
  squelch(out, rnd, 0.06, 0.2, 0.07);
  return out;
}

/** How deep, how hard, and what the blade meets. */
function stab(rnd: Random, { slice = 0.06, weight = 0.6, bone = 0, steel = 0.06, wet = 0.24 }): Float32Array {
  const out = silence(0.5);
  // The cloth noise rises for exactly this long and so peaks as the blade lands. All later layers
  // count from here.
  const hit = 0.012;
  rush(out, rnd, { at: 0, rise: hit, fall: 0.008, low: 1800, high: 9000, grain: 0, level: 0.16 }); // through cloth
  lay(out, struck(0.5, TRUNK, [{ at: hit, level: weight }], rnd), 0);
  lay(out, struck(0.5, SKIN, [{ at: hit, level: 0.6 * weight }], rnd), 0);
  lay(out, struck(0.5, BLADE, [{ at: hit, level: steel }], rnd), 0);
  // Bone is met 4 ms after the skin and again 9 ms later at half the level. Without bone the layer
  // is left out.
  if (bone > 0)
    lay(
      out,
      struck(
        0.5,
        BONE,
        [
          { at: hit + 0.004, level: bone },
          { at: hit + 0.013, level: 0.5 * bone },
        ],
        rnd,
      ),
      0,
    );
  // The length of the cut sets hold and fall alike: a slice of 0.1 s gives 40 ms of each.
  rush(out, rnd, {
    at: hit,
    rise: 0.004,
    hold: 0.4 * slice,
    fall: 0.4 * slice,
    low: 600,
    high: 4200,
    end: 1500,
    grain: 180,
    level: 0.62,
  });
  // Wetness starts 30 ms after the hit and outlasts a longer cut: a slice of 0.06 s ends it at
  // 0.162 s.
  squelch(out, rnd, hit + 0.03, hit + 0.09 + slice, wet);
  return out;
}

/**
 * `ring` is the level of the bat's own tone alone; the wall's or the body's share is fixed.
 */
function batOn(rnd: Random, what: 'wall' | 'body', ring: number): Float32Array {
  const out = silence(0.5);
  const wall = what === 'wall';
  lay(out, struck(0.5, BAT, [{ at: 0.004, level: ring }], rnd), 0);
  if (wall) {
    // The second, faint touch comes 46 to 66 ms after the blow.
    lay(
      out,
      struck(
        0.5,
        WALL,
        [
          { at: 0.004, level: 0.9 },
          { at: 0.05 + 0.02 * rnd(), level: 0.12 },
        ],
        rnd,
      ),
      0,
    );
    rush(out, rnd, {
      at: 0.004,
      rise: 0.0003,
      fall: 0.008,
      low: 400,
      high: 7500,
      end: 2500,
      grain: 0,
      level: 0.6,
    });
  } else {
    lay(out, struck(0.5, TRUNK, [{ at: 0.004, level: 1 }], rnd), 0);
    lay(out, struck(0.5, SKIN, [{ at: 0.004, level: 0.75 }], rnd), 0);
    const whole = { at: 0.004, rise: 0.001, fall: 0.05, low: 55, high: 600, end: 220, grain: 40, level: 0.9 };
    rush(out, rnd, whole); // the body takes the weight of the blow
    rush(out, rnd, {
      at: 0.004,
      rise: 0.0008,
      fall: 0.013,
      low: 300,
      high: 5000,
      end: 1300,
      grain: 0,
      level: 0.65,
    });
    rush(out, rnd, { at: 0.02, rise: 0.015, fall: 0.04, low: 700, high: 3800, grain: 90, level: 0.09 });
  }
  return out;
}

/** One swell each: what tells them apart is that they fall quiet before the next. */
const stabs = (rnd: Random) =>
  inARow(
    [0.05, 0.08, 0.04, 0.1, 0.06].map((slice) => stab(rnd, { slice, weight: 0.5 + 0.3 * rnd(), wet: 0.05 })),
    0.05,
  );

export const BODIES: Recipes = {
  bullet_hit_body: {
    // Three hits on bare flesh, then one on armour.
    play: (rnd) =>
      inARow(
        [false, false, false, true].map((armoured) => bulletHit(rnd, armoured)),
        0.12,
      ),
    loudness: -15.5,
  },
  body_fall_01: {
    play: (rnd) =>
      inARow(
        [0.3, 0.42, 0.24].map((over) => bodyFall(rnd, { length: 0.75, parts: 4, over, weight: 0.25 })),
        0.35,
      ),
  },
  body_fall_02: {
    play: (rnd) =>
      inARow(
        [0.45, 0.6, 0.35, 0.7, 0.5].map((over) => bodyFall(rnd, { length: 1.2, parts: 6, over, weight: 1 })),
        0.75,
      ),
  },
  bone_01: { play: (rnd) => fracture(rnd, 9) },
  bone_02: { play: (rnd) => fracture(rnd, 5) },
  stab: { play: (rnd) => stab(rnd, { slice: 0.07 }) },
  stab_02: { play: (rnd) => stab(rnd, { slice: 0.1, weight: 0.45, wet: 0.3 }) },
  stab_03: { play: (rnd) => stab(rnd, { slice: 0.05, weight: 0.75, bone: 0.25 }) },
  stab_hard: { play: (rnd) => stab(rnd, { slice: 0.06, weight: 1, bone: 0.6, steel: 0.22, wet: 0.2 }) },
  stab_allinone: { play: stabs },
  bat_hit: { play: (rnd) => batOn(rnd, 'wall', 0.8) },
  baseball_01: { play: (rnd) => batOn(rnd, 'body', 0.45), loudness: -14 },
  baseball_02: { play: (rnd) => batOn(rnd, 'body', 0.3), loudness: -14 },
};

export const make = makerOf(BODIES);
