// run.ts: the close-quarters run: into the house, everybody restrained, the evidence back on the table.

import type { Human } from '../../body/human/human';
import { isLiveZombie } from '../../body/human/states';
import { sitByWall } from '../../body/mind/hurt';
import type { Input } from '../../core/input';
import { tr } from '../../core/text';
import { makeFighter } from '../../factions/fighter';
import { able } from '../../factions/foes';
import type { Game } from '../../game';
import { restrain } from '../../police/restrain';
import { isDown } from '../../police/suspects';
import type { Course, HouseSpec } from '../../world/course';
import { drawBriefing } from '../../world/maps/close-quarters/briefing';
import { isLost, isSecured } from '../fate';
import { Scenario } from '../scenario';
import { Evidence } from './evidence';
import { type HostagePlan, type HostilePlan, type Layout, rollLayout } from './layout';
import { boardTask, endLines, noteHead, noteItems, type Tally } from './tasks';

const READS = 0.2; // s between two looks at the note
const AT_WALL = 0.5; // m from where people walk to the hall's walls
const NEAR_TOP = 0.35; // m under the catwalk's floor, from which the feet count as on it

export class CQBRun extends Scenario {
  override hostages: Human[] = [];
  protected override readonly place = 'cqb';
  readonly evidence: Evidence;
  /**
   * Outlives a start: the plans stay here so that a replay can put the same people and items back.
   * Null until the first begin().
   */
  private layout: Layout | null = null;
  private replay = false; // the next start brings the same people back
  private wasUp = false; // on the catwalk, off its ladder
  private noteT = 0; // s
  /**
   * One object for the whole run, rewritten in place by count(). Whoever reads it before count()
   * has run in a tick sees the figures of the tick before.
   */
  private readonly now: Tally = {
    ...{ fighting: 0, open: 0, hostages: 0, alive: 0, evidence: 0, bagged: 0, turnedIn: 0 },
  };

  constructor(
    game: Game,
    private readonly house: HouseSpec,
    private readonly catwalk: Course['catwalk'],
  ) {
    super(game);
    this.evidence = new Evidence(this, house.briefing.table);
  }

  // ---- a start

  override begin(): void {
    super.begin();
    const { game, house } = this;
    game.tool = 'ak';
    game.wheel.select('ak');
    // A replay skips the roll and reuses the stored plans, whose `pop` objects go to spawnPop
    // again. Any other start draws a new layout.
    if (!this.replay || !this.layout) this.layout = rollLayout(game, house);
    // The flag holds for one start only; left set, later starts would keep repeating this layout.
    this.replay = false;
    const { hostiles, hostages, evidence } = this.layout;
    this.hostiles = hostiles.map((plan) => addHostile(game, plan));
    this.hostages = hostages.map((plan) => addHostage(game, plan));
    game.safeZone = this.wasUp = false;
    this.evidence.place(evidence);
    // Counts come from the layout, not from the numbers rolled for it: rollLayout drops people
    // whose place isn't free, so a roll of 4 hostiles may leave 3 on the board.
    drawBriefing(house, boardTask(hostiles.length, hostages.length, evidence.length));
    const { x, z } = house.briefing.stand;
    game.placePlayer({ x, y: 0, z }, Math.PI);
    game.player.pitch = -0.04;
    // At zero the first tick writes the note at once instead of leaving an earlier one up for a
    // moment.
    this.noteT = 0;
    const plan = tr(
      'Read the board. Breach when ready: restrain everyone still alive and bring the evidence back to the table.',
      '先看白板。準備好就進去：活著的都要控制住，證物帶回桌子。',
    );
    this.talk([{ who: '', text: plan, dur: 5 }]); // as soon as time runs: the page may still wait for a click
  }

  // ---- each frame

  override update(dt: number, simDt: number, input: Input, showUI: boolean): void {
    if (this.ended && this.asks(input, 'KeyN')) {
      // slice(1) drops the leading "?" of the query, so "?a=b" is handed on as "a=b".
      this.game.openPage(location.search.slice(1));
      return;
    }
    // Must come before super.update(), so that a start made in there already finds the flag in
    // begin().
    if (this.ended && this.asks(input, 'Enter')) this.replay = true;
    super.update(dt, simDt, input, showUI);
  }

  protected tick(dt: number, simDt: number, input: Input): void {
    this.watchCatwalk();
    // Before count(), so that an item turned in during this frame is in this frame's tally and can
    // end the run.
    this.evidence.work(simDt, input);
    this.count();
    const { now } = this;
    // With a hostile still open the run goes on whatever else happens. After that it ends when all
    // evidence is in, or at once when a hostage is lost: 2 of 3 items in and 2 of 2 alive goes on,
    // 1 of 2 alive ends. Without evidence, 0 === 0 counts as all in.
    const over = !now.open && (now.turnedIn === now.evidence || now.alive < now.hostages);
    this.noteT -= dt;
    // The end doesn't wait for the timer, or the note could stay up to 0.2 s behind the final
    // figures.
    if (this.noteT <= 0 || over) {
      this.noteT = READS;
      this.ui.setNote(noteHead(), noteItems(now));
    }
    if (over) this.finish();
  }

