// mirrored.ts: where things of the drawn picture are on the page, which may show it the other way round.

import { S } from './settings';

/** x that what is drawn over the picture has to be multiplied by, from the middle. */
export const across = (): 1 | -1 => (S.debug.mirror ? -1 : 1);
