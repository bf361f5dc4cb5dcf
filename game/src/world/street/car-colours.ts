// car-colours.ts: the paint of ordinary cars on the road, and their rims.

export const CAR_COLORS: readonly number[] = [
  0xe9e7e2, 0xbabdc0, 0x8d9296, 0x55595e, 0x26282c, 0x1f3559, 0x6e1c20, 0xa3242a, 0x34473a, 0xc4b496,
  0x6a5440, 0x41505f, 0x2c3e50, 0x7d1f2c, 0xd9d4c7,
];

/** Bright and dark silver. */
export const RIMS: readonly number[] = [0xa7abb0, 0xb9bcc0, 0x8e9196];
