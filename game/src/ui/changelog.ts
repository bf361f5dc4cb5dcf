// changelog.ts: the patch notes. They open by themselves once for each new version.

import { store, stored } from '../core/stored';
import { getLang, onLangChange } from '../core/text';
import { addStyles, button, element } from './elements';
import { NOTES, type Section, type VersionNotes } from './notes';
import { C, injectTheme } from './theme';

const KEY = 'quv.seenVer';

const UI = {
  en: { title: 'PATCH NOTES', close: 'CLOSE', ver: 'VERSION' },
  zh: { title: '更新日誌', close: '關閉', ver: '版本' },
} as const;

const STYLES = `
.qv-notes { position: fixed; inset: 0; z-index: 50; display: none; align-items: center; justify-content: center;
  background: rgba(9,9,10,0.62); }
.qv-notes .qv-panel { display: flex; flex-direction: column; width: min(640px, 100vw - 32px); box-sizing: border-box;
  max-height: calc(100vh - 48px); font-size: 13px; line-height: 1.6; background: ${C.blackSolid}; }
.qv-notes .head { flex: none; display: flex; align-items: center; justify-content: space-between; padding: 12px 18px;
  border-bottom: 1px solid ${C.line}; font-weight: bold; letter-spacing: 0.24em; }
.qv-notes button { font: inherit; font-weight: bold; color: inherit; background: none; border: 0; cursor: pointer; }
.qv-notes .head button { padding: 3px 12px; background: ${C.red}; letter-spacing: 0.08em; }
.qv-touch .qv-notes .head button { min-height: 32px; }
.qv-notes .list { overflow-y: auto; padding: 4px 18px 18px; touch-action: pan-y; }
.qv-notes .ver { display: flex; justify-content: space-between; width: 100%; padding: 9px 0; color: ${C.grey};
  border-bottom: 1px solid ${C.line}; letter-spacing: 0.08em; }
.qv-notes .ver.open { color: ${C.white}; }
.qv-notes .ver i { color: ${C.red}; font-style: normal; }
.qv-notes h3 { margin: 12px 0 2px; font: inherit; font-weight: bold; color: ${C.red}; letter-spacing: 0.16em; }
.qv-notes p { position: relative; margin: 0; padding-left: 16px; }
.qv-notes p::before { content: '-'; position: absolute; left: 2px; color: ${C.red}; }
.qv-notes p.sub { padding-left: 32px; color: ${C.grey}; }
.qv-notes p.sub::before { content: none; }
`;

export class Changelog {
  isOpen = false;
  private readonly expanded: Set<string>;
  private readonly el = element('div', 'qv-notes');

  constructor(private readonly version: string) {
    injectTheme();
    addStyles(STYLES);
    this.expanded = new Set([version]);
    document.body.append(this.el);
    this.el.addEventListener('pointerdown', (event) => {
      event.stopPropagation();
      if (event.target === this.el) this.close();
    });
    window.addEventListener('keydown', (event) => this.onKey(event), { capture: true });
    onLangChange(() => {
      if (this.isOpen) this.render();
    });
  }

  /** True when there was something new, which is shown now. */
  maybeShow(): boolean {
    if (stored(KEY) === this.version || !NOTES.some(({ version }) => version === this.version)) return false;
    this.open();
    return true;
  }

  open(): void {
    this.isOpen = true;
    this.render();
    this.el.style.display = 'flex';
    store(KEY, this.version);
  }

  close(): void {
    this.isOpen = false;
    this.el.style.display = 'none';
  }

  // No key reaches what lies below, whose arrows and Enter would work its buttons.
  private onKey(event: KeyboardEvent): void {
    if (!this.isOpen) return;
    event.stopImmediatePropagation();
    event.preventDefault();
    if (!event.repeat && (event.code === 'Escape' || event.code === 'Enter')) this.close();
  }

  private render(): void {
    const ui = UI[getLang()];
    const panel = element('div', 'qv-panel');
    const head = element('div', 'head', ui.title);
    head.append(button('', ui.close, () => this.close()));
    const list = element('div', 'list');
    list.append(...NOTES.flatMap((notes) => this.versionRows(notes)));
    panel.append(head, list);
    this.el.replaceChildren(panel);
  }

  private versionRows(notes: VersionNotes): HTMLElement[] {
    const { version } = notes;
    const open = this.expanded.has(version);
    const row = button(open ? 'ver open' : 'ver', `${UI[getLang()].ver} ${version}`, () => {
      if (!this.expanded.delete(version)) this.expanded.add(version);
      this.render();
    });
    row.append(element('i', '', open ? '-' : '+'));
    return open ? [row, ...notes.sections.flatMap(sectionRows)] : [row];
  }
}

function sectionRows({ title, entries }: Section): HTMLElement[] {
  const language = getLang() === 'zh' ? 1 : 0;
  const rows = entries.map(({ [language]: text }) =>
    element('p', text.startsWith('  ') ? 'sub' : '', text.trim()),
  );
  return [element('h3', '', title[language]), ...rows];
}
