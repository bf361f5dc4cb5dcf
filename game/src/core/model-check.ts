// model-check.ts: whether a model file from outside may be given to a loader. Loaders trust what a file says of itself:
// they reserve the memory that it claims, ask the addresses that it names, and follow its nodes round in circles.

import { longerSide } from './picture-size';
import { MAX_BYTES } from './zip';

const MAGIC = 0x46546c67; // "glTF"
const JSON_CHUNK = 0x4e4f534a;
const BIN_CHUNK = 0x004e4942;
const HEADER = 12;
const CHUNK_HEADER = 8;

/** Bytes of a number by its code in the format. */
const NUMBER_BYTES: Readonly<Record<number, number>> = {
  5120: 1,
  5121: 1,
  5122: 2,
  5123: 2,
  5125: 4,
  5126: 4,
};
const NUMBERS: Readonly<Record<string, number>> = {
  SCALAR: 1,
  VEC2: 2,
  VEC3: 3,
  VEC4: 4,
  MAT2: 4,
  MAT3: 9,
  MAT4: 16,
};

const PICTURE_MAX = 4096; // px a side: 64 MB once it is decoded
const PICTURE_LEAST = 16; // bytes: in fewer no browser finds a picture

// What a file names again costs it a few letters, but the game makes a copy each time
const MOST_SCENES = 64;
const MOST_LAYERS = 8; // parts of a mesh that are one and the same
const MOST_CORNERS = 1e7; // of all that is drawn, three million triangles; more where the file has a byte for each

type Fields = Readonly<Record<string, unknown>>;

/** The reason why this .glb must not be loaded, for the player to read; null when it may be. */
export function modelFault(glb: Uint8Array): string | null {
  const chunks = split(glb);
  if (typeof chunks === 'string') return chunks;
  const { json, bin } = chunks;
  return (
    compressed(json) ??
    foreignAddress(json) ??
    falseSizes(json, bin.length) ??
    tangledNodes(json) ??
    endlessCopies(json) ??
    hugePicture(json, bin)
  );
}

function split(glb: Uint8Array): { json: Fields; bin: Uint8Array } | string {
  const view = new DataView(glb.buffer, glb.byteOffset, glb.byteLength);
  if (glb.length < HEADER + CHUNK_HEADER || view.getUint32(0, true) !== MAGIC) return 'not a GLB model';
  if (view.getUint32(4, true) !== 2) return 'a GLB model of another version than 2';
  const claimed = view.getUint32(8, true);
  if (claimed > glb.length) return 'the model file is cut off';
  const chunks = new Map<number, Uint8Array>();
  for (let at = HEADER; at + CHUNK_HEADER <= claimed; ) {
    const kind = view.getUint32(at + 4, true);
    const end = at + CHUNK_HEADER + view.getUint32(at, true);
    const known = kind === JSON_CHUNK || kind === BIN_CHUNK;
    if (known && chunks.has(kind)) return 'the model file is damaged'; // loaders would read the one, we the other
    chunks.set(kind, glb.subarray(at + CHUNK_HEADER, end));
    at = end;
  }
  const json = parse(chunks.get(JSON_CHUNK) ?? new Uint8Array());
  return json ? { json, bin: chunks.get(BIN_CHUNK) ?? new Uint8Array() } : 'the model file is damaged';
}

function parse(bytes: Uint8Array): Fields | null {
  try {
    return fields(JSON.parse(new TextDecoder().decode(bytes)));
  } catch {
    return null;
  }
}

/** Ways of packing that no loader of the game can undo. */
const PACKED = ['KHR_draco_mesh_compression', 'EXT_meshopt_compression', 'KHR_texture_basisu'];

function compressed({ extensionsRequired: needs }: Fields): string | null {
  const packed = Array.isArray(needs) && PACKED.some((way) => needs.includes(way));
  return packed ? 'the model is compressed; export it without compression' : null;
}

/** Everything must lie in the file itself. */
function foreignAddress(json: Fields): string | null {
  for (const kind of ['buffers', 'images']) {
    for (const { uri } of list(json, kind)) {
      if (uri !== undefined && !(typeof uri === 'string' && uri.startsWith('data:'))) {
        return 'the model asks for files outside its own; export it as one GLB file';
      }
    }
  }
  return null;
}

