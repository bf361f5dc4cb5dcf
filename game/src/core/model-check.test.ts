/*
 * Feeds hand-built GLB files to `modelFault` and compares the reason it returns, null meaning that
 * the model may load. The small glTF records at the top are spread into table rows, each changed
 * just enough to provoke one fault. `model` wraps such a record in the binary container, with
 * zeros as its data. Later tests reach below the JSON: cut or doubled files, and pictures whose
 * bytes have to be read.
 */
import { expect, it } from 'vitest';
import { pngFile } from '../../../tools/assets/pictures/picture-file';
import { modelFault } from './model-check';

const FLOAT = 5126;
/**
 * Three corners of three 4-byte floats make 36 bytes, which fill the view and the buffer of `held`
 * exactly. One corner more needs 48 and must fail.
 */
const corners = { bufferView: 0, componentType: FLOAT, count: 3, type: 'VEC3' };
const held = { buffers: [{ byteLength: 36 }], bufferViews: [{ buffer: 0, byteLength: 36 }] };
const TRIANGLE = { attributes: { POSITION: 0 } };
/**
 * Without a `bufferView` its bytes count as made up by the loader, so a huge `count` costs the
 * file nothing.
 */
const sparse = { componentType: FLOAT, count: 3, type: 'VEC3', sparse: { count: 1 } };

// The first fault found is the one reported, so a row has to pass the checks that run before its
// own. In 'a node in itself', nodes 1 and 2 each hang on just one other; the fault shows only
// because the walk from node 0 reaches one node of three.
it.each<[what: string, json: unknown, fault: string | null]>([
  ['a triangle', { ...held, accessors: [corners] }, null],
  ['a sparse shape beside it', { ...held, accessors: [corners, sparse] }, null],
  ['a picture in the text', { images: [{ uri: 'data:image/png;base64,AAAA' }, { bufferView: 0 }] }, null],
  ['a tree of nodes', { nodes: [{ children: [1, 2] }, {}, { children: [3] }, {}] }, null],
  ['a picture elsewhere', { images: [{ uri: 'http://example.org/a.png' }] }, 'outside its own'],
  ['corners elsewhere', { buffers: [{ uri: 'corners.bin', byteLength: 36 }] }, 'outside its own'],
  ['a buffer of 1 GB', { buffers: [{ byteLength: 2 ** 30 }] }, 'more data than'],
  [
    'a view past the end',
    { ...held, bufferViews: [{ buffer: 0, byteOffset: 30, byteLength: 36 }] },
    'more data than',
  ],
  ['too many corners', { ...held, accessors: [{ ...corners, count: 4 }] }, 'more data than'],
  ['1.1 GB of zeros', { ...held, accessors: [{ ...sparse, count: 1e8 }] }, 'more data than'],
  ['an unknown kind of number', { ...held, accessors: [{ ...corners, componentType: 1 }] }, 'damaged'],
  ['a node in itself', { nodes: [{}, { children: [2] }, { children: [1] }] }, 'contains itself'],
  ['a node twice', { nodes: [{ children: [2] }, { children: [2] }, {}] }, 'hangs on two'],
  ["a node that isn't there", { nodes: [{ children: [7] }] }, 'damaged'],
  ['nulls in its lists', { nodes: [null], buffers: [null], accessors: null }, 'more data than'],
  ['a node twice in a scene', { nodes: [{}], scenes: [{ nodes: [0, 0] }] }, 'a node twice'],
  [
    'a node in a scene and in another',
    { nodes: [{ children: [1] }, {}], scenes: [{ nodes: [0, 1] }] },
    'a node twice',
  ],
  ['a part twice', { ...held, accessors: [corners], meshes: [{ primitives: [TRIANGLE, TRIANGLE] }] }, null],
  [
    'a part 9 times',
    { meshes: [{ primitives: Array(9).fill(TRIANGLE) }], nodes: [{ mesh: 0 }] },
    'repeats itself',
  ],
  [
    'eleven copies of a million corners',
    {
      accessors: [{ ...sparse, count: 1e6 }],
      meshes: [{ primitives: [TRIANGLE] }],
      nodes: Array(11).fill({ mesh: 0 }),
    },
    'repeats itself',
  ],
  ['packed corners', { extensionsRequired: ['KHR_draco_mesh_compression'] }, 'compressed'],
  ['no record', [], 'damaged'],
])('judges %s', (_what, json, fault) => {
  const found = modelFault(model(JSON.stringify(json), 36));
  if (fault) expect(found).toContain(fault);
  else expect(found).toBeNull();
});

