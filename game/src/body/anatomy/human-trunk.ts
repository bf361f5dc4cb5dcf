// human-trunk.ts: the inside of a person's head, neck and trunk.
// What lies in the rib cage rides on the chest bone, so that a bending waist never pushes it out below the ribs.

import { B } from '../skeleton/bones';
import { artery, bone, cord, INSIDE, mirrored, nerve, organ, p, shell, vein } from './authoring';
import { COLON_PTS, COLON_R, ESO_PTS } from './centrelines';
import { COLORS, type StructSource } from './structures';

// Around the lungs the colour follows the oxygen in the blood, not the kind of vessel.
const SPENT = { ...INSIDE, color: COLORS.vein };
/**
 * Takes the place of INSIDE for the two pulmonary veins, which bring blood back from the lungs.
 * The colour stands after the spread, so it wins over one that INSIDE might hold. Only the colour
 * differs: the records still come from vein() and keep the rest of INSIDE.
 */
const FRESH = { ...INSIDE, color: COLORS.artery };

/**
 * Each builder returns a list, with one record for each stretch between neighbouring points, so it
 * is spread even where it yields a single record. One point alone, as for the eye, gives a ball
 * without a second end and with length 0. Of a pair only the left one is written: mirrored() adds
 * the right one, with its name, x and side turned over. The jaw ends at x = 0, so its halves meet
 * at the chin. Four records on the midline and three pairs make ten, which is why NECK starts at
 * index 10 of the finished list.
 */
export const HEAD: readonly StructSource[] = [
  ...shell('skull', B.HEAD, [p(0, 1.67, 0.03), p(0, 1.67, -0.02)], 0.072, 1, { shape: 'skull' }),
  ...organ('brain', B.HEAD, [p(0, 1.677, 0.028), p(0, 1.68, -0.016)], 0.061, COLORS.brain, {
    shape: 'brain',
    clear: true,
  }),
  ...organ(
    'cerebellum',
    B.HEAD,
    [p(-0.025, 1.627, -0.046), p(0.025, 1.627, -0.046)],
    0.021,
    COLORS.cerebellum,
    { shape: 'cerebellum' },
  ),
  ...organ('brainstem', B.HEAD, [p(0, 1.64, -0.014), p(0, 1.585, -0.031)], 0.012, COLORS.brainstem, {
    shape: 'brainstem',
  }),
  ...mirrored([
    ...nerve('optic_l', B.HEAD, [p(0.029, 1.659, 0.067), p(0.005, 1.645, 0.034)], 0.0022, 'optic', 1),
    ...bone('jaw_l', B.HEAD, [p(0.05, 1.58, -0.002), p(0, 1.556, 0.068)], 0.009, 0.4, {
      side: 1,
      sdf: 'jaw',
    }),
    ...organ('eye_l', B.HEAD, [p(0.031, 1.66, 0.08)], 0.012, COLORS.eye),
  ]),
];

/**
 * The cord lies at most 2 mm behind the axis of the spine and has a radius of 7.5 mm, so it stays
 * within the 17 mm of the bone, and whatever comes from the side meets bone first. Its two parts
 * share the point at y = 1.525, which leaves no gap between them. Carotid and jugular go without
 * INSIDE, unlike the great vessels of the chest. The jugular ends where the subclavian vein ends
 * and the brachiocephalic vein begins, at (0.03, 1.44, 0.036): whoever moves one of the three
 * moves them all.
 */
export const NECK: readonly StructSource[] = [
  ...bone('spine_c', B.NECK, [p(0, 1.585, -0.03), p(0, 1.47, -0.045)], 0.017, 0.6, {
    spine: 'c',
    shape: 'vert',
  }),
  ...cord('cord_c_high', B.NECK, [p(0, 1.585, -0.032), p(0, 1.525, -0.039)], 0.0075, 'c_high'),
  ...cord('cord_c_low', B.NECK, [p(0, 1.525, -0.039), p(0, 1.466, -0.046)], 0.0075, 'c_low'),
  ...organ('trachea', B.NECK, [p(0, 1.555, 0.03), p(0, 1.44, 0.036)], 0.011, COLORS.trachea, {
    shape: 'ringed',
  }),
  ...mirrored([
    ...artery('carotid_l', B.NECK, [p(0.026, 1.45, 0.02), p(0.022, 1.57, 0.02)], 0.0045, 22),
    ...vein('jugular_l', B.NECK, [p(0.036, 1.57, 0.008), p(0.03, 1.44, 0.036)], 0.006, 9),
  ]),
];

