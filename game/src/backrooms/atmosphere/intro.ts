// intro.ts: the player comes to on the carpet, blinks, and stands up. Not a word is said.

import { smooth } from '../../core/maths';
import type { Game } from '../../game';
import { Sheet } from './sheet';

const LIES = 2.6; // s
const RISES = 1.8; // s
const ENDS = LIES + RISES + 0.5; // s
const STRIKES = 0.4; // s: the body on the floor
const EYE = { low: 0.15, rise: 1.45 }; // m

/** How far the eyes are shut: s, and the opacity from there on to the next. */
const LIDS = [
  [0.6, 1],
  [1.6, 0],
  [1.6, 0.6], // a blink
  [1.8, 0.6],
  [2.2, 0],
] as const;

export class Intro {
  readonly sheet = new Sheet();
  time = 0; // s, while the game is live
  over = false;
  private struck = false;
  private readonly hands: boolean;

  constructor(private readonly game: Game) {
    this.hands = game.noHands;
    this.sheet.set(1);
  }

  /** And can't do anything yet. */
  get lies(): boolean {
    return !this.over && this.time < LIES + RISES;
  }

  /** Once a frame of dt s of real time. Until the first click there is neither sound nor a fluent picture: it waits. */
  update(dt: number): void {
    if (this.over) return;
    const { game, lies: lay } = this;
    if (game.live) this.time += dt;
    const { time, lies } = this;
    this.sheet.set(shut(time));
    if (time > STRIKES && !this.struck) {
      this.struck = true;
      game.audio.thud(10, 0);
    }
    if (lay) game.noHands = lies || this.hands; // later it may be another camera's
    game.hud.el.style.opacity = lies && game.live ? '0' : ''; // before that it asks for the click
    if (lies) lie(game, time);
    if (time <= ENDS) return;
    this.over = true;
    this.sheet.set(0);
  }
}

function shut(t: number): number {
  const next = LIDS.findIndex(([at]) => t < at);
  if (next < 0) return 0;
  if (next === 0) return 1;
  const [from, a] = LIDS[next - 1];
  const [to, b] = LIDS[next];
  return a + ((b - a) * (t - from)) / (to - from);
}

/** The cheek on the carpet; then the head comes up, and turns upright. */
function lie({ player, camera, SPAWN0 }: Game, t: number): void {
  player.placeAt(SPAWN0);
  player.yaw = SPAWN0.yaw;
  player.pitch = 0;
  const e = smooth((t - LIES) / RISES);
  const breath = 0.006 * Math.sin(2.2 * t) * (1 - e);
  camera.position.set(SPAWN0.x, EYE.low + EYE.rise * e + breath, SPAWN0.z);
  const pitch = -0.05 * (1 - e) + 0.25 * Math.sin(Math.PI * e);
  camera.rotation.set(pitch, SPAWN0.yaw, (Math.PI / 2) * (1 - e), 'YXZ');
}
