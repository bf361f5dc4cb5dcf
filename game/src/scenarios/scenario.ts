// scenario.ts: what every scenario shares: the player can be hurt, people talk, somebody is arrested, and one day a
// newspaper reports how it ended.

import type { Human } from '../body/human/human';
import type { Input } from '../core/input';
import { tr } from '../core/text';
import type { Game, PlayerHitEvent, ScenarioLike } from '../game';
import { Arrest, type ArrestScene } from '../player/arrest';
import { maxHp } from '../player/hit-points';
import type { OfficerHit, PaperRecord, Suspect } from '../ui/newspaper/record';
import { ScenarioUI } from '../ui/scenario/overlay';
import { type Line, stepDialogue, talk } from './dialogue';
import { isLost } from './fate';
import { damageOf } from './hits';
import { takePhotos } from './photos';
import { PlayerTarget } from './player-target';

const WEAK = 35; // % of the hit points, below which the red at the edges pulses
const LOOKS_DOWN = -0.6; // rad

export abstract class Scenario implements ScenarioLike, ArrestScene {
  readonly ui: ScenarioUI;
  readonly target: PlayerTarget;
  readonly arrest: Arrest;

  // Of this run
  hp = maxHp();
  hits = 0;
  readonly hitLog: OfficerHit[] = [];
  t0 = 0; // s of world time, when it began
  begun = false; // ever
  ended = false;
  flash = 0; // 0..1, red after a hit

  // What is still to be said
  readonly dialog: Line[] = [];
  dlgT = 0; // s until the next line

  // For the newspaper; each is filled by scenarios that have such people
  hostiles: Human[] = []; // who attacked, or must be secured
  hostages: Human[] | null = null;
  event: string | null = null; // of a traffic stop
  protected readonly place: 'traffic' | 'cqb' = 'traffic';

  constructor(readonly game: Game) {
    const { factions, input } = game;
    this.ui = new ScenarioUI(input);
    this.target = game.playerTarget = new PlayerTarget(game);
    game.playerHit = (e) => this.hit(e);
    factions.extra.splice(0, factions.extra.length, this.target);
    this.arrest = new Arrest(game, this, () => this.suspects());
  }

  // ---- what a scenario decides for itself

  /** Once a frame until the end. */
  protected abstract tick(dt: number, simDt: number, input: Input): void;

  /** A fight goes on: the heart beats faster. */
  protected combat(): boolean {
    return false;
  }

  /** Somebody has fired a gun. */
  protected gunfire(): boolean {
    return false;
  }

  /** Whom the player may tackle, disarm and restrain. */
  suspects(): readonly Human[] {
    return [];
  }

  /** Lines of the newspaper's statistics: two spaces part label and value. */
  statLines(): string[] {
    return [`${tr('Time', '時間')}  ${this.timeStr()}`, `${tr('Hits taken', '被打中')}  ${this.hits}`];
  }

  /** What the newspaper holds against the player, in red. */
  protected blame(): string[] {
    return [];
  }

  protected keysText(): PaperRecord['keys'] {
    return [['Enter', tr('Try again', '再來一次')]];
  }

  // ---- its life

  /** At every start, in the scene that has just been emptied. Then a scenario places its people. */
  begin(): void {
    const { game, target, ui } = this;
    this.begun = true;
    this.ended = false;
    this.hp = maxHp();
    this.hits = this.flash = this.dlgT = 0;
    this.dialog.length = this.hitLog.length = 0;
    this.t0 = game.simTime;
    game.snapReqNext = null;
    game.playerDown = false;
    target.phys.dead = false;
    target.active = true;
    Object.assign(game.factions, { fighting: true, truceOn: false, winner: null });
    ui.hideCard();
    ui.progress('', -1);
    ui.vitals.reset();
    this.arrest.reset();
  }

