// bomb-site.ts: a circle sprayed on the ground. A charge that comes to rest in it is greeted, and says something when it
// goes off.

import { Mesh, MeshStandardMaterial, PlaneGeometry, Vector3 } from 'three';
import { drawnTexture, type Pen } from '../core/drawn-texture';
import { flat } from '../core/maths';
import { uniform } from '../core/random';
import type { Game } from '../game';
import type { LiveThrowable } from '../weapons/thrown/kinds';
import type { Course } from '../world/course';

type Place = NonNullable<Course['bombSite']>;

const STILL = 0.2; // m/s
const HIGHEST = 0.6; // m: what sticks to a wall higher up doesn't count
const CUE = { gain: 1, jit: 0, send: 0.05 }; // at the listener's ear

export class BombSite {
  readonly p: Vector3;
  readonly r: number; // m
  readonly armed = new Set<LiveThrowable>(); // greeted already

  constructor(
    private readonly game: Game,
    { x, z, r }: Place,
  ) {
    this.p = new Vector3(x, 0, z);
    this.r = r;
    game.world.scene.add(mark(this.p, r));
  }

  /** Once a frame, also while the world stands still. */
  update(): void {
    const { armed, game } = this;
    const { live } = game.grenades;
    for (const g of live) {
      if (g.kind !== 'c4' || armed.has(g) || !this.holds(g)) continue;
      armed.add(g);
      g.bombSite = true;
      game.audio.smp('bomb_ee', CUE);
    }
    for (const g of armed) if (!live.includes(g)) armed.delete(g);
  }

  private holds({ stuck, v, p }: LiveThrowable): boolean {
    const still = stuck !== null || v.lengthSq() < STILL ** 2;
    return still && p.y <= HIGHEST && flat(p.x - this.p.x, p.z - this.p.z) <= this.r;
  }
}

const PIXELS = 256;

function mark({ x, z }: Vector3, r: number): Mesh {
  const look = new MeshStandardMaterial({
    map: drawnTexture(PIXELS, PIXELS, spray),
    transparent: true,
    roughness: 0.85,
    depthWrite: false,
    polygonOffset: true,
    polygonOffsetFactor: -2,
  });
  const mesh = new Mesh(
    new PlaneGeometry(2.3 * r, 2.3 * r).rotateX(-Math.PI / 2).translate(x, 0.004, z),
    look,
  );
  mesh.receiveShadow = true;
  mesh.matrixAutoUpdate = false;
  return mesh;
}

/** An uneven ring, a letter and what has dripped from the can. */
function spray(pen: Pen): void {
  const middle = PIXELS / 2;
  pen.strokeStyle = pen.fillStyle = 'rgba(190,20,24,0.92)';
  pen.lineCap = 'round';
  pen.lineWidth = 13;
  pen.beginPath();
  for (let i = 0; i <= 64; i++) {
    const a = (i / 64) * 2 * Math.PI;
    const r = 104 + 2.5 * Math.sin(1.7 * i) + (i % 7 === 0 ? 2 : 0);
    pen.lineTo(middle + r * Math.cos(a), middle + r * Math.sin(a));
  }
  pen.stroke();
  pen.font = 'bold 150px Arial, sans-serif';
  pen.textAlign = 'center';
  pen.textBaseline = 'middle';
  pen.fillText('A', middle, 136);
  for (let i = 0; i < 26; i++) {
    const a = uniform(0, 2 * Math.PI);
    const d = uniform(80, 125);
    pen.beginPath();
    pen.arc(middle + d * Math.cos(a), middle + d * Math.sin(a), uniform(1, 3.2), 0, 2 * Math.PI);
    pen.fill();
  }
}
