/*
 * Checks what each pass of the bullet camera draws and that a failed pass leaves no trace. A stub
 * renderer notes the named things that the camera's layers and the materials let through, then
 * throws in the pass that shows the insides. The state taken before and after must be equal, which
 * holds only if the clean-up also runs on an error.
 */
import {
  type Camera,
  DirectionalLight,
  Mesh,
  MeshBasicMaterial,
  type Scene,
  type WebGLRenderer,
} from 'three';
import { expect, test } from 'vitest';
import { addPerson } from '../../body/human/test-hub';
import type { XRay } from '../../fx/x-ray/x-ray';
import type { LongGunView } from '../long-guns/long-gun-view';
import { rangeHub, shooter } from '../trial';
import { Sniper } from './sniper';

/**
 * A material of its own for each mesh, as the disc switches stencil settings on the material
 * itself.
 */
const part = (name: string) => Object.assign(new Mesh(undefined, new MeshBasicMaterial()), { name });

/** The camera follows a bullet through a body whose x-ray is two plain meshes. */
function insideBody() {
  const game = rangeHub();
  shooter(game, -5);
  game.longGuns = { scoped: false } as LongGunView;
  const c = addPerson(game);
  c.mesh.name = 'body';
  c.mats.xray.visible = false; // the person wears an avatar
  const [anat, shell] = [part('anat'), part('shell')];
  // Hidden outside the disc; `drawBody` has to show them and hide them again.
  anat.visible = shell.visible = false;
  const lamp = Object.assign(new DirectionalLight(), { name: 'lamp' });
  game.world.scene.add(part('chair'), anat, shell, lamp);
  const mats = { opaque: anat.material, shell: shell.material };
  game.xray = { soloPrep: () => ({ anat, shell, mats }) } as unknown as XRay;
  const sniper = new Sniper(game);
  game.sniper = sniper;
  sniper.kcChance = 1;
  game.guns.get('barrett')!.fire(game.camera);
  // No frame is run, so the strength is set by hand; below 0.02 `render` would skip the disc.
  sniper.maskK = 1;
  return { game, sniper, c, inner: [anat, shell], named: ['body', 'anat', 'shell', 'lamp', 'chair'] };
}

test('the disc shows the body, its insides and lamps, and leaves all as it was, even when drawing fails', () => {
  const { game, sniper, c, inner, named } = insideBody();
  const { scene } = game.world;
  const passes: string[][] = [];
  const renderer = {
    shadowMap: { autoUpdate: true },
    clear() {},
    render(what: Scene, camera: Camera) {
      const seen: string[] = [];
      what.traverseVisible((thing) => {
        const { name, layers } = thing;
        // Lamps have no material to ask, so their layers alone decide.
        const drawn = !(thing instanceof Mesh) || thing.material.visible;
        if (drawn && named.includes(name) && layers.test(camera.layers)) seen.push(name);
      });
      passes.push(seen.sort());
      // Only the third pass shows this name, so the error strikes while everything is switched
      // over.
      if (seen.includes('anat')) throw new Error('lost');
    },
  };
  const state = () => [
    renderer.shadowMap.autoUpdate,
    scene.background,
    sniper.kcCam.layers.mask,
    c.mats.xray.visible,
    ...[c.mesh, ...inner].flatMap(({ layers, visible, material }) => [layers.mask, visible, material]),
    ...inner.map(({ material }) => material.stencilWrite),
  ];
  const before = state();
  expect(() => sniper.render(renderer as unknown as WebGLRenderer, scene)).toThrow('lost');
  // First the world, then the disc's own scene, which holds nothing named here, then the layer of
  // the disc alone: the chair is not on it and drops out.
  expect(passes).toEqual([['body', 'chair', 'lamp'], [], ['anat', 'body', 'lamp', 'shell']]);
  expect(state()).toEqual(before);
});
