// shops.ts: the shops that a street can have. A street takes them in chance order.

/** The short name is for the small sign that stands out from the wall. Without one the shop has none. */
export interface Shop {
  /**
   * The fields from here to `sub` bear names and meanings that a board's drawer also reads, except
   * that it takes its main line from `text`.
   */
  name: string;
  bg: string;
  fg: string;
  /**
   * A key of `FONT`. Another string would be taken as a list of families itself.
   */
  font: string;
  weight: number;
  /**
   * When it is empty, a board centres the name and makes it larger.
   */
  sub: string; // second line, may be empty
  short: string; // may be empty
}

/**
 * Columns go by position. The compiler tells a number from a string, but two swapped strings, such
 * as `bg` and `fg`, pass unnoticed. Empty strings hold the place of a missing text: INSURANCE has
 * no short name, and BANK neither that nor a second line.
 */
const ROWS: readonly (readonly [
  name: string,
  bg: string,
  fg: string,
  font: string,
  weight: number,
  sub: string,
  short: string,
])[] = [
  ['CAFE', '#2d3a32', '#efe9dc', 'serif', 700, 'ESPRESSO  ·  PASTRY', 'CAFE'],
  ['PHARMACY', '#f2f2f0', '#1f6b3a', 'sans', 800, 'OPEN 24 HOURS', 'Rx'],
  ['LAUNDROMAT', '#1f3a5c', '#f2f2f2', 'sans', 800, 'COIN  ·  WASH  ·  FOLD', 'WASH'],
  ['DELI', '#7a1d1f', '#f4efe4', 'serif', 700, 'SANDWICHES  ·  COLD CUTS', 'DELI'],
  ['BARBER SHOP', '#121315', '#e8e2d2', 'serif', 700, 'WALK-INS WELCOME', 'BARBER'],
  ['LIQUOR', '#c8141e', '#ffffff', 'black', 900, 'BEER  ·  WINE  ·  SPIRITS', 'LIQUOR'],
  ['MARKET', '#2a5934', '#f1f1ea', 'sans', 800, 'FRESH PRODUCE', 'MARKET'],
  ['NAILS & SPA', '#efe6e9', '#7a3047', 'serif', 700, '', 'NAILS'],
  ['PAWN SHOP', '#d9b23a', '#151515', 'black', 900, 'WE BUY GOLD', 'PAWN'],
  ['TAQUERIA', '#c4621c', '#fff6e6', 'sans', 800, 'TACOS  ·  BURRITOS', 'TACOS'],
  ['PIZZA', '#f3efe6', '#a3242a', 'black', 900, 'BY THE SLICE', 'PIZZA'],
  ['BOOKS', '#3d2f26', '#eadfcc', 'serif', 700, 'USED & RARE', 'BOOKS'],
  ['HARDWARE', '#d8d9db', '#1d1f22', 'sans', 800, 'TOOLS  ·  KEYS  ·  PAINT', 'KEYS'],
  ['NOODLE BAR', '#151719', '#e8b04a', 'sans', 800, '', 'RAMEN'],
  ['DONUTS', '#f2d5dc', '#5b2a35', 'black', 900, '', 'DONUTS'],
  ['PHONE REPAIR', '#1a4f8a', '#ffffff', 'sans', 800, 'SCREENS  ·  BATTERIES', 'REPAIR'],
  ['DENTAL CLINIC', '#f2f4f5', '#2f5f8f', 'sans', 700, '', 'DENTAL'],
  ['INSURANCE', '#232a33', '#f0f0f0', 'sans', 700, 'AUTO  ·  HOME  ·  LIFE', ''],
  ['DRY CLEANING', '#e6ecef', '#24384f', 'sans', 800, 'SAME DAY', 'CLEAN'],
  ['FITNESS', '#151515', '#d63a2a', 'black', 900, '', 'GYM'],
  ['HOTEL', '#2b2522', '#e9d9b8', 'serif', 700, '', 'HOTEL'],
  ['BANK', '#1c2b3a', '#e8e8e8', 'serif', 700, '', ''],
  ['BAKERY', '#efe4cf', '#6a3b1f', 'serif', 700, 'BREAD  ·  CAKES', 'BREAD'],
  ['TATTOO', '#111111', '#e9e9e9', 'black', 900, '', 'INK'],
  ['THRIFT STORE', '#2e5266', '#f2efe6', 'sans', 800, '', 'THRIFT'],
  ['FLORIST', '#f1efe8', '#3f6b3a', 'serif', 700, 'FLOWERS & PLANTS', 'FLOWERS'],
  ['CHECK CASHING', '#f3d03e', '#1a1a1a', 'black', 900, 'NO ACCOUNT NEEDED', '$'],
  ['DINER', '#a3242a', '#ffffff', 'black', 900, 'BREAKFAST ALL DAY', 'EAT'],
  ['OPTICAL', '#f2f2f2', '#1f2f45', 'sans', 700, 'EYE EXAMS', 'EYES'],
  ['PET SUPPLY', '#3b6d8f', '#ffffff', 'sans', 800, '', 'PETS'],
];

/**
 * Made once, when the module loads, in the order of the rows. The list is readonly but the shops
 * in it aren't: whoever changes a field changes it for all who use that shop.
 */
export const SHOPS: readonly Shop[] = ROWS.map(([name, bg, fg, font, weight, sub, short]) => {
  // The names taken from the row must stay in the order of its columns. The first row becomes a
  // shop with `name` CAFE, `font` serif, `weight` 700 and `short` CAFE.
  return { name, bg, fg, font, weight, sub, short };
});
