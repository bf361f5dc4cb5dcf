// frame-time.ts: how much of a frame's time is gone. What nobody misses for a frame or two asks before it begins, so that
// it doesn't fall into the same frame as an explosion. It has to have a limit to its patience: on a slow machine there is
// never room.

const ROOM = 6; // ms: a fight of thirty takes half of that

let began = Number.POSITIVE_INFINITY; // ms

export function beginFrame(): void {
  began = performance.now();
}

/** Always where no frames are played. */
export const hasRoom = (): boolean => performance.now() - began < ROOM;
