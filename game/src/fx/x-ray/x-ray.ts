// x-ray.ts: the view through everybody's skin: bones, organs and vessels in pose, what of them is hurt, and the ways
// that bullets have taken. Off, it costs nothing.

import { Color, type InstancedMesh, type Object3D, type Scene, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { followSkin } from '../../body/insides/on-skeleton';
import { FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import { createEntry, disposeEntry, prepareEntry, type XRayEntry } from './entry';
import { createTubes, placeTube, showTubes, trackAt } from './tracks';

const MOST_TRACKS = 400;
const BULLET = { radius: 0.0045, color: new Color().setRGB(0.23, 0, 0) }; // m
const FRAGMENT = { radius: 0.003, color: new Color().setRGB(0.25, 0.1, 0.05) };

const from = new Vector3();
const to = new Vector3();

export class XRay {
  enabled = false;
  /** Whom it has shown, and keeps ready to show again. */
  readonly per = new Map<Creature, XRayEntry>();
  readonly chan: InstancedMesh = createTubes(MOST_TRACKS);
  private readonly clock = { value: FRACTION }; // s that it has been on

  constructor(readonly scene: Scene) {
    this.chan.visible = false;
    scene.add(this.chan);
  }

  setEnabled(on: boolean, creatures: readonly Creature[]): void {
    this.enabled = on;
    this.chan.visible = on;
    for (const c of creatures) this.apply(c);
  }

  /** Each frame, on real time, once physics has left the bodies where they are drawn. */
  update(dt: number, creatures: readonly Creature[]): void {
    if (!this.enabled) return;
    this.clock.value += dt;
    let tracks = 0;
    for (const c of creatures) {
      if (c.mesh.material !== c.mats.xray || !this.per.has(c)) this.apply(c);
      c.mats.xray.opacity = S.xray.skinOpacity;
      if (c.vrm?.ghost) c.vrm.ghost.opacity = S.xray.skinOpacity;
      this.refresh(c);
      tracks = this.drawTracks(c, tracks);
    }
    showTubes(this.chan, tracks);
  }

  /**
   * Brings what is drawn of one body up to date for another camera, and shows nothing of it in the world. Null while
   * the anatomy is still being built.
   */
  soloPrep(c: Creature): XRayEntry | null {
    const entry = this.entryOf(c);
    if (entry) prepareEntry(c, entry);
    c.mats.xray.opacity = S.xray.skinOpacity;
    return entry;
  }

  forget(c: Creature): void {
    const entry = this.per.get(c);
    if (entry) disposeEntry(entry);
    this.per.delete(c);
  }

  private apply(c: Creature): void {
    const on = this.enabled;
    c.mesh.material = on ? c.mats.xray : c.mats.normal;
    c.vrm?._setGhost(on);
    if (on) c.mesh.castShadow = false;
    else c._shadowSync();
    showWorn(c, !on);
    c.cavView?.sync(on); // they do it themselves each frame, but not while time stands still
    c.charView?.sync(on);
    const entry = on ? this.entryOf(c) : this.per.get(c);
    if (entry) entry.anat.visible = entry.shell.visible = on;
  }

  /** Made hidden, the first time that somebody is seen through. */
  private entryOf(c: Creature): XRayEntry | null {
    const known = this.per.get(c);
    if (known) return known;
    const entry = createEntry(c, this.clock);
    if (!entry) return null;
    this.per.set(c, entry);
    this.scene.add(entry.anat, entry.shell);
    return entry;
  }

  private refresh(c: Creature): void {
    const entry = this.per.get(c);
    if (!entry) return;
    const { showBones, showOrgans, showVessels, showNerves } = S.xray;
    entry.mats.u.uShow.value.set(
      Number(showBones),
      Number(showOrgans),
      Number(showVessels),
      Number(showNerves),
    );
    followSkin(entry.anat, c.mesh, true);
    followSkin(entry.shell, c.mesh, showBones);
    prepareEntry(c, entry);
  }

  /** After the first `n` tracks; returns how many there are then. */
  private drawTracks(c: Creature, n: number): number {
    let count = n;
    for (const track of c.channels) {
      if (count >= MOST_TRACKS) break;
      if (!trackAt(c, track, from, to)) continue;
      const { radius, color } = track.frag ? FRAGMENT : BULLET;
      placeTube(this.chan, count++, from, to, radius, color);
    }
    return count;
  }
}

/** What people wear, bear or have been bound with would hide what is below. */
function showWorn(c: Creature, on: boolean): void {
  for (const { mesh } of c.armor?.pieces ?? []) mesh.visible = on;
  for (const ring of c._cuffs?.rings ?? []) ring.visible = on;
  show(c._cuffs?.chain, on);
  show(c.band, on);
  show(c.yoxiHair, on && !c.yoxiBald);
  show(c.yoxiMask, on);
}

function show(thing: Object3D | null | undefined, on: boolean): void {
  if (thing) thing.visible = on;
}
