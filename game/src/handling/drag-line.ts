// drag-line.ts: the line from the hand to what it holds, and the bar of a throw that is being prepared.

import {
  BufferAttribute,
  BufferGeometry,
  Line,
  LineBasicMaterial,
  Mesh,
  MeshBasicMaterial,
  type PerspectiveCamera,
  type Scene,
  SphereGeometry,
  Vector3,
} from 'three';
import { element, overlay } from '../ui/elements';
import { C } from '../ui/theme';

/** The hand, seen from the eye, while no wand is drawn. */
const HAND = new Vector3(0.25, -0.3, -0.6);

/** Writes where the wand's tip is seen. False when it isn't. */
export type TipFn = (out: Vector3, camera: PerspectiveCamera) => boolean;

/** Where lines and ropes leave the hand. */
export function handAt(out: Vector3, camera: PerspectiveCamera, tip: TipFn | null | undefined): void {
  if (!tip?.(out, camera)) out.copy(HAND).applyQuaternion(camera.quaternion).add(camera.position);
}

const from = new Vector3();

export class DragLine {
  private readonly ends = new BufferAttribute(new Float32Array(6), 3);
  private readonly line: Line;
  private readonly dot: Mesh;
  private bar: HTMLElement | null = null; // from the first charge on
  private readonly fill = typeof document === 'undefined' ? null : element('div', '');
  private barShown = false;

  constructor(scene: Scene) {
    const over = { depthTest: false, transparent: true };
    this.line = new Line(
      new BufferGeometry().setAttribute('position', this.ends),
      new LineBasicMaterial({ color: 0xe8e8e8, opacity: 0.55, ...over }),
    );
    this.dot = new Mesh(new SphereGeometry(0.018, 8, 6), new MeshBasicMaterial({ color: 0xf0f0f0, ...over }));
    this.line.renderOrder = 10;
    this.dot.renderOrder = 11;
    this.line.frustumCulled = false;
    this.line.visible = this.dot.visible = false;
    scene.add(this.line, this.dot);
  }

  show(camera: PerspectiveCamera, to: Vector3, charge: number, tip: TipFn | null): void {
    handAt(from, camera, tip);
    this.ends.setXYZ(0, from.x, from.y, from.z);
    this.ends.setXYZ(1, to.x, to.y, to.z);
    this.ends.needsUpdate = true;
    this.dot.position.copy(to);
    this.line.visible = this.dot.visible = true;
    this.showCharge(charge);
  }

  hide(): void {
    this.line.visible = this.dot.visible = false;
    this.showCharge(-1);
  }

  private showCharge(charge: number): void {
    const { fill } = this;
    const on = charge >= 0;
    if (!fill || (!on && !this.barShown)) return;
    this.bar ??= chargeBar(fill);
    if (on !== this.barShown) this.bar.style.display = on ? 'block' : 'none';
    this.barShown = on;
    if (on) fill.style.width = `${Math.round(100 * charge)}%`;
  }
}

function chargeBar(fill: HTMLElement): HTMLElement {
  const bar = overlay(
    '',
    `left:calc(50% - 42px);top:calc(50% + 26px);width:84px;height:4px;z-index:12;background:${C.black};border:1px solid ${C.line}`,
  );
  fill.style.cssText = `height:100%;background:${C.red}`;
  bar.append(fill);
  return bar;
}
