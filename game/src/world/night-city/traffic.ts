// traffic.ts: cars far below that drive past for ever, one lane each way: bodies, lights, and beams on the road.

import {
  BoxGeometry,
  Color,
  type Group,
  InstancedMesh,
  LinearSRGBColorSpace,
  Matrix4,
  MeshBasicMaterial,
} from 'three';
import { glows } from './glow';

const CARS = 14;
const LIGHTS = 4; // of each car: two in front, two behind
const END = 78; // m: there a car leaves the street, and enters at its other end

interface Car {
  x: number;
  z: number;
  v: number; // m/s along Z
}

const place = new Matrix4();

/** Lane 0 drives toward +Z at x0, lane 1 toward -Z at x1. Returns what moves them on by dt seconds. */
export function traffic(
  group: Group,
  x0: number,
  x1: number,
  Y: number,
  R: () => number,
): (dt: number) => void {
  const plain = () => new MeshBasicMaterial({ fog: false });
  const bodies = new InstancedMesh(new BoxGeometry(1.8, 1.3, 4.3), plain(), CARS);
  const lights = new InstancedMesh(new BoxGeometry(0.42, 0.2, 0.08), plain(), CARS * LIGHTS);
  const beams = glows(2.6, 9, 0x9a927a, CARS);
  const meshes = [bodies, lights, beams];
  for (const mesh of meshes) mesh.frustumCulled = false;
  group.add(...meshes);

  const paint = new Color();
  const cars = Array.from({ length: CARS }, (_, i): Car => {
    const lane = i % 2;
    const z = 150 * (R() - 0.5);
    const speed = 8 + 6 * R();
    bodies.setColorAt(i, paint.setHSL(R(), 0.2, 0.012 + 0.02 * R(), LinearSRGBColorSpace));
    for (let j = 0; j < LIGHTS; j++)
      lights.setColorAt(LIGHTS * i + j, paint.set(j < 2 ? 0xfff4dc : 0xff2a1a));
    return { x: lane ? x1 : x0, z, v: lane ? -speed : speed };
  });

  return (dt) => {
    for (let i = 0; i < CARS; i++) {
      const car = cars[i];
      car.z += car.v * dt;
      if (Math.abs(car.z) > END) car.z -= Math.sign(car.z) * 2 * END;
      const s = Math.sign(car.v);
      bodies.setMatrixAt(i, place.makeTranslation(car.x, Y + 0.75, car.z));
      beams.setMatrixAt(i, place.makeTranslation(car.x, Y + 0.06, car.z + 6.5 * s));
      for (let j = 0; j < LIGHTS; j++) {
        const x = car.x + (j % 2 ? 0.62 : -0.62);
        const z = car.z + (j < 2 ? 2.17 : -2.17) * s;
        lights.setMatrixAt(LIGHTS * i + j, place.makeTranslation(x, Y + 0.72, z));
      }
    }
    for (const mesh of meshes) mesh.instanceMatrix.needsUpdate = true;
  };
}
