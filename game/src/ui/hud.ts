// hud.ts: the layer over the game's picture: crosshair, the name and state of what the player holds, key
// hints, and a few tags. It reads everything anew and writes an element only when it changes.

import { S } from '../core/settings';
import { store, stored } from '../core/stored';
import { onLangChange, t } from '../core/text';
import type { Game } from '../game';
import { addStyles, element } from './elements';
import { generalKeys } from './general-keys';
import {
  contextHint,
  type GunState,
  heldGun,
  type Readout,
  readTool,
  toolName,
  viewIsAway,
} from './hud-readout';
import { HUD_STYLES } from './hud-styles';
import { fillKeyPanel } from './key-hints';
import { injectTheme } from './theme';
import { VitalsPanel } from './vitals/panel';

const FOLDED = 'qv.keysMin'; // in the browser's store, "1" or "0"
const READS = 0.045; // s: every third frame is soon enough for words and numbers
const SAME_KEYS = 10; // such reads until the keys of the whole game are looked up again
const SLOW_REFRESH = 0.2; // s, of what nobody reads faster
const WORDS = 5; // characters that are more than a number
const LONG = 24; // characters that want a line of their own in a narrow window
const CLOSER = ['dense', 'brief']; // key hints, one after the other as long as they are too high
const CHARGE_STEP = 1 / 50; // in which the charge bar grows

export class HUD {
  readonly el = element('div', 'hud');
  readonly left = element('div', 'hud-left'); // who lies at this edge shares its height
  keysMin = stored(FOLDED) === '1';

  private readonly cross = element('div', 'hud-cross');
  private readonly dot = element('i', 'dot');
  private readonly charge = element('div', 'hud-chg');
  private readonly xrayTag = element('div', 'hud-xr');
  private readonly slowTag = element('div', 'hud-slow');
  private readonly slowName = element('b', '');
  private readonly slowKeys = element('span', '');
  private readonly stats = element('div', 'hud-stats');
  private readonly hints = element('div', 'hud-hint');
  private readonly resume = element('div', 'hud-resume');
  private readonly tool = element('div', 'hud-tool');
  private readonly value = element('b', '');
  private readonly suffix = element('span', '');
  private readonly vitals = new VitalsPanel();
  private readonly white = element('div', 'hud-white'); // a flashbang's

  private readonly texts = new Map<HTMLElement, string>();
  private readonly styles = new Map<HTMLElement, Record<string, string>>();
  private readonly readout: Readout = { value: '', suffix: '' };
  private generalKeys = ''; // hints
  private readonly hinted = { context: '', general: '', folded: false, below: false }; // as the panel shows it
  private readonly marked = { raised: false, beside: false }; // classes of the left edge
  private refreshIn = 0; // s
  private readIn = 0; // s
  private gap = -1;
  private charged = -1; // 0..1, as the bar shows it
  private toolRead = '';
  private keysIn = 0; // reads

  constructor() {
    injectTheme();
    addStyles(HUD_STYLES);
    for (const side of ['left', 'right', 'top', 'bottom']) this.cross.append(element('i', `tick ${side}`));
    this.cross.append(this.dot);
    this.charge.append(element('i', ''));
    this.slowTag.append(this.slowName, '  ', this.slowKeys);
    const ammo = element('div', 'hud-ammo');
    ammo.append(this.tool, this.value, ' ', this.suffix);
    const { cross, charge, xrayTag, slowTag, stats, left, resume } = this;
    left.append(this.hints);
    this.el.append(cross, charge, xrayTag, slowTag, stats, left, resume, ammo, this.vitals.el);
    document.body.append(this.white, this.el);
    new ResizeObserver(() => this.fitHints()).observe(left); // also when it is first shown
    onLangChange(() => this.writeStatics());
    this.writeStatics();
  }

  /** Once a frame, on real time. */
  update(dt: number, game: Game): void {
    const gun = heldGun(game);
    const noCross = handsAreBusy(game) || game.bodycamOn;
    this.showCrosshair(game, gun, noCross);
    this.showWhiteOut(Math.min(1, game.blind));
    this.showCharge(noCross ? 0 : (game.melee?.charge ?? 0));
    this.refreshIn -= dt;
    if (this.refreshIn <= 0) this.refresh(game);
    this.readIn -= dt;
    if (this.readIn <= 0 || game.tool !== this.toolRead) this.showWords(game, gun);
    this.vitals.update(dt, game);
  }

  private showWords(game: Game, gun: GunState | null): void {
    this.readIn = READS;
    if (this.keysIn-- <= 0 || game.tool !== this.toolRead) {
      this.keysIn = SAME_KEYS;
      this.generalKeys = generalKeys(game);
    }
    this.toolRead = game.tool;
    this.showTool(game, gun);
    this.showHints(contextHint(game, gun), game.xrayPanel?.shown ?? false);
    this.markLeft('raised', game.spawner?.active ?? false);
    this.markLeft('beside', game.mods?.open ?? false);
    this.show(this.xrayTag, game.xray?.enabled ?? false);
    this.showSlowMotion();
  }

