// trial.ts: bodies without a mind, alive or limp, in a game of their own: for tests, benches and scenes.

import { Audio } from '../../fx/audio/audio';
import { BloodFX } from '../../fx/blood/blood-fx';
import { Oil } from '../../fx/oil/oil';
import { Water } from '../../fx/water/water';
import { Game } from '../../game';
import type { World } from '../../world/world';
import { collideCreatures } from '../ragdoll/creature-contacts';
import { H, trialWorld } from '../ragdoll/trial';
import type { BodyDef } from '../shape/body-def';
import { HUMAN } from '../shape/human-def';
import { humanColors, randomLook } from '../shape/looks';
import { Creature } from './creature';

export function trialGame(world: World = trialWorld()): Game {
  const game = new Game();
  game.world = world;
  game.audio = new Audio();
  game.blood = new BloodFX(world, null);
  game.water = new Water(world);
  game.blood.water = game.water;
  game.oil = new Oil(game);
  return game;
}

/** Stands by its muscles while it is conscious, and lies where it falls. */
export class TrialCreature extends Creature {
  constructor(game: Game, x = 0, z = 0, heading = 0, y = 0, def: BodyDef = HUMAN) {
    super(game, game._id++, def, x, z, heading, humanColors(randomLook(game._id)), { y, mass: 72 });
    game.creatures.push(this);
  }

  override update(dt: number): void {
    this.time += dt;
    this.stateT += dt;
    this.phys.update(dt);
    this._tazeTick(dt);
    this.tickPneumo(dt);
    this.waterTick(dt);
    this.flinch = Math.max(0, this.flinch - dt);
    const strength = this.state === 'calm' && this.phys.conscious > 0.3 ? 1 : 0;
    const { k, gc, attached } = this.rag;
    for (let i = 0; i < k.length; i++) k[i] = gc[i] = attached[i] ? 0 : strength;
  }

  override post(dt: number): void {
    this.postCommon(dt);
  }

  override setState(name: string): void {
    this.state = name;
    this.stateT = 0;
  }
}

/** Runs the world of `game` as the main loop does, in frames of so many seconds. `each` sees every frame's end. */
export function play(game: Game, seconds: number, each?: (time: number) => void, frame = 2 * H): void {
  let owed = 0; // s that no substep has used yet
  for (let n = 1; n <= Math.round(seconds / frame); n++) {
    for (const c of game.creatures) c.update(frame);
    for (owed += frame; owed > H - 1e-9; owed -= H) {
      for (const { rag } of game.creatures) rag.x0.set(rag.x);
      game.onSubstep?.(H);
      for (const c of game.creatures) {
        c.preStep();
        c.rag.step(H);
      }
      collideCreatures(game.creatures, H);
    }
    game.simTime += frame;
    for (const c of game.creatures) c.post(frame);
    each?.(n * frame);
  }
}
