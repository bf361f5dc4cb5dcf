// headlines.ts: the headline for each way a scenario ends, and the jokes for a stop on which nothing happened.

import { tr } from '../../core/text';
import type { PaperRecord } from './record';

/**
 * Chooses the headline and the deck for a finished scenario from the title of its end. A quiet
 * stop without blame gets a joke picked by a seed made from its time; other ends go through
 * trueEnd, which may swap the title for one that fits the suspects and the gunfire, and are then
 * looked up in a table. An end that is not in the table gets a plain success or failure headline.
 * Texts are pairs of English and Chinese, and a title is recognised in either language.
 */
type Text = readonly [en: string, zh: string];

/** Headline and deck, the line below it. */
interface Front {
  headline: string;
  deck: string;
  /** Nothing happened: one joke more for the article. */
  joke?: string;
}

/**
 * These ends have names because the code below refers to them as well as the table. Their wording
 * must equal the title in the record exactly, since that is how an end is recognised; a changed
 * title would fall through to the plain headline.
 */
const QUIET_END: Text = ['Stop complete', '攔檢完成'];
const FORCE_END: Text = ['Unjustified use of force', '不當使用武力'];
const DOWN_END: Text = ['Suspect down', '嫌犯倒地'];
const CUSTODY_END: Text = ['Suspect in custody', '嫌犯已逮捕'];
const UNARMED_END: Text = ['An unarmed person died', '沒有武器的人死了'];
const BROKEN_END: Text = ['Stop broken off', '攔檢中斷'];
const SECURED_END: Text = ['Scene secured', '現場已控制'];

// biome-ignore format: a table
const HEADLINES: readonly (readonly [end: Text, headline: Text, deck: Text])[] = [
  [['You were shot', '你中彈倒下了'], ['OFFICER SHOT IN THE LINE OF DUTY', '員警執勤中彈'],
    ['Gunfire cut the encounter short before backup could reach the scene.', '支援還沒到，槍聲就結束了這場攔檢。']],
  [['You went down', '你倒下了'], ['OFFICER DOWN', '員警倒地'],
    ['A routine call turned violent in seconds.', '例行勤務在幾秒內變成暴力衝突。']],
  [['You left the scene', '你離開了現場'], ['OFFICER WALKS AWAY FROM UNFINISHED STOP', '攔檢未完，員警離開'],
    ['Witnesses saw the patrol car drive off.', '目擊者看見警車開走。']],
  [['Arrest made', '逮捕到案'], ['WANTED DRIVER ARRESTED WITHOUT A FIGHT', '通緝駕駛束手就擒'],
    ['A licence check turned up a warrant.', '查驗駕照時發現通緝令。']],
  [['Suspect escaped', '嫌犯逃走了'], ['SUSPECT VANISHES INTO THE FOG', '嫌犯消失在霧中'],
    ['Police ask the public for information.', '警方呼籲民眾提供線索。']],
  [DOWN_END, ['ARMED SUSPECT KILLED IN SHOOTOUT', '持械嫌犯槍戰中身亡'],
    ['The officer was not seriously hurt.', '員警沒有大礙。']],
  [CUSTODY_END, ['SUSPECT IN CUSTODY AFTER STANDOFF', '對峙後嫌犯落網'],
    ['The suspect was restrained at the scene.', '嫌犯在現場被制伏。']],
  [UNARMED_END, ['UNARMED CIVILIAN DIES AT TRAFFIC STOP', '攔檢釀命案，死者手無寸鐵'],
    ['The department has opened an internal investigation.', '警局已展開內部調查。']],
  [FORCE_END, ['QUESTIONS RAISED OVER OFFICER’S USE OF FORCE', '員警用武引發質疑'],
    ['Nobody in the vehicle had attacked the officer.', '車上沒有人攻擊過員警。']],
  [BROKEN_END, ['TRAFFIC STOP ENDS BEFORE ITS TIME', '攔檢提前結束'],
    ['Police are looking into what happened to the driver.', '駕駛發生了什麼事，警方還在調查。']],
  [SECURED_END, ['GUNFIRE ERUPTS AT TRAFFIC STOP, SCENE SECURED', '攔檢爆發槍戰，現場已控制'],
    ['Shots were exchanged on a busy street before the suspects were subdued.', '嫌犯被制伏之前，熱鬧的街上槍聲大作。']],
  [['Suspect fled', '嫌犯開車逃逸'], ['DRIVER SPEEDS OFF DURING TRAFFIC STOP', '攔檢途中駕駛加速逃逸'],
    ['The car was last seen heading north into fog.', '車子最後被看到往北開進霧裡。']],
  [['Building cleared', '建築物已清空'], ['TACTICAL TEAM CLEARS HOUSE B', '特勤小組清空 B 屋'],
    ['Every hostile was accounted for and all evidence was recovered.', '歹徒全數清點完畢，證物全部尋回。']],
  [['Cleared, hostages lost', '已清空，但人質死亡'], ['HOUSE CLEARED, BUT HOSTAGES LOST', '屋子清空，人質卻沒保住'],
    ['The raid ended at a heavy price.', '這次突襲付出了沉重的代價。']],
];

