/*
 * Checks that preparing a map yields that same map on success and the lab on rejection.
 */
import { expect, test, vi } from 'vitest';
import { emptyCourse } from '../course';
import { lab } from './lab/lab';
import { prepared } from './maps';

test('a map is built when it has what it needs, and the lab in place of one that fails', async () => {
  // The failure is reported through console.error, so this spy both silences and records it.
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  const map = { id: 'far', build: emptyCourse, prepare: vi.fn(async () => {}) };
  expect(await prepared(map)).toBe(map);
  expect(map.prepare).toHaveBeenCalled();
  map.prepare.mockRejectedValue(new Error('offline'));
  expect(await prepared(map)).toBe(lab);
  expect(told).toHaveBeenCalled();
});
