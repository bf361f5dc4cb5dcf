// stage.ts: how the title screen is drawn: the lab blurred and greyed, people sharp before it, the guns over both.

import {
  Light,
  Mesh,
  OrthographicCamera,
  PlaneGeometry,
  Scene,
  ShaderMaterial,
  Vector2,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from 'three';
import type { Game } from '../../game';
import { screenTarget } from '../../world/screen-target';
import { CAM, LAYER, MARK, MENU_FOV } from './places';

const SHARE = 4; // the blurred picture has a quarter of the window's width and height
const LEAST = 4; // px
const MARK_AT = 0.65; // of the way from the middle to the right edge: how far the person may stand

const VERTEX = 'varying vec2 vUv; void main() { vUv = uv; gl_Position = vec4(position.xy, 0.0, 1.0); }';

// The picture holds colours as they are seen, so the mix is written as it is.
const FRAGMENT = `
uniform sampler2D uMap;
uniform vec2 uTexel;
uniform float uAspect;
varying vec2 vUv;
void main() {
  vec3 sum = vec3(0.0);
  float weights = 0.0;
  for (int i = -2; i <= 2; i++) {
    for (int j = -2; j <= 2; j++) {
      float weight = exp(-float(i * i + j * j) / 4.5);
      sum += weight * texture2D(uMap, vUv + 1.6 * uTexel * vec2(i, j)).rgb;
      weights += weight;
    }
  }
  vec3 colour = sum / weights;
  float luma = dot(colour, vec3(0.299, 0.587, 0.114));
  colour = mix(colour, luma * vec3(1.0, 0.94, 0.96), 0.45) * 0.88;
  vec2 q = (2.0 * vUv - 1.0) * vec2(0.55 * uAspect, 1.0);
  colour *= 1.0 - 0.45 * smoothstep(0.7, 1.55, length(q));
  gl_FragColor = vec4(colour, 1.0);
}`;

/** Once, when the world and the blood exist: light falls on the sharp layer too, and drops fly in it. */
export function menuLayers({ world, blood }: Game): void {
  world.scene.traverse((node) => {
    if (node instanceof Light) node.layers.enable(LAYER);
  });
  blood.pMesh?.layers.enable(LAYER);
}

export class Stage {
  private readonly target: WebGLRenderTarget;
  private readonly blur: ShaderMaterial;
  private readonly screen = new Scene();
  private readonly flat = new OrthographicCamera(-1, 1, 1, -1, 0, 1);
  private readonly size = new Vector2();

  constructor(renderer: WebGLRenderer) {
    this.target = screenTarget(renderer, { width: LEAST, height: LEAST });
    this.blur = new ShaderMaterial({
      uniforms: {
        uMap: { value: this.target.texture },
        uTexel: { value: new Vector2() },
        uAspect: { value: 1 },
      },
      vertexShader: VERTEX,
      fragmentShader: FRAGMENT,
      depthTest: false,
      depthWrite: false,
      toneMapped: false,
    });
    const quad = new Mesh(new PlaneGeometry(2, 2), this.blur);
    quad.frustumCulled = false;
    this.screen.add(quad);
  }

  /** `t` in s: the camera is held by hand. */
  holdCamera({ camera }: Game, t: number): void {
    camera.position.set(CAM.x + 0.006 * Math.sin(0.6 * t), CAM.y + 0.004 * Math.sin(0.83 * t + 1), CAM.z);
    const yaw = Math.PI - turnToMark(camera.aspect) + 0.004 * Math.sin(0.31 * t);
    camera.rotation.set(-0.015 + 0.003 * Math.sin(0.47 * t), yaw, 0, 'YXZ');
    if (camera.fov !== MENU_FOV) {
      camera.fov = MENU_FOV;
      camera.updateProjectionMatrix();
    }
    camera.updateMatrixWorld();
  }

  draw(game: Game): void {
    const { renderer, camera } = game;
    this.fit(renderer);
    try {
      this.drawLab(game);
      this.drawPeople(game);
    } finally {
      camera.layers.set(0);
    }
  }

  private fit(renderer: WebGLRenderer): void {
    const { x, y } = renderer.getDrawingBufferSize(this.size);
    const width = Math.max(LEAST, Math.round(x / SHARE));
    const height = Math.max(LEAST, Math.round(y / SHARE));
    if (this.target.width !== width || this.target.height !== height) this.target.setSize(width, height);
    this.blur.uniforms.uTexel.value.set(1 / width, 1 / height);
    this.blur.uniforms.uAspect.value = x / Math.max(1, y);
  }

  private drawLab({ renderer, world, camera }: Game): void {
    camera.layers.set(0);
    renderer.setRenderTarget(this.target);
    try {
      renderer.clear();
      renderer.render(world.scene, camera);
    } finally {
      renderer.setRenderTarget(null);
    }
    renderer.render(this.screen, this.flat);
  }

  /** Without the sky, which would cover the lab, and with the shadows of the first pass. */
  private drawPeople({ renderer, world: { scene }, camera, censor }: Game): void {
    const { background } = scene;
    const { shadowMap } = renderer;
    const { autoUpdate } = shadowMap;
    camera.layers.set(LAYER);
    scene.background = null;
    shadowMap.autoUpdate = false;
    try {
      renderer.clear(false, true, true);
      renderer.render(scene, camera);
      censor?.render(renderer, camera);
    } finally {
      scene.background = background;
      shadowMap.autoUpdate = autoUpdate;
    }
  }
}

/** In rad to the right. In windows less wide than 16:9 the person on the mark would stand beside the picture. */
function turnToMark(aspect: number): number {
  const halfWidth = Math.tan((MENU_FOV / 2) * (Math.PI / 180)) * aspect; // m, a metre ahead
  const mark = (CAM.x - MARK.x) / (MARK.z - CAM.z);
  return Math.max(0, Math.atan(mark) - Math.atan(MARK_AT * halfWidth));
}
