// steps.ts: long work as a generator, which yields wherever it may be interrupted.

/** All of it now. */
export function atOnce<T>(work: Generator<void, T>): T {
  for (;;) {
    const { done, value } = work.next();
    if (done) return value;
  }
}
