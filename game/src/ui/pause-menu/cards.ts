// cards.ts: a card for each map and scenario, with its picture, its switch and the way there.

import { type ScenarioOption, scenOpt, setScenOpt } from '../../core/scenario-options';
import { t } from '../../core/text';
import { button, element } from '../elements';
import { mapDrawing } from './drawings';
import type { PauseMenu } from './pause-menu';

/** The switch on a scenario's card: the option, and each value with its text. */
const SCEN_OPT: Readonly<Record<string, { option: ScenarioOption; values: readonly Choice[] }>> = {
  traffic: {
    option: 'crime',
    values: [
      ['normal', 'scen.crime.normal'],
      ['high', 'scen.crime.high'],
    ],
  },
  cqb: {
    option: 'hostiles',
    values: [
      ['few', 'scen.host.few'],
      ['many', 'scen.host.many'],
    ],
  },
  highway: {
    option: 'hwRoad',
    values: [
      ['two', 'scen.hw.two'],
      ['one', 'scen.hw.one'],
    ],
  },
};

/**
 * The values are strings because halves works with strings; choiceOf turns '1' and '0' into the
 * booleans of npcSel and back.
 */
const PEOPLE: readonly Choice[] = [
  ['1', 'pm.withNpc'],
  ['0', 'pm.noNpc'],
];

/** Scenarios that ask before they load, with their warning. */
const SCEN_WARN: Readonly<Record<string, string>> = { highway: 'scen.hw.warn' };

const SLOT = 148; // px: a card of a phone with the gap beside it

type Choice = readonly [value: string, text: string];

/**
 * Fills the menu's body with a new row of cards. What the cards show is fixed when they are drawn,
 * so each change of selection or option has to end in another call, which comes by way of redraw.
 */
export function drawCards(menu: PauseMenu, maps: readonly string[], scenarios: boolean): void {
  const { current } = menu.maps;
  // The tabs of maps and scenarios share selMap, so after a change of tab it may name a card that
  // is not in this list. The running map takes its place if it is listed, else the first card.
  if (!maps.includes(menu.selMap)) menu.selMap = maps.includes(current) ? current : maps[0];
  const row = element('div', 'cards');
  row.append(...maps.map((map) => card(menu, map, scenarios)));
  // A click on a card draws all of them anew: only their row hears both clicks of a double one.
  row.addEventListener('dblclick', ({ target }) => {
    // Only the picture side counts: the load button and the halves lie outside .face, so closest
    // finds nothing for them.
    const face = target instanceof Element && target.closest<HTMLElement>('.face');
    if (face && face.dataset.map === menu.selMap) go(menu, menu.selMap, scenarios);
  });
  // The row has to be in the document before the next lines, as clientWidth is 0 until then.
  menu.body.replaceChildren(row);
  const selected = maps.indexOf(menu.selMap);
  // Brings the selected card to the middle. In a row 360 px wide the third card gives 2 * 148 -
  // (360 - 148 + 10) / 2 = 185; the first would give -111 and stays at 0.
  if (menu.compact) row.scrollLeft = Math.max(0, selected * SLOT - (row.clientWidth - SLOT + 10) / 2);
}

function card(menu: PauseMenu, map: string, scenarios: boolean): HTMLElement {
  const selected = map === menu.selMap;
  const isCurrent = map === menu.maps.current;
  const select = () => {
    menu.selMap = map;
    redraw(menu, scenarios);
  };
  const el = element('div', `card${selected ? ' selected' : ''}${isCurrent ? ' current' : ''}`);
  // On a card that is not selected the button merely selects it, so loading from there takes a
  // second press.
  const load = button('load', t(isCurrent ? 'map.reload' : 'map.load'), () => {
    if (selected) go(menu, map, scenarios);
    else select();
  });
  el.append(face(map, selected, isCurrent, select), ...choiceOf(menu, map, scenarios, select), load);
  return el;
}

function face(map: string, selected: boolean, isCurrent: boolean, select: () => void): HTMLElement {
  const el = element('div', 'face');
  el.dataset.map = map;
  const panel = element('div', 'panel');
  const picture = element('div', 'picture');
  const drawing = mapDrawing(map);
  if (drawing) picture.append(drawing);
  panel.append(picture, element('b', '', t(`map.${map}`)), element('p', 'qv-dim', t(`map.${map}.d`)));
  if (selected) panel.append(element('i', 'mark'), element('span', 'badge', t('map.selected')));
  if (isCurrent) panel.append(element('span', 'badge here', t('map.current')));
  el.append(panel);
  el.addEventListener('click', () => {
    if (!selected) select();
  });
  return el;
}

/**
 * Returns a list so that the caller can spread it: a scenario without an entry in SCEN_OPT adds
 * nothing to its card.
 */
function choiceOf(menu: PauseMenu, map: string, scenarios: boolean, select: () => void): HTMLElement[] {
  if (!scenarios) {
    const people = menu.npcSel.get(map) ? '1' : '0';
    return [
      halves(PEOPLE, people, (value) => {
        // Stored before select draws the cards anew, since the new halves read their lit side from
        // npcSel.
        menu.npcSel.set(map, value === '1');
        select();
      }),
    ];
  }
  const own = SCEN_OPT[map];
  if (!own) return [];
  return [
    halves(own.values, scenOpt(own.option), (value) => {
      setScenOpt(own.option, value);
      select();
    }),
  ];
}

/**
 * A click does not move the lit class itself; that relies on choose to store the value and redraw.
 */
function halves(choices: readonly Choice[], chosen: string, choose: (value: string) => void): HTMLElement {
  const el = element('div', 'halves');
  el.append(
    ...choices.map(([value, text]) => button(value === chosen ? 'lit' : '', t(text), () => choose(value))),
  );
  return el;
}

function redraw(menu: PauseMenu, scenarios: boolean): void {
  drawCards(menu, (scenarios ? menu.maps.scen : menu.maps.list) ?? [], scenarios);
}

function go(menu: PauseMenu, map: string, scenarios: boolean): void {
  // Scenarios load with people whatever npcSel says; a map without an entry there does too.
  const leave = () => menu.maps.load(map, scenarios || (menu.npcSel.get(map) ?? true));
  const warning = scenarios && SCEN_WARN[map];
  if (warning) warn(menu, t(warning), leave);
  else leave();
}

/** A box over the whole menu that only its own button passes. */
function warn(menu: PauseMenu, text: string, enter: () => void): void {
  // At most one box is open. It hangs on menu.el and not on the body, so a redraw of the cards
  // leaves it standing.
  menu.el.querySelector('.warning')?.remove();
  const layer = element('div', 'warning');
  const box = element('div', 'box');
  const buttons = element('div', 'buttons');
  buttons.append(
    button('', t('scen.warn.cancel'), () => layer.remove()),
    button('enter', t('scen.warn.go'), () => {
      layer.remove();
      enter();
    }),
  );
  box.append(element('b', '', t('scen.warn.title')), element('p', '', text), buttons);
  layer.append(box);
  layer.addEventListener('click', ({ target }) => {
    // Clicks inside the box bubble up to here with another target and must not close it.
    if (target === layer) layer.remove();
  });
  menu.el.append(layer);
}
