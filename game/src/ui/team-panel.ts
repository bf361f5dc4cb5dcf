// team-panel.ts: how many of each side still stand, and who has won.

import { t } from '../core/text';
import type { Factions } from '../factions/factions';
import { addStyles, element, overlay } from './elements';
import { C, injectTheme } from './theme';

const STYLES = `
.qv-teamhud { left: 50%; top: 7.5vh; transform: translateX(-50%); z-index: 10; min-width: 200px; padding: 6px 14px;
  box-sizing: border-box; text-align: center; font: 13px/1.4 ${C.font}; color: ${C.white}; background: ${C.black};
  border: 1px solid ${C.line}; border-left: 3px solid ${C.red}; white-space: nowrap; }
.qv-teamhud .red b:first-child { color: ${C.red}; }
.qv-teamhud .blue b:first-child { color: #3d6fe0; }
.qv-teamhud .n { margin: 0 5px; font-size: 20px; }
.qv-teamhud i { font-style: normal; color: ${C.grey}; }
.qv-teamhud .bar { margin: 0 12px; }
@media (max-width: 940px) { /* between the x-ray panel and the readings, below the slow-motion tag */
  :not(.qv-touch) > .qv-teamhud { top: 52px; max-width: 236px; padding: 4px 10px; white-space: normal; }
}
.qv-teamhud .now { font-size: 10px; letter-spacing: 0.14em; text-transform: uppercase; }
`;

export class TeamPanel {
  private el: HTMLElement | null = null; // made when it is first shown
  private shown = '';

  /** Null hides it. */
  show(f: Factions | null): void {
    if (!f) {
      if (this.el) this.el.style.display = 'none';
      return;
    }
    if (typeof document === 'undefined') return;
    if (!this.el) {
      injectTheme();
      addStyles(STYLES);
      this.el = overlay('qv-teamhud', '');
    }
    this.el.style.display = 'block';
    const status = statusOf(f);
    const { red, blue } = f.count;
    const text = [red.ok, red.tot, blue.ok, blue.tot, status].join('|');
    if (text === this.shown) return;
    this.shown = text;
    const row = element('div', '');
    row.append(side(f, 'red'), element('i', 'bar', '|'), side(f, 'blue'));
    this.el.replaceChildren(row, element('div', 'now', status));
  }
}

function side({ count }: Factions, team: 'red' | 'blue'): HTMLElement {
  const cell = element('span', team);
  const { ok, tot } = count[team];
  cell.append(
    element('b', '', t(`team.${team}`)),
    element('b', 'n', String(ok)),
    element('i', '', `/ ${tot}`),
  );
  return cell;
}

function statusOf(f: Factions): string {
  const does = t(f.subKey);
  const weapons = t(`load.${f.loadout}`);
  if (f.winner === 'none') return t('team.draw');
  if (f.winner) return `${t(`team.${f.winner}`)} ${t('team.wins')}`;
  const calls = f.mode === 'fight';
  if (f.fighting) return `${t('team.fighting')} / ${weapons}${calls ? ` / ${does}` : ''}`;
  const now = `${t('team.mode')}: ${does}`;
  if (f.truceOn) return `${t('team.truce')} / ${now}`;
  return calls ? `${now} / ${t('team.wheel')}: ${weapons}` : now;
}
