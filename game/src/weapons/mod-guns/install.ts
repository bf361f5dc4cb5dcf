// install.ts: puts the weapons of all packs into the game, in place of those that were there. Everything is built and
// made ready first, while the game goes on; then old and new change places within one frame.

import { Group, Mesh, type Object3D } from 'three';
import { addText } from '../../core/text';
import { nextFrame } from '../../core/waiting';
import type { Game } from '../../game';
import type { PackFiles } from '../../packs/format';
import type { PackItem, PackValidation } from '../../packs/validate';
import { ICON } from '../../ui/wheel/icons';
import { freeModel } from '../../world/model/free';
import { stripGun } from '../attachments/mounting/long-gun';
import { GUN_OPTS, MOD_ATT, type ModAttachment } from '../attachments/offer';
import type { GunModel } from '../long-guns/model-data';
import { buildMelee } from '../mod-melee/build';
import { readyInHand } from '../ready-in-hand';
import type { CategoryId } from '../tools';
import { Weapon } from '../weapon';
import { type BuiltGun, buildGun } from './build';

export interface InstalledMods {
  guns: string[]; // full ids
  melee: string[]; // kinds
  skipped: string[]; // "pack:item: reason"
}

interface InstalledGun {
  kind: string;
  model: GunModel;
  samples: readonly string[];
}

let installed: readonly InstalledGun[] = [];

/**
 * The models of the packs are its own from now on. One call after the other: the last one that ends decides what there is.
 */
export async function installModGuns(game: Game, packs: readonly PackValidation[]): Promise<InstalledMods> {
  const skipped: string[] = [];
  const attachments = attachmentsOf(packs);
  const guns = await buildEach(packs, 'guns', (item, files) => buildGun(item, files, attachments), skipped);
  const melee = await buildEach(packs, 'melee', buildMelee, skipped);
  const models = [...guns.map(({ model }) => model), ...melee.map(({ view }) => view)];
  await makeReady(game, [...models, ...[...attachments.values()].map(({ info }) => info.scene)]);

  swapGuns(game, guns, attachments);
  for (const kind of game.modMelee.items.keys()) {
    if (!melee.some((built) => built.kind === kind)) game.modMelee.remove(kind);
  }
  for (const built of melee) game.modMelee.add(built);
  const kindsOf = (built: readonly { kind: string }[]) => built.map(({ kind }) => kind);
  offer(game, 'firearm', kindsOf(guns), 'pistol');
  offer(game, 'melee', kindsOf(melee), 'knife');
  return { guns: guns.map(({ kind }) => kind.slice('mod:'.length)), melee: kindsOf(melee), skipped };
}

/** Of all packs, as every gun may carry them. */
function attachmentsOf(packs: readonly PackValidation[]): Map<string, ModAttachment> {
  const found = new Map<string, ModAttachment>();
  for (const { json, info, fullId } of packs.flatMap(({ attachments }) => attachments)) {
    if (!info) continue;
    if (json.slot) found.set(fullId, { json, info });
    else freeModel(info.scene); // it is never offered
  }
  return found;
}

type Items = Pick<PackValidation, 'guns' | 'melee'>;
type Item = PackItem<unknown, { scene: Object3D }>;

/** One a frame. `build` gives a text for what can't be built. */
async function buildEach<K extends keyof Items, Built extends object>(
  packs: readonly PackValidation[],
  what: K,
  build: (item: Items[K][number], files: PackFiles) => Built | string,
  skipped: string[],
): Promise<Built[]> {
  const all: Built[] = [];
  for (const pack of packs) {
    for (const item of pack[what]) {
      const { fullId, info }: Item = item;
      const built = attempt(() => build(item, pack.files), `mod ${what} ${fullId}`);
      if (typeof built === 'string') {
        skipped.push(`${fullId}: ${built}`);
        if (info) freeModel(info.scene);
        continue;
      }
      all.push(built);
      await nextFrame();
    }
  }
  return all;
}

function attempt<T>(build: () => T, what: string): T | string {
  try {
    return build();
  } catch (error) {
    console.warn(what, error);
    return error instanceof Error ? error.message : String(error);
  }
}

/** Or the game would stop when the first of them is taken up. */
async function makeReady(game: Game, models: readonly Object3D[]): Promise<void> {
  const samples = new Group();
  for (const model of models) {
    model.traverse((part) => {
      const room = String(part.userData.quvName).startsWith('slot_');
      if (part instanceof Mesh && !room) samples.add(new Mesh(part.geometry, part.material));
    });
  }
  if (samples.children.length > 0) await readyInHand(game, samples);
}

// ---- within one frame

function swapGuns(
  game: Game,
  guns: readonly BuiltGun[],
  attachments: ReadonlyMap<string, ModAttachment>,
): void {
  const before = installed;
  const unused = [...MOD_ATT.values()];
  for (const gun of before) takeDown(game, gun);
  for (const { kind } of before) {
    if (guns.some((gun) => gun.kind === kind)) continue; // its successor takes its place, in the hand too
    game.longGuns.removeModel(kind);
    game.guns.delete(kind);
    game.gunTools.delete(kind);
  }
  MOD_ATT.clear();
  for (const [id, attachment] of attachments) MOD_ATT.set(id, attachment);
  installed = guns.map((gun) => putUp(game, gun));
  for (const { model } of before) {
    stripGun(model.userData); // attachments of the game's own stay
    freeModel(model);
    game.playerBody?.forget(model);
  }
  for (const { info } of unused) freeModel(info.scene);
}

function takeDown({ mods, audio }: Game, { kind, samples }: InstalledGun): void {
  mods.unregister(kind);
  GUN_OPTS.delete(kind);
  delete ICON[kind];
  for (const key of samples) audio.removeSample(key);
}

function putUp(game: Game, gun: BuiltGun): InstalledGun {
  const { kind, model, base, profile, samples } = gun;
  GUN_OPTS.set(kind, gun.offer);
  ICON[kind] = gun.icon;
  for (const [key, name] of gun.texts) addText(key, name);
  for (const [key, bytes] of samples) game.audio.addSample(key, bytes);
  game.longGuns.addModel(kind, model, base);
  game.guns.set(kind, new Weapon(game, game.longGuns.adapter(kind), profile));
  game.gunTools.add(kind);
  game.mods.register(kind);
  return { kind, model, samples: [...samples.keys()] };
}

/** On the wheel. Who holds one that is gone gets `instead`. */
function offer(game: Game, id: CategoryId, kinds: readonly string[], instead: string): void {
  const { wheel } = game;
  const category = wheel.cats.find((cat) => cat.id === id);
  if (!category) return;
  const placeOf = (tool: string | undefined) => category.items.findIndex((item) => item.tool === tool);
  const chosen = category.items[category.sel]?.tool;
  const held = placeOf(game.tool) >= 0;
  const mods = kinds.map((kind) => ({ tool: kind, mod: true, icon: kind }));
  category.items = [...category.items.filter(({ mod }) => !mod), ...mods];
  const place = placeOf(chosen);
  category.sel = place >= 0 ? place : Math.min(category.sel, category.items.length - 1);
  if (!held || placeOf(game.tool) >= 0) return;
  game.tool = instead;
  wheel.select(instead);
}
