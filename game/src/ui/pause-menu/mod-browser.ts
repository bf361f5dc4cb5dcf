// mod-browser.ts: what other players have published, to be searched and installed.

import { t } from '../../core/text';
import { PAGE } from '../../packs/service/service';
import { button, element } from '../elements';
import type { HostedMod, Imported, ModKind, ModService } from './content';
import type { Message } from './mod-lists';
import { details, messageOf, sizeText } from './mod-texts';

const TYPING = 600; // ms after the last letter

/**
 * What the browser needs from the menu. Since the state lives in `st`, a call of `again` is enough
 * to show a changed sort order, message or install state.
 */
export interface ModioHost {
  service: ModService;
  install(kind: ModKind, file: File): Promise<Imported>;
  /** Draws the whole menu anew. */
  again(): void;
}

/** For the life of the page: a redraw neither loses the search nor asks again. */
const st = {
  q: '',
  sort: 'popular' as 'popular' | 'new',
  pages: 1,
  msg: null as Message | null,
  busy: null as number | null, // id of the mod that is being loaded
};

/**
 * Draws the frame from `st` at once and lets fill bring the entries later. The container has to be
 * in the document by the time they arrive, because fill drops answers for a list that is not.
 */
export function renderModio(container: HTMLElement, host: ModioHost): void {
  const box = element('div', 'mods modio');
  const list = element('div', 'list');
  const message = element('p', st.msg?.bad ? 'message bad' : 'message', st.msg?.text ?? '');
  box.append(
    strip(host, () => fill(list, host)),
    list,
    message,
    element('p', 'qv-dim hint', t('modio.hint')),
  );
  container.append(box);
  void fill(list, host);
}

function strip(host: ModioHost, refill: () => void): HTMLElement {
  const el = element('div', 'strip');
  const page = button('', t('modio.page'), () => {});
  page.hidden = true;
  el.append(searchField(refill), sortButton('popular', host), sortButton('new', host), page);
  void host.service.gamePage().then(
    (address) => {
      // The answer may come after a redraw has replaced this button. A missing address, or one
      // that is not https, leaves it hidden.
      if (!page.isConnected || !address?.startsWith('https:')) return;
      page.hidden = false;
      page.addEventListener('click', () => window.open(address, '_blank', 'noopener'));
    },
    () => {}, // without the page there is no button
  );
  return el;
}

function searchField(refill: () => void): HTMLInputElement {
  const field = document.createElement('input');
  field.type = 'search';
  field.value = st.q;
  field.placeholder = t('modio.search').toUpperCase();
  let timer = 0;
  // Runs from the timer or from Enter, whichever is first, and stops the other. Text that ends up
  // as it was, such as a letter typed and deleted within the pause, asks for nothing.
  const search = () => {
    clearTimeout(timer);
    const text = field.value.trim();
    if (text === st.q) return;
    st.q = text;
    st.pages = 1;
    // Refills the list alone: a redraw of the whole menu would replace this field and take the
    // focus from it while the player types.
    refill();
  };
  field.addEventListener('input', () => {
    clearTimeout(timer);
    timer = window.setTimeout(search, TYPING);
  });
  field.addEventListener('keydown', (event) => {
    if (event.code === 'Escape') return; // closes the menu
    // Other keys stay in the field, so that handlers further up do not take typed letters and
    // digits for commands.
    event.stopPropagation();
    if (event.key === 'Enter') search();
  });
  return field;
}

function sortButton(sort: typeof st.sort, { service, again }: ModioHost): HTMLElement {
  return button(sort === st.sort ? 'main' : '', t(`modio.${sort}`), () => {
    // A press on the order already shown means reload. The comparison has to come before st.sort
    // is set, or it would hold for both buttons.
    if (sort === st.sort) service.refresh();
    st.sort = sort;
    st.pages = 1;
    again();
  });
}

