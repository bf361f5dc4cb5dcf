// mark-texture.ts: where everything lies in the texture that tells a creature's shaders which marks its skin bears.
// One row of float RGBA texels, read by index. All points are rest coordinates, m.
//
//   texel          x y z              w
//   3i             wound's centre     radius of the opening; of a slit minus its half length
//   3i + 1         where blood runs   kind + 10 x dressing + soak + 100 x limb, see packKind
//   3i + 2         stain's radius, length of the run, seed;  dryness 0..1, or minus the flow while it flows
//   WAXIS0 + i     slit's long axis   half of its gape; of other wounds the skin's normal
//   SPLAT0 + 2j    splat's centre     its radius + 10 x limb
//   SPLAT0 + 2j+1  intensity, type, dryness, seed
//   PART0 + 2k     particle's centre  its radius + 10 x limb
//   PART0 + 2k+1   heat, soot, burnt through, 1 while it burns

export const MAX_WOUNDS = 128;
export const MAX_SPLATS = 64;
export const MAX_PARTS = 32;

export const SPLAT0 = 3 * MAX_WOUNDS;
export const PART0 = SPLAT0 + 2 * MAX_SPLATS;
export const WAXIS0 = PART0 + 2 * MAX_PARTS;
export const MARK_TEX_W = WAXIS0 + MAX_WOUNDS;

export const DRESSING = { none: 0, bandaid: 1, gauze: 2 } as const;

/** Kind, dressing, how full that is (0..1) and limb in one number. The soak stays below 0.95, clear of the kind. */
export function packKind(kind: number, dressing: number, soak: number, limb: number): number {
  return kind + 10 * dressing + (dressing > 0 ? Math.min(0.95, 0.95 * soak) : 0) + 100 * limb;
}
