// sim.ts: the debug menu's tab for time, physics and what everybody is spared.

import { S } from '../../core/settings';
import { tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { button, info, range, toggle } from './entries';

/**
 * Most switches write to S.sim, S.body or S.debug, but the player model belongs to S.player. The
 * terminal's row is spread in from a list of one or none: it needs a terminal and is left out in
 * the backrooms. That is decided when the rows are built, not when they are used.
 */
export function sim(game: Game): DebugItem[] {
  const { sim, body, debug } = S;
  return [
    toggle(tr('Pause simulation', '暫停模擬'), sim, 'paused'),
    range(tr('Time scale', '時間倍率'), sim, 'timeScale', [0.05, 2, 0.05]),
    toggle(tr('Slow motion (Shift+M)', '慢動作（Shift+M）'), sim, 'slowMo'),
    range(tr('Slow motion scale (< >)', '慢動作倍率（< >）'), sim, 'slowScale', [0.05, 0.9, 0.05]),
    range(tr('Physiology speed', '生理時間倍率'), sim, 'physiologyScale', [1, 30, 1]),
    range(tr('Solver iterations', '約束迭代次數'), sim, 'iterations', [2, 14, 1]),
    toggle(tr('New ragdoll optimization', '新布娃娃優化'), body, 'newOpt'),
    info(() =>
      tr(
        'Soft contact (slide out of floors), 12% smaller self-collision, softer joint limits,\n' +
          'adaptive damping on solver spikes, 2x iterations for limp bodies, joint volume-preserving skin.',
        '軟接觸（卡進地板慢慢滑出）、自碰撞縮小 12%、關節限制變軟、\n' +
          '穿模彈出的速度動態阻尼、屍體 / 昏迷加倍迭代、網格關節保體積。',
      ),
    ),
    toggle(tr('Freeze AI', '凍結 AI'), debug, 'freezeAI'),
    toggle(tr('NPCs cannot die', 'NPC 不會死'), debug, 'godMode'),
    toggle(tr('Yoxi: unlock height limits', 'Yoxi 身高不限'), debug, 'yoxiFreeHeight'),
    toggle(tr('Player model (Demo)', '玩家模型（Demo）'), S.player, 'body'),
    ...(game.terminal && !game.backrooms ? [terminal(game)] : []),
  ];
}

function terminal(game: Game): DebugItem {
  // The terminal goes first and is then asked whether it is open. Only then does the menu close,
  // so a terminal that stays shut doesn't leave the player with neither of them.
  const open = () => {
    game.terminal?.toggle(true);
    if (game.terminal?.open) game.debugMenu?.toggle(false);
  };
  // The action stands between the row's label and the word on its button.
  return button(tr('Terminal (~)', '終端機（~）'), open, tr('Open', '打開'));
}
