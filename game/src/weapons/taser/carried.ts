// carried.ts: the taser in the hands of the police: whole, with a fresh cartridge.

import { Group, type Mesh, type Object3D, Vector3 } from 'three';
import { Kit } from '../../world/kit';

export interface CarriedTaser {
  readonly model: Object3D;
  readonly ports: readonly [top: Vector3, bottom: Vector3]; // in its frame
}

/** From the player's, before anything else hangs on it. `ports`: in the frame of the cartridge, which rests at `home`. */
export function carriedTaser(
  gun: Object3D,
  cartridge: Mesh,
  home: Vector3,
  ports: readonly [Vector3, Vector3],
): CarriedTaser {
  const model = new Group();
  for (const part of gun.children) if (part !== cartridge) model.add(part.clone());
  const fresh = cartridge.clone();
  fresh.position.copy(home);
  fresh.rotation.set(0, 0, 0);
  model.add(fresh);
  model.traverse((part) => {
    part.visible = true;
  });
  return { model, ports: [ports[0].clone().add(home), ports[1].clone().add(home)] };
}

/** Until the file has arrived. */
export function taserStandIn(): CarriedTaser {
  const model = new Kit()
    .rbox(0.028, 0.045, 0.16, 0.006, 0x26282b, 0, 0.012, -0.07)
    .rbox(0.026, 0.09, 0.045, 0.008, 0x1c1d1f, 0, -0.035, 0)
    .rbox(0.024, 0.05, 0.036, 0.004, 0xe7c11a, 0, 0.012, -0.165)
    .mesh({ roughness: 0.6 });
  return { model, ports: [new Vector3(0, 0.025, -0.185), new Vector3(0, 0, -0.185)] };
}
