/*
 * Plays sounds through the game's audio in a real browser and measures what reaches the two ears.
 * One server, browser and page serve all the tests. Each test passes a function to the page, where
 * `hear` takes a length in seconds, a callback that acts on the audio at the listed moments, a
 * setting and those moments; the samples or the audio's own state are then boiled down to a few
 * numbers and checked back here. The functions run in the page, so they can't reach variables of
 * this file: values go in as arguments, and results must survive being copied out.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { type Served, serveStage } from '../../../../tools/look/build-and-serve';
import { openPage } from '../../../../tools/look/open-page';

let served: Served;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  [served, browser] = await Promise.all([serveStage('sound'), launchBrowser()]);
  ({ page } = await openPage(browser, `${served.url}stage.html?silent=1`, 'stageAt'));
});
afterAll(async () => {
  await browser.close();
  await served.close();
});

test('a sound 34 m to the right comes late, from the right and dull; a pillar takes most of it', async () => {
  const [open, behind] = await page.evaluate(async () => {
    const { hear, powerAbove, rms, worldOf } = window.soundScene!;
    const blow = { pos: { x: 34, y: 1.6, z: 0 }, dur: 0.2, send: 0, jit: 0 };
    const listen = async (pillar: boolean) => {
      // The function stands in for the raycast: it gets origin and direction and gives the metres
      // to a wall. Only rays close to +x hit the pillar, at 10 m, which is between the ears and
      // the blow at 34 m.
      const world = worldOf((_x, _y, _z, dx) => (pillar && dx > 0.9 ? 10 : Number.POSITIVE_INFINITY));
      const { left, right, rate } = await hear(0.5, (a) => a.play(a.noise, blow), { world });
      const loud = Math.max(...right);
      return {
        delay: right.findIndex((x) => Math.abs(x) > 0.1 * loud) / rate,
        left: rms(left),
        right: rms(right),
        treble: powerAbove(right, rate, 9000),
        brilliance: powerAbove(right, rate, 3000),
      };
    };
    return [await listen(false), await listen(true)];
  });
  // The second argument may be a fraction: the difference must stay below half of 10 to the minus
  // 1.9, about 6.3 ms.
  expect(open.delay).toBeCloseTo(0.111, 1.9); // 99 ms, the limiter's 6 and the ears' 5
  expect(open.right).toBeGreaterThan(1.4 * open.left);
  expect(open.treble).toBeLessThan(0.2);
  expect(behind.right / open.right).toBeLessThan(0.4);
  expect(behind.brilliance).toBeLessThan(0.3 * open.brilliance);
});

test('a lone wall 30 m away answers after 0.175 s', async () => {
  const answer = await page.evaluate(async () => {
    const { hear, worldOf, camera } = window.soundScene!;
    // Of the level probes only the one along +x exceeds 0.99, as its neighbours have 0.71, so a
    // single echo tap opens. With no roof its level is 0.5 * 12 / 60 = 0.1, and its delay 60 / 343
    // = 0.175 s.
    const world = worldOf((_x, _y, _z, dx) => (dx > 0.99 ? 30 : Number.POSITIVE_INFINITY));
    const play = (a: Parameters<Parameters<typeof hear>[1]>[0], t: number) => {
      if (t === 0) a.listen(camera);
      else a.play(a.noise, { dur: 0.01, send: 0, echo: 1 });
    };
    // The clap waits 1.5 s because the tap glides to its level and delay with time constants of
    // 0.25 and 0.15 s; an earlier one would meet an unfinished echo.
    const { right, rate } = await hear(2, play, { world }, [0, 1.5]);
    // Skips the clap itself, which lasts 10 ms from 1.5 s on, so that the loudest sample left is
    // the echo's. The 0.06 s skipped are added to the delay again.
    const after = right.subarray(Math.round(1.56 * rate));
    const loud = Math.max(...after);
    return { loud, delay: 0.06 + after.findIndex((x) => x > 0.3 * loud) / rate };
  });
  expect(answer.loud).toBeGreaterThan(0.005);
  expect(answer.delay).toBeCloseTo(0.18, 1.9);
});

test('stopped time sinks the world to 0.45 of its level and takes its treble; it comes back', async () => {
  const levels = await page.evaluate(async () => {
    const { hear, rms } = window.soundScene!;
    const { left, rate } = await hear(
      6,
      (a, t) => {
        // Noise below 60 Hz has hardly any treble to lose, so the measured drop is that of the
        // level alone.
        if (t === 0) a.play(a.noise, { loop: true, lp: 60, jit: 0, send: 0 });
        else a.timeStop(t === 1);
      },
      {},
      [0, 1, 3.5],
    );
    // Half a second each from before the stop, 2 s after it and 2 s after its end, when the glides
    // have settled.
    return [0.5, 3, 5.5].map((t) => rms(left.subarray(t * rate, (t + 0.5) * rate)));
  });
  expect(levels[1] / levels[0]).toBeCloseTo(0.45, 1.3);
  expect(levels[2] / levels[0]).toBeCloseTo(1, 1);
});

test('while the world stands still what lasts is silent, but for a train; then it is as loud as before', async () => {
  const heard = await page.evaluate(async () => {
    const { hear, events, rms, camera } = window.soundScene!;
    const lasting = 'fire siren rocketMotor hum aedCharge deafen underWater rumble';
    const pos = { x: 0, y: 1.6, z: -1 };
    const heard: Record<string, number[]> = {};
    for (const name of lasting.split(' ')) {
      const { left, rate } = await hear(
        2.6,
        (a, t) => {
          // The standstill lasts from 0.8 s to the call at 1.7 s. The sounds are started once, at
          // 0, so what is heard at the end must have come back by itself.
          a.listen(camera, 0.01, t === 0.8);
          if (t > 0) return;
          if (name === 'underWater') a._uwBed(true);
          else events[name](a, pos);
        },
        {},
        [0, 0.8, 1.7],
      );
      // Each stretch of 0.3 s ends just as the next change comes, or with the recording, which
      // leaves the most time to settle.
      heard[name] = [0.5, 1.4, 2.3].map((t) => rms(left.subarray(t * rate, (t + 0.3) * rate)));
    }
    return heard;
  });
  const { rumble, ...others } = heard;
  expect(rumble[1] / rumble[0]).toBeCloseTo(1, 0);
  for (const [name, [before, still, after]] of Object.entries(others)) {
    // Without this a sound that had not started at all would seem to have fallen silent properly.
    expect(before, name).toBeGreaterThan(1e-4);
    expect(still / before, name).toBeLessThan(0.01);
    expect(after / before, name).toBeGreaterThan(0.3);
  }
});

test('a weak blast after a strong one does not give the hearing back', async () => {
  const muffled = await page.evaluate(async () => {
    const { hear } = window.soundScene!;
    const heard: number[] = [];
    await hear(
      4,
      (a, t) => {
        // The weaker blast comes while the strong one still muffles. At 1 s the filter must still
        // be within 5 Hz of 180, and by 3.5 s it must have opened beyond 1000.
        if (t === 0) a.deafen(0.8);
        else if (t < 1) a.deafen(0.16);
        else heard.push(a.muffle.frequency.value);
      },
      {},
      [0, 0.5, 1, 3.5],
    );
    return heard;
  });
  expect(muffled[0]).toBeCloseTo(180, -1);
  expect(muffled[1]).toBeGreaterThan(1000);
});

test('a voice that is stopped during its planned fade does not rise again', async () => {
  const [before, after] = await page.evaluate(async () => {
    const { hear, rms } = window.soundScene!;
    let voice: { stop(fade?: number): void } | null = null;
    const { left, rate } = await hear(
      1,
      (a, t) => {
        if (t === 0) voice = a.play(a.noise, { dur: 0.45, fade: 0.4, send: 0, jit: 0 });
        else voice?.stop(0.3);
      },
      {},
      [0, 0.35],
    );
    return [0.31, 0.36].map((t) => rms(left.subarray(t * rate, (t + 0.04) * rate)));
  });
  expect(after).toBeLessThan(before);
});

test('a crowd of sounds keeps to its limits, and gives everything back', async () => {
  const counts = await page.evaluate(async () => {
    const { hear } = window.soundScene!;
    const counts: number[][] = [];
    let audio: Parameters<Parameters<typeof hear>[1]>[0] | null = null;
    await hear(
      2,
      (a, t) => {
        audio = a;
        const pos = { x: 3, y: 1.6, z: 0 };
        if (t === 0) for (let n = 0; n < 80; n++) a.play(a.noise, { pos });
        counts.push([a.voices.filter(({ stopped }) => !stopped).length, a._hrtf]);
      },
      {},
      [0, 1.5],
    );
    // TypeScript does not see the assignment inside the callback and takes the variable for null
    // here, hence the cast.
    const a = audio as Audio | null;
    for (let n = 0; n < 1000 && a?.voices.length; n++) await new Promise((done) => setTimeout(done, 10)); // they tell later
    // Falls back to -1, not 0, so that an audio that was never handed over fails the test.
    counts.push([a?.voices.length ?? -1, a?._hrtf ?? -1]);
    return counts;
    type Audio = Parameters<Parameters<typeof hear>[1]>[0];
  });
  expect(counts[0]).toEqual([56, 14]);
  expect(counts.at(-1)).toEqual([0, 0]);
});

test.each([
  { key: 'gun', later: true },
  { key: 'scr', later: false }, // a scream close by goes on
])(
  'where as many "$key" sound as may, one far away is heard only once the nearest have died away',
  async ({ key, later }) => {
    const heard = await page.evaluate(async (key) => {
      const { hear } = window.soundScene!;
      const heard: boolean[] = [];
      const shot = { key, max: 3 };
      await hear(
        0.6,
        (a, t) => {
          // These three have no position, so they count as close. The far one is tried at 0.1 and
          // 0.4 s, and null means that it was turned away.
          if (t === 0) for (let n = 0; n < 3; n++) a.play(a.noise, shot);
          else heard.push(a.play(a.noise, { ...shot, pos: { x: 22, y: 1.6, z: 0 } }) !== null);
        },
        {},
        [0, 0.1, 0.4],
      );
      return heard;
    }, key);
    expect(heard).toEqual([false, later]);
  },
);

test.each([
  { ears: 'plain panning', hrtf: false },
  { ears: 'real ears', hrtf: true },
])(
  'with $ears a step in the open on the right sounds the same, whatever wall and side the way had that it takes over',
  async ({ hrtf }) => {
    const [first, second] = await page.evaluate(async (hrtf) => {
      const { hear, powerAbove, rms, worldOf } = window.soundScene!;
      const step = { dur: 0.2, lp: 4000, jit: 0, hrtf, key: 'step', max: 6 };
      const noise = Float32Array.from({ length: 24_000 }, () => 2 * Math.random() - 1); // both times the same
      const listen = async (earlier: boolean) => {
        let wall = 1; // m
        let ways = 0;
        let last: { stop(fade: number): void; ch: { free(): void } } | null = null;
        // The moments are compared exactly, so they must be the same numbers as in the list given
        // to `hear`.
        const play: Parameters<typeof hear>[1] = (a, t) => {
          if (t === 0) a.noise.copyToChannel(noise, 0);
          if (t === 0.1 && earlier)
            last = a.play(a.noise, { ...step, gain: 0.1, pos: { x: -9, y: 1.6, z: 0 } });
          if (t === 0.2) last?.stop(0.05);
          if (t !== 0.8) return;
          // Freed before the new step is played, so that its way lies ready to be taken over, and
          // counted before the step takes it: 1 with an earlier sound, 0 without.
          last?.ch.free();
          ways = a._kept.flat().length;
          // The world reads this variable at each ray, so the wall is gone for the new step but
          // was there for the earlier one.
          wall = Number.POSITIVE_INFINITY;
          a.play(a.noise, { ...step, pos: { x: 3, y: 1.6, z: 0 } });
          last?.stop(0.01); // whoever still holds the old one changes nothing
        };
        const world = worldOf(() => wall);
        const { left, right, rate } = await hear(1.1, play, { world }, [0, 0.1, 0.2, 0.8]);
        const heard = [left, right].map((ear) => ear.subarray(0.8 * rate));
        const begins = heard.map((ear) => rms(ear.subarray(0.02 * rate, 0.05 * rate)));
        return {
          ways,
          levels: [...heard.map(rms), powerAbove(heard[1], rate, 2000)],
          side: begins[1] / begins[0], // real ears would glide here from the last sound's
        };
      };
      return [await listen(false), await listen(true)];
    }, hrtf);
    expect([first.ways, second.ways]).toEqual([0, 1]);
    second.levels.forEach((level, k) => {
      expect(level / first.levels[k]).toBeCloseTo(1, 0.8);
    });
    // The logarithm treats a shift to either side alike: the ratio may be off by a factor of about
    // 1.17 at most.
    expect(Math.log(second.side / first.side)).toBeCloseTo(0, 0.5);
  },
);

test('from the hall into a corner room, the hall falls silent and the room answers', async () => {
  const rooms = await page.evaluate(async () => {
    const { hear, worldOf, camera } = window.soundScene!;
    let [walls, ceiling] = [20, 10]; // m
    // Walls at 20 m are far beyond the 12.5 m where the share of the small room reaches 0, so all
    // goes to the hall. At 4 m the room gets 1 - 0.5 / 9 = 0.944 and the hall the remaining 0.056.
    const world = worldOf((_x, _y, _z, _dx, dy) => (dy > 0.9 ? ceiling : walls));
    const heard: number[][] = [];
    const listen: Parameters<typeof hear>[1] = (a, t) => {
      if (t === 2) [walls, ceiling] = [4, 2.5];
      a.listen(camera, 1);
      heard.push([a.env.hall, a.env.room, a.rvHall.stage.gain.value, a.rvRoom.stage.gain.value]);
    };
    await hear(4.5, listen, { world }, [0, 2, 4]);
    return heard;
  });
  expect(rooms[0].slice(0, 2)).toEqual([1, 0]);
  // Read at 2 s, when the new target has just been set: the gain still shows the hall. Two more
  // seconds are five time constants of 0.4 s, enough to leave under 1 % of the way.
  expect(rooms[1][2]).toBeCloseTo(0.75, 1);
  expect(rooms[2][0]).toBeCloseTo(0.056, 3);
  expect(rooms[2][1]).toBeCloseTo(0.944, 3);
  expect(rooms[2][2]).toBeLessThan(0.1);
  expect(rooms[2][3]).toBeGreaterThan(0.75);
});

test('two seconds after the last flame, horn, train and dive none of their sources is left', async () => {
  const running = await page.evaluate(async () => {
    const { hear, worldOf, camera } = window.soundScene!;
    let flood = 1; // m above the ears
    const world = worldOf(() => Number.POSITIVE_INFINITY);
    if (world) world.waterDepth = () => flood;
    const fire = { patches: [{ x: 2, y: 0, z: 0, r: 1 }], game: { cars: [] } };
    const counts: number[] = [];
    const live: Parameters<typeof hear>[1] = (a, t) => {
      if (t < 1) {
        a.carHorn(true);
        a.rumble(1);
      } else {
        // From 1 s on nothing asks for the rumble any more, so it has to end by itself, while the
        // others are told to. At 2.4 s all five are still held; at 3.2 s none may be.
        flood = -1;
        fire.patches.length = 0;
        a.carHorn(false);
      }
      a.flame(t < 1 ? 1 : 0);
      a.fireTick(fire, []);
      a.listen(camera, 0.01);
      counts.push([a._fire, a._flame, a._horn, a._rumble, a._uw].filter(Boolean).length);
    };
    await hear(3.5, live, { world }, [0, 0.5, 1, 2.4, 3.2]);
    return counts;
  });
  expect(running).toEqual([5, 5, 5, 5, 0]);
});

test('light audio does without the ears, echoes and two of three rooms, and still answers', async () => {
  const [full, light] = await page.evaluate(async () => {
    const { hear, rms, worldOf, camera } = window.soundScene!;
    const world = worldOf(() => 20);
    const play = async (lite: boolean) => {
      let counts: number[] = [];
      const clap: Parameters<typeof hear>[1] = (a, t) => {
        if (t === 0) a.listen(camera);
        else a.play(a.noise, { pos: { x: 3, y: 1.6, z: 0 }, dur: 0.02, send: 1, echo: 1 });
        counts = [a._hrtf, a.taps.length, a.reverbs.length];
      };
      const { left, rate } = await hear(2.5, clap, { world, lite }, [0, 1.5]);
      // Starts 80 ms after the clap has ended, so only the room is heard. The full audio also has
      // echoes here, back from 20 m after 40 / 343 = 0.117 s, so the light one need not be as
      // loud.
      return { counts, tail: rms(left.subarray(1.6 * rate, 1.9 * rate)) };
    };
    return [await play(false), await play(true)];
  });
  expect(full.counts).toEqual([1, 8, 3]);
  expect(light.counts).toEqual([0, 0, 1]);
  expect(light.tail).toBeGreaterThan(0.3 * full.tail);
});

test.each([
  { what: 'comes in time: it is heard as soon as it is there', ready: 0.2, from: 0.2 },
  { what: 'comes late: another shot stands in after a quarter second', ready: 0.6, from: 0.35 },
])('a shot whose recording $what, and only once', async ({ ready, from }) => {
  const shot = await page.evaluate(async (moment) => {
    const { hear } = window.soundScene!;
    let decoded = () => {};
    const { left, rate } = await hear(
      1.5,
      (a, t) => {
        if (t < moment) {
          // A promise runs its function at once, so `decoded` is the real resolver before the shot
          // asks for the recording, which then stays pending until the second moment.
          a._dec.set('ak_fire', new Promise((done) => (decoded = done)));
          a.gunshot(1, { kind: 'rifle' });
        } else {
          // The recording is stored before the promise resolves, so whoever waited for it finds it
          // there.
          a.samples.set('ak_fire', a.noise);
          decoded();
        }
      },
      {},
      [0.1, moment],
    );
    const loud = (k: number) => left.findIndex((x) => Math.abs(x) > k) / rate;
    return { start: loud(0.05), lasts: left.findLastIndex((x) => Math.abs(x) > 0.05) / rate - loud(0.05) };
  }, ready);
  expect(shot.start).toBeCloseTo(from, 1);
  expect(shot.lasts).toBeLessThan(0.65); // the stand-in for a recording is half a second of noise
});

test('the hidden tune takes the horn over without a click', async () => {
  const [held, leaving, between] = await page.evaluate(async () => {
    const { hear, rms } = window.soundScene!;
    const { left, rate } = await hear(
      1,
      (a, t) => {
        if (t < 0.5) a.carHorn(true, null, 'ev');
        else a.carHornSong();
      },
      {},
      [0.1, 0.5],
    );
    // All three lie after the takeover at 0.5 s. A horn cut off at once would have nothing left at
    // 62 ms, while by 140 ms it must be nearly gone.
    return [0.53, 0.562, 0.64].map((t) => rms(left.subarray(t * rate, (t + 0.01) * rate)));
  });
  expect(leaving).toBeGreaterThan(0.2 * held);
  expect(between).toBeLessThan(0.1 * held);
});
