// springs.ts: how finely the springs of view and gun are stepped.

const STEP = 1 / 120; // s: in one step of 1/30 s a spring would swallow half of a kick

/** Into how many equal steps a frame of dt seconds is cut, so that a kick feels the same at every frame rate. */
export const springSteps = (dt: number): number => Math.ceil(dt / STEP);
