// my-turn.ts: everybody on the map turns on the player, who has hit points now, goes down at 0 and gets up on the spot.

import type { Creature } from '../body/creature/creature';
import type { Human } from '../body/human/human';
import { isAnimal, isPerson } from '../body/human/person';
import { isLiveZombie } from '../body/human/states';
import { canRise } from '../body/mind/chairs';
import { Fighter, stopPunches } from '../factions/fighter';
import { dropBand, teamShirt } from '../factions/team-marks';
import type { Game, PlayerHitEvent } from '../game';
import { bareDamage, maxHp } from '../player/hit-points';
import type { PlayerTarget } from '../scenarios/player-target';
import type { HpPanel } from '../ui/hp-panel';

const LIES_FOR = 3; // s of real time
const LOOKS_DOWN = -0.6; // rad
const RISES = 0.4; // fear with which nobody keeps a seat

export class MyTurn {
  private hp = 0;
  private downT = 0; // s until the player gets up

  /** `target`: the player as whom they fight. */
  constructor(
    private readonly game: Game,
    private readonly target: PlayerTarget,
    private readonly panel: HpPanel,
  ) {
    target.team = 'player';
  }

  /** Not where a scenario decides who fights the player. */
  private get on(): boolean {
    return this.game.playerTarget === this.target;
  }

  begin(): void {
    const { game, target } = this;
    if (game.scenario) return;
    game.playerTarget = target;
    game.playerHit = (e) => this.hit(e);
    game.factions.extra.splice(0, game.factions.extra.length, target);
    Object.assign(game.factions, { fighting: true, truceOn: false, winner: null });
    this.stand();
  }

  end(): void {
    if (!this.on) return;
    const { game, target, panel } = this;
    panel.hide();
    target.active = false;
    game.playerTarget = game.playerHit = null;
    game.playerDown = false;
    game.factions.extra.length = 0;
    for (const c of game.creatures) {
      if (c.team !== 'mob') continue;
      stopPunches(c);
      c.team = c.fx = null;
    }
    if (!game.creatures.some(({ team }) => team)) game.factions.fighting = false;
  }

  /** Once a frame, on real time, also in a pause. `scans`: time to look for newcomers. */
  update(dt: number, scans: boolean): void {
    if (!this.on) return;
    this.target.update();
    if (this.downT > 0) {
      this.downT -= dt;
      if (this.downT <= 0) this.stand();
    }
    if (scans) this.gather();
    this.panel.show(this.hp, maxHp(), this.downT > 0);
  }

  /** In a new scene nobody lies on the ground, and old hits don't count. */
  clear(): void {
    if (this.on) this.stand();
  }

  /** A new limit counts at once; for who lies on the ground, from getting up. */
  heal(hp: number): void {
    if (this.downT <= 0) this.hp = hp;
  }

  private stand(): void {
    const { game, target } = this;
    this.hp = maxHp();
    this.downT = 0;
    target.phys.dead = false;
    target.active = true;
    game.playerDown = false;
  }

  private gather(): void {
    const { creatures, factions } = this.game;
    for (const c of creatures) {
      if (c.team !== 'mob' && joins(c)) join(c);
      if (c.team === 'mob' && isPerson(c)) rouse(c);
    }
    if (!factions.truceOn) factions.fighting = true; // an emptied scene has ended it
  }

  private hit(e: PlayerHitEvent): void {
    const { game, target } = this;
    if (!target.active) return;
    const { player, audio } = game;
    const points = bareDamage(e, target.eye.y, this.hp);
    this.hp -= points;
    player.addShake(0.3 + points / 60);
    if (e.kind === 'bullet') audio.flesh(false, false, e.p ?? target.eye);
    if (this.hp <= 0) this.fall();
  }

  private fall(): void {
    const { game, target } = this;
    this.hp = 0;
    this.downT = LIES_FOR;
    target.phys.dead = true;
    target.active = false;
    game.playerDown = true;
    game.player.pitch = LOOKS_DOWN;
  }
}

/** Nobody on duty, and nobody of the title screen. */
function joins(c: Creature): boolean {
  if (c.phys.dead || c.invuln || c.menu || isLiveZombie(c)) return false;
  return isPerson(c) ? !c.medic && !c.cop : isAnimal(c);
}

/** Nobody keeps sitting who isn't hurt, and a belt is opened. */
function rouse(h: Human): void {
  const { state, brain, loco, wounds } = h;
  if (state === 'sitchair') {
    brain.fear = Math.max(RISES, brain.fear);
    if ((h._belt || brain.seat?.belt) && loco.mode === 'sit' && canRise(h)) h.setState('getup');
  } else if (state === 'sitwall' && loco.mode === 'sit' && !wounds.length) h.setState('getup');
}

/** With what they have in their hands, and whatever side they were on. */
function join(c: Creature): void {
  if (c.band) {
    dropBand(c);
    teamShirt(c, null);
  }
  c.team = 'mob';
  c.fx = new Fighter({ committed: true });
}
