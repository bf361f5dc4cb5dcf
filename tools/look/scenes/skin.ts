// skin.ts: a person drawn with the shared skin, who bears marks.
// --arg wound=entry|exit|fragment|cut|defect|bandaid|gauze|skull|stain|burn|soot|urine|faeces|vomit|none, or a list
// --arg site=arm|chest|belly|cheek|brow|thigh|back|loin|hip: where the marks are, or a list; the first is looked at
// --arg look=SITE: looks there instead
// --arg from=close|side|near|far|front|face|behind: 0.3 m, the same aslant, 1 m, 15 m
// --arg pose=stand|bend|reach|raise|kick   sun=0|1   bleed=ML already lost   flow=ML a second   heat=0..1   cut=I   height=0..1: where on the bone
// --arg around=M: how far burns and soot reach
// --arg burnt=0..1: burnt through, all over   fire=1: and burning
// --arg inside=1: what there is to be seen behind holes and burnt skin
// --arg twist=DEG: turns the left hand and wrist about the forearm
// --arg woman=0..6: a woman with that shape of face
// --arg seed=N   people=N   shown=xray|iron   volume=0|1: whether bent joints keep their volume

import * as THREE from 'three';
import { finishAnatomy } from '../../../game/src/body/anatomy/warm-up';
import { TrialCreature, trialGame } from '../../../game/src/body/creature/trial';
import { WOUND, type Wound, type WoundKind } from '../../../game/src/body/creature/wounds';
import { yoxiDef } from '../../../game/src/body/design/person';
import { STANDARD } from '../../../game/src/body/design/tables';
import { particleAtRest } from '../../../game/src/body/health/rest-places';
import { CavityView } from '../../../game/src/body/insides/cavity-view';
import { CharredView } from '../../../game/src/body/insides/charred-view';
import { partInsides } from '../../../game/src/body/insides/parted';
import type { SkinBone } from '../../../game/src/body/shape/body-def';
import { B } from '../../../game/src/body/skeleton/bones';
import { P } from '../../../game/src/body/skeleton/particles';
import { cutPlane } from '../../../game/src/body/skin/cut-plane';
import { STAIN, type StainType } from '../../../game/src/body/skin/marks';
import { VOL_U } from '../../../game/src/body/skin/volume';
import { S } from '../../../game/src/core/settings';
import { choose, entry } from '../choose';
import type { Show } from '../stage';
import { STEPS, type Turn, turnJoints } from '../turn-joints';

declare global {
  interface Window {
    /** What the renderer has compiled and drawn. */
    skinScene?: THREE.WebGLInfo;
  }
}

/**
 * The order matters. Marks, burns and cuts are placed while the person still stands in the rest
 * pose, because sites and particles are looked up there. Then come the insides, which depend on
 * those wounds, then the pose, and last the camera, which follows the posed skin.
 */
export const show: Show = async ({ scene, camera, renderer, args }) => {
  const option = (name: string, otherwise: string) => args.get(name) ?? otherwise;
  const number = (name: string, otherwise: number) => Number(args.get(name) ?? otherwise);
  if (option('sun', '1') === '0') {
    scene.traverse((o) => {
      if (o instanceof THREE.DirectionalLight) o.intensity = 0;
    });
  }

  S.fx.npcShadows = true;
  const game = trialGame();
  game._id = number('seed', 4);
  const face = args.get('woman');
  // Tested against null because woman=0 is a valid face; without the argument the creature gets
  // its own default body.
  const def = face === null ? undefined : yoxiDef({ ...STANDARD, sex: 1, hair: 0, face: Number(face) });
  const person = new TrialCreature(game, 0, 0, 0, 0, def);
  const sites = option('site', 'arm')
    .split(',')
    .map((name) => siteOf(person, name));
  const look = args.get('look');
  const site = look ? siteOf(person, look) : sites[0];
  const around = number('around', 0.2);
  const bled = { lost: number('bleed', 15), rate: number('flow', 0) };
  // Every kind goes on every site: wound=entry,burn with site=arm,chest makes four marks.
  for (const name of option('wound', 'entry').split(',')) {
    for (const at of sites) mark(person, at, name, bled, { heat: number('heat', 0.45), around });
  }

  // Runs without burnt too and then writes 0, so after this cons holds nothing but the value of
  // burnt. Heat is overwritten only when burnt is above 0; otherwise what wound=burn added stays.
  person.marks.cons.fill(number('burnt', 0));
  if (number('burnt', 0) > 0) person.marks.heat.fill(1);
  person.fuel.fill(number('fire', 0));
  // The fills above write into the arrays directly, past the methods of marks, so the change is
  // flagged by hand.
  person.marks.dirty = true;

  const cut = number('cut', -1);
  // Height goes in as text or null, so that sever can tell "0" from not given.
  if (cut >= 0) sever(person, cut, args.get('height'));
  if (option('inside', '') === '1') await showInsides(person);
  if (option('shown', '') === 'xray') person.mesh.material = person.mats.xray;
  if (option('shown', '') === 'iron') person.mats.u.uIron.value = 1;
  VOL_U.uVolFix.value = number('volume', 0);
  // Pose, twist, camera: the twist is laid on the bone matrices once the pose is synced, and
  // lookAt reads those matrices.
  takePose(person, choose(args, 'pose', POSES, 'stand'));
  twistForearm(person, number('twist', 0));
  lookAt(camera, person, site, choose(args, 'from', VIEWS, 'close'));

  // Counts from 1 because the marked person is the first: people=3 adds two, at 0.6, -0.8 and 1.2,
  // -1.6.
  for (let n = 1; n < number('people', 1); n++) new TrialCreature(game, 0.6 * n, -0.8 * n);
  // filter also makes a copy, which is needed: scene.add takes each body out of the children of
  // its old parent.
  const bodies = game.world.scene.children.filter((o) => o instanceof THREE.SkinnedMesh);
  scene.add(...bodies);
  // The renderer's own live object, so a reader sees the counts as they are at that moment.
  window.skinScene = renderer.info;
  return {
    // Only the creatures' clocks and marks move on; no physics runs here, so the pose holds.
    step(dt) {
      for (const c of game.creatures) {
        c.time += dt;
        c.marks.update(dt);
      }
    },
  };
};

