// Every row of the debug menu is used while the game goes on.

import { expect, test, vi } from 'vitest';
import type { Human } from '../../body/human/human';
import { openGame } from '../scene';

const { game, play, until, lookAt, press, heard, screen } = await openGame();
const { S } = await import('../../core/settings');
const { setLang } = await import('../../core/text');
const { P } = await import('../../body/skeleton/particles');

const FAR = { x: 30, z: 40 };
const menu = game.debugMenu!;
const rows = () => [...document.querySelectorAll<HTMLElement>('.qv-debug .row')];
const openTab = (id: string) => play(`menu debug ${id}; wait 0.05`);
const feet = ({ rag }: Human) => Math.min(rag.x[3 * P.ANKLE_L + 1], rag.x[3 * P.ANKLE_R + 1]);

/** Uses what stands in a row, and puts it back. */
function use(row: HTMLElement): void {
  const [slider] = row.querySelectorAll('input');
  const [button] = row.querySelectorAll('button');
  if (slider) {
    const before = slider.value;
    for (const value of [slider.min, slider.max]) move(slider, value);
    play('wait 0.03');
    move(slider, before);
  } else if (button) {
    button.click();
    play('wait 0.05');
    if (/^O(N|FF)$/.test(button.textContent)) button.click();
  }
}

function move(slider: HTMLInputElement, value: string): void {
  slider.value = value;
  slider.dispatchEvent(new Event('input'));
}

test.each(['en', 'zh'])('every row works on somebody, and on nobody: %s', (lang) => {
  const left: string[] = [];
  Object.assign(location, { replace: (to: string) => left.push(to) });
  setLang(lang);
  for (const { id } of menu.spec) {
    openTab(id);
    for (let n = 0; n < rows().length; n++) {
      game.clearHumans();
      if (n % 3 === 1) play('player 0,-9; person 0,-6; wait 0.03');
      else if (n % 3 === 2) play('player 0,-9,0,-10; animal large 0,-6; wait 0.03');
      use(rows()[n]);
      game.clearScene();
      menu.toggle(true); // the terminal has closed it
    }
  }
});
