// controls.ts: the column beside the figure: styles, steps, colours, sliders and the photo of one tab.

import { STYLE_COUNTS } from '../../body/design/face-styles';
import { clearYoxiPhoto, getYoxiPhoto, importYoxiPhoto } from '../../body/design/photo';
import { setYoxi, stepsOf, yoxiCm, yoxiHeightRange } from '../../body/design/record';
import { HAIR_COLS, HAIRS, PANTS, SHIRTS, SKINS, type YoxiData } from '../../body/design/tables';
import { clamp } from '../../core/maths';
import { t } from '../../core/text';
import { button, element } from '../elements';
import { rangeSlider } from '../slider';
import { drawing, hairIcon, STEP_ICONS, STYLE_ICONS, silhouette } from './drawings';

export type Key = keyof YoxiData;

/**
 * What the controls get from their panel. The two callbacks differ in what survives them: chosen()
 * lets the panel replace the whole column, while moved() leaves it standing, because a new column
 * would take the slider out of the hand that drags it.
 */
export interface Controls {
  k: YoxiData;
  compact: boolean;
  /** A slider moves: nothing may be built anew. */
  moved(): void;
  /** Something was chosen. */
  chosen(): void;
}

/**
 * The step rows of a tab, in the order shown. A letter is used three times: joined to the tab as
 * the key of the record ('brow' + 'Y' is 'browY'), as the key of STEP_ICONS, and in the text key
 * 'yoxi.a.Y'. A new letter needs all three.
 */
const STEPS: Readonly<Record<string, string>> = {
  brow: 'YXSR',
  eye: 'YXSR',
  nose: 'YS',
  mouth: 'YS',
  ear: 'YS',
};

/**
 * Body and clothes have to return early: what follows takes the tab's name for a key of the record
 * that holds a style number, and these two have no styles to choose from.
 */
export function controlsOf(tab: string, c: Controls): HTMLElement[] {
  if (tab === 'body') return bodyControls(c);
  if (tab === 'clothes') {
    return [
      ...swatches(c, 'yoxi.shirt', 'shirt', SHIRTS), //
      ...swatches(c, 'yoxi.pants', 'pants', PANTS),
    ];
  }
  const parts = [title(`yoxi.t.${tab}`), styles(c, tab as Key)];
  if (tab in STEPS) parts.push(steps(c, tab));
  if (tab === 'face') parts.push(...swatches(c, 'yoxi.skin', 'skin', SKINS), ...photo(c));
  if (tab === 'hair') parts.push(...swatches(c, 'yoxi.hairCol', 'hairCol', HAIR_COLS));
  return parts;
}

const title = (key: string) => element('b', 'heading', t(key));
const note = (key: string) => element('p', 'qv-dim note', t(key));

/**
 * The record is written before chosen() is called, since the panel then reads it again to build
 * the column. The other way round the old choice would still be lit.
 */
function write({ chosen }: Controls, patch: Partial<YoxiData>): void {
  setYoxi(patch);
  chosen();
}

// ---- choices

function styles(c: Controls, key: Key): HTMLElement {
  const grid = element('div', 'styles');
  // Hair styles are counted by their table, the other tabs by STYLE_COUNTS. What is stored is the
  // position, so another order of HAIRS gives a stored number another haircut.
  const count = key === 'hair' ? HAIRS.length : STYLE_COUNTS[key as keyof typeof STYLE_COUNTS];
  for (let i = 0; i < count; i++) {
    const cell = button(c.k[key] === i ? 'cell lit' : 'cell', '', () => write(c, { [key]: i }));
    cell.dataset.style = String(i);
    cell.append(drawing(key === 'hair' ? hairIcon(HAIRS[i]) : STYLE_ICONS[key](i), c.compact ? 34 : 46));
    grid.append(cell);
  }
  return grid;
}

function steps(c: Controls, tab: string): HTMLElement {
  const grid = element('div', 'steps');
  for (const letter of STEPS[tab]) {
    const key = (tab + letter) as Key;
    // The range is symmetric, from -most to most, with 0 as the unchanged shape in the middle.
    const most = stepsOf(key);
    const value = c.k[key];
    const step = (text: string, way: number) => {
      // At an end the clamp gives the old value back: with most = 3 and value = 3, '+' yields 3
      // again, so the button is marked as the end and its click writes nothing. `value` is fixed
      // when the row is built; this holds because every write builds the rows anew.
      const next = clamp(value + way, -most, most);
      return button(next === value ? 'step end' : 'step', text, () => {
        if (next !== value) write(c, { [key]: next });
      });
    };
    const row = element('div', 'row');
    row.dataset.key = key;
    row.append(
      drawing(STEP_ICONS[letter], 16),
      element('span', 'qv-dim', t(`yoxi.a.${letter}`)),
      step('-', -1),
      element('b', 'value', signed(value)),
      step('+', 1),
    );
    grid.append(row);
  }
  return grid;
}

/**
 * A minus comes with the number, a plus has to be added: 2 gives '+2', -2 gives '-2', and 0 stays
 * '0'.
 */
const signed = (value: number): string => (value > 0 ? `+${value}` : String(value));

/**
 * The position in the table is stored, not the colour itself, so the order of `colors` is part of
 * what a stored person means.
 */
