// drawing.ts: all cartridges, probes, wires and debris in the world, one draw for each kind.

import {
  BoxGeometry,
  BufferAttribute,
  BufferGeometry,
  CircleGeometry,
  Color,
  DoubleSide,
  DynamicDrawUsage,
  Euler,
  Group,
  InstancedMesh,
  LineBasicMaterial,
  LineSegments,
  Matrix4,
  MeshStandardMaterial,
  Quaternion,
  type Scene,
  Vector3,
} from 'three';
import { Kit } from '../../world/kit';
import { MAXG, NODES } from './cartridge';
import { MAXCONF, MAXDOOR } from './debris';
import type { Taser } from './taser';

/**
 * Debris picks `look` from 0 to 5, so this list needs six entries.
 */
const CONF_COLORS = [0xf2f2f2, 0xf3d34a, 0xef8fb0, 0x8fd3a6, 0x8fb8e8, 0xf0a060];
const WIRE_FADES = 0.6; // of a shot's size, below which its wires are gone

const FORWARD = new Vector3(0, 0, -1);
const matrix = new Matrix4();
const turn = new Quaternion();
const size = new Vector3();
const at = new Vector3();
const angles = new Euler();
const tint = new Color();

/**
 * Keeps no link between a thing and its instance: every draw fills the buffers again from slot 0,
 * and `show` sets how many of them count. That way shots and debris can come and go in any order.
 */
export class TaserDrawing {
  private empty = true; // nothing was there in the last frame
  private readonly probes: InstancedMesh;
  private readonly cartridges: InstancedMesh;
  private readonly flaps: InstancedMesh;
  private readonly paper: InstancedMesh;
  private readonly wires: LineSegments<BufferGeometry, LineBasicMaterial>;
  /**
   * Two wires a shot, 13 pieces a wire, six numbers a piece: 1872 in all. It is enough only while
   * there are at most MAXG shots.
   */
  private readonly ends = new Float32Array(2 * MAXG * (NODES - 1) * 6);

  constructor(scene: Scene) {
    const painted = new MeshStandardMaterial({ vertexColors: true, roughness: 0.4, metalness: 0.5 });
    this.probes = many(probeShape(), painted, 2 * MAXG);
    const shell = new MeshStandardMaterial({ vertexColors: true, roughness: 0.6 });
    this.cartridges = many(standIn(), shell, MAXG);
    this.cartridges.castShadow = true;
    const yellow = new MeshStandardMaterial({ color: 0xe8c21c, roughness: 0.55 });
    this.flaps = many(new BoxGeometry(0.017, 0.011, 0.0015), yellow, MAXDOOR);
    this.flaps.castShadow = true;
    const matt = new MeshStandardMaterial({ roughness: 0.9, side: DoubleSide });
    this.paper = many(new CircleGeometry(0.0034, 7), matt, MAXCONF);
    this.paper.setColorAt(0, tint.setHex(0xffffff)); // or the first shot would need another shader
    this.wires = new LineSegments(
      new BufferGeometry().setAttribute(
        'position',
        new BufferAttribute(this.ends, 3).setUsage(DynamicDrawUsage),
      ),
      new LineBasicMaterial({ color: 0x8a6d45, transparent: true, opacity: 0.85 }),
    );
    // Three works out the bounds once and would not follow the moving nodes, so wires in plain
    // view could be culled.
    this.wires.frustumCulled = false;
    this.wires.visible = false;
    scene.add(this.probes, this.cartridges, this.flaps, this.paper, this.wires);
  }

  /** Copies for the warm-up. */
  samples(): Group {
    const { probes, paper, wires } = this; // cartridges and flaps share the probes' program
    return new Group().add(probes.clone(), paper.clone(), wires.clone());
  }

  /** As the player's gun carries it. */
  setCartridge(shape: BufferGeometry): void {
    // The material takes its colour from the vertices, so `shape` has to bring a colour attribute.
    this.cartridges.geometry = shape;
  }

