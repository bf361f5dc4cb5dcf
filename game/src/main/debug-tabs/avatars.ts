// avatars.ts: the debug menu's tab for people who wear the player's avatars.

import { takeOffAvatar } from '../../body/avatar/attach';
import { VRM_DBG } from '../../body/avatar/drive';
import { megabytes } from '../../body/avatar/store';
import { isPerson } from '../../body/human/person';
import { t, tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { button, header, info, target, toggle } from './entries';

/**
 * Builds the rows that import avatars, put them on people, take them off and choose what is
 * displayed. Spawning and applying both work with the first entry of the library's list, looked up
 * at the moment of the press. The display rows write to the shared VRM_DBG object, and the last
 * row lists whoever wears an avatar now.
 */
const BODIES = ['vrm', 'native', 'both'] as const;

export function avatars(game: Game): DebugItem[] {
  const { vrmLib: lib } = game;
  // Without an avatar library the tab has no rows, and everything below can rely on lib.
  if (!lib) return [];
  // A function, not a value, because the list can change after the rows are built. It gives null
  // while nothing has been imported.
  const latest = () => lib.list[0] ?? null;
  return [
    header(
      tr(
        'Import (or drag a .vrm onto the game). Manage them in ESC > Mods & Customize > VRM',
        '匯入（也可以把 .vrm 直接拖進遊戲畫面）。管理在 ESC「模組&自訂」→ VRM',
      ),
    ),
    button(tr('VRM file', 'VRM 檔案'), () => game.pickVRM(), tr('Import', '匯入')),
    info(() => {
      // An error is put before either text, so a failed import shows up even when older files are
      // listed.
      const failed = lib.err ? `${tr('Failed: ', '失敗：')}${lib.err}\n` : '';
      const [last] = lib.list;
      if (!last) return failed + tr('No file', '尚未匯入');
      return `${failed}${last.name}  ${megabytes(last)}MB  (${lib.list.length})`;
    }),
    header(tr('Spawn (latest import)', '生成（最近匯入的那個）')),
    button(
      tr('VRM NPC at crosshair', '在準星處生成 VRM NPC'),
      () => lib.spawnAt(latest()?.id ?? ''),
      tr('Spawn', '生成'),
    ),
    button(
      tr('Apply to target', '套用到目標'),
      () => void lib.apply(target(game) ?? game.creatures.find(isPerson), latest(), false),
      tr('Apply', '套用'),
    ),
    button(
      tr('Remove VRM from all', '全部拿掉 VRM'),
      () => wearers(game).forEach(takeOffAvatar),
      tr('Remove', '移除'),
    ),
    header(tr('Display', '顯示')),
    {
      type: 'select',
      label: tr('Body shown', '顯示的身體'),
      options: [
        ['vrm', 'VRM'],
        ['native', tr('Game body', '遊戲原本的身體')],
        ['both', tr('Both (alignment check)', '兩個疊在一起（對位）')],
      ],
      get: () => VRM_DBG.mode,
      set(mode) {
        // The menu hands over a plain string. Looking it up in BODIES narrows it to one of the
        // three modes, and any other value becomes 'vrm'.
        VRM_DBG.mode = BODIES.find((one) => one === mode) ?? 'vrm';
      },
    },
    toggle(tr('Spring bones (hair, skirt)', '彈簧骨（頭髮、裙子）'), VRM_DBG, 'spring'),
    toggle(tr('Face follows physiology', '表情跟著生理'), VRM_DBG, 'face'),
    info(() =>
      tr(
        'Physics, physiology, AI, ballistics run on the game skeleton; the VRM mesh is re-bound to it\n' +
          '(wounds, blood, burns, fractures, amputation, X-ray shell all apply to the VRM).',
        '物理、生理、AI、彈道都跑在遊戲骨架上，VRM 網格改綁到遊戲的骨頭\n' +
          '（傷口、血、燒傷、骨折、截肢、透視的殼都會出現在 VRM 上）。',
      ),
    ),
    info(
      () =>
        wearers(game)
          .map(({ id, state, vrm }) => {
            // The filter in wearers does not narrow the type, hence the question marks, although
            // everyone who gets here has an avatar.
            const title = vrm?.vrm._meta ?? '';
            return `#${id} ${t(`s.${state}`).padEnd(12)} ${title}  x${vrm?.scale.toFixed(2)}`;
          })
          .join('\n') || '-',
    ),
  ];
}

/**
 * The result is a separate array, so taking an avatar off during a loop over it skips nobody.
 */
const wearers = ({ creatures }: Game) => creatures.filter(isPerson).filter(({ vrm }) => vrm);
