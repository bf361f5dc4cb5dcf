// lens.ts: a magnifying optic on the AK: the world is larger in its eyepiece alone, also while the gun sways behind the
// mouse. A red ball hangs where the barrel points: the reticle must lie on it.
//   --arg zoom=4      how much it magnifies
//   --arg still=1     the mouse rests

import * as THREE from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { buildGlbGun } from '../../../game/src/weapons/long-guns/build-gun';
import { GLB_GUNS } from '../../../game/src/weapons/long-guns/gun-models';
import { LongGunView } from '../../../game/src/weapons/long-guns/long-gun-view';
import type { GunModel, Lens } from '../../../game/src/weapons/long-guns/model-data';
import { ScopePip } from '../../../game/src/weapons/scope/scope-pip';
import { type Holding, Viewmodel } from '../../../game/src/weapons/viewmodel';
import { World } from '../../../game/src/world/world';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Mounts a round lens on a loaded rifle model and, each time the stage has drawn the scene, makes
 * the zoomed picture for that lens and draws the gun over the world with its own camera. Each step
 * swings the camera, updates the view model and the gun, and then puts a red ball where the lens's
 * uFwd direction meets the world, so that the ball and the drawn hairs can be compared. The render
 * hook and the step share the lens and both cameras. Sixty steps run before the first picture.
 */
const EYEPIECE = 0.016; // m, radius
const EYE_RELIEF = 0.1; // m
const AIMING: Holding = { speedRatio: 0, stride: 0, sprintK: 0, adsBlend: 1, vehicle: null };

export const show: Show = async ({ renderer, scene, camera, args }) => {
  const zoom = Number(args.get('zoom') ?? 4);
  const world = new World(renderer);
  showWorld(scene, world);
  const ball = new THREE.Mesh(
    new THREE.SphereGeometry(0.03, 16, 12),
    new THREE.MeshBasicMaterial({ color: 0xff2010 }),
  );
  scene.add(ball);
  camera.fov = 48; // of an aiming player
  camera.position.set(0, 1.62, 9);
  camera.rotation.set(-0.02, 0.1, 0, 'YXZ');
  camera.updateProjectionMatrix();
  world.followShadow(camera.position);

  const vm = new Viewmodel();
  const guns = new LongGunView(vm);
  const file = await new GLTFLoader().loadAsync(GLB_GUNS.ak.file);
  const gun = buildGlbGun('ak', file.scene);
  const lens = mountOptic(gun);
  guns.setModel('ak', gun);

  const pip = new ScopePip();
  let drawing = false;
  // The gun is a second render into the same picture. With autoClear on, it would wipe out the
  // world drawn just before it.
  renderer.autoClear = false;
  scene.onAfterRender = () => {
    if (drawing) return; // the second pass draws this scene too
    drawing = true;
    pip.render(renderer, scene, camera, vm.camera, lens, zoom, null, null);
    // Only depth is cleared: the world's colours stay, and a near wall can't cut into the gun.
    renderer.clearDepth();
    renderer.render(vm.scene, vm.camera);
    drawing = false;
  };

  let t = 0;
  const step = (dt: number) => {
    t += dt;
    // The swing adds up to 0.5 / 3 * sin(3t), so the camera strays about 0.17 rad to each side and
    // comes back.
    const turn = args.has('still') ? 0 : 0.5 * Math.cos(3 * t); // rad/s
    camera.rotation.y += turn * dt;
    vm.update(dt, AIMING, 0, 0, null, camera, true);
    // The gun gets this step's turn with its sign reversed, divided by 0.0022: 0.5 rad/s over 1/60
    // s gives about -3.8.
    guns.update(dt, 'ak', AIMING, (-turn * dt) / 0.0022, 0);
    guns.aimReticles();
    // The ball goes last, because pointAt reads the camera as it was turned above.
    pointAt(ball.position, lens, camera, world);
  };
  // One second passes here. At t = 1 the turn is about -0.49 rad/s, so even the first picture
  // shows the gun while the view swings.
  for (let i = 0; i < 60; i++) step(1 / 60); // drawn
  return { step, caption: () => `${zoom}x, picture of ${pip.rt?.width} x ${pip.rt?.height}` };
};

