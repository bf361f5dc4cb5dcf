// repeatable.ts: every test draws the same chances in every run, so that a red one stays red until it is mended.

import { register } from 'node:module';
import { beforeEach } from 'vitest';
import { randomizer } from '../../game/src/core/random';

register('./counted-ids.mjs', import.meta.url);

const draw = () => {
  Math.random = randomizer(2147);
};

draw(); // for what the test files make while they load
beforeEach(draw);
