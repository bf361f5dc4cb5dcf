// offer.ts: what the player can mount on a pack's gun, and load.

import {
  type Ammo,
  type AttachmentJson,
  type Base,
  BUILTIN,
  SLOT_KEYS,
  type SlotKey,
} from '../../packs/format';
import type { ModelInspection } from '../../packs/inspect/inspection';
import type { GunItem } from '../../packs/validate';
import type { GunOffer, ModAttachment } from '../attachments/offer';

const BORE: Readonly<Record<Base, number>> = { pistol: 0.0075, ak: 0.0095, shotgun: 0.0115, barrett: 0.016 }; // m
const LEAST_BORE = 0.004; // m

const SHELLS: readonly Ammo[] = ['12ga', '20ga', 'bean', 'dragon'];
const ROUNDS: readonly Ammo[] = ['fmj', 'ap', 'pepper'];

/** `attachments`: of all packs, by full id. */
export function offerOf(
  { json, fullId }: GunItem,
  info: ModelInspection,
  base: Base,
  attachments: ReadonlyMap<string, Pick<ModAttachment, 'json'>>,
): GunOffer {
  const offer: GunOffer = { mod: true, base, bore: boreOf(info, base) };
  for (const slot of SLOT_KEYS) {
    const fits = (id: string) => {
      const added = attachments.get(id)?.json;
      return (
        BUILTIN[slot].includes(id) ||
        json.variants.get(id)?.slot === slot ||
        (added?.slot === slot && mayMount(added, fullId, json.class))
      );
    };
    offer[slot] = choice([...new Set(listed(json.slots, slot, lampSlot(info)))].filter(fits));
  }
  const suits = base === 'shotgun' ? SHELLS : ROUNDS;
  offer.ammo = choice([...new Set(json.ammo ?? suits)].filter((id) => suits.includes(id)));
  return offer;
}

/** One possibility is none. */
const choice = (ids: string[]) => (ids.length > 1 ? ids : null);

/** Of what is screwed on the muzzle. */
function boreOf({ slots }: ModelInspection, base: Base): number {
  const room = slots.muzzle?.size;
  return room ? Math.max(LEAST_BORE, Math.min(room.y, room.z) / 2) : BORE[base];
}

type Slots = GunItem['json']['slots'];

const lampSlot = ({ slots }: ModelInspection): SlotKey | null =>
  slots.side ? 'side' : slots.under ? 'under' : null;

/** Every gun that has room for it takes a lamp and a laser, whether its author thought of them or not. */
function listed(slots: Slots, slot: SlotKey, lamps: SlotKey | null): readonly string[] {
  const ids = slots[slot];
  if (slot !== lamps) return ids ?? [];
  const elsewhere = slot === 'under' ? (slots.side ?? []) : [];
  return [...(ids ?? ['none']), ...['light', 'laser'].filter((id) => !elsewhere.includes(id))];
}

function mayMount({ fits }: AttachmentJson, gun: string, size: string | undefined): boolean {
  if (fits.guns) return fits.guns.includes(gun);
  return !fits.class || (size !== undefined && fits.class.includes(size));
}
