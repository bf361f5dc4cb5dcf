// build.ts: which structure is built how. Most stand alone; spine, cord, gut and vessels are joined first.

import { setBones } from '../fields/chest';
import { fromBake } from '../meshing/baked';
import { bakeKey, sdfSpec } from '../meshing/catalogue';
import { ownerAt } from '../meshing/owners';
import { sdfMesh } from '../meshing/sdf-mesh';
import { type AnatomyStruct, KIND } from '../structures';
import { type Accumulator, GROUP, groupOf, linear, type Tissue } from './accumulator';
import { brainMesh, brainstemMesh, cerebellumMesh } from './brain';
import { type Capsule, chains, isCapsule } from './chains';
import { gutTube, packedGut, stomachTube } from './gut';
import { simpleBone, skullShell } from './simple-bones';
import { simpleOrgan } from './simple-organs';
import { tube } from './solids';
import { cordTube, spineColumn } from './spine';
import { vesselNet } from './vessels';

/** What is joined before it is built. */
interface Joined {
  spine: Capsule[];
  cord: Capsule[];
  /**
   * A list per id, so that tubes with different ids are not joined even where their ends nearly
   * touch.
   */
  guts: Map<string, Capsule[]>; // by id
  vessels: Capsule[];
}

/** `shell`: what one looks through. Yields between pieces. */
export function* addStructures(
  opaque: Accumulator,
  shell: Accumulator,
  structs: readonly AnatomyStruct[],
): Generator<undefined> {
  setBones(structs);
  const joined: Joined = { spine: [], cord: [], guts: new Map(), vessels: [] };
  // A failed lookup is kept as well, so the entries of one id go the same way: a single mesh for
  // them all, or a shape for each.
  const meshed = new Map<string, boolean>(); // by id: whether its field has a mesh
  for (const s of structs) {
    // The diaphragm goes by its field's name, so it lands in the shell whatever its kind.
    const g = s.kind === KIND.SHELL || s.sdf === 'diaphragm' ? shell : opaque;
    g.group = groupOf(s.kind);
    if (s.sdf && !meshed.has(s.id)) meshed.set(s.id, addField(g, s, structs));
    if (s.sdf && meshed.get(s.id)) continue;
    // The order matters: collect needs a second end and, when it returns true, has already stored
    // the capsule. A vessel of one point therefore skips it and is drawn at once.
    if (!isCapsule(s) || !collect(joined, s)) yield* addSingle(g, s);
    yield;
  }

  // The loop leaves the group of the last structure behind, so it is set anew before each kind of
  // joined tube. With no bones collected, chains returns an empty list and nothing is added.
  opaque.group = GROUP.BONE;
  for (const chain of chains(joined.spine)) spineColumn(opaque, chain);
  yield;
  opaque.group = GROUP.ORGAN;
  for (const segments of joined.guts.values()) {
    // The whole gut takes the colour of its first entry, which exists because collect makes a list
    // only together with a capsule.
    for (const chain of chains(segments)) gutTube(opaque, chain, colorOf(segments[0]));
    yield;
  }
  opaque.group = GROUP.NERVE;
  for (const chain of chains(joined.cord)) cordTube(opaque, chain);
  yield;
  yield* vesselNet(opaque, joined.vessels);
}

/** False when no ready mesh fits: each of its capsules is then drawn by itself. */
function addField(g: Accumulator, s: AnatomyStruct, structs: readonly AnatomyStruct[]): boolean {
  if (!s.sdf) return false;
  const spec = sdfSpec(s.sdf, s);
  const mesh = fromBake(bakeKey(s.sdf, s, spec), spec);
  // Called for the first entry of an id only, so that entry's colour serves the whole mesh. The
  // owner lookup gets the full list because the other entries have to be found in it.
  if (mesh) sdfMesh(g, mesh, spec, ownerAt(structs, s.id), colorOf(s));
  return mesh !== null;
}

/** True for what will be joined to others. */
function collect({ spine, cord, guts, vessels }: Joined, s: Capsule): boolean {
  if (s.kind === KIND.CORD) cord.push(s);
  else if (s.kind === KIND.ARTERY || s.kind === KIND.VEIN || s.kind === KIND.NERVE) vessels.push(s);
  else if (s.kind === KIND.BONE && s.shape === 'vert') spine.push(s);
  else if (s.kind === KIND.ORGAN && s.shape === 'gut') guts.set(s.id, [...(guts.get(s.id) ?? []), s]);
  else return false;
  return true;
}

const colorOf = ({ color }: AnatomyStruct) => linear(color ?? 0xffffff);

function* addSingle(g: Accumulator, s: AnatomyStruct): Generator<undefined> {
  const tissue: Tissue = { color: colorOf(s), struct: s.index, bone: s.bone };
  if (s.kind === KIND.SHELL) skullShell(g, s, tissue);
  else if (s.kind === KIND.BONE) simpleBone(g, s, tissue);
  else if (s.kind === KIND.ORGAN) yield* addOrgan(g, s, tissue);
  else {
    const [x, y, z] = s.a; // a vessel or nerve of one point
    // A tube needs a direction, so a second point is set 0.01 above the first. The radius is the
    // same along its length.
    tube(g, [s.a, [x, y + 0.01, z]], s.kind === KIND.CORD ? 8 : 6, () => s.r, tissue);
  }
}

function* addOrgan(g: Accumulator, s: AnatomyStruct, tissue: Tissue): Generator<undefined> {
  // Tested before the ends are, since this tube follows a fixed centreline and takes nothing from
  // the structure but its tissue.
  if (s.shape === 'stomach') stomachTube(g, tissue);
  else if (!isCapsule(s)) simpleOrgan(g, s, tissue);
  else if (s.shape === 'brain') yield* brainMesh(g, s, tissue);
  else if (s.shape === 'cerebellum') cerebellumMesh(g, s, tissue);
  else if (s.shape === 'brainstem') brainstemMesh(g, s, tissue);
  else if (s.shape === 'coil' && s.packed) packedGut(g, s, tissue);
  else simpleOrgan(g, s, tissue);
}
