/*
 * Measures what a street of 30 trees costs to draw. The scene is built once, and `caption` then
 * times whole frames with the swaying meshes hidden, shown without shadows, and shown with them.
 * The result leaves as the message of a thrown error, so asking for the caption ends the run.
 */
import { Mesh, Vector3, type Material } from 'three';
import { emptyCourse } from '../../../game/src/world/course';
import { Foliage } from '../../../game/src/world/foliage/foliage';
import { World } from '../../../game/src/world/world';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

export const show: Show = ({ renderer, scene, camera, args }) => {
  const plants = new Foliage(7);
  const world = new World(renderer, null, {
    id: 'trial',
    build(W) {
      W.bg = 0xb3bdc6;
      W.half = 90;
      for (let n = 0; n < 30; n++) plants.tree(n % 2 === 0 ? 5 : -5, -20 + 3.5 * n);
      W.deco.add(plants.build());
      return { ...emptyCourse(), animate: (dt) => plants.tick(dt) };
    },
  });
  showWorld(scene, world);
  world.followShadow({ x: 0, z: 0 });
  camera.position.set(0, 1.7, -12);
  camera.lookAt(new Vector3(0, 2.4, 10));
  const meshes: Mesh[] = [];
  world.deco.traverse((o) => { if (o instanceof Mesh && o.geometry.attributes.aSway) meshes.push(o); });
  const gl = renderer.getContext();
  const px = new Uint8Array(4);
  const time = () => {
    const t = performance.now();
    renderer.render(scene, camera);
    // Reading a pixel back makes the call wait until the GPU has drawn the frame; without it only
    // the handing over of commands would be timed.
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, px);
    return performance.now() - t;
  };
  const modes: Record<string, () => void> = {
    none: () => { for (const m of meshes) m.visible = false; },
    noShadow: () => { for (const m of meshes) { m.visible = true; m.castShadow = false; } },
    all: () => { for (const m of meshes) { m.visible = true; m.castShadow = true; } },
  };
  let said = '';
  return {
    caption() {
      const out: Record<string, number[]> = {};
      // Two untimed frames per mode first, so that one-off work such as compiling shaders stays
      // out of the numbers.
      for (const set of Object.values(modes)) { set(); time(); time(); }
      // The modes take turns within each round, so a slow spell of the machine does not fall on
      // one mode alone.
      for (let n = 0; n < Number(args.get('n') ?? 7); n++) for (const [k, set] of Object.entries(modes)) { set(); (out[k] ??= []).push(time()); }
      said = Object.entries(out).map(([k, v]) => `${k} ${Math.min(...v).toFixed(0)}/${v.sort((a, b) => a - b)[v.length >> 1].toFixed(0)}`).join('  ') + ` tri ${renderer.info.render.triangles}`;
      throw new Error(`MEASURED ${said}`);
    },
  };
};
