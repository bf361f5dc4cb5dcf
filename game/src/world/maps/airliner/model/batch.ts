// batch.ts: parts that look alike and move by themselves, such as the doors of the overhead bins. However many there
// are, they cost one draw call for each piece that one of them is made of.

import { InstancedMesh, Matrix4, Mesh, type Object3D, type Scene } from 'three';

interface Piece {
  im: InstancedMesh;
  local: Matrix4; // its place in the part
}

const GONE = new Matrix4().makeScale(0, 0, 0);
const pose = new Matrix4();

export class Batch {
  readonly parts: Piece[] = [];
  private readonly shown = new Set<number>();

  /** Room for n parts that look like `first`. */
  constructor(scene: Scene, first: Object3D, n: number) {
    first.updateWorldMatrix(true, true);
    const inverse = first.matrixWorld.clone().invert();
    first.traverse((node) => {
      if (!(node instanceof Mesh)) return;
      const im = new InstancedMesh(node.geometry, node.material, n);
      im.frustumCulled = false;
      im.castShadow = im.receiveShadow = true;
      scene.add(im);
      this.parts.push({ im, local: inverse.clone().multiply(node.matrixWorld) });
    });
  }

  set(i: number, M: Matrix4): void {
    this.shown.add(i);
    for (const { im, local } of this.parts) im.setMatrixAt(i, pose.multiplyMatrices(M, local));
  }

  hide(i: number): void {
    this.shown.delete(i);
    for (const { im } of this.parts) im.setMatrixAt(i, GONE);
  }

  /** Once all of a frame are set. What is hidden to the last one isn't drawn at all. */
  done(): void {
    for (const { im } of this.parts) {
      im.instanceMatrix.needsUpdate = true;
      im.visible = this.shown.size > 0;
    }
  }
}

/** Puts parts that look alike into one batch, and says for each which it is and where in it. */
export function batches(scene: Scene, nodes: readonly Object3D[]): { batch: Batch; i: number }[] {
  const alike = new Map<string, Object3D[]>();
  for (const node of nodes) {
    const key = geoKey(node);
    alike.set(key, [...(alike.get(key) ?? []), node]);
  }
  const sets = new Map([...alike].map(([key, all]) => [key, new Batch(scene, all[0], all.length)]));
  return nodes.map((node) => {
    const key = geoKey(node);
    return { batch: sets.get(key)!, i: alike.get(key)!.indexOf(node) };
  });
}

/** The look of a node: the same for all that share their meshes. */
export function geoKey(node: Object3D): string {
  const shapes: string[] = [];
  node.traverse((part) => {
    if (part instanceof Mesh) shapes.push(part.geometry.uuid);
  });
  return shapes.join();
}
