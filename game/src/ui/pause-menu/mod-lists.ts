// mod-lists.ts: the maps and weapon packs that the player has imported, and how more come in.

import { pickFiles } from '../../core/file-picker';
import { t } from '../../core/text';
import { button, element } from '../elements';
import type { Imported, ModKind, PauseMaps } from './content';
import { details, messageOf, nameOf, sizeText } from './mod-texts';

/** The line below a list. It outlives redraws. */
export interface Message {
  text: string;
  bad?: boolean;
}

/** What the pages need of the menu around them. */
export interface ModListHost {
  /**
   * PauseMenu has these members and is passed as it stands. `build` leads back to drawModList when
   * the list's tab is shown, which then reads `modMsg`.
   */
  readonly maps: PauseMaps;
  readonly compact: boolean;
  readonly open: boolean;
  readonly tab: number;
  modMsg: Message | null;
  build(): void;
}

/**
 * Maps and packs are both brought into this form, so that a single `row` draws them.
 */
interface Entry {
  title: string;
  line: string;
  current?: boolean;
  buttons: HTMLElement[];
}

interface Page {
  title: string;
  empty: string;
  hint: string;
  add: HTMLElement[];
  entries: Entry[];
}

const MAP_FILES = '.quvmap,.zip,.glb';

/**
 * Gathers the page first and touches the container only at the end, so the old content stays until
 * the new one is complete.
 */
export async function drawModList(
  host: ModListHost,
  container: HTMLElement,
  kind: 'maps' | 'mods',
): Promise<void> {
  // Kept from before the wait: the list of maps comes later, and by then the player may have
  // closed the menu, changed the tab or caused another redraw. In each case the result is dropped
  // below.
  const { tab } = host;
  const page = kind === 'maps' ? await mapPage(host) : packPage(host);
  if (!page || !host.open || host.tab !== tab || !container.isConnected) return;
  const box = element('div', 'mods');
  const head = element('div', 'head', page.title);
  head.append(element('small', 'qv-dim', ` (${page.entries.length})`), ...page.add);
  const rows = page.entries.length ? page.entries.map(row) : [element('p', 'qv-dim', page.empty)];
  const message = element('p', host.modMsg?.bad ? 'message bad' : 'message', host.modMsg?.text ?? '');
  box.append(head, ...rows, element('p', 'qv-dim hint', page.hint), message);
  // Two calls for the same container may both get this far; the later one replaces the box of the
  // earlier.
  container.querySelector('.mods')?.remove();
  container.append(box);
}

/** Content from the mod service goes where imported files go. */
export async function installDownload(
  { custom, mods }: PauseMaps,
  kind: ModKind,
  file: File,
): Promise<Imported> {
  // Both kinds end as an Imported. The pack store returns one itself, while the map store returns
  // the stored map, from which the line is made here.
  if (kind === 'pack') {
    if (!mods) throw new Error('no mod loader');
    return mods.add([file]);
  }
  if (!custom) throw new Error('no map loader');
  const map = await custom.add(file);
  return { id: map.id, line: `${t('mods.imported')} ${nameOf(map)}` };
}

async function mapPage(host: ModListHost): Promise<Page | null> {
  const { custom } = host.maps;
  if (!custom) return null;
  // Read anew for each draw, so the redraw after an import or a removal shows the changed list.
  const stored = await custom.list();
  // Takes the first file and ignores others; an empty choice changes nothing, not even the
  // message.
  const importMap = async ([file]: File[]) => {
    if (!file) return;
    say(host, { text: t('cmap.reading') });
    try {
      // The argument is awaited before say is called, so the line about reading stays until the
      // file is stored.
      say(host, { text: `${t('mods.imported')} ${nameOf(await custom.add(file))}` });
    } catch (error) {
      say(host, { text: `${t('cmap.bad')} ${messageOf(error)}`, bad: true });
    }
  };
  return {
    title: t('mods.maps'),
    empty: t('cmap.empty'),
    hint: t('cmap.hint'),
    add: [button('main', t('cmap.import'), () => pickFiles({ accept: MAP_FILES }, importMap))],
    entries: stored.map((map) => {
      const current = map.id === custom.current;
      return {
        title: nameOf(map),
        line: details([map.author, map.id, sizeText(map.size)]),
        current,
        buttons: [
          button('main', t(current ? 'map.reload' : 'map.load'), () => custom.load(map.id)),
          armed(t('cmap.delete'), () => remove(host, custom.del(map.id))),
        ],
      };
    }),
  };
}

function packPage(host: ModListHost): Page | null {
  const { mods } = host.maps;
  if (!mods) return null;
  const load = async (files: File[]) => {
    // With nothing chosen the earlier message stays.
    if (!files.length) return;
    say(host, { text: t('mods.reading') });
    try {
      say(host, { text: (await mods.add(files)).line });
    } catch (error) {
      say(host, { text: messageOf(error), bad: true });
    }
  };
  const guns = mods.guns();
  const installed = guns.length ? `  ${t('mods.gunlist')}${guns.join(', ')}` : '';
  const zip = button('main', t('mods.zip'), () => pickFiles({ accept: '.zip' }, load));
  // Left out on compact menus, where the zip button is the one way in.
  const folder = button('', t('mods.folder'), () => pickFiles({ folder: true }, load));
  return {
    title: t('mods.guns'),
    empty: t('mods.empty'),
    hint: t('mods.hint') + installed,
    add: host.compact ? [zip] : [zip, folder],
    entries: mods.list().map((pack) => ({
      title: nameOf(pack),
      line: details([pack.id, `v${pack.version || '?'}`, `${pack.files} ${t('mods.files')}`]),
      buttons: [
        button('', t('mods.report'), () => {
          // Looked up again at the time of the click: a pack that has gone since the page was
          // drawn opens no report.
          const known = mods.list().find(({ id }) => id === pack.id);
          if (known) mods.preview(known);
        }),
        armed(t('mods.unload'), () => remove(host, mods.del(pack.id))),
      ],
    })),
  };
}

function row({ title, line, current, buttons }: Entry): HTMLElement {
  const el = element('div', current ? 'entry current' : 'entry');
  const text = element('div', 'text');
  const name = element('b', '', title);
  if (current) name.append(element('span', 'badge', t('map.current')));
  text.append(name, element('p', 'qv-dim', line));
  el.append(text, ...buttons);
  return el;
}

/** Asks a second time, by its own words. It stays armed until the page is drawn again. */
function armed(text: string, act: () => void): HTMLElement {
  // The first click changes the text and marks the button, the second calls `act`. The mark sits
  // on the element itself, so any redraw, even one caused by a message, disarms it.
  const el = button('', text, () => {
    if (el.classList.contains('armed')) {
      act();
      return;
    }
    el.classList.add('armed');
    el.textContent = t('cmap.sure');
  });
  return el;
}

/**
 * The removal is already running when it is passed in; this waits for its end. Success clears the
 * message, failure shows its reason, and the page is redrawn in both cases.
 */
async function remove(host: ModListHost, removal: Promise<void>): Promise<void> {
  let message: Message | null = null;
  try {
    await removal;
  } catch (error) {
    message = { text: messageOf(error), bad: true };
  }
  host.modMsg = message;
  redraw(host);
}

function say(host: ModListHost, message: Message): void {
  host.modMsg = message;
  redraw(host);
}

/**
 * While the menu is closed only the message is kept; the next show builds the page and displays
 * it.
 */
function redraw(host: ModListHost): void {
  if (host.open) host.build();
}
