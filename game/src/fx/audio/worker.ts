// worker.ts: computes sounds beside the game, so that the first fight loses no frame to them.

import { computeVariant } from './computing';
import { computeLoop, LOOP_NAMES, type LoopName } from './loop-buffers';
import { type RoomShape, roomResponse } from './room-response';

export interface Order {
  rate: number; // samples/s
  rooms: RoomShape[];
  variants: [name: string, v: number][]; // the most needed first
}

export type Delivery =
  | { what: 'room'; index: number; channels: [Float32Array, Float32Array] }
  | { what: 'variant'; name: string; v: number; samples: Float32Array }
  | { what: 'loop'; name: LoopName; samples: Float32Array }
  | { what: 'end' };

// Each sound leaves as soon as it is ready, rooms first and loops last, so that none waits for the
// whole batch.
self.onmessage = ({ data: { rate, rooms, variants } }: MessageEvent<Order>) => {
  rooms.forEach((shape, index) => {
    const channels = roomResponse(rate, shape);
    deliver({ what: 'room', index, channels }, channels);
  });
  for (const [name, v] of variants) {
    const samples = computeVariant(name, v, rate);
    // A variant that yields nothing sends no message, so only `end` tells that all is done.
    if (samples) deliver({ what: 'variant', name, v, samples }, [samples]);
  }
  for (const name of LOOP_NAMES) {
    const samples = computeLoop(name, rate);
    deliver({ what: 'loop', name, samples }, [samples]);
  }
  deliver({ what: 'end' }, []);
};

function deliver(delivery: Delivery, samples: Float32Array[]): void {
  // Transfer moves the memory instead of copying it: the arrays are empty here afterwards, and two
  // channels sharing one buffer would make this throw.
  self.postMessage(delivery, { transfer: samples.map(({ buffer }) => buffer) });
}
