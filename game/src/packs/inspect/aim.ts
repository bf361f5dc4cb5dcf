// aim.ts: whether a pack's gun shoots where its sights point. The bore runs along +X.

import { MathUtils } from 'three';
import type { PackReport } from '../report';
import type { ModelInspection } from './inspection';

/**
 * The messages below spell out these three limits as text, so a change here must be made there
 * too.
 */
const OFF_CENTRE = 0.001; // m
const ASKEW = 0.5; // deg
const HIGHEST = 0.1; // m over the bore

/**
 * Just the parts the checks read, so inspectGlb can pass its Finder before the finished inspection
 * exists.
 */
type Aimed = Pick<ModelInspection, 'points' | 'slots' | 'blocks'>;

/**
 * A missing grip or muzzle is reported, but the other checks still run.
 */
export function aimChecks({ points, slots, blocks }: Aimed, report: PackReport, where: string): void {
  const { pt_grip: grip, pt_muzzle: muzzle, pt_sight_rear: rear, pt_sight_front: front } = points;
  if (!grip) report.err(`${where} 缺 pt_grip（握把，必填）`, `${where} is missing pt_grip (required)`);
  if (!muzzle) report.err(`${where} 缺 pt_muzzle（槍口，必填）`, `${where} is missing pt_muzzle (required)`);
  if (rear && front) {
    // Without a muzzle the middle is taken to be z = 0.
    const middle = muzzle?.z ?? 0;
    // The worse of the two sights counts: 0 and 0.0012 m give 1.2 mm.
    const off = Math.max(Math.abs(rear.z - middle), Math.abs(front.z - middle));
    if (off > OFF_CENTRE) {
      const mm = (1000 * off).toFixed(1);
      report.warn(
        `${where} 瞄準點偏離槍的中線 ${mm} mm（上限 1 mm）`,
        `${where} sight points are ${mm} mm off the centerline (max 1 mm)`,
      );
    }
    angleCheck(front.x - rear.x, front.y - rear.y, report, where);
    if (muzzle) heightCheck(rear.y - muzzle.y, report, where);
  } else {
    report.warn(
      `${where} 沒有 pt_sight_rear + pt_sight_front，開鏡會用機匣頂端估，通常會歪`,
      `${where} lacks pt_sight_rear + pt_sight_front; ADS will guess from the receiver top`,
    );
  }
  // A gun with no iron block at all is warned as well.
  if (slots.optic && !blocks.get('iron')?.some((name) => name.startsWith('iron__rear'))) {
    report.warn(
      `${where} 有 slot_optic 但沒有 iron__rear，原廠照門可能會擋住瞄具`,
      `${where} has slot_optic but no iron__rear; the stock rear sight may block optics`,
    );
  }
}

function angleCheck(ahead: number, up: number, report: PackReport, where: string): void {
  // Sights in one place count as behind, since they give no direction; NaN ends up here too.
  if (!(ahead > 0)) {
    report.err(
      `${where} 的 pt_sight_front 在 pt_sight_rear 後面`,
      `${where}: pt_sight_front is behind pt_sight_rear`,
    );
    return;
  }
  // 0.0028 m up over 0.4 m ahead is about 0.40°.
  const angle = MathUtils.radToDeg(Math.atan2(up, ahead));
  const deg = (Math.round(100 * angle) / 100).toFixed(2); // never "-0.00"
  // Compares the unrounded angle, so 0.502° warns although it prints as 0.50.
  if (Math.abs(angle) > ASKEW) {
    report.warn(
      `${where} 瞄準線和槍管差 ${deg}°（上限 0.5°），彈著點會跟著偏`,
      `${where} sight line is ${deg}° off the bore (max 0.5°); impacts will shift`,
    );
  } else {
    report.ok(
      `${where} 瞄準線和槍管平行（${deg}°）`,
      `${where} sight line is parallel to the bore (${deg}°)`,
    );
  }
}

/**
 * Takes metres; a negative value gets the first warning only.
 */
function heightCheck(over: number, report: PackReport, where: string): void {
  if (over < 0) report.warn(`${where} 瞄準線在槍管下方`, `${where} sight line is below the bore`);
  if (over <= HIGHEST) return;
  const cm = (100 * over).toFixed(1);
  report.warn(
    `${where} 瞄準線高出槍管 ${cm} cm（上限 10 cm）`,
    `${where} sight line is ${cm} cm above the bore (max 10 cm)`,
  );
}
