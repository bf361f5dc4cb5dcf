// page.ts: the front page that reports how a scenario ended.

import { getLang, tr } from '../../core/text';
import { addStyles, element } from '../elements';
import { C } from '../theme';
import { reporter, writeArticle } from './article';
import { sortLines } from './facts';
import { frontOf } from './headlines';
import { INK, PAPER } from './photos';
import type { PaperRecord } from './record';

/**
 * Draws the front page as DOM elements: masthead, kicker, headline, deck, and then the article
 * beside a column of statistics, with the key hints below. paperPage gathers the texts first, from
 * the headline, the sorted lines and the article, and hands them to small functions that each
 * build one part. It does not add the styles itself, so injectPaperCSS has to run for the page to
 * look right. The only state kept is the flag that the styles are in place.
 */
const SECOND_INK = '#3a3a38';
const SERIF = "Georgia,'Times New Roman','Noto Serif TC','Songti TC',PMingLiU,serif";
const HEAD = "'Times New Roman',Georgia,'Noto Serif TC','Songti TC',serif";
const FIRST_ISSUE = 1000; // of 1 January 2026
const DAY = 86_400_000; // ms

/**
 * The resting tilt stands both in the last keyframe and in the rule for the paper. They must
 * agree, or the page would jump when the animation ends, and a page redrawn without it would lie
 * at another angle.
 */
const STYLES = `
@keyframes qvPaperIn { from { transform: rotate(-540deg) scale(0.05); opacity: 0; } 70% { opacity: 1; }
  to { transform: rotate(-1.2deg); } }
.qv-paper { width: 720px; box-sizing: border-box; padding: 14px 18px 12px; color: ${INK}; font: 12.5px/1.5 ${SERIF};
  background: radial-gradient(rgba(0,0,0,0.035) 0.5px, transparent 0.5px) 0 0 / 3px 3px, ${PAPER};
  box-shadow: 0 14px 46px rgba(0,0,0,0.5); transform: rotate(-1.2deg); }
.qv-paper-in { animation: qvPaperIn 0.55s cubic-bezier(.2,.75,.25,1) both; }
.qv-paper p, .qv-paper figure { margin: 0; }
.qv-paper hr { margin: 3px 0; border: 0; height: 1px; background: ${INK}; }
.qv-paper hr.two { height: 2px; }
.qv-paper hr.three { height: 3px; }
.qv-paper .top { display: flex; justify-content: space-between; font-size: 10px; letter-spacing: 0.12em;
  color: ${SECOND_INK}; }
.qv-paper .name { text-align: center; font: 900 44px/1.1 ${HEAD}; }
.qv-paper:lang(zh) .name { font-size: 40px; letter-spacing: 0.2em; }
.qv-paper .motto { text-align: center; font-style: italic; font-size: 10px; color: ${SECOND_INK}; }
.qv-paper .kicker { margin-top: 6px; font-weight: bold; font-size: 10px; letter-spacing: 0.14em; }
.qv-paper .kicker b { margin-left: 8px; padding: 1px 5px; background: ${INK}; color: ${PAPER}; }
.qv-paper h1 { margin: 2px 0; font: 900 36px/1.05 ${HEAD}; }
.qv-paper:lang(zh) h1 { font-size: 34px; }
.qv-paper .deck { font-style: italic; font-size: 16px; line-height: 1.3; color: ${SECOND_INK}; }
.qv-paper:lang(zh) .deck { font-size: 15px; }
.qv-paper .columns { display: flex; gap: 14px; margin-top: 6px; }
.qv-paper .article { flex: 1; text-align: justify; }
.qv-paper .article p + p { text-indent: 1.2em; }
.qv-paper:lang(en) .article p:first-of-type::first-letter { float: left; padding: 3px 5px 0 0;
  font: 900 34px/0.8 ${HEAD}; }
.qv-paper .blame { color: ${C.red}; font-weight: bold; }
.qv-paper figure img { display: block; width: 100%; box-sizing: border-box; border: 1px solid ${INK}; }
.qv-paper figcaption { font-style: italic; font-size: 10px; line-height: 1.3; color: ${SECOND_INK}; text-align: left; }
.qv-paper figcaption small { font-size: 8px; font-style: normal; letter-spacing: 0.1em; }
.qv-paper .article figure { float: left; width: 52%; margin: 3px 10px 4px 0; }
.qv-paper .stats { width: 30%; min-width: 150px; padding-left: 12px; box-sizing: border-box; font-size: 11.5px;
  border-left: 1px solid ${INK}; }
.qv-paper .stat { display: flex; justify-content: space-between; gap: 8px; border-bottom: 1px dotted ${INK}; }
.qv-paper .stat b { white-space: nowrap; }
.qv-paper .stats figure { margin: 8px 0; }
.qv-paper .closing { margin-top: 8px; font-style: italic; font-size: 10px; }
.qv-paper-keys { display: inline-block; margin-top: 10px; padding: 7px 12px; }
.qv-paper-keys span { margin-right: 14px; }
@media (max-height: 520px) { .qv-paper-keys button.qv-key { min-height: 56px; font-size: 18px; } } /* shrinks with the page */
.qv-paper-wrap .qv-key { background: ${C.red}; color: ${C.white}; }
`;

/**
 * Kept for the life of the module, so the styles are added once however often a page is shown.
 */
let styled = false;

export function injectPaperCSS(): void {
  if (styled) return;
  styled = true;
  addStyles(STYLES);
}

