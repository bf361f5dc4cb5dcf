// rig.ts: what a drone's own camera sees of it: wires and warhead, the hanging grenade or the rifle's barrel, and the glare
// of the propellers. It hangs on the camera: x right, y up, -z ahead.

import {
  AdditiveBlending,
  type Color,
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
  SphereGeometry,
  Vector3,
} from 'three';
import { drawnTexture } from '../../core/drawn-texture';
import { Kit } from '../../world/kit';
import type { CarriedModel } from '../carried/models';
import { DOWN, type DroneKind } from './kinds';
import { borrow } from './models/dispose';
import { bombModel } from './models/grenade';
import { STEEL, TAPE, WOOD } from './models/rifle-mount';
import { WIRE_NOSE, wirePaths, wireTube } from './models/wires';

export class FpvRig extends Group {
  bomb: Mesh | null = null;
  flash: Mesh | null = null; // of the rifle
  glare: MeshBasicMaterial | null = null; // of the propellers

  /** Once a frame of flight. `tilt`: the camera's, rad; `fires`: the rifle's flash is lit. */
  animate(tilt: number, fires: boolean): void {
    if (this.glare) this.glare.opacity = 0.35 + 0.3 * Math.random();
    if (this.flash) {
      this.flash.visible = fires;
      this.flash.rotation.z = 3 * Math.random();
    }
    if (!this.bomb) return;
    const a = DOWN - tilt; // it stays on the body while the camera turns
    const [sin, cos] = [Math.sin(a), Math.cos(a)];
    this.bomb.position.set(0, -0.16 * cos + 0.13 * sin, -0.16 * sin - 0.13 * cos);
    this.bomb.rotation.x = Math.PI / 2 + a;
  }
}

const HALF = Math.PI / 2; // lays a cylinder along Z
const MUZZLE = new Vector3(0, -0.17, -0.72); // m, of the real rifle

export function fpvRig(kind: DroneKind = 'kamikaze', rifle: CarriedModel | null = null): FpvRig {
  const rig = new FpvRig();
  if (kind === 'kamikaze') addWires(rig);
  if (kind === 'bomber') {
    rig.bomb = bombModel();
    rig.add(rig.bomb);
    rig.animate(DOWN, false);
  }
  if (kind === 'rifle') addRifle(rig, rifle);
  if (kind !== 'bomber') addGlare(rig); // its propellers turn above its camera
  rig.traverse((part) => {
    part.frustumCulled = part.castShadow = false;
  });
  return rig;
}

function addWires(rig: FpvRig): void {
  const bright = new MeshStandardMaterial({
    color: 0xeeeeee,
    roughness: 0.3,
    metalness: 0.6,
    emissive: 0x555555,
  });
  for (const { pts, r } of wirePaths()) rig.add(new Mesh(wireTube(pts, r), bright));
  const nose = new Mesh(
    new SphereGeometry(0.018, 16, 10),
    new MeshStandardMaterial({ color: 0xf0e0b0, roughness: 0.25, metalness: 0.3, emissive: 0x6a5a30 }),
  );
  nose.position.copy(WIRE_NOSE);
  rig.add(nose);
}

function addRifle(rig: FpvRig, rifle: CarriedModel | null): void {
  const kit = new Kit();
  if (rifle) {
    rifle.position.copy(MUZZLE).sub(rifle.userData.muzzle ?? new Vector3(0, 0, -0.6));
    rig.add(borrow(rifle));
    kit.box(0.06, 0.06, 0.035, TAPE, 0, -0.17, -0.4, 0, 0.05);
    rig.add(kit.mesh({ roughness: 0.6 }));
  } else {
    const y = -0.15;
    kit
      .box(0.052, 0.05, 0.14, WOOD, 0, y - 0.005, -0.33)
      .cyl(0.008, 0.16, STEEL, 0, y + 0.022, -0.34, HALF)
      .cyl(0.011, 0.24, STEEL, 0, y, -0.52, HALF)
      .box(0.008, 0.04, 0.01, STEEL, 0, y + 0.024, -0.6)
      .cyl(0.015, 0.05, STEEL, 0, y, -0.66, HALF)
      .box(0.058, 0.056, 0.035, TAPE, 0, y - 0.005, -0.31, 0, 0.05);
    rig.add(kit.mesh({ roughness: 0.5, metalness: 0.4 }));
  }
  rig.flash = new Mesh(new PlaneGeometry(0.14, 0.14), glowing(0xffc070, 1));
  rig.flash.position.set(0, rifle ? -0.17 : -0.15, rifle ? -0.76 : -0.7);
  rig.flash.visible = false;
  rig.add(rig.flash);
}

function addGlare(rig: FpvRig): void {
  rig.glare = glowing(0xffffff, 0.8);
  rig.glare.depthTest = false;
  for (const side of [-1, 1]) {
    for (let k = 0; k < 3; k++) {
      const blade = new Mesh(new PlaneGeometry(0.09, 0.02), rig.glare);
      blade.position.set(side * (0.185 - 0.008 * k), -0.03 * k, -0.1);
      blade.rotation.z = side * (0.35 + 0.25 * k);
      blade.renderOrder = 99;
      rig.add(blade);
    }
  }
}

function glowing(color: Color | number, opacity: number): MeshBasicMaterial {
  return new MeshBasicMaterial({
    color,
    opacity,
    map: glow(),
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
  });
}

/** A soft round spot. */
const glow = () =>
  drawnTexture(64, 64, (pen) => {
    const light = pen.createRadialGradient(32, 32, 2, 32, 32, 32);
    light.addColorStop(0, 'rgba(255, 245, 235, 0.9)');
    light.addColorStop(0.5, 'rgba(255, 230, 220, 0.35)');
    light.addColorStop(1, 'rgba(255, 220, 210, 0)');
    pen.fillStyle = light;
    pen.fillRect(0, 0, 64, 64);
  });
