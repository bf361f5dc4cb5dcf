/*
 * Steps a Physiology through simulated time and checks what becomes of breath, oxygen and
 * swallowed water. The tests set the conditions by hand, advance in steps of at most 1/30 s, and
 * read the state after an update. Gasps and coughs come at random intervals, so limits and orders
 * are checked, not their exact times.
 */
import { expect, test } from 'vitest';
import { Physiology } from './physiology';

const STEP = 1 / 30;

/**
 * The callback runs after each update, while events that last a single step can still be seen.
 */
function run(p: Physiology, seconds: number, each?: () => void): void {
  for (let i = 0; i < seconds / STEP; i++) {
    p.update(STEP);
    each?.();
  }
}

function dive(p: Physiology, under: boolean): void {
  p.mouthUnder = under;
  p.faceUnder = under;
  p.hold = under;
}

test('drowning goes through its stages, and lungs and stores keep their limits', () => {
  const p = new Physiology(5000, 70);
  const stages: string[] = [];
  let sound = true;
  p.exertion = 0.5;
  dive(p, true);
  run(p, 600, () => {
    const stage = p.drownStage;
    // The spasm of the larynx comes only by chance, so it is left out; the stage that resumes
    // after it is not listed twice.
    if (stage !== 'laryngospasm' && stage !== stages.at(-1)) stages.push(stage);
    sound &&= p.o2L <= p.o2Max && p.paco2 <= 120 && p.lungAir >= 0.2 && p.lungWater <= 22 * 70;
  });
  expect(stages).toEqual(['surface', 'breathhold', 'aspirating', 'hypoxic', 'arrest']);
  expect(sound).toBe(true);
});

test('a good swimmer holds the breath longer', () => {
  const lasts = (skill: number) => {
    const p = new Physiology();
    p.skill = skill;
    p.exertion = 0.6; // carbon dioxide builds up before the oxygen runs low
    dive(p, true);
    let t = 0;
    while (!p.broke) {
      p.update(STEP);
      t += STEP;
    }
    return t;
  };
  // Carbon dioxide alone would take 56 s to force a gasp at skill 0 and 112 s at skill 1; falling
  // oxygen adds to the urge, so less than double is asked.
  expect(lasts(1)).toBeGreaterThan(1.2 * lasts(0));
});

test('the first breath after a dive is a deep gasp, and then all is well again', () => {
  const p = new Physiology();
  dive(p, true);
  run(p, 30);
  dive(p, false);
  p.update(STEP);
  expect(p.gaspEv).toBe(1);
  // The gasp fills the lungs to 4.4, and the same step already lets them sink by up to 5% of the
  // way to 2.9, to about 4.33.
  expect(p.lungAir).toBeGreaterThan(4.2);
  p.update(STEP);
  expect(p.gaspEv).toBe(0);
  run(p, 30);
  expect(p.drownStage).toBe('');
});

test.each(['neckPress', 'chestPress'] as const)(
  'in slow motion %s lasts from one substep to the next',
  (which) => {
    const p = new Physiology();
    for (let i = 0; i < 1000; i++) {
      if (i % 5 === 0) p[which] = 1; // physics makes every fifth step
      p.update(1 / 600);
    }
    expect(p.apneaT).toBeCloseTo(1000 / 600);
    // Without new presses the held one runs out within these steps, and the first breath sets
    // apneaT to 0.
    for (let i = 0; i < 10; i++) p.update(1 / 600);
    expect(p.apneaT).toBe(0);
  },
);

test('nobody holds the breath in air for good', () => {
  const p = new Physiology();
  p.hold = true;
  run(p, 150);
  expect(p.hold).toBe(false);
  expect(p.spo2).toBeGreaterThan(90);
});

test('half a lung is enough to be done with a dive, but not for a full saturation', () => {
  const p = new Physiology();
  // With the other lung whole, ventilation is about 0.525, which gives a saturation near 93.
  p.lungL = 0.05;
  dive(p, true);
  run(p, 20);
  dive(p, false);
  run(p, 120);
  expect(p.drownStage).toBe('');
  expect(p.spo2).toBeGreaterThan(88);
  expect(p.spo2).toBeLessThan(95);
});

test('thin air takes the mind within a minute or so, a mask gives it back', () => {
  const p = new Physiology();
  // Saturation now heads for about 25, too low to supply the brain.
  p.ambO2 = 0.2;
  run(p, 60);
  expect(p.conscious).toBeLessThan(0.3);
  p.oxygen = 1;
  run(p, 60);
  expect(p.conscious).toBeGreaterThan(0.6);
});

test('water from the lungs is coughed up, water from the stomach brought up', () => {
  const p = new Physiology();
  p.lungWater = 100;
  p.stomachWater = 400;
  let coughs = 0;
  let vomits = 0;
  run(p, 240, () => {
    if (p.coughEv === 1) coughs++;
    if (p.vomitEv) vomits++;
  });
  expect(coughs).toBeGreaterThan(5);
  expect(p.lungWater).toBe(0);
  // 400 ml shrink to 140, still above the limit of 120, then to 49.
  expect(vomits).toBe(2);
  expect(p.stomachWater).toBeLessThan(120);
});
