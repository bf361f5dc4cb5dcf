// full-white.ts: the map without its colours, like a model of plaster. Only values change that no shader is chosen by.

import {
  BufferAttribute,
  type BufferGeometry,
  type Color,
  DataTexture,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  Line,
  type Material,
  Mesh,
  type Object3D,
  Points,
  ShaderMaterial,
  SkinnedMesh,
  Sprite,
  SRGBColorSpace,
  type Texture,
  TextureSource,
} from 'three';
import { street } from '../fx/paint/hooks';
import type { Game } from '../game';
import { context2d } from '../ui/elements';

type Coloured = Material & { color: Color; map?: Texture | null };

let texel: Texture | undefined;

/**
 * One opaque white pixel takes the place of a picture. Removing the map instead would make three
 * choose another shader, as a material with a map is compiled differently from one without.
 */
function whiteTexel(): Texture {
  if (texel) return texel;
  texel = new DataTexture(new Uint8Array([255, 255, 255, 255]), 1, 1);
  texel.colorSpace = SRGBColorSpace;
  texel.needsUpdate = true;
  return texel;
}

/**
 * The constructor whitens the scene at once and end() undoes it, so one object serves one white
 * phase. Each change stores its own undo step, which holds the original colour, map or attribute.
 */
export class FullWhite {
  private readonly putBack: (() => void)[] = [];
  /**
   * Materials and geometries can be shared. A second pass over one would record white as its
   * original, and since end() runs the steps in the order they were added, that white would win.
   */
  private readonly done = new Set<object>(); // also all that keeps its colours
  private readonly cutOuts = new Map<Texture, Texture>();

  /**
   * The exceptions must be in `done` before visit() starts, because it whitens what it does not
   * find there.
   */
  constructor({ world: { scene, course }, vm, cars, blood }: Game) {
    // Guns in the hand share theirs with those that lie on the map
    vm.scene.traverse((thing) => {
      if (!(thing instanceof Mesh)) return;
      this.done.add(thing.geometry);
      for (const material of materialsOf(thing)) this.done.add(material);
    });
    // Marking the group is enough to spare what hangs below it, since visit() does not go into the
    // children of what it skips.
    for (const { group } of cars) this.done.add(group);
    if (blood.pMesh) this.done.add(blood.pMesh);
    // A light switch colours them, also while the map is white
    const { dayNight } = course;
    if (dayNight) for (const glowing of [...dayNight.lamps, dayNight.sky]) this.done.add(glowing);
    this.visit(scene);
    this.clearStreet();
  }

  end(): void {
    for (const undo of this.putBack) undo();
    // Disposed only after the undo steps have given the materials their own maps back.
    for (const texture of this.cutOuts.values()) texture.dispose();
  }

  /** Its shader gives it colours of its own, wherever there is some. */
  private clearStreet(): void {
    const was = street.value.clone();
    street.value.set(0, Number.MAX_SAFE_INTEGER, 0, 0);
    this.putBack.push(() => street.value.copy(was));
  }

  private visit(thing: Object3D): void {
    if (this.done.has(thing) || isLeftAlone(thing)) return;
    if (thing instanceof Mesh) {
      for (const material of materialsOf(thing)) if (this.isNew(material)) this.whitenMaterial(material);
      if (this.isNew(thing.geometry)) this.whitenGeometry(thing.geometry);
    }
    if (thing instanceof InstancedMesh) this.whitenInstances(thing);
    for (const child of thing.children) this.visit(child);
  }

  private isNew(thing: object): boolean {
    if (this.done.has(thing)) return false;
    this.done.add(thing);
    return true;
  }

  private whitenMaterial(material: Material): void {
    if (!isColoured(material)) return;
    const { map } = material;
    const hex = material.color.clone();
    material.color.set(0xffffff);
    // Only these materials make use of the picture's alpha; an opaque one looks the same with the
    // single white pixel.
    const shaped = material.alphaTest > 0 || material.transparent;
    if (map) material.map = shaped ? this.cutOut(map) : whiteTexel();
    this.putBack.push(() => {
      material.color.copy(hex);
      if (map) material.map = map;
    });
  }

  /** Leaves, nets and signs keep the shape that their picture gives them. */
  private cutOut(map: Texture): Texture {
    const known = this.cutOuts.get(map);
    if (known) return known;
    const white = whiteShape(map);
    this.cutOuts.set(map, white);
    return white;
  }

  private whitenGeometry(geometry: BufferGeometry): void {
    const colour = geometry.attributes.color;
    if (!colour) return;
    // Ones are neutral, since vertex colours multiply the material's. The item size stays, as
    // three picks a different shader for colours with alpha, which have four numbers.
    const white = new Float32Array(colour.count * colour.itemSize).fill(1);
    geometry.setAttribute('color', new BufferAttribute(white, colour.itemSize));
    this.putBack.push(() => geometry.setAttribute('color', colour));
  }

  private whitenInstances(thing: InstancedMesh): void {
    const { instanceColor } = thing;
    if (!instanceColor) return;
    thing.instanceColor = new InstancedBufferAttribute(new Float32Array(3 * instanceColor.count).fill(1), 3);
    this.putBack.push(() => {
      thing.instanceColor = instanceColor;
    });
  }
}

const materialsOf = ({ material }: Mesh): Material[] => (Array.isArray(material) ? material : [material]);

const isColoured = (material: Material): material is Coloured =>
  'color' in material && !(material instanceof ShaderMaterial);

/** People, and effects whose particles move every frame. */
const isLeftAlone = (thing: Object3D): boolean =>
  thing instanceof SkinnedMesh ||
  thing instanceof Points ||
  thing instanceof Line ||
  thing instanceof Sprite ||
  (thing instanceof InstancedMesh && thing.instanceMatrix.usage === DynamicDrawUsage);

/**
 * Data textures are ruled out by their `data` field, as a canvas cannot draw them; whiteShape()
 * gives those the plain white pixel.
 */
const isPicture = (image: unknown): image is CanvasImageSource & { width: number; height: number } =>
  typeof image === 'object' && image !== null && 'width' in image && !('data' in image);

function whiteShape(map: Texture): Texture {
  const { image } = map;
  if (!isPicture(image)) return whiteTexel();
  const canvas = document.createElement('canvas');
  canvas.width = image.width;
  canvas.height = image.height;
  const pen = context2d(canvas);
  pen.drawImage(image, 0, 0);
  // From here on, paint lands only where the picture has alpha, and takes that alpha over: an edge
  // of 0.5 becomes white at 0.5, and the gaps stay empty.
  pen.globalCompositeOperation = 'source-in';
  pen.fillStyle = '#fff';
  pen.fillRect(0, 0, canvas.width, canvas.height);
  // The clone keeps wrapping, repeat and offset, so the white shape sits on the surface as the
  // original did.
  const white = map.clone();
  white.source = new TextureSource(canvas); // a copy shares the picture itself
  white.needsUpdate = true;
  return white;
}
