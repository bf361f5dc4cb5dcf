/*
 * Checks that held wounds and stains appear after four seconds although nothing reports them
 * ready. Two clocks are involved: stains count the seconds given to flush(), marks on skin wait
 * for a timer, so the test moves each by itself.
 */
import { DoubleSide, MeshStandardMaterial } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { trialWorld } from '../body/ragdoll/trial';
import { showMarks } from '../body/skin/marked';
import { BloodSurface } from '../fx/paint/blood-surface';
import { BR } from '../fx/paint/brushes';
import { passesOf } from '../fx/paint/passes';
import { holdWounds } from './warm-up';

beforeEach(() => {
  // Must come before holdWounds(), or its timer would run on real time.
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('wounds and stains of the first seconds are seen after four seconds, ready or not', () => {
  const surf = new BloodSurface(null, trialWorld());
  const skin = new MeshStandardMaterial();
  const waitingStains = (seconds: number) => {
    surf.flush(seconds);
    return passesOf(surf).passAdd.n;
  };
  holdWounds({ surf });
  surf.flush(5); // nothing waits yet
  showMarks(skin, true);
  surf.paint(0.25, 0, 0.25, 0, 1, 0, BR.DROP, 0.01, 0.01, 1, 0, 0, 1, 0.5);
  // The 5 s flushed before the stain don't count. 3.9 + 0.2 s passes the limit of 4 s, yet the
  // stain still waits in that flush and goes with the next.
  expect([waitingStains(3.9), waitingStains(0.2)]).toEqual([1, 1]);
  expect(skin.defines).not.toHaveProperty('MARKED');
  vi.advanceTimersByTime(4000);
  expect(waitingStains(0.1)).toBe(0);
  expect(skin.defines).toHaveProperty('MARKED');
  expect(skin.side).toBe(DoubleSide);
});
