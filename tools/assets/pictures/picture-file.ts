// picture-file.ts: a drawn picture as a file that browsers read.

import { crc32, deflateSync } from 'node:zlib';
import { encode } from 'jpeg-js';

/** Four bytes a pixel: red, green, blue, and how much of what lies behind it hides. Row by row from the top. */
export interface Picture {
  width: number;
  height: number;
  data: Uint8ClampedArray;
}

const SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];
const DEPTH = 8; // bits a channel
const RGBA = 6;

/** For drawings and whatever is seen through. */
export function pngFile({ width, height, data }: Picture): Uint8Array {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([DEPTH, RGBA], 8);
  const rows = Buffer.alloc(height * (1 + 4 * width)); // each begins with its filter: 0, none
  for (let y = 0; y < height; y++) {
    rows.set(data.subarray(4 * width * y, 4 * width * (y + 1)), (1 + 4 * width) * y + 1);
  }
  const chunks = [chunk('IHDR', header), chunk('IDAT', deflateSync(rows, { level: 9 })), chunk('IEND')];
  return Buffer.concat([Buffer.from(SIGNATURE), ...chunks]);
}

/** For photos. `quality` from 1 to 100. */
export function jpegFile({ width, height, data }: Picture, quality = 88): Uint8Array {
  return encode({ width, height, data: Buffer.from(data) }, quality).data;
}

function chunk(name: string, content: Uint8Array = Buffer.alloc(0)): Buffer {
  const body = Buffer.concat([Buffer.from(name, 'latin1'), content]);
  const length = Buffer.alloc(4);
  length.writeUInt32BE(content.length);
  const sum = Buffer.alloc(4);
  sum.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, sum]);
}
