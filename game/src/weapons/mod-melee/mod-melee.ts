// mod-melee.ts: the blades, clubs and bats of packs in the player's hand. Each is a knife of its own.

import type { Group, PerspectiveCamera } from 'three';
import type { Input } from '../../core/input';
import { approach, FRACTION } from '../../core/maths';
import { addText } from '../../core/text';
import type { Game } from '../../game';
import type { Player } from '../../player/player';
import { ICON } from '../../ui/wheel/icons';
import { freeModel } from '../../world/model/free';
import { enterHand } from '../enter-hand';
import { HeldSway } from '../held-sway';
import { follow, type Pose } from '../key-poses';
import { type BladeLook, dryness } from '../melee/blade-look';
import { type HitSound, Knife } from '../melee/knife';
import type { Viewmodel } from '../viewmodel';
import type { BuiltMelee } from './build';
import { keysOf, type Moves, movesOf, restOf } from './pose';

const DRAWN = 10; // 1/s
/**
 * Needed because `show` only creeps towards 0: below this the model is hidden and no longer posed.
 */
const OUT_OF_SIGHT = 0.02; // of `show`
const LOWERED = 0.3; // m
const SWAY = { perPixel: 0.0005, most: 0.04, follows: 9, bob: 0.012, standing: 6, running: 7 };

interface ModBlade {
  knife: Knife;
  view: Group;
  blood: BladeLook;
  rest: Pose;
  moves: Moves;
  samples: readonly string[];
  show: number; // 0 put away .. 1 drawn
}

/**
 * Scratch space for `pose()`, shared by all weapons and overwritten for each: x, y, z, then the
 * turns about them. Nothing may hold on to either array.
 */
const rest: [...Pose] = [0, 0, 0, 0, 0, 0];
const pose = [0, 0, 0, 0, 0, 0];

export class ModMelee {
  readonly items = new Map<string, ModBlade>(); // by kind
  /**
   * One sway for all: two weapons seen at once during a change move alike.
   */
  private readonly sway = new HeldSway(SWAY);

  constructor(
    readonly game: Game,
    private readonly vm: Pick<Viewmodel, 'scene'>,
  ) {}

  /**
   * Stays true while a weapon is still sinking out of view, not only while one is held.
   */
  get visible(): boolean {
    for (const { view } of this.items.values()) if (view.visible) return true;
    return false;
  }

  /** One that is held already stays in the hand. */
  add(built: BuiltMelee): void {
    const { kind, view, blood, strength, long, samples } = built;
    const { game } = this;
    // Has to be read before `remove`, which drops the entry. A weapon loaded anew so keeps its
    // height in the hand instead of rising again.
    const show = this.items.get(kind)?.show ?? FRACTION;
    // Must come before the lines below: the new samples and icon may have the same keys as the
    // old, and removing later would delete them too.
    this.remove(kind);
    for (const [key, bytes] of samples) game.audio.addSample(key, bytes);
    addText(`tool.${kind}`, built.name);
    ICON[kind] = built.icon;
    const opts = { ...strength, hitSnd: hitSound(built), swingSnd: () => swingSound(game, built) };
    this.items.set(kind, {
      knife: new Knife(game, opts),
      view: enterHand(this.vm.scene, view),
      blood,
      rest: restOf(long),
      moves: movesOf(strength, long),
      samples: [...samples.keys()],
      show,
    });
  }

  remove(kind: string): void {
    const item = this.items.get(kind);
    // An unknown kind is no error; `add` relies on this for a weapon that comes for the first
    // time.
    if (!item) return;
    this.items.delete(kind);
    delete ICON[kind];
    for (const key of item.samples) this.game.audio.removeSample(key);
    item.view.removeFromParent();
    freeModel(item.view);
    this.game.playerBody?.forget(item.view);
  }

  /** Once a frame, on real time. A weapon that is put away ends its move. */
  update(dt: number, input: Input, camera: PerspectiveCamera, tool: string, free: boolean): void {
    if (this.items.size === 0) return;
    // Knives that are not held are updated as well, with false for the last argument, so that a
    // move under way can run out.
    for (const [kind, { knife }] of this.items) knife.update(dt, input, camera, free && kind === tool);
  }

  /** `held` is the tool's id, "none" while the hands are busy. */
  updateView(dt: number, held: string, player: Player, mouseDX: number, mouseDY: number): void {
    if (this.items.size === 0) return;
    this.sway.update(dt, player, mouseDX, mouseDY);
    const k = approach(DRAWN, dt);
    for (const [kind, item] of this.items) {
      // Every weapon but the held one heads for 0, so with "none" all of them sink. During a
      // change one falls while the other rises.
      item.show += ((kind === held ? 1 : 0) - item.show) * k;
      item.view.visible = item.show > OUT_OF_SIGHT;
      if (item.view.visible) this.pose(item);
    }
  }

  private pose({ knife, view, blood, rest: held, moves, show }: ModBlade): void {
    // Copied, because the next line lowers it and the weapon's own rest pose must stay as it is.
    // At `show` 0.5 it lies 0.15 m lower, at 1 not at all.
    for (let i = 0; i < 6; i++) rest[i] = held[i];
    rest[1] -= LOWERED * (1 - show);
    follow(keysOf(moves, knife), knife.t, rest, pose);
    const [x, y, z, rx, ry, rz] = pose;
    // Sway is added after the move has been worked out and only to the position, so it never feeds
    // back into the pose.
    view.position.set(x + this.sway.x, y + this.sway.y, z);
    view.rotation.set(rx, ry, rz, 'YXZ');
    // The weapon's stained materials share this one look, so setting it here reaches all of them.
    blood.uBlood.value = knife.blood;
    blood.uDry.value = dryness(knife.bloodAge);
  }
}

/** Its own sound, else the game's: so the knife adds none. */
function hitSound({ kind, sounds }: BuiltMelee): HitSound {
  return ({ audio }, at, stab, bone) => {
    // Asked anew at each hit, so the pack's sound takes over as soon as it can be played.
    if (audio.modSfx(`${kind}_hit`, { pos: at })) return true;
    if (sounds.hit === 'bat') audio.bat(at, true, bone);
    else audio.flesh(stab, bone, at);
    return true;
  };
}

function swingSound({ audio }: Game, { kind, sounds }: BuiltMelee): void {
  if (!audio.modSfx(`${kind}_swing`, { gain: 0.5 })) audio.swing(sounds.swing);
}
