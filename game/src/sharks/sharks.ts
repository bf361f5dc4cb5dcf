// sharks.ts: the button that lets great whites into the sea, one by one, and takes them all out again.

import {
  BufferAttribute,
  BufferGeometry,
  Color,
  DoubleSide,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
} from 'three';
import { t } from '../core/text';
import type { Game } from '../game';
import type { Course, Point } from '../world/course';
import { Shark } from './shark';

/** Where the button is, the sea that they keep to, and the corner of it where lies what they have swallowed. */
export type SharkSpec = NonNullable<Course['shark']>;

const MAX_SHARKS = 3;

const LAMP = 0.048; // m, its side
const ON = new Color(0xff2a2a);
const OFF = new Color(0x26282b);

export class Sharks {
  readonly list: Shark[] = [];
  readonly lamp: Mesh<BufferGeometry, MeshBasicMaterial>; // all three

  constructor(
    private readonly game: Game,
    private readonly cfg: SharkSpec,
  ) {
    this.lamp = createLamps(cfg.btn);
    game.world.scene.add(this.lamp);
    this.showCount();
    game.interact.addButton(
      cfg.btn,
      () => this.label(),
      () => {
        this.cycle();
        game.audio.click();
      },
    );
  }

  private label(): string {
    const next = this.list.length + 1;
    return next > MAX_SHARKS ? t('int.shark.clear') : `${t('int.shark.add')} (${next} / ${MAX_SHARKS})`;
  }

  /** One press: another shark, or none any more. */
  cycle(): void {
    const { list, game, cfg } = this;
    if (list.length < MAX_SHARKS) list.push(new Shark(game, cfg, list.length));
    else for (const shark of list.splice(0)) shark.dispose();
    this.showCount();
  }

  /** Once a frame, on world time, after all minds. */
  update(dt: number): void {
    for (const shark of this.list) shark.update(dt);
  }

  /** In every physics substep. */
  step(): void {
    for (const shark of this.list) shark.step();
  }

  private showCount(): void {
    const colors = this.lamp.geometry.attributes.color;
    for (let i = 0; i < colors.count; i++) {
      const { r, g, b } = Math.floor(i / CORNERS) < this.list.length ? ON : OFF;
      colors.setXYZ(i, r, g, b);
    }
    colors.needsUpdate = true;
  }
}

const CORNERS = 4; // of a lamp

/** On the +X side of the button's post, from left to right for who stands there. */
function createLamps({ x, y, z }: Point): Mesh<BufferGeometry, MeshBasicMaterial> {
  const position: number[] = [];
  const index: number[] = [];
  for (let i = 0; i < MAX_SHARKS; i++) {
    const lamp = new PlaneGeometry(LAMP, LAMP)
      .rotateY(Math.PI / 2)
      .translate(x + 0.152, y - 0.17, z - 0.075 * (i - 1));
    position.push(...lamp.attributes.position.array);
    for (const corner of lamp.index?.array ?? []) index.push(CORNERS * i + corner);
  }
  const geometry = new BufferGeometry()
    .setAttribute('position', new BufferAttribute(new Float32Array(position), 3))
    .setAttribute('color', new BufferAttribute(new Float32Array(position.length), 3))
    .setIndex(index);
  return new Mesh(geometry, new MeshBasicMaterial({ vertexColors: true, side: DoubleSide }));
}
