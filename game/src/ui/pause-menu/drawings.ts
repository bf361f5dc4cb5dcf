// drawings.ts: the line drawings of the pause menu: maps from above, and the icons of the scene tiles.

const dashed = (path: string) => `<path d="${path}" stroke-dasharray="4 3"/>`;
/**
 * The width on the path itself wins over the one inherited from the svg: 3 instead of the 1.2 that
 * mapDrawing sets.
 */
const thick = (path: string) => `<path d="${path}" stroke-width="3"/>`;
/**
 * One path can hold several separate strokes, each begun by its own M, and takes colour and width
 * from the svg around it.
 */
const lines = (path: string) => `<path d="${path}"/>`;
/**
 * Draws equal rectangles, one for each corner in `at`, as a single path. The corner is the upper
 * left one and the sides are relative steps: boxes(9, 7, [11, 28], [11, 42]) gives "M11
 * 28h9v7h-9zM11 42h9v7h-9z".
 */
const boxes = (w: number, h: number, ...at: readonly (readonly [x: number, y: number])[]) =>
  lines(at.map(([x, y]) => `M${x} ${y}h${w}v${h}h${-w}z`).join(''));
const circle = (x: number, y: number, r: number) => `<circle cx="${x}" cy="${y}" r="${r}"/>`;

/** By map, in a box of 100 x 70 units. */
const MAPS: Readonly<Record<string, string>> = {
  lab:
    lines('M5 9h90M5 13h90') +
    boxes(32, 26, [33, 26]) +
    boxes(9, 7, [11, 28], [11, 42]) +
    circle(83, 32, 6) +
    lines('M75 48h16'),
  dock:
    lines('M57 4v62M57 47h28v9H57') +
    dashed('M66 12h28M66 36h28') +
    boxes(13, 5, [8, 9], [8, 17], [8, 25], [25, 9], [25, 17], [8, 45], [8, 53], [25, 45], [25, 53]) +
    circle(48, 26, 5) +
    lines('M53 26h25M78 23v6'),
  metro:
    dashed('M4 15h92M4 55h92') +
    '<rect x="7" y="25" width="86" height="20" rx="3"/>' +
    lines('M24 25v20M41 25v20M59 25v20M76 25v20'),
  school:
    boxes(38, 28, [10, 9], [52, 9]) +
    lines('M5 46h90') +
    thick('M20 13h18M62 13h18') +
    circle(30, 57, 3) +
    circle(50, 57, 3) +
    circle(70, 57, 3),
  platform:
    lines('M13 16h74M13 24h74M13 37h74') +
    boxes(74, 26, [13, 33]) +
    boxes(9, 18, [4, 11], [87, 11]) +
    boxes(5, 5, [27, 46], [48, 46], [68, 46]),
  bedroom:
    lines('M54 47H24V8h52v39h-8M54 47v16h14V47') +
    thick('M74 17v16M40 8h16') +
    boxes(19, 16, [54, 17]) +
    boxes(5, 5, [68, 10], [68, 36]) +
    boxes(7, 13, [26, 12]) +
    boxes(13, 6, [27, 39]),
  airbus:
    lines(
      'M10 35c0-3 5-5 12-5h58c8 0 14 3 14 5s-6 5-14 5H22c-7 0-12-2-12-5zM58 30L40 6h-6l9 24M58 40L40 64h-6l9-24M22 30L14 20H9l5 11M22 40l-8 10H9l5-11',
    ) +
    boxes(9, 4, [48, 17], [48, 49]) +
    dashed('M24 35h58'),
  traffic:
    lines('M4 10h92M4 44h92M4 63h92') +
    dashed('M4 27h92') +
    '<rect x="60" y="48" width="22" height="10" rx="2.5"/><rect x="24" y="48" width="22" height="10" rx="2.5"/>' +
    thick('M36 48v10'),
  cqb: lines(
    'M44 56H18V8h64v48H56M18 31h12M38 31h10V18M48 8v3M48 31v7M48 46v10M66 56V45M66 37V22h16M48 31h10M50 69V59M46 63l4-4 4 4',
  ),
  highway:
    lines('M4 6h92M4 34h92M4 36h92M4 64h92') +
    dashed('M4 15h92M4 25h92M4 45h92M4 55h92') +
    boxes(8, 66, [46, 2]) +
    boxes(11, 5, [13, 8], [70, 17], [24, 48], [75, 57]),
};

/**
 * Reaches from x = 8 to x = 26 and so leaves the right part of the 48 units free for the sign that
 * a tile adds, such as the cross of `remove` from 32 to 43.
 */
const PERSON = `${circle(17, 13, 5)}${lines('M8 41v-9a9 9 0 0 1 18 0v9')}`;
/**
 * Its coordinates are absolute in the box of 48 units, so a tile that adds it has to keep that
 * corner free.
 */
const AGAIN = lines('M43 13a6 6 0 1 1-2-4.5M42 3v6h-6'); // a small circular arrow at the upper right
/**
 * Relative path data without a start: it has to follow an M with the left end. Four arcs of 10
 * units make 40, so "M4 35" in front of it leads from x = 4 to x = 44.
 */
const WAVES = 'c3.3-4 6.7-4 10 0s6.7 4 10 0 6.7-4 10 0 6.7 4 10 0';

