// animal.ts: animals, and what they do. --arg kind=large|small|both   --arg do=NAME: one of ACTS, or still
// --arg from=VIEW,VIEW ...: one of VIEWS, the next one each second, then the same of the next animal
// --arg away=M: the eye so many metres from what it looks at
// --arg id=N: another coat   --arg many=N: as many side by side
// --arg hit=heart,foreleg_l ...: what bullets from its left go for, one a frame
// --arg cut=N: the cut that severs it after half a second   --arg hole=M: how wide the bullets tear its skin open, m

import * as THREE from 'three';
import { buildAnatomyGeometry } from '../../../game/src/body/anatomy/shapes/geometry';
import type { Animal, AnimalKind } from '../../../game/src/body/animal/animal';
import { addAnimal } from '../../../game/src/body/animal/trial';
import { WOUND } from '../../../game/src/body/creature/wounds';
import { traceShot } from '../../../game/src/body/health/ballistics';
import { play, testHub } from '../../../game/src/body/human/test-hub';
import { CavityView } from '../../../game/src/body/insides/cavity-view';
import { S } from '../../../game/src/core/settings';
import { ACTS } from '../animal-acts';
import { choose, entry } from '../choose';
import { injuries } from '../injuries';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const KINDS: Record<string, AnimalKind[]> = {
  large: ['animal_l'],
  small: ['animal_s'],
  both: ['animal_l', 'animal_s'],
};

export const show: Show = ({ scene, camera, args }) => {
  const kinds = entry(KINDS, args.get('kind') ?? 'large', 'kind');
  const still = args.get('do') === 'still';
  const act = still ? null : choose(args, 'do', ACTS, 'stand');
  const views = (args.get('from') ?? 'side').split(',').map((name) => entry(VIEWS, name, 'from'));
  const game = testHub();
  game._id = Number(args.get('id') ?? 3);
  S.fx.npcShadows = true;
  showWorld(scene, game.world);
  const animals = Array.from({ length: Number(args.get('many') ?? kinds.length) }, (_, n) => {
    return addAnimal(game, kinds[n % kinds.length], { x: -2.5 * n }, (a) => act?.(a, a.time));
  });
  const aims = (args.get('hit') ?? '').split(',').filter((id) => id !== '');
  const cut = Number(args.get('cut') ?? -1);
  const hole = Number(args.get('hole') ?? 0);
  const away = Number(args.get('away') ?? 0);
  if (hole > 0) for (const { def } of animals) buildAnatomyGeometry(def);
  let t = 0;
  const look = () => {
    const view = Math.floor(t + 0.001);
    const { eye, at, fov = 40 } = views[view % views.length];
    const { rag, def, size } = animals[Math.floor(view / views.length) % animals.length];
    const root = new THREE.Vector3().fromArray(rag.x, 3 * def.ROOT).setY(0);
    camera.fov = fov;
    camera.updateProjectionMatrix();
    camera.position.fromArray(eye).multiplyScalar(size.H).add(root);
    const target = root.add(new THREE.Vector3(...at).multiplyScalar(size.H));
    if (away > 0) camera.position.sub(target).setLength(away).add(target);
    camera.lookAt(target);
    game.world.followShadow(camera.position);
  };
  look();
  return {
    step(dt) {
      t += dt;
      if (!still) {
        if (t > 0.5 && t - dt <= 0.5 && cut >= 0) for (const a of animals) a.sever(cut, null, 1.5);
        const aim = t > 0.5 ? aims.shift() : undefined;
        if (aim) for (const a of animals) shoot(a, aim, hole);
        play(game, dt);
        game.blood.update(dt, game.creatures);
      }
      look();
    },
    caption: () => animals.map((a) => `${a.state}: ${injuries(a)}`).join('; '),
  };
};

/** A rifle bullet from its left. */
function shoot(a: Animal, id: string, hole: number): void {
  const s = a.def.STRUCTS.find((struct) => struct.id === id);
  if (!s) throw new Error(`An animal has no ${id}.`);
  const bone = new THREE.Matrix4().fromArray(a.rag.frames, 16 * s.bone);
  const middle = new THREE.Vector3(...s.la)
    .lerp(new THREE.Vector3(...(s.lb ?? s.la)), 0.5)
    .applyMatrix4(bone);
  const way = new THREE.Vector3(-1, 0, 0);
  const from = middle.addScaledVector(way, -4);
  const trace = traceShot(a, from.x, from.y, from.z, way.x, way.y, way.z, 10, 120);
  if (!trace) return;
  a.applyShot(trace, from, way, 900);
  if (hole === 0) return;
  const { bone: on, t, nx, ny, nz } = trace.skin[0];
  const { x, y, z } = from.addScaledVector(way, t);
  a.addWound(on, x, y, z, nx, ny, nz, WOUND.DEFECT, hole);
  a.mats.normal.side = THREE.DoubleSide;
  a.cavView ??= new CavityView(a);
}

/** Where the eye is and what it looks at, for a back 1 m high. */
const VIEWS: Record<string, { eye: number[]; at: [number, number, number]; fov?: number }> = {
  side: { eye: [3.4, 0.9, 0.15], at: [0, 0.65, 0.15] },
  front: { eye: [0.3, 1.1, 3.9], at: [0, 0.65, 0] },
  row: { eye: [-5, 2.6, 7.5], at: [-5, 0.5, 0], fov: 62 },
  behind: { eye: [1.3, 1.3, -3.1], at: [0, 0.6, 0] },
  quarter: { eye: [2.1, 1.35, 2.7], at: [0, 0.65, 0.15] },
  player: { eye: [2.2, 1.62, 2.4], at: [0, 0.6, 0.15], fov: 62 },
  near: { eye: [1.05, 1.25, 0.75], at: [0, 0.9, 0.4], fov: 62 },
  face: { eye: [0.75, 1.3, 1.65], at: [0, 1.13, 0.9] },
  belly: { eye: [2.2, 0.15, 0.9], at: [0, 0.5, 0] },
};
