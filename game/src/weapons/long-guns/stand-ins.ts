// stand-ins.ts: plain shapes of the long guns, held until their model files have arrived.

import { type Mesh, Vector3 } from 'three';
import { Kit, type KitMeshOptions } from '../../world/kit';
import { GunModel, type GunModelData, type MovingMesh } from './model-data';

/**
 * As the first of a cylinder's three angles it lays it along z, as for barrels; as the third it
 * lays it along x, across the gun, as for the rivets.
 */
const ALONG = Math.PI / 2; // turns a cylinder along the barrel
const GRIP = -0.32; // rad that a pistol grip leans

/**
 * What keeps its place in the gun goes into one Kit and becomes one mesh; the magazine is a mesh
 * of its own, so that moveReload can drop it. The muzzle points to -z.
 */
export function akModel(): GunModel {
  const steel = 0x24262a;
  const dark = 0x17181b;
  const wood = 0x7a3f1d;
  const darkWood = 0x5e2f15;
  const body = new Kit()
    .rbox(0.042, 0.052, 0.27, 0.006, steel, 0, 0, -0.04) // receiver
    .rbox(0.04, 0.02, 0.24, 0.009, steel, 0, 0.034, -0.045) // and its cover
    .box(0.004, 0.02, 0.14, dark, 0.022, 0.006, -0.02) // selector
    .box(0.006, 0.012, 0.04, dark, 0.024, 0.02, -0.14) // charging handle
    .cyl(0.006, 0.012, dark, 0.03, 0.02, -0.12, 0, 0, ALONG, 8)
    .rbox(0.03, 0.014, 0.05, 0.004, steel, 0, -0.03, 0.02) // trigger guard
    .box(0.004, 0.02, 0.004, dark, 0, -0.03, 0.02)
    .rbox(0.028, 0.03, 0.06, 0.004, steel, 0, 0.042, -0.175) // rear sight
    .box(0.02, 0.006, 0.06, dark, 0, 0.06, -0.17, 0.08)
    .rbox(0.05, 0.036, 0.19, 0.012, wood, 0, -0.008, -0.3) // handguard
    .cyl(0.009, 0.2, steel, 0, 0.026, -0.3, ALONG, 0, 0, 10) // gas tube
    .rbox(0.034, 0.024, 0.15, 0.01, darkWood, 0, 0.024, -0.28)
    .cyl(0.0085, 0.24, steel, 0, 0.006, -0.52, ALONG, 0, 0, 12) // barrel
    .rbox(0.024, 0.04, 0.03, 0.005, steel, 0, 0.02, -0.43) // gas block
    .rbox(0.022, 0.03, 0.026, 0.004, steel, 0, 0.02, -0.58) // front sight
    .box(0.003, 0.03, 0.003, dark, 0, 0.045, -0.58)
    .cyl(0.011, 0.035, dark, 0, 0.006, -0.66, ALONG, 0, 0, 12) // muzzle brake
    .cone(0.011, 0.007, 0.012, dark, 0, 0.006, -0.683, -ALONG, 0, 0, 12)
    .rbox(0.03, 0.1, 0.042, 0.01, darkWood, 0, -0.07, 0.075, GRIP)
    .rbox(0.036, 0.075, 0.27, 0.012, wood, 0, -0.035, 0.23, 0.2) // stock
    .rbox(0.038, 0.1, 0.012, 0.004, steel, 0, -0.07, 0.36, 0.2);
  // Ribs across the cover, from z = -0.12 to 0. The cover ends at y = 0.044 and they reach 0.0465,
  // so 2.5 mm stand out.
  for (let i = 0; i < 5; i++) body.box(0.041, 0.003, 0.006, dark, 0, 0.045, -0.12 + 0.03 * i);
  for (const [y, z] of [
    [-0.018, -0.13],
    [-0.018, 0.04],
    [0.012, 0.06],
  ]) {
    // 44 mm long in a receiver 42 mm wide: one cylinder shows a head of 1 mm on either side.
    body.cyl(0.003, 0.044, 0x3a3c40, 0, y, z, 0, 0, ALONG, 6); // rivets
  }
  // Bands over the two ends of the handguard, which runs from z = -0.205 to -0.395.
  for (const z of [-0.2, -0.4]) body.box(0.046, 0.008, 0.012, steel, 0, -0.008, z);
  for (const z of [-0.572, -0.588]) body.box(0.022, 0.03, 0.004, steel, 0, 0.045, z); // around the post
  // It has no `home`, so placeMagazine falls back on its own y = -0.02 and z = -0.1. The place
  // here must stay equal to those, or the magazine jumps.
  const mag = part(bananaMagazine(), { roughness: 0.55, metalness: 0.2 }, 0, -0.02, -0.1);
  return gun('ak', body, { roughness: 0.5, metalness: 0.35 }, [mag], {
    muzzle: new Vector3(0, 0.006, -0.69),
    sightRear: new Vector3(0, 0.063, -0.17),
    sightFront: new Vector3(0, 0.06, -0.58),
    mag,
  });
}

