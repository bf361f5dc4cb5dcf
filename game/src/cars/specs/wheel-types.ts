// wheel-types.ts: what else a car may roll on, and how that changes it.

export const WHEEL_TYPES = ['stock', 'runflat', 'spike', 'heavy'] as const;

export type WheelType = (typeof WHEEL_TYPES)[number];

export interface WheelEffect {
  readonly pop: number; // x chance of a blowout, and wear
  readonly rf: number; // a run-flat tyre never gets flatter; 0 ordinary
  readonly spike: number; // 1: rims that cut
  readonly mass: number; // kg more for each wheel
}

export const WHEEL_EQ: Readonly<Record<WheelType, WheelEffect>> = {
  stock: { pop: 1, rf: 0, spike: 0, mass: 0 },
  runflat: { pop: 0.4, rf: 0.3, spike: 0, mass: 8 },
  spike: { pop: 0.9, rf: 0, spike: 1, mass: 18 },
  heavy: { pop: 0.55, rf: 0, spike: 0, mass: 300 },
};
