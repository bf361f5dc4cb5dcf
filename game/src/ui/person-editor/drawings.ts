// drawings.ts: the icons of the person editor, on a square of 48 units. Those of the styles are drawn from the numbers
// that shape the face itself.

import { faceW, headRing } from '../../body/design/face';
import { STYLE_T } from '../../body/design/face-styles';
import type { HairStyle } from '../../body/design/hair-styles';

const SVG = 'http://www.w3.org/2000/svg';

/** `marks`: shapes written in this file. */
export function drawing(marks: string, size: number): SVGElement {
  // Needs the namespace: an 'svg' made with createElement would be an unknown HTML element and
  // show nothing.
  const svg = document.createElementNS(SVG, 'svg');
  svg.setAttribute('viewBox', '0 0 48 48');
  svg.setAttribute('width', String(size));
  svg.setAttribute('height', String(size));
  svg.setAttribute('fill', 'none');
  // Fill and stroke set here are inherited by the marks unless they bring their own, as dot() and
  // grey() do. currentColor takes the text colour of the button around it, so a lit button can
  // recolour its icon through CSS.
  svg.setAttribute('stroke', 'currentColor');
  svg.setAttribute('stroke-width', '1.6');
  // Parsed as markup and not escaped, so it must not hold text from outside, such as a name
  // someone typed.
  svg.innerHTML = marks;
  return svg;
}

const n = (x: number) => x.toFixed(2);
const line = (d: string) => `<path d="${d}"/>`;
const filled = (d: string) => `<path d="${d}" fill="currentColor"/>`;
const grey = (d: string) => `<path d="${d}" stroke="#8b8e92"/>`;
const dot = (x: number, y: number, r: number) =>
  `<circle cx="${n(x)}" cy="${n(y)}" r="${n(r)}" fill="currentColor" stroke="none"/>`;
const oval = (x: number, y: number, rx: number, ry: number) =>
  `<ellipse cx="${n(x)}" cy="${n(y)}" rx="${n(rx)}" ry="${n(ry)}"/>`;
/**
 * Degrees as SVG counts them: positive turns clockwise on the screen, since y grows downwards.
 */
const turned = (marks: string, degrees: number, x: number, y: number) =>
  `<g transform="rotate(${n(degrees)} ${n(x)} ${n(y)})">${marks}</g>`;

const HEAD = 'M13 19C13 9 35 9 35 19C35 32 30 41 24 41C18 41 13 32 13 19Z';

// ---- tabs and steps

export const TAB_ICONS: Readonly<Record<string, string>> = {
  face: line(HEAD) + dot(20, 23, 1.4) + dot(28, 23, 1.4) + line('M20 33q4 3 8 0'),
  hair: line(HEAD) + filled('M11 24C8 6 40 6 37 24C35 16 30 15 24 15S13 16 11 24Z'),
  brow: filled('M6 25q7-7 15-3q-8-1-15 3ZM42 25q-7-7-15-3q8-1 15 3Z'),
  eye: oval(14, 24, 8, 5) + oval(34, 24, 8, 5) + dot(14, 24, 2.4) + dot(34, 24, 2.4),
  nose: line('M25 10L17 31Q24 38 31 31'),
  mouth: line('M9 24Q18 16 24 20Q30 16 39 24Q24 37 9 24ZM9 24Q24 28 39 24'),
  ear: line('M19 38C14 28 14 10 26 10C38 10 35 25 29 29C26 32 28 40 19 38ZM22 26C20 16 30 14 30 20'),
  body: `<circle cx="24" cy="9" r="5"/>${line('M15 17h18l-2 13h-3v14h-8V30h-3Z')}`,
  clothes: line('M16 9L6 16l4 8l5-3v19h18V21l5 3l4-8l-10-7q-8 7-16 0Z'),
};

export const STEP_ICONS: Readonly<Record<string, string>> = {
  Y: line('M24 6v36M16 14l8-8l8 8M16 34l8 8l8-8'),
  X: line('M6 24h36M14 16l-8 8l8 8M34 16l8 8l-8 8'),
  S: line('M8 8h32v32H8ZM17 17h14v14H17Z'),
  R: line('M37 17A15 15 0 1 0 39 27M38 7v11H27'),
};

// ---- styles

