// burning.ts: armour over burning parts of the body blackens; what melts or burns through gets holes.

import { type BufferGeometry, MeshStandardMaterial, type Texture } from 'three';
import { uniform } from '../../core/random';
import { NOISE3 } from '../../core/shader-noise';
import { after, patched } from '../../core/shader-steps';
import type { Creature } from '../creature/creature';
import { P } from '../skeleton/particles';
import { armorMaterial } from './materials';
import { armorPiece, HEADS } from './pieces';
import type { ArmorState, WornPiece } from './wear';

export interface ArmorBurn {
  readonly material: MeshStandardMaterial; // the wearer's own
  readonly u: { uChar: { value: number }; uMelt: { value: number } };
  t: number; // s that it has burnt
}

interface Fabric {
  char: number; // 1/s, how fast it blackens
  melt: number; // 0..1, of its surface that goes in the end
  meltR: number; // 1/s
  c4?: number; // s after which the charges go off
}

const BURN: ReadonlyMap<string, Fabric> = new Map([
  ['hardhat', { char: 0.22, melt: 0.7, meltR: 0.07 }],
  ['moto', { char: 0.12, melt: 0.35, meltR: 0.03 }],
  ['police', { char: 0.15, melt: 0.55, meltR: 0.045 }],
  ['custom', { char: 0.13, melt: 0.4, meltR: 0.035 }],
  ['bomb', { char: 0.15, melt: 0.5, meltR: 0.045, c4: 6 }],
  ['military', { char: 0.07, melt: 0, meltR: 0 }], // flame-retardant
  ['combat', { char: 0.08, melt: 0, meltR: 0 }],
  ['steel', { char: 0.06, melt: 0, meltR: 0 }],
  ['medieval', { char: 0.06, melt: 0, meltR: 0 }],
]);
const LENS: Fabric = { char: 0.2, melt: 0.8, meltR: 0.08 };

const HEAD_PARTS = [P.HEAD, P.FACE, P.NECK];
const BODY_PARTS = [P.CHEST, P.SPINE, P.PELVIS, P.SHO_L, P.SHO_R];

export function burnArmor({ fuel }: Creature, worn: ArmorState, dt: number): void {
  const burns = (i: number) => fuel[i] > 0;
  const head = HEAD_PARTS.some(burns);
  const body = BODY_PARTS.some(burns);
  if (!head && !body) return;
  for (const piece of worn.pieces) {
    const fabric = piece.lens ? LENS : BURN.get(piece.id);
    if (!fabric || !(HEADS.includes(piece.id) ? head : body)) continue;
    piece.burn ??= burnMat(piece);
    const { burn } = piece;
    burn.t += dt;
    burn.u.uChar.value = Math.min(1, burn.u.uChar.value + dt * fabric.char);
    burn.u.uMelt.value = Math.min(fabric.melt, burn.u.uMelt.value + dt * fabric.meltR);
    if (fabric.c4 && worn.c4 && worn.boom < 0 && burn.t > fabric.c4) worn.boom = uniform(0.2, 0.8);
  }
}

function burnMat({ mesh }: WornPiece): ArmorBurn {
  const shared = mesh.material;
  if (!(shared instanceof MeshStandardMaterial)) throw new Error('Armour has one standard material.');
  const burn = burnt(shared);
  mesh.material = burn.material;
  return burn;
}

function burnt(like: MeshStandardMaterial): ArmorBurn {
  const u = { uChar: { value: 0 }, uMelt: { value: 0 } };
  const material = like.clone();
  const key = `armor-burnt-${material.transparent}-${material.flatShading}`;
  patched(material, key, (shader) => {
    Object.assign(shader.uniforms, u);
    let vs = after(shader.vertexShader, 'common', 'varying vec3 vArmor;');
    vs = after(vs, 'begin_vertex', 'vArmor = position;'); // at rest: the pattern stays where it is on the piece
    shader.vertexShader = vs;
    let fs = after(shader.fragmentShader, 'common', BURN_PARS);
    fs = after(fs, 'color_fragment', BURN_COLOR);
    shader.fragmentShader = after(
      fs,
      'roughnessmap_fragment',
      'roughnessFactor = mix(roughnessFactor, 0.95, uChar);',
    );
  });
  return { material, u, t: 0 };
}

const BURN_PARS = /* glsl */ `
varying vec3 vArmor;
uniform float uChar;
uniform float uMelt;
${NOISE3}`;

/** Holes grow through the piece, black at their rims. */
const BURN_COLOR = /* glsl */ `
{
  float nz = 0.65 * noise3(vArmor * 26.0) + 0.35 * noise3(vArmor * 70.0);
  if (nz < uMelt) discard;
  float edge = uMelt > 0.0 ? 1.0 - smoothstep(uMelt, uMelt + 0.12, nz) : 0.0;
  float ch = clamp(uChar * (0.75 + 0.5 * nz) + 0.8 * edge, 0.0, 1.0);
  diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.035, 0.03, 0.028), 0.92 * ch);
}`;

const COMMON = ['moto', 'police', 'combat'];

/** Shapes with every material that a burning, or a plain, piece may bring along: the first must not hold a frame up. */
export function armorBurnPrewarm(envMap: Texture | null = null): [BufferGeometry, MeshStandardMaterial][] {
  return COMMON.flatMap((id) => {
    const piece = armorPiece(id);
    return [piece, piece?.extra].flatMap((part): [BufferGeometry, MeshStandardMaterial][] => {
      if (!part) return [];
      const material = armorMaterial(part.mat, envMap);
      return [
        [part.geo, burnt(material).material],
        [part.geo, material.clone()],
      ];
    });
  });
}
