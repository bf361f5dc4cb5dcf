// equip.ts: gives people weapons, and takes them away.

import type { Object3D } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Human } from '../../body/human/human';
import { isPerson } from '../../body/human/person';
import { chance } from '../../core/random';
import { throwableModel } from '../thrown/models/throwable-model';
import { isGun } from './gun-table';
import { weaponModel } from './models';
import { type ArmKind, type Choice, type HandItem, type ItemKind, LOADOUTS, NpcWeapon } from './record';
import { magOf } from './shared-guns';

/**
 * Gives a person a fresh weapon record with its model in the scene, and takes both away again.
 * What was held goes first, or its mesh would stay behind in the scene. Throwables are a supply:
 * losing one empties the hand and sets `pending` until `nextItem` brings another, and after the
 * last the same record turns to fists.
 */
export function equip(h: Human, choice: Choice): NpcWeapon {
  unequip(h);
  const W = new NpcWeapon(kindOf(choice), choice);
  h.wpn = W;
  if (W.kind === 'thrown') {
    W.left = W.fixed ? 1 : STOCK;
    nextItem(h, W);
    return W;
  }
  if (isGun(W.kind)) W.ammo = magOf(h.game, W.kind);
  take(h, W, weaponModel(h.game, W.kind));
  return W;
}

function take({ world, pelvis }: Human, W: NpcWeapon, model: Object3D | null): void {
  W.mesh = model;
  if (!model) return;
  world.scene.add(model);
  model.position.copy(pelvis); // from where it falls, if no hand can take it
}

const STOCK = 3; // throwables
const ANY = LOADOUTS.filter((kind) => kind !== 'random');

function kindOf(choice: Choice): ArmKind {
  if (choice === 'random') return ANY[Math.floor(Math.random() * ANY.length)];
  if (choice === 'frag' || choice === 'molotov') return 'thrown';
  return choice === 'none' ? 'fists' : choice;
}

/** What somebody is placed with stays theirs. */
export function equipOwn(h: Human, item: HandItem): void {
  // 'none' doesn't disarm: whatever is held already stays.
  if (item !== 'none') equip(h, item).own = true;
}

export const ownArmed = ({ wpn }: Creature): boolean => wpn?.own === true;

/**
 * Any creature loses its weapon, but only a person has arm poses to reset.
 */
export function unequip(c: Creature): void {
  const { wpn, world } = c;
  if (wpn?.mesh) world.scene.remove(wpn.mesh);
  c.wpn = null;
  if (!isPerson(c)) return;
  c.loco.swing = c.loco.throwT = -1;
  c.loco.rifleHeld = c.loco.supportOn = false;
}

// ---- throwables

export function nextItem(h: Human, W: NpcWeapon): void {
  if (W.mesh) h.world.scene.remove(W.mesh);
  W.pending = false;
  W.item = W.fixed ?? drawn();
  take(h, W, throwableModel(W.item));
}

/**
 * The second draw is made only in the 0.6 without a frag: molotov 0.6 x 0.25 / 0.6 = 0.25, which
 * leaves 0.35 for a rock.
 */
function drawn(): ItemKind {
  if (chance(0.4)) return 'frag';
  return chance(0.25 / 0.6) ? 'molotov' : 'rock';
}

/** The one in the hand is gone. */
export function loseItem(h: Human, W: NpcWeapon): void {
  // From a stock of 3, `left` goes to 2, then 1, each with `pending` set; at 0 it is fists.
  if (W.mesh) h.world.scene.remove(W.mesh);
  W.mesh = null;
  W.left--;
  if (W.left > 0) W.pending = true;
  else outOfThrows(W);
}

export function outOfThrows(W: NpcWeapon): void {
  W.kind = 'fists';
  W.pending = false;
}
