// chinese.ts: the Chinese article.

import { fmtTime, type InjuryFacts, type SuspectFacts } from './facts';
import type { PaperRecord } from './record';
import type { Reporter } from './reporter';

/**
 * Words the Chinese article. The methods of the exported reporter take counts and kinds that are
 * already worked out and return finished sentences. Small numbers become characters through
 * `word`, weapons come from a table that also holds their measure words, and fates and wounds are
 * gathered as phrases before they are joined. Nothing is remembered between calls.
 */
const NUMBERS = ['零', '一', '兩', '三', '四', '五', '六', '七', '八', '九'];

const EVENTS: Readonly<Record<string, string>> = {
  window: '駕駛直接隔著車窗開槍',
  idgun: '駕駛說要拿駕照，拿出來的卻是槍',
  paxwin: '乘客從車窗開槍',
  exit: '有人下車直接衝向員警',
  carcover: '車上的人躲到車後開始射擊',
  flank: '一名乘客溜下車，繞到員警側面',
  ambush: '在附近等候的同夥向員警開槍',
  handover: '罰單遞過去的那一刻，駕駛撲了上來',
  run: '駕駛跳下車徒步逃跑',
  drive: '駕駛油門踩到底，沿街逃逸',
};

const ARMS: Readonly<Record<string, readonly [name: string, measure: string]>> = {
  glock: ['Glock 手槍', '把'],
  ak: ['AK 步槍', '把'],
  shotgun: ['泵動式霰彈槍', '把'],
  knife: ['刀', '把'],
  bat: ['球棒', '支'],
  thrown: ['手榴彈', '顆'],
};
/**
 * For the kind `other`, under which countSuspects gathers the weapons that have no entry above.
 */
const OTHER_ARM = ['槍', '把'] as const;

export const CHINESE: Reporter = {
  lead: ({ map, ...o }) => (map === 'traffic' ? trafficLead(o) : drillLead(o)),
  // An event missing from the table gives undefined, and writeArticle then leaves the paragraph
  // out.
  witnesses: (event) => EVENTS[event] && `目擊者表示，${EVENTS[event]}。`,
  suspects: (facts) => arms(facts) + outcomes(facts),
  injuries: (facts) => `根據事件報告，員警${wounds(facts).join('、')}。`,
  hostages(n, dead) {
    if (!dead) return n === 1 ? '人質平安獲救。' : `${word(n)}名人質全部平安獲救。`;
    // Zero dead is already handled, so this is a partial loss, and what remains below is the loss
    // of all.
    if (dead < n) return `${word(n)}名人質中，有${word(dead)}名沒能活著出來。`;
    return n === 1 ? '人質沒能活著出來。' : `${word(n)}名人質全部沒能活著出來。`;
  },
  heart(bpm) {
    const clause = bpm > 140 ? '，醫護人員形容這是身體在拼命求生' : bpm > 110 ? '，腎上腺素全面發作' : '';
    return `監測器顯示，員警的心率最高達到每分鐘 ${bpm} 下${clause}。`;
  },
  armName: (kind) => ARMS[kind]?.[0] ?? '武器',
};

/**
 * From ten on the digits stay: 3 becomes 三, 12 remains 12.
 */
const word = (n: number) => NUMBERS[n] ?? String(n);

type Ending = Pick<PaperRecord, 'ok' | 'time' | 'dead' | 'hits'>;

function trafficLead({ ok, time, dead, hits }: Ending): string {
  const start = `【大街訊】大街 1200 號路段的一場攔檢，在 ${fmtTime(time)} 後${ok ? '結束' : '嚴重失控'}。`;
  if (dead) return `${start}情況還沒控制住，到場員警就中傷倒地。`;
  return start + (hits ? `員警中了 ${hits} 下，但沒有倒下。` : '員警沒有受傷。');
}

function drillLead({ ok, time, dead, hits }: Ending): string {
  const start = `【訓練場訊】B 屋內的室內近戰演練，在 ${fmtTime(time)} 後${ok ? '順利完成' : '以失敗收場'}。`;
  if (dead) return `${start}進屋的員警在屋內倒下。`;
  return start + (hits ? `進屋的員警在清空房間時中了 ${hits} 下。` : '進屋的員警毫髮無傷。');
}

function arms({ armed, bare }: SuspectFacts): string {
  // Suspects who fought nobody are in neither count, so with only them there is nothing to say
  // about weapons.
  if (!armed.length) return bare ? '嫌犯赤手空拳攻擊員警。' : '';
  const phrases = armed.map(({ kind, n }) => {
    const [name, measure] = ARMS[kind] ?? OTHER_ARM;
    return `${word(n)}${measure}${name}`;
  });
  const rest = bare ? `；另外${word(bare)}人赤手空拳攻擊員警` : '';
  return `警方表示，嫌犯持有${phrases.join('、')}${rest}。`;
}

function outcomes({ n, killed, custody, ground, loose }: SuspectFacts): string {
  const who = (k: number) => (n === 1 ? '嫌犯' : `${word(k)}人`);
  const groups: [number, string][] = [
    [killed, '死亡'],
    [custody, '被逮捕'],
    [ground, '倒地不起'],
    [loose, '到最後仍然在逃'],
  ];
  const phrases = groups.filter(([k]) => k > 0).map(([k, fate]) => who(k) + fate);
  // The four groups share out all suspects, so a single suspect has exactly one phrase. Three
  // suspects, one killed and two arrested, give 三名嫌犯中，一人死亡、兩人被逮捕。
  return n === 1 ? `最後${phrases[0]}。` : `${word(n)}名嫌犯中，${phrases.join('、')}。`;
}

function wounds(facts: InjuryFacts): string[] {
  const { bullets, stabs, blows, blasts, burns } = facts;
  const phrases: string[] = [];
  if (bullets) phrases.push(struck(facts));
  if (stabs) phrases.push(`被刺${word(stabs)}刀`);
  if (blows) phrases.push(`被拳頭或棍棒打中${word(blows)}下`);
  if (blasts) phrases.push('被爆炸波及');
  if (burns) phrases.push('被燒傷');
  return phrases;
}

function struck({ bullets, vest, less }: InjuryFacts): string {
  const stopped =
    vest === 0 ? '' : vest === bullets ? '，全被防彈背心擋下' : `，其中${word(vest)}發被防彈背心擋下`;
  // `less` counts less-lethal hits of whatever kind, not just bullets, so it is compared with >=
  // and not with equality.
  const soft = less === 0 ? '' : less >= bullets ? '（都是低致命彈）' : `（${word(less)}發是低致命彈）`;
  return `中了${word(bullets)}發子彈${stopped}${soft}`;
}
