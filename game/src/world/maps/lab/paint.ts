// paint.ts: the colours of the lab. Grey rooms, so that whatever happens in them stands out.

export const PAINT = {
  wall: 0xb9bdbf,
  concrete: 0x8e9396,
  paleConcrete: 0xa3a7a9,
  outerWall: 0xa9adaf,
  frame: 0x6f7880, // legs, shelves, posts
  dark: 0x5d6266, // pillars, gantry, tunnel floors
  tunnel: 0x55595c,
  crate: 0x9c7a52,
  basin: 0x9fc3c8,
  basinWall: 0xc9cbc6,
  ramp: 0x8d9295,
  chair: 0x2f4f7a,
  chairLegs: 0x5f666c,
  schoolDesk: 0xb48a5e,
  desk: 0xa58360,
  bench: 0x7fa7c9,
  cabinet: 0x9aa0a4,
  door: 0xd8d2c4,
  platform: 0x9a9d98,
  edgeLine: 0xc9a227,
  step: 0x8f9499,
  tower: 0xb8b2a6,
  red: 0xc8141e, // what can be pressed, and edges to fall from
  firingLine: 0xf2f2f2,
  bayLine: 0xe8e8e8,
} as const;
