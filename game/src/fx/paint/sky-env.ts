// sky-env.ts: what open water reflects. What stands ashore would be drawn out to bright streaks on a wide sea, and its
// far edge would not meet the sky.

import {
  BackSide,
  BufferAttribute,
  Color,
  Mesh,
  MeshBasicMaterial,
  type PMREMGenerator,
  Scene,
  SphereGeometry,
  type Texture,
} from 'three';

const RADIUS = 50; // m

/** An empty sky over a sea: at the horizon `background`, as the fog is; brighter above, soon dark below. */
export function skyEnv(generator: PMREMGenerator, background: Color, sea: Color): Texture {
  const sphere = new SphereGeometry(RADIUS, 32, 16);
  const { position } = sphere.attributes;
  const colours = new BufferAttribute(new Float32Array(3 * position.count), 3);
  const top = background.clone().multiplyScalar(1.12);
  const colour = new Color();
  for (let i = 0; i < position.count; i++) {
    const height = position.getY(i) / RADIUS;
    const [far, share] = height >= 0 ? [top, 1.6 * height] : [sea, -6 * height];
    colour.lerpColors(background, far, Math.min(1, share));
    colours.setXYZ(i, colour.r, colour.g, colour.b);
  }
  sphere.setAttribute('color', colours);
  const material = new MeshBasicMaterial({
    vertexColors: true,
    side: BackSide,
    fog: false,
    toneMapped: false,
  });
  const scene = new Scene().add(new Mesh(sphere, material));
  const { texture } = generator.fromScene(scene, 0, 0.1, 100);
  sphere.dispose();
  material.dispose();
  return texture;
}
