// front-gear.ts: what a car may carry on its nose. Only cars take it, not buses.

export const GEAR_TYPES = ['stock', 'pushbar', 'bullbar', 'plow', 'spike', 'ramp'] as const;

export type GearType = (typeof GEAR_TYPES)[number];

export interface GearEffect {
  readonly add: number; // m that the car grows ahead
  readonly crush: number; // share of a frontal crash's dents that the car still takes
  readonly imp: number; // x harm to people
  readonly abs: number; // m of a dent that it swallows whole
  readonly guard?: boolean; // spares the headlights
  readonly lift?: boolean; // scoops people up and aside
  readonly spike?: boolean;
  readonly ramp?: boolean; // people slide up and over the roof
}

export const GEAR_EQ: Readonly<Record<Exclude<GearType, 'stock'>, GearEffect>> = {
  pushbar: { add: 0.1, crush: 0.65, imp: 1.1, abs: 0.08 },
  bullbar: { add: 0.13, crush: 0.45, imp: 1.3, abs: 0.13, guard: true },
  plow: { add: 0.32, crush: 0.5, imp: 1.2, abs: 0.09, lift: true },
  spike: { add: 0.3, crush: 0.6, imp: 1.45, abs: 0.07, spike: true },
  ramp: { add: 0.6, crush: 0.6, imp: 0.75, abs: 0.07, ramp: true },
};