  /** Up there, and on the way, the player takes no part. */
  private watchCatwalk(): void {
    const { game, target } = this;
    const { position, onLadder } = game.player;
    // The ladder already makes a safe zone but doesn't count as up, so the rule is shown on
    // stepping off it, once for each visit.
    const up = !onLadder && this.isOnCatwalk(position);
    game.safeZone = up || onLadder !== null;
    target.active = !game.safeZone;
    if (up && !this.wasUp) {
      const rule = tr(
        'Instructor catwalk. Nobody below will engage you up here, and your weapon stays safe.',
        '教官觀察走道：在上面底下的人不會攻擊你，你的武器也不能用。',
      );
      this.ui.say('', rule, 3.5);
    }
    this.wasUp = up;
  }

  private isOnCatwalk({ x, y, z }: Game['player']['position']): boolean {
    const { catwalk: C } = this;
    // For a floor at y = 3 the feet count from just above 2.65. A course without a catwalk never
    // gets past this line.
    if (!C || y <= C.y - NEAR_TOP) return false;
    return x >= C.x0 - 0.3 && x <= C.x1 && z >= C.z0 - 0.3 && z <= C.z1 + 0.3;
  }

  private count(): void {
    const { now, evidence, hostages } = this;
    now.open = now.fighting = now.alive = 0;
    for (const h of this.hostiles) {
      // Someone out of reach is left out of `open`; otherwise the run could never end, as nobody
      // can restrain him.
      if (isSecured(h) || !this.isInReach(h)) continue;
      now.open++;
      // Always a part of `open`: who is down but not restrained still counts there, no longer
      // here.
      if ((able(h) || isLiveZombie(h)) && !isDown(h)) now.fighting++;
    }
    for (const h of hostages) if (!isLost(h)) now.alive++;
    now.hostages = hostages.length;
    now.evidence = evidence.items.length;
    now.turnedIn = evidence.count('in');
    now.bagged = evidence.count('carried', 'in');
  }

  /** A menu may have removed him, or a blast thrown him over the hall's walls: nobody can restrain him there. */
  private isInReach(h: Human): boolean {
    const { world, creatures } = this.game;
    const { walk } = world;
    if (!walk || !creatures.includes(h)) return false;
    const { x, z } = h.pelvis;
    // The largest of the four overshoots, negative inside the hall. With walk.x1 = 10, a pelvis at
    // x = 10.3 gives 0.3 and is in reach; at 10.6 it is not.
    return Math.max(walk.x0 - x, x - walk.x1, walk.z0 - z, z - walk.z1) < AT_WALL;
  }

  protected override combat(): boolean {
    return this.hostiles.some((h) => h.fx?.alerted && able(h) && !isDown(h));
  }

  override suspects(): readonly Human[] {
    return this.hostiles;
  }

  // ---- the end

  private finish(): void {
    const { now, hostiles } = this;
    const dead = hostiles.filter((h) => h.phys.dead).length;
    // The dead are left out even if cuffed, so nobody is counted twice. Who is alive but uncuffed,
    // thrown out of reach for instance, is in neither figure.
    const arrested = hostiles.filter((h) => h.cuffed && !h.phys.dead).length;
    // Evidence needs no check here: with all hostages alive, tick() gets to this point only once
    // every item is in.
    const ok = now.alive === now.hostages;
    const title = ok
      ? tr('Building cleared', '建築物已清空')
      : tr('Cleared, hostages lost', '已清空，但人質死亡');
    this.end(ok, title, [...this.statLines(), ...endLines(now, dead, arrested)]);
  }

  protected override keysText(): ReturnType<Scenario['keysText']> {
    return [
      ['Enter', tr('Same building', '同一棟再來')],
      ['N', tr('New building', '換一棟')],
    ];
  }

  /**
   * Does the player's remaining work in one go. Hostiles no longer among the creatures are
   * skipped, which does no harm to the tally: count() ignores them too.
   */
  secure(): void {
    for (const h of this.hostiles) if (this.game.creatures.includes(h)) restrain(h);
    this.evidence.turnInAll();
  }
}

function addHostile(game: Game, plan: HostilePlan): Human {
  const { x, z, face, kind, crouch, style, skill, committed, pop } = plan;
  const h = game.spawnPop('cqb', x, z, face, 0, null, pop);
  makeFighter(h, 'sus', kind, { post: { x, z, face, crouch }, style, morale: 1.4, skill, committed });
  return h;
}

function addHostage(game: Game, { x, z, pop }: HostagePlan): Human {
  // Math.PI faces -z, away from the north wall at z1 where hostageIn() puts them.
  const h = game.spawnPop(null, x, z, Math.PI, 0, null, pop);
  h.stayPut = true; // frightened, it cowers
  sitByWall(h);
  return h;
}
