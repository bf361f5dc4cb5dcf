// prepare.ts: reads the map that the page's address names, and its model, before the world is built.

import { type GLTF, GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { readSound } from './check';
import { compileBlender } from './compile/compile';
import type { CompiledMap, MapRecord } from './format';
import { applyGlbT } from './placement';
import { sanitizeCompiled } from './sanitize';
import { storedFile } from './store';

/**
 * `compiled` has been through `sanitizeCompiled`, so builders may rely on its ranges and limits.
 */
export interface PreparedMap {
  compiled: CompiledMap;
  gltf: GLTF | null; // the model
}

/** `cm` is a stored map, `src` the address of a file. */
export async function prepareCustom(address: URLSearchParams): Promise<PreparedMap> {
  const { json, glb } = await readSound(await bytesOf(address));
  // The loader takes a whole ArrayBuffer, and `glb` may be a view into a larger one: the slice
  // gives it a buffer with just the model's bytes.
  const gltf = glb && (await new GLTFLoader().parseAsync(glb.slice().buffer, ''));
  const report: string[] = [];
  // A compiled record wins over the model. With neither, null goes in and an empty map comes out.
  // Compiling runs first, so its lines precede those about limits in the report.
  const compiled = sanitizeCompiled(json.compiled || (gltf && compile(gltf, json, report)), report);
  if (report.length > 0) console.warn(`[quvmap]\n${report.join('\n')}`);
  return { compiled, gltf };
}

/**
 * `src` wins when both are given; with neither, the error names the map as null.
 */
async function bytesOf(address: URLSearchParams): Promise<Uint8Array> {
  const src = address.get('src');
  if (src) return new Uint8Array(await (await fetch(src)).arrayBuffer());
  const id = address.get('cm');
  const file = id === null ? null : await storedFile(id);
  if (!file) throw new Error(`custom map ${id} not found`);
  return file;
}

function compile({ scene, parser }: GLTF, { objects, settings }: MapRecord, report: string[]): unknown {
  console.warn(
    '[quvmap] this map was not exported by the map editor: compiling collisions now (slower to load)',
  );
  // Must come before compiling, which would otherwise measure the objects where the model file has
  // them.
  applyGlbT(scene, placement(settings));
  const result = compileBlender(scene, parser, objects, settings);
  report.push(...result.report);
  return result.compiled;
}

/**
 * Null leads to the default placement: no shift, no turn, scale 1.
 */
const placement = (settings: unknown): unknown =>
  typeof settings === 'object' && settings !== null && 'glbT' in settings ? settings.glbT : null;
