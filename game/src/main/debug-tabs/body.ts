// body.ts: the debug menu's tab for muscles, joints and bones.

import { S } from '../../core/settings';
import { t, tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { anyTarget, button, header, range, toggle } from './entries';

/** Long bones, by the keys of their names. */
const BONES = [
  ['a.femur_l', 4],
  ['a.femur_r', 5],
  ['a.tibia_l', 6],
  ['a.tibia_r', 7],
  ['a.humerus_l', 0],
  ['a.humerus_r', 1],
  ['a.forearm_l', 2],
  ['a.forearm_r', 3],
] as const;
/**
 * What the reset button puts back. Object.assign copies these four keys into S.body and leaves its
 * other fields alone, so each key must be spelled as it is there. The first two values are also
 * the upper ends of their sliders, 0.9 and 1.
 */
const STIFFNESS = { muscleDamp: 0.9, limpTone: 1, gravityK: 1, lightness: 1 };

/**
 * Strings five groups of rows together in the order they appear. Four of them only tie rows to the
 * settings; bones alone needs the game, because its buttons act on a creature.
 */
export function body(game: Game): DebugItem[] {
  return [...smallSteps(), ...muscles(), ...stiffness(), ...behaviour(), ...bones(game)];
}

function smallSteps(): DebugItem[] {
  // These are the settings objects themselves, not copies. A row carries the object and a key, so
  // whatever the menu writes through it lands in the settings.
  const { body, sim } = S;
  return [
    header(tr('Ragdoll solver v2', '布娃娃解算器 v2')),
    toggle(tr('Solver v2 (off = old)', '解算器 v2（關 = 舊版）'), body, 'ragdollV2'),
    range(
      tr('Joint damping, decay per second (corpse)', '關節阻尼（每秒衰減，屍體）'),
      body,
      'jointDamp',
      [0, 30, 0.5],
    ),
    range(
      tr('Muscle tone damping per second (alive)', '肌張力阻尼（每秒，活人）'),
      body,
      'jointTone',
      [0, 30, 0.5],
    ),
    range(tr('Bounce on impact (restitution)', '落地反彈（恢復係數）'), body, 'restitution', [0, 0.5, 0.01]),
    range(
      tr('Static friction (cloth on floor)', '靜摩擦係數（衣服對地面）'),
      body,
      'muStatic',
      [0.1, 1.5, 0.05],
    ),
    range(tr('Sliding friction', '滑動摩擦係數'), body, 'muKinetic', [0.1, 1.5, 0.05]),
    range(
      tr('Ligament give (hip / shoulder / leg twist, 1 = rigid)', '韌帶彈性（髖 / 肩 / 腿扭轉，1 = 硬）'),
      body,
      'ligK',
      [0.05, 1, 0.05],
    ),
    toggle(
      tr('Muscles only push through what they touch', '肌肉只能透過碰到的東西出力'),
      body,
      'supportGate',
    ),
    range(tr('Substeps per physics step', '每個物理步的子步數'), sim, 'iterations', [2, 12, 1]),
  ];
}

/**
 * No row here passes an onChange, so nothing in this tab reacts to a new value; the code that
 * reads S.body has to pick it up.
 */
function muscles(): DebugItem[] {
  const { body } = S;
  return [
    header(tr('Muscles / old solver', '肌肉 / 舊版專用')),
    range(tr('Muscle stiffness (kp)', '肌肉剛性 kp'), body, 'kp', [50, 1500, 10]),
    range(tr('Muscle damping (kd)', '肌肉阻尼 kd'), body, 'kd', [0, 120, 1]),
    range(tr('Velocity retention', '速度保留'), body, 'damping', [0.95, 1, 0.001]),
    range(tr('Ground friction', '地面摩擦'), body, 'friction', [0, 1, 0.01]),
    range(tr('Fracture splint', '骨折殘餘支撐'), body, 'fractureSplint', [0, 0.1, 0.001]),
  ];
}

/**
 * The reset button at the end covers exactly the four sliders above it. A fifth slider would need
 * its value in STIFFNESS too, or the button would pass it by.
 */
function stiffness(): DebugItem[] {
  const { body } = S;
  return [
    header(tr('Stiffness / lightness', '僵硬度 / 輕盈度')),
    range(tr('Joint stiffness', '關節僵硬度'), body, 'muscleDamp', [0, 0.9, 0.01]),
    range(
      tr('Corpse stiffness (share left when limp)', '屍體僵硬度（沒肌力時剩多少）'),
      body,
      'limpTone',
      [0, 1, 0.01],
    ),
    range(tr('Ragdoll gravity', '布娃娃重力倍率'), body, 'gravityK', [0.1, 2, 0.05]),
    range(
      tr('Lightness (push / hit response)', '輕盈度（被打 / 推的反應）'),
      body,
      'lightness',
      [0.25, 4, 0.05],
    ),
    button(
      tr('Reset these four', '這四項恢復預設'),
      () => Object.assign(body, STIFFNESS),
      tr('Reset', '恢復'),
    ),
  ];
}

/**
 * The speeds are set independently of each other. Walking goes up to 2.5 and running starts at
 * 1.5, so the sliders themselves do not keep a run faster than a walk.
 */
function behaviour(): DebugItem[] {
  const { body } = S;
  return [
    toggle(tr('Anatomical joints (off = old)', '解剖關節（關 = 舊版）'), body, 'anatomicalJoints'),
    toggle(tr('Corpse physics (no self-twitching)', '屍體物理（不會自己抽搐）'), body, 'corpsePhysics'),
    toggle(tr('Active ragdoll (experimental)', '主動布娃娃（實驗）'), body, 'euphoria'),
    toggle(tr('Ragdoll physics 10-08 (off = before)', '10-08 布娃娃物理（關 = 改之前）'), body, 'v1008'),
    range(tr('Hit flinch', '中彈瞬間無力'), body, 'hitFlinch', [0, 1, 0.01]),
    range(tr('Balance limit (m)', '失衡距離 m'), body, 'balanceLimit', [0.15, 1, 0.01]),
    range(tr('Walk speed', '步行速度'), body, 'walkSpeed', [0.5, 2.5, 0.05]),
    range(tr('Run speed', '奔跑速度'), body, 'runSpeed', [1.5, 7, 0.1]),
    range(tr('Crawl speed', '爬行速度'), body, 'crawlSpeed', [0.1, 1, 0.01]),
  ];
}

function bones(game: Game): DebugItem[] {
  // Called in two stages: the outer call fixes the bone while the rows are built, the inner one
  // runs on the press. That way the creature is chosen by where the crosshair is then.
  const snap = (key: string, bone: number) => () => {
    // Falls back to the first creature, and is undefined when there is none; the question marks
    // below then make the press do nothing.
    const c = anyTarget(game);
    // The ragdoll knows the bone by number and the physiology knows the injury by text key, so
    // both must be told. The left femur gives fracture(4, 0.5) here and 'a.femur_l' with 0.9
    // below.
    c?.rag.fracture(bone, 0.5);
    c?.phys.addPlain('fracture', key, 0.9);
  };
  return [
    header(tr('Break bones (NPC at crosshair)', '打斷骨頭（準星指到的 NPC）')),
    ...BONES.map(([key, bone]) => button(t(key), snap(key, bone), tr('Break', '打斷'))),
  ];
}
