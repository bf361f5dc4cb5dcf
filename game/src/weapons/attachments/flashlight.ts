// flashlight.ts: the light on the player's guns. One lamp serves them all; it shines from the glass of the held one.

import { type Object3D, type PerspectiveCamera, PointLight, Quaternion, SpotLight, Vector3 } from 'three';
import { clamp01, FRACTION } from '../../core/maths';
import { prefs } from '../../core/prefs';
import { S } from '../../core/settings';
import { compileSafe } from '../../fx/compile-safe';
import type { Game } from '../../game';
import { type Beam, beamMap, beamMesh, LIGHT_ANGLE, LIGHT_COLOUR } from './beam';
import { dazzle } from './dazzle';
import { keepBeforeWalls, placeLamp } from './lamp-place';
import { lightLamps } from './parts/housings';

const RANGE = 30; // m
const POWER = 42; // cd at night; by day it has to stand out against the sun
const GLINT = 0.003; // cd: it stands 4 cm from the handguard
const BEAM = { least: 0.2, most: 14 }; // m
const SWITCH = 0.04; // s
const SCAN = 0.15; // s between two looks at whom it dazzles
const BEFORE_WALL = 0.06; // m
const AHEAD = new Vector3(0, 0, -1);
const ALONG = new Vector3(0, 0, 1);

const SHOWN = 3; // at night: it stands in for the sky, which then lights nothing

const SIGHT = 60; // m at which people see the player by day
const SIGHT_LOST = 53; // m of it, in full darkness
const BLACK = 0.9; // darkness from which it is lost

const o = new Vector3();
const d = new Vector3();
const turn = new Quaternion();
const normal = new Vector3();

export class Flashlight {
  on = false; // the player's switch
  lit = false; // it shines in this frame
  light: SpotLight | null = null;
  ready = false; // all materials have been compiled with it
  beam: Beam | null = null;
  vmLight: PointLight | null = null; // its glint on the gun itself
  _lv = FRACTION; // 0..1
  _scanT = FRACTION; // s
  /** Once it has come to a game that runs: what had been made ready for play was made without it. */
  readonly added: Promise<void>;
  private tellAdded = () => {};
  private lens: Object3D | null = null; // it fades where it was last
  private dim = -1; // 0..1, for which held things are lit
  private running = false; // frames have begun

  constructor(readonly game: Game) {
    this.added = new Promise((tell) => {
      this.tellAdded = tell;
    });
  }

  has(tool: string): boolean {
    return this.game.mods.lampOf(tool, 'light') !== null;
  }

  toggle(): boolean {
    const { tool, audio } = this.game;
    if (!this.has(tool)) return false;
    this.on = !this.on;
    audio.flashClick(this.on);
    return true;
  }

  /** m at which people see the player. A light in the dark is seen as far as anybody by day. */
  sightRange(): number {
    const { dark } = this.game.world;
    return this.lit || dark <= 0 ? SIGHT : SIGHT - SIGHT_LOST * Math.min(1, dark / BLACK);
  }

  /**
   * Puts the lamp in the world, for good: each change of the number of lights has every material compiled anew. One that is
   * there from the start is compiled with everything else.
   */
  ensure(): void {
    if (this.light) return;
    const { world, vm } = this.game;
    const light = new SpotLight(LIGHT_COLOUR, 0, RANGE, LIGHT_ANGLE, 0.18, 2);
    light.map = beamMap();
    const { shadow } = light;
    light.castShadow = S.fx.shadows;
    shadow.mapSize.setScalar(Number(prefs.vShadowMap || 2048) > 1024 ? 1024 : 512);
    shadow.camera.near = 0.08;
    shadow.camera.far = RANGE;
    shadow.bias = -0.0006;
    shadow.normalBias = 0.025;
    shadow.autoUpdate = false;
    shadow.needsUpdate = true; // without its map, every lit material would be drawn wrong
    light.layers.mask = world.sun.layers.mask; // menu and bullet camera draw layers of their own
    this.light = light;
    this.beam = beamMesh();
    this.vmLight = new PointLight(LIGHT_COLOUR, 0, 0.45, 2);
    world.scene.add(light, light.target, this.beam);
    vm.scene.add(this.vmLight);
    if (this.running) void this.prepare(light, this.vmLight);
    else this.ready = true;
  }

