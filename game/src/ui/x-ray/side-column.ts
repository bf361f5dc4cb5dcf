// side-column.ts: what the inspector tells beside the picture: of a wound track, of a structure, or all tracks.

import type { AnatomyStruct, Kind } from '../../body/anatomy/structures';
import type { Creature } from '../../body/creature/creature';
import type { ShotChannel } from '../../body/creature/shots';
import { t } from '../../core/text';
import { button, element } from '../elements';
import type { DrawnTrack } from './figure';
import type { XRayPanel } from './panel';

const KINDS: Record<Kind, string> = {
  0: 'xr.k.bone',
  1: 'xr.k.organ',
  2: 'xr.k.artery',
  3: 'xr.k.vein',
  4: 'xr.k.nerve',
  5: 'xr.k.cord',
  6: 'xr.k.shell',
};

/**
 * The table covers each kind the type allows; any other number met at run time is called an organ.
 */
export const kindName = (kind: Kind): string => t(KINDS[kind] ?? 'xr.k.organ');
export const structName = ({ id }: Pick<AnatomyStruct, 'id'>): string => t(`a.${id}`);

/** Built anew only when something else is to be told. */
export function refreshSide(panel: XRayPanel, { def }: Creature): void {
  const { hover, sel, selS, tracks, bigSide } = panel;
  // A track under the pointer goes before the chosen one, so hovering gives a preview and leaving
  // it brings the choice back.
  const k = hover >= 0 ? hover : sel;
  // Runs each frame while the inspector is open, hence the key: with three tracks, hovering over
  // the third while the first is chosen gives "2,3,0,-1". Rebuilding regardless would replace a
  // button between press and release, and its click would be lost.
  const wanted = `${k},${tracks.length},${sel},${selS}`;
  if (wanted === panel.sideShows) return;
  panel.sideShows = wanted;
  // With k at -1 this is undefined, and the choice falls to the structure or the list.
  const drawn = tracks[k];
  if (drawn) bigSide.replaceChildren(...ofTrack(drawn.track, k));
  else if (selS >= 0) bigSide.replaceChildren(...ofStruct(panel, def.STRUCTS[selS]));
  else bigSide.replaceChildren(...allTracks(panel));
}

function ofTrack(track: ShotChannel, k: number): HTMLElement[] {
  const { ammo, speed, E, exited, hits } = track.info;
  // Ammunition, speed and energy get a row only when they are known and not zero. The number is k
  // + 1, as on the track's button.
  return [
    element('h3', '', `${t('xr.shot')} ${k + 1}`),
    row(t('xr.weapon'), weaponName(track)),
    ...(ammo ? [row(t('xr.ammo'), t(`mods.${ammo}`))] : []),
    ...(speed ? [row(t('xr.speed'), `${Math.round(speed)} m/s`)] : []),
    ...(E ? [row(t('xr.energy'), `${Math.round(E)} J`)] : []),
    row(t('xr.result'), t(exited ? 'xr.through' : 'xr.lodged')),
    element('h4', '', t('xr.hits')),
    ...(hits.length > 0
      ? hits.map((hit) => row(structName(hit), kindName(hit.kind)))
      : [element('p', '', t('xr.soft'))]),
  ];
}

function ofStruct(panel: XRayPanel, s: AnatomyStruct): HTMLElement[] {
  // flatMap keeps the place in the full list: if the first and third tracks hit the structure,
  // their buttons read 1 and 3 and choose tracks 0 and 2.
  const by = panel.tracks.flatMap(({ track }, i) =>
    track.info.hits.some(({ id }) => id === s.id) ? [trackButton(panel, track, i)] : [],
  );
  return [
    element('h3', '', structName(s)),
    row(t('xr.type'), kindName(s.kind)),
    element('h4', '', t('xr.hitby')),
    ...(by.length > 0 ? by : [element('p', '', t('xr.intact'))]),
  ];
}

function allTracks(panel: XRayPanel): HTMLElement[] {
  const { tracks } = panel;
  const list = tracks.map(({ track }: DrawnTrack, i) => {
    const entry = trackButton(panel, track, i);
    entry.append(element('small', '', `${track.info.hits.length} ${t('xr.structs')}`));
    return entry;
  });
  return [
    element('h3', '', `${t('xr.shots')}（${tracks.length}）`),
    element('p', '', t(tracks.length > 0 ? 'xr.pick' : 'xr.none')),
    ...list,
  ];
}

function trackButton(panel: XRayPanel, track: ShotChannel, i: number): HTMLElement {
  // Only the panel's state is set; the next `refreshSide` sees another key and changes the column.
  // Hover must be cleared, as it would outrank the new choice, and a track and a structure are not
  // chosen together.
  return button('', `${i + 1}. ${weaponName(track)}`, () => {
    panel.sel = i;
    panel.hover = panel.selS = -1;
  });
}

function weaponName({ frag, info: { src } }: ShotChannel): string {
  // A fragment is named as such even when its source is known.
  if (frag) return t('xr.frag');
  return src ? t(`tool.${src}`) : t('xr.unknown');
}

function row(name: string, value: string): HTMLElement {
  // The tags matter: the column's styles spread the div's two children to its edges and grey the
  // small one.
  const el = element('div', '');
  el.append(element('span', '', name), element('small', '', value));
  return el;
}