it('lets a scan of four million triangles pass, which repeats nothing', () => {
  // One-byte indices: 12 million corners are over the fixed limit of 10 million, but the buffer
  // holds as many bytes, and the larger of the two numbers counts.
  const byteLength = 1.2e7;
  const scan = {
    buffers: [{ byteLength }],
    bufferViews: [{ buffer: 0, byteLength }],
    accessors: [{ bufferView: 0, componentType: 5121, count: byteLength, type: 'SCALAR' }],
    meshes: [{ primitives: [{ attributes: {}, indices: 0 }] }],
    nodes: [{ mesh: 0 }],
  };
  expect(modelFault(model(JSON.stringify(scan), byteLength))).toBeNull();
});

it('refuses what is no whole model', () => {
  const whole = model('{}', 36);
  expect(modelFault(new Uint8Array())).toContain('not a GLB');
  // Longer than the 20 bytes of the two headers, so that the magic number refuses it and not the
  // length.
  expect(modelFault(new TextEncoder().encode('a text of some length, but no model'))).toContain('not a GLB');
  expect(modelFault(whole.subarray(0, -8))).toContain('cut off');
  expect(modelFault(model('{"nodes":[}', 0))).toContain('damaged');
});

it.each([
  [4096, null],
  [4097, 'texture is 4097px'],
])('judges a picture %i px wide, wherever it lies in the file', (width, fault) => {
  const picture = pngFile({ width, height: 1, data: new Uint8ClampedArray(4 * width) });
  const { length: byteLength } = picture;
  // The address names no picture type, so the verdict has to come from the bytes.
  const uri = `data:application/octet-stream;base64,${Buffer.from(picture).toString('base64')}`;
  const view = { bufferViews: [{ buffer: 0, byteLength }], images: [{ bufferView: 0 }] };
  const inside = model(JSON.stringify({ buffers: [{ byteLength }], ...view }), byteLength);
  // The binary chunk comes last in the file, so the picture fills its final `byteLength` bytes.
  inside.set(picture, inside.length - byteLength);
  const asText = [{ images: [{ uri }] }, { buffers: [{ uri, byteLength }], ...view }];
  for (const file of [inside, ...asText.map((json) => model(JSON.stringify(json), 0))]) {
    const found = modelFault(file);
    if (fault) expect(found).toContain(fault);
    else expect(found).toBeNull();
  }
});

it('refuses a kind of picture whose size it cannot tell, though browsers open it', () => {
  // In latin1 each \xff stays one byte. The padding to 40 lifts it over the 16 bytes below which a
  // picture is skipped.
  const gif = Buffer.from('GIF89a\xff\xff\xff\xff'.padEnd(40, '\0'), 'latin1').toString('base64');
  const images = [{ uri: `data:image/png;base64,${gif}` }];
  expect(modelFault(model(JSON.stringify({ images }), 0))).toContain('neither PNG');
});

it('refuses a second record behind the one that it has judged', () => {
  const [sound, other] = [model('{}', 0), model('{"images":[{"uri":"http://example.org/a.png"}]}', 0)];
  const both = Buffer.concat([sound, other.subarray(12)]);
  // The header must claim the joined length; with the old one reading would stop before the second
  // JSON chunk.
  both.writeUInt32LE(both.length, 8);
  expect(modelFault(both)).toContain('damaged');
});

function model(json: string, bin: number): Uint8Array {
  // Padded with spaces, which JSON.parse ignores, to a multiple of four. Characters are counted,
  // so this holds for ASCII only.
  const text = new TextEncoder().encode(json.padEnd(Math.ceil(json.length / 4) * 4));
  // 28 is the file header of 12 bytes and two chunk headers of 8. For '{}' and 36 that makes 28 +
  // 4 + 36 = 68, with the data starting at 32.
  const out = new Uint8Array(28 + text.length + bin);
  const words = [0x46546c67, 2, out.length, text.length, 0x4e4f534a];
  const view = new DataView(out.buffer);
  for (const [i, word] of words.entries()) view.setUint32(4 * i, word, true);
  out.set(text, 20);
  view.setUint32(20 + text.length, bin, true);
  view.setUint32(24 + text.length, 0x004e4942, true);
  return out;
}
