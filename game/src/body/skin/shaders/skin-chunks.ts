// skin-chunks.ts: the pieces of the skin's shaders, for all meshes that bear a creature's marks.

import { NOISE3 } from '../../../core/shader-noise';
import { WATER_GLSL } from '../../../world/water/underwater';
import { DEFECT_EDGE, MARK_TEXEL, PART_REACH, REGIONS, WOUND_FRAME, WOUND_KIND } from './glsl';
import { INSIDE_PARS } from './inside-shading';
import { MARK_STATE } from './mark-state';
import { FRAG_NEAR_PARS, OWN_LIMB, VERT_NEAR, VERT_NEAR_PARS } from './near-marks';
import { STAIN_PARS } from './stain-shading';
import { WOUND_PARS } from './wound-shading';

/** Statements that the skin of an avatar replaces by its own. */
export const SKIN_STATEMENTS = {
  CUT_PARS: 'attribute float aCut;\nuniform int uCutMask;\n',
  REST_POINT: 'vRest = position;',
  OWN_LIMB,
  DROP_BACK: 'if (!gl_FrontFacing && vOthers.w == 0u && vNear.z <= 0.02) discard;',
  IS_MARKED: 'isMarked()',
  IS_INSIDE: '!gl_FrontFacing',
} as const;

const { CUT_PARS, REST_POINT } = SKIN_STATEMENTS;

export const REST_PARS = /* glsl */ `
${REGIONS}
varying vec3 vRest; // rest coordinates, m
varying vec3 vRestN;
varying float vReg; // region code
varying vec3 vWPos; // world, m
`;

/**
 * The marks on a surface whose region code the shader knows as `region`. They stand in a loop of one turn because
 * software renderers step over a loop, but work through both sides of an if: a frame full of people without marks
 * takes them two thirds of the time.
 */
export const marksOn = (
  region: string,
  {
    DROP_BACK,
    IS_MARKED,
    IS_INSIDE,
  }: Record<'DROP_BACK' | 'IS_MARKED' | 'IS_INSIDE', string> = SKIN_STATEMENTS,
) => /* glsl */ `
  ${DROP_BACK}
  startMarks(diffuseColor.rgb, ${region});
  for (bool marked = ${IS_MARKED}; marked; marked = false) {
    shareNoises();
    openBurnt();
    shadeCutFace();
    shadeFarBlood();
    shadeWounds();
    shadeStains();
    bool hidden = buried();
    if (hidden && uOrgansDrawn) discard;
    if (${IS_INSIDE} || hidden) shadeInside();
    shadeChar();
  }
  diffuseColor.rgb = underwater(skinCol, vWPos);
`;

/** The same for a surface that bears none. */
export const bareOn = (region: string) => /* glsl */ `
  startMarks(diffuseColor.rgb, ${region});
  diffuseColor.rgb = underwater(skinCol, vWPos);
`;

/** The shaders' pieces, for other meshes that bear the same marks. */
export const SKIN_CHUNKS = {
  VERT_PARS: /* glsl */ `
    attribute float aReg;
    ${CUT_PARS}
    uniform float uFloorY;
    uniform vec4 uFloorBox;
    ${REST_PARS}`,
  VERT_BEGIN: /* glsl */ `
    ${REST_POINT}
    vRestN = normal;
    vReg = aReg;
  `,
  VERT_NEAR_PARS: `${MARK_TEXEL}${WOUND_KIND}${PART_REACH}${VERT_NEAR_PARS}`,
  VERT_NEAR,
  FRAG_NEAR_PARS,
  FRAG_PARS: `
    uniform float uSkinT;
    uniform bool uShowBlood;
    ${REST_PARS}${WATER_GLSL}${NOISE3}${MARK_TEXEL}${WOUND_KIND}${PART_REACH}${WOUND_FRAME}${DEFECT_EDGE}
    ${MARK_STATE}${WOUND_PARS}${STAIN_PARS}${INSIDE_PARS}`,
  FRAG_MARKS: marksOn('vReg'),
  FRAG_XRAY: /* glsl */ `
    float rim = 1.0 - abs(dot(normalize(vViewPosition), normalize(vNormal)));
    diffuseColor.a = opacity * (0.3 + 2.2 * rim * rim * rim);
    diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.75, 0.85, 0.95), 0.35);
  `,
} as const;
