// main-menu.ts: the title screen. It is no picture: people stand in the lab, and each choice is a shot at one of them.

import type { PerspectiveCamera, WebGLRenderer } from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import type { Human } from '../../body/human/human';
import type { Game } from '../../game';
import { GLB_GUNS } from '../../weapons/long-guns/gun-models';
import type { Hit } from '../burning/burn-element';
import * as actors from './actors';
import { select } from './choices';
import { MenuGuns } from './guns';
import { PageLayer } from './page-layer';
import { ITEMS } from './places';
import { Stage } from './stage';

export interface MainMenuOptions {
  version: string;
  /** Inside the click or key press that chose Start. */
  onStartGesture?: () => void;
  /** The picture is black. */
  onStart?: () => void;
  openSettings?: (onClose: () => void) => void;
  burnSettings?: (hit: Hit) => void;
  onVersion?: () => void;
}

/** Somebody who was shot, until the body is taken away. */
export interface Fallen {
  h: Human;
  t: number; // s
  life: number; // s
}

export class MainMenu {
  active = false;
  busy = false; // on the way into the game: nothing more can be chosen
  panelOpen = false; // the settings
  hover = -1; // row
  keySel = -1; // row chosen by the keys
  t = 0; // s
  readonly ptr = { x: 0, y: 0 }; // the pointer, -1..1 with +Y up
  mT = -99; // s of `t`, when it last moved

  actor: Human | null = null; // who stands on the mark, or is on the way there
  readonly fallen: Fallen[] = [];
  _seed: number | null = null; // of the next person's look
  _devNext = false; // the developer comes next
  _panelHit = false;
  _burning = false;

  readonly guns = new MenuGuns();
  readonly page: PageLayer;
  loaded: Promise<void> | null = null; // the guns have come, or won't; asked for when the menu first opens
  private readonly stage: Stage;
  private readonly timers: { at: number; run: () => void }[] = [];

  constructor(
    readonly game: Game,
    readonly o: MainMenuOptions,
  ) {
    this.stage = new Stage(game.renderer);
    this.page = new PageLayer(o.version, {
      hover: (row) => this._hover(row),
      select: (row) => this.select(row),
      point: (row, x, y) => Object.assign(this.guns.guns[row] ?? {}, { mx: x, my: y }),
      version: () => o.onVersion?.(),
    });
    window.addEventListener('pointermove', ({ clientX, clientY }) => this.follow(clientX, clientY), {
      passive: true,
    });
    window.addEventListener('keydown', (event) => this.onKey(event));
    window.addEventListener('resize', () => this.layout());
  }

  get camera(): PerspectiveCamera {
    return this.game.camera;
  }

  open(): void {
    this.active = true;
    this.busy = this.panelOpen = this._burning = this._devNext = false;
    this.keySel = -1;
    this._hover(-1);
    this.timers.length = 0;
    this.fallen.length = 0;
    this.actor = null;
    this.game.clearScene();
    this.page.show(true);
    this.loaded ??= this.loadGuns();
    this.guns.slideIn();
    this.stage.holdCamera(this.game, this.t);
    actors.spawn(this, { walking: false });
    this.layout();
    this.page.fadeTo(0, 0);
  }

  close(): void {
    this.active = false;
    this.page.show(false);
    this.timers.length = 0;
    actors.leaveAll(this);
    this.camera.layers.set(0);
  }

  /** Each frame, on real time, before the world moves on. */
  update(dt: number): void {
    this.t += dt;
    this.runTimers();
    this.stage.holdCamera(this.game, this.t);
    this.guns.update(dt, this);
    this.page.follow(this.guns.guns);
    actors.update(this, dt);
  }

  /** The screen is clear, and nothing else is drawn. */
  render(renderer: WebGLRenderer): void {
    this.stage.draw(this.game);
    renderer.clearDepth();
    renderer.render(this.guns.scene, this.guns.camera);
  }

  select(row: number): void {
    select(this, row);
  }

  _hover(row: number): void {
    if (row === this.hover) return;
    this.hover = row;
    this.page.hover(row);
    if (row >= 0) this.game.audio.uiHover();
  }

  /** On the menu's own clock: it stands still while the page is hidden, and ends with the menu. */
  _later(seconds: number, run: () => void): void {
    this.timers.push({ at: this.t + seconds, run });
  }

  private runTimers(): void {
    const due = this.timers.filter(({ at }) => at <= this.t).sort((a, b) => a.at - b.at);
    for (const timer of due) {
      const i = this.timers.indexOf(timer);
      if (i < 0) return; // the one before has closed the menu
      this.timers.splice(i, 1);
      timer.run();
    }
  }

  private follow(x: number, y: number): void {
    this.ptr.x = (x / innerWidth) * 2 - 1;
    this.ptr.y = 1 - (y / innerHeight) * 2;
    this.mT = this.t;
  }

  private onKey(event: KeyboardEvent): void {
    if (!this.active || this.panelOpen || this.busy) return;
    const step = event.code === 'ArrowDown' ? 1 : event.code === 'ArrowUp' ? -1 : 0;
    const chooses = event.code === 'Enter' || event.code === 'Space';
    if (step) {
      event.preventDefault();
      this.keySel = this.keySel < 0 ? 0 : (this.keySel + step + ITEMS.length) % ITEMS.length;
      this._hover(this.keySel);
    } else if (chooses && this.keySel >= 0) {
      event.preventDefault();
      this.select(this.keySel);
    }
  }

  private layout(): void {
    this.guns.layout(innerWidth, innerHeight);
  }

  /** Until they are there, or without them, the words alone are the choices. */
  private async loadGuns(): Promise<void> {
    try {
      this.guns.take((await new GLTFLoader().loadAsync(GLB_GUNS.shotgun.file)).scene);
      this.guns.slideIn();
      this.layout();
    } catch {
      // told by whoever loads the shotgun for the player's hand
    }
  }
}
