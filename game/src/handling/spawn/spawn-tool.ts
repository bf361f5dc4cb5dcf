// spawn-tool.ts: puts new people where the crosshair points. A ghost shows beforehand how they will stand or sit.

import { type PerspectiveCamera, Vector3 } from 'three';
import { nameOf as avatarName, type VrmEntry } from '../../body/avatar/store';
import { isPerson } from '../../body/human/person';
import type { Input } from '../../core/input';
import { uniform } from '../../core/random';
import { t } from '../../core/text';
import type { Game } from '../../game';
import { leansByKeys } from '../../weapons/aimed';
import { type GearSlot, isAnimal, SpawnGear } from './gear';
import { Ghosts } from './ghosts';
import { kindsNow, type SpawnKind } from './kinds';
import { type PanelDetail, type PanelKey, SpawnPanel } from './panel';
import { findPlace, Place } from './placing';
import { GearPreviews } from './previews';

/** While it is open it owns both mouse buttons, the wheel and E: the player's hands do nothing else. */
export class SpawnTool {
  active = false;
  readonly place = new Place();
  readonly ghosts: Ghosts;
  readonly panel = new SpawnPanel();
  readonly gear = new SpawnGear();
  private readonly previews: GearPreviews;
  private idx = 0; // in the list of kinds, also while it is closed
  private avatar: string | null = null; // an entry of the library: everybody placed wears it

  constructor(private readonly game: Game) {
    this.ghosts = new Ghosts(game.world.scene);
    this.previews = new GearPreviews(game, this.ghosts);
  }

  /** The id of what is placed next; `vrm` for people who wear an avatar. */
  get kind(): string {
    return this.avatar === null ? this.chosen.id : 'vrm';
  }

  private get kinds(): readonly SpawnKind[] {
    return kindsNow(this.gear.female);
  }

  /** The first one when the player's own person has been deleted since. */
  private get chosen(): SpawnKind {
    return this.kinds[this.idx] ?? this.kinds[0];
  }

  /** Without a kind the last one stays. */
  activate(kind?: string): void {
    if (kind !== undefined) {
      this.idx = Math.max(
        0,
        this.kinds.findIndex(({ id }) => id === kind),
      );
    }
    this.active = true;
    this.avatar = null;
    this.gear.slot = null;
  }

  activateVrm(id: string): void {
    this.activate();
    this.avatar = id;
  }

  deactivate(): void {
    this.active = false;
    this.avatar = null;
    this.rest();
    this.panel.hide();
  }

  /** While something else has its turn: it stays open, but the picture shows only what is there. */
  rest(): void {
    this.ghosts.hide();
    this.previews.hide();
  }

  /** Once a frame, on real time, after the camera has moved. True while it is open. */
  update(dt: number, input: Input, camera: PerspectiveCamera): boolean {
    const { player, vrmLib } = this.game;
    if (input.justPressed('KeyE') && !player.vehicle && !player.ads) {
      if (this.active) this.deactivate();
      else if (!leansByKeys(this.game, input)) this.activate();
    }
    if (!this.active) return false;
    if (player.vehicle) {
      this.deactivate();
      return false;
    }
    if (this.avatar !== null && !vrmLib?.find(this.avatar)) this.avatar = null;
    if (this.avatar === null && input.mouseJustPressed(2)) {
      if (isAnimal(this.kind)) this.gear.toggleTemper(this.kind);
      else this.gear.slot = this.gear.nextSlot;
      this.game.audio.click();
    }
    if (this.kind === 'human' && input.justPressed('KeyV')) {
      this.gear.toggleSex();
      this.game.audio.click();
    }
    this.step(-Math.sign(input.wheel));
    input.wheel = 0;

    const kind = this.avatar === null ? this.chosen : kindsNow(false)[0];
    camera.getWorldDirection(ahead);
    const sits = this.gear.slot === null && !isAnimal(kind.id);
    findPlace(this.game, camera.position, ahead, kind, this.place, sits);
    this.ghosts.show(kind.body(), this.place, kind.hair?.());
    if (this.avatar === null) this.previews.show(dt, kind.body(), this.gear, this.place, camera);
    else this.previews.hide(); // avatars wear no gear
    if (this.place.valid && input.mouseJustPressed(0)) this.put(kind);
    this.describe();
    return true;
  }

