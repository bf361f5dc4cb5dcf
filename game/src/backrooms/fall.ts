// fall.ts: the only way out: down a hole, through the dark, and back to the main menu.

import { S } from '../core/settings';
import { beginWind } from '../fx/audio/events/maze';
import { type Running, takeApart } from '../fx/audio/graph';
import type { Game } from '../game';
import type { Sheet } from './atmosphere/sheet';

const BEGINS = -0.7; // m,
const FLIES = -25; // and for who flies through floors: he may still turn back
const DARK = 1.1; // s
const LANDS = 2.3; // s
const LEAVES = 4; // s

export class Fall {
  begun = false;
  wentMenu = false; // set instead of leaving the page while a program plays
  private t = 0; // s
  private landed = false;
  private wind: Running | null = null;

  constructor(
    private readonly game: Game,
    private readonly sheet: Sheet,
    private readonly trial: boolean, // a program plays
  ) {}

  /** Once a frame of dt s of real time. */
  update(dt: number): void {
    const { player, audio } = this.game;
    if (!this.begun) {
      if (player.position.y > (S.debug.noClip ? FLIES : BEGINS) || this.game.freecam.on) return;
      this.begun = true;
      this.wind = beginWind(audio);
    }
    this.t += dt;
    this.sheet.set(this.t / DARK);
    if (this.t > LANDS && !this.landed) this.land();
    if (this.t > LEAVES && !this.wentMenu) this.leave();
  }

  private land(): void {
    const { audio } = this.game;
    this.landed = true;
    if (this.wind) this.wind = takeApart(this.wind);
    audio.thud(26, 0);
    audio.bodyFall(audio.lis, 9, 1.3);
    audio.bone(null, { big: true, gain: 0.6 });
  }

  private leave(): void {
    this.wentMenu = true;
    if (this.trial) console.info('[backrooms] fell into a pit -> main menu');
    else this.game.openPage('', false);
  }
}