/**
 * Where bones or radii come as a list, there is one for each stretch, so one fewer than the
 * points. Spine and cord both pass from the chest bone to the one below at y = 1.17, so that they
 * bend at the same place. Both brachiocephalic veins are written out because they end on the vena
 * cava at x = -0.022, and a mirrored left one would end at +0.022. The map has to follow
 * mirrored(), since there is no lung_r before it: both lungs come out with a radius of 0.056, and
 * the right one is then raised to 0.061.
 */
export const CHEST: readonly StructSource[] = [
  ...bone('sternum', B.CHEST, [p(0, 1.445, 0.093), p(0, 1.215, 0.113)], 0.016, 0.5, {
    shape: 'flat',
    sdf: 'sternum',
  }),
  ...bone(
    'spine_t',
    [B.CHEST, B.CHEST, B.SPINE],
    [p(0, 1.466, -0.05), p(0, 1.28, -0.07), p(0, 1.17, -0.075), p(0, 1.12, -0.076)],
    [0.02, 0.021, 0.021],
    0.7,
    { spine: 't', shape: 'vert' },
  ),
  ...cord(
    'cord_t',
    [B.CHEST, B.CHEST, B.SPINE],
    [p(0, 1.466, -0.052), p(0, 1.28, -0.072), p(0, 1.17, -0.077), p(0, 1.12, -0.078)],
    0.0065,
    't',
  ),
  ...organ('heart', B.CHEST, [p(-0.002, 1.322, 0.018), p(0.036, 1.268, 0.048)], 0.039, COLORS.heart, {
    bleed: 70,
    internal: true,
    shape: 'heart',
    sdf: 'heart',
  }),
  ...artery(
    'aorta',
    B.CHEST,
    [p(0.004, 1.352, 0.035), p(0.004, 1.392, 0.03), p(0.022, 1.38, -0.03), p(0.017, 1.25, -0.036)],
    [0.013, 0.013, 0.012],
    90,
    INSIDE,
  ),
  ...artery('pulm_trunk', B.CHEST, [p(0.012, 1.322, 0.05), p(0.02, 1.37, 0.036)], 0.012, 60, SPENT),
  ...artery('brachio_tr', B.CHEST, [p(0.004, 1.392, 0.03), p(-0.016, 1.428, 0.03)], 0.0065, 40, INSIDE),
  ...vein('vena_cava', B.CHEST, [p(-0.022, 1.405, 0.02), p(-0.022, 1.29, 0.02)], 0.011, 30, INSIDE),
  ...vein('brachioceph_v_l', B.CHEST, [p(0.03, 1.44, 0.036), p(-0.022, 1.405, 0.02)], 0.0075, 18, INSIDE),
  ...artery('pulm_a_l', B.CHEST, [p(0.02, 1.37, 0.036), p(0.052, 1.338, 0.002)], 0.0075, 35, SPENT),
  ...vein('pulm_v_l', B.CHEST, [p(0.054, 1.312, -0.01), p(0.012, 1.312, 0.004)], 0.0055, 20, FRESH),
  ...vein('brachioceph_v_r', B.CHEST, [p(-0.03, 1.44, 0.036), p(-0.022, 1.405, 0.02)], 0.0075, 18, INSIDE),
  ...artery(
    'pulm_a_r', // behind the ascending aorta
    B.CHEST,
    [p(0.02, 1.37, 0.036), p(0, 1.362, 0.01), p(-0.052, 1.338, 0.002)],
    0.0075,
    35,
    SPENT,
  ),
  ...vein('pulm_v_r', B.CHEST, [p(-0.054, 1.312, -0.01), p(-0.012, 1.312, 0.004)], 0.0055, 20, FRESH),
  ...mirrored([
    ...organ('lung_l', B.CHEST, [p(0.078, 1.43, -0.006), p(0.088, 1.262, 0.002)], 0.056, COLORS.lung, {
      bleed: 4,
      internal: true,
      side: 1,
      shape: 'lung',
      sdf: 'lung',
    }),
    ...bone('clavicle_l', B.CHEST, [p(0.027, 1.449, 0.086), p(0.155, 1.455, 0)], 0.009, 0.4),
    ...bone('scapula_l', B.CHEST, [p(0.075, 1.425, -0.1), p(0.1, 1.298, -0.095)], 0.012, 0.35, {
      side: 1,
      shape: 'flat',
      sdf: 'scapula',
    }),
    ...bone('scapula_l', B.CHEST, [p(0.15, 1.41, -0.078), p(0.1, 1.298, -0.095)], 0.01, 0.35, {
      side: 1,
      shape: 'flat',
      sdf: 'scapula',
    }),
    ...artery('subclavian_l', B.CHEST, [p(0.02, 1.43, 0.035), p(0.16, 1.425, -0.005)], 0.005, 18),
    ...vein('subclavian_v_l', B.CHEST, [p(0.158, 1.432, 0.008), p(0.03, 1.44, 0.036)], 0.0055, 8),
    ...nerve('plexus_l', B.CHEST, [p(0.04, 1.47, -0.02), p(0.165, 1.415, -0.03)], 0.009, 'plexus', 1),
  ]).map((s) => (s.id === 'lung_r' ? { ...s, r: 0.061 } : s)), // the heart takes room from the left lung
];

