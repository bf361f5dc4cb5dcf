/*
 * Sends files through zip and unzip and back, then gives unzip archives built by hand to see which
 * it reads and with what message it refuses the others. The helper raw lays out a one-file archive
 * byte by byte, so its headers can claim a size, method or flag that the data does not bear out;
 * patched spoils a single byte of a finished one.
 */
import { deflateRawSync } from 'node:zlib';
import { describe, expect, it } from 'vitest';
import { unzip, zip } from './zip';

const text = (s: string) => new TextEncoder().encode(s);

describe('archives from outside', () => {
  it('reads what it wrote, Chinese names and empty files too', async () => {
    const files = new Map([
      ['pack/mod.json', text('{}')],
      ['pack/槍.txt', text('槍'.repeat(1000))],
      ['pack/empty', text('')],
    ]);
    const back = await unzip(await zip(files));
    // Spread into arrays, so the order of the files counts too.
    expect([...back]).toEqual([...files]);
  });

  it.each(['/mod.json', '../mod.json', 'C:/pack/mod.json'])('reads %s by just that name', async (name) => {
    expect([...(await unzip(raw({ name, method: 0, data: text('{}'), size: 2 }))).keys()]).toEqual([name]);
  });

  // The stream itself is valid, 3,000,000 zero bytes deflated; only the claim of 100 is false.
  const lying = raw({ name: 'big', method: 8, data: deflateRawSync(new Uint8Array(3e6)), size: 100 });
  // Its name takes 1 byte and its data 5, so the directory starts at 30 + 1 + 5 = 36, the byte
  // patched below. Cutting 4 bytes leaves the end record incomplete.
  const good = raw({ name: 'a', method: 0, data: text('hello'), size: 5 });
  it.each([
    ['a text', text('only a text, though one long enough to hold the record at the end'), 'not a zip'],
    ['nothing', text(''), 'not a zip'],
    ['a cut one', good.subarray(0, -4), 'not a zip'],
    ['a broken directory', patched(good, 36, 0), 'bad zip directory'],
    ['another method', raw({ name: 'a', method: 12, data: text('x'), size: 1 }), 'zip method 12 (a)'],
    [
      'an encrypted file',
      raw({ name: 'a', method: 0, data: text('x'.repeat(20)), size: 8, flags: 1 }),
      'encrypted',
    ],
    ['2 GB unpacked', raw({ name: 'a', method: 8, data: text('x'), size: 2 ** 31 }), 'more than 512 MB'],
    ['a false size', lying, 'damaged zip (big)'],
    ['broken data', raw({ name: 'a', method: 8, data: text('\xff\xff\xff'), size: 9 }), 'damaged zip (a)'],
  ])('refuses %s with a readable line', async (_what, bytes, line) => {
    // A string given to toThrow need only be part of the message.
    await expect(unzip(bytes)).rejects.toThrow(line);
  });
});

interface Entry {
  name: string;
  method: number;
  data: Uint8Array;
  size: number; // as it claims
  flags?: number;
}

/** An archive of one file that claims what it is told to. */
function raw({ name, method, data, size, flags = 0 }: Entry): Uint8Array {
  const path = text(name);
  const local = 30 + path.length;
  // Local header 30, directory entry 46, end record 22, with the name written twice.
  const out = new Uint8Array(local + data.length + 46 + path.length + 22);
  const view = new DataView(out.buffer);
  // Both headers hold these fields in the same order, from byte 4 of the local one and byte 6 of
  // the directory's. The checksum between them stays 0. DataView writes big-endian unless told
  // true, and zip is little-endian.
  const fields = (at: number) => {
    view.setUint16(at, 20, true); // version needed
    view.setUint16(at + 2, flags, true);
    view.setUint16(at + 4, method, true);
    view.setUint32(at + 14, data.length, true);
    view.setUint32(at + 18, size, true);
    view.setUint16(at + 22, path.length, true);
  };
  view.setUint32(0, 0x04034b50, true);
  fields(4);
  out.set(path, 30);
  out.set(data, local);
  const directory = local + data.length;
  view.setUint32(directory, 0x02014b50, true);
  fields(directory + 6);
  out.set(path, directory + 46);
  const end = directory + 46 + path.length;
  view.setUint32(end, 0x06054b50, true);
  view.setUint16(end + 8, 1, true);
  view.setUint16(end + 10, 1, true);
  // The directory's length, then where it starts: 47 and 36 for the file "a" of 5 bytes.
  view.setUint32(end + 12, end - directory, true);
  view.setUint32(end + 16, directory, true);
  return out;
}

/**
 * Works on a copy, since several cases share the same good archive.
 */
function patched(bytes: Uint8Array, at: number, value: number): Uint8Array {
  const copy = bytes.slice();
  copy[at] = value;
  return copy;
}
