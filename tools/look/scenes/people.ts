// people.ts: designed people beside each other.
// --arg show=crowd|builds|hair|faces  --arg from=front|side|back  --arg pose=stand|sit|up  --arg first=N: of a list
// --arg photo=1: the long-nosed, with the player's photo (from 0.1 s on)

import type { PerspectiveCamera } from 'three';
import { femaleNpc, yoxiOutfit } from '../../../game/src/body/design/person';
import { HAIRS, STANDARD, type YoxiData } from '../../../game/src/body/design/tables';
import { yoxiHairOn } from '../../../game/src/body/design/wear-hair';
import type { Outfit } from '../../../game/src/body/human/outfit';
import { centreShafts } from '../../../game/src/body/human/pull';
import { addPerson, labHub } from '../../../game/src/body/human/test-hub';
import { P } from '../../../game/src/body/skeleton/particles';
import { entry } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';
import { storePhoto } from '../stored-photo';

/**
 * Stands a row of people side by side and leaves them still, since step does nothing. Each named
 * list carries its own spacing and camera numbers, so the show picks an entry, cuts a slice from
 * it and centres that row at z = -6. Poses are applied to each body before its syncPose, and the
 * camera is placed once at the end.
 */
const design = (k: Partial<YoxiData>): Outfit => ({ yoxi: yoxiOutfit({ ...STANDARD, ...k }) });

/**
 * Sex varies slowest and weight fastest, so entries 0 to 5 are sex 0 and first=6 starts with sex
 * 1.
 */
const BUILDS = [0, 1].flatMap((sex) =>
  [0.94, 1.1].flatMap((height) =>
    [0, 0.5, 1].map((weight) => design({ sex, height, weight, hair: sex ? 5 : 2, shirt: 6, pants: 4 })),
  ),
);

/**
 * One feature changes per row, the rest stays standard. Of the 40 entries, first=7 starts the eyes
 * and first=35 the ears.
 */
const FACES: Partial<YoxiData>[] = [
  ...[0, 1, 2, 3, 4, 5, 6].map((face) => ({ face })),
  ...[1, 2, 3, 4, 5, 6, 7].map((eye) => ({ eye })),
  ...[1, 2, 3, 4, 5, 6, 7].map((nose) => ({ nose })),
  ...[1, 2, 3, 4, 5, 6, 7].map((mouth) => ({ mouth })),
  ...[1, 2, 3, 4, 5, 6, 7].map((brow) => ({ brow })),
  ...[1, 2, 3, 4, 5].map((ear) => ({ ear })),
];

/**
 * A null in who means that addPerson gets no outfit. eye and at are heights, away is the distance
 * from the row.
 */
const LISTS: Record<
  string,
  { who: (Outfit | null)[]; apart: number; eye: number; away: number; at: number }
> = {
  crowd: {
    who: Array.from({ length: 12 }, (_, id) => (id % 2 ? null : femaleNpc(id))),
    apart: 0.7,
    eye: 1.65,
    away: 4.5,
    at: 1,
  },
  builds: { who: BUILDS, apart: 0.9, eye: 1.3, away: 4.2, at: 0.95 },
  hair: {
    who: HAIRS.map((_, hair) => design({ hair, hairCol: 2 })),
    apart: 0.42,
    eye: 1.62,
    away: 1.5,
    at: 1.6,
  },
  faces: { who: FACES.map((k) => design({ hair: 1, ...k })), apart: 0.3, eye: 1.64, away: 1, at: 1.64 },
};

const SIDES = { front: 0, side: Math.PI / 2, back: Math.PI };

export const show: Show = ({ scene, camera, args }) => {
  if (args.has('photo')) storePhoto();
  // With a photo everybody wears this one outfit; the list still decides how many stand there and
  // how far apart.
  const masked = args.has('photo') ? design({ mask: 1, hair: 5, nose: 4, noseS: 4 }) : null;
  const { who, apart, eye, away, at } = entry(LISTS, args.get('show') ?? 'crowd', 'show');
  const facing = entry(SIDES, args.get('from') ?? 'front', 'from');
  const first = Number(args.get('first') ?? 0);
  const shown = who.slice(first, first + Number(args.get('count') ?? 6));
  const game = labHub();
  showWorld(scene, game.world);
  shown.forEach((outfit, i) => {
    // Centres the row on x = 0: six people 0.7 apart stand from -1.75 to 1.75.
    const x = (i - (shown.length - 1) / 2) * apart;
    const h = addPerson(game, { x, z: -6, heading: facing + Math.PI, outfit: masked ?? outfit ?? undefined });
    yoxiHairOn(h);
    if (args.get('pose') === 'sit') h.sitAt({ x, z: -6, y: 0.45, fx: 0, fz: -1, by: null });
    if (args.get('pose') === 'up') raiseArms(h.rag.x);
    h.syncPose();
  });
  look(camera, -6 - away, eye, at);
  game.world.followShadow(camera.position);
  return { step() {} };
};

/**
 * Mirrors elbow, wrist and hand in height about the shoulder: with the shoulder at 1.4, an elbow
 * at 1.1 goes to 1.7. Lengths stay as they were. Each right particle must directly follow its left
 * one, as s is added to the index.
 */
function raiseArms(x: Float32Array): void {
  for (const s of [0, 1]) {
    const shoulder = 3 * (P.SHO_L + s);
    for (const i of [P.ELB_L, P.WRI_L, P.HAND_L]) {
      x[3 * (i + s) + 1] = 2 * x[shoulder + 1] - x[3 * (i + s) + 1];
    }
  }
  centreShafts(x);
}

function look(camera: PerspectiveCamera, z: number, eye: number, at: number): void {
  camera.position.set(0, eye, z);
  camera.lookAt(0, at, -6);
}