  /** However many notches: one entry a frame. */
  private step(way: number): void {
    if (way === 0) return;
    if (this.gear.slot) {
      this.gear.step(way);
      return;
    }
    if (this.avatar === null) {
      this.idx = wrap(this.idx + way, this.kinds.length);
      return;
    }
    const { avatars } = this;
    const at = avatars.findIndex(({ id }) => id === this.avatar);
    this.avatar = avatars[wrap(at + way, avatars.length)].id;
  }

  private get avatars(): readonly VrmEntry[] {
    return this.game.vrmLib?.list ?? [];
  }

  private put(kind: SpawnKind): void {
    const { game, place } = this;
    const { p, heading, seat, ride } = place;
    const h = kind.spawn(game, p.x, p.z, heading, p.y);
    game.audio.click();
    if (!isPerson(h)) {
      h.brain.fierce = this.gear.isFierce(kind.id);
      return;
    }
    const avatar = this.avatar === null ? null : game.vrmLib?.find(this.avatar);
    if (avatar) void game.vrmLib?.apply(h, avatar, false);
    else this.gear.dress(h);
    if (seat) h.sitAt(seat, uniform(120, 360), p.y);
    else if (ride) h.sitInCar(ride.car, ride.sl);
  }

  private describe(): void {
    const { avatar, avatars, gear } = this;
    if (avatar !== null) {
      const entry = avatars.find(({ id }) => id === avatar);
      const keys = avatars.length > 1 ? [MODEL, PLACE, DONE] : [PLACE, DONE];
      this.panel.show('VRM', [[entry ? avatarName(entry) : '']], keys);
      return;
    }
    if (isAnimal(this.kind)) {
      const fierce = gear.isFierce(this.kind);
      this.panel.show(
        t(`c.${this.kind}`),
        [fierce ? [t('spawn.fierce'), 'qv-label red'] : [t('spawn.docile'), 'qv-label']],
        [TYPE, PLACE, TEMPER, DONE],
        fierce ? t('spawn.fierce.d') : '',
      );
      return;
    }
    const { slot, nextSlot, worn } = gear;
    const wheel: PanelKey[] =
      slot || this.kinds.length > 1 ? [['key.wheel', slot ? 'spawn.item' : 'spawn.type']] : [];
    const next: PanelKey = nextSlot
      ? ['key.rmb', 'spawn.gear', `spawn.slot.${nextSlot}`]
      : ['key.rmb', 'spawn.type'];
    const ordinary = this.kind === 'human';
    const details: PanelDetail[] = [];
    if (slot) details.push([t(`spawn.slot.${slot}`), 'qv-label'], [nameOf(gear, slot), 'qv-label']);
    else {
      if (ordinary && gear.female) details.push([t('spawn.female'), 'qv-label red']);
      else if (ordinary) details.push([t('spawn.male'), 'qv-label']);
      const carried = gear.hand === 'none' ? [] : [t(`load.${gear.hand}`)];
      const items = [...worn.map((id) => t(`ar.${id}`)), ...carried];
      if (items.length > 0) details.push([items.join(' / '), 'qv-dim']);
    }
    const other: PanelKey[] =
      ordinary && !slot ? [['key.v', gear.female ? 'spawn.male' : 'spawn.female']] : [];
    const about = slot ? aboutOf(gear, slot) : '';
    this.panel.show(t(`c.${this.kind}`), details, [...wheel, PLACE, next, ...other, DONE], about);
  }
}

const nameOf = (gear: SpawnGear, slot: GearSlot): string =>
  t(slot === 'hand' && gear.hand !== 'none' ? `load.${gear.hand}` : `ar.${gear[slot]}`);

function aboutOf(gear: SpawnGear, slot: GearSlot): string {
  if (slot !== 'hand') return t(`ar.${gear[slot]}.d`);
  return t(gear.hand === 'none' ? 'spawn.hand.none' : 'spawn.hand.d');
}

const TYPE: PanelKey = ['key.wheel', 'spawn.type'];
const TEMPER: PanelKey = ['key.rmb', 'spawn.temper'];
const MODEL: PanelKey = ['key.wheel', 'spawn.model'];
const PLACE: PanelKey = ['key.lmb', 'spawn.place'];
const DONE: PanelKey = ['key.e', 'spawn.done'];

const ahead = new Vector3();
const wrap = (i: number, n: number) => ((i % n) + n) % n;
