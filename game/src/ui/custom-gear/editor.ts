// editor.ts: what the pages of bullet, grenade and vest have in common: a cutaway, its controls, and what the thing does.

import { t } from '../../core/text';
import { element } from '../elements';
import { picture } from './drawings/pen';

export type Fact = readonly [label: string, value: string];

export interface GearPage {
  el: HTMLElement;
  /** After a slider has moved: the page itself stays, or the drag would break off. */
  refresh(): void;
}

export const times = (x: number, digits = 2) => `x${x.toFixed(digits)}`;
export const percent = (share: number) => `${Math.round(100 * share)}%`;

/** The drawing stands between its controls; on narrow windows above them. */
export function threeColumns(left: HTMLElement, drawing: HTMLElement, right: HTMLElement): HTMLElement {
  const el = element('div', 'columns');
  left.classList.add('side', 'left');
  right.classList.add('side', 'right');
  el.append(left, drawing, right);
  return el;
}

export class Cutaway {
  readonly el = element('div', 'cutaway');

  constructor(
    private readonly height: number,
    private readonly marks: () => string,
  ) {}

  draw(): void {
    this.el.replaceChildren(picture(this.marks(), 420, this.height));
  }
}

/** The foot of a page. */
export class Summary {
  readonly el = element('div', 'foot');
  private readonly line = element('div', 'facts');

  constructor(
    page: string,
    private readonly facts: () => readonly Fact[],
  ) {
    this.el.append(this.line, element('div', 'qv-dim', t(`cu.hint.${page}`)));
  }

  write(): void {
    const pairs = this.facts().map(([label, value]) => {
      const pair = element('span', '', `${t(label)} `);
      pair.append(element('b', '', value));
      return pair;
    });
    this.line.replaceChildren(...pairs);
  }
}
