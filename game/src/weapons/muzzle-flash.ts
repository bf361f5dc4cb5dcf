// muzzle-flash.ts: the flash before the muzzle of a held gun: a glowing plane that lives for three frames.

import { AdditiveBlending, Mesh, MeshBasicMaterial, PlaneGeometry } from 'three';
import { drawnTexture, type Pen } from '../core/drawn-texture';
import { uniform } from '../core/random';
import { S } from '../core/settings';
import type { Viewmodel } from './viewmodel';

const LIFE = 0.045; // s
const PIXELS = 64;

export function createFlash(): Mesh<PlaneGeometry, MeshBasicMaterial> {
  const material = new MeshBasicMaterial({
    map: drawnTexture(PIXELS, PIXELS, drawFlash),
    transparent: true,
    blending: AdditiveBlending,
    toneMapped: false,
    depthWrite: false, // but tested: the gun hides what of the flash is behind it
  });
  const flash = new Mesh(new PlaneGeometry(1, 1), material);
  flash.visible = false;
  flash.renderOrder = 30;
  flash.frustumCulled = false;
  return flash;
}

export function showFlash(vm: Viewmodel): void {
  const { flash } = vm;
  const size = uniform(0.26, 0.38) * (S.weapon.viewScale / 0.2); // m
  vm.flashTime = 0;
  flash.visible = true;
  flash.material.opacity = 1;
  flash.rotation.z = uniform(0, 2 * Math.PI);
  flash.scale.setScalar(size);
  flash.position.copy(vm.muzzleLocalRaw);
  flash.position.z -= 0.42 * size; // the barrel must not poke through the plane
}

export function fadeFlash(vm: Viewmodel, dt: number): void {
  if (vm.flashTime < 0) return;
  vm.flashTime += dt;
  if (vm.flashTime > LIFE) {
    vm.flash.visible = false;
    vm.flashTime = -1;
  } else vm.flash.material.opacity = 1 - vm.flashTime / LIFE;
}

function drawFlash(pen: Pen): void {
  const glow = pen.createRadialGradient(32, 32, 1, 32, 32, 32);
  glow.addColorStop(0, 'rgba(255,255,235,1)');
  glow.addColorStop(0.25, 'rgba(255,214,120,0.9)');
  glow.addColorStop(0.6, 'rgba(255,140,50,0.35)');
  glow.addColorStop(1, 'rgba(255,90,20,0)');
  pen.fillStyle = glow;
  pen.fillRect(0, 0, PIXELS, PIXELS);
  pen.globalCompositeOperation = 'lighter';
  pen.fillStyle = 'rgba(255,230,170,0.5)';
  pen.fillRect(0, 30, PIXELS, 4);
  pen.fillRect(30, 0, 4, PIXELS);
}
