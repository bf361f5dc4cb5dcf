// icons.ts: the line drawings on the cards, 120 x 80 units, in white strokes.

const DASHED = 'stroke-dasharray="4 3" opacity="0.6"';
/**
 * For parts that are to be solid in the colour of the text. The styles of a card set its svg to no
 * fill and a stroke of currentColor, which the shapes inherit, so a part without INK stays an
 * outline; the attribute on the shape itself wins over the inherited value. The icons below are
 * only the inner marks and need an svg around them. Their keys are plain strings, so the compiler
 * does not notice a missing one: `modio` has none, and extraCards filters it out before it looks
 * up icons.
 */
const INK = 'fill="currentColor"';

/** By card. */
export const CARD_ICON: Readonly<Record<string, string>> = {
  yoxi:
    `<circle cx="56" cy="30" r="20"/><path d="M35 30C34 4 78 4 77 30C72 18 62 17 56 17S40 18 35 30Z" ${INK}/>` +
    `<circle cx="49" cy="33" r="1.6" ${INK}/><circle cx="63" cy="33" r="1.6" ${INK}/><path d="M50 41q6 4 12 0"/>` +
    '<path d="M46 52h20l7 22H39Z"/><path d="M84 66l4-10 20-26 6 5-20 26ZM84 66l10-5M104 35l6 5"/>',
  vrm:
    '<path d="M40 70C41 58 48 53 56 52V46H64V52C72 53 79 58 80 70"/><path d="M46 30l14-14 14 14-5 12-9 5-9-5Z"/>' +
    '<path d="M46 30H74M60 16V47M51 42l9-12 9 12"/>' +
    `<path d="M26 20V10H38M82 10H94V20M94 62V72H84M36 72H26V62" ${DASHED}/>`,
  bullet:
    '<path d="M44 26H100V54H44Z"/><path d="M44 28H34C22 28 12 34 8 40C12 46 22 52 34 52H44"/>' +
    `<path d="M100 24h6v32h-6Z"/><path d="M4 40H114" ${DASHED}/><path d="M92 26v28"/>`,
  grenade:
    '<circle cx="58" cy="46" r="27"/><circle cx="58" cy="46" r="12"/>' +
    `<path d="M26 46H90" ${DASHED}/><path d="M52 19V11H64V19M48 11V5H68V11"/><path d="M68 8h14v26"/>`,
  vest:
    '<path d="M46 14h7v52h-7ZM56 14h13v52H56ZM72 14h7v52h-7Z"/><path d="M84 10c14 2 20 12 20 30s-6 28-20 30"/>' +
    '<path d="M8 40H38M31 34l7 6-7 6"/>',
  maps:
    `<path d="M26 12H94V68H26Z"/><path d="M48 12V68M71 12V68M26 31H94M26 50H94" ${DASHED}/>` +
    `<path d="M30 16H44V27H30ZM75 54H90V64H75Z" ${INK}/><path d="M59.5 22V44M53 38l6.5 7 6.5-7"/>`,
  mods:
    '<path d="M26 12C34 22 36 34 35 48H24V18Z"/><path d="M20 48H39V52H20Z"/>' +
    `<path d="M25 52H34V70H25Z" ${INK}/>` +
    '<path d="M52 26H104V36H96V40H80L76 48H72L69 62H57L61 40H52ZM77 40V46M104 29H110V33H104"/>',
};
