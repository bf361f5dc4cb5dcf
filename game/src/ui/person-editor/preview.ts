// preview.ts: draws a designed person, once, into a canvas of the page, with the renderer that the game has anyway.

import {
  BufferAttribute,
  BufferGeometry,
  CircleGeometry,
  DirectionalLight,
  Group,
  HemisphereLight,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  PerspectiveCamera,
  Scene,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { yoxiBody } from '../../body/design/design-body';
import { hairGeometry } from '../../body/design/hair';
import { hairMaterial } from '../../body/design/hair-material';
import { maskGeometry, maskShift } from '../../body/design/mask';
import { yoxiColors } from '../../body/design/person';
import { yoxiPhotoMat } from '../../body/design/photo';
import { yoxiScale } from '../../body/design/record';
import { HAIR_COLS, type YoxiData } from '../../body/design/tables';
import { armsOff } from '../../body/human/heavy-arms';
import type { MeshBody } from '../../body/shape/mesh-body';
import { isCutFace } from '../../body/shape/regions';
import { B } from '../../body/skeleton/bones';
import { P, restPoint } from '../../body/skeleton/particles';
import { BARE_FRAG_PARS } from '../../body/skin/shaders/bare-surface';
import { BASE_FRAG, BASE_FRAG_PARS, BASE_VERT, BASE_VERT_PARS } from '../../body/skin/shaders/base-colour';
import { REGIONS } from '../../body/skin/shaders/glsl';
import { NOISE3 } from '../../core/shader-noise';
import { after, patched } from '../../core/shader-steps';
import { CanvasPicture } from '../../world/canvas-picture';

/** `yaw` in rad; `zoom` from 0, the whole body, to 1, the face. */
export function renderYoxiPreview(
  renderer: WebGLRenderer | null,
  k: YoxiData | null,
  canvas: HTMLCanvasElement,
  yaw = 0.35,
  zoom = 0,
): void {
  // Without a renderer or a design the canvas keeps what it showed before.
  if (!renderer || !k) return;
  stage ??= new Stage();
  stage.draw(renderer, k, canvas, yaw, zoom);
}

/**
 * One stage serves every preview and is built at the first drawing. Body, hair and mask stay in it
 * between calls, so each drawing has to set all that depends on the design.
 */
let stage: Stage | undefined;

class Stage {
  private readonly scene = new Scene();
  private readonly camera = new PerspectiveCamera(24, 1, 0.05, 20);
  private readonly root = new Group();
  /**
   * The shader's uniform holds this very vector. Change it in place, never replace it, and keep it
   * declared above `skin`, since fields are initialised in order.
   */
  private readonly eye = new Vector3();
  private readonly skin = bodyMaterial(this.eye);
  private readonly picture = new CanvasPicture();
  /**
   * The record that the present body mesh was built from.
   */
  private drawn: MeshBody | null = null;
  private body: Mesh | null = null;
  private hair: Mesh | null = null;
  private mask: Mesh | null = null;

  constructor() {
    const key = new DirectionalLight(0xffffff, 2.2);
    key.position.set(-1.2, 2.4, 3);
    const rim = new DirectionalLight(0xffe0d0, 0.8);
    rim.position.set(2, 1.5, -2);
    const floor = new Mesh(new CircleGeometry(0.42, 40), new MeshBasicMaterial({ color: 0x1c1d20 }));
    // A circle is made upright, facing +z; a quarter turn back lays it flat, facing up.
    floor.rotation.x = -Math.PI / 2;
    this.scene.add(key, rim, new HemisphereLight(0xffffff, 0x404044, 1.1), floor, this.root);
  }

  draw(renderer: WebGLRenderer, k: YoxiData, canvas: HTMLCanvasElement, yaw: number, zoom: number): void {
    this.dress(k);
    const size = yoxiScale(k);
    // Body, hair and mask hang on the root, so they grow and turn together. The floor hangs on the
    // scene and keeps its size.
    this.root.scale.setScalar(size);
    this.root.rotation.y = yaw;
    this.aim(canvas, size, zoom);
    this.picture.draw(renderer, this.scene, this.camera, canvas);
  }

  private dress(k: YoxiData): void {
    const record = yoxiBody(k);
    // Compared by identity: while yoxiBody returns the same record the mesh is kept, and only
    // colours, hair and mask are set anew below.
    if (record !== this.drawn || !this.body) {
      this.body?.removeFromParent();
      // Frees the buffers of the old geometry. The material is not disposed of, because the next
      // body wears it too.
      this.body?.geometry.dispose();
      this.body = new Mesh(uncut(record, k.weight), this.skin);
      this.root.add(this.body);
      this.drawn = record;
      this.eye.fromArray(record.eye ?? [0, 0, 0]);
    }
    const colors = yoxiColors(k);
    const { color } = this.body.geometry.attributes;
    // Each vertex takes the colour of its region: vertex 5 fills places 15 to 17 of the array.
    // This runs at every drawing, as colours may change while the shape stays.
    record.regionArr.forEach((region, v) => {
      colors[region].toArray(color.array as Float32Array, 3 * v);
    });
    // The array was written directly, so three must be told to upload it again.
    color.needsUpdate = true;

    this.hair?.removeFromParent();
    // No geometry means no hair: the field then becomes null and nothing is added.
    const hair = hairGeometry(k);
    this.hair = hair && new Mesh(hair, hairMaterial(HAIR_COLS[k.hairCol]));
    if (this.hair) this.root.add(this.hair);

    // Null when no photo is worn, and also when yoxiPhotoMat has none to give; the mask is hidden
    // in both cases.
    const photo = k.mask ? yoxiPhotoMat() : null;
    // The mask's mesh is made at the first photo and kept; from then on it is only shown, hidden
    // or given another material.
    if (photo && !this.mask) {
      this.mask = new Mesh(maskGeometry(), photo);
      this.root.add(this.mask);
    }
    if (!this.mask) return;
    this.mask.visible = photo !== null;
    if (photo) this.mask.material = photo;
    // How far the mask sits forward depends on the body, so it is set anew for each drawing.
    this.mask.position.z = maskShift(record);
  }

  private aim({ width, height }: HTMLCanvasElement, size: number, zoom: number): void {
    const { camera } = this;
    // Height that the camera looks at. At size 1 it goes from 0.875, the middle of the body, at
    // zoom 0 to about 1.70, the face, at zoom 1.
    const middle = 1.75 * size * (0.5 + 0.47 * zoom);
    camera.aspect = width / height;
    camera.updateProjectionMatrix();
    // At zoom 0 the camera stands 4.6 away and 0.15 above its target, at zoom 1 it is 1.15 away
    // and level with it. Only sizes above about 1.05 push it further back, so smaller people look
    // smaller.
    camera.position.set(0, middle + 0.15 * (1 - zoom), (4.6 - 3.45 * zoom) * Math.max(1, 0.95 * size));
    camera.lookAt(0, middle, 0);
  }
}

/** The body without its torn faces, which nothing here could hide. Heavy people hold their arms off the belly. */
function uncut(
  { geometry: from, idx, triCut, pos, verts, si, sw }: MeshBody,
  weight: number,
): BufferGeometry {
  const kept: number[] = [];
  for (let t = 0; t < triCut.length; t++) {
    // Only the index gets shorter. The vertices keep their numbers, so the attributes taken from
    // the record, and the colours by region, still fit.
    if (!isCutFace(triCut[t])) kept.push(idx[3 * t], idx[3 * t + 1], idx[3 * t + 2]);
  }
  const geometry = new BufferGeometry();
  const angle = armsOff(weight);
  // armsAside returns a copy; otherwise the record's own positions are used and must not be
  // written to.
  const place = angle > 0 ? armsAside(pos, si, sw, angle) : pos;
  geometry.setAttribute('position', new BufferAttribute(place, 3));
  for (const name of ['normal', 'aReg', 'aShade']) {
    // Attributes of its own: with this geometry the renderer frees their buffers, and people draw with the others
    const { array, itemSize, normalized } = from.attributes[name];
    geometry.setAttribute(name, new BufferAttribute(array, itemSize, normalized));
  }
  // Starts as zeros, which is black, until dress fills it before the drawing.
  geometry.setAttribute('color', new BufferAttribute(new Float32Array(3 * verts), 3));
  geometry.setIndex(kept);
  return geometry;
}

/**
 * Turns each vertex about the shoulder by `angle` times its share of arm bones. A vertex wholly of
 * the arm turns fully, one with half its weight there by half, so the skin bends smoothly at the
 * shoulder. The input stays untouched.
 */
function armsAside(pos: Float32Array, si: Uint16Array, sw: Float32Array, angle: number): Float32Array {
  const out = pos.slice();
  const [x0, y0] = restPoint(P.SHO_L);
  for (let v = 0; v < pos.length / 3; v++) {
    let arm = 0;
    for (let slot = 4 * v; slot < 4 * v + 4; slot++) {
      // Counts on the arm bones of both sides being numbered without a gap from UPARM1_L to
      // HAND_R, with no other bone between.
      if (si[slot] >= B.UPARM1_L && si[slot] <= B.HAND_R) arm += sw[slot];
    }
    if (arm === 0) continue;
    // The right and left halves are mirrored onto one side, so one shoulder point serves both.
    // With an angle of 0.1, a point 0.5 straight below the shoulder moves about 0.05 outwards and
    // hardly rises; `side` then puts it back on its own half.
    const side = Math.sign(pos[3 * v]);
    const x = side * pos[3 * v] - x0;
    const y = pos[3 * v + 1] - y0;
    const [sin, cos] = [Math.sin(arm * angle), Math.cos(arm * angle)];
    out[3 * v] = side * (x0 + x * cos - y * sin);
    out[3 * v + 1] = y0 + x * sin + y * cos;
  }
  return out;
}

/** The skin as the game paints it, without all that may happen to it: that takes a second to compile. */
function bodyMaterial(eye: Vector3): MeshStandardMaterial {
  // Goes into both shaders, because a varying has to be declared alike in the two.
  const shared = `${REGIONS}varying vec3 vRest;\nvarying float vReg;\n`;
  return patched(
    new MeshStandardMaterial({ vertexColors: true, roughness: 0.8 }),
    'person-preview',
    (shader) => {
      shader.uniforms.uEye = { value: eye };
      const vertex = after(
        shader.vertexShader,
        'common',
        `attribute float aReg;\n${shared}${BASE_VERT_PARS}`,
      );
      shader.vertexShader = after(vertex, 'begin_vertex', `vRest = position;\nvReg = aReg;\n${BASE_VERT}`);
      const pars = `${shared}${NOISE3}${BASE_FRAG_PARS}${BARE_FRAG_PARS}`;
      const fragment = after(after(shader.fragmentShader, 'common', pars), 'color_fragment', BASE_FRAG);
      // roughnessFactor is declared by this chunk of three, so it can be scaled only after it.
      shader.fragmentShader = after(fragment, 'roughnessmap_fragment', 'roughnessFactor *= bareRough;');
    },
  );
}
