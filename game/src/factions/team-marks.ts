// team-marks.ts: how one sees who is on which side: a band on the wrist and a shirt in the team's colour; an animal wears
// a leather collar.

import { Color, Matrix4, MeshStandardMaterial, SkinnedMesh } from 'three';
import { QB } from '../body/animal/quadruped/bones';
import type { Creature } from '../body/creature/creature';
import { hasAvatar, isPerson } from '../body/human/person';
import type { BodyDef } from '../body/shape/body-def';
import { REGION } from '../body/shape/regions';
import { B } from '../body/skeleton/bones';
import { P, REST } from '../body/skeleton/particles';
import { clamp } from '../core/maths';
import type { Team } from './factions';
import { type Ring, ringGeometry } from './ring';

const TEAM_COL: Partial<Record<Team, number>> = { red: 0xb3161c, blue: 0x1f4fb4 };
const SHIRT_COL: Partial<Record<Team, number>> = { red: 0x9a1b1f, blue: 0x22489a };
const GREY = 0x777777;

/**
 * One material for each pair of team and leather flag, shared by the bands that use it: changing
 * one band's material changes the others too.
 */
const looks = new Map<string, MeshStandardMaterial>();

function bandLook(team: Team, leather: boolean): MeshStandardMaterial {
  const id = `${team} ${leather}`;
  const look = looks.get(id) ?? new MeshStandardMaterial({ roughness: leather ? 0.75 : 0.55, metalness: 0 });
  // The colour is set anew before it is darkened, so repeated calls for a cached material don't
  // make it darker and darker.
  look.color.setHex(TEAM_COL[team] ?? GREY).multiplyScalar(leather ? 0.8 : 1);
  looks.set(id, look);
  return look;
}

/**
 * Dropping the old band first keeps a single one in the scene, however often the team changes.
 */
export function putBand(c: Creature, team: Team): void {
  dropBand(c);
  c.band = bandOf(c, team);
  c.band.visible = !c.game.xray?.enabled;
  c.world.scene.add(c.band);
}

/**
 * Builds the band without adding it to the scene. The ring's geometry stays on the creature, so a
 * change of team costs only a new mesh with another material.
 */
export function bandOf(c: Creature, team: Team): SkinnedMesh {
  const { def } = c;
  const animal = def.kind !== 'human';
  c._bandGeo ??= ringGeometry(def.BODY, animal ? collar(def) : WRIST);
  const band = new SkinnedMesh(c._bandGeo, bandLook(team, animal));
  // Bound with the identity and never moved by itself: the body's bones alone carry the ring
  // along.
  band.bind(c.mesh.skeleton, new Matrix4());
  band.matrixAutoUpdate = false;
  band.receiveShadow = true;
  // Culling goes by the sphere of the body, the same object and not a copy.
  band.boundingSphere = c.mesh.boundingSphere;
  return band;
}

export function dropBand(c: Creature): void {
  if (c.band) c.world.scene.remove(c.band);
  c.band = null;
}

/** On the left wrist. */
const WRIST: Ring = {
  ...{ rest: REST, from: P.ELB_L, to: P.WRI_L, at: 0.86 },
  ...{ bone: B.FORE2_L, on: new Set([B.FORE1_L, B.FORE2_L, B.HAND_L]) },
  ...{ least: 0.026, most: 0.07, slab: 0.016, gap: 0.002 },
  profile: [
    [0, -0.0095],
    [0.0035, -0.0105],
    [0.0052, -0.007],
    [0.0055, 0.007],
    [0.0035, 0.0105],
    [0, 0.0095],
  ],
};

/** Loose, on an animal's neck. */
function collar({ REST: rest, HEAD, NECK, height }: BodyDef): Ring {
  // A height of 0.45 gives 0.5, raised to 0.6; one of 1.8 gives 2. At size 2 the width doubles,
  // but the thickness grows by the root only, from 0.006 to about 0.0085.
  const size = clamp(height / 0.9, 0.6, 2);
  const half = 0.011 * size;
  const thick = 0.006 * Math.sqrt(size);
  return {
    ...{ rest, from: NECK, to: HEAD, at: 0.4, bone: QB.NECK },
    ...{ least: 0.02 * size, most: 0.5, slab: half, gap: 0.006 * size },
    profile: [
      [0, -half],
      [0.7 * thick, -1.05 * half],
      [thick, -0.8 * half],
      [thick, 0.8 * half],
      [0.7 * thick, 1.05 * half],
      [0, half],
    ],
  };
}

// ---- the shirt

const tint = new Color();
const own = new WeakMap<Creature, Color>(); // the shirt's own colour, while a team's is worn

/**
 * Repaints the shirt's vertices in place; null brings back the colour from before the first team.
 * Bodies without a region or colour attribute stay as they are.
 */
export function teamShirt(c: Creature, team: Team | null): void {
  const { color, aReg } = c.mesh.geometry.attributes;
  if (!isPerson(c) || hasAvatar(c) || !color || !aReg) return;
  const isShirt = (v: number) => Math.round(aReg.getX(v)) === REGION.SHIRT;
  // Saved only once: going from red straight to blue would otherwise keep red as the shirt's own
  // colour. The first shirt vertex speaks for the whole shirt, and a body without one is left
  // alone.
  if (!own.has(c)) {
    let first = 0;
    while (first < aReg.count && !isShirt(first)) first++;
    if (first === aReg.count) return;
    own.set(c, new Color(color.getX(first), color.getY(first), color.getZ(first)));
  }
  // The brightness follows from the id, so it stays the same at each repaint: id 5 gives 185 % 17
  // = 15, hence about 1.08, within 0.9 to 1.1.
  if (team) tint.set(SHIRT_COL[team] ?? GREY).multiplyScalar(0.9 + (((c.id * 37) % 17) / 17) * 0.2);
  else tint.copy(own.get(c) ?? tint);
  for (let v = 0; v < aReg.count; v++) if (isShirt(v)) color.setXYZ(v, tint.r, tint.g, tint.b);
  color.needsUpdate = true;
  if (!team) own.delete(c);
}
