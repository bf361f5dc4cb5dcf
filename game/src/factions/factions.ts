// factions.ts: who fights whom. With the drag tool the player puts people on two sides, and lets them fight.

import { letVictimGo } from '../body/animal/mind/attacks';
import type { Creature } from '../body/creature/creature';
import { prepareForRays } from '../body/creature/shots';
import { isAnimal, isPerson } from '../body/human/person';
import type { Fights } from '../body/mind/fights';
import { uniform } from '../core/random';
import type { Game } from '../game';
import { equip, ownArmed, unequip } from '../weapons/carried/equip';
import { bindArms } from '../weapons/carried/hits';
import { placeWeapon } from '../weapons/carried/holding';
import { LOADOUTS, type Loadout } from '../weapons/carried/record';
import { applyDrags } from './buddy-aid';
import { fightTick, zombieFight } from './fight';
import { type Foe, newFx, stopPunches } from './fighter';
import { able, fleeThreat, standing } from './foes';
import { fightHeard } from './guard-post';
import { fightOnHit } from './morale';
import { possessArms, possessPick } from './possessed-hands';
import { dropBand, putBand, teamShirt } from './team-marks';

export type Team = 'red' | 'blue' | 'police' | 'sus' | 'mob' | 'player';
export type Winner = 'red' | 'blue' | 'none'; // none: nobody is left standing

const SUBMODES = ['red', 'blue', 'fight', 'calm'] as const;

export interface Tally {
  tot: number;
  ok: number; // still standing
}

/** Shows how the sides stand; null hides it. */
interface Panel {
  show(f: Factions | null): void;
}

export class Factions implements Fights {
  fighting = false;
  truceOn = false;
  winner: Winner | null = null;
  readonly extra: Foe[] = []; // fighters who stand in no list of creatures
  readonly count: Record<'red' | 'blue', Tally> = { red: { tot: 0, ok: 0 }, blue: { tot: 0, ok: 0 } };
  private sub = 0;
  private load = 0;

  constructor(
    readonly game: Game,
    private readonly panel: Panel | null = null,
  ) {
    bindArms(game);
  }

  // What minds ask
  readonly able = able;
  readonly fightTick = fightTick;
  readonly fleeThreat = fleeThreat;
  readonly fightOnHit = fightOnHit;
  readonly fightHeard = fightHeard;
  readonly zombieFight = zombieFight;
  readonly possessPick = possessPick;
  readonly possessArms = possessArms;

  /** Of the drag tool among teams. */
  get mode(): (typeof SUBMODES)[number] {
    return SUBMODES[this.sub];
  }

  /** Key of the text for what a click does now. */
  get subKey(): string {
    return `team.sub.${this.mode === 'fight' && this.fighting ? 'truce' : this.mode}`;
  }

  /** The colour that the wand shows. */
  get bandKey(): string {
    return this.mode === 'fight' && !this.fighting ? 'truce' : this.mode;
  }

  /** What a fight hands out. */
  get loadout(): Loadout {
    return LOADOUTS[this.load];
  }

  cycle(): void {
    this.sub = (this.sub + 1) % SUBMODES.length;
  }

  /** 1 or -1, to other weapons. */
  cycleLoad(step: number): void {
    this.load = (this.load + Math.sign(step) + LOADOUTS.length) % LOADOUTS.length;
    this.game.audio.click(0.2);
  }

  /** Returns the key of what was done, '' for nothing. */
  click(c: Creature | null): string {
    const { mode } = this;
    if (mode === 'fight') {
      if (this.fighting) this.truce();
      else this.start();
      return this.fighting ? 'team.fight' : 'team.truce';
    }
    if (mode === 'calm') {
      this.calm();
      return 'team.calm';
    }
    if (!c || !canJoin(c)) return '';
    if (c.team === mode) {
      this.unassign(c);
      return 'team.off';
    }
    this.assign(c, mode);
    return `team.${mode}`;
  }

