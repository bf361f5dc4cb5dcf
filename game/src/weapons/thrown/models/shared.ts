// shared.ts: what is built when it is first needed and then serves every copy.

export function once<T>(make: () => T): () => T {
  let made: T | undefined;
  return () => {
    made ??= make();
    return made;
  };
}
