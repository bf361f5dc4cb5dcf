// heat-haze.ts: the air shimmers over shots, explosions and everything that burns. The picture drawn so far is copied, and
// discs over what is hot show it through ripples.

import {
  type Camera,
  FramebufferTexture,
  LinearFilter,
  type Object3D,
  Vector2,
  type Vector3,
  type WebGLRenderer,
} from 'three';
import type { Game } from '../../game';
import { InstancedPass } from '../paint/passes';
import { createHazeMaterial } from './shader';
import { HeatSources, MAX, newSeed, type Puff } from './sources';

const MOST = 32; // puffs
const LONGEST = 0.1; // s between two pictures that the ripples follow
const EASE = 6; // 1/s, from the rising wave to the standing one and back

const size = new Vector2();

export class HeatHaze {
  active = false; // the last picture had some: the next will differ, even if the world is halted
  private readonly puffs: Puff[] = []; // oldest first
  private readonly material = createHazeMaterial();
  private readonly discs = new InstancedPass(this.material, ['aPlace', 'aLook'], MAX);
  private readonly sources = new HeatSources(this.discs.data);
  private copy: FramebufferTexture | null = null;
  private running = true; // world time moved on in the last update
  private last = Number.NaN; // s, when the last picture was drawn

  constructor(private readonly game: Game) {}

  /** A puff of hot air with the radius r m, for `life` s of world time. `k`: 0..1. */
  add(p: Vector3, r: number, k = 1, life = 0.2): void {
    if (this.puffs.length >= MOST) this.puffs.shift();
    this.puffs.push({ x: p.x, y: p.y, z: p.z, r, k, life, left: life, seed: newSeed() });
  }

  update(simDt: number): void {
    this.running = simDt > 0;
    const { puffs } = this;
    for (let i = puffs.length - 1; i >= 0; i--) {
      puffs[i].left -= simDt;
      if (puffs[i].left <= 0) puffs.splice(i, 1);
    }
  }

  clear(): void {
    this.puffs.length = 0;
  }

  /** Over what has been drawn so far, on the screen or wherever that is. */
  render(renderer: WebGLRenderer, camera: Camera): void {
    const { discs, sources } = this;
    this.tick(performance.now() / 1000);
    sources.gather(this.game, camera, this.puffs);
    this.active = sources.n > 0;
    if (!this.active) return;
    this.copyPicture(renderer);
    discs.n = sources.n;
    discs.draw(renderer, camera);
  }

  /** For the warm-up. */
  sample(): Object3D {
    return this.discs.scene.children[0].clone();
  }

  /** The ripples run on real time, so they are seen in slow motion and while the world is halted. */
  private tick(now: number): void {
    const dt = Math.min(LONGEST, now - this.last) || 0;
    this.last = now;
    const { uFlow, uReal, uHalted } = this.material.uniforms;
    if (this.running) uFlow.value += dt;
    uReal.value = now;
    uHalted.value += ((this.running ? 0 : 1) - uHalted.value) * Math.min(1, EASE * dt);
  }

  private copyPicture(renderer: WebGLRenderer): void {
    const target = renderer.getRenderTarget();
    if (target) size.set(target.width, target.height);
    else renderer.getDrawingBufferSize(size);
    const { uCopy, uSize } = this.material.uniforms;
    if (!this.copy || !size.equals(uSize.value)) {
      this.copy?.dispose();
      this.copy = new FramebufferTexture(size.x, size.y);
      this.copy.minFilter = this.copy.magFilter = LinearFilter;
      uCopy.value = this.copy;
      uSize.value.copy(size);
    }
    renderer.copyFramebufferToTexture(this.copy);
  }
}