// ---- marks

interface Site {
  /**
   * The bone of the triangle that was hit; lookAt uses it to carry p and n into the pose.
   */
  bone: SkinBone;
  p: THREE.Vector3; // in the rest pose, where the person is made
  n: THREE.Vector3;
}

/** From where the skin is looked for, and towards where. */
const SITES: Record<string, [from: number[], towards: number[]]> = {
  arm: [
    [1, 1.03, -0.025],
    [-1, 0, 0],
  ],
  chest: [
    [0.07, 1.33, 1],
    [0, 0, -1],
  ],
  belly: [
    [0.03, 1.12, 1],
    [0, 0, -1],
  ],
  cheek: [
    [0.3, 1.61, 1],
    [-0.25, 0, -1],
  ],
  brow: [
    [0.02, 1.7, 1],
    [0, 0, -1],
  ],
  thigh: [
    [0.1, 0.75, 1],
    [0, 0, -1],
  ],
  back: [
    [-0.06, 1.3, -1],
    [0, 0, 1],
  ],
  loin: [
    [0.03, 1.12, -1],
    [0, 0, 1],
  ],
  hip: [
    [0.185, 0.87, 0], // between the leg and the hand that hangs beside it
    [-1, 0, 0],
  ],
};

/**
 * Shoots a ray at the skin in its rest shape and tries every triangle. A ray that meets none
 * leaves bone 0 with point and normal at zero.
 */
function siteOf({ def: { BODY } }: TrialCreature, name: string): Site {
  const [from, towards] = entry(SITES, name, 'site').map((v) => new THREE.Vector3().fromArray(v));
  const ray = new THREE.Ray(from, towards.normalize());
  const corner = (k: number) => new THREE.Vector3().fromArray(BODY.pos, 3 * BODY.idx[k]);
  const site = { bone: 0, p: new THREE.Vector3(), n: new THREE.Vector3() };
  let least = Number.POSITIVE_INFINITY;
  for (let t = 0; t < BODY.tris; t++) {
    const triangle = new THREE.Triangle(corner(3 * t), corner(3 * t + 1), corner(3 * t + 2));
    // The true skips triangles that face away from the ray, so a hit is on the outer side of the
    // skin.
    const hit = ray.intersectTriangle(triangle.a, triangle.b, triangle.c, true, new THREE.Vector3());
    // Keeps the nearest hit. The ray for arm comes in from x = 1 and may go on through the trunk,
    // which lies farther off.
    if (!hit || hit.distanceTo(from) >= least) continue;
    least = hit.distanceTo(from);
    triangle.getNormal(site.n);
    site.p = hit;
    site.bone = BODY.triBone[t];
  }
  return site;
}

/**
 * Kind, size of the hole in metres, and what sets this wound apart from a plain one of its kind.
 */
