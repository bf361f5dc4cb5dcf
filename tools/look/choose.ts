// choose.ts: picks what a scene's --arg NAME=VALUE names; a wrong name is answered with the right ones.

type Table<T> = Readonly<Record<string, T>>;

/** The table's entry that the argument `what` names, or the entry `usual` without that argument. */
export function choose<T>(args: URLSearchParams, what: string, table: Table<T>, usual: string): T {
  return entry(table, args.get(what) ?? usual, what);
}

/** The entry called `name`; `what` tells in the error message which argument named it. */
export function entry<T>(table: Table<T>, name: string, what: string): T {
  const found = table[name];
  if (found === undefined) throw new Error(`${what} is one of ${Object.keys(table).join(' ')}`);
  return found;
}
