// colours.ts: of a patrol car's equipment, and the roof that it stands on.

export const ALUMINIUM = 0x9aa0a6;
export const DARK = 0x1d1f22;
export const RUBBER = 0x0f1012;

export const ROOF = 1.452; // m, of a sedan
