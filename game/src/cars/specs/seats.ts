// seats.ts: who can sit where.

import type { CarDesign, SeatSlot } from './spec';

/** Distances along the bus of its double seats. */
export const BUS_ROWS = {
  left: [2.5, 1.7, 0.9, 0.1, -0.7, -1.5, -3.6, -4.4],
  right: [2.5, 1.7, -0.7, -1.5, -3.6, -4.4], // none beside the middle door
} as const;

const SEAT_TOP = 0.95; // m, in a bus
const BENCH_TOP = 1.11;

/** Two in front, three in the back. The electric car has the sedan's cabin, stretched. */
export function carSeats({ int }: CarDesign): SeatSlot[] {
  const { sx, sz, oz, dy } = int ?? { sx: 1, sz: 1, oz: 0, dy: 0 };
  const at = (x: number, y: number, z: number) => ({ x: x * sx, y: y + dy, z: z * sz + oz });
  return [
    { ...at(0.37, 0.5, 0.1), low: 1, driver: true },
    { ...at(-0.37, 0.5, 0.1), low: 1 },
    { ...at(0.42, 0.48, -0.74), low: 2 },
    { ...at(0, 0.48, -0.74), low: 2 },
    { ...at(-0.42, 0.48, -0.74), low: 2 },
  ];
}

/** The driver's comes last. */
export function busSeats(): SeatSlot[] {
  const row = (xs: readonly number[], y: number, z: number) => xs.map((x) => ({ x, y, z }));
  return [
    ...BUS_ROWS.left.flatMap((z) => row([0.5, 0.94], SEAT_TOP, z)),
    ...BUS_ROWS.right.flatMap((z) => row([-0.94, -0.5], SEAT_TOP, z)),
    ...row([-0.88, -0.44, 0, 0.44, 0.88], BENCH_TOP, -5.25),
    { x: 0.6, y: 1.13, z: 4.98, driver: true },
  ];
}
