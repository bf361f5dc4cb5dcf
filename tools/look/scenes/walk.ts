// walk.ts: a person who does as told. --arg do=stand|walk|turn|run|limp|hop|stairs|stop|aim|brace|guard|hit, or any
// mode of the arms like do=surrender
// --arg from=side|front|player  --arg body=targets|ragdoll: the bare targets, or a body whose muscles follow them

import * as THREE from 'three';
import { MODES } from '../../../game/src/body/motion/arm-modes';
import type { ArmMode, Locomotion } from '../../../game/src/body/motion/locomotion';
import { Walker } from '../../../game/src/body/motion/trial';
import { Ragdoll } from '../../../game/src/body/ragdoll/ragdoll';
import { H, type TrialBox, trialWorld } from '../../../game/src/body/ragdoll/trial';
import { HUMAN } from '../../../game/src/body/shape/human-def';
import { HUMAN_BODY } from '../../../game/src/body/shape/human-mesh';
import { humanColors, randomLook } from '../../../game/src/body/shape/looks';
import { createSkinnedMesh } from '../../../game/src/body/shape/mesh-builder';
import { isCutFace } from '../../../game/src/body/shape/regions';
import { NB } from '../../../game/src/body/skeleton/bones';
import { REST_FRAMES } from '../../../game/src/body/skeleton/frames';
import { LONG_BONES, P } from '../../../game/src/body/skeleton/particles';
import type { Show } from '../stage';

interface Act {
  boxes?: TrialBox[];
  /** Sets the goals of the moment t (s). */
  play(walker: Walker, t: number): void;
}

const act = (play: Act['play'], boxes: TrialBox[] = []): Act => ({ play, boxes });
const both = (loco: Locomotion, mode: ArmMode) => loco.armMode.fill(mode);

const STEP = 0.17; // m
const STAIRS: TrialBox[] = [1, 2, 3, 4, 5, 5, 5, 4, 3, 2, 1].map((n, i) => [
  0,
  (n * STEP) / 2,
  1 + 0.3 * i,
  1.6,
  n * STEP,
  0.3,
]);

const ACTS: Record<string, Act> = {
  stand: act(({ loco }, t) => {
    loco.lookActive = t > 4 && t < 7;
    loco.look.set(3, 1.2, 2);
  }),
  walk: act((walker) => {
    walker.speed = 1.3;
  }),
  // A wide arc, then about-face on the spot.
  turn: act((walker, t) => {
    walker.speed = t < 4 ? 1.3 : 0;
    walker.turn = t < 4 ? 0.9 : 0;
    walker.face = t < 5.5 ? null : walker.way + Math.PI;
  }),
  run: act((walker, t) => {
    walker.speed = t < 2 ? 2.8 : 4.6;
  }),
  limp: act((walker) => {
    walker.speed = 0.8;
    walker.loco.limp[1] = 0.9;
  }),
  hop: act((walker) => {
    walker.speed = 0.7;
    walker.loco.hop = 1;
    both(walker.loco, 'balance');
  }),
  stairs: act((walker) => {
    walker.speed = 0.9;
  }, STAIRS),
  stop: act((walker, t) => {
    walker.speed = t < 2 ? 1.4 : 0;
  }),
  // At a pistol's range, then a long gun.
  aim: act(({ loco }, t) => {
    loco.rifleHeld = t > 2;
    loco.aimRifle = t > 2;
    both(loco, 'aim');
    loco.aimPt.set(Math.sin(t) * 2, 1.4, 6);
  }),
  brace: act(
    (walker, t) => {
      const { loco } = walker;
      walker.speed = t < 1 ? 0 : 0.6;
      loco.leanF = 0.15;
      loco.armMode[0] = 'brace';
      loco.armTarget[0].set(0.5, 1.15, loco.root.z + 0.3);
      loco.armNormal[0].set(-1, 0, 0);
      loco.braceTan[0].set(0, 0, 1);
    },
    [[0.6, 1.25, 3, 0.2, 2.5, 8]],
  ),
  guard: act(({ loco }, t) => {
    both(loco, 'fight');
    const jab = t % 1.5;
    loco.punch[0] = Math.max(0, Math.sin(jab * 12) * Number(jab < 0.26));
    loco.armTarget[0].set(loco.root.x, 1.6, loco.root.z + 0.8);
    loco.armTarget[1].copy(loco.armTarget[0]);
  }),
  // From the front: chest, belly, left leg, right arm, head; one each 2 s.
  hit: act(({ loco }, t) => {
    const n = Math.floor(t / 2);
    if (t % 2 > 1 / 60 || n >= BLOWS.length) return;
    loco.hit(-1, 0, BLOWS[n], 0, 1, new THREE.Vector3(0, 0, -1), 12);
  }),
};
const isArmMode = (name: string): name is ArmMode => name in MODES;

/** Standing with the arms in one mode; bats and throws go once a second. */
const armsAct = (mode: ArmMode): Act =>
  act(({ loco }, t) => {
    both(loco, mode);
    loco.swing = loco.throwT = t < 1 ? -1 : t % 1;
  });
const BLOWS = ['torso', 'abdomen', 'legL', 'armR', 'head'] as const;

