// waiting.ts: promises of a little time.

export const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));

/** Resolves within the display's next frame, after the game has drawn it. */
export const nextFrame = () => new Promise((done) => requestAnimationFrame(done));
