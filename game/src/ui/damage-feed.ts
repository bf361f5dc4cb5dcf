// damage-feed.ts: a short running report of what happens to the bodies that the player is concerned with: blows with
// their speed, and new injuries.

import type { Creature } from '../body/creature/creature';
import type { ImpactEntry } from '../body/creature/impacts';
import { t } from '../core/text';
import type { Game } from '../game';
import { addStyles, element } from './elements';
import { C, injectTheme } from './theme';
import { injuryName, kindName, times } from './vitals/readings';

const LOOKS = 0.045; // s: nobody reads a line before the third frame
const LIFE = 5; // s before a line fades
const FADE = 0.6; // s
const MAXL = 6; // lines
const HEIGHT = 25; // px of a line and the gap above it
const GAP = 3;
const NEAR = 3; // m
const HARD = 9; // m/s

const SEVERE: ReadonlySet<string> = new Set([
  'fracture',
  'comminuted',
  'artery',
  'organ',
  'cord',
  'brain',
  'amputation',
  'pneumo',
  'flattened',
  'rupture',
  'evisc',
  'skullburst',
  'shattered',
  'openfx',
  'boneout',
]);

// Lines for which there is no room wrap into a second column, which nobody sees.
const STYLES = `
.qv-feed { display: flex; flex: 0 1 auto; flex-flow: column-reverse wrap; margin: 6px 0 11px 28px;
  width: min(420px, 50vw / var(--qv-size) - 44px); /* left of the crosshair */
  overflow: hidden; font: 12px/1.5 ${C.font}; }
.hud-xrp.on ~ .qv-feed { flex-basis: ${MAXL * HEIGHT}px; } /* or the panel above would change with every line */
.qv-feed > div { box-sizing: border-box; width: 100%; margin-top: ${GAP}px; padding: 2px 8px;
  border-left: 2px solid ${C.grey}; background: rgba(9,9,10,0.82); color: ${C.white}; white-space: pre;
  overflow: hidden; text-overflow: ellipsis; transition: opacity ${FADE}s; }
.qv-feed > .severe { border-left-color: ${C.red}; color: #ffb0a8; }
.qv-feed > .fading { opacity: 0; }
@media (max-width: 900px) { .qv-feed > div { font-size: 10px; white-space: pre-wrap; } }
.qv-feed i { font-style: normal; color: ${C.grey}; margin-right: 8px; }
`;

interface Line {
  el: HTMLElement;
  t: number; // s of real time
}

export class DamageFeed {
  readonly el = element('div', 'qv-feed');
  private readonly lines: Line[] = []; // oldest first
  private readonly injuries = new WeakMap<Creature, number>(); // handled so far
  private lookIn = 0; // s
  private readonly impacts = new WeakSet<ImpactEntry>();

  constructor() {
    injectTheme();
    addStyles(STYLES);
  }

  /** Once a frame. What happens to bodies that nobody watches is passed over, now and for good. */
  update(dt: number, game: Game): void {
    this.lookIn -= dt;
    if (this.lookIn > 0) return;
    this.lookIn = LOOKS;
    const now = performance.now() / 1000;
    const { creatures } = game;
    for (let n = 0; n < creatures.length; n++) {
      const c = creatures[n];
      if (!c.menu) this.report(c, isWatched(c, game), now);
    }
    this.expire(now);
  }

  private report(c: Creature, watched: boolean, now: number): void {
    const { phys, dmgLog } = c;
    const known = this.injuries.get(c);
    const isNew = known === undefined; // nothing of what was before is told
    for (let n = 0; n < dmgLog.length; n++) {
      const entry = dmgLog[n];
      if (this.impacts.has(entry)) continue;
      this.impacts.add(entry);
      if (watched && !isNew) this.add(c, impactText(c, entry), entry.v > HARD, now);
    }
    if (known === phys.injuries.length) return;
    this.injuries.set(c, phys.injuries.length);
    if (watched && !isNew) this.addInjuries(c, known, now);
  }

  /** Six pellets are one line. */
  private addInjuries(c: Creature, from: number, now: number): void {
    const groups = new Map<string, { n: number; severe: boolean }>();
    for (const { type, key } of c.phys.injuries.slice(from)) {
      const name = injuryName(key === 'a.muscle' ? 'tissue' : type, key);
      const group = groups.get(name);
      if (group) group.n++;
      else groups.set(name, { n: 1, severe: SEVERE.has(type) });
    }
    for (const [name, { n, severe }] of groups) this.add(c, times(name, n), severe, now);
  }

  private add(c: Creature, text: string, severe: boolean, now: number): void {
    const el = element('div', severe ? 'severe' : '');
    el.append(element('i', '', `${kindName(c)} #${c.id}`), text);
    this.el.prepend(el);
    this.lines.push({ el, t: now });
    while (this.lines.length > MAXL) this.lines.shift()?.el.remove();
  }

  private expire(now: number): void {
    while (this.lines.length > 0 && now - this.lines[0].t > LIFE + FADE) this.lines.shift()?.el.remove();
    for (const { el, t: born } of this.lines) {
      if (now - born > LIFE && !el.classList.contains('fading')) el.classList.add('fading');
    }
  }
}

function isWatched(c: Creature, { xray, xrayPanel, lastTouched, player }: Game): boolean {
  if (c === lastTouched || (xray?.enabled && xrayPanel?.locked === c)) return true;
  const { x } = c.rag;
  const o = 3 * c.def.ROOT;
  return (x[o] - player.position.x) ** 2 + (x[o + 2] - player.position.z) ** 2 < NEAR ** 2;
}

function impactText(c: Creature, { v, part, zone }: ImpactEntry): string {
  const { x } = c.rag;
  const bone = c.nearestBone(x[3 * part], x[3 * part + 1], x[3 * part + 2]);
  const where = t(`rg.${c.def.regionOf(bone)}`);
  return `${t('df.impact')} ${v.toFixed(1)} m/s  ${where}${zone ? `  ${t(`df.z.${zone}`)}` : ''}`;
}
