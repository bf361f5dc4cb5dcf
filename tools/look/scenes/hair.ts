// hair.ts: one designed person from four sides at once, as near as somebody who talks to them.
// --arg style=long|bob|...  --arg colour=N  --arg sex=0|1  --arg face=N  --arg weight=0..1  --arg wear=steel,police
// --arg woman=ID: an ordinary woman instead  --arg women=ID: four of them, from the front  --arg man=ID: a fair-haired man  --arg cut=0.6: beheaded, and so many seconds later  --arg near=1

import { equipArmor } from '../../../game/src/body/armor/wear';
import { femaleNpc, yoxiOutfit } from '../../../game/src/body/design/person';
import { HAIRS, STANDARD } from '../../../game/src/body/design/tables';
import { yoxiHairOn } from '../../../game/src/body/design/wear-hair';
import type { Outfit } from '../../../game/src/body/human/outfit';
import { addPerson, labHub, play } from '../../../game/src/body/human/test-hub';
import { randomLook } from '../../../game/src/body/shape/looks';
import { P } from '../../../game/src/body/skeleton/particles';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const APART = 0.44; // m
const AWAY = 2.6;

export const show: Show = ({ scene, camera, args }) => {
  const game = labHub();
  showWorld(scene, game.world);
  const number = (name: string, otherwise: number) => Number(args.get(name) ?? otherwise);
  const [helmet, vest] = (args.get('wear') ?? 'none,none').split(',');
  const people = [0.1, 0.75, Math.PI / 2, Math.PI].map((turn, i) => {
    const x = (i - 1.5) * (args.has('near') ? 0.23 : APART);
    const h = addPerson(game, {
      x,
      z: -6,
      heading: Math.PI + (args.has('women') ? 0.15 : turn),
      outfit: outfit(i),
    });
    yoxiHairOn(h);
    if (args.has('wear')) equipArmor(h, helmet, vest);
    h.syncPose();
    return h;
  });
  if (args.has('cut')) {
    for (const h of people) h.sever(h.def.CUT_NECK, null, 0);
    play(game, number('cut', 1));
  }
  const near = args.has('near');
  camera.fov = near ? 9 : 20;
  camera.updateProjectionMatrix();
  camera.position.set(0, 1.66, -6 - AWAY);
  camera.lookAt(0, near ? 1.63 : 1.54, -6);
  if (args.has('cut')) {
    const { x } = people[0].rag;
    camera.fov = 40;
    camera.updateProjectionMatrix();
    camera.position.set(x[3 * P.HEAD] + 0.3, 1.2, x[3 * P.HEAD + 2] - 1.6);
    camera.lookAt(x[3 * P.HEAD], 0.4, x[3 * P.HEAD + 2]);
  }
  game.world.followShadow(camera.position);
  return { step() {} };

  function outfit(i: number): Outfit | undefined {
    if (args.has('women')) return femaleNpc(number('women', 0) + i);
    if (args.has('man')) return { ...randomLook(number('man', 0)), hair: 0xb08850 };
    if (args.has('woman')) return femaleNpc(number('woman', 0));
    return {
      yoxi: yoxiOutfit({
        ...STANDARD,
        hair: HAIRS.findIndex((style) => style === (args.get('style') ?? 'long')),
        hairCol: number('colour', 2),
        sex: number('sex', 1),
        face: number('face', 0),
        weight: number('weight', 0.5),
        shirt: 6,
      }),
    };
  }
};
