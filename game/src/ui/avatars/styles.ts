// styles.ts: the look of the avatars' panel, which stands among the pages of the player's own things.

import { C, chamfer } from '../theme';

/**
 * The compact form changes only the variables, so rules should take their sizes from those. The
 * import cell and the tiles share one height, picture plus label: 160 + 40 = 200 px, or 123 + 38 =
 * 161 px when compact. A tile's frame is its background showing round the plate; being chosen
 * widens the padding from 1 to 2 px, which border-box takes from the inside, so the gallery does
 * not shift. Rules such as `.gallery + .error` and `.pair + p` depend on the order in which
 * panel.ts appends its elements. Below 640 px the columns stack and no longer scroll separately.
 */
export const STYLES = `
.qv-av { width: 100%; box-sizing: border-box; padding: 14px; text-transform: none; background: ${C.blackSolid};
  --tile: 120px; --picture: 160px; --label: 40px; --gap: 10px; --detail: 300px; --high: 66vh; --large: 132px; }
.qv-av.compact { --tile: 92px; --picture: 123px; --label: 38px; --gap: 8px; --detail: 230px; --high: 62vh;
  --large: 96px; }
.qv-av p { margin: 0; }
.qv-av .error { color: ${C.red}; }
.qv-av .perf { margin-bottom: 12px; padding-left: 10px; border-left: 3px solid ${C.red}; }
.qv-av .shelves { display: grid; grid-template-columns: minmax(0, 1fr) var(--detail); gap: 18px; }
.qv-av .column { max-height: var(--high); overflow-y: auto; }
.qv-av .detail { padding-left: 18px; border-left: 1px solid ${C.white}; }

.qv-av .gallery { display: flex; flex-wrap: wrap; gap: var(--gap); }
.qv-av .gallery + .error { margin-top: 10px; }
.qv-av .import { width: var(--tile); height: calc(var(--picture) + var(--label)); box-sizing: border-box;
  font-size: 11px; white-space: normal; border: 1px dashed ${C.grey}; }
.qv-av .import:hover { border-color: ${C.white}; }
.qv-av .import i { display: block; font-size: 40px; font-style: normal; font-weight: normal; line-height: 1.2; }
.qv-av .avatar { width: var(--tile); height: calc(var(--picture) + var(--label)); padding: 1px; box-sizing: border-box; background: ${C.line}; ${chamfer(10)} }
.qv-av .avatar:hover { background: ${C.grey}; }
.qv-av .avatar.chosen { padding: 2px; background: ${C.red}; }
.qv-av .plate { display: block; height: 100%; background: ${C.blackSolid}; ${chamfer(9)} }
.qv-av .plate img, .qv-av .blank { display: block; width: 100%; height: var(--picture); object-fit: cover;
  background: #101113; }
.qv-av .blank { font-size: 10px; font-weight: normal; line-height: var(--picture); letter-spacing: 0.4em;
  text-align: center; color: ${C.grey}; }
.qv-av .plate b, .qv-av .plate small { display: block; margin: 3px 7px 0; overflow: hidden; text-overflow: ellipsis;
  text-align: left; }
.qv-av .plate b { font-size: 11px; letter-spacing: 0.04em; }
.qv-av .plate small { font-size: 9px; font-weight: normal; letter-spacing: 0; color: ${C.grey}; text-transform: none; }
.qv-av .chosen small { color: ${C.white}; }

.qv-av .who { display: flex; gap: 12px; }
.qv-av .who img { flex: none; align-self: start; width: var(--large); }
.qv-av .names { min-width: 0; overflow-wrap: anywhere; }
.qv-av .names b { font-size: 14px; }
.qv-av .heading { display: block; margin: 12px 0 6px; font-size: 11px; letter-spacing: 0.1em; text-transform: uppercase; }
.qv-av .pair { display: flex; }
.qv-av .pair button { flex: 1; padding: 7px 4px; font-size: 11px; color: ${C.grey}; border: 1px solid ${C.line}; }
.qv-av .pair .lit { color: ${C.white}; background: ${C.red}; border-color: ${C.red}; }
.qv-av .pair + p { margin-top: 5px; font-size: 11px; }
.qv-av .role { display: flex; gap: 10px; width: 100%; padding: 4px 0; text-align: left; white-space: normal;
  text-transform: none; letter-spacing: 0; }
.qv-av .role small { display: block; font-weight: normal; }
.qv-av .tick { flex: none; width: 16px; height: 16px; box-sizing: border-box; margin-top: 1px; font-style: normal;
  line-height: 14px; text-align: center; border: 1px solid ${C.grey}; }
.qv-av .role.set .tick { background: ${C.red}; border-color: ${C.red}; }
.qv-av .deeds { position: sticky; bottom: 0; gap: 8px; padding-top: 10px; background: ${C.blackSolid}; }

@media (max-width: 639px) {
  .qv-av .shelves { grid-template-columns: minmax(0, 1fr); }
  .qv-av .column { max-height: none; }
  .qv-av .detail { padding: 14px 0 0; border: 0; border-top: 1px solid ${C.white}; }
}
`;
