// bullet-page.ts: the player's own bullet: what its tip is made of, and what drives it.

import { CHARGES, ensureCustom, POWDERS, setCustom, TIP_IDS, TIP_MATS } from '../../core/custom';
import { bulletStats } from '../../core/custom-stats';
import { t } from '../../core/text';
import { element } from '../elements';
import { choice, grid, heading, slider } from './controls';
import { bulletSVG } from './drawings/bullet';
import { Cutaway, type Fact, type GearPage, percent, Summary, threeColumns, times } from './editor';

/**
 * Sliders run from 0 to 1 and only the readout turns that into a figure: a dens of 0.58 reads 11.4
 * g/cm3, a hard of 0.15 reads 15.
 */
const READ = {
  dens: (x: number) => `${(0.5 + 18.8 * x).toFixed(1)} g/cm3`,
  hard: (x: number) => String(Math.round(100 * x)),
  exp: percent,
};
/**
 * refresh finds each slider by its place in this list, since the sliders are built from it in the
 * same order.
 */
const SLIDERS = ['dens', 'hard', 'exp'] as const;

/** `redraw` builds the page anew. */
export function bulletPage(redraw: () => void): GearPage {
  // Asked anew at each use, so that picture and readouts follow the latest change.
  const get = () => ensureCustom('bullet');
  // Returns the handler for a tile; the change is stored before the page is rebuilt from it.
  const choose = (patch: Parameters<typeof setCustom<'bullet'>>[1]) => () => {
    setCustom('bullet', patch);
    redraw();
  };
  const drawing = new Cutaway(300, () => bulletSVG(get()));
  const summary = new Summary('bullet', facts);
  const presets = element('div', '');
  const keep = () => choose(get()); // also which material it was
  const sliders = SLIDERS.map((key) => {
    // Calls refresh and not redraw, which would replace the slider under the player's hand. Any
    // move makes the material 'custom', as the values may no longer be those of a preset.
    const move = (value: number) => {
      setCustom('bullet', { [key]: value, mat: 'custom' });
      refresh();
    };
    return slider(key, `cu.${key}`, get()[key], move, { keep });
  });
  // Has to run once after the page is built: until then the readouts and the list of tips are
  // empty. The tips are built again each time because moving a slider changes which one is chosen.
  const refresh = () => {
    const bullet = get();
    drawing.draw();
    for (const [i, key] of SLIDERS.entries()) sliders[i].read(READ[key](bullet[key]));
    const title = heading('cu.tip');
    title.append(element('span', 'qv-dim', ` / ${t(`cu.mat.${bullet.mat}`)}`));
    const tips = TIP_IDS.map((id) => {
      const { dens, hard, exp } = TIP_MATS[id];
      return choice(`cu.mat.${id}`, id === bullet.mat, choose({ mat: id, dens, hard, exp }));
    });
    presets.replaceChildren(title, grid(2, tips));
    summary.write();
  };

  // Read once is enough: the tiles for powder and charge rebuild the whole page when pressed.
  const { powder, charge } = get();
  const tip = element('div', '');
  tip.append(presets, ...sliders.map(({ el }) => el));
  const load = element('div', '');
  load.append(
    heading('cu.powder'),
    grid(
      2,
      POWDERS.map((id) => choice(`cu.pw.${id}`, id === powder, choose({ powder: id }))),
    ),
    heading('cu.charge'),
    grid(
      3,
      CHARGES.map((id) => choice(`cu.ch.${id}`, id === charge, choose({ charge: id }))),
    ),
  );
  const el = element('div', '');
  el.append(threeColumns(tip, drawing.el, load), summary.el);
  return { el, refresh };
}

/** Against the gun's stock ammunition. */
function facts(): readonly Fact[] {
  const s = bulletStats();
  // Without stats the summary simply gets no facts.
  if (!s) return [];
  return [
    ['cu.st.pen', times(s.penK)],
    ['cu.st.armor', times(s.apK)],
    ['cu.st.bleed', times(s.bleedK)],
    ['cu.st.knock', percent(s.knockK)],
    ['cu.st.noise', times(s.alertK)],
  ];
}
