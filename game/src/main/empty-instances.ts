// empty-instances.ts: an instanced mesh without instances draws nothing and still costs a change of shader in
// every pass. Blood drops, shards and flies are such meshes most of the time: they sit out the draw.

import { InstancedMesh, type Object3D } from 'three';

const SCAN_EVERY = 2000; // ms

let scanAt = 0; // ms
const eligible: InstancedMesh[] = [];
const seen = new WeakSet<InstancedMesh>();
const hidden: InstancedMesh[] = []; // the first `out`: an emptied list would ask for new memory in every frame
let out = 0;

/** Before a draw. `now` in ms. */
export function hideEmptyIM(now: number, scenes: readonly Object3D[]): void {
  if (now > scanAt) {
    // The first picture waits for no shader that it doesn't show: the warm-up brings those.
    const note = scanAt === 0 ? wait : consider;
    scanAt = now + SCAN_EVERY;
    eligible.length = 0;
    for (const scene of scenes) scene.traverse(note);
  }
  for (let i = 0; i < eligible.length; i++) {
    const mesh = eligible[i];
    if (mesh.count > 0 || !mesh.visible) continue;
    mesh.visible = false;
    hidden[out++] = mesh;
  }
}

/** After it: brings back exactly those that were hidden here. */
export function showEmptyIM(): void {
  while (out > 0) hidden[--out].visible = true;
}

function wait(o: Object3D): void {
  if (o instanceof InstancedMesh) seen.add(o);
  consider(o);
}

/** A new mesh is drawn until the next scan, so that its shader is ready before its first real use. */
function consider(o: Object3D): void {
  if (!(o instanceof InstancedMesh)) return;
  if (seen.has(o)) eligible.push(o);
  else seen.add(o);
}