export const show: Show = ({ scene, camera, args }) => {
  const what = args.get('do') ?? 'walk';
  const found = ACTS[what] ?? (isArmMode(what) ? armsAct(what) : null);
  if (!found) throw new Error(`do is one of ${Object.keys({ ...ACTS, ...MODES }).join(' ')}`);
  const world = trialWorld(found.boxes);
  for (const box of found.boxes ?? []) scene.add(boxMesh(box));
  const walker = new Walker(world);
  const body = new Body(walker, args.get('body') === 'ragdoll');
  scene.add(body.skin);

  let t = 0;
  const step = (dt: number) => {
    found.play(walker, t);
    walker.step(dt);
    body.follow(dt);
    look(camera, walker.loco, args.get('from') ?? 'side');
    t += dt;
  };
  step(1 / 60);
  return { step, caption: () => `${what}, ${body.feet()}` };
};

function boxMesh([cx, cy, cz, sx, sy, sz]: TrialBox): THREE.Mesh {
  const material = new THREE.MeshStandardMaterial({ color: 0x8c8478, roughness: 0.9 });
  const mesh = new THREE.Mesh(new THREE.BoxGeometry(sx, sy, sz), material);
  mesh.position.set(cx, cy, cz);
  mesh.castShadow = true;
  mesh.receiveShadow = true;
  return mesh;
}

/** Where the eye is from the person, m, and how high it looks. */
const VIEWS: Record<string, { eye: number[]; fov: number; at: number }> = {
  side: { eye: [-3.4, 1.2, 0.4], fov: 40, at: 0.9 },
  front: { eye: [0.5, 1.2, 3.6], fov: 40, at: 0.9 },
  player: { eye: [-1.9, 1.62, 2.3], fov: 62, at: 1.2 },
};

function look(camera: THREE.PerspectiveCamera, { root }: Locomotion, from: string): void {
  const view = VIEWS[from];
  if (!view) throw new Error(`from is one of ${Object.keys(VIEWS).join(' ')}`);
  camera.fov = view.fov;
  camera.updateProjectionMatrix();
  camera.position.fromArray(view.eye).add(root);
  camera.lookAt(root.x, root.y + view.at, root.z);
}

/** The walker's skin. A ragdoll body has sound muscles and legs that carry it. */
class Body {
  readonly skin: THREE.SkinnedMesh;
  private readonly rag: Ragdoll;

  constructor(
    private readonly walker: Walker,
    private readonly muscles: boolean,
  ) {
    const { root, heading } = walker.loco;
    this.rag = new Ragdoll(walker.world, HUMAN);
    this.rag.reset(root.x, root.y, root.z, heading);
    const mats = {
      normal: new THREE.MeshStandardMaterial({ vertexColors: true, roughness: 0.82 }),
      depth: new THREE.MeshDepthMaterial(),
    };
    this.skin = createSkinnedMesh(HUMAN_BODY, humanColors(randomLook(11)), mats, REST_FRAMES, NB);
    const { idx, triCut } = HUMAN_BODY;
    this.skin.geometry.setIndex([...idx].filter((_, k) => !isCutFace(triCut[Math.floor(k / 3)])));
    this.skin.frustumCulled = false;
  }

  follow(dt: number): void {
    const { rag } = this;
    const { out, palm } = this.walker.loco;
    const before = rag.T.slice();
    rag.T.set(out.subarray(0, 72));
    for (const { prox, mid, dist } of LONG_BONES) {
      for (let k = 0; k < 3; k++) rag.T[3 * mid + k] = (out[3 * prox + k] + out[3 * dist + k]) / 2;
    }
    if (this.muscles) this.pull(before, dt);
    else rag.x.set(rag.T);
    for (const [i, wanted] of palm.entries()) wanted.toArray(rag.palm, 3 * i);
    rag.updateFrames();
    for (const [b, bone] of this.skin.skeleton.bones.entries())
      bone.matrixWorld.fromArray(rag.frames, 16 * b);
  }

  private pull(before: Float32Array, dt: number): void {
    const { rag } = this;
    const { root, vel } = this.walker.loco;
    rag.sanitizeTargets();
    for (let o = 0; o < 72; o++) rag.TV[o] = THREE.MathUtils.clamp((rag.T[o] - before[o]) / dt, -6, 6);
    for (let i = 0; i < 24; i++) rag.k[i] = rag.gc[i] = 1;
    for (let n = 0; n < Math.round(dt / H); n++) rag.step(H);

    // The root goes after a pelvis that lags.
    const dx = rag.x[3 * P.PELVIS] - rag.T[3 * P.PELVIS];
    const dz = rag.x[3 * P.PELVIS + 2] - rag.T[3 * P.PELVIS + 2];
    const lag = Math.hypot(dx, dz);
    if (lag <= 0.1) return;
    root.x += (dx * (lag - 0.1)) / lag;
    root.z += (dz * (lag - 0.1)) / lag;
    if (lag > 0.16) vel.multiplyScalar(0.9);
  }

  feet(): string {
    const { feet, phase } = this.walker.loco;
    return `phase ${phase.toFixed(2)}, ${feet.map((foot) => (foot.swing ? 'up' : 'down')).join(' ')}`;
  }
}
