// settings-panel.ts: the player's preferences, in a column that slides in from the right. Each change counts at once.

import { renderPixelRatio } from '../../core/pixel-ratio';
import { prefs, savePrefs, setQualityPreset } from '../../core/prefs';
import { DEFAULTS, QUALITY } from '../../core/quality';
import { onLangChange, t } from '../../core/text';
import type { Game } from '../../game';
import { burnElement, type Hit } from '../burning/burn-element';
import { onDragWithin } from '../drag';
import { addStyles, button, element } from '../elements';
import { injectTheme } from '../theme';
import { type ChoiceRow, GROUPS, ON_OFF, type Option, type Row, type SliderRow } from './rows';
import { STYLES } from './styles';

const SLIDE = 240; // ms until it is out of the picture

export class SettingsPanel {
  open = false;
  burning = false;
  readonly el = element('div', 'qv-set');
  private presetRow: HTMLElement | null = null;
  private resolution: HTMLElement | null = null;

  constructor(
    private readonly game: Game,
    private readonly onChange: () => void,
    private readonly onClose: () => void,
  ) {
    injectTheme();
    addStyles(STYLES);
    document.body.append(this.el);
    window.addEventListener('keydown', (event) => {
      if (event.code === 'Escape') this.hide();
    });
    const redraw = () => {
      if (this.open) this.build();
    };
    document.addEventListener('fullscreenchange', redraw);
    onLangChange(redraw);
  }

  show(): void {
    if (this.burning) return;
    this.open = true;
    this.build();
    this.el.style.display = 'block';
    requestAnimationFrame(() => this.el.classList.toggle('in', this.open));
  }

  hide(): void {
    if (!this.open) return;
    this.open = false;
    this.el.classList.remove('in');
    setTimeout(() => {
      if (!this.open) this.el.style.display = 'none';
    }, SLIDE);
    this.onClose();
  }

  /** Shot at a point of the panel, it goes up in flames. */
  burnAway(hit: Hit): void {
    if (!this.open || this.burning) return;
    this.open = false;
    this.burning = true;
    this.el.style.pointerEvents = 'none';
    burnElement(this.el, hit, () => {
      this.burning = false;
      this.leaveAtOnce();
      this.onClose();
    });
  }

  private leaveAtOnce(): void {
    const { classList, style } = this.el;
    style.display = 'none';
    style.pointerEvents = '';
    style.transition = 'none';
    classList.remove('in');
    requestAnimationFrame(() => {
      style.transition = '';
    });
  }

  private build(): void {
    const { scrollTop } = this.el;
    const head = element('div', 'head');
    head.append(
      element('b', '', t('set.title')),
      button('close', t('set.close'), () => this.hide()),
    );
    const groups = GROUPS.flatMap(({ title, rows }) => {
      const shown = rows.filter((row) => !row.shown || row.shown(this.game));
      return shown.length ? [element('h3', 'qv-label', t(title)), ...shown.map((row) => this.row(row))] : [];
    });
    const restore = button('restore', t('set.reset'), () => {
      Object.assign(prefs, DEFAULTS);
      this.changed();
      this.build();
    });
    this.el.replaceChildren(head, ...groups, restore);
    this.el.scrollTop = scrollTop;
  }

  private row(row: Row): HTMLElement {
    const el = element('div', row.kind === 'choice' && row.wide ? 'row wide' : 'row');
    el.append(element('span', '', t(row.label)), this.control(row));
    if (row.note) el.append(element('p', 'qv-dim', t(row.note)));
    if (row.kind === 'choice' && row.key === 'quality') this.presetRow = el;
    if (row.kind === 'slider' && row.key === 'vRes') {
      this.resolution = element('p', 'qv-dim', resolutionText());
      el.append(this.resolution);
    }
    return el;
  }

  private control(row: Row): HTMLElement {
    if (row.kind === 'slider') return this.slider(row);
    if (row.kind === 'display') {
      const options: Option[] = [
        ['win', 'set.display.win'],
        ['full', 'set.display.full'],
      ];
      return segments(options, document.fullscreenElement ? 'full' : 'win', (way) => setFull(way === 'full'));
    }
    if (row.kind === 'choice')
      return segments(row.options, prefs[row.key], (value) => this.choose(row, value));
    return segments(ON_OFF, prefs[row.key] ? '1' : '0', (value) => {
      prefs[row.key] = value === '1';
      this.chosen(row.key);
    });
  }

  private choose({ key }: ChoiceRow, value: string): void {
    if (key === 'quality') setQualityPreset(value);
    else prefs[key] = value;
    this.chosen(key);
  }

  private chosen(key: string): void {
    if (ofPreset(key)) prefs.quality = 'custom';
    this.changed();
    this.build();
  }

  private changed(): void {
    savePrefs();
    this.onChange();
  }

  private slider(row: SliderRow): HTMLElement {
    const el = element('div', 'slider');
    const bar = element('div', 'bar');
    const fill = element('i', '');
    const text = element('span', 'value');
    const show = () => {
      fill.style.width = `${(100 * (prefs[row.key] - row.from)) / (row.to - row.from)}%`;
      text.textContent = row.show(prefs[row.key]);
    };
    bar.append(fill);
    el.append(bar, text);
    show();
    const slide = (share: number) => {
      const steps = Math.round((row.from + share * (row.to - row.from)) / row.step);
      prefs[row.key] = Math.round(steps * row.step * 1000) / 1000;
      show();
      this.slid(row.key);
    };
    onDragWithin(bar, slide, () => this.keepAll());
    return el;
  }

  /** A slider may also take the preset with it. */
  private keepAll(): () => void {
    const before = { ...prefs };
    return () => {
      Object.assign(prefs, before);
      this.changed();
      this.build();
    };
  }

  // Building the panel anew would take the slider out of the hand that drags it.
  private slid(key: string): void {
    const leavesPreset = ofPreset(key) && prefs.quality !== 'custom';
    if (leavesPreset) prefs.quality = 'custom';
    this.changed();
    if (leavesPreset) this.redrawPreset();
    if (key === 'vRes' && this.resolution) this.resolution.textContent = resolutionText();
  }

  private redrawPreset(): void {
    const old = this.presetRow;
    const preset = GROUPS.flatMap(({ rows }) => rows).find(
      (row) => row.kind === 'choice' && row.key === 'quality',
    );
    if (preset) old?.replaceWith(this.row(preset));
  }
}

const ofPreset = (key: string) => Object.hasOwn(QUALITY.low, key);

function segments(options: readonly Option[], chosen: string, choose: (value: string) => void): HTMLElement {
  const el = element('div', 'seg');
  for (const [value, text] of options) {
    const option = button(value === chosen ? 'lit' : '', t(text), () => choose(value));
    option.dataset.value = value;
    el.append(option);
  }
  return el;
}

function resolutionText(): string {
  const ratio = renderPixelRatio();
  return `${t('set.vRes.now')}${Math.round(innerWidth * ratio)} x ${Math.round(innerHeight * ratio)}`;
}

function setFull(on: boolean): void {
  const change = on
    ? !document.fullscreenElement && document.documentElement.requestFullscreen({ navigationUI: 'hide' })
    : document.fullscreenElement && document.exitFullscreen();
  if (change) change.catch(() => {}); // refused: the row goes on showing how it is
}
