// plywood.ts: sheets of plywood on the walls and furniture of the house, in one mesh with one picture of wood.

import {
  BufferGeometry,
  Color,
  DataTexture,
  Float32BufferAttribute,
  LinearFilter,
  LinearMipmapLinearFilter,
  Mesh,
  MeshStandardMaterial,
  RepeatWrapping,
  SRGBColorSpace,
} from 'three';
import { randomizer } from '../../../core/random';
import type { Span } from '../blocks';

/** A sheet, m. The picture shows one. */
export const SHEET = { wide: 1.22, high: 2.44 };

const tint = new Color();

export class Plywood {
  private readonly positions: number[] = [];
  private readonly normals: number[] = [];
  private readonly uvs: number[] = [];
  private readonly colors: number[] = [];
  private count = 0; // sheets

  /** Upright, along X or Z, at `plane` on the other axis; `side` is where it is seen from. */
  upright(axis: 'x' | 'z', plane: number, side: number, along: Span, y: Span, color: number): void {
    const at = (u: number, up: number) => (axis === 'x' ? [u, up, plane] : [plane, up, u]);
    // Counter-clockwise for whoever stands on that side
    const [a, b] = (axis === 'x') === side > 0 ? along : [along[1], along[0]];
    const normal = axis === 'x' ? [0, 0, side] : [side, 0, 0];
    this.quad(
      [at(a, y[0]), at(b, y[0]), at(b, y[1]), at(a, y[1])],
      normal,
      Math.abs(b - a),
      y[1] - y[0],
      color,
    );
  }

  /** Seen from above. */
  level(x: Span, y: number, z: Span, color: number): void {
    const corners = [
      [x[0], y, z[1]],
      [x[1], y, z[1]],
      [x[1], y, z[0]],
      [x[0], y, z[0]],
    ];
    this.quad(corners, [0, 1, 0], x[1] - x[0], z[1] - z[0], color);
  }

  /** Four sides and the top. */
  box(x: Span, y: Span, z: Span, color: number): void {
    for (const side of [0, 1]) {
      this.upright('x', z[side], side * 2 - 1, x, y, color);
      this.upright('z', x[side], side * 2 - 1, z, y, color);
    }
    this.level(x, y[1], z, color);
  }

  private quad(corners: number[][], normal: number[], wide: number, high: number, color: number): void {
    // Each is cut from another place
    const u = 0.37 * this.count;
    const v = 0.61 * this.count;
    this.count++;
    const [du, dv] = [wide / SHEET.wide, high / SHEET.high];
    tint.setHex(color);
    const cut = [
      [u, v],
      [u + du, v],
      [u + du, v + dv],
      [u, v + dv],
    ];
    for (const i of [0, 1, 2, 0, 2, 3]) {
      this.positions.push(...corners[i]);
      this.normals.push(...normal);
      this.uvs.push(...cut[i]);
      this.colors.push(tint.r, tint.g, tint.b);
    }
  }

  mesh(): Mesh<BufferGeometry, MeshStandardMaterial> {
    const geometry = new BufferGeometry()
      .setAttribute('position', new Float32BufferAttribute(this.positions, 3))
      .setAttribute('normal', new Float32BufferAttribute(this.normals, 3))
      .setAttribute('uv', new Float32BufferAttribute(this.uvs, 2))
      .setAttribute('color', new Float32BufferAttribute(this.colors, 3));
    const look = { map: grain(), vertexColors: true, roughness: 0.85, metalness: 0 };
    const mesh = new Mesh(geometry, new MeshStandardMaterial(look));
    mesh.receiveShadow = true;
    return mesh;
  }
}

// ---- the picture of wood: veneer peeled off a turning log, in which the year rings stand as long flames

const PX = { wide: 256, high: 512 };
const YEARS = 3; // rings for each step of the field below

/** Repeats on all sides. Drawn in memory, so that it needs no page. */
function grain(): DataTexture {
  const random = randomizer(11);
  const [a, b, c, d, e, f] = Array.from({ length: 6 }, () => random() * 2 * Math.PI);
  const dust = Float32Array.from({ length: 1009 }, () => 4 * (random() - 0.5)); // a prime: it repeats unseen
  const columns = Array.from({ length: PX.wide }, (_, x) => {
    const u = (2 * Math.PI * x) / PX.wide;
    return { u, bend: 0.9 * Math.sin(u + d), fibre: 5 * (random() - 0.5) };
  });
  const data = new Uint8Array(PX.wide * PX.high * 4);
  for (let i = 0; i < PX.wide * PX.high; i++) {
    const { u, bend, fibre } = columns[i % PX.wide];
    const v = (2 * Math.PI * Math.floor(i / PX.wide)) / PX.high;
    // How deep in the log the veneer was cut here: rings are its level lines
    const depth =
      1.5 * Math.sin(u + a + 0.5 * Math.sin(v + b)) +
      0.8 * Math.sin(v + c + bend) +
      0.25 * Math.sin(2 * v + 2 * u + e) +
      0.06 * Math.sin(7 * v + 3 * u + f);
    const year = YEARS * depth - Math.floor(YEARS * depth);
    const late = year * year * year * Math.min(1, 10 * (1 - year)); // its dark end
    const light = 246 - 17 * late + fibre + dust[i % dust.length];
    data[4 * i] = light;
    data[4 * i + 1] = light - 4 * late;
    data[4 * i + 2] = light - 10 * late;
    data[4 * i + 3] = 255;
  }
  const texture = new DataTexture(data, PX.wide, PX.high);
  texture.wrapS = texture.wrapT = RepeatWrapping;
  texture.minFilter = LinearMipmapLinearFilter;
  texture.magFilter = LinearFilter;
  texture.generateMipmaps = true;
  texture.colorSpace = SRGBColorSpace;
  texture.anisotropy = 4;
  texture.needsUpdate = true;
  return texture;
}