  /** Shown for the call alone, they decide what is compiled. */
  private async prepare(...lights: [SpotLight, PointLight]): Promise<void> {
    const { renderer, world, camera, vm } = this.game;
    const compiled = [compileSafe(renderer, world.scene, camera), compileSafe(renderer, vm.scene, vm.camera)];
    for (const light of lights) light.visible = false;
    await Promise.allSettled(compiled);
    for (const light of lights) light.visible = true;
    this.ready = true;
    this.tellAdded();
  }

  /** Once a frame, on real time, after the guns have been posed. `lowered`: the gun is not in the hand. */
  update(dt: number, camera: PerspectiveCamera, lowered: boolean): void {
    this.running = true;
    this.dimHands();
    const { tool, mods } = this.game;
    const lens = this.on && !lowered ? mods.lampOf(tool, 'light') : null;
    const shows = lens !== null && mods.drawn(tool);
    this._lv = clamp01(this._lv + (shows ? dt : -dt) / SWITCH);
    this.lit = this._lv > 0.5;
    lightLamps(this.lit);
    this.lens = lens ?? this.lens;
    if (this.light && this.beam && this.vmLight) this.shine(dt, camera, this.light, this.beam, this.vmLight);
  }

  private shine(
    dt: number,
    camera: PerspectiveCamera,
    light: SpotLight,
    beam: Beam,
    glint: PointLight,
  ): void {
    const { game, lens, _lv } = this;
    const { dark } = game.world;
    const on = _lv > 0 && this.ready && Boolean(lens?.parent);
    light.intensity = on ? POWER * (1 + 1.6 * (1 - dark)) * _lv : 0; // invisible, it would be one light less
    this.castShadows(light, on);
    glint.intensity = on ? GLINT * (0.3 + dark) * _lv : 0;
    beam.visible = on && dark > 0.02;
    if (!on || !lens) return;

    lens.getWorldQuaternion(turn);
    lens.getWorldPosition(glint.position).addScaledVector(d.copy(AHEAD).applyQuaternion(turn), 0.03);
    placeLamp(game, lens, camera, o, turn);
    keepBeforeWalls(game, camera, o, BEFORE_WALL);
    d.copy(AHEAD).applyQuaternion(turn);
    light.position.copy(o);
    light.target.position.copy(o).addScaledVector(d, 6);
    this._scanT -= dt;
    if (this.lit && this._scanT <= 0) {
      this._scanT = SCAN;
      dazzle(game, o, d);
    }
    if (beam.visible) this.stretch(beam);
  }

  /** As the settings say. A light that is off draws none. */
  private castShadows(light: SpotLight, on: boolean): void {
    if (light.castShadow !== S.fx.shadows) {
      light.castShadow = S.fx.shadows;
      light.shadow.needsUpdate = true;
    }
    light.shadow.autoUpdate = on && S.fx.shadows;
  }

  /** To what is ahead. */
  private stretch(beam: Beam): void {
    const { world } = this.game;
    const far = world.rayInFlight(o.x, o.y, o.z, d.x, d.y, d.z, BEAM.most, normal);
    const length = Math.max(BEAM.least, Math.min(BEAM.most, far));
    beam.position.copy(o);
    beam.quaternion.setFromUnitVectors(ALONG, d);
    beam.scale.setScalar(length);
    const { uK, uLen } = beam.material.uniforms;
    uLen.value = length;
    uK.value = (0.1 + 0.85 * world.dark) * this._lv;
  }

  /** At night the gun in the hand isn't lit as in a studio, unless the player looks it over or changes its parts. */
  private dimHands(): void {
    const { world, vm, longGuns } = this.game;
    const shown = Math.max(vm.insp, longGuns.insp, vm.look?.w ?? 0);
    const dim = world.dark * (1 - shown);
    if (Math.abs(dim - this.dim) < 0.001) return;
    this.dim = dim;
    vm.key.intensity = 2.6 * (1 - 0.78 * dim);
    vm.fill.intensity = 1.4 * (1 - 0.7 * dim) + SHOWN * (world.dark - dim);
  }
}
