// audio.ts: the sound of the game. Silent for now: the events that others play, without a voice.

import type { PerspectiveCamera, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { World } from '../../world/world';

/** One sounding voice. */
export interface Voice {
  stop(): void;
}

export interface SampleOptions {
  pos?: Vector3;
  gain?: number;
  rate?: number;
  jit?: number;
  ref?: number; // m at which the sound has its full gain
  send?: number; // share sent to the reverb
  key?: string;
  max?: number;
}

export interface BodyHitOptions {
  E?: number; // J
  frag?: boolean;
  bone?: boolean;
  skull?: boolean;
  exit?: Vector3 | null;
  cavity?: boolean;
  armor?: boolean;
}

export interface GunshotOptions {
  kind?: string;
  suppressed?: boolean;
  pos?: Vector3;
  sample?: string;
  gainK?: number;
  snd?: string;
  boom?: number;
}

export type ScreamKind = 'pain' | 'terror' | 'agony';

export class Audio {
  world: World | null = null; // for occlusion, reverb and echo
  ctx: AudioContext | null = null; // exists only after the player's first gesture
  readonly lis: { x: number; y: number; z: number; under: boolean } = { x: 0, y: 0, z: 0, under: false };

  unlock(): void {}
  syncVolume(): void {}
  listen(_camera: PerspectiveCamera, _dt: number): void {}
  update(_dt: number, _creatures: Creature[]): void {}

  smp(_key: string, _opts?: SampleOptions): Voice | null {
    return null;
  }
  sfx(_name: string, _opts?: SampleOptions): Voice | null {
    return null;
  }

  click(_vol = 1): void {}
  impact(_kind: string, _pos: Vector3): void {}
  thud(_v: number, _dist = 5, _pos?: Vector3): void {}
  clank(_v: number, _pos?: Vector3): void {}
  tink(_v: number, _pos: Vector3, _kind: string, _roll: boolean, _bounce: number): void {}
  punch(_pos: Vector3, _v = 1): void {}
  splash(_k = 0.5, _dist = 5, _pos?: Vector3): void {}
  bubble(_pos: Vector3, _opts?: { gain?: number; at?: number }): void {}
  boom(_dist: number, _pos?: Vector3, _opts?: { size?: number; water?: boolean }): void {}
  timeStop(_on: boolean): void {}
  deafen(_k: number): void {}

  gunshot(_loud = 1, _opts?: GunshotOptions): void {}
  dryFire(): void {}
  reload(_gun: string, _part: string, _sample?: string): void {}
  /** Seconds of audible content in a gun's closing reload sound. */
  doneLen(_gun: string, _sample?: string): number {
    return 0.3;
  }

  footstep(_pos?: Vector3, _run = false, _k = 1): void {}
  bodyHit(_pos: Vector3, _opts?: BodyHitOptions): void {}
  bodyFall(_pos: Vector3, _v: number, _size = 1): void {}
  crack(_pos: Vector3, _big = false, _skull = false): void {}
  sever(_pos: Vector3): void {}
  scream(_pos: Vector3, _voice: 'm' | 'f', _kind: ScreamKind, _pitch = 1): void {}
  cough(_pos: Vector3, _voice: 'm' | 'f', _k = 1, _pitch = 1): void {}

  engine(_level: number, _vol: number, _electric = false): void {}
  door(_type: string, _pos: Vector3, _kind = 'wood', _v = 1): void {}
}
