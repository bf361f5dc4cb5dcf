/*
 * Checks that longerSide reads the longer side from a file's head, for pictures encoded on the
 * spot and WebP bytes kept as base64. Most kinds come both wide and high, so looking at one side
 * only would fail.
 */
import { expect, it } from 'vitest';
import { jpegFile, pngFile } from '../../../tools/assets/pictures/picture-file';
import { longerSide } from './picture-size';

const drawn = (width: number, height: number) => ({
  width,
  height,
  data: new Uint8ClampedArray(4 * width * height),
});
const bytes = (text: string) => new Uint8Array(Buffer.from(text, 'base64'));

/** A photo behind a small copy of itself and some bytes that belong nowhere, as cameras leave them. */
function withThumbnail(photo: Uint8Array, small: Uint8Array): Uint8Array {
  const segment = Buffer.from([0xff, 0xe1, 0, 0, ...small]);
  // The length counts its own two bytes but not the mark, so jpegSide jumps the whole small
  // picture and never meets its 16 px frame.
  segment.writeUInt16BE(small.length + 2, 2);
  // The 0 and 7 are stepped over singly; 0xff before the next mark's own 0xff counts as filling.
  return Buffer.concat([photo.subarray(0, 2), segment, Buffer.from([0, 7, 0xff]), photo.subarray(2)]);
}

// The text has 43 bytes, enough to pass the length check, so its first bytes must rule it out.
it.each<[what: string, file: Uint8Array, px: number]>([
  ['a wide PNG', pngFile(drawn(5000, 1)), 5000],
  ['a high PNG', pngFile(drawn(2, 4097)), 4097],
  ['a wide JPEG', jpegFile(drawn(5000, 1)), 5000],
  ['a high JPEG', jpegFile(drawn(2, 4097)), 4097],
  ['a JPEG with a thumbnail', withThumbnail(jpegFile(drawn(900, 8)), jpegFile(drawn(16, 8))), 900],
  ['a wide lossless WebP', bytes('UklGRh4AAABXRUJQVlA4TBEAAAAvABAAAAfQ//73v/+BiOh/AAA='), 4097],
  ['a high lossless WebP', bytes('UklGRh4AAABXRUJQVlA4TBEAAAAvAAAABAfQ//73v/+BiOh/AAA='), 4097],
  ['the head of a wide lossy WebP', bytes('UklGRqoAAABXRUJQVlA4IJ4AAAAQEQCdASoBEAEAP83m8XO/'), 4097],
  ['the head of a high lossy WebP', bytes('UklGRqoAAABXRUJQVlA4IJ4AAAAQEQCdASoBAAEQP83m8XO/'), 4097],
  ['the head of a WebP with colour profile', bytes('UklGRqYCAABXRUJQVlA4WAoAAAAgAAAAAgAAhxMASUNDUMgB'), 5000],
  ['a JPEG that ends too early', jpegFile(drawn(5000, 1)).subarray(0, 100), 0],
  ['a text', new TextEncoder().encode('This is no picture, whatever its name says.'), 0],
])('%s', (_, file, px) => {
  expect(longerSide(file)).toBe(px);
});
