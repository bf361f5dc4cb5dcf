// grips.ts: hands that hold on to ledges and vehicles.

export interface GripState {
  run: boolean; // runs alongside
}

export class Grips {}
