/*
 * Drives `SpawnGear` over a `Map` that stands in for `localStorage`, from loading through stepping
 * and saving to a deleted vest.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { deleteCustom, setCustom } from '../../core/custom';
import { SpawnGear } from './gear';

afterEach(() => {
  vi.unstubAllGlobals();
});

test('slots and items go round, and the choice outlives the page with what others have stored in it', () => {
  const store = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => store.get(key) ?? null,
    setItem: (key: string, value: string) => store.set(key, value),
  });
  // Each field is checked by itself: the unknown head falls back to 'none' while the rest is kept.
  store.set('quv.spawnGear', '{"head":"nonsense","body":"police","hand":"ak","female":true}');
  const gear = new SpawnGear();
  expect([gear.head, gear.body, gear.slot]).toEqual(['none', 'police', null]);
  gear.slot = gear.nextSlot;
  gear.step(1);
  gear.slot = gear.nextSlot;
  gear.step(1);
  gear.slot = gear.nextSlot;
  gear.step(-1);
  expect([gear.head, gear.body, gear.hand, gear.nextSlot]).toEqual(['hardhat', 'military', 'shotgun', null]);
  // Every step saves, so a new object finds the choice; `worn` leaves out the hand.
  expect(new SpawnGear().worn).toEqual(['hardhat', 'military']);
  expect(JSON.parse(store.get('quv.spawnGear') ?? '')).toMatchObject({ hand: 'shotgun', female: true });

  setCustom('vest', { layers: ['steel', 'steel', 'steel'] });
  store.set('quv.spawnGear', '{"body":"custom"}');
  const own = new SpawnGear();
  expect(own.body).toBe('custom');
  // The getter looks the vest up at each read, so the same object changes without reloading.
  deleteCustom('vest');
  expect(own.body).toBe('none');
});
