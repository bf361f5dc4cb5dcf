// fittings.ts: what the game adds to the taser's model: the cartridge's ports with their flaps, and the bare electrodes
// behind it.

import {
  type Box3,
  BoxGeometry,
  CylinderGeometry,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  SphereGeometry,
  Vector3,
} from 'three';

const ALONG = Math.PI / 2;

export interface Front {
  parts: Object3D[]; // in the cartridge's frame
  top: Vector3; // its ports
  bottom: Vector3;
  showFlaps(on: boolean): void;
}

/** `box`: the cartridge's in the gun, `home`: where its middle lies along Z. */
export function cartridgeFront(box: Box3, home: number): Front {
  const size = box.getSize(new Vector3());
  const [w, h] = [size.x, size.y];
  const z = box.min.z - home; // the muzzle looks along -Z
  const top = new Vector3(0, 0.24 * h, z - 0.001);
  const bottom = new Vector3(0, -0.24 * h, z - 0.001);
  const plate = new Mesh(
    new BoxGeometry(0.78 * w, 0.86 * h, 0.0016),
    new MeshStandardMaterial({ color: 0x141416, roughness: 0.7 }),
  );
  plate.position.z = z - 0.0006;
  const black = new MeshBasicMaterial({ color: 0x050505 });
  const yellow = new MeshStandardMaterial({ color: 0xe8c21c, roughness: 0.55 });
  const flaps = [top, bottom].map((port) => {
    const flap = new Mesh(new BoxGeometry(0.62 * w, 0.36 * h, 0.0014), yellow);
    flap.position.copy(port).setZ(z - 0.0021);
    return flap;
  });
  const holes = [top, bottom].map((port) => {
    const hole = new Mesh(new CylinderGeometry(0.17 * w, 0.17 * w, 0.0012, 14), black);
    hole.rotation.x = ALONG;
    hole.position.copy(port).setZ(z - 0.0013);
    return hole;
  });
  return {
    parts: [plate, ...holes, ...flaps],
    top,
    bottom,
    showFlaps(on) {
      for (const flap of flaps) flap.visible = on;
    },
  };
}

export interface ShellFront {
  parts: Object3D[]; // in the gun's frame
  tips: [Vector3, Vector3];
  laser: Object3D;
}

/** Two pins in the gun's front, hidden while a cartridge is on, and the laser below it. */
export function electrodes(shell: Box3, cartridge: Box3): ShellFront {
  const w = cartridge.max.x - cartridge.min.x;
  const y = (cartridge.max.y + cartridge.min.y) / 2;
  const z = shell.min.z - 0.0005;
  const steel = new MeshStandardMaterial({ color: 0xb8bcc2, metalness: 0.9, roughness: 0.3 });
  const shape = new CylinderGeometry(0.0016, 0.0016, 0.004, 12);
  const tips: [Vector3, Vector3] = [new Vector3(-0.22 * w, y, z), new Vector3(0.22 * w, y, z)];
  const parts = tips.map((tip) => {
    const pin = new Mesh(shape, steel);
    pin.rotation.x = ALONG;
    pin.position.copy(tip).setZ(z + 0.0015);
    return pin;
  });
  const laser = new Mesh(
    new SphereGeometry(0.0018, 10, 8),
    new MeshBasicMaterial({ color: 0xff2010, toneMapped: false }),
  );
  laser.position.set(0, cartridge.min.y - 0.004, z);
  return { parts: [...parts, laser], tips, laser };
}
