// descriptions.ts: a car in the words of the police.

import type { Car } from '../../cars/car';

/**
 * Puts a car into a short phrase, in English and Chinese. carWords gets the English colour word
 * from colourWord and uses that same word as the key into this table, so both languages name the
 * same colour.
 */
const CHINESE = {
  WHITE: '白色',
  SILVER: '銀色',
  GRAY: '灰色',
  BLACK: '黑色',
  BLUE: '藍色',
  MAROON: '酒紅色',
  RED: '紅色',
  GREEN: '綠色',
  BEIGE: '米色',
  BROWN: '棕色',
};

type ColourWord = keyof typeof CHINESE;

// biome-ignore format: a table
const WORDS: ReadonlyMap<number, ColourWord> = new Map([
  [0xe9e7e2, 'WHITE'], [0xd9d4c7, 'WHITE'], [0xbabdc0, 'SILVER'], [0x8d9296, 'GRAY'], [0x55595e, 'GRAY'],
  [0x26282c, 'BLACK'], [0x1f3559, 'BLUE'], [0x41505f, 'BLUE'], [0x2c3e50, 'BLUE'], [0x6e1c20, 'MAROON'],
  [0x7d1f2c, 'MAROON'], [0xa3242a, 'RED'], [0x34473a, 'GREEN'], [0xc4b496, 'BEIGE'], [0x6a5440, 'BROWN'],
]);

/**
 * Matches exact paint values, not near ones. A missing paintHex becomes 0, which the table lacks,
 * so it ends as GRAY too.
 */
export const colourWord = ({ paintHex }: Car): ColourWord => WORDS.get(paintHex ?? 0) ?? 'GRAY';

/** "Silver sedan", in both languages. */
export function carWords(car: Car): readonly [en: string, zh: string] {
  const word = colourWord(car);
  const { ev } = car.spec;
  const en = `${word[0]}${word.slice(1).toLowerCase()} ${ev ? 'EV crossover' : 'sedan'}`;
  return [en, `${CHINESE[word]}${ev ? '電動休旅' : '轎車'}`];
}