/** Diaphragm, upper abdomen and lumbar spine. */
export const ABDOMEN: readonly StructSource[] = [
  ...organ('diaphragm', B.CHEST, [p(-0.075, 1.25, -0.005), p(0.075, 1.238, -0.005)], 0.022, 0xa8463e, {
    bleed: 3,
    internal: true,
    sdf: 'diaphragm',
  }),
  ...organ('liver', B.CHEST, [p(-0.092, 1.16, 0.002), p(0.035, 1.19, 0.04)], 0.054, COLORS.liver, {
    bleed: 14,
    internal: true,
    shape: 'liver',
    sdf: 'liver',
  }),
  ...organ('stomach', B.CHEST, [p(0.076, 1.19, 0.026), p(0.01, 1.138, 0.056)], 0.036, COLORS.stomach, {
    bleed: 3,
    internal: true,
    shape: 'stomach',
  }),
  ...organ(
    'duodenum',
    B.SPINE,
    [
      p(-0.01, 1.126, 0.06),
      p(-0.032, 1.11, 0.042),
      p(-0.05, 1.088, 0.026),
      p(-0.042, 1.062, 0.022),
      p(-0.01, 1.057, 0.024),
      p(0.022, 1.068, 0.022),
    ],
    0.0115,
    0xd39a78,
    { bleed: 2, internal: true, organ: 'intestine', shape: 'gut' },
  ),
  ...organ('spleen', B.CHEST, [p(0.108, 1.182, -0.052), p(0.11, 1.132, -0.04)], 0.026, COLORS.spleen, {
    bleed: 10,
    internal: true,
    sdf: 'spleen',
  }),
  ...organ('pancreas', B.SPINE, [p(-0.035, 1.11, 0.005), p(0.085, 1.125, -0.005)], 0.014, COLORS.pancreas, {
    bleed: 5,
    internal: true,
  }),
  ...organ('kidney_l', B.SPINE, [p(0.06, 1.115, -0.068), p(0.066, 1.06, -0.07)], 0.026, COLORS.kidney, {
    bleed: 7,
    internal: true,
    side: 1,
    shape: 'bean',
  }),
  ...organ('kidney_r', B.SPINE, [p(-0.06, 1.1, -0.068), p(-0.066, 1.045, -0.07)], 0.026, COLORS.kidney, {
    bleed: 7,
    internal: true,
    side: -1,
    shape: 'bean',
  }),
  ...artery(
    'aorta_abd',
    B.SPINE,
    [p(0.016, 1.25, -0.036), p(0.0134, 1.09, -0.0258), p(0.012, 1, -0.02)],
    0.01,
    60,
    INSIDE,
  ),
  ...vein('vena_cava', B.SPINE, [p(-0.022, 1.25, -0.03), p(-0.022, 1, -0.015)], 0.012, 25, INSIDE),
  ...mirrored([
    ...artery('renal_l', B.SPINE, [p(0.012, 1.09, -0.034), p(0.05, 1.088, -0.06)], 0.0035, 12, INSIDE),
  ]),
  ...vein(
    'renal_v_l',
    B.SPINE,
    [p(0.044, 1.084, -0.06), p(0.013, 1.082, -0.01), p(-0.02, 1.08, -0.02)],
    0.0045,
    8,
    INSIDE,
  ),
  ...vein('renal_v_r', B.SPINE, [p(-0.044, 1.07, -0.06), p(-0.022, 1.075, -0.022)], 0.0045, 8, INSIDE),
  ...vein('hepatic_v', B.CHEST, [p(-0.052, 1.168, 0.006), p(-0.022, 1.205, -0.026)], 0.006, 10, INSIDE),
  ...bone('spine_l', B.SPINE, [p(0, 1.12, -0.076), p(0, 0.99, -0.07)], 0.022, 0.8, {
    spine: 'l',
    shape: 'vert',
  }),
  ...cord('cord_l', B.SPINE, [p(0, 1.12, -0.078), p(0, 1.075, -0.076)], 0.006, 'l'),
  ...nerve('cauda', B.SPINE, [p(0, 1.075, -0.076), p(0, 0.99, -0.071)], 0.008, 'cauda', 0),
];

