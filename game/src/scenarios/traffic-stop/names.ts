// names.ts: what the driver is called, and what his plate says.

import { oneOf } from '../../core/random';
import { getLang } from '../../core/text';

const ENGLISH = [
  ...['Marcus Bell', 'Dana Whitfield', 'Kevin Ortega', 'Renee Coleman', 'Tyler Novak', 'Angela Price'],
  ...['Derek Holloway', 'Monica Reyes', 'Samuel Grant', 'Heather Lindqvist'],
];
const CHINESE = [
  ...['陳建宏', '林雅婷', '黃志偉', '張淑芬', '李俊傑', '王怡君'],
  ...['吳明哲', '劉佩珊', '蔡宗翰', '楊惠如'],
];
const LETTERS = 'ABCDEFGHJKLMNPRSTUVWXYZ'; // none that looks like a figure

export const drawName = (): string => oneOf(getLang() === 'zh' ? CHINESE : ENGLISH);

export function drawPlate(): string {
  const letter = () => LETTERS[Math.floor(Math.random() * LETTERS.length)];
  return `${letter()}${letter()}-${1000 + Math.floor(9000 * Math.random())}`;
}