// biome-ignore format: a table
const QUIET: readonly (readonly [headline: Text, deck: Text])[] = [
  [['NOTHING HAPPENED TODAY', '今天什麼事都沒發生'],
    ['The officer checked a licence and wrote a ticket. Everyone went home. Our reporter fell asleep in the van.', '員警查了駕照、開了罰單，大家都回家了。本報記者在車上睡著了。']],
  [['LOCAL MAN GETS TICKET, LIVES', '男子收到罰單，沒有生命危險'],
    ['The editors still wonder why this is on the front page.', '編輯部到現在還在想，這為什麼會上頭版。']],
  [['TRAFFIC STOP GOES EXACTLY AS PLANNED', '攔檢完全照計畫進行'],
    ['Sources call the encounter "fine". Readers are advised to skip to the crossword.', '消息人士形容過程「還好」。建議讀者直接翻到填字遊戲。']],
  [['SLOW NEWS DAY ON MAIN STREET', '大街上沒什麼新聞'],
    ['No shots, no chase, no headline. We printed one anyway.', '沒開槍、沒追車、沒頭條。我們還是印了一條。']],
];

const QUIET_BODY: readonly Text[] = [
  [
    'The photographer waited two hours for something to happen. Nothing did.',
    '攝影記者等了兩個小時，什麼事都沒發生。',
  ],
  [
    '"Have a nice day," said the driver. "You too," said the officer.',
    '「祝你有美好的一天。」駕駛說。「你也是。」員警說。',
  ],
  ['This story was going to be longer.', '這篇報導本來會更長。'],
];

/** The same for each drawing of one result: a photo that comes late must not change the joke. */
export function frontOf(o: PaperRecord): Front {
  const { title, ok, map, time, blame = [] } = o;
  // The title comes in the player's language, so both wordings are tried.
  const quiet = QUIET_END.includes(title);
  if (quiet && blame.length === 0) {
    const seed = seedOf(time);
    const [headline, deck] = QUIET[seed % QUIET.length];
    // Dividing by 8 first takes the joke from other bits than the headline, so the two are not
    // tied together. The time "1:05" gives the seed 7981685: remainder 1 of 4 picks the second
    // headline, and 997710 divides evenly by 3, which picks the first joke.
    const joke = tr(...QUIET_BODY[Math.floor(seed / 8) % QUIET_BODY.length]);
    // The jokes are about a driver and a stop, so a drill gets none.
    return { headline: tr(...headline), deck: tr(...deck), joke: map === 'traffic' ? joke : undefined };
  }
  // The English wording is enough from here on, because the table is searched for either one.
  const end = quiet ? FORCE_END[0] : trueEnd(o); // shots without cause are no joke
  const found = HEADLINES.find(([known]) => known.includes(end));
  if (found) return { headline: tr(...found[1]), deck: tr(...found[2]) };
  const plain: Text = ok ? ['MISSION ACCOMPLISHED', '任務完成'] : ['MISSION FAILED', '任務失敗'];
  // The title is already in the player's language and serves as the deck without translation.
  return { headline: tr(...plain), deck: title };
}

/** Not every suspect had a weapon, and not in every fight somebody fires: then the headline of another end is true. */
function trueEnd({ title, sus, gunfire }: PaperRecord): string {
  const down = DOWN_END.includes(title);
  // Only these two ends promise an armed fight; all other titles pass through as they are.
  if (!down && !SECURED_END.includes(title)) return title;
  // An empty `arm` means the suspect fought nobody, so it counts as unarmed, like fists.
  const armed = sus.some(({ arm }) => arm && arm !== 'fists');
  if (armed && gunfire) return title;
  // A secured scene without a death is reported as an arrest.
  if (!down && !sus.some(({ dead }) => dead)) return CUSTODY_END[0];
  // What is left is a suspect down or a death. With a knife in play but no shot fired, the page
  // speaks of a stop that ended early; with no weapon at all, of an unarmed person.
  return armed ? BROKEN_END[0] : UNARMED_END[0];
}

function seedOf(time: string): number {
  let seed = 7;
  // The unsigned shift keeps the seed a whole number from 0 to below 2^32, so the remainders above
  // are valid indexes.
  for (let i = 0; i < time.length; i++) seed = (seed * 31 + time.charCodeAt(i)) >>> 0;
  return seed;
}
