// trial.ts: a player who may arrest people, and officers who help, in a game without a page: for tests and scenes.

import { Scene } from 'three';
import type { Human } from '../body/human/human';
import type { Placed } from '../body/human/test-hub';
import { addMind, live } from '../body/mind/trial';
import { roadHub } from '../cars/trial';
import { Input } from '../core/input';
import { Doors } from '../doors/doors';
import { Shards } from '../fx/splinters';
import type { Game } from '../game';
import { suspects } from '../main/arrests';
import { Arrest, type ArrestScene } from '../player/arrest';
import { Taser } from '../weapons/taser/taser';
import { addGuns } from '../weapons/trial';
import { COP_OUTFIT, makeCop } from './officer';
import { applyWristPulls } from './wrists';

const FRAME = 1 / 60; // s

export interface ArrestTrial {
  readonly game: Game;
  readonly arrest: Arrest;
  readonly scene: ArrestScene & { ended: boolean; bar: string }; // what the progress bar shows
  press(): void; // F
  play(seconds: number, each?: (time: number) => void): void;
}

/** Everybody but the officers may be arrested. */
export function arrestTrial(
  place: Parameters<typeof roadHub>[0] = [],
  canvas = {} as HTMLCanvasElement,
): ArrestTrial {
  const game = addGuns(roadHub(place));
  game.shards = new Shards(game);
  game.doors = new Doors(game, [], []);
  game.taser = new Taser(game, { scene: new Scene(), camera: game.camera });
  // The assignment below replaces this hook, so the handler already there is kept and called last
  // in every substep, after the drags and wrist pulls.
  const moveCars = game.onSubstep;
  game.onSubstep = (h) => {
    game.factions.applyDrags();
    applyWristPulls(game.creatures);
    moveCars?.(h);
  };
  const scene = {
    ended: false,
    bar: '',
    ui: {
      progress(label: string, k: number) {
        // A negative k empties the bar; otherwise k is a fraction, so 0.5 shows as the label
        // followed by "50 %".
        scene.bar = k < 0 ? '' : `${label} ${Math.round(100 * k)} %`;
      },
    },
  };
  // Passed as a function, so the list is worked out afresh at each call and takes in people added
  // later.
  const arrest = new Arrest(game, scene, () => suspects(game));
  game.input = new Input(canvas);
  return {
    game,
    arrest,
    scene,
    // Only puts the key down: nothing reacts until `play` runs, whose first frame lets it go
    // again.
    press: () => game.input.vkey('KeyF', true),
    play(seconds, each) {
      live(game, seconds, (time) => {
        game.player.syncCamera(0);
        // Has to come before the release below, or a press would be gone before anything here had
        // read it.
        game.interact.update(FRAME, game.camera, game.input);
        game.input.vkey('KeyF', false);
        game.input.endFrame();
        arrest.update(FRAME);
        game.factions.update(0, false, FRAME);
        game.bullets.update(FRAME, game.camera);
        game.taser.step(FRAME);
        // Runs last, so a test sees the state after this frame's updates.
        each?.(time);
      });
    },
  };
}

/** Somebody in uniform, who acts at once. */
export function addOfficer(game: Game, at: Placed): Human {
  // The outfit comes after the spread, so it wins over one given in `at`.
  const { h } = addMind(game, { ...at, outfit: COP_OUTFIT });
  // Set on the factions of the whole game, not on this officer alone.
  game.factions.fighting = true;
  return makeCop(h, () => suspects(game));
}
