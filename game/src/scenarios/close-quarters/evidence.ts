// evidence.ts: the evidence of a run: found in the house, bagged by hand, carried out, and laid on the table.

import { type Mesh, Vector3 } from 'three';
import type { Input } from '../../core/input';
import { uniform } from '../../core/random';
import { getLang, tr } from '../../core/text';
import type { Briefing } from '../../world/course';
import { type EvidenceKind, evidenceMesh, evidenceName } from '../evidence/items';
import type { Scenario } from '../scenario';
import { isInRoom, REACH } from './in-reach';
import { type EvidencePlan, MOST_EVIDENCE } from './layout';

/** `carried`: bagged by the player; `in`: on the table. */
type ItemState = 'placed' | 'carried' | 'in';

interface Item {
  readonly kind: EvidenceKind;
  readonly mesh: Mesh;
  readonly at: Vector3; // that the hands reach for
  state: ItemState;
}

const BAGGING = 3; // s

export class Evidence {
  items: Item[] = [];
  /** The hands are on one. */
  private collect: { readonly item: Item; t: number } | null = null;
  private readonly points: Vector3[] = []; // where F is offered, one for each item that there can be

  constructor(
    private readonly run: Scenario,
    private readonly table: Briefing['table'],
  ) {
    for (let i = 0; i < MOST_EVIDENCE; i++) this.addItemPoint(i);
    this.addTable();
  }

  count(...states: ItemState[]): number {
    let n = 0;
    for (const { state } of this.items) if (states.includes(state)) n++;
    return n;
  }

  place(plans: readonly EvidencePlan[]): void {
    const { scene } = this.run.game.world;
    this.collect = null;
    for (const { mesh } of this.items) scene.remove(mesh);
    this.items = plans.map(({ kind, x, y, z, yaw }) => {
      const mesh = evidenceMesh(kind);
      mesh.position.set(x, y, z);
      mesh.rotation.y = yaw;
      scene.add(mesh);
      return { kind, mesh, at: new Vector3(x, y + 0.06, z), state: 'placed' };
    });
    this.items.forEach((item, i) => {
      this.points[i].copy(item.at);
    });
  }

  // ---- what F does

  private addItemPoint(i: number): void {
    const { run } = this;
    const pos = new Vector3();
    this.points.push(pos);
    run.game.interact.add({
      ...{ pos, range: REACH },
      enabled: () => {
        const item = this.items[i];
        if (item?.state !== 'placed' || this.collect || !this.isFree() || run.arrest.busy) return false;
        return isInRoom(run.game, run.game.player.eyePos, item.at);
      },
      label: () => {
        const name = evidenceName(this.items[i].kind, getLang() === 'zh');
        return tr(`Hold to collect evidence: ${name}`, `按住收集證物：${name}`);
      },
      fn: () => {
        this.collect = { item: this.items[i], t: 0 };
        run.game.audio.click(0.2);
      },
    });
  }

  private addTable(): void {
    const { x, y, z } = this.table;
    this.run.game.interact.add({
      ...{ pos: new Vector3(x, y + 0.1, z), range: 2.2 },
      enabled: () => this.isFree() && this.count('carried') > 0,
      label: () => {
        const n = this.count('carried');
        return tr(`Turn in evidence (${n})`, `繳交證物（${n} 件）`);
      },
      fn: () => this.turnIn(),
    });
  }

  private isFree(): boolean {
    const { begun, ended, game } = this.run;
    return begun && !ended && !game.player.vehicle;
  }

  // ---- bagging

  /** Once a frame of dt s of world time, while F is held. */
  work(dt: number, input: Input): void {
    const { collect, run } = this;
    if (!collect) return;
    const { item } = collect;
    const { player } = run.game;
    const reaches = item.at.distanceTo(player.eyePos) <= REACH && !player.vehicle;
    if (!reaches || item.state !== 'placed' || run.arrest.busy || !input.down('KeyF')) {
      this.stop();
      return;
    }
    collect.t += dt;
    run.ui.progress(
      tr('Collecting evidence (hold F)', '收集證物（按住 F）'),
      Math.min(1, collect.t / BAGGING),
    );
    if (collect.t < BAGGING) return;
    this.stop();
    this.bag(item);
  }

  private stop(): void {
    this.collect = null;
    this.run.ui.progress('', -1);
  }

  private bag(item: Item): void {
    const { game, ui } = this.run;
    item.state = 'carried';
    item.mesh.visible = false;
    if (!game.audio.evidence(item.at)) game.audio.zip(item.at);
    const left = this.count('placed');
    const text = left
      ? tr(`Evidence bagged. ${left} left.`, `證物收好了，還剩 ${left} 件。`)
      : tr('All evidence collected. Bring it back to the table.', '證物都收齊了，帶回集合區的桌子。');
    ui.say('', text, 2.6);
  }

  // ---- the table

  private turnIn(): void {
    const { slots } = this.table;
    let next = this.count('in');
    for (const item of this.items) {
      if (item.state !== 'carried') continue;
      const { x, y, z } = slots[next++ % slots.length];
      item.mesh.position.set(x, y, z + uniform(-0.06, 0.06));
      item.mesh.rotation.y = Math.PI / 2 + uniform(-0.2, 0.2);
      item.mesh.visible = true;
      item.state = 'in';
    }
    this.run.game.audio.click(0.3);
  }

  /** For scripts: all of it at once. */
  turnInAll(): void {
    for (const item of this.items) if (item.state === 'placed') item.state = 'carried';
    this.turnIn();
  }
}
