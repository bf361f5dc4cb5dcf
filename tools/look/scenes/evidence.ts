// evidence.ts: what is found in a house, and the marks beside a weapon, from half a metre.

import { EVIDENCE_KINDS, evidenceMesh } from '../../../game/src/scenarios/evidence/items';
import { evidenceRuler, evidenceTent } from '../../../game/src/scenarios/evidence/marks';
import { cardModel, ticketModel } from '../../../game/src/scenarios/papers';
import type { Show } from '../stage';

export const show: Show = ({ scene, camera }) => {
  const things = [
    ...EVIDENCE_KINDS.map(evidenceMesh),
    evidenceTent(),
    evidenceRuler(0.3),
    cardModel(),
    ticketModel(),
  ];
  things.forEach((thing, i) => {
    thing.position.set(0.36 * ((i % 5) - 2), 0.002, 0.4 * Math.floor(i / 5));
    scene.add(thing);
  });
  camera.position.set(0, 0.9, 1.4);
  camera.lookAt(0, 0, 0.2);
  return {};
};