const OPENINGS: Record<string, [kind: WoundKind, hole: number, extra?: Partial<Wound>]> = {
  entry: [WOUND.ENTRY, 0.0045],
  exit: [WOUND.EXIT, 0.011],
  fragment: [WOUND.FRAGMENT, 0.004],
  cut: [WOUND.SLIT, 0.004, { slitL: 0.035, axis: new Float32Array([0, 0.5, 0.85]) }],
  defect: [WOUND.DEFECT, 0.045],
  skull: [WOUND.HEAD_DEFECT, 0.035],
  bandaid: [WOUND.ENTRY, 0.0045, { dressed: 'bandaid', soak: 0.5 }],
  gauze: [WOUND.EXIT, 0.011, { dressed: 'gauze', soak: 0.4 }],
};

const STAINS: Record<string, StainType> = {
  urine: STAIN.URINE,
  faeces: STAIN.FAECES,
  vomit: STAIN.VOMIT,
  stain: STAIN.BLOOD,
};

/**
 * Tries the name as an opening first, then as burn or soot; none does nothing, and whatever is
 * left is looked up among the stains.
 */
function mark(
  person: TrialCreature,
  { bone, p, n }: Site,
  name: string,
  bled: Pick<Wound, 'lost' | 'rate'>,
  { heat, around }: { heat: number; around: number },
): void {
  const { marks } = person;
  const opening = OPENINGS[name];
  if (opening) {
    const [kind, hole, extra] = opening;
    // The fixed seed keeps the wound alike from run to run. extra is spread last, so its values
    // win over the common ones.
    person.addWound(bone, p.x, p.y, p.z, n.x, n.y, n.z, kind, hole, { seed: 0.37, ...bled, ...extra });
    // Leans on the order of the WOUND numbers: from DEFECT on, the hole is wide enough to look
    // through, and the skin beyond it shows its back faces.
    if (kind >= WOUND.DEFECT) person.mats.normal.side = THREE.DoubleSide;
  } else if (name === 'burn') {
    // Every particle within reach gets the full heat, with no fading towards the rim.
    for (const i of nearParticles(person, p, around)) marks.addHeat(i, heat);
  } else if (name === 'soot') {
    for (const i of nearParticles(person, p, around)) marks.addSoot(i, 0.8);
  } else if (name !== 'none') {
    marks.stainWorld(bone, p.x, p.y, p.z, 0.05, 0.8, entry(STAINS, name, 'wound'));
  }
}

/**
 * Measures in the rest pose, where p lies too, so it must not be given a point of the posed body.
 * The limit itself is outside: with a reach of 0.2 a particle at 0.15 counts, one at exactly 0.2
 * does not.
 */
function nearParticles({ def: { NP, REST } }: TrialCreature, p: THREE.Vector3, reach: number): number[] {
  const at = new THREE.Vector3();
  return Array.from({ length: NP }, (_, i) => i).filter(
    (i) => at.fromArray(REST, 3 * i).distanceTo(p) < reach,
  );
}

async function showInsides(person: TrialCreature): Promise<void> {
  await finishAnatomy();
  // Each view is made only where there is something to see: a wound from DEFECT on, or burnt skin.
  if (person.wounds.some((w) => w.kind >= WOUND.DEFECT)) person.cavView = new CavityView(person);
  // One particle answers for all, since show filled cons evenly.
  if (person.marks.cons[0] > 0) person.charView = new CharredView(person);
  // Synced once here, because the scene's step does not do it.
  person.cavView?.sync(false);
  person.charView?.sync(false);
}

/** Moves what the cut takes off aside, so that both faces show. */
function sever({ rag, def, mats }: TrialCreature, cut: number, height?: string | null): void {
  // A cut with a negative long has no long bone of its own; bone 0 keeps the index valid.
  const { prox, dist } = def.LONG_BONES[Math.max(0, def.CUTS[cut].long)];
  // The height runs along the bone: 0 is its near end, 0.5 the middle, 1 the far end. Null counts
  // as 0 here, but the result is then not used.
  const at = particleAtRest(def, prox).lerp(particleAtRest(def, dist), Number(height));
  partInsides(mats.u, def, cut, height ? cutPlane(def, cut, at, null) : null);
  // One bit for each cut: cut 3 gives 8. Assigned, not added, so just this cut is open.
  mats.u.uCutMask.value = 1 << cut;
  rag.severed[cut] = 1;
  // Lowers the y of each particle in the piece by 15 cm. The mesh follows when takePose syncs, so
  // sever has to run before it.
  for (const i of def.CUTS[cut].piece) rag.x[3 * i + 1] -= 0.15;
}

