// vest-page.ts: the player's own vest: the material of each of its three layers.

import { type CustomVest, ensureCustom, setCustom, VEST_MATS, type VestMat } from '../../core/custom';
import { VEST_SPEC, vestStats } from '../../core/custom-stats';
import { t } from '../../core/text';
import { element } from '../elements';
import { choice, grid } from './controls';
import { vestSVG } from './drawings/vest';
import { Cutaway, type Fact, type GearPage, percent, Summary, times } from './editor';

/**
 * Builds the vest's page: the cutaway, a block of material tiles for each layer, and the facts. A
 * click on a tile goes through changeLayer, which stores the new set of layers and then asks for a
 * new page, so the tiles, drawing and figures all start again from the stored design. `refresh`
 * redraws only the cutaway and the facts, and has to be called once before either shows anything.
 */
const PISTOL = 520; // J of a 9 mm bullet
const RIFLE = 2000; // and of a 7.62 mm one

/** `redraw` builds the page anew. */
export function vestPage(redraw: () => void): GearPage {
  const get = () => ensureCustom('vest');
  const drawing = new Cutaway(196, () => vestSVG(get()));
  const summary = new Summary('vest', facts);
  const layers = element('div', 'layers');
  // The index ties a block to its layer: 0 is the outer one, which the drawing puts nearest the
  // shot. Only the outer and the inner block name their place.
  layers.append(...get().layers.map((mat, i) => layer(mat, i, redraw)));
  const el = element('div', 'narrow');
  el.append(drawing.el, layers, summary.el);
  const refresh = () => {
    drawing.draw();
    summary.write();
  };
  return { el, refresh };
}

function layer(mat: VestMat, i: number, redraw: () => void): HTMLElement {
  const place = ['cu.outer', '', 'cu.inner'][i];
  const name = t('cu.layer').replace('{n}', String(i + 1));
  const el = element('div', '');
  const tiles = VEST_MATS.map((id) => {
    const weight = `${VEST_SPEC[id].kg.toFixed(1)} KG`;
    return choice(`cu.vm.${id}`, id === mat, () => changeLayer(i, id, redraw), weight);
  });
  el.append(element('b', 'heading', place ? `${name} / ${t(place)}` : name), grid(2, tiles));
  return el;
}

function changeLayer(i: number, id: VestMat, redraw: () => void): void {
  const [outer, middle, inner] = ensureCustom('vest').layers;
  // Builds a new set of exactly three in which only place `i` differs. Written out like this it
  // keeps the fixed length that the type asks for, and the stored layers are not changed in place.
  const layers: CustomVest['layers'] = [i === 0 ? id : outer, i === 1 ? id : middle, i === 2 ? id : inner];
  setCustom('vest', { layers });
  redraw();
}

/**
 * The chance to stop a hit is a logistic curve around `s.T`: energy equal to it gives 50%, 15%
 * more gives 27% and 15% less gives 73%. Without stats the list is empty.
 */
function facts(): readonly Fact[] {
  const s = vestStats();
  if (!s) return [];
  /** The chance that armour holds a hit of E joules from the front. */
  const stops = (E: number) => percent(1 / (1 + Math.exp((E - s.T) / (0.15 * s.T))));
  return [
    ['cu.st.weight', `${s.kg.toFixed(1)} KG`],
    ['cu.st.mobility', percent(s.speedK)],
    ['cu.th.9', stops(PISTOL)],
    ['cu.th.762', stops(RIFLE)],
    ['cu.st.blunt', times(s.blunt)],
  ];
}