/** Where the barrel points in the world. */
function pointAt(out: THREE.Vector3, lens: Lens, camera: THREE.PerspectiveCamera, world: World): void {
  const { x, y, z } = camera.position;
  // The clone matters: applyQuaternion works in place and would otherwise turn the uniform itself,
  // which is kept relative to the camera.
  const way = lens.material.uniforms.uFwd.value.clone().applyQuaternion(camera.quaternion);
  const far = world.raycast(x, y, z, way.x, way.y, way.z, 100, new THREE.Vector3());
  // The ball stops 5 cm short of the hit, so with its radius of 3 cm it hangs clear of a wall met
  // head-on: a hit at 10 m puts it at 9.95 m. Without a hit within reach it hangs at 99.95 m.
  out.copy(way.multiplyScalar(Math.min(far, 100) - 0.05)).add(camera.position);
}

/** A plain tube over the receiver, and the gun is aimed through it. */
function mountOptic(gun: GunModel): Lens {
  const data = gun.userData;
  // A gun without a rear sight gets the default point, which puts the eyepiece at (0, 0.095,
  // 0.06).
  const { x = 0, y = 0.06, z = 0 } = data.sightRear ?? {};
  const eye = new THREE.Vector3(x, y + 0.035, z + 0.06);
  const metal = new THREE.MeshStandardMaterial({ color: 0x18191b, roughness: 0.5, metalness: 0.3 });
  // The ring's inner edge lies at 0.016 * (1.1 - 0.16) = 0.01504 m, just inside the lens's radius,
  // so no gap shows between glass and tube.
  const tube = new THREE.Mesh(new THREE.TorusGeometry(EYEPIECE * 1.1, EYEPIECE * 0.16, 12, 48), metal);
  const lens: Lens = new THREE.Mesh(new THREE.CircleGeometry(EYEPIECE, 48), lensMaterial());
  tube.position.copy(eye);
  lens.position.copy(eye);
  gun.add(tube, lens);
  data.sightRear = eye;
  data.aimBack = EYE_RELIEF;
  data.optLens = lens;
  return lens;
}

function lensMaterial(): THREE.ShaderMaterial {
  // With uPip at 0.5 or less the glass is a plain dark green. Above that, the pixel's place on the
  // screen, shifted by uOff, is looked up in the part of uTex that uWin gives as scale and offset.
  // The hairs compare the slope of the view ray with that of uFwd, not places on the disc, so they
  // stay on the barrel's direction when the lens moves. They are 0.0014 wide to each side and
  // leave the middle 0.008 open.
  return new THREE.ShaderMaterial({
    toneMapped: false,
    uniforms: {
      uFwd: { value: new THREE.Vector3(0, 0, -1) },
      uPip: { value: 0 },
      uTex: { value: null },
      uOff: { value: new THREE.Vector2() },
      uRes: { value: new THREE.Vector2(1, 1) },
      uWin: { value: new THREE.Vector4(1, 1, 0, 0) },
    },
    vertexShader: `
varying vec2 vAt;
varying vec3 vView;
void main() {
  vAt = 2.0 * uv - 1.0;
  vec4 view = modelViewMatrix * vec4(position, 1.0);
  vView = view.xyz;
  gl_Position = projectionMatrix * view;
}`,
    fragmentShader: `
uniform vec3 uFwd;
uniform float uPip;
uniform sampler2D uTex;
uniform vec2 uOff;
uniform vec2 uRes;
uniform vec4 uWin;
varying vec2 vAt;
varying vec3 vView;
void main() {
  vec3 seen = vec3(0.1, 0.14, 0.13);
  if (uPip > 0.5) {
    vec2 p = 2.0 * gl_FragCoord.xy / uRes - 1.0;
    seen = sRGBTransferEOTF(texture2D(uTex, (0.5 + 0.5 * (p + uOff)) * uWin.xy + uWin.zw)).rgb;
  }
  seen *= 1.0 - smoothstep(0.78, 0.98, length(vAt));
  vec2 off = abs(vView.xy / vView.z - uFwd.xy / uFwd.z);
  float hair = min(off.x, off.y);
  if (hair < 0.0014 && max(off.x, off.y) > 0.008) seen = vec3(0.0);
  gl_FragColor = vec4(seen, 1.0);
  #include <colorspace_fragment>
}`,
  });
}
