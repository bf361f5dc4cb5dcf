// factions.ts: who fights whom. At peace for now: nobody is on a side.

import type { Game } from '../../game';
import type { PlayerTarget } from '../../ports';
import type { Creature } from '../creature/creature';

export type Team = 'red' | 'blue' | 'police' | 'sus' | 'mob' | 'player';

export class Factions {
  fighting = false;
  truceOn = false;
  readonly extra: (Creature | PlayerTarget)[] = []; // fighters who stand in no list of creatures

  constructor(readonly game: Game) {}

  assign(_c: Creature, _team: Team): void {}
  start(): void {}
  calm(): void {}
  applyDrags(): void {}
  update(_dt: number, _show: boolean, _simDt: number): void {}
  forget(_c: Creature): void {}
  clear(): void {}
}