async function fill(list: HTMLElement, host: ModioHost): Promise<void> {
  const { q, sort, pages } = st;
  // Answers can arrive out of order. One that no longer fits the search, order or page count, or
  // whose list has been redrawn, is dropped, and so is its failure.
  const wanted = () => list.isConnected && st.q === q && st.sort === sort && st.pages === pages;
  list.replaceChildren(element('p', 'qv-dim', t('modio.loading')));
  try {
    // Asks for the pages from the first on, at once: with three pages the offsets are 0, PAGE and
    // 2 * PAGE. If one request fails, the whole list gives way to the error.
    const asked = Array.from({ length: pages }, (_, i) => host.service.listMods(q, sort, i * PAGE));
    const answers = await Promise.all(asked);
    if (wanted())
      showMods(
        list,
        host,
        answers.flatMap((answer) => answer.list),
        answers[0].total,
      );
  } catch (error) {
    if (wanted()) list.replaceChildren(element('p', 'message bad', failure(error, 'modio.offline')));
  }
}

function showMods(list: HTMLElement, host: ModioHost, mods: HostedMod[], total: number): void {
  if (!mods.length) {
    list.replaceChildren(element('p', 'qv-dim', t(st.q ? 'modio.none' : 'modio.empty')));
    return;
  }
  list.replaceChildren(...mods.map((mod) => row(mod, host)));
  // With 40 entries shown of a total of 95 the button for more appears; at 95 it does not.
  if (mods.length >= total) return;
  const more = button('more', t('modio.more'), () => {
    st.pages++;
    void fill(list, host);
  });
  list.append(more);
}

function row(mod: HostedMod, host: ModioHost): HTMLElement {
  const { name, summary, author, thumb, downloads, file } = mod;
  const state = host.service.installState(mod);
  const el = element('div', state ? 'entry installed' : 'entry');
  const text = element('div', 'text');
  const line = details([
    author,
    file ? sizeText(file.size) : '',
    file?.version ? `v${file.version}` : '',
    `${downloads} ${t('modio.dl')}`,
  ]);
  text.append(element('b', '', name), element('p', 'qv-dim', line), element('p', 'summary', summary));
  // Taken from `st`, so a row drawn anew during a download still shows that it is loading.
  const loads = st.busy === mod.id;
  const ready = !loads && state !== 'ok' && file;
  const label = loads
    ? 'modio.downloading'
    : state === 'ok'
      ? 'modio.installed'
      : state === 'old'
        ? 'modio.update'
        : 'modio.install';
  const get = button(ready ? 'main' : '', t(label), () => void install(mod, get, host));
  el.append(picture(thumb), text, get);
  return el;
}

function picture(thumb: string): HTMLElement {
  if (!thumb.startsWith('https:')) return element('div', 'thumb');
  const el = document.createElement('img');
  el.className = 'thumb';
  el.loading = 'lazy';
  el.draggable = false;
  el.src = thumb;
  return el;
}

/** One at a time. */
async function install(
  mod: HostedMod,
  get: HTMLElement,
  { service, install, again }: ModioHost,
): Promise<void> {
  // st.busy is set below before the first await, so a second click finds it taken and returns
  // here.
  if (!mod.file || st.busy !== null || service.installState(mod) === 'ok') return;
  st.busy = mod.id;
  st.msg = { text: `${t('modio.downloading')} ${mod.name}` };
  get.textContent = t('modio.downloading');
  try {
    const said = await service.download(mod, install, (progress) => {
      // The menu may have been redrawn since the click; the new row has a button of its own and
      // this one is no longer shown.
      if (get.isConnected) get.textContent = `${t('modio.downloading')} ${progress}`;
    });
    st.msg = { text: said || `${t('mods.imported')} ${mod.name}` };
  } catch (error) {
    st.msg = { text: failure(error, 'modio.fail'), bad: true };
  }
  // Reached after a failure too, as the catch above does not throw again. It has to precede the
  // redraw, or the row would still be drawn as loading.
  st.busy = null;
  again();
}

/**
 * The keys are compared with the whole message of an error. Other messages appear as they are,
 * behind a general text.
 */
const KNOWN: Readonly<Record<string, string>> = {
  busy: 'modio.busy',
  unknown: 'modio.unknown',
  'too big': 'modio.toobig',
};

function failure(error: unknown, otherwise: string): string {
  const message = messageOf(error);
  return KNOWN[message] ? t(KNOWN[message]) : `${t(otherwise)} ${message}`;
}