  showResume(on: boolean): void {
    this.show(this.resume, on);
  }

  /** Folds the key hints to one line, and unfolds them. The choice is kept. */
  toggleKeys(): void {
    this.keysMin = !this.keysMin;
    store(FOLDED, this.keysMin ? '1' : '0');
  }

  /** The ticks stand apart by the gun's spread and close while it is raised to the eye. */
  private showCrosshair(game: Game, gun: GunState | null, noCross: boolean): void {
    const { adsBlend, vehicle } = game.player;
    const gap = gun ? Math.round(40 + gun.spread * 50 * (1 - 0.8 * adsBlend)) : 0; // tenths of a px
    if (gap !== this.gap) this.style(this.cross, '--gap', `${gap / 10}px`);
    this.gap = gap;
    this.style(this.cross, '--ticks', gun && adsBlend < 0.6 && !noCross ? 'visible' : 'hidden');
    const driver = vehicle?.fp && !game.bodycamOn;
    const dot = driver || !(adsBlend > 0.5 || noCross || game.laser?.lit);
    this.style(this.dot, 'visibility', dot ? 'visible' : 'hidden');
  }

  private showWhiteOut(share: number): void {
    this.show(this.white, share > 0.01);
    if (share > 0.01) this.style(this.white, 'opacity', share.toFixed(3));
  }

  private showCharge(charge: number): void {
    const share = Math.round(charge / CHARGE_STEP) * CHARGE_STEP;
    if (share === this.charged) return;
    this.charged = share;
    this.show(this.charge, share > 0);
    this.style(this.charge, '--share', share.toFixed(2));
    this.charge.classList.toggle('full', share >= 1);
  }

  private showTool(game: Game, gun: GunState | null): void {
    readTool(game, gun, this.readout);
    this.write(this.tool, toolName(game));
    const { value, suffix } = this.readout;
    if (this.write(this.value, value)) this.value.classList.toggle('words', value.length > WORDS);
    if (this.write(this.suffix, suffix)) this.suffix.classList.toggle('long', suffix.length > LONG);
  }

  /** `below`: the x-ray panel, which gives them another form. */
  private showHints(context: string, below: boolean): void {
    const { hinted, generalKeys: general, keysMin: folded } = this;
    const same = context === hinted.context && general === hinted.general;
    if (same && folded === hinted.folded && below === hinted.below) return;
    Object.assign(hinted, { context, general, folded, below });
    fillKeyPanel(this.hints, context, general, folded);
    this.fitHints();
  }

  /** In a low window they close up, see the styles. */
  private fitHints(): void {
    const { classList } = this.hints;
    classList.remove(...CLOSER);
    for (const step of CLOSER) {
      if (this.hints.scrollHeight > this.hints.clientHeight) classList.add(step);
    }
  }

  private showSlowMotion(): void {
    this.show(this.slowTag, S.sim.slowMo);
    if (!S.sim.slowMo) return;
    this.write(this.slowName, `${t('slow')}  ${S.sim.slowScale.toFixed(2)}x`);
    this.write(this.slowKeys, t('slow.keys'));
  }

  private refresh(game: Game): void {
    this.refreshIn = SLOW_REFRESH;
    this.show(this.stats, S.debug.showStats);
    if (S.debug.showStats) this.write(this.stats, game.statsText());
  }

  private writeStatics(): void {
    this.xrayTag.textContent = t('xray.on');
    this.resume.textContent = t('keys.resume');
    this.texts.clear();
    this.refreshIn = this.readIn = this.keysIn = 0;
  }

  /** True when it is new. */
  private write(el: HTMLElement, text: string): boolean {
    if (this.texts.get(el) === text) return false;
    this.texts.set(el, text);
    el.textContent = text;
    return true;
  }

  private markLeft(name: 'raised' | 'beside', on: boolean): void {
    if (this.marked[name] === on) return;
    this.marked[name] = on;
    this.left.classList.toggle(name, on);
  }

  private show(el: HTMLElement, on: boolean): void {
    this.style(el, 'display', on ? 'block' : 'none');
  }

  private style(el: HTMLElement, name: string, value: string): void {
    const known = this.styles.get(el) ?? {};
    if (known[name] === value) return;
    known[name] = value;
    this.styles.set(el, known);
    el.style.setProperty(name, value);
  }
}

/** Something other than a held tool is aimed or chosen. */
function handsAreBusy(g: Game): boolean {
  const { vehicle, crane } = g.player;
  const seesCar = g.chip?.viewing && !g.chip.host;
  return Boolean(vehicle || crane || g.spawner?.active || g.wheel.open || seesCar) || viewIsAway(g);
}
