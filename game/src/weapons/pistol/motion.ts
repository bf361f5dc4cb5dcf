// motion.ts: what moves the held pistol by itself: the mouse's sway, the springs of the recoil, the slide.

import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import { mouseLag } from '../held-sway';
import type { Holding, Viewmodel } from '../viewmodel';
import type { PistolParts } from './model';

const SWAY_PER_PIXEL = 0.00055; // m
const SWAY_MOST = 0.05; // m
const SWAY_PULL = 60; // 1/s2
const SWAY_DRAG = 11; // 1/s
const SLIDE_LOCK = 0.62; // of the slide's travel

/** Held steadier while aiming. */
export const steadiness = (player: Holding) => 1 - 0.82 * player.adsBlend;

/** The gun lags behind the mouse, and its walking bob moves on. */
export function sway(vm: Viewmodel, player: Holding, mouseDX: number, mouseDY: number, dt: number): void {
  vm.bobT += dt * (6.6 + 7 * player.speedRatio);
  vm.sprintBlend = player.sprintK;
  const { swayPos, swayVel } = vm;
  const k = steadiness(player);
  const x = mouseLag(-mouseDX, dt, SWAY_PER_PIXEL, SWAY_MOST) * k;
  const y = mouseLag(mouseDY, dt, SWAY_PER_PIXEL, SWAY_MOST) * k;
  const keep = Math.exp(-SWAY_DRAG * dt);
  swayVel.x = (swayVel.x + (x - swayPos.x) * SWAY_PULL * dt) * keep;
  swayVel.y = (swayVel.y + (y - swayPos.y) * SWAY_PULL * dt) * keep;
  swayPos.addScaledVector(swayVel, dt);
}

/** One shot's blow against the hand. */
export function kick(vm: Viewmodel): void {
  vm.kickBack.speed += 30 * uniform(0.1, 0.15);
  vm.kickRot.speed += 30 * uniform(0.1, 0.14);
  vm.kickRoll.speed += 30 * uniform(-0.07, 0.07);
}

/** Fully back at the shot, home again within `slideTime`; the last round leaves it locked. */
export function moveSlide(vm: Viewmodel, { slide, slideHome }: PistolParts, dt: number): void {
  vm.slideT = Math.max(0, vm.slideT - dt / Math.max(0.005, S.weapon.slideTime));
  const open = Math.sin((vm.slideT * Math.PI) / 2);
  slide.position.x =
    slideHome.x - S.weapon.slideTravel * (vm.slideLocked ? Math.max(open, SLIDE_LOCK) : open);
}
