// model.ts: the look of a blowfly about a centimetre long, and how all of them are drawn in one call.

import {
  BufferGeometry,
  Color,
  DynamicDrawUsage,
  Float32BufferAttribute,
  InstancedMesh,
  MeshLambertMaterial,
  SRGBColorSpace,
  type Vector3,
} from 'three';

const SIZE = 1.5;
const LENGTH = 0.0038; // m, from the middle to the nose
const WIDTH = 0.0019;
const HEIGHT = 0.0016;
const BODY = new Color(0.05, 0.085, 0.07); // dark metallic green
const WING = new Color().setRGB(0.45, 0.46, 0.48, SRGBColorSpace); // lighter ones make it a white speck in the sun

type Corner = readonly [x: number, y: number, z: number];

export class FlyMesh extends InstancedMesh<BufferGeometry, MeshLambertMaterial> {
  constructor(private readonly most: number) {
    super(createFly(), new MeshLambertMaterial({ vertexColors: true }), most);
    this.instanceMatrix.setUsage(DynamicDrawUsage);
    this.frustumCulled = false;
    this.receiveShadow = true; // or their wings would shine indoors
    this.count = 0;
  }

  /** One more, as long as there is room. `ahead` and `up`: unit vectors at a right angle. */
  put(p: Vector3, ahead: Vector3, up: Vector3): void {
    if (this.count === this.most) return;
    const m = this.instanceMatrix.array;
    const o = 16 * this.count++;
    m[o] = up.y * ahead.z - up.z * ahead.y;
    m[o + 1] = up.z * ahead.x - up.x * ahead.z;
    m[o + 2] = up.x * ahead.y - up.y * ahead.x;
    m[o + 4] = up.x;
    m[o + 5] = up.y;
    m[o + 6] = up.z;
    m[o + 8] = ahead.x;
    m[o + 9] = ahead.y;
    m[o + 10] = ahead.z;
    m[o + 12] = p.x;
    m[o + 13] = p.y;
    m[o + 14] = p.z;
    m[o + 15] = 1;
  }

  /** After the last one. */
  upload(): void {
    if (this.count === 0) return;
    this.instanceMatrix.clearUpdateRanges();
    this.instanceMatrix.addUpdateRange(0, 16 * this.count);
    this.instanceMatrix.needsUpdate = true;
  }
}

/** Its nose along +Z. */
function createFly(): BufferGeometry {
  const corners: number[] = [];
  const colours: number[] = [];
  const face = (colour: Color, ...triangle: readonly Corner[]) => {
    for (const corner of triangle) {
      corners.push(...corner.map((m) => SIZE * m));
      colours.push(colour.r, colour.g, colour.b);
    }
  };
  for (const x of [1, -1]) {
    for (const y of [1, -1]) {
      for (const z of [1, -1]) {
        const side: Corner = [WIDTH * x, 0, 0];
        const back: Corner = [0, HEIGHT * y, 0];
        const tip: Corner = [0, 0, z > 0 ? LENGTH : -0.9 * LENGTH];
        if (x * y * z > 0) face(BODY, side, back, tip);
        else face(BODY, back, side, tip);
      }
    }
    const root: Corner = [0.0008 * x, 0.8 * HEIGHT, 0.0006];
    const outer: Corner = [0.0052 * x, 1.1 * HEIGHT, -0.0038];
    const inner: Corner = [0.0016 * x, 0.9 * HEIGHT, -0.0046];
    face(WING, root, outer, inner);
    face(WING, root, inner, outer);
  }
  const fly = new BufferGeometry()
    .setAttribute('position', new Float32BufferAttribute(corners, 3))
    .setAttribute('color', new Float32BufferAttribute(colours, 3));
  fly.computeVertexNormals(); // no corner is shared, so every face is flat
  return fly;
}