  assign(c: Creature, team: Team): void {
    c.team = team;
    putBand(c, team);
    teamShirt(c, team);
    c.fx ??= newFx();
    c.fx.out = c.fx.foe = null;
    c.fx.morale = c.fx.morale0;
    if (this.fighting || this.truceOn) this.arm(c);
    this.winner = null;
    this.game.audio.click(0.25);
  }

  unassign(c: Creature): void {
    if (c.fx?.out === 'surrender' && c.state === 'surrender') c.setState('alert');
    stopPunches(c);
    c.team = null;
    c.fx = null;
    if (!ownArmed(c)) unequip(c);
    dropBand(c);
    teamShirt(c, null);
  }

  start(): void {
    this.fighting = true;
    this.truceOn = false;
    this.winner = null;
    for (const c of this.game.creatures) {
      if (!c.team) continue;
      if (c.wpn?.base !== this.loadout) this.arm(c); // else it fetches what it has dropped
      rouse(c);
      this.game.later.push(() => prepareForRays(c)); // the first volley passes everybody in the same frames
    }
  }

  private arm(c: Creature): void {
    if (isPerson(c) && !ownArmed(c)) equip(c, this.loadout);
  }

  truce(): void {
    if (!this.fighting && !this.truceOn) return;
    this.fighting = false;
    this.truceOn = true;
    this.winner = null;
    for (const c of this.game.creatures) {
      if (!c.fx) continue;
      c.fx.act = 'circle';
      c.fx.foe = null;
      stopPunches(c);
      openJaws(c);
    }
  }

  /** The fight is over, and both sides with it. */
  calm(): void {
    this.fighting = this.truceOn = false;
    this.winner = null;
    for (const c of this.game.creatures) {
      if (!c.team) continue;
      const wasOut = Boolean(c.fx?.out);
      openJaws(c);
      this.unassign(c);
      if (c.phys.dead || !(wasOut || c.state === 'alert' || c.state === 'calm')) continue;
      c.setState('alert');
      if (c.brain) c.brain.alertT = uniform(1, 2);
    }
  }

  /** Once per physics substep. */
  applyDrags(): void {
    applyDrags(this.game);
  }

  /** Once a frame. `show`: the tool that makes teams is in hand. */
  update(_dt: number, show: boolean, simDt: number): void {
    const { creatures } = this.game;
    const { red, blue } = this.count;
    red.tot = red.ok = blue.tot = blue.ok = 0;
    for (let n = 0; n < creatures.length; n++) {
      const c = creatures[n];
      if (c.wpn && isPerson(c)) placeWeapon(c, simDt);
      if (c.team !== 'red' && c.team !== 'blue') continue;
      const side = this.count[c.team];
      side.tot++;
      if (standing(c)) side.ok++;
    }
    const decided = red.ok === 0 || blue.ok === 0;
    if (this.fighting && !this.winner && red.tot > 0 && blue.tot > 0 && decided) {
      this.winner = red.ok > 0 ? 'red' : blue.ok > 0 ? 'blue' : 'none';
    }
    this.panel?.show(show ? this : null);
  }

  forget(c: Creature): void {
    unequip(c);
    dropBand(c);
    c.team = null;
  }

  clear(): void {
    for (const c of this.game.creatures) this.forget(c);
    this.fighting = this.truceOn = false;
    this.winner = null;
  }
}

function canJoin(c: Creature): boolean {
  return !c.zombie && !('medic' in c && c.medic);
}

const AWAY: ReadonlySet<string> = new Set(['hide', 'cower', 'surrender', 'recover']);

function rouse(c: Creature): void {
  c.fx ??= newFx();
  const F = c.fx;
  F.scanT = uniform(0, 0.3);
  F.cd = uniform(0.3, 1.5);
  if (F.out === 'surrender') F.out = null;
  F.morale = Math.max(F.morale, 0.7 * F.morale0);
  if (c.state === 'sitchair')
    c.setState('getup'); // put on its feet at once it would topple
  else if (AWAY.has(c.state)) c.setState('alert');
}

/** The player's own animal obeys the player. */
function openJaws(c: Creature): void {
  if (!isAnimal(c) || c.state !== 'maul' || c.possessed) return;
  letVictimGo(c);
  c.setState('calm');
}
