// load.ts: fetches the airliner's model. A page plays one map, so there is one at most.

import { type GLTF, GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';

const FILE = 'models/airbus.glb';

let loaded: GLTF | null = null;

export async function loadAirbusModel(url = FILE): Promise<GLTF> {
  try {
    loaded = await new GLTFLoader().loadAsync(url);
    return loaded;
  } catch (cause) {
    throw new Error(`[airbus] ${url}`, { cause });
  }
}

export function loadedModel(): GLTF {
  if (!loaded) throw new Error(`[airbus] ${FILE} 沒有載入`);
  return loaded;
}
