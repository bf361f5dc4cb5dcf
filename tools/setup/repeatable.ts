// repeatable.ts: every test draws the same chances in every run, so that a red one stays red until it is mended.

import { register } from 'node:module';
import { beforeEach } from 'vitest';
import { sameChances } from './same-chances';

register('./counted-ids.mjs', import.meta.url);
sameChances(); // for what the test files make while they load
beforeEach(sameChances);
