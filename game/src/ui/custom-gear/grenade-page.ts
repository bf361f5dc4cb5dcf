// grenade-page.ts: the player's own grenade: how much of it is explosive, and what fills the rest.

import { ensureCustom, FILLERS, setCustom } from '../../core/custom';
import { grenadeStats } from '../../core/custom-stats';
import { overpressure } from '../../weapons/blast/overpressure';
import { element } from '../elements';
import { choice, grid, heading, slider } from './controls';
import { grenadeSVG } from './drawings/grenade';
import { Cutaway, type Fact, type GearPage, percent, Summary, threeColumns, times } from './editor';

/**
 * Puts together the grenade's page and works out its figures. State lives in the stored design,
 * not here: the controls write to it with setCustom, and the drawing and the facts read it again
 * through `get` and grenadeStats. Moving the slider only refreshes those parts, while another
 * filler rebuilds the whole page. Nothing here draws before the first call of `refresh`, so
 * whoever builds the page has to make it.
 */
const CORE = { min: 0.12, max: 0.92 };
const DEADLY = 200; // kPa

/** `redraw` builds the page anew. */
export function grenadePage(redraw: () => void): GearPage {
  const get = () => ensureCustom('grenade');
  const drawing = new Cutaway(300, () => grenadeSVG(get()));
  const summary = new Summary('grenade', facts);
  // Store first, then refresh, because the refresh reads the stored core and not this argument.
  const moved = (core: number) => {
    setCustom('grenade', { core });
    refresh();
  };
  const radius = slider('core', 'cu.coreR', get().core, moved, CORE);
  const refresh = () => {
    drawing.draw();
    radius.read(percent(get().core));
    summary.write();
  };
  const fillers = FILLERS.map((filler) =>
    choice(`cu.fl.${filler}`, filler === get().filler, () => {
      setCustom('grenade', { filler });
      // The tiles get their chosen mark when they are built, so a new choice needs new tiles.
      redraw();
    }),
  );
  const core = element('div', '');
  core.append(heading('cu.core'), radius.el);
  const fill = element('div', '');
  fill.append(heading('cu.filler'), grid(1, fillers));
  const el = element('div', '');
  el.append(threeColumns(core, drawing.el, fill), summary.el);
  return { el, refresh };
}

function facts(): readonly Fact[] {
  const s = grenadeStats();
  if (!s) return [];
  const pieces: Fact =
    s.rubber === undefined ? ['cu.st.frags', String(s.frags)] : ['cu.st.rubber', String(s.rubber)];
  return [
    ['cu.st.tnt', `${s.tnt.toFixed(2)} KG`],
    ['cu.st.blast', `${blastRadius(s.tnt).toFixed(1)} M`],
    ['cu.st.push', times(s.pushK ?? 1, 1)],
    ['cu.fillAmt', percent(s.fill)],
    pieces,
  ];
}

/** m within which the air alone kills. */
export function blastRadius(tnt: number): number {
  // Blast distances grow with the cube root of the charge: eight times the `tnt` doubles `wr`.
  const wr = Math.cbrt(tnt);
  // Bisection, which relies on pressure falling with distance. Forty halvings shrink the range to
  // far below a millimetre. If even 0.12 m is not deadly, `near` never moves and 0.12 is the
  // answer; the upper limit is 30.
  let [near, far] = [0.12, 30];
  for (let i = 0; i < 40; i++) {
    const middle = (near + far) / 2;
    if (overpressure(middle, wr) > DEADLY) near = middle;
    else far = middle;
  }
  return near;
}
