// sounds.ts: the mains hum, and now and then something far away.

import { oneOf, uniform } from '../../core/random';
import type { Audio } from '../../fx/audio/audio';
import { AMBIENT, type AmbientKind, amb, beginHum, type Hum, setHum } from '../../fx/audio/events/maze';

export class MazeSounds {
  private running: Hum | null = null;
  private wait = uniform(6, 14); // s to the next distant sound

  constructor(private readonly audio: Audio) {}

  /** Each frame; 0 silent .. 1. */
  hum(level: number): void {
    this.running ??= beginHum(this.audio);
    if (this.running) setHum(this.running, level);
  }

  /** What is heard from far away in this frame, if anything. */
  tick(dt: number): AmbientKind | null {
    if (!this.audio.ctx || this.audio.still) return null;
    this.wait -= dt;
    if (this.wait > 0) return null;
    this.wait = uniform(10, 30);
    const kind = oneOf(AMBIENT);
    amb(this.audio, kind);
    return kind;
  }
}