const HAIRCUTS: Readonly<Record<HairStyle, string>> = {
  bald: '',
  buzz: 'M13 20C11 7 37 7 35 20C32 13 16 13 13 20Z',
  crop: 'M12 22C8 4 40 3 36 22C34 14 28 13 20 16C16 17 13 18 12 22Z',
  spiky: 'M12 20L9 12l6 1l0-8l6 5l4-7l4 7l6-5l0 8l5-1l-4 8C32 14 16 14 12 20Z',
  bob: 'M11 34C6 2 42 2 37 34h-5V19H16v15Z',
  long: 'M9 45C6 0 42 0 39 45h-6C35 28 34 18 24 13C14 18 13 28 15 45Z',
  ponytail: 'M13 20C11 7 35 5 35 17q9 3 5 21q-5-5-5-16C31 13 16 13 13 20Z',
  bun: 'M13 20C12 12 17 9 20 9a5 5 0 1 1 8 0C32 10 36 13 35 20C31 13 17 13 13 20Z',
  afro: 'M10 28C0 20 6 3 24 3S48 20 38 28C36 14 12 14 10 28Z',
  mohawk: 'M21 14L20 4q4-3 8 0l-1 10Z',
  sweep: 'M12 25C6 3 41 2 36 25C35 18 32 17 29 15C25 20 18 21 12 25Z',
  pigtails: 'M13 20C11 7 37 7 35 20q9 4 5 17q-5-4-5-15C31 13 17 13 13 22q0 11-5 15q-4-13 5-17Z',
};

/** The hair over a grey face. */
export const hairIcon = (style: HairStyle): string =>
  grey(HEAD) + (HAIRCUTS[style] && filled(HAIRCUTS[style]));

/** What sets the shapes apart is drawn two and a half times as large. */
function faceIcon(face: number): string {
  // Half an outline: 15 points from the height 1.768 down to 1.548, the heights at which the face
  // itself is measured. They are spread over y = 6 to 44 of the icon.
  const side = Array.from({ length: 15 }, (_, i) => {
    const y = 1.768 - (i / 14) * 0.22;
    // Only the distance from 1 is enlarged, so that a face of the usual width keeps its outline: a
    // factor of 1.04 is drawn as 1.1, and 0.96 as 0.9.
    const half = headRing(y)[1] * (1 + (faceW(face, y) - 1) * 2.5);
    // A half width of 0.095 becomes 18 units, which leaves 6 units free on either side.
    return [(half / 0.095) * 18, 6 + ((1.768 - y) / 0.22) * 38];
  });
  // Down the right side and up the left, so the closed path doesn't cross itself. reverse() turns
  // `side` round in place; that is harmless because the first spread has already copied its
  // points.
  const outline = [
    ...side.map(([x, y]) => `${n(24 + x)} ${n(y)}`),
    ...side.reverse().map(([x, y]) => `${n(24 - x)} ${n(y)}`),
  ];
  return line(`M${outline.join('L')}Z`) + dot(19, 24, 1.3) + dot(29, 24, 1.3) + line('M20 35q4 2.5 8 0');
}

function browIcon(style: number): string {
  const [rx, ry, tilt, arch] = STYLE_T.brow[style];
  const half = (rx / 0.018) * 9;
  const thick = (ry / 0.0075) * 3.2 + 0.5;
  // Nine points with u from -1 to 1. The arch is a parabola, highest in the middle and 0 at both
  // ends: an arch of 0.0042 lifts the middle by 3 units. The thickness falls to 55% at the ends.
  const points = Array.from({ length: 9 }, (_, i) => {
    const u = i / 4 - 1;
    return { x: u * half, y: -(arch / 0.0042) * 3 * (1 - u * u), t: (thick / 2) * (1 - 0.45 * u * u) };
  });
  return [-1, 1]
    .map((side) => {
      const x = 24 + 10 * side;
      const upper = points.map((p) => `${n(x + p.x)} ${n(24 + p.y - p.t)}`);
      // Reversed, so that the lower edge leads back to where the upper one began.
      const lower = points.map((p) => `${n(x + p.x)} ${n(24 + p.y + p.t)}`).reverse();
      // The sign is opposite for the two sides, which mirrors them: a positive tilt raises the
      // outer end of both brows.
      return turned(filled(`M${[...upper, ...lower].join('L')}Z`), -side * tilt, x, 24);
    })
    .join('');
}

function eyeIcon(style: number): string {
  const [rx, ry, tilt, drop] = STYLE_T.eye[style];
  // A positive drop moves the eye down, 0.002 by 1.5 units. The centre is shifted before the turn,
  // which goes round this same point, so the pupil stays in the middle.
  const y = 24 + (drop / 0.002) * 1.5;
  const high = (ry / 0.0095) * 8;
  return [-1, 1]
    .map((side) => {
      const x = 24 + 10 * side;
      // The pupil is never larger than half the eye's height: with high = 1.5 its radius is 1.5
      // instead of 2.2, and it doesn't stick out of a narrow eye.
      return turned(
        oval(x, y, (rx / 0.015) * 9.5, high) + dot(x, y, Math.min(high, 2.2)),
        -side * tilt,
        x,
        y,
      );
    })
    .join('');
}

