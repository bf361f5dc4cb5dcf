// fork-kit.ts: what steers: fork, handlebar and front fender. Its frame: the steering axis along -Y, with the axle at its end.

import { BoxGeometry, type BufferGeometry, CylinderGeometry, TorusGeometry } from 'three';
import { Kit, type KitColor } from '../../world/kit';
import { BLACK, BRIGHT, CHROME, LEATHER } from './body-kit';
import { finish } from './finish';
import { fender, tube, tubes } from './shapes';
import { MOTO_SPEC, RAKE } from './spec';

/** `len`: m from the steering head to the axle. */
export function forkKit(len: number, color: KitColor): Kit {
  const kit = new Kit();
  const { wr } = MOTO_SPEC;
  // The arc runs round the axle, 0.028 m beyond the wheel's radius, so that the wheel turns inside
  // it. Both its ends get RAKE added because this frame is itself tilted by the rake.
  fender(kit, color, wr + 0.028, 0.075, [0.62 + RAKE, 2.5 + RAKE], [-len, 0]);
  // finish gets no list of parts, so the order of the calls groups them: fender before paint, legs
  // and dials before steel, bar before enamel.
  finish(kit, 'paint');
  legs(kit, len);
  instruments(kit);
  finish(kit, 'steel');
  bar(kit);
  finish(kit, 'enamel');
  return kit;
}

const WHITE = 0xd8d6cc;
const RED = 0xc03a20;
const LEG = 0.1; // m to each side

function legs(kit: Kit, len: number): void {
  tubes(
    kit,
    0.02,
    CHROME,
    [
      [LEG, 0.03, 0],
      [LEG, -0.62 * len, 0],
    ],
    14,
  );
  // Starts at 0.56 of the length, where the thinner tube still runs on to 0.62, so no gap opens at
  // any len: for 0.7 they overlap from 0.392 to 0.434 m down.
  tubes(
    kit,
    0.029,
    BLACK,
    [
      [LEG, -0.56 * len, 0],
      [LEG, -len - 0.03, 0],
    ],
    14,
  );
  tubes(
    kit,
    0.033,
    BLACK,
    [
      [LEG, -0.55 * len, 0],
      [LEG, -0.58 * len, 0],
    ],
    14,
  );
  tube(
    kit,
    0.012,
    BRIGHT,
    [
      [-LEG - 0.03, -len, 0],
      [LEG + 0.03, -len, 0],
    ],
    10,
  );
  for (const y of [-0.012, -0.2]) {
    kit.rbox(0.26, 0.034, 0.075, 0.014, BLACK, 0, y, 0);
  }
  for (const x of [LEG, -LEG]) kit.rbox(0.045, 0.1, 0.05, 0.014, BLACK, 0.82 * x, 0.1 - len, -0.1); // brake calipers
}

const FACES = -0.45; // rad by which the dials turn to the rider
const TICKS = 9;

function instruments(kit: Kit): void {
  for (const side of [1, -1]) {
    /** A part of the dial: across it, up it, and out of its face. */
    const put = (g: BufferGeometry, color: number, x: number, up: number, out: number) => {
      // Turns the offset by the same angle that kit.add gets for the part; otherwise the pieces
      // would slide off the tilted face. An out of 0.021 becomes y 0.019 and z -0.009, towards the
      // rider.
      const y = out * Math.cos(FACES) - up * Math.sin(FACES);
      const z = out * Math.sin(FACES) + up * Math.cos(FACES);
      kit.add(g, color, 0.062 * side + x, 0.075 + y, 0.05 + z, FACES);
    };
    put(new CylinderGeometry(0.05, 0.036, 0.06, 20), BLACK, 0, 0, -0.01);
    put(new TorusGeometry(0.047, 0.005, 6, 24).rotateX(Math.PI / 2), CHROME, 0, 0, 0.02);
    put(new CylinderGeometry(0.045, 0.045, 0.002, 20), LEATHER, 0, 0, 0.021);
    for (let i = 0; i < TICKS; i++) {
      // Dividing by TICKS - 1 puts a tick at both ends: i = 0 gives -135 degrees, 4 the top, 8
      // gives +135.
      const a = -0.75 * Math.PI + (1.5 * Math.PI * i) / (TICKS - 1);
      const tick = new BoxGeometry(0.0025, 0.001, 0.007).rotateY(-a);
      put(tick, WHITE, 0.037 * Math.sin(a), 0.037 * Math.cos(a), 0.0225);
    }
    // Shifted before it is turned, so it pivots near its tail. It points down and to +x, the
    // rider's left. Outer sides of face, ticks and needle lie at 0.022, 0.023 and 0.024, so none
    // cuts into another.
    put(
      new BoxGeometry(0.003, 0.001, 0.034).translate(0, 0, 0.012).rotateY(0.75 * Math.PI),
      RED,
      0,
      0,
      0.0235,
    );
  }
}

function bar(kit: Kit): void {
  kit.rbox(0.12, 0.05, 0.045, 0.012, BLACK, 0, 0.035, -0.035);
  const way = [
    [0, 0.062, -0.035],
    [0.08, 0.062, -0.035],
    [0.17, 0.09, -0.045],
    [0.25, 0.08, -0.06],
    [0.35, 0.072, -0.085],
  ] as const;
  tubes(kit, 0.0125, BLACK, way, 10);
  // Ends 2 mm beyond the bar and so covers its tip.
  tubes(
    kit,
    0.0185,
    LEATHER,
    [
      [0.245, 0.081, -0.06],
      [0.352, 0.072, -0.085],
    ],
    12,
  );
  for (const side of [1, -1]) kit.rbox(0.05, 0.042, 0.05, 0.012, BLACK, side * 0.215, 0.086, -0.05);
  tubes(
    kit,
    0.006,
    BRIGHT,
    [
      [0.2, 0.085, -0.02],
      [0.24, 0.082, 0.0],
      [0.33, 0.07, -0.025],
    ],
    6,
  );
  kit.rbox(0.045, 0.04, 0.04, 0.01, BLACK, -0.17, 0.125, -0.03); // brake fluid
  // Cables, down behind the headlight
  tubes(
    kit,
    0.0045,
    LEATHER,
    [
      [0.2, 0.08, -0.01],
      [0.16, 0.1, 0.09],
      [0.07, 0.02, 0.1],
      [0.04, -0.16, 0.05],
    ],
    5,
  );
  tubes(
    kit,
    0.008,
    BLACK,
    [
      [LEG, -0.11, 0.02],
      [0.085, -0.09, 0.12],
    ],
    6,
  ); // of the headlight
}