// ---- pose and camera

const FOREARM = [P.WRI_L, P.HAND_L];
const FOOT = [P.ANK_L, P.HEEL_L, P.TOE_L];
const ARM = [P.ELB_L, ...FOREARM];
/**
 * Everything that turns along when the trunk bends, both arms included; a point left out would
 * stay behind and stretch the body.
 */
const UPPER = [P.CHEST, P.NECK, P.SHO_L, P.SHO_R, P.HEAD, P.FACE, ...ARM, P.ELB_R, P.WRI_R, P.HAND_R];

/**
 * Each turn names all the points beyond its joint, so that the limb stays whole. The turns add up:
 * in kick the shin gets -90 from the hip and 120 from the knee, 30 degrees in all.
 */
const POSES: Record<string, Turn[]> = {
  stand: [],
  kick: [
    { joint: P.KNEE_L, moves: FOOT, axis: 'x', degrees: 120 },
    { joint: P.HIP_L, moves: [P.KNEE_L, ...FOOT], axis: 'x', degrees: -90 },
  ],
  bend: [
    { joint: P.SPINE, moves: UPPER, axis: 'x', degrees: 40 },
    { joint: P.PELVIS, moves: [P.SPINE, ...UPPER], axis: 'x', degrees: 25 },
  ],
  raise: [{ joint: P.SHO_L, moves: ARM, axis: 'z', degrees: 135 }],
  reach: [
    { joint: P.ELB_L, moves: FOREARM, axis: 'x', degrees: -95 },
    { joint: P.SHO_L, moves: ARM, axis: 'x', degrees: -25 },
  ],
};

/**
 * Each round makes an equal share of every turn and syncs, so the pose grows instead of jumping:
 * with 10 steps, 135 degrees would go in parts of 13.5. Even stand, with no turns, gets its syncs,
 * which bring the shift from sever to the mesh.
 */
function takePose(person: TrialCreature, turns: Turn[]): void {
  for (let step = 0; step < STEPS; step++) {
    turnJoints(person.rag.x, turns, 1 / STEPS);
    person.syncPose();
  }
}

function twistForearm({ mesh }: TrialCreature, degrees: number): void {
  const turn = new THREE.Matrix4().makeRotationY(THREE.MathUtils.degToRad(degrees));
  const { bones } = mesh.skeleton;
  // Multiplied from the right, the turn is about each bone's own y axis. The hand needs it as
  // well, since changing one world matrix does not carry over to another bone.
  for (const bone of [B.FORE2_L, B.HAND_L]) bones[bone].matrixWorld.multiply(turn);
}

/** Metres from what is looked at, and degrees around it from where its skin faces. */
const VIEWS: Record<string, { away: number; turn: number; whole?: boolean }> = {
  close: { away: 0.3, turn: 12 },
  side: { away: 0.3, turn: -60 },
  near: { away: 1, turn: 20 },
  front: { away: 3.2, turn: 20, whole: true },
  behind: { away: 3.2, turn: 200, whole: true },
  far: { away: 15, turn: 20, whole: true },
  face: { away: 0.55, turn: 20, whole: true },
};

function lookAt(
  camera: THREE.PerspectiveCamera,
  person: TrialCreature,
  site: Site,
  { away, turn, whole }: (typeof VIEWS)[string],
): void {
  // For the views of the whole person: face, nearer than 1 m, aims at head height, the others at
  // the middle of the body. The remaining views replace this target below.
  const target = new THREE.Vector3(0, away < 1 ? 1.64 : 0.9, 0);
  const towards = new THREE.Vector3(0, 0.08, 1);
  if (!whole) {
    const bone = person.mesh.skeleton.bones[site.bone].matrixWorld;
    // Undoes the bone's rest frame, then applies its present one: this takes a point of the rest
    // pose to where the posed skin has it.
    const fromRest = new THREE.Matrix4().fromArray(person.def.REST_INV, 16 * site.bone).premultiply(bone);
    target.copy(site.p).applyMatrix4(fromRest);
    // As a direction it is only rotated, not shifted, and comes out with length 1, so away stays
    // true in metres.
    towards.copy(site.n).transformDirection(fromRest);
  }
  // Turned about the upright axis, so the height of the view stays: front looks from 0.9 + 3.2 *
  // 0.08, about 1.16 m up, and so does behind at 200 degrees.
  towards.applyAxisAngle(new THREE.Vector3(0, 1, 0), THREE.MathUtils.degToRad(turn));
  camera.position.copy(target).addScaledVector(towards, away);
  camera.lookAt(target);
}
