// tables.ts: what a designed person is made of: its record, and the choices for each of its fields.

/** Whole numbers but for height and weight: which entry of a table, or how many steps a feature is moved. */
export interface YoxiData {
  face: number;
  skin: number;
  hair: number;
  hairCol: number;
  brow: number;
  browY: number;
  browX: number;
  browS: number;
  browR: number;
  eye: number;
  eyeY: number;
  eyeX: number;
  eyeS: number;
  eyeR: number;
  nose: number;
  noseY: number;
  noseS: number;
  mouth: number;
  mouthY: number;
  mouthS: number;
  ear: number;
  earY: number;
  earS: number;
  height: number; // of 1.75 m
  weight: number; // 0 thin, 0.5 like everybody, 1 heavy
  shirt: number;
  pants: number;
  mask: number; // 1: wears the player's photo on the face
  voice: number; // 0 male, 1 female
  sex: number; // of the body, likewise
}

/** In the order in which the fields are stored. */
export const STANDARD: Readonly<YoxiData> = {
  face: 0,
  skin: 2,
  hair: 2,
  hairCol: 1,
  brow: 0,
  browY: 0,
  browX: 0,
  browS: 0,
  browR: 0,
  eye: 0,
  eyeY: 0,
  eyeX: 0,
  eyeS: 0,
  eyeR: 0,
  nose: 0,
  noseY: 0,
  noseS: 0,
  mouth: 0,
  mouthY: 0,
  mouthS: 0,
  ear: 0,
  earY: 0,
  earS: 0,
  height: 1,
  weight: 0.5,
  shirt: 0,
  pants: 0,
  mask: 0,
  voice: 0,
  sex: 0,
};

export const HAIRS = [
  ...['bald', 'buzz', 'crop', 'spiky', 'bob', 'long'],
  ...['ponytail', 'bun', 'afro', 'mohawk', 'sweep', 'pigtails'],
] as const;

// 24-bit colours
export const SKINS = [0xf6d6b8, 0xf1cfae, 0xe3bc9c, 0xd6a986, 0xcc9d77, 0xa4714e, 0x8a5a3c, 0x5e3c28];
export const HAIR_COLS = [
  ...[0x0e0e0e, 0x241910, 0x4a3020, 0x7a5232, 0xb08850],
  ...[0xd8c08a, 0x6b6b6b, 0xd9d9d9, 0x8a2f1a, 0x2c3e8a],
];
export const SHIRTS = [
  ...[0xc8231e, 0xe0701c, 0xf0d23a, 0x7cc23a, 0x23803c, 0x2a4fb8],
  ...[0x4ab8e0, 0xe86a9a, 0x7a3a9c, 0x6a4424, 0xf0f0f0, 0x202020],
];
export const PANTS = [
  ...[0x2f3a4f, 0x1c1c1e, 0x5a4a38, 0x9a8a68, 0x3a5a8a],
  ...[0x4a5a34, 0x6a6a6e, 0xe8e4da, 0x2a4a34],
];

/** How many steps a feature may be moved either way, by the last letter of the field: up, apart, larger, turned. */
export const ADJ: Readonly<Record<string, number>> = { y: 6, x: 4, s: 4, r: 4 };

/** The smallest adult, of 1.75 m: 165 cm. */
export const LEAST_HEIGHT = 0.94;
export const H_GAME = [LEAST_HEIGHT, 1.1] as const;
export const H_FREE = [LEAST_HEIGHT, 1.45] as const;

/** The developer's own looks. */
export const DEV_YOXI: Readonly<YoxiData> = {
  ...STANDARD,
  face: 1,
  hairCol: 0,
  brow: 5,
  browR: 2,
  eye: 7,
  eyeS: 4,
  nose: 2,
  noseY: -2,
  noseS: -2,
  mouth: 5,
  mouthY: 3,
  mouthS: 2,
  ear: 4,
  height: 171 / 175,
  weight: 0.48,
  shirt: 3,
  pants: 8,
};
