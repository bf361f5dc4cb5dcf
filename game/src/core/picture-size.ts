// picture-size.ts: how large a picture will be once it is decoded, read from the head of its file. A few bytes can
// unpack to more than the page's memory.

const PNG = 0x89504e47;
const IHDR = 0x49484452;
const JPEG = 0xffd8;
const RIFF = 0x52494646;
const WEBP = 0x57454250;
const LEAST = 30; // bytes: no picture is shorter

/** The longer side of a PNG, JPEG or WebP, px; 0 for any other file. */
export function longerSide(file: Uint8Array): number {
  if (file.length < LEAST) return 0;
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength);
  if (view.getUint32(0) === PNG) return pngSide(view);
  if (view.getUint16(0) === JPEG) return jpegSide(view);
  return view.getUint32(0) === RIFF && view.getUint32(8) === WEBP ? webpSide(view) : 0;
}

/** Some decoders allow other chunks before the header. */
function pngSide(view: DataView): number {
  for (let at = 8; at + 16 <= view.byteLength; at += 12 + view.getUint32(at)) {
    if (view.getUint32(at + 4) === IHDR) return Math.max(view.getUint32(at + 8), view.getUint32(at + 12));
  }
  return 0;
}

/** Like decoders it passes over whatever stands between two segments. */
function jpegSide(view: DataView): number {
  for (let at = 2; at + 9 <= view.byteLength; ) {
    const mark = view.getUint8(at + 1);
    if (view.getUint8(at) !== 0xff || mark === 0xff) at++;
    else if (beginsFrame(mark)) return Math.max(view.getUint16(at + 5), view.getUint16(at + 7));
    else at += 2 + (standsAlone(mark) ? 0 : Math.max(2, view.getUint16(at + 2)));
  }
  return 0;
}

/** Three marks of the same row hold tables. */
const beginsFrame = (mark: number) => mark >= 0xc0 && mark <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(mark);

/** Such a mark has no segment, and no length, behind it. */
const standsAlone = (mark: number) => mark <= 0x01 || (mark >= 0xd0 && mark <= 0xd9);

const LOSSY = 0x56503820; // "VP8 "
const LOSSLESS = 0x5650384c; // "VP8L"
const EXTENDED = 0x56503858; // "VP8X"
const BITS_14 = 0x3fff;

function webpSide(view: DataView): number {
  const kind = view.getUint32(12);
  if (kind === LOSSY) return Math.max(view.getUint16(26, true) & BITS_14, view.getUint16(28, true) & BITS_14);
  if (kind === LOSSLESS) {
    const sides = view.getUint32(21, true); // each less one
    return 1 + Math.max(sides & BITS_14, (sides >>> 14) & BITS_14);
  }
  if (kind === EXTENDED) {
    const [width, height] = [view.getUint32(23, true) >>> 8, view.getUint32(26, true) >>> 8]; // each less one
    return 1 + Math.max(width, height);
  }
  return 0;
}
