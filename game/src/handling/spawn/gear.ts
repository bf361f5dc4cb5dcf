// gear.ts: the helmet, vest and weapon that people get when they are placed. The choice outlives the page.

import type { AnimalKind } from '../../body/animal/animal';
import { armorPiece, BODIES, bodyList, HEADS } from '../../body/armor/pieces';
import { equipArmor } from '../../body/armor/wear';
import type { Human } from '../../body/human/human';
import { store } from '../../core/stored';
import { equipOwn } from '../../weapons/carried/equip';
import { HAND_ITEMS, type HandItem } from '../../weapons/carried/record';

export type GearSlot = 'head' | 'body' | 'hand';

const SLOTS: readonly (GearSlot | null)[] = [null, 'head', 'body', 'hand']; // null: the wheel chooses whom to place
const STORE_KEY = 'quv.spawnGear';
const NONE = 'none';

/** As it is stored. What other systems choose stays as they wrote it. */
interface Stored {
  head: string;
  body: string;
  hand: HandItem;
  fierce: Record<AnimalKind, boolean>;
  female: boolean;
}

export class SpawnGear {
  slot: GearSlot | null = null;
  private readonly stored = load();

  get head(): string {
    return this.stored.head;
  }

  /** The player may have deleted the own vest since. */
  get body(): string {
    const { body } = this.stored;
    return body === 'custom' && !bodyList().includes(body) ? NONE : body;
  }

  get hand(): HandItem {
    return this.stored.hand;
  }

  get female(): boolean {
    return this.stored.female;
  }

  toggleSex(): void {
    this.stored.female = !this.stored.female;
    this.keep();
  }

  isFierce(kind: string): boolean {
    const { fierce } = this.stored;
    return isAnimal(kind) && fierce[kind];
  }

  toggleTemper(kind: string): void {
    if (!isAnimal(kind)) return;
    this.stored.fierce[kind] = !this.stored.fierce[kind];
    this.keep();
  }

  /** What the next press of the right button leads to. */
  get nextSlot(): GearSlot | null {
    return SLOTS[(SLOTS.indexOf(this.slot) + 1) % SLOTS.length];
  }

  /** The next item of the chosen slot, or the one before. */
  step(way: number): void {
    const { slot } = this;
    if (!slot) return;
    if (slot === 'hand') this.stored.hand = next(HAND_ITEMS, this.hand, way);
    else this.stored[slot] = next(slot === 'head' ? HEADS : bodyList(), this[slot], way);
    this.keep();
  }

  private keep(): void {
    this.stored.body = this.body;
    save(this.stored);
  }

  dress(h: Human): void {
    if (this.head !== NONE || this.body !== NONE) equipArmor(h, this.head, this.body);
    equipOwn(h, this.hand);
  }

  /** Ids of the pieces that are worn. */
  get worn(): string[] {
    return [this.head, this.body].filter((id) => armorPiece(id) !== null);
  }
}

export const isAnimal = (kind: string): kind is AnimalKind => kind === 'animal_l' || kind === 'animal_s';

function next<T>(items: readonly T[], now: T, way: number): T {
  return items[(items.indexOf(now) + way + items.length) % items.length];
}

function load(): Stored {
  const gear: Stored = {
    head: NONE,
    body: NONE,
    hand: 'none',
    fierce: { animal_l: false, animal_s: false },
    female: false,
  };
  const found = read();
  const text = (key: 'head' | 'body') => (typeof found[key] === 'string' ? found[key] : NONE);
  if (HEADS.includes(text('head'))) gear.head = text('head');
  if ([...BODIES, 'custom'].includes(text('body'))) gear.body = text('body');
  gear.hand = HAND_ITEMS.find((item) => item === found.hand) ?? 'none';
  const { fierce } = found;
  if (typeof fierce === 'object' && fierce !== null) {
    gear.fierce = {
      animal_l: 'animal_l' in fierce && Boolean(fierce.animal_l),
      animal_s: 'animal_s' in fierce && Boolean(fierce.animal_s),
    };
  }
  gear.female = Boolean(found.female);
  return gear;
}

function read(): Record<string, unknown> {
  try {
    const found: unknown = JSON.parse(localStorage.getItem(STORE_KEY) ?? '{}');
    return typeof found === 'object' && found !== null ? { ...found } : {};
  } catch {
    return {}; // no storage, or nothing sound in it
  }
}

function save(gear: Stored): void {
  store(STORE_KEY, JSON.stringify(gear));
}
