// fittings.ts: what many guns share: pins, screws, rails, triggers, knurls, and the cuts of sights and grips.

import { type Corner, cut, gap, plate, rod, row, type Solid, turned } from './shapes';

/** Through the gun at X and Y, seen as a low dome on both sides. `width` reaches from end to end. */
export function pin(x: number, y: number, width: number, radius = 2): Solid {
  const half = width / 2;
  const profile: [number, number][] = [
    [-half, 0],
    [0.7 - half, radius],
    [half - 0.7, radius],
    [half, 0],
  ];
  return turned(profile, radius < 3 ? 8 : 10)
    .rotate(0, 90, 0)
    .translate(x, y, 0);
}

/** A slotted screw in the gun's right side, its head at Z = `face`. Mirror it for the left. */
export function screw(x: number, y: number, face: number, radius = 3, turn = 35): Solid {
  const head = turned(
    [
      [-3, 0],
      [-3, radius],
      [0.3, radius],
      [0.9, radius * 0.7],
      [0.9, 0],
    ],
    10,
  );
  const slot = gap([0.1, -radius, -0.4], [2, radius, 0.4]);
  return cut(head, slot).rotate(turn, 0, 0).rotate(0, -90, 0).translate(x, y, face);
}

const RAIL = { half: 10.6, neck: 7.9, waist: 4.4, deep: 2.8, slot: 5.2, pitch: 10 }; // mm

/** An accessory rail: its top at the height `top`, with a slot across every 10 mm. It reaches `foot` mm down. */
export function rail(from: number, to: number, top: number, foot = 8): Solid {
  const { half, neck, waist, deep, slot, pitch } = RAIL;
  const right: Corner[] = [
    [neck, top - foot],
    [neck, top - waist - 2.6, 0],
    [half, top - waist, 0],
    [half, top - waist + 1.6, 0],
    [half - 2.6, top, 0],
  ];
  const section = [...right, ...right.map(([z, y, r]): Corner => [-z, y, r]).reverse()];
  const body = plate(section, to - from, { edge: 0.6, corner: 0 })
    .rotate(0, -90, 0)
    .translate((from + to) / 2, 0, 0);
  const count = Math.floor((to - from - 4) / pitch);
  const first = (from + to) / 2 - ((count - 1) * pitch + slot) / 2;
  return cut(body, row(gap([first, top - deep, -20], [first + slot, top + 1, 20]), count, [pitch, 0, 0]));
}

/** A rail that hangs under the gun, its outer face at the height `bottom`. */
export function underRail(from: number, to: number, bottom: number, foot = 8): Solid {
  return rail(from, to, -bottom, foot).rotate(180, 0, 0);
}

/** A curved trigger that hangs from X and Y, `length` long. */
export function trigger(x: number, y: number, length: number, width = 7): Solid {
  const blade: Corner[] = [
    [x - 5, y + 2],
    [x + 4, y + 2],
    [x + 2.5, y - length * 0.35, 12],
    [x + 0.5, y - length * 0.7, 14],
    [x + 4.5, y - length, 1],
    [x + 1.5, y - length - 1, 1],
    [x - 4, y - length * 0.62, 12],
  ];
  return plate(blade, width, { edge: 1.2, corner: 0.8 });
}

/** A round knob about the X axis with grooves along it, for the fingers. */
export function knurled(from: number, to: number, radius: number, grooves = 20): Solid {
  const groove = gap([from + 1.2, radius - 0.6, -0.6], [to - 1.2, radius + 1, 0.6]);
  return cut(
    rod(from, to, radius, { facets: grooves }),
    Array.from({ length: grooves }, (_, i) => groove.rotate((360 * i) / grooves, 0, 0)),
  );
}

/** A slot with round ends through the whole gun, to be cut out: vents and windows. */
export function slot(from: number, to: number, y: number, height: number, width = 100): Solid {
  const r = height / 2;
  return plate(
    [
      [from, y - r, r * 0.98],
      [to, y - r, r * 0.98],
      [to, y + r, r * 0.98],
      [from, y + r, r * 0.98],
    ],
    width,
    { edge: 0 },
  );
}

export interface Mouth {
  x: number; // middle of the magazine
  top: number;
  length: number; // of a cartridge
  radius: number;
}

/** The open top of a magazine, to be cut out between its lips. */
export function mouth({ x, top, length, radius }: Mouth): Solid {
  const half = length / 2 + 1;
  return gap([x - half, top - 1.7 * radius, -radius - 0.8], [x + half, top + 1, radius + 0.8]);
}

/** The cartridge that lies uppermost in it. */
export function topCartridge({ x, top, length, radius }: Mouth): Solid {
  const back = x - length / 2;
  const profile: [share: number, radius: number][] = [
    [0, 0],
    [0, 1],
    [0.6, 0.92],
    [0.68, 0.62],
    [0.86, 0.5],
    [1, 0],
  ];
  const shape = profile.map(([share, r]): [number, number] => [back + share * length, r * radius]);
  return turned(shape, 10).translate(0, top - 0.75 * radius, 0);
}