/**
 * Five records make up the one pelvis: the piece on the midline, and two on each side. All name
 * the same field, which covers both halves in a box from x = -0.16 to 0.16, so none of them
 * carries a side; a side of -1 would give the same shape a second key in the baked table. The
 * iliac veins start just across the midline, the left one at x = -0.004 and its mirror image at
 * +0.004, so with a radius of 7 mm they overlap at the top.
 */
export const PELVIS: readonly StructSource[] = [
  ...organ('intestine', B.PELVIS, [p(-0.058, 1.028, 0.04), p(0.058, 1.028, 0.04)], 0.056, COLORS.intestine, {
    bleed: 2,
    internal: true,
    shape: 'coil',
    packed: true,
    avoid: 'small',
    face: 'front',
  }),
  ...organ('bladder', B.PELVIS, [p(0, 0.928, 0.028)], 0.025, COLORS.bladder, { bleed: 1.5, internal: true }),
  ...bone('pelvis', B.PELVIS, [p(0, 1, -0.072), p(0, 0.9, -0.09)], 0.028, 0.8, {
    pelvis: true,
    shape: 'flat',
    sdf: 'pelvis',
  }),
  ...mirrored([
    ...bone('pelvis', B.PELVIS, [p(0.112, 1.01, -0.02), p(0.084, 0.925, 0.018)], 0.034, 0.8, {
      pelvis: true,
      shape: 'flat',
      sdf: 'pelvis',
    }),
    ...bone('pelvis', B.PELVIS, [p(0.07, 0.925, 0.04), p(0.012, 0.9, 0.066)], 0.013, 0.6, {
      pelvis: true,
      sdf: 'pelvis',
    }),
    ...artery(
      'iliac_l',
      B.PELVIS,
      [p(0.01, 0.995, -0.02), p(0.064, 0.948, 0.05), p(0.075, 0.905, 0.055)],
      0.0065,
      25,
      INSIDE,
    ),
    ...vein(
      'iliac_v_l',
      B.PELVIS,
      [p(-0.004, 0.995, -0.012), p(0.05, 0.944, 0.044), p(0.064, 0.905, 0.05)],
      0.007,
      12,
      INSIDE,
    ),
  ]),
];

