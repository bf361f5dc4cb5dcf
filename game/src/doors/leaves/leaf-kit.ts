// leaf-kit.ts: builds door leaves of which every part has a surface of its own: painted wood, bare wood, polished steel.

import { BufferAttribute, type BufferGeometry, Color } from 'three';
import { Kit, type KitColor } from '../../world/kit';
import type { GlassRect, LeafShape } from './shape';

/** What a part feels like under the hand. */
export interface Finish {
  rough: number;
  metal: number;
  grain?: number; // how strongly wood shows, 0..1; it runs upwards, below 0 across
}

/** The two faces of a leaf: most of what is on one is on the other. */
export const FACES = [1, -1] as const;

export class LeafKit extends Kit {
  private readonly finishes: Finish[] = [];

  /** `finish`: of the parts that come next. */
  constructor(public finish: Finish) {
    super();
  }

  override add(g: BufferGeometry, color: KitColor, ...placing: number[]): this {
    this.finishes.push(this.finish);
    return super.add(g, color, ...placing);
  }

  /** A closed cylinder along Z. */
  rod(r: number, length: number, color: KitColor, x: number, y: number, z: number, seg: number): this {
    return this.cyl(r, length, color, x, y, z, Math.PI / 2, 0, 0, seg);
  }

  leaf(glass: readonly GlassRect[] = []): LeafShape {
    const geo = this.geometry();
    geo.setAttribute('aFinish', this.finishAttribute());
    return { geo, glass };
  }

  // Roughness, metalness, grain, and where in the wood the part was cut from
  private finishAttribute(): BufferAttribute {
    const values: number[] = [];
    this.parts.forEach(({ g }, k) => {
      const { rough, metal, grain = 0 } = this.finishes[k];
      for (let i = 0; i < g.attributes.position.count; i++) values.push(rough, metal, grain, (k * 0.618) % 1);
    });
    return new BufferAttribute(new Float32Array(values), 4);
  }
}

/** The colour, darker or lighter. */
export const shaded = (color: number, k: number): Color => new Color(color).multiplyScalar(k);
