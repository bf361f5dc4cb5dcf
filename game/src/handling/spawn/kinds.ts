// kinds.ts: who can be placed.

import type { BufferGeometry } from 'three';
import type { Animal, AnimalKind } from '../../body/animal/animal';
import { QUAD } from '../../body/animal/quadruped/definition';
import { hairGeometry } from '../../body/design/hair';
import { femaleNpc, yoxiDef } from '../../body/design/person';
import { getYoxi } from '../../body/design/record';
import { STANDARD } from '../../body/design/tables';
import type { Human } from '../../body/human/human';
import type { YoxiOutfit } from '../../body/human/outfit';
import type { BodyDef } from '../../body/shape/body-def';
import { HUMAN } from '../../body/shape/human-def';
import type { Game } from '../../game';

export interface SpawnKind {
  readonly id: string; // its name is the text `c.` + id
  readonly height: number; // m that must be free above the ground, at size 1
  readonly width: number; // m, radius of a place where it touches nobody, likewise
  body(): BodyDef;
  hair?(): BufferGeometry | null; // the standard one is painted on the body
  spawn(game: Game, x: number, z: number, heading: number, y: number): Human | Animal;
}

const ROOM = { height: 1.8, width: 0.34 };

const MAN: SpawnKind = {
  id: 'human',
  ...ROOM,
  body: () => HUMAN,
  spawn: (game, x, z, heading, y) => game.spawn(x, z, heading, y),
};

const SHOWN = 3; // the woman whose looks the ghost has; each one placed has her own
let shown: YoxiOutfit | undefined;
const shownWoman = (): YoxiOutfit | undefined => {
  shown ??= femaleNpc(SHOWN).yoxi;
  return shown;
};

const WOMAN: SpawnKind = {
  id: 'human',
  ...ROOM,
  body: () => shownWoman()?.def ?? HUMAN,
  hair: () => hairGeometry(shownWoman()?.data ?? STANDARD),
  spawn: (game, x, z, heading, y) => game.spawn(x, z, heading, y, { female: true }),
};

const DESIGNED: SpawnKind = {
  id: 'yoxi',
  ...ROOM,
  body: () => yoxiDef(),
  hair: () => hairGeometry(getYoxi() ?? STANDARD),
  spawn: (game, x, z, heading, y) => game.spawnYoxi(x, z, heading, y),
};

const animal = (id: AnimalKind, width: number): SpawnKind => ({
  id,
  height: 1.3,
  width,
  body: () => QUAD[id],
  spawn: (game, x, z, heading, y) => game.spawnAnimal(id, x, z, heading, y),
});

const ANIMALS = [animal('animal_l', 0.6), animal('animal_s', 0.35)];

/** In the order of the mouse wheel. The player's own person is there once it is designed. */
export function kindsNow(female: boolean): readonly SpawnKind[] {
  const ordinary = female ? WOMAN : MAN;
  return [ordinary, ...ANIMALS, ...(getYoxi() ? [DESIGNED] : [])];
}
