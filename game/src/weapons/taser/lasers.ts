// lasers.ts: two red dots that show where the probes would strike.

import {
  AdditiveBlending,
  Color,
  Mesh,
  MeshBasicMaterial,
  type PerspectiveCamera,
  PlaneGeometry,
  type Scene,
  Vector3,
} from 'three';
import { glowPicture } from './glow';
import { aimProbes } from './launch';
import type { Taser } from './taser';

/**
 * Keeps two glowing squares in the scene and, at each call of show, lays them where aimProbes says
 * the two lasers end. Both meshes share one geometry and one additive material, so they differ
 * only in place, size and visibility. They start invisible, and hiding only clears that flag: the
 * next show places them afresh.
 */
const LATE = 9; // in the order of drawing
const toEye = new Vector3();

export class LaserDots {
  private readonly dots: readonly Mesh[];

  constructor(scene: Scene) {
    const light = new MeshBasicMaterial({
      color: new Color(0xff2a14).multiplyScalar(2.2),
      map: glowPicture(),
      blending: AdditiveBlending,
      transparent: true,
      depthWrite: false,
      toneMapped: false,
      fog: false, // what is added to the picture would shine in the fog's colour
      polygonOffset: true,
      polygonOffsetFactor: -4,
    });
    const square = new PlaneGeometry(1, 1);
    this.dots = [0, 1].map(() => {
      const dot = new Mesh(square, light);
      dot.renderOrder = LATE;
      dot.visible = false;
      dot.frustumCulled = false;
      scene.add(dot);
      return dot;
    });
  }

  sample(): Mesh {
    return this.dots[0].clone();
  }

  hide(): void {
    for (const dot of this.dots) dot.visible = false;
  }

  show(taser: Taser, camera: PerspectiveCamera): void {
    const { dots, shown } = aimProbes(taser, camera);
    this.dots.forEach((dot, i) => {
      dot.visible = shown[i];
      toEye.subVectors(camera.position, dots[i]);
      const far = toEye.length() || 1;
      // Dividing by the distance makes this 1 cm towards the eye at any range, so the square
      // doesn't lie in the surface it marks.
      dot.position.copy(dots[i]).addScaledVector(toEye, 0.01 / far);
      dot.quaternion.copy(camera.quaternion);
      // Grows with distance so that it stays visible: 0.11 m across at 10 m, and 0.0935 m for the
      // lower one.
      dot.scale.setScalar((0.05 + 0.006 * far) * (i === 0 ? 1 : 0.85));
    });
  }
}
