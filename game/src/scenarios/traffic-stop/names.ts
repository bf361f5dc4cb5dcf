// names.ts: what the driver is called.

import type { Human } from '../../body/human/human';
import { oneOf } from '../../core/random';
import { getLang } from '../../core/text';

/**
 * Draws a random name for a person, from lists split by the game's language and by sex.
 */
const ENGLISH = {
  men: ['Marcus Bell', 'Kevin Ortega', 'Tyler Novak', 'Derek Holloway', 'Samuel Grant'],
  women: ['Dana Whitfield', 'Renee Coleman', 'Angela Price', 'Monica Reyes', 'Heather Lindqvist'],
};
const CHINESE = {
  men: ['陳建宏', '黃志偉', '李俊傑', '吳明哲', '蔡宗翰'],
  women: ['林雅婷', '張淑芬', '王怡君', '劉佩珊', '楊惠如'],
};

export function drawName({ yoxiData }: Human): string {
  const names = getLang() === 'zh' ? CHINESE : ENGLISH;
  // Only a sex of 1 picks from the women; missing yoxiData falls to the men.
  return oneOf(yoxiData?.sex === 1 ? names.women : names.men);
}