function falseSizes(json: Fields, bin: number): string | null {
  const tooMuch = 'the model claims more data than its file holds';
  const buffers = list(json, 'buffers').map(({ uri, byteLength }, i) => {
    const held = typeof uri === 'string' ? uri.length : i === 0 ? bin : 0;
    return size(byteLength) <= held ? size(byteLength) : Number.NaN;
  });
  if (buffers.some(Number.isNaN)) return tooMuch;
  const views = list(json, 'bufferViews').map((view) => {
    const end = size(view.byteOffset ?? 0) + size(view.byteLength);
    return end <= (buffers[size(view.buffer)] ?? -1) ? size(view.byteLength) : Number.NaN;
  });
  if (views.some(Number.isNaN)) return tooMuch;
  let unheld = 0; // bytes that a loader makes up: a sparse accessor starts from zeros
  for (const accessor of list(json, 'accessors')) {
    const { bufferView, byteOffset = 0, count, componentType, type } = accessor;
    const each = (NUMBER_BYTES[Number(componentType)] ?? Number.NaN) * (NUMBERS[String(type)] ?? Number.NaN);
    const bytes = size(count) * each;
    if (Number.isNaN(bytes)) return 'the model file is damaged';
    if (bufferView === undefined) unheld += bytes;
    else if (!(size(byteOffset) + bytes <= (views[size(bufferView)] ?? -1))) return tooMuch;
  }
  return unheld > MAX_BYTES ? tooMuch : null;
}

/** Each node hangs on one other at most, and none on itself by a detour. */
function tangledNodes(json: Fields): string | null {
  const below = list(json, 'nodes').map(({ children }) => (Array.isArray(children) ? children : []));
  const hangs = new Set<number>();
  for (const child of below.flat()) {
    if (!(size(child) < below.length)) return 'the model file is damaged';
    if (hangs.has(child)) return 'a node of the model hangs on two others';
    hangs.add(child);
  }
  const scenes = list(json, 'scenes').map(({ nodes }) => (Array.isArray(nodes) ? nodes : []));
  if (scenes.some((nodes) => new Set(nodes).size < nodes.length || nodes.some((node) => hangs.has(node)))) {
    return 'a scene of the model has a node twice';
  }
  const reached = [...below.keys()].filter((node) => !hangs.has(node));
  for (const node of reached) reached.push(...(below[node] ?? []));
  return reached.length < below.length ? 'a node of the model contains itself' : null;
}

function endlessCopies(json: Fields): string | null {
  const tooMuch = 'the model repeats itself too often';
  if (list(json, 'scenes').length > MOST_SCENES) return tooMuch;
  const accessors = list(json, 'accessors');
  const meshes = list(json, 'meshes').map((mesh) => {
    const parts = list(mesh, 'primitives').map(({ attributes, indices }) => ({ attributes, indices }));
    const different = new Set(parts.map((part) => JSON.stringify(part)));
    if (parts.length > MOST_LAYERS * different.size) return Number.POSITIVE_INFINITY;
    const corners = parts.map(({ attributes, indices }) => indices ?? fields(attributes)?.POSITION);
    return corners.reduce<number>((sum, index) => sum + (Number(accessors[size(index)]?.count) || 0), 0);
  });
  const drawn = list(json, 'nodes').reduce((sum, { mesh }) => sum + (meshes[size(mesh)] ?? 0), 0);
  const held = list(json, 'buffers').reduce((sum, { byteLength }) => sum + size(byteLength), 0);
  return drawn > Math.max(MOST_CORNERS, held) ? tooMuch : null;
}

/** Comes after `falseSizes`: every view lies within its buffer. */
function hugePicture(json: Fields, bin: Uint8Array): string | null {
  const buffers = list(json, 'buffers').map(({ uri }) => (typeof uri === 'string' ? dataIn(uri) : bin));
  const views = list(json, 'bufferViews').map(({ buffer, byteOffset = 0, byteLength }) =>
    buffers[size(buffer)].subarray(size(byteOffset), size(byteOffset) + size(byteLength)),
  );
  for (const { bufferView, uri } of list(json, 'images')) {
    const file = bufferView === undefined ? dataIn(String(uri)) : views[size(bufferView)];
    if (!file || file.length < PICTURE_LEAST) continue;
    const px = longerSide(file);
    if (px === 0) return 'a texture is neither PNG, JPEG nor WebP'; // browsers open others, however large
    if (px > PICTURE_MAX) return `texture is ${px}px; over ${PICTURE_MAX} is too large to load`;
  }
  return null;
}

/** What a data address holds; nothing when it is damaged. */
function dataIn(address: string): Uint8Array {
  const [head] = address.split(',', 1);
  const text = address
    .slice(head.length + 1)
    .replace(/%([0-9a-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
  try {
    const bytes = /;\s*base64\s*$/i.test(head) ? atob(text) : text;
    return Uint8Array.from({ length: bytes.length }, (_, i) => bytes.charCodeAt(i));
  } catch {
    return new Uint8Array();
  }
}

const fields = (value: unknown): Fields | null =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? { ...value } : null;

/** The records of a list; whatever else stands there counts as an empty one. */
function list(json: Fields, name: string): Fields[] {
  const value = json[name];
  return Array.isArray(value) ? value.map((entry) => fields(entry) ?? {}) : [];
}

/** A size or index as a file may give it; NaN makes every comparison fail. */
const size = (value: unknown): number =>
  typeof value === 'number' && Number.isSafeInteger(value) && value >= 0 ? value : Number.NaN;
