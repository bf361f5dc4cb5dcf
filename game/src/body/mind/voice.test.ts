import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { S } from '../../core/settings';
import { addMind, mindHub } from './trial';

const sound = { screams: S.fx.screams, coughs: S.fx.coughs };

beforeEach(() => {
  S.fx.screams = S.fx.coughs = true;
  vi.spyOn(Math, 'random').mockReturnValue(0); // every chance comes true
});

afterEach(() => {
  Object.assign(S.fx, sound);
  vi.restoreAllMocks();
});

/** Somebody who is heard: the kinds of its screams, and 'stop' for each that was cut off. */
function heard() {
  const game = mindHub([]);
  const sounds: string[] = [];
  Object.assign(game.audio, {
    ctx: {},
    scream: (_at: unknown, _voice: string, kind: string) => {
      sounds.push(kind);
      return { stop: () => sounds.push('stop') };
    },
    cough: () => sounds.push('cough'),
  });
  const { h, b } = addMind(game);
  h.time = 10;
  return { h, b, sounds };
}

test('only agony cuts a scream short', () => {
  const { h, b, sounds } = heard();
  b._scream('pain');
  h.time += 2;
  b._scream('terror');
  expect(sounds).toEqual(['pain']);
  b._scream('agony');
  expect(sounds).toEqual(['pain', 'stop', 'agony']);
  h.phys.dead = true;
  b._screamTick();
  expect(sounds.at(-1)).toBe('stop');
});

test('a burst of hits brings few screams', () => {
  const { h, b, sounds } = heard();
  for (let n = 0; n < 12; n++) {
    h.time += 0.25;
    b._scrV = null; // the last one has faded
    b._scream('pain', 0.8, 0.5);
  }
  expect(sounds.length).toBeLessThanOrEqual(3);
});

test('smoke makes people cough, thicker smoke for longer', () => {
  const coughs = (r: number) => {
    const { b, h, sounds } = heard();
    h.game.fire.addPatch(0.5, 0, 0, 0, 1, 0, 5, { r });
    b._irritTick(0.6);
    h.game.fire.patches.length = 0;
    for (let t = 0; t < 15; t += 0.05) b._irritTick(0.05);
    return sounds.length;
  };
  expect(coughs(0.1)).toBe(0);
  const thin = coughs(0.6);
  expect(thin).toBeGreaterThan(1);
  expect(coughs(3)).toBeGreaterThan(thin);
});