/** The page and the keys under it. It flies in spinning unless it is drawn `again` for a photo that came late. */
export function paperPage(o: PaperRecord, again = false): HTMLElement {
  const all = element('div', '');
  const page = element('div', again ? 'qv-paper' : 'qv-paper qv-paper-in');
  // The :lang rules in the styles depend on this: smaller type for Chinese headings, and the large
  // first letter for English only.
  page.lang = getLang();
  const { headline, deck, joke } = frontOf(o);
  // Lines with a label go to the statistics; the rest are sentences that end the article.
  const { stats, notes } = sortLines(o);
  const columns = element('div', 'columns');
  columns.append(article(o, writeArticle(o, joke, notes)), statistics(o, stats));
  page.append(
    ...masthead(),
    kicker(o),
    element('h1', '', headline),
    element('p', 'deck', deck),
    element('hr', ''),
    columns,
  );
  // The keys stay outside the page element, so they are neither tilted nor spun with the paper.
  all.append(page, keys(o));
  return all;
}

function masthead(): HTMLElement[] {
  const top = element('div', 'top');
  top.append(
    element('span', '', tr(`VOL. XII · NO. ${issue()}`, `第十二卷 · 第 ${issue()} 號`)),
    element('span', '', today()),
    element('span', '', tr('PRICE 50 CENTS', '每份五角')),
  );
  return [
    top,
    element('hr', 'two'),
    element('p', 'name', tr('The Quilvane Daily', 'Quilvane 日報')),
    element('p', 'motto', tr('ALL THE NEWS THAT BLEEDS', '會流血的新聞都在這裡')),
    element('hr', ''),
    element('hr', 'three'),
  ];
}

/** Calendar days: not every day has 24 hours. */
function issue(): number {
  const now = new Date();
  // The local date is read but placed at midnight UTC, like the date it is compared with, so clock
  // changes cannot shift the count. On 3 January 2026 the difference is two days and the issue is
  // 1002.
  const day = Date.UTC(now.getFullYear(), now.getMonth(), now.getDate());
  return FIRST_ISSUE + Math.round((day - Date.UTC(2026, 0, 1)) / DAY);
}

function today(): string {
  const now = new Date();
  // getMonth counts from 0, so January needs the 1 added.
  if (getLang() === 'zh') return `${now.getFullYear()}年${now.getMonth() + 1}月${now.getDate()}日`;
  const long = { weekday: 'long', year: 'numeric', month: 'long', day: 'numeric' } as const;
  return now.toLocaleDateString('en-US', long).toUpperCase();
}

function kicker({ map, ok }: PaperRecord): HTMLElement {
  const traffic = map === 'traffic';
  const place = traffic
    ? tr('METRO · MAIN STREET', '都會 · 大街')
    : tr('METRO · POLICE TRAINING', '都會 · 警察訓練');
  const el = element('p', 'kicker', place);
  // Only a failed scenario is breaking news.
  if (!ok) el.append(element('b', '', tr('BREAKING', '快訊')));
  return el;
}

function article({ photo, map, blame = [] }: PaperRecord, paragraphs: string[]): HTMLElement {
  const el = element('div', 'article');
  const caption =
    map === 'traffic'
      ? tr('The scene on Main Street moments after it was over.', '事件結束後不久的大街現場。')
      : tr('Inside House B at the end of the drill.', '演練結束時的 B 屋內部。');
  // The photo goes in first because it floats left and the text has to flow around it. The first
  // paragraph still gets its large initial, since first-of-type counts only p elements. Without an
  // address the figure is left out, and the page can be drawn again when there is one.
  if (photo) el.append(picture(photo, caption));
  el.append(...paragraphs.map((text) => element('p', '', text)));
  // Blame comes after the whole story, in a class of its own that prints it bold and red.
  el.append(...blame.map((text) => element('p', 'blame', text)));
  return el;
}

function statistics({ ok, photo2, photo2Kind = '' }: PaperRecord, stats: [string, string][]): HTMLElement {
  const el = element('div', 'stats');
  el.append(element('hr', 'two'));
  // The values arrive ready to print: sortLines has already rewritten the times and added the
  // heart rate.
  for (const [label, value] of stats) {
    const row = element('div', 'stat');
    row.append(element('span', '', label), element('b', '', value));
    el.append(row);
  }
  if (photo2) {
    // A photo without a kind leaves the empty default, for which armName returns its general word,
    // so the caption still reads well.
    const name = reporter().armName(photo2Kind);
    el.append(
      picture(photo2, tr(`Evidence: the ${name} recovered at the scene.`, `證物：現場查獲的${name}。`)),
    );
  }
  const closing = ok
    ? tr('Case closed, the department said.', '警局表示，全案偵結。')
    : tr('Continued on page A6.', '文轉 A6 版。');
  el.append(element('p', 'closing', closing));
  return el;
}

function picture(src: string, caption: string): HTMLElement {
  const el = element('figure', '');
  const img = document.createElement('img');
  img.src = src;
  // The space at the end separates the caption from the credit that follows on the same line.
  const text = element('figcaption', '', `${caption} `);
  text.append(element('small', '', tr('STAFF PHOTO', '本報攝影')));
  el.append(img, text);
  return el;
}

function keys({ keys: hints }: PaperRecord): HTMLElement {
  const el = element('div', 'qv-panel qv-paper-keys');
  for (const [key, label] of hints) {
    const hint = element('span', '', label);
    // The key is put before the label that the span already holds, so a hint reads key first.
    hint.prepend(element('b', 'qv-key', key));
    el.append(hint);
  }
  return el;
}
