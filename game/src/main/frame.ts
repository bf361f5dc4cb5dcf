// frame.ts: the display's callback: how much time has passed, one step of the game, one picture.

import type { DynRes } from '../core/dynamic-resolution';
import { beginFrame, endFrame } from '../core/frame-time';
import { S } from '../core/settings';
import { awaitsPicture } from '../fx/draw-unseen';
import type { Game } from '../game';
import { hideEmptyIM, showEmptyIM } from './empty-instances';
import { attempt } from './frame-parts';
import { FrameState } from './frame-state';
import { flags } from './page';
import { render } from './render';
import { step } from './step';

declare global {
  interface Window {
    // For programs that drive the page in automation mode
    __fixedDt?: number; // s that every frame lasts
    __skipRender?: boolean;
    __renderNow?: boolean; // draws one frame nevertheless
  }
}

const LONGEST = 0.05; // s: after a stall or on a hidden page the game goes on where it was
const JITTER = 2; // ms by which a display's time stamps vary
const IDLE_AFTER = 0.3; // s
const IDLE_EVERY = 100; // ms between the pictures of a halted game

export class FrameLoop {
  readonly f = new FrameState();
  fps = 60; // moving averages
  frameMs = 0;
  driven = false; // a program advances the game itself

  private last = performance.now(); // ms, the last frame that counted
  private lastDraw = 0; // ms
  private idleT = 0; // s

  constructor(
    private readonly game: Game,
    private readonly dynRes: DynRes,
  ) {}

  start(): void {
    requestAnimationFrame(this.frame);
  }

  readonly frame = (now: number): void => {
    requestAnimationFrame(this.frame); // first: whatever fails below, the next frame comes
    if (this.driven || this.isTooSoon(now)) return;
    const start = performance.now();
    const gap = now - this.last;
    this.last = now;
    const dt = Math.min(LONGEST, Math.max(0, gap / 1000));
    this.fps += (1000 / Math.max(1, gap) - this.fps) * 0.05; // by the clock: dt never tells of less than 20
    this.advance(flags.test ? (window.__fixedDt ?? dt) : dt);
    const skipped = this.canSkip(now, dt);
    if (!skipped) this.draw(now);
    window.__renderNow = false;
    const cpu = performance.now() - start;
    this.frameMs += (cpu - this.frameMs) * 0.1;
    if (!flags.test) this.dynRes.tick(gap, cpu, this.game.live && !skipped && !this.f.menuOn);
  };

  /** Moves the game on by dt seconds, without a picture. */
  advance(dt: number): void {
    const { game, f } = this;
    const start = performance.now();
    beginFrame();
    f.dt = dt;
    f.undrawn += dt;
    attempt(renewBudget, game.nav, undefined);
    step(game, f);
    endFrame();
    game.stepMs += (performance.now() - start - game.stepMs) * 0.1;
  }

  draw(now: number): void {
    const { game, f } = this;
    hideEmptyIM(now, [game.world.scene, game.vm.scene]);
    attempt(render, game, f);
    f.undrawn = 0;
    showEmptyIM();
    this.lastDraw = now;
  }

  /** A capped frame rate leaves out whole frames; `last` stays, so none of the time is lost. */
  private isTooSoon(now: number): boolean {
    const { fpsCap } = S.fx;
    if (flags.test || fpsCap === 0 || awaitsPicture()) return false;
    return now - this.last < 1000 / fpsCap - JITTER;
  }

  private canSkip(now: number, dt: number): boolean {
    if (flags.test) return window.__skipRender === true && !window.__renderNow;
    const { live, haze, xrayPanel } = this.game;
    const idle = !live && !haze.active && !xrayPanel.big && !xrayPanel.closing && !awaitsPicture();
    this.idleT = idle ? this.idleT + dt : 0;
    return this.idleT > IDLE_AFTER && now - this.lastDraw < IDLE_EVERY;
  }
}

const renewBudget = (nav: Game['nav']) => nav.frame();