function swatches(c: Controls, text: string, key: Key, colors: readonly number[]): HTMLElement[] {
  const row = element('div', 'swatches');
  colors.forEach((color, i) => {
    const swatch = button(c.k[key] === i ? 'swatch lit' : 'swatch', '', () => write(c, { [key]: i }));
    // Leading zeros are lost in toString: 0x00ff80 becomes 'ff80', which CSS would read as a short
    // colour with transparency. Padding to six digits keeps it '#00ff80'.
    swatch.style.background = `#${color.toString(16).padStart(6, '0')}`;
    row.append(swatch);
  });
  return [title(text), row];
}

// ---- build

function bodyControls(c: Controls): HTMLElement[] {
  const { k } = c;
  // Sex and voice are stored apart, as 0 for 'm' and 1 for 'f', but share the same two labels.
  const pair = (key: 'sex' | 'voice') => {
    const row = element('div', 'pair');
    row.append(
      ...['m', 'f'].map((letter, i) =>
        button(k[key] === i ? 'option lit' : 'option', t(`yoxi.voice.${letter}`), () =>
          write(c, { [key]: i }),
        ),
      ),
    );
    return row;
  };
  const [low, high] = yoxiHeightRange();
  // The clamp concerns just the handle, which can't stand outside its bar: the text comes from the
  // record, and nothing is written until the slider moves. The figures at the ends have the same
  // build; the left one is smaller by low / high.
  const height = slider(c, 'height', [low, high, 0.005], clamp(k.height, low, high), heightText, [
    [low / high, 0.5],
    [1, 0.5],
  ]);
  const weight = slider(c, 'weight', [0, 1, 0.01], k.weight, weightText, [
    [0.92, 0.1],
    [0.92, 1],
  ]);
  return [
    ...[title('yoxi.sex'), pair('sex'), title('yoxi.voice'), pair('voice'), note('yoxi.voice.d')],
    ...[title('yoxi.height'), ...height, title('yoxi.weight'), ...weight, note('yoxi.height.d')],
  ];
}

export const heightText = (k: YoxiData): string => `${yoxiCm(k)} CM`;
/**
 * The middle, 0.5, is 0%, and the ends are -100% and +100%, so one step of 0.01 makes 2%. Rounding
 * also removes the noise of fractions: 0.57 would else give a little less than 14.
 */
export const weightText = (k: YoxiData): string => `${signed(Math.round((k.weight - 0.5) * 200))}%`;

/**
 * Handed to silhouette() in this order.
 */
type Figure = readonly [size: number, width: number];

function slider(
  c: Controls,
  key: 'height' | 'weight',
  [min, max, step]: readonly [number, number, number],
  value: number,
  text: (k: YoxiData) => string,
  [least, most]: readonly [Figure, Figure],
): HTMLElement[] {
  const shown = element('b', 'shown', text(c.k));
  // The text is made from what setYoxi returns, so it shows the record after the write and not the
  // raw position of the handle. This goes past write(), whose chosen() would rebuild the column in
  // the middle of the drag.
  const bar = rangeSlider({ key, min, max, step, value }, (next) => {
    shown.textContent = text(setYoxi({ [key]: next }));
    c.moved();
  });
  const row = element('div', 'gauge');
  const size = c.compact ? 42 : 52;
  row.append(drawing(silhouette(...least), size), bar, drawing(silhouette(...most), size));
  return [row, shown];
}

// ---- the photo

function photo(c: Controls): HTMLElement[] {
  const url = getYoxiPhoto();
  const worn = c.k.mask === 1;
  const row = element('div', 'photo');
  const picture = url ? document.createElement('img') : element('i', 'none');
  if (picture instanceof HTMLImageElement && url) {
    picture.src = url;
    picture.alt = '';
    picture.className = worn ? 'worn' : '';
  }
  const about = note('yoxi.photo.d');
  // The file input itself stays hidden and is opened by the import button. It still goes into the
  // column, as the last element, so that it doesn't come between the row and its note.
  const chooser = document.createElement('input');
  chooser.type = 'file';
  chooser.accept = 'image/*';
  chooser.hidden = true;
  chooser.addEventListener('change', () => void take(c, chooser, row));
  row.append(
    picture,
    button('option', t('yoxi.photo.import'), () => chooser.click()),
  );
  if (url) {
    const wear = t(worn ? 'yoxi.photo.off' : 'yoxi.photo.wear');
    row.append(
      button(worn ? 'option lit' : 'option', wear, () => write(c, { mask: worn ? 0 : 1 })),
      button('option', t('yoxi.photo.del'), () => {
        // No write() here: the photo is kept apart from the choices. The column must still be
        // rebuilt, as the buttons to wear and delete exist only while there is a photo.
        clearYoxiPhoto();
        c.chosen();
      }),
    );
  }
  // The note has to follow the row directly: take() finds it with '.photo + .note' to report a bad
  // file.
  return [title('yoxi.photo'), row, about, chooser];
}

async function take(c: Controls, chooser: HTMLInputElement, row: HTMLElement): Promise<void> {
  // Taken out before the value is cleared, because clearing it empties the list of files.
  const file = chooser.files?.[0];
  chooser.value = ''; // or the same file couldn't be chosen again
  if (!file) return;
  // Remembered before the wait: chosen() replaces the children of the column, and after that this
  // row has no parent any more.
  const column = row.parentElement;
  const read = await importYoxiPhoto(file);
  // While the file was read, another tab or page may have replaced the column. Then there is
  // nothing left to update.
  if (!column?.isConnected) return;
  c.chosen();
  // Looked up after chosen(), which also runs when the import failed: the note built with the old
  // row is gone by now, and a message written there would not be seen.
  const about = column.querySelector('.photo + .note');
  if (read || !about) return;
  about.textContent = t('yoxi.photo.bad');
  about.classList.add('bad');
}