  draw(taser: Taser): void {
    const { groups, debris } = taser;
    const empty = groups.length === 0 && debris.flaps.length === 0 && debris.n === 0;
    // The first empty frame still goes through, since it is the one that hides what was drawn
    // before. Only the empty frames after it are skipped.
    if (empty && this.empty) return;
    this.empty = empty;
    this.drawShots(taser);
    this.drawDebris(taser);
  }

  private drawShots({ groups }: Taser): void {
    const { probes, cartridges, ends, wires } = this;
    // Next free probe, cartridge and wire number. They run apart, because a shot still on a gun
    // has no cartridge to draw and a fading one has no wires.
    let [p, c, o] = [0, 0, 0];
    for (const shot of groups) {
      size.setScalar(shot.fade);
      for (const { pos, dir } of shot.probes) {
        // Turns the model's needle, which looks along -Z, to the probe's way. `dir` must have
        // length 1 for this.
        probes.setMatrixAt(p++, matrix.compose(pos, turn.setFromUnitVectors(FORWARD, dir), size));
      }
      if (shot.drop) cartridges.setMatrixAt(c++, matrix.compose(shot.drop.p, shot.drop.q, size));
      // Wire nodes are points in the world and cannot shrink with `size`, so they vanish at once
      // while the probes go on shrinking.
      if (shot.fade <= WIRE_FADES) continue;
      for (const { x } of shot.wires) {
        for (let k = 0; k < NODES - 1; k++) {
          // Copies nodes `k` and `k + 1`: for `k` = 2 these are `x[6]` to `x[11]`.
          for (let i = 3 * k; i < 3 * k + 6; i++) ends[o++] = x[i];
        }
      }
    }
    show(probes, p);
    show(cartridges, c);
    wires.visible = o > 0;
    // Counted in points, not numbers: one shot with both wires gives 156 numbers, so 52 points.
    wires.geometry.setDrawRange(0, o / 3);
    if (o > 0) wires.geometry.getAttribute('position').needsUpdate = true;
  }

  private drawDebris({ debris }: Taser): void {
    const { flaps, paper } = this;
    // `drawShots` leaves the last shot's fade in `size`, and the flaps would shrink with it.
    size.setScalar(1);
    for (const [i, { p, q }] of debris.flaps.entries()) flaps.setMatrixAt(i, matrix.compose(p, q, size));
    show(flaps, debris.flaps.length);
    for (let i = 0; i < debris.n; i++) {
      const { r } = debris;
      turn.setFromEuler(angles.set(r[3 * i], r[3 * i + 1], r[3 * i + 2]));
      paper.setMatrixAt(
        i,
        matrix.compose(at.fromArray(debris.p, 3 * i), turn, size.setScalar(debris.sizeOf(i))),
      );
      paper.setColorAt(i, tint.setHex(CONF_COLORS[debris.look[i]]));
    }
    if (debris.n > 0 && paper.instanceColor) paper.instanceColor.needsUpdate = true;
    show(paper, debris.n);
  }
}

function many(shape: BufferGeometry, paint: MeshStandardMaterial, most: number): InstancedMesh {
  const mesh = new InstancedMesh(shape, paint, most);
  mesh.instanceMatrix.setUsage(DynamicDrawUsage);
  // The mesh's own bounds say nothing reliable about instances that move every frame.
  mesh.frustumCulled = false;
  mesh.visible = false;
  mesh.count = 0;
  return mesh;
}

/**
 * Slots from `count` on keep their old matrices, which does no harm as they are not drawn.
 */
function show(mesh: InstancedMesh, count: number): void {
  mesh.visible = count > 0;
  mesh.count = count;
  if (count > 0) mesh.instanceMatrix.needsUpdate = true;
}

/** The needle before the origin, the body behind it. */
function probeShape(): BufferGeometry {
  const along = Math.PI / 2;
  return new Kit()
    .cyl(0.0032, 0.016, 0x2a2b2e, 0, 0, 0.008, along, 0, 0, 10)
    .cone(0.0005, 0.0009, 0.011, 0xc9ccd1, 0, 0, -0.0055, along, 0, 0, 8)
    .geometry();
}

/** Until the gun's own model has loaded. */
const standIn = () => new Kit().rbox(0.027, 0.031, 0.03, 0.002, 0x2a2b2e).geometry();
