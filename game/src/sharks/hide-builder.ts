// hide-builder.ts: collects the corners of a shark's skin and how they hang together.

import { BufferGeometry, type Color, Float32BufferAttribute, type Vector3 } from 'three';

export class HideBuilder {
  private readonly position: number[] = [];
  private readonly color: number[] = [];
  private readonly jaw: number[] = [];
  private readonly index: number[] = [];

  /** Returns the new corner's number. `jaw`: it swings with the lower jaw. */
  add({ x, y, z }: Vector3, { r, g, b }: Color, jaw = false): number {
    this.position.push(x, y, z);
    this.color.push(r, g, b);
    this.jaw.push(Number(jaw));
    return this.jaw.length - 1;
  }

  tri(a: number, b: number, c: number): void {
    this.index.push(a, b, c);
  }

  /** Rows of as many corners each, every one joined to the next. */
  sheet(rows: readonly (readonly number[])[]): void {
    for (let r = 1; r < rows.length; r++) {
      const [near, far] = [rows[r - 1], rows[r]];
      for (let i = 1; i < near.length; i++) {
        this.tri(near[i - 1], near[i], far[i]);
        this.tri(near[i - 1], far[i], far[i - 1]);
      }
    }
  }

  build(): BufferGeometry {
    const geometry = new BufferGeometry()
      .setAttribute('position', new Float32BufferAttribute(this.position, 3))
      .setAttribute('color', new Float32BufferAttribute(this.color, 3))
      .setAttribute('aJaw', new Float32BufferAttribute(this.jaw, 1))
      .setIndex(this.index);
    geometry.computeVertexNormals();
    geometry.computeBoundingSphere();
    return geometry;
  }
}
