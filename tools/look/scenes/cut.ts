// cut.ts: both faces of an amputation, close up.
// --arg at=0..9 the cut point; up=0..1 how far along its segment; end=stump|piece; turn=DEGREES around it, edge-on
// away=M from it; shown=xray: with the skin seen through
// avatar=1|0: on somebody who wears the test avatar, from a file of that version

import { type Object3D, Vector3 } from 'three';
import { finishAnatomy } from '../../../game/src/body/anatomy/warm-up';
import { parseVRM } from '../../../game/src/body/avatar/parse';
import { VRMSkin } from '../../../game/src/body/avatar/vrm-skin';
import { TrialCreature, trialGame } from '../../../game/src/body/creature/trial';
import { WOUND } from '../../../game/src/body/creature/wounds';
import { across, particleAt } from '../../../game/src/body/health/rest-places';
import { XRay } from '../../../game/src/fx/x-ray/x-ray';
import type { Show } from '../stage';

const APART = 0.6; // m

export const show: Show = async ({ scene, camera, args }) => {
  const c = new TrialCreature(trialGame());
  const { def, rag } = c;
  scene.add(c.mesh);
  const avatar = args.get('avatar');
  if (avatar) scene.add(await wear(c, avatar));
  const ci = Number(args.get('at') ?? 9);
  const { long, axis, piece } = def.CUTS[ci];
  const bone = def.LONG_BONES[long];
  const [a, b] = bone ? [bone.prox, bone.dist] : (axis ?? [def.NECK, def.HEAD]);
  const at = particleAt(c, a).lerp(particleAt(c, b), Number(args.get('up') ?? 0.4));
  c.sever(ci, new Vector3(-0.8, 0, -0.6), 0, at);

  const way = particleAt(c, b).sub(particleAt(c, a)).setLength(APART);
  for (const i of piece)
    for (const list of [rag.x, rag.px])
      particleAt(c, i)
        .add(way)
        .toArray(list, 3 * i);
  c.post(0);

  const [stump, other] = c.wounds.filter(({ kind }) => kind === WOUND.STUMP);
  const face = args.get('end') === 'piece' ? other : stump;
  const normal = c.woundNormal(face, new Vector3());
  const turn = args.get('turn');
  const eye = turn
    ? across(normal).applyAxisAngle(normal, (Number(turn) * Math.PI) / 180)
    : normal.add(new Vector3(0.3, 0, 0.8));
  eye.setLength(Number(args.get('away') ?? 0.65));
  const centre = c.woundWorld(face, new Vector3());
  camera.position.copy(centre).add(eye);
  camera.lookAt(centre);
  if (args.get('shown') === 'xray') {
    await finishAnatomy();
    const xray = new XRay(scene);
    xray.setEnabled(true, [c]);
    xray.update(0, [c]);
  }
  return {};
};

async function wear(c: TrialCreature, version: string): Promise<Object3D> {
  const file = await fetch(`avatar-${version}.vrm`);
  c.vrm = new VRMSkin(c, await parseVRM(await file.arrayBuffer()));
  await c.vrm.build();
  return c.vrm.root;
}