function noseIcon(style: number): string {
  const [wide, projection, high, tip] = STYLE_T.nose[style];
  const h = 16 * high;
  const b = 6 * wide;
  // From bridge to base it is h long if tip is 0: with high = 1 it runs from 14.4 to 30.4. A
  // positive tip draws the base up, 0.002 by 1.8 units.
  const base = 24 + 0.4 * h - tip * 900;
  return line(
    `M24 ${n(24 - 0.6 * h)}L${n(24 - b)} ${n(base)}Q24 ${n(base + 2 + 2 * projection)} ${n(24 + b)} ${n(base)}`,
  );
}

function mouthIcon(style: number): string {
  const [wide, thick, lift] = STYLE_T.mouth[style];
  const [left, right] = [n(24 - 11 * wide), n(24 + 11 * wide)];
  // A positive lift raises the corners: 0.0045 puts them at 20, four units above the middle.
  const corner = 24 - (lift / 0.0045) * 4;
  const t = 3.2 * thick;
  const lip = (control: number) => line(`M${left} ${n(corner)}Q24 ${n(24 + control)} ${right} ${n(corner)}`);
  // Upper edge, lower edge and the line between the lips; the three share both corners. A curve
  // passes halfway between corner and control point, so with thick = 1 and no lift the middles lie
  // at about 21.8, 27.5 and 24.5.
  return lip(-1.4 * t) + lip(2.2 * t) + lip(0.3 * t);
}

function earIcon(style: number): string {
  // The first number of the style is passed over, as the drawing doesn't use it.
  const [, high, deep, outward, point] = STYLE_T.ear[style];
  const h = 15 * high;
  const w = 8 * deep;
  // How far the upper tip rises above the ear: a point of 0.012 gives 7 units, and 0 a round top.
  const p = (point / 0.012) * 7;
  // The ear stays at x = 24 and the side of the head moves away from it: an outward of 0.01 puts
  // it at 16, and the grey lines between them grow longer.
  const head = 22 - 600 * outward;
  return (
    line(
      `M24 ${n(24 - h)}L${n(24 + 0.6 * w)} ${n(24 - h - p)}` +
        `C${n(24 + 1.3 * w)} ${n(24 - 0.6 * h)} ${n(24 + w)} ${n(24 + 0.6 * h)} 24 ${n(24 + h)}`,
    ) + grey(`M${n(head)} ${n(24 - 0.8 * h)}L24 ${n(24 - h)}M${n(head)} ${n(24 + 0.9 * h)}L24 ${n(24 + h)}`)
  );
}

/**
 * The tabs whose styles are drawn from numbers. Hair isn't here, because styles() gets its icon
 * from hairIcon(). Any other tab with styles needs an entry, as the function is called without a
 * check.
 */
export const STYLE_ICONS: Readonly<Record<string, (style: number) => string>> = {
  face: faceIcon,
  brow: browIcon,
  eye: eyeIcon,
  nose: noseIcon,
  mouth: mouthIcon,
  ear: earIcon,
};

/** A standing figure of the width `w`, 0.5 for the usual build. `size`: all of it smaller, with an adult's head. */
export function silhouette(size: number, w: number): string {
  const top = 6;
  const r = 4.2;
  // Half the width of the shoulders: 4.5 units for w = 0.1, 6.5 for 0.5 and 9 for 1. The legs
  // follow at 0.8 of it, while the head keeps its size.
  const half = 4 + 5 * w;
  const hips = top + 0.62 * (46 - top);
  const leg = 0.8 * half;
  const figure =
    dot(24, top + r, r) +
    filled(
      `M${n(24 - half)} ${n(top + 2 * r + 1)}H${n(24 + half)}L${n(23 + half)} ${n(hips)}H${n(24 + leg)}V46` +
        `H${n(24 - leg)}V${n(hips)}H${n(25 - half)}Z`,
    );
  // The shift keeps the point between the feet, (24, 46), where it is: for a size of 0.92 it is
  // 1.92 and 3.68, and 46 * 0.92 + 3.68 is 46 again. So figures of different size stand on the
  // same ground and can be compared.
  return `<g transform="translate(${n(24 - 24 * size)} ${n(46 - 46 * size)}) scale(${n(size)})">${figure}</g>`;
}
