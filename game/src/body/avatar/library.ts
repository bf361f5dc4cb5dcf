// library.ts: the avatars that the player has imported, and the people who wear them.

import type { Vector3, WebGLRenderer } from 'three';
import { chance, oneOf } from '../../core/random';
import type { Game, PopRole } from '../../game';
import type { Creature } from '../creature/creature';
import type { Human } from '../human/human';
import { isPerson } from '../human/person';
import { attachVRM } from './attach';
import { type Avatar, disposeVRM, parseVRM } from './parse';
import { entryOf, keepShortList, newId, shelf, shortList, type VrmEntry, type VrmPatch } from './store';
import { drawThumb, THUMB_V } from './thumbnail';
import type { VRMSkin } from './vrm-skin';

const POP_MAX = 3; // drawn people who wear avatars at once: each costs much more than one of the game's own
const POP_CHANCE = 0.5;
const IN_MEMORY = 2; // files

export interface LibraryTools {
  renderer: WebGLRenderer;
  crossPoint(): Vector3; // on the ground under the crosshair
}

export class VrmLib {
  /** Newest first. Until the browser's database has answered, only what the first people need is known of them. */
  list: readonly VrmEntry[] = shortList();
  /** Why the last import or avatar failed: "empty" for a file without content. */
  err = '';
  private readonly recent = new Map<string, ArrayBuffer>(); // files by id, the last one used stands last
  private readonly homeless = new Map<string, ArrayBuffer>(); // those that the browser wouldn't store
  private readonly told: (() => void)[] = [];
  private readonly asked = new WeakMap<Human, symbol>(); // the avatar that each was to wear last
  private readonly loaded: Promise<void>;
  private imports = 0;
  private writes = 0;
  private drawsThumbs = false;

  constructor(
    private readonly game: Game,
    private readonly tools: LibraryTools,
  ) {
    this.loaded = this.load();
  }

  get busy(): boolean {
    return this.imports > 0;
  }

  find(id: string): VrmEntry | null {
    return this.list.find((entry) => entry.id === id) ?? null;
  }

  onChange(fn: () => void): void {
    this.told.push(fn);
  }

  _emit(): void {
    keepShortList(this.list.filter(({ id }) => !this.homeless.has(id)));
    for (const tell of this.told) tell();
  }

  // ---- import and changes

  /** Null when it failed: `err` says why. */
  async importFile(file: File): Promise<VrmEntry | null> {
    this.imports++;
    this.err = '';
    this._emit();
    try {
      return await this.take(file);
    } catch (error) {
      this.fail(error);
      return null;
    } finally {
      this.imports--;
      this._emit();
    }
  }

  private async take(file: File): Promise<VrmEntry> {
    const bytes = await file.arrayBuffer();
    if (bytes.byteLength === 0) throw new Error('empty'); // some phones hand over nothing of a file they may not open
    const id = newId();
    const avatar = await parseVRM(bytes, id);
    const entry = entryOf({
      ...{ id, name: file.name, title: avatar._meta, size: bytes.byteLength, t: Date.now() },
      ...{ thumb: this.firstThumb(avatar), thumbV: THUMB_V },
    });
    disposeVRM(avatar);
    this.recent.set(id, bytes);
    this.list = [entry, ...this.list];
    if (!(await this.write(entry, shelf.add(entry, bytes)))) this.homeless.set(id, bytes);
    return entry;
  }

  private firstThumb(avatar: Avatar): string {
    try {
      return drawThumb(this.tools.renderer, avatar);
    } catch (error) {
      console.warn('[vrm] thumb', error);
      return '';
    }
  }

  update(id: string, patch: VrmPatch): void {
    const entry = this.find(id);
    if (!entry) return;
    Object.assign(entry, patch);
    const { noThumb } = entry;
    if (!this.homeless.has(id)) void this.write(entry, shelf.patch(id, { noThumb, ...patch }));
    this._emit();
  }

  remove(id: string): void {
    const entry = this.find(id);
    if (!entry) return;
    this.list = this.list.filter((other) => other !== entry);
    this.recent.delete(id);
    if (!this.homeless.delete(id)) void this.removeStored(entry);
    this._emit();
  }

  /** What is still stored would be there again next time: then it had better stay in sight. */
  private async removeStored(entry: VrmEntry): Promise<void> {
    if (await this.write(entry, shelf.remove(entry.id))) return;
    this.list = [...this.list, entry].sort(newestFirst);
    this._emit();
  }

