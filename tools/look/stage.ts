// stage.ts: shows one thing of the game on an empty stage, without the running game around it.
// A scene is a file in scenes/; it gets a lit floor and a camera, and moves on in fixed steps.
// --arg gore=reduced|off shows any of them as players see it with that setting.

import * as THREE from 'three';
import { show } from '#scene';
import { S } from '../../game/src/core/settings';

export interface Stage {
  renderer: THREE.WebGLRenderer;
  scene: THREE.Scene;
  camera: THREE.PerspectiveCamera;
  /** What follows the scene's name on the command line as --arg NAME=VALUE. */
  args: URLSearchParams;
}

/** What a scene file exports as `show`: it fills the stage and returns how it moves on, if it does. */
export type Show = (stage: Stage) => Scenery | Promise<Scenery>;

export interface Scenery {
  /** Advances the scene by dt seconds. */
  step?(dt: number): void;
  /** A line written under the picture. */
  caption?(): string;
}

const STEP = 1 / 60; // s

declare global {
  interface Window {
    /** Advances the stage to the time `t` in seconds, draws it, and returns its caption. */
    stageAt?: (t: number) => string;
  }
}

async function start(): Promise<void> {
  const args = new URLSearchParams(location.search);
  const gore = args.get('gore') ?? 'full';
  S.fx.blood = gore !== 'off';
  S.fx.cavity = S.fx.bloodSmears = gore === 'full';
  const stage = emptyStage(args);
  const scenery = await show(stage);
  let now = 0;
  window.stageAt = (t) => {
    for (; now < t - STEP / 2; now += STEP) scenery.step?.(STEP);
    stage.renderer.render(stage.scene, stage.camera);
    return scenery.caption?.() ?? '';
  };
}

function emptyStage(args: URLSearchParams): Stage {
  const canvas = document.querySelector<HTMLCanvasElement>('#view');
  if (!canvas) throw new Error('The stage has no canvas.');
  const renderer = new THREE.WebGLRenderer({
    canvas,
    antialias: true,
    stencil: true,
    preserveDrawingBuffer: true,
  });
  renderer.setSize(innerWidth, innerHeight);
  renderer.shadowMap.enabled = true;
  renderer.toneMapping = THREE.ACESFilmicToneMapping;
  renderer.toneMappingExposure = 1.05;

  const scene = new THREE.Scene();
  scene.background = new THREE.Color(0x9aa4ad);
  scene.add(new THREE.HemisphereLight(0xffffff, 0x8a8478, 1.4));
  const sun = new THREE.DirectionalLight(0xfff4e4, 2.6);
  sun.position.set(3, 6, 4);
  sun.castShadow = true;
  sun.shadow.mapSize.set(1024, 1024);
  scene.add(sun);
  const floor = new THREE.Mesh(
    new THREE.PlaneGeometry(40, 40),
    new THREE.MeshStandardMaterial({ color: 0xb8b5ae, roughness: 0.9 }),
  );
  floor.rotation.x = -Math.PI / 2;
  floor.receiveShadow = true;
  scene.add(floor, new THREE.GridHelper(40, 40, 0x777777, 0x999999));

  const camera = new THREE.PerspectiveCamera(45, innerWidth / innerHeight, 0.03, 200);
  camera.position.set(0, 1.4, 3.2);
  camera.lookAt(0, 1, 0);
  return { renderer, scene, camera, args };
}

await start();