  /** Once a frame, also behind menus. `dt` is real time, `simDt` the world's. */
  update(dt: number, simDt: number, input: Input, showUI: boolean): void {
    const { game, ui, target } = this;
    const left = Math.min(100, (100 * this.hp) / maxHp());
    if (!this.begun) {
      ui.tick(dt, left, false, false);
      return;
    }
    target.update();
    this._dialog(simDt);
    this.arrest.update(simDt);
    this.flash = Math.max(0, this.flash - 0.9 * dt);
    ui.vig(this.flash + (left < WEAK ? 0.25 + 0.1 * Math.sin(performance.now() / 300) : 0));
    if (!this.ended && this.combat()) ui.vitals.stress(1, dt);
    ui.tick(dt, left, showUI, target.phys.dead, game.touch?.asks);
    if (!this.ended) this.tick(dt, simDt, input);
    else if (this.asks(input, 'Enter')) game.resetScene();
  }

  protected _dialog(dt: number): void {
    stepDialogue(this, dt);
  }

  /** A key that leaves the card, pressed in play and not in a menu over it. */
  protected asks(input: Input, key: string): boolean {
    const { live, mainMenu, pauseMenu } = this.game;
    return live && !mainMenu?.active && !pauseMenu?.open && input.justPressed(key);
  }

  talk(lines: readonly Line[]): void {
    talk(this, lines);
  }

  /** Minutes and seconds: "0:07". */
  timeStr(t = this.game.simTime - this.t0): string {
    const seconds = Math.max(0, Math.floor(t));
    return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
  }

  // ---- the player is hurt

  hit(e: PlayerHitEvent): void {
    const { game, target, ui } = this;
    if (this.ended || !target.active) return;
    const { player, audio } = game;
    const { points, vest } = damageOf(e, target.eye.y, player.vehicle !== null, this.hp);
    this.hp -= points;
    this.hits++;
    this.hitLog.push({ kind: e.kind, vest, less: (e.less ?? 0) > 0 });
    ui.vitals.hit(points);
    this.flash = Math.min(1, this.flash + 0.35 + points / 80);
    player.addShake(0.3 + points / 60);
    const at = e.p ?? target.eye;
    if (vest) audio.impact('metal', at);
    else if (e.kind === 'bullet') audio.flesh(false, false, at);
    if (this.hp <= 0) this.fall(e.kind);
  }

  private fall(by: PlayerHitEvent['kind']): void {
    const { game, target } = this;
    this.hp = 0;
    target.phys.dead = true;
    target.active = false;
    game.playerDown = true;
    game.player.pitch = LOOKS_DOWN;
    const title = by === 'bullet' ? tr('You were shot', '你中彈倒下了') : tr('You went down', '你倒下了');
    this.end(false, title, this.statLines());
  }

  // ---- the end

  /** `title` chooses the newspaper's headline. */
  end(ok: boolean, title: string, lines: string[]): void {
    if (this.ended) return;
    this.ended = true;
    const { ui, hostages, hits, event } = this;
    ui.progress('', -1);
    ui.showCard({
      ...{ ok, title, lines, hits, event, blame: this.blame(), keys: this.keysText(), map: this.place },
      ...{ dead: this.target.phys.dead, time: this.timeStr(), peak: ui.vitals.peak },
      gunfire: this.gunfire(),
      sus: this.hostiles.map(summary),
      hitLog: [...this.hitLog],
      hostages: hostages && { n: hostages.length, dead: hostages.filter(isLost).length },
    });
    takePhotos(this.game, ui, this.place, this.hostiles);
    ui.setObjective(
      tr('DONE', '結束'),
      this.game.input.virtual
        ? tr('Tap the button below the paper', '點報紙下方的按鈕')
        : tr('Enter: try again', 'Enter：再來一次'),
    );
  }
}

const DOWN: ReadonlySet<string> = new Set(['fallen', 'unconscious', 'crawl']);

function summary({ fx, phys: { dead }, cuffed, state }: Human): Suspect {
  return { arm: fx?.arm ?? '', dead, cuffed: !!cuffed, down: !dead && DOWN.has(state) };
}
