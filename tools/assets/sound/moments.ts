// moments.ts: when a recording's events fall, in s from its first sample: the game's hands move to them.

export const MOMENTS: Readonly<Record<string, readonly number[]>> = {
  shotgun_fire: [0.35, 0.55],
  glock_reload: [0.32, 0.99],
  glock_done: [0.03],
  ak_reload: [0.47],
  ak_done: [0.12, 0.45, 0.7],
  barrett_reload: [0.12, 0.25, 0.72, 2.34],
  uzi_out: [0.16],
  uzi_in: [0.46],
  uzi_rack: [0.21, 0.52],
  mp5_out: [0.05],
  mp5_in: [0.2],
  mp5_rack: [0.13, 0.29],
  revolver_open: [0.06, 0.32],
  revolver_close: [0.22],
  revolver_hammer: [0.3],
  ugl_latch: [0.1],
  ugl_open: [0.04],
  ugl_load: [0.32],
  ugl_close: [0.1],
};
