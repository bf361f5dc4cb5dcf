// dynamic-resolution.ts: draws fewer pixels while the graphics processor can't keep up, and more again
// when there is room.

import { clamp } from './maths';
import { maxPixelRatio, sharpFloor } from './pixel-ratio';
import { S } from './settings';

const MAX_FRAMES = 256; // per second: enough for displays of 240 Hz
const STEP = 0.88; // of the pixel ratio, so about 0.77 of the pixels
const SAME = 0.001; // ratios nearer than this are one level
const PAUSE = 250; // ms: a longer frame is a page in the background or a halted game
const MEASURED = 1000; // ms of frames behind every decision

const LATE = 1.15; // x the target interval
const ON_TIME = 1.05;
const CPU_BOUND = 0.6; // share of the interval: above it fewer pixels would not help

const WARM_UP = 2; // s unmeasured at the start
const SETTLE = 1.5; // s unmeasured after a change, which itself costs a hitch
const CALM = 3; // s on time in a row before a step up
const TRIAL = 2.5; // s after a step up during which a late second counts as its failure
const SHORTEST_BLOCK = 15; // s
const LONGEST_BLOCK = 120; // s
const FORGIVEN = 300; // s without a late second until blocks are short again

/**
 * The graphics processor's own time can't be read on most devices, so frame intervals decide, once per
 * second: late frames on which the CPU did little mean too many pixels.
 */
export class DynRes {
  private readonly intervals = new Float64Array(MAX_FRAMES); // ms
  private readonly cpuTimes = new Float64Array(MAX_FRAMES); // ms
  private readonly sorted = new Float64Array(MAX_FRAMES);
  private count = 0;
  private sum = 0; // ms, also of frames beyond MAX_FRAMES
  private settling = WARM_UP; // s left not to measure
  private onTime = 0; // s in a row; a second that is neither late nor on time ends them
  private sinceLate = 0; // s on time since the last late second
  private trial = 0; // s left
  private blocked = Number.POSITIVE_INFINITY; // pixel ratio above which no step up is tried ...
  private blockLeft = 0; // ... for so many s
  private penalty = SHORTEST_BLOCK; // s, the next block

  /** `onChange` sets the renderer's pixel ratio anew. */
  constructor(private readonly onChange: () => void) {}

  /** Once per drawn frame: ms since the one before, ms of the CPU's own work in it, and whether play runs. */
  tick(ms: number, cpu: number, live: boolean): void {
    if (!S.fx.dynRes) this.backToLimit();
    else if (!live || ms > PAUSE) this.discard();
    else if (this.settling > 0) this.settling -= ms / 1000;
    else this.measure(ms, cpu);
  }

  private backToLimit(): void {
    if (S.fx.dynPR === 0) return;
    S.fx.dynPR = 0;
    this.onChange();
  }

  private discard(): void {
    this.count = 0;
    this.sum = 0;
  }

  private measure(ms: number, cpu: number): void {
    if (this.count < MAX_FRAMES) {
      this.intervals[this.count] = ms;
      this.cpuTimes[this.count] = cpu;
      this.count++;
    }
    this.sum += ms;
    if (this.sum >= MEASURED) this.decide();
  }

  private decide(): void {
    const sec = this.sum / 1000;
    const interval = this.median(this.intervals);
    const cpu = this.median(this.cpuTimes);
    this.discard();
    if (this.blockLeft > 0) this.blockLeft -= sec;
    if (this.trial > 0) this.trial -= sec;

    const target = 1000 / (S.fx.fpsCap || 60);
    const highest = maxPixelRatio();
    const lowest = Math.min(highest, sharpFloor());
    const now = clamp(S.fx.dynPR || highest, lowest, highest);
    if (interval > LATE * target && cpu < CPU_BOUND * interval) this.stepDown(now, lowest);
    else if (interval <= ON_TIME * target) this.stepUp(now, highest, sec);
    else this.onTime = 0;
  }

  private stepDown(now: number, lowest: number): void {
    this.onTime = 0;
    this.sinceLate = 0;
    if (now <= lowest + SAME) return;
    if (this.trial > 0) this.blockLevel(now);
    this.change(Math.max(lowest, now * STEP));
  }

  private stepUp(now: number, highest: number, sec: number): void {
    this.onTime += sec;
    this.sinceLate += sec;
    if (this.sinceLate > FORGIVEN) this.penalty = SHORTEST_BLOCK;
    if (this.onTime < CALM || now >= highest - SAME) return;
    const next = Math.min(highest, now / STEP);
    if (this.blockLeft > 0 && next > this.blocked) return;
    this.onTime = 0;
    this.trial = TRIAL;
    this.change(next);
  }

  private blockLevel(level: number): void {
    this.blocked = level - SAME;
    this.blockLeft = this.penalty;
    this.penalty = Math.min(LONGEST_BLOCK, this.penalty * 2);
    this.trial = 0;
  }

  private change(ratio: number): void {
    S.fx.dynPR = ratio;
    this.settling = SETTLE;
    this.onChange();
  }

  /** The upper of the two middle values when their number is even. */
  private median(values: Float64Array): number {
    this.sorted.set(values);
    this.sorted.fill(Number.POSITIVE_INFINITY, this.count);
    this.sorted.sort();
    return this.sorted[this.count >> 1];
  }
}
