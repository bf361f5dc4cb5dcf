// as-it-was.ts: puts a running program back to an earlier moment, without knowing what it consists of.

/** Notes everything that can be reached from `roots`. The function that it returns puts all of it back. */
export function remember(roots: readonly object[]): () => void {
  // Objects may refer to each other in circles; this set ends the walk and gives each of them a
  // single note.
  const seen = new Set<object>();
  const notes: Note[] = [];
  // A copy, since the loop empties it and `roots` belongs to the caller. A list of open things
  // instead of recursion also keeps long chains from overflowing the stack.
  const open = [...roots];
  for (let thing = open.pop(); thing; thing = open.pop()) {
    if (seen.has(thing)) continue;
    seen.add(thing);
    const note = noteOf(thing);
    if (!note) continue;
    notes.push(note);
    // Functions aren't followed, so what only a closure holds is not noted.
    for (const held of note.held)
      if (typeof held === 'object' && held !== null && !seen.has(held)) open.push(held);
  }
  // Putting back leaves the notes as they are, so the function can be called again and again.
  return () => {
    for (const note of notes) note.putBack();
  };
}

interface Note {
  readonly held: Iterable<unknown>;
  putBack(): void;
}

function noteOf(thing: object): Note | null {
  // A WeakMap can't be listed and a promise can't be unsettled. null leaves a thing alone, along
  // with whatever only it leads to.
  if (thing === globalThis || thing instanceof WeakMap || thing instanceof Promise) return null;
  if (Array.isArray(thing)) return new Items(thing);
  if (thing instanceof Map) return new Entries(thing);
  if (thing instanceof Set) return new Members(thing);
  if (ArrayBuffer.isView(thing)) return thing instanceof DataView ? null : new Bytes(thing);
  return new Fields(thing);
}

class Fields implements Note {
  private readonly all: ReadonlySet<string>; // getters, too
  private readonly names: readonly string[];
  readonly held: readonly unknown[];

  constructor(private readonly thing: object) {
    const fields = Object.entries(Object.getOwnPropertyDescriptors(thing));
    // Getters are left out here, as reading them would run code, but their names stay in `all`:
    // otherwise putBack would take them for new ones and delete them.
    const own = fields.filter(([, field]) => 'value' in field);
    this.all = new Set(fields.map(([name]) => name));
    this.names = own.map(([name]) => name);
    this.held = own.map(([, { value }]) => value);
  }
  putBack(): void {
    const { thing, all, names, held } = this;
    for (let i = 0; i < names.length; i++) {
      if (!Object.is(Reflect.get(thing, names[i]), held[i])) Reflect.set(thing, names[i], held[i]);
    }
    // Only plain objects lose names added since: { a: 1 } that became { a: 2, b: 3 } is { a: 1 }
    // again. Instances of classes keep theirs.
    if (Object.getPrototypeOf(thing) !== Object.prototype) return;
    for (const name of Object.keys(thing)) if (!all.has(name)) Reflect.deleteProperty(thing, name);
  }
}

class Items implements Note {
  readonly held: unknown[];
  constructor(private readonly list: unknown[]) {
    this.held = [...list];
  }
  putBack(): void {
    const { list, held } = this;
    // Cuts off what was pushed since, or makes room for what was removed; the loop then fills in
    // the rest.
    list.length = held.length;
    for (let i = 0; i < held.length; i++) if (!Object.is(list[i], held[i])) list[i] = held[i];
  }
}

class Entries implements Note {
  private readonly entries: [unknown, unknown][];
  constructor(private readonly map: Map<unknown, unknown>) {
    this.entries = [...map];
  }
  get held() {
    return this.entries.flat();
  }
  putBack(): void {
    // Emptied first, because a Map keeps the order of insertion: a key deleted and set again would
    // otherwise stay last.
    this.map.clear();
    for (const [key, value] of this.entries) this.map.set(key, value);
  }
}

class Members implements Note {
  readonly held: unknown[];
  constructor(private readonly set: Set<unknown>) {
    this.held = [...set];
  }
  putBack(): void {
    this.set.clear();
    for (const member of this.held) this.set.add(member);
  }
}

class Bytes implements Note {
  readonly held = [];
  private readonly bytes: Uint8Array;
  private readonly copy: Uint8Array;
  constructor({ buffer, byteOffset, byteLength }: ArrayBufferView) {
    // A view of the same memory, byte by byte, so one class serves typed arrays of any element
    // type.
    this.bytes = new Uint8Array(buffer, byteOffset, byteLength);
    this.copy = this.bytes.slice();
  }
  putBack(): void {
    this.bytes.set(this.copy);
  }
}
