// descriptions.ts: a car in the words of the police.

import type { Car } from '../../cars/car';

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

/** By paint. */
const WORDS: Readonly<Record<number, ColourWord>> = {
  ...{ 15329250: 'WHITE', 12238272: 'SILVER', 9278102: 'GRAY', 5593438: 'GRAY', 2500652: 'BLACK' },
  ...{ 2045273: 'BLUE', 7216160: 'MAROON', 10691626: 'RED', 3426106: 'GREEN', 12891286: 'BEIGE' },
  ...{ 6968384: 'BROWN', 4280415: 'BLUE', 2899536: 'BLUE', 8199980: 'MAROON', 14275783: 'WHITE' },
};

export const colourWord = ({ paintHex }: Car): ColourWord => WORDS[paintHex ?? 0] ?? 'GRAY';

/** "Silver sedan", in both languages. */
export function carWords(car: Car): readonly [en: string, zh: string] {
  const word = colourWord(car);
  const { ev } = car.spec;
  const en = `${word[0]}${word.slice(1).toLowerCase()} ${ev ? 'EV crossover' : 'sedan'}`;
  return [en, `${CHINESE[word]}${ev ? '電動休旅' : '轎車'}`];
}
