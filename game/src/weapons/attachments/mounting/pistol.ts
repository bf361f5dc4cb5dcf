// pistol.ts: puts the chosen parts on the pistol, whose model lies along +X in units of its own. Parts are built in
// metres along -Z: two groups, one on the frame and one on the slide, turn and enlarge them.

import { Group, type Object3D, Quaternion, type Vector3 } from 'three';
import type { Lens } from '../../long-guns/model-data';
import type { PistolParts } from '../../pistol/model';
import type { Viewmodel } from '../../viewmodel';
import { GUN_OPTS, type Selection } from '../offer';
import { buildLaser, buildLight, CLAMP_TOP } from '../parts/housings';
import { buildMuzzle } from '../parts/muzzles';
import { buildOptic } from '../parts/optics';
import { asHeld, takeOff } from '../parts/part-mesh';

/** What is mounted, and how the bare pistol was. */
export interface PistolMount {
  k: number; // units of the model in a metre
  wrap: Group; // on the frame
  slideWrap: Group;
  muzzle0: Vector3;
  rear0: Vector3;
  front0: Vector3;
  railY: number; // underside of the rail
  lens: Lens | null;
  light: Group | null;
  laser: Group | null;
}

const SIGHT_TO_MUZZLE = 0.16; // m
const DUST_COVER = 0.04; // m behind the muzzle
const MILLED = 0.006; // m that an optic sinks into the slide
const BEFORE_SIGHT = 0.006; // m
const NOSE = 0.006; // m that a lamp stays behind the muzzle

export function mountPistol(
  vm: Viewmodel,
  parts: PistolParts,
  mount: PistolMount | null,
  sel: Selection,
): PistolMount {
  const m = mount ?? measure(parts);
  const { k, wrap, slideWrap, muzzle0, rear0, front0 } = m;
  takeOff([...wrap.children, ...slideWrap.children]);
  parts.muzzle.copy(muzzle0);
  parts.sightRear.copy(rear0);
  parts.sightFront.copy(front0);
  m.lens = m.light = m.laser = null;

  const device = buildMuzzle(sel.muzzle, GUN_OPTS.get('pistol')?.bore ?? 0, 'pistol');
  vm.noFlash = sel.muzzle === 'suppressor';
  if (device) {
    wrap.add(at(m, device.obj, muzzle0.x, muzzle0.y));
    parts.muzzle.x += device.len * k;
  }
  if (sel.optic === 'reddot') mountDot(m, parts);
  if (sel.under === 'light') m.light = underRail(m, buildLight());
  if (sel.under === 'laser') m.laser = underRail(m, buildLaser());
  asHeld(wrap);
  asHeld(slideWrap);
  fitPoses(vm, parts, m);
  return m;
}

function measure({ muzzle, sightRear, sightFront, lower }: PistolParts): PistolMount {
  const k = (muzzle.x - sightRear.x) / SIGHT_TO_MUZZLE;
  const wrapper = () => {
    const group = new Group();
    group.rotation.y = -Math.PI / 2; // -Z to +X
    group.scale.setScalar(k);
    return group;
  };
  const position = lower.geometry.getAttribute('position');
  let railY = Number.POSITIVE_INFINITY;
  for (let i = 0; i < position.count; i++) {
    if (position.getX(i) > muzzle.x - DUST_COVER * k) railY = Math.min(railY, position.getY(i));
  }
  return {
    k,
    wrap: wrapper(),
    slideWrap: wrapper(),
    muzzle0: muzzle.clone(),
    rear0: sightRear.clone(),
    front0: sightFront.clone(),
    railY: Number.isFinite(railY) ? railY : muzzle.y - 0.02 * k,
    lens: null,
    light: null,
    laser: null,
  };
}

/** Places a part at X and Y of the model. */
function at<T extends Object3D>({ k }: PistolMount, part: T, x: number, y: number): T {
  part.position.set(0, y / k, -x / k);
  return part;
}

/** It rides the slide. */
function mountDot(m: PistolMount, { sightRear, sightFront }: PistolParts): void {
  const optic = buildOptic('reddot', true);
  if (!optic) return;
  const { k, rear0, front0, slideWrap } = m;
  const y = Math.max(rear0.y, front0.y) + (optic.base - MILLED) * k;
  const x = rear0.x + (BEFORE_SIGHT + optic.back) * k;
  slideWrap.add(at(m, optic.obj, x, y));
  sightRear.set(x, y, 0);
  sightFront.set(x + k, y, 0);
  m.lens = optic.lens;
}

function underRail(m: PistolMount, lamp: Group): Group {
  const { k, muzzle0, railY, wrap } = m;
  wrap.add(at(m, lamp, muzzle0.x - NOSE * k, railY - CLAMP_TOP * k));
  return lamp;
}

/** The poses are measured on the bare pistol: else every part would move it in the hand. */
function fitPoses(vm: Viewmodel, { root, slide }: PistolParts, { wrap, slideWrap }: PistolMount): void {
  wrap.removeFromParent();
  slideWrap.removeFromParent();
  vm._computePoses();
  root.add(wrap);
  slide.add(slideWrap);
}

const turned = new Quaternion();

/** The reticle lies where the pistol points, as the camera of held things sees it. */
export function aimPistolReticle({ camera, holder }: Viewmodel, { lens }: PistolMount): void {
  if (!lens) return;
  turned.copy(camera.quaternion).invert().multiply(holder.quaternion);
  lens.material.uniforms.uFwd.value.set(0, 0, -1).applyQuaternion(turned);
}