/** Slices along an arc that bends to the muzzle. */
function bananaMagazine(): Kit {
  const kit = new Kit();
  const radius = 0.5; // m
  // Each step is 0.5 * 0.028 = 14 mm of arc and each slice 20 mm high, so neighbours overlap and
  // leave no gap. The last one, at a = 0.308, lies about 0.157 m down and 0.024 m ahead.
  for (let i = 0; i < 12; i++) {
    const a = 0.028 * i;
    const y = -radius * Math.sin(a) - 0.005;
    const z = -radius * (1 - Math.cos(a));
    kit.rbox(0.028, 0.02, 0.058, 0.004, 0x8a3f22, 0, y, z, a);
    // Ribs on slices 1, 4, 7 and 10, 1 mm proud at the sides but shorter than the slice from front
    // to back.
    if (i % 3 === 1) kit.box(0.03, 0.006, 0.048, 0x6e311a, 0, y, z, a);
  }
  return kit;
}

/**
 * The tube magazine belongs to the body, and no `mag` is handed on, so moveReload has none to
 * drop.
 */
export function shotgunModel(): GunModel {
  const steel = 0x1b1d20;
  const polymer = 0x151515;
  const detail = 0x3a3c40;
  const body = new Kit()
    .rbox(0.044, 0.066, 0.22, 0.008, steel, 0, 0, -0.02) // receiver
    .box(0.002, 0.024, 0.07, detail, 0.022, 0.012, -0.04) // ejection port
    .rbox(0.03, 0.012, 0.05, 0.004, steel, 0, -0.04, 0.03) // trigger guard
    .box(0.006, 0.006, 0.02, detail, 0.023, -0.02, -0.02) // safety
    .cyl(0.0115, 0.5, steel, 0, 0.014, -0.38, ALONG, 0, 0, 14) // barrel
    .box(0.008, 0.006, 0.5, 0x2a2c30, 0, 0.027, -0.38) // rib
    .sphere(0.0035, 0xd8d8d8, 0, 0.033, -0.625, 8) // bead
    .cyl(0.0105, 0.4, steel, 0, -0.018, -0.33, ALONG, 0, 0, 12) // magazine
    .cyl(0.013, 0.03, steel, 0, -0.018, -0.54, ALONG, 0, 0, 12)
    .rbox(0.03, 0.095, 0.042, 0.01, polymer, 0, -0.07, 0.075, GRIP)
    .rbox(0.038, 0.078, 0.27, 0.014, polymer, 0, -0.035, 0.22, 0.17) // stock
    .rbox(0.042, 0.1, 0.03, 0.01, 0x0c0c0c, 0, -0.06, 0.36, 0.17);
  // Built around its own origin; part() then puts it round the magazine tube, and moving the mesh
  // moves the grooves with it.
  const foreEnd = new Kit().rbox(0.05, 0.05, 0.16, 0.018, polymer);
  for (let i = 0; i < 7; i++) foreEnd.box(0.052, 0.052, 0.006, 0x222222, 0, 0, -0.06 + 0.02 * i); // grooves
  const pump = part(foreEnd, { roughness: 0.8, metalness: 0.1 }, 0, -0.012, -0.3);
  return gun('shotgun', body, { roughness: 0.5, metalness: 0.4 }, [pump], {
    muzzle: new Vector3(0, 0.014, -0.63),
    sightRear: new Vector3(0, 0.035, -0.08),
    sightFront: new Vector3(0, 0.036, -0.625),
    pump,
  });
}

