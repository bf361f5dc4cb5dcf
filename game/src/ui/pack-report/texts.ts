// texts.ts: what the report on a weapon pack says beside the report's own lines.

const GAP = '   ';

export const UI = {
  en: {
    pack: 'Mod pack',
    close: 'Close',
    gun: 'Gun',
    attachment: 'Attachment',
    melee: 'Melee',
    report: (errors: number, warnings: number) => `Import report  ${errors} errors / ${warnings} warnings`,
  },
  zh: {
    pack: '模組包',
    close: '關閉',
    gun: '槍',
    attachment: '配件',
    melee: '近戰',
    report: (errors: number, warnings: number) => `匯入報告  ${errors} 錯誤 / ${warnings} 警告`,
  },
} as const;

/** What a line of the report begins with. */
export const LEVELS = {
  en: { err: 'ERROR  ', warn: 'WARN  ', ok: '' },
  zh: { err: '錯誤  ', warn: '警告  ', ok: '' },
} as const;

/** What the marks on a model mean, in three lines. */
export const LEGEND = {
  en: {
    gun: [
      ['red box = pt_grip / pt_muzzle', 'white box = other pt_'].join(GAP),
      ['wire box = slot_', 'red line = sight line', 'grey line = bore'].join(GAP),
      ['pink mesh = unknown name (treated as body)', 'drag = rotate', 'wheel = zoom'].join(GAP),
    ],
    melee: [
      ['red box = handle__ grip point', 'white box = tip'].join(GAP),
      ['red line = attack direction (+X)', 'dark red mesh = bloodMeshes'].join(GAP),
      ['drag = rotate', 'wheel = zoom'].join(GAP),
    ],
  },
  zh: {
    gun: [
      ['紅方塊 = pt_grip / pt_muzzle', '白方塊 = 其他 pt_'].join(GAP),
      ['線框 = slot_ 插槽', '紅線 = 瞄準線', '灰線 = 槍管方向'].join(GAP),
      ['粉紅 mesh = 名稱不認得（當成 body）', '拖曳 = 旋轉', '滾輪 = 縮放'].join(GAP),
    ],
    melee: [
      ['紅方塊 = handle__ 握持點', '白方塊 = 刀尖'].join(GAP),
      ['紅線 = 攻擊方向（+X）', '暗紅 mesh = bloodMeshes（會染血）'].join(GAP),
      ['拖曳 = 旋轉', '滾輪 = 縮放'].join(GAP),
    ],
  },
} as const;
