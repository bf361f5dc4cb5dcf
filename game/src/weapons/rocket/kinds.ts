// kinds.ts: the two types of rocket launcher.

export const RL_TYPES = ['normal', 'stinger'] as const;
export type LauncherType = (typeof RL_TYPES)[number];

export interface LauncherSpec {
  reload: number; // s
  zoom: number; // x, aimed
  tnt: number; // kg
  frags: number;
  aimBack: number; // m from the eye to the sight
}

export const SPEC: Readonly<Record<LauncherType, LauncherSpec>> = {
  normal: { reload: 3.4, zoom: 3, tnt: 0.9, frags: 180, aimBack: 0.075 },
  stinger: { reload: 4.2, zoom: 1, tnt: 1.0, frags: 320, aimBack: 0.11 },
};
