// npc.ts: the debug menu's tab that puts people up, knocks them down and lets them fight.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { isAnimal, isPerson } from '../../body/human/person';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import { t, tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { brawl } from '../debug-aids';
import { anyTarget, button, header, info, range, toggle } from './entries';

/**
 * Builds the rows that spawn, remove, hurt and topple creatures, start brawls and list everybody's
 * state. Rows for one victim use anyTarget, so they fall back to the first creature when nobody is
 * under the crosshair, and their functions accept undefined for an empty scene. The others walk
 * through game.creatures or leave the work to the game.
 */
const REACH = 30; // m
const FARTHEST = 8; // m
const OFF_WALL = 0.6; // m
const PUSH = 30; // N s
/**
 * With a volume of 5000 ml the blood is set to 3100 ml.
 */
const SHORT_OF_BLOOD = 0.62; // of what it should have
/**
 * The left and right femur, under the same numbers as in the list of bones in the body tab.
 */
const FEMURS = [4, 5]; // long bones

const ahead = new Vector3();
const normal = new Vector3();

export function npc(game: Game): DebugItem[] {
  const spawn = tr('Spawn', '生成');
  const fight = tr('Fight', '開打');
  return [
    button(tr('Spawn one', '生成一個'), () => game.spawn(), spawn),
    button(tr('Spawn at crosshair', '在準星處生成'), () => spawnAhead(game), spawn),
    range(tr('Count on reset', '重置時人數'), S.body, 'npcCount', [1, 12, 1]),
    button(tr('Reset scene', '重置場景'), () => game.resetScene(), tr('Reset', '重置')),
    button(tr('Remove all', '全部移除'), () => game.clearHumans(), tr('Remove', '移除')),
    button(tr('Kill all', '全部殺死'), () => killAll(game), tr('Kill', '殺死')),
    button(tr('Bleed target to 62%', '讓目標失血到 62%'), () => bleed(anyTarget(game)), tr('Bleed', '失血')),
    button(
      tr('Break both femurs (target)', '打斷目標兩條大腿骨'),
      () => breakFemurs(anyTarget(game)),
      tr('Break', '打斷'),
    ),
    button(tr('Knock down all', '全部推倒'), () => knockDown(game), tr('Push', '推倒')),
    header(tr('Brawl', '打群架')),
    button(tr('4 v 4 at crosshair', '在準星處生成 4 對 4'), () => brawl(game, 4), fight),
    button(tr('8 v 8 at crosshair', '在準星處生成 8 對 8'), () => brawl(game, 8), fight),
    button(tr('Disband teams', '解散兩隊'), () => game.factions.calm(), tr('Calm', '冷靜')),
    header(tr('Corpse flies', '屍體蒼蠅')),
    toggle(tr('Flies on corpses', '屍體會有蒼蠅'), S.fx, 'flies'),
    range(tr('Seconds after death', '死後幾秒開始'), S.fx, 'fliesDelay', [2, 240, 1]),
    header(tr('State', '狀態')),
    info(() => game.creatures.map(line).join('\n') || '-'),
  ];
}

/** Before the player, but not in the wall. */
function spawnAhead({ camera, world, player, spawn }: Game): void {
  const { x, y, z } = camera.position;
  camera.getWorldDirection(ahead);
  const wall = world.raycast(x, y, z, ahead.x, ahead.y, ahead.z, REACH, normal);
  // Stops short of the wall and never goes beyond FARTHEST: a wall at 5 m gives 4.4 m, one at 20 m
  // gives 8 m.
  const far = Math.min(wall - OFF_WALL, FARTHEST);
  const [px, pz] = [x + ahead.x * far, z + ahead.z * far];
  // spawn was taken out of the game object and is called without it, so it must not depend on its
  // receiver. The height on the line of sight tells groundAt which storey is meant.
  spawn(px, pz, player.yaw, world.groundAt(px, pz, y + ahead.y * far));
}

function killAll({ creatures }: Game): void {
  for (const { phys } of creatures) phys.kill('debug');
}

function bleed(c: Creature | undefined): void {
  if (!c) return;
  // Measured against this creature's own volume, so large and small bodies lose the same share.
  // The amount is set outright, so a second press does not take more.
  c.phys.blood = SHORT_OF_BLOOD * c.phys.volume;
  if (isPerson(c)) c.brain.slumpTried = false; // to look for a wall again
}

function breakFemurs(c: Creature | undefined): void {
  if (!c) return;
  for (const bone of FEMURS) c.rag.fracture(bone, 0.5);
  // Only people and animals have this field in their brains; the two checks also narrow the type
  // for the compiler.
  if (isPerson(c) || isAnimal(c)) c.brain.knowsThreat = true;
  c.setState('fallen');
}

function knockDown({ creatures }: Game): void {
  for (const c of creatures) {
    c.setState('fallen');
    // The push is level, and x and z are drawn separately, so in a corner it reaches about 42 N s.
    // The last argument is the length of one physics step, 1/60 s at 60 Hz.
    c.rag.impulse(c.def.CHEST, uniform(-PUSH, PUSH), 0, uniform(-PUSH, PUSH), 1 / S.sim.physicsHz);
  }
}

function line({ id, state, phys, rag }: Creature): string {
  const now = `#${id} ${t(`s.${state}`).padEnd(12)} HR ${phys.hr.toFixed(0)}`;
  // This is the ragdoll's own sleeping flag, separate from the creature's state at the start of
  // the line.
  return `${now}  ${phys.blood.toFixed(0)}ml  ${rag.sleeping ? 'sleep' : ''}`;
}