export function barrettModel(): GunModel {
  const steel = 0x2c2d30;
  const dark = 0x151617;
  const body = new Kit()
    .rbox(0.05, 0.075, 0.62, 0.008, steel, 0, 0, -0.12) // receiver
    .box(0.03, 0.012, 0.5, dark, 0, 0.044, -0.15) // rail
    .rbox(0.04, 0.1, 0.045, 0.01, dark, 0, -0.08, 0.06, -0.3) // grip
    .rbox(0.045, 0.09, 0.3, 0.01, steel, 0, -0.01, 0.33) // stock
    .cyl(0.022, 0.36, dark, 0, 0.09, -0.07, ALONG, 0, 0, 14) // scope
    .cyl(0.014, 0.03, dark, 0, 0.12, -0.07, 0, 0, 0, 10);
  // Also around its own origin: set at z = -0.68, the tube ends at -0.98 and the brake at -1.005,
  // just short of the muzzle point.
  const tube = new Kit()
    .cyl(0.012, 0.6, dark, 0, 0, 0, ALONG, 0, 0, 12)
    .rbox(0.05, 0.035, 0.07, 0.008, dark, 0, 0, -0.29); // muzzle brake
  const box = new Kit().rbox(0.03, 0.12, 0.09, 0.006, steel);
  const barrel = atHome(part(tube, { roughness: 0.45, metalness: 0.45 }, 0, 0.01, -0.68));
  // Without a home this magazine would be put where the AK's sits, since placeMagazine's fallbacks
  // are that gun's.
  const mag = atHome(part(box, { roughness: 0.55, metalness: 0.3 }, 0, -0.09, -0.06));
  return gun('barrett', body, { roughness: 0.55, metalness: 0.35 }, [barrel, mag], {
    muzzle: new Vector3(0, 0.01, -1.02),
    sightRear: new Vector3(0, 0.09, 0), // the scope's axis
    sightFront: new Vector3(0, 0.09, -0.3),
    aimBack: 0.3,
    hip: [0.17, -0.23, -0.46],
    barrel,
    mag,
  });
}

/** Nothing to see, but it aims and fires: for guns whose shape comes out of a file only. `length` in m. */
export function glbPending(length: number): GunModel {
  // `length` must be more than 0.05, or the front sight would lie behind the rear one. With no
  // `mag` or `bolt`, moveReload moves only the pose.
  return new GunModel('pending', {
    glb: true,
    muzzle: new Vector3(0, 0.02, -length),
    sightRear: new Vector3(0, 0.05, -0.05),
    sightFront: new Vector3(0, 0.05, -length),
  });
}

/**
 * A moving part must come in twice as the same mesh: in `parts` to be drawn, and in `data` to be
 * found by what moves it.
 */
function gun(
  name: string,
  body: Kit,
  look: KitMeshOptions,
  parts: readonly Mesh[],
  data: GunModelData,
): GunModel {
  return new GunModel(name, data).add(body.mesh(look), ...parts);
}

function part(kit: Kit, look: KitMeshOptions, x: number, y: number, z: number): MovingMesh {
  const mesh = kit.mesh(look);
  mesh.position.set(x, y, z);
  return mesh;
}

/**
 * Call it after the mesh has its place, as part() sees to. The copy matters: placeMagazine changes
 * `position` in place and measures from `home`, so a shared vector would let the magazine sink
 * further with every frame of the drop.
 */
function atHome(mesh: MovingMesh): MovingMesh {
  mesh.userData.home = mesh.position.clone();
  return mesh;
}
