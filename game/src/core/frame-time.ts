// frame-time.ts: how much of a frame's time is gone. What nobody misses for a frame or two asks before it begins, so that
// it doesn't fall into the same frame as an explosion. It has to have a limit to its patience: on a slow machine there is
// never room.

const ROOM = 6; // ms: a fight of thirty takes half of that
const FULL = 9; // ms that a frame with queued work is to take before it is drawn
const QUEUED = { least: 2, most: 5 }; // ms
const SLOW = 0.3; // of the rest of a frame: on a slow machine an explosion's wounds must not come a second late

let began = Number.POSITIVE_INFINITY; // ms
let queued = 0; // ms of this frame
let others = 0; // ms that all but queued work took in the last one

export function beginFrame(): void {
  began = performance.now();
}

export function endFrame(): void {
  others = performance.now() - began - queued;
  queued = 0;
}

/** Always where no frames are played. */
export const hasRoom = (): boolean => performance.now() - began < ROOM;

/** ms for queued work: little while everybody runs from an explosion, which has queued most of it. */
export const timeForQueue = (): number =>
  Math.max(QUEUED.least, SLOW * others, Math.min(QUEUED.most, FULL - others));

export function countQueued(ms: number): void {
  queued += ms;
}