/** By tile, in a box of 48 x 48 units. */
const TILES: Readonly<Record<string, string>> = {
  reset: lines('M38 24a14 14 0 1 1-4-10M35 4v10.5H24.5'),
  course: PERSON + lines('M43 31a6 6 0 1 1-2-4.5M42 21v6h-6'),
  remove: PERSON + lines('M32 24l11 11M43 24L32 35'),
  clean: lines('M24 5C17 16 12 23 12 30a12 12 0 0 0 24 0C36 23 31 16 24 5zM7 42L41 8'),
  train:
    '<rect x="13" y="5" width="22" height="29" rx="4"/>' +
    lines('M17 11h14v9H17zM17 28h3M28 28h3M16 34l-6 10M32 34l6 10M13 39h22'),
  windmill: `${lines('M21 44l2-21M27 44l-2-21M26 17L37 7M26 21l10 11M22 21L11 31')}${circle(24, 19, 2.5)}<path d="M22 17L12 6" opacity="0.35"/>`,
  ball: lines('M8 5h20M24 5l8 23') + circle(34, 35, 7) + dashed('M6 32a28 28 0 0 0 17 9'),
  cars: lines('M9 38H5v-8l4-1 4-8h12l6 8 7 2v7h-4M15 38h13') + circle(12, 38, 3) + circle(31, 38, 3) + AGAIN,
  slowmo: lines('M12 5h24M12 43h24M16 5v6c0 6 8 8 8 13 0-5 8-7 8-13V5M16 43v-6c0-6 8-8 8-13 0 5 8 7 8 13v6'),
  xray: lines(
    'M24 4v38M24 11c-8 0-12 3-13 8M24 11c8 0 12 3 13 8M24 18c-8 0-12 3-13 8M24 18c8 0 12 3 13 8M24 25c-7 0-10 3-11 7M24 25c7 0 10 3 11 7M16 43c2-5 14-5 16 0',
  ),
  crane: lines(
    'M14 44V11M21 44V11M14 20l7 8M14 32l7 8M5 11h38M17.5 4L43 11M17.5 4L5 11M37 11v14a3 3 0 1 1-3 3',
  ),
  boxes:
    boxes(16, 9, [5, 35], [21, 35], [5, 26]) +
    lines('M10 35v9M16 35v9M26 35v9M32 35v9M10 26v9M16 26v9') +
    AGAIN,
  lab: lines('M18 5h12M21 5v13L10 38c-1 3 0 5 3 5h22c3 0 4-2 3-5L27 18V5M15 31h18'),
  stairs: lines('M5 43h8v-8h8v-8h8v-8h8v-8h6'),
  platform: lines('M18 5L6 44M30 5l12 39M14 13h20M12 22h24M9 31h30M5 41h38'),
  carpark: boxes(32, 32, [8, 8]) + lines('M19 33V15h7a5.5 5.5 0 0 1 0 11h-7'),
  beach: `${circle(24, 15, 6)}${lines(`M24 2v3M24 25v3M11 15h3M34 15h3M15 6l2 2M33 6l-2 2M4 35${WAVES}M4 43${WAVES}`)}`,
  dock: lines(`M15 9h18v7h-5v16h-8V16h-5zM10 32h28M4 41${WAVES}`),
};

/** Sets places to go to apart from switches and actions. */
const PIN =
  '<path fill="currentColor" stroke="none" d="M38 19c-4-5-5.5-7-5.5-9.5a5.5 5.5 0 0 1 11 0C43.5 12 42 14 38 19z"/>' +
  '<circle cx="38" cy="9.5" r="1" fill="#09090a" stroke="none"/>';

/** Null for a map without a drawing. */
export const mapDrawing = (map: string) => drawing('0 0 100 70', 1.2, MAPS[map]);

/**
 * An unknown tile has to stay undefined here. Joined to a string it would become the text
 * "undefined", which drawing would not take for a missing entry.
 */
export const tileDrawing = (tile: string, pinned: boolean) =>
  drawing('0 0 48 48', 2, TILES[tile] && TILES[tile] + (pinned ? PIN : ''));

/**
 * Follows the table, so a new entry in TILES appears here without further work, in the order in
 * which the table lists it.
 */
export const TILE_ICONS = Object.keys(TILES);

/**
 * Wraps shapes from the tables in an svg of their own, or returns null when there are none, so
 * callers have to check before they append. Fill, stroke and width are set once on the svg and
 * inherited; a shape that differs carries its own attribute, as the filled part of PIN does.
 */
function drawing(box: string, width: number, shapes: string | undefined): SVGElement | null {
  if (!shapes) return null;
  // An element made with createElement would be an unknown HTML element and draw nothing; SVG
  // needs its namespace.
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  // The keys are written to the element as they stand, so they must be the exact attribute names,
  // including the capital in viewBox. The stroke width counts in units of the box, not in pixels.
  const style = { viewBox: box, fill: 'none', stroke: '#fff', 'stroke-width': String(width) };
  for (const [name, value] of Object.entries(style)) svg.setAttribute(name, value);
  // Markup set inside an svg element is parsed as SVG, so the shapes need no namespace of their
  // own.
  svg.innerHTML = shapes; // from the tables above alone
  return svg;
}