/** Digestive and urinary tract, glands, and the vessels between them. */
export const GUT_AND_GLANDS: readonly StructSource[] = [
  ...organ('esophagus', [B.NECK, B.CHEST, B.SPINE, B.SPINE], ESO_PTS, 0.0075, 0xc98c76, {
    bleed: 2,
    internal: true,
    shape: 'gut',
  }),
  ...mirrored([
    ...organ('thyroid', B.NECK, [p(0.012, 1.492, 0.036), p(0.022, 1.468, 0.028)], 0.0075, 0x9a3b30, {
      bleed: 4,
    }),
  ]),
  ...organ('adrenal_l', B.SPINE, [p(0.056, 1.147, -0.068)], 0.009, 0xc9a050, { bleed: 2.5, internal: true }),
  ...organ('adrenal_r', B.SPINE, [p(-0.056, 1.132, -0.068)], 0.009, 0xc9a050, { bleed: 2.5, internal: true }),
  ...organ('gallbladder', B.CHEST, [p(-0.06, 1.128, 0.03), p(-0.052, 1.106, 0.064)], 0.011, 0x4d7a3a, {
    bleed: 1,
    internal: true,
  }),
  ...mirrored([
    ...organ(
      'ureter_l',
      [B.SPINE, B.SPINE, B.PELVIS],
      [p(0.05, 1.068, -0.06), p(0.05, 1.05, -0.062), p(0.045, 1, -0.04), p(0.016, 0.938, 0.016)],
      0.0025,
      0xd8c27a,
      { bleed: 0.5, internal: true, organ: 'ureter', shape: 'gut' },
    ),
  ]),
  ...colon(),
  ...organ('appendix', B.PELVIS, [p(-0.056, 0.983, 0.032), p(-0.044, 0.961, 0.028)], 0.004, 0xc98f6e, {
    bleed: 0.5,
    internal: true,
    organ: 'colon',
    shape: 'gut',
  }),
  ...artery('mesenteric', B.SPINE, [p(0.013, 1.085, -0.022), p(0, 1.03, 0.035)], 0.003, 9, INSIDE),
  ...vein(
    'splenic_v',
    B.SPINE,
    [p(0.088, 1.138, -0.03), p(0.04, 1.118, -0.014), p(-0.012, 1.075, 0)],
    0.004,
    5,
    INSIDE,
  ),
  ...vein('smv', B.SPINE, [p(0.004, 1.022, 0.04), p(-0.012, 1.075, 0)], 0.004, 5, INSIDE),
  ...vein('portal', B.SPINE, [p(-0.012, 1.075, 0), p(-0.05, 1.135, 0.03)], 0.0055, 7, INSIDE),
];

/**
 * These two records stand at 426 and 427, after the glands. Moved into HEAD they would shift the
 * index of everything between, and the test of the order would fail. The side matters here, since
 * the mesh is made for one cheek at a time: for the right one, with side -1, sdfSpec turns the box
 * from x = 0.025..0.08 into -0.08..-0.025.
 */
export const CHEEKBONES: readonly StructSource[] = [
  ...mirrored([
    ...bone('zygoma_l', B.HEAD, [p(0.046, 1.641, 0.06), p(0.071, 1.64, 0.006)], 0.0055, 0.3, {
      side: 1,
      sdf: 'zygoma',
    }),
  ]),
];

/**
 * Builds the large bowel as one chain of nine stretches and then marks each with the kind of wall
 * it has. The marking goes by position alone, so COLON_PTS must keep its order, with the rectum as
 * the last stretch.
 */
function colon(): StructSource[] {
  // One bone for each stretch: the first rides on the pelvis, the next five on the spine and the
  // last three on the pelvis again. Nine bones go with ten points, so a point added to COLON_PTS
  // needs a bone at the same place in this list.
  const on = [B.PELVIS, ...[B.SPINE, B.SPINE, B.SPINE, B.SPINE, B.SPINE], ...[B.PELVIS, B.PELVIS, B.PELVIS]];
  // Without "as const" the type of shape would widen from 'gut' to any string.
  const traits = { bleed: 2, internal: true, shape: 'gut' } as const;
  const parts = organ('colon', on, COLON_PTS, COLON_R, 0xc98f6e, traits);
  // With nine parts, 0 to 7 get haustra true and part 8 gets false. The flag is written on every
  // part, as a plain false and not left out, and on copies, so the records from organ() stay as
  // they were.
  return parts.map((part, i) => ({ ...part, haustra: i < parts.length - 1 })); // the rectum's wall is smooth
}
