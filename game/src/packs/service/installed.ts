// installed.ts: which mods of the service are on this device, and from which of their files.

import { store, stored } from '../../core/stored';
import type { HostedMod, ModKind } from '../../ui/pause-menu/content';

const KEY = 'quv.modio';

interface Copy {
  f: number; // the file's id at the service
  kind: ModKind;
  id: string; // of the pack or map in the game's own list
}

export class Installed {
  private readonly copies = read();

  /** "old" when the service has another file by now. */
  state({ id, file }: HostedMod): 'ok' | 'old' | null {
    const copy = this.copies.get(String(id));
    if (!copy) return null;
    return copy.f === file?.id ? 'ok' : 'old';
  }

  add(mod: number, copy: Copy): void {
    this.copies.set(String(mod), copy);
    this.save();
  }

  /** The player has deleted it. */
  remove(kind: ModKind, id: string): void {
    for (const [mod, copy] of this.copies) {
      if (copy.kind === kind && copy.id === id) this.copies.delete(mod);
    }
    this.save();
  }

  private save(): void {
    store(KEY, JSON.stringify(Object.fromEntries(this.copies)));
  }
}

function read(): Map<string, Copy> {
  try {
    return new Map(Object.entries<Copy>(JSON.parse(stored(KEY) ?? '{}')));
  } catch {
    return new Map();
  }
}
