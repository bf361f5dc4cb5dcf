// mod-materials.ts: the materials that the author of a weapon mod can ask for by name, "quv_metal" for example.

import { Color, type Material, MeshBasicMaterial, MeshStandardMaterial } from 'three';
import { after, patched } from '../../core/shader-steps';
import { MATS, WOOD_GRAIN } from './gun-materials';

/** The kinds, and the colour of each where the author has set none. */
const QUV_DEFAULT = {
  metal: 0x24262a,
  wood: 0x7a3f1d,
  poly: 0x222326,
  paint: 0x3b3f36,
  glass: 0x1c2a28,
  glow: 0xd8ff60,
};

export const QUV_MATS = Object.keys(QUV_DEFAULT);

type ModKind = keyof typeof QUV_DEFAULT;

/** Null for a kind that is not in the list. */
export function quvMaterial(kind: string, colour: Color): Material | null {
  if (!isModKind(kind)) return null;
  const color = isUnset(colour) ? new Color(QUV_DEFAULT[kind]) : colour.clone();
  if (kind === 'glow') return new MeshBasicMaterial({ color, toneMapped: false });
  if (kind === 'glass') {
    const clear = { transparent: true, opacity: 0.35, depthWrite: false };
    return new MeshStandardMaterial({ color, roughness: 0.08, metalness: 0.1, ...clear });
  }
  const material = new MeshStandardMaterial({ color, ...MATS[kind] });
  return kind === 'wood' ? woodifyMod(material) : material;
}

const isModKind = (kind: string): kind is ModKind => QUV_MATS.includes(kind);

/** White, or the light grey with which modelling tools begin. */
function isUnset({ r, g, b }: Color): boolean {
  return Math.max(Math.abs(r - g), Math.abs(g - b), Math.abs(r - b)) < 0.01 && r > 0.78;
}

/**
 * Grain all over. Mods are often made of unit shapes that their nodes stretch, so each vertex brings its place in
 * the whole gun as `aWoodP`.
 */
function woodifyMod(material: MeshStandardMaterial): MeshStandardMaterial {
  return patched(material, 'quv-wood-mod', (shader) => {
    shader.vertexShader = `attribute vec3 aWoodP;\nvarying vec3 vWoodAt;\n${after(
      shader.vertexShader,
      'begin_vertex',
      'vWoodAt = aWoodP;',
    )}`;
    shader.fragmentShader = `varying vec3 vWoodAt;\n${WOOD_GRAIN}${after(
      shader.fragmentShader,
      'color_fragment',
      'diffuseColor.rgb *= woodGrain(vWoodAt);',
    )}`;
  });
}
