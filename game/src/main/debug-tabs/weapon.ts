// weapon.ts: the debug menu's tab for guns. The pistol's own values serve many hits of others, too.

import { S } from '../../core/settings';
import { t, tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { button, range, toggle } from './entries';

/**
 * The sliders change S.weapon directly. The item gun's row is the only one here that acts on the
 * game itself, which is why this tab needs `game`.
 */
export function weapon(game: Game): DebugItem[] {
  const { weapon, debug } = S;
  return [
    toggle(tr('Infinite ammo', '無限彈藥'), debug, 'infiniteAmmo'),
    range(tr('Muzzle velocity (m/s)', '初速 m/s'), weapon, 'muzzleVelocity', [150, 900, 5]),
    range(tr('Penetration (cm tissue)', '穿透力（公分軟組織）'), weapon, 'penetrationCm', [10, 150, 1]),
    range(tr('Bone cost (cm)', '骨頭消耗 cm'), weapon, 'boneCostCm', [0, 40, 1]),
    range(tr('Impact scale', '衝擊倍率'), weapon, 'impactScale', [0, 40, 0.5]),
    range(tr('Fire rate (rpm)', '射速 rpm'), weapon, 'rpm', [60, 1200, 10]),
    range(tr('Reload time', '換彈時間'), weapon, 'reloadTime', [0.3, 4, 0.05]),
    range(tr('Hip spread', '腰射散佈'), weapon, 'spreadHip', [0, 6, 0.1]),
    range(tr('Recoil', '後座力'), weapon, 'recoilKickUp', [0, 8, 0.1]),
    range(tr('Viewmodel FOV', '持槍 FOV'), weapon, 'viewFov', [40, 80, 1]),
    button(t('tool.itemgun'), () => takeItemGun(game), tr('Equip', '拿出來')),
  ];
}

function takeItemGun(game: Game): void {
  // The gun is added before anything selects it.
  game.addItemGun();
  // The spawner is put away before the new tool is taken up, so that the two aren't in use
  // together.
  game.spawner.deactivate();
  game.wheel.select('itemgun');
  // The wheel and the game each keep the chosen tool; both get the same id, or the wheel would
  // show something other than what is held.
  game.tool = 'itemgun';
}
