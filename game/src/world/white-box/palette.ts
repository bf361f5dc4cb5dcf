// palette.ts: colours of the pale indoor maps. Nearly everything is light grey; what carries colour stays light too.

export const PALE = {
  wall: 0xe3e5e6, // walls, ceilings, roofs
  wall2: 0xd4d7d9, // partitions, pillars, mullions
  trim: 0xc2c6c9, // trim, poles, grab bars, pen trays
  floor2: 0xcfd2d4,
  dark: 0x9ea3a7, // closed doors, legs of furniture
  green: 0x5f9a4e,
  leaf: 0x6fae5a,
  pot: 0xb98a62,
  yellow: 0xd8b23a, // warning lines
  seat: 0x8fb3cf,
  locker: 0xa9c4d6,
} as const;
