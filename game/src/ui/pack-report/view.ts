// view.ts: a model that the pointer turns and brings closer. Its renderer lives only as long as it is open.

import {
  Box3,
  Color,
  DirectionalLight,
  GridHelper,
  HemisphereLight,
  type Object3D,
  PerspectiveCamera,
  Scene,
  Vector3,
  WebGLRenderer,
} from 'three';
import { pixels } from '../../core/input';
import { clamp } from '../../core/maths';
import { onDrag } from '../drag';

const SHARPEST = 2; // device pixels per px
const TURN = 0.008; // rad per px
const STEEPEST = 1.4; // rad
const ZOOM = 0.001; // per px of the wheel
const NEAREST = 0.15; // m
const FARTHEST = 6; // m
const CLOSE = 0.25; // m: no closer to the smallest model
const WIDE = 1.4; // width to height of a view that shows a long gun whole; others stand farther back

export class ModelView {
  private readonly renderer = new WebGLRenderer({ antialias: true });
  private readonly scene = new Scene();
  private readonly camera = new PerspectiveCamera(35, 1, 0.01, 50);
  private readonly target = new Vector3();
  private yaw = -0.6; // rad
  private pitch = 0.25;
  private distance = 1.2; // m
  private model: Object3D | null = null;
  private marks: Marks | null = null;
  private frame = 0;

  /** Fills that element. */
  constructor(stage: HTMLElement) {
    this.scene.background = new Color(0x101012);
    const sun = new DirectionalLight(0xffffff, 2);
    sun.position.set(1, 2, 1.5);
    const floor = new GridHelper(2, 20, 0x3a3a3e, 0x202024);
    floor.position.y = -0.15;
    this.scene.add(new HemisphereLight(0xffffff, 0x303034, 2.2), sun, floor);
    this.listen(this.renderer.domElement);
    stage.append(this.renderer.domElement);
    this.draw();
  }

  /** In place of what was shown. Null leaves the floor alone. */
  show(model: Object3D | null, marks: Marks | null = null): void {
    this.clear();
    if (!model) return;
    this.model = model;
    this.marks = marks;
    this.scene.add(model);
    if (marks) this.scene.add(marks.group);
    const box = new Box3().setFromObject(model);
    box.getCenter(this.target);
    this.fit(this.renderer.domElement);
    const whole = 1.4 * box.getSize(new Vector3()).length() * Math.max(1, WIDE / this.camera.aspect);
    this.distance = Math.max(CLOSE, whole);
  }

  close(): void {
    cancelAnimationFrame(this.frame);
    this.clear();
    this.renderer.dispose();
    this.renderer.forceContextLoss(); // else the browser keeps it, and soon takes the game's for one too many
  }

  private clear(): void {
    this.model?.removeFromParent();
    this.marks?.group.removeFromParent();
    this.marks?.free();
    this.model = this.marks = null;
  }

  private readonly draw = (): void => {
    this.frame = requestAnimationFrame(this.draw);
    const { renderer, camera, target, yaw, pitch, distance } = this;
    this.fit(renderer.domElement);
    camera.position
      .set(Math.sin(yaw) * Math.cos(pitch), Math.sin(pitch), Math.cos(yaw) * Math.cos(pitch))
      .multiplyScalar(distance)
      .add(target);
    camera.lookAt(target);
    renderer.render(this.scene, camera);
  };

  private fit({ clientWidth, clientHeight, width, height }: HTMLCanvasElement): void {
    const ratio = Math.min(SHARPEST, devicePixelRatio);
    if (width === Math.floor(clientWidth * ratio) && height === Math.floor(clientHeight * ratio)) return;
    this.renderer.setPixelRatio(ratio);
    this.renderer.setSize(clientWidth, clientHeight, false);
    this.camera.aspect = clientWidth / Math.max(1, clientHeight);
    this.camera.updateProjectionMatrix();
  }

  private listen(canvas: HTMLCanvasElement): void {
    const turn = (fromX: number, fromY: number) => {
      const { yaw, pitch } = this;
      let [x, y] = [fromX, fromY]; // px, where the pointer was
      return {
        to: (nextX: number, nextY: number) => {
          this.yaw -= TURN * (nextX - x);
          this.pitch = clamp(this.pitch + TURN * (nextY - y), -STEEPEST, STEEPEST);
          [x, y] = [nextX, nextY];
        },
        undo: () => Object.assign(this, { yaw, pitch }),
      };
    };
    onDrag(canvas, turn, true);
    canvas.addEventListener(
      'wheel',
      (event) => {
        event.preventDefault();
        event.stopPropagation(); // the game would change its tool
        this.distance = clamp(this.distance * Math.exp(ZOOM * pixels(event)), NEAREST, FARTHEST);
      },
      { passive: false },
    );
  }
}

/** What stands on a model to show what has been recognised. */
export interface Marks {
  group: Object3D;
  free(): void;
}
