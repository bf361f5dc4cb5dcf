// items.ts: what is found in a house and carried out as evidence. One shape for each kind, one material for all.

import { type BufferGeometry, Mesh, MeshStandardMaterial } from 'three';
import { once } from '../../core/once';
import { Kit } from '../../world/kit';

/**
 * EvidenceKind is derived from this list, so a new kind won't compile until NAMES and SHAPES have
 * it too. pickEvidence() deals from a shuffled copy, one kind per item, so the list must not get
 * shorter than MOST_EVIDENCE.
 */
export const EVIDENCE_KINDS = ['laptop', 'folder', 'phone', 'cash', 'drive', 'pistol'] as const;
export type EvidenceKind = (typeof EVIDENCE_KINDS)[number];

const NAMES: Readonly<Record<EvidenceKind, readonly [en: string, zh: string]>> = {
  laptop: ['Laptop', '筆電'],
  folder: ['Documents', '文件'],
  phone: ['Phone', '手機'],
  cash: ['Cash', '現金'],
  drive: ['Hard drive', '硬碟'],
  pistol: ['Bagged pistol', '證物袋手槍'],
};

/**
 * Number(false) is 0 and picks the English name, Number(true) is 1 and picks the Chinese one.
 */
export const evidenceName = (kind: EvidenceKind, zh: boolean): string => NAMES[kind][Number(zh)];

/**
 * Shared by all items, with colours taken from the vertices. Changing or disposing it for one mesh
 * affects all the others.
 */
const look = once(() => new MeshStandardMaterial({ vertexColors: true, roughness: 0.55, metalness: 0.05 }));
const shapes = new Map<EvidenceKind, BufferGeometry>();

/** Its origin is the middle of its base. */
export function evidenceMesh(kind: EvidenceKind): Mesh {
  // Built at the first request for a kind and then shared by its meshes, so a geometry mustn't be
  // altered or disposed for one item alone.
  const shape = shapes.get(kind) ?? SHAPES[kind](new Kit()).geometry();
  shapes.set(kind, shape);
  const mesh = new Mesh(shape, look());
  mesh.castShadow = mesh.receiveShadow = true;
  return mesh;
}

const BLACK = 0x1d1f22;
const GREY = 0x2b2e33;
const STEEL = 0xb8bcc0;
const RED = 0xb3161c;
const PAPER = 0xf4f4ef;

/**
 * Sizes are in metres and a box is placed by its middle: to stand on y = 0 it needs half its
 * height as y, as 0.009 for the laptop's base of 0.018.
 */