  /** False when the browser refuses: on a full disk, or in a private window. */
  private async write(entry: VrmEntry, writing: Promise<void>): Promise<boolean> {
    this.writes++;
    try {
      await writing;
      return true;
    } catch (error) {
      console.warn('[vrm] not stored', error);
      entry.unstored = true;
      return false;
    }
  }

  /** Once more, as long as something has been changed while the database answered. */
  private async load(): Promise<void> {
    try {
      for (let writes = -1; writes !== this.writes; ) {
        writes = this.writes;
        const stored = await shelf.all();
        if (writes !== this.writes) continue;
        const ours = this.list.filter(({ unstored }) => unstored);
        const others = stored.filter(({ id }) => !ours.some((entry) => entry.id === id));
        this.list = [...ours, ...others].sort(newestFirst);
      }
    } catch {
      // No database: the short list has to do.
    }
    this._emit();
  }

  // ---- people

  /** One for somebody whom a map or a scenario puts there; null: the game's own body. */
  pickFor(role: PopRole | null): VrmEntry | null {
    const marked = role ? this.list.filter((entry) => entry[role]) : [];
    if (marked.length === 0 || !chance(POP_CHANCE)) return null;
    const worn = this.game.creatures.filter((c) => isPerson(c) && c.vrmPop).length;
    return worn < POP_MAX ? oneOf(marked) : null;
  }

  /**
   * Until it fits, the person has the game's own body. `pop`: drawn by `pickFor`. Null when nothing came of it, also when
   * another avatar was asked for meanwhile.
   */
  async apply(
    person: Creature | null | undefined,
    entry: VrmEntry | null | undefined,
    pop = true,
  ): Promise<VRMSkin | null> {
    if (!entry || !person || !isPerson(person)) return null;
    const wish = Symbol(entry.id);
    this.asked.set(person, wish);
    const holds = () => this.asked.get(person) === wish;
    if (pop) person.vrmPop = true; // at once: others are drawn while this one is read
    try {
      const avatar = await parseVRM(await this.bytesOf(entry.id), entry.id);
      if (!holds() || !this.game.creatures.includes(person)) {
        disposeVRM(avatar);
        return null;
      }
      const skin = await attachVRM(person, avatar);
      if (skin) person.voice = entry.sex;
      return skin;
    } catch (error) {
      if (holds()) person.vrmPop = false;
      this.fail(error);
      this._emit();
      return null;
    }
  }

  /** At the crosshair, facing the player. */
  spawnAt(id: string): Human | null {
    const entry = this.find(id);
    if (!entry) return null;
    const { player, world } = this.game;
    const { x, y, z } = this.tools.crossPoint();
    const heading = Math.atan2(player.position.x - x, player.position.z - z);
    const person = this.game.spawn(x, z, heading, world.groundAt(x, z, y + 2));
    void this.apply(person, entry, false);
    return person;
  }

  private async bytesOf(id: string): Promise<ArrayBuffer> {
    const known = this.homeless.get(id) ?? this.recent.get(id);
    const bytes = known ?? (await shelf.bytes(id).catch(() => null));
    if (!bytes) throw new Error('file missing');
    this.recent.delete(id);
    this.recent.set(id, bytes);
    for (const oldest of this.recent.keys()) {
      if (this.recent.size <= IN_MEMORY) break;
      this.recent.delete(oldest);
    }
    return bytes;
  }

  private fail(error: unknown): void {
    this.err = error instanceof Error ? error.message : String(error);
    console.warn('[vrm]', error);
  }

  // ---- pictures

  /** Draws those that are missing or outdated, one after another. */
  async fillThumbs(): Promise<void> {
    if (this.drawsThumbs) return;
    this.drawsThumbs = true;
    await this.loaded; // only then is it known which there are
    for (const { id, thumb, thumbV, noThumb } of this.list) {
      if (!noThumb && !(thumb && thumbV === THUMB_V)) await this.drawAgain(id);
    }
    this.drawsThumbs = false;
  }

  private async drawAgain(id: string): Promise<void> {
    try {
      const avatar = await parseVRM(await this.bytesOf(id));
      try {
        this.update(id, { thumb: drawThumb(this.tools.renderer, avatar), thumbV: THUMB_V });
      } finally {
        disposeVRM(avatar);
      }
    } catch {
      const entry = this.find(id);
      if (entry) entry.noThumb = true;
    }
  }
}

const newestFirst = (a: VrmEntry, b: VrmEntry) => b.t - a.t;