const SHAPES: Readonly<Record<EvidenceKind, (kit: Kit) => Kit>> = {
  laptop(kit) {
    // The lid's middle follows from this angle, the hinge at y 0.018, z -0.115 and half the lid's
    // height, 0.11: y = 0.018 + 0.11 cos 0.28 = 0.1237, z = -0.115 - 0.11 sin 0.28 = -0.1454.
    // Another angle needs new positions for lid and screen.
    const back = -0.28; // rad past upright
    kit
      .rbox(0.33, 0.018, 0.23, 0.008, GREY, 0, 0.009, 0)
      .box(0.29, 0.002, 0.11, 0x17191c, 0, 0.0185, -0.03)
      .box(0.09, 0.0015, 0.055, 0x33373c, 0, 0.0186, 0.068)
      .rbox(0.33, 0.22, 0.009, 0.006, GREY, 0, 0.1237, -0.1454, back)
      .box(0.3, 0.195, 0.001, 0x1d3f5c, 0, 0.1257, -0.1406, back)
      .cyl(0.006, 0.3, BLACK, 0, 0.018, -0.115, 0, 0, Math.PI / 2, 8);
    for (let r = 0; r < 4; r++) kit.box(0.27, 0.0015, 0.003, GREY, 0, 0.0198, -0.072 + 0.026 * r);
    return kit;
  },

  folder(kit) {
    kit.box(0.24, 0.006, 0.31, 0xc9a86b, 0, 0.003, 0);
    // Sheets are 0.0015 thick and rise by 0.0016, so no two faces coincide and flicker. The top
    // one ends at 0.01235, just under the cover, which begins at 0.0125.
    for (let i = 0; i < 4; i++) {
      const [x, y, z] = [0.006 * i - 0.006, 0.0068 + 0.0016 * i, 0.012 - 0.004 * i];
      kit.box(0.215, 0.0015, 0.28, i % 2 ? PAPER : 0xeaeae2, x, y, z, 0, 0.02 * (i - 1.5));
    }
    return kit
      .box(0.24, 0.004, 0.31, 0xd2b277, 0.004, 0.0145, -0.004, 0, -0.03)
      .box(0.07, 0.0042, 0.025, 0xd2b277, -0.06, 0.0145, -0.163)
      .box(0.11, 0.001, 0.03, RED, 0.02, 0.0168, 0.08, 0, 0.18)
      .box(0.006, 0.003, 0.045, STEEL, 0.09, 0.0175, -0.12);
  },

  phone: (kit) =>
    kit
      .rbox(0.075, 0.009, 0.155, 0.006, BLACK, 0, 0.0045, 0)
      .box(0.068, 0.001, 0.146, 0x0f1a24, 0, 0.0092, 0)
      .rbox(0.03, 0.003, 0.03, 0.004, GREY, 0.018, 0.0005, -0.055)
      .box(0.025, 0.003, 0.012, STEEL, 0.07, 0.0015, 0.04)
      .rbox(0.03, 0.025, 0.03, 0.005, 0xf2f2f0, -0.075, 0.0125, -0.05),

  cash(kit) {
    // x, y, z and yaw of each bundle. The third lies on the other two: 0.028 clears their paper
    // bands, which reach up to 0.02675.
    const bundles = [
      [0, 0, 0, 0.1],
      [0.07, 0, 0.02, -0.15],
      [0.03, 0.028, -0.01, 0.35],
    ];
    for (const [x, y, z, yaw] of bundles) {
      kit
        .box(0.156, 0.026, 0.066, 0x8e9c86, x, y + 0.013, z, 0, yaw)
        .box(0.158, 0.0262, 0.004, 0x7c8a74, x, y + 0.013, z, 0, yaw)
        .box(0.03, 0.0275, 0.0675, 0xe7d9a8, x, y + 0.013, z, 0, yaw);
    }
    return kit;
  },

  // The cable is a chain of segments, each starting where the last one ended and the final one
  // running into the plug at x = 0.17. Move a joint in both of its segments.
  drive: (kit) =>
    kit
      .rbox(0.08, 0.018, 0.12, 0.008, BLACK, 0, 0.009, 0, 0, 0.2)
      .box(0.05, 0.001, 0.003, 0x3a7bd5, -0.01, 0.0185, -0.049, 0, 0.2)
      .seg(0.02, 0.006, -0.065, 0.05, 0.006, -0.11, 0.005, BLACK)
      .seg(0.05, 0.006, -0.11, 0.11, 0.006, -0.12, 0.005, BLACK)
      .seg(0.11, 0.006, -0.12, 0.15, 0.006, -0.08, 0.005, BLACK)
      .seg(0.15, 0.006, -0.08, 0.17, 0.006, -0.03, 0.005, BLACK)
      .box(0.012, 0.006, 0.028, 0x8a9096, 0.17, 0.004, -0.008),

  /** On its side in a bag: the grip stands out across the slide. */
  pistol: (kit) =>
    kit
      .box(0.24, 0.004, 0.32, 0xdfe7ea, 0, 0.002, 0)
      .box(0.24, 0.0045, 0.025, RED, 0, 0.0025, -0.15)
      .box(0.1, 0.0045, 0.07, PAPER, 0.05, 0.0025, 0.1)
      .box(0.03, 0.028, 0.19, BLACK, -0.02, 0.018, -0.02)
      .box(0.1, 0.026, 0.042, 0x2a2c2f, 0.034, 0.017, 0.052, 0, -0.25)
      .torus(0.018, 0.004, BLACK, 0.012, 0.012, 0.012, Math.PI / 2, 0, 0, 10),
};
