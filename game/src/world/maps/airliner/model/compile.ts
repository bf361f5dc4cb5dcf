// compile.ts: makes the airliner's model part of the world: what collides, what is drawn, and lists of all that works.

import type { Object3D } from 'three';
import type { World } from '../../../world';
import type { Outline } from '../outline';
import { button, numberOf, screen, sideSticks, textsOf, thrustLevers } from './cockpit';
import { overheadBins, oxygenMasks, serviceUnits } from './fittings';
import { looseItems } from './items';
import { loadedModel } from './load';
import { boxOf, type Part, pivotize, sortNodes } from './nodes';
import { cabinDoor, cabinWindow, cockpitDoor, hidden, windshield } from './openings';
import { crewPost, lampMark, passengerSeats, pilotSeats, placeOf, spawnAt } from './places';
import type { CabinModel, NacelleRecord } from './records';
import { glassMaterial, stillCabin } from './still';

/** Once for each model: it takes the model apart. */
export function compileAirbus(W: World, AB: Outline, file = loadedModel()): CabinModel {
  // This also updates all world matrices, which the measuring below relies on.
  const { colliders, still, parts } = sortNodes(file);
  for (const node of colliders) addCollider(W, node);
  const { group, glowMats } = stillCabin(still);
  W.deco.add(group);

  // Passengers and pilots come from the same list of marks; each function picks its own.
  const seats = passengerSeats(parts.seat);
  const pilots = pilotSeats(parts.seat);
  W.seats.push(...seats, ...pilots);
  // One material for all the windshields, so a change to it shows on each of them.
  const glass = glassMaterial();
  // If the model has several, the last one counts. The same goes for the cockpit's door and the
  // spawn.
  const label = parts.label.at(-1);
  const door = parts.cockpitdoor.at(-1);
  const model: CabinModel = {
    seats,
    pilotSeats: pilots,
    crew: parts.crew.map(crewPost),
    spawn: parts.spawn.map(spawnAt).at(-1) ?? null,
    lamps: parts.lamp.map(lampMark),
    windows: parts.win.map((part) => cabinWindow(W, AB, part)),
    windshields: parts.windshield.map((part) => windshield(W, part, glass)),
    doors: parts.door.map((part) => cabinDoor(W, AB, part, 'door')),
    exits: parts.exit.map((part) => cabinDoor(W, AB, part, 'exit')),
    bins: overheadBins(W, parts.bin),
    psu: serviceUnits(W, parts.psu),
    masks: oxygenMasks(W, parts.mask),
    sticks: sideSticks(W, parts.stick),
    levers: thrustLevers(W, parts.lever),
    buttons: parts.btn.map((part) => button(W, part)),
    screens: parts.screen.map(screen).filter((record) => record !== null),
    label: label ? pivotize(W.scene, label) : null,
    labelTexts: label ? textsOf(label.node) : [],
    cockpitDoor: door ? cockpitDoor(door) : null,
    nacelles: byNumber(parts.nacelle, (part) => nacelle(W, part)),
    fans: byNumber(parts.fan, (part) => pivotize(W.scene, part)),
    ...looseItems(parts.item),
    glowMats,
  };
  // Only now, when all are measured: a mask that hangs from a lid would lose the lid's share of
  // its place if the lid were taken off first. Bins, lids and masks are drawn by their batches
  // from here on, and a window's node lives on in its record.
  for (const { node } of [...parts.win, ...parts.bin, ...parts.psu, ...parts.mask]) node.removeFromParent();
  return model;
}

function addCollider(W: World, node: Object3D): void {
  // The box lies along the world's axes, so a turned collider blocks its whole bounds, not just
  // its shape.
  const { min, max } = boxOf(node);
  node.removeFromParent();
  // Without a mesh the box is empty, its max at -Infinity and its min at Infinity. Such a node
  // blocks nothing.
  if (max.x < min.x) return;
  const middle = (a: number, b: number) => (a + b) / 2;
  const centre = [middle(min.x, max.x), middle(min.y, max.y), middle(min.z, max.z)] as const;
  hidden(W, ...centre, max.x - min.x, max.y - min.y, max.z - min.z);
}

function nacelle(W: World, part: Part): NacelleRecord {
  // Measured at rest. The engine lies along x, so half its height is the radius: 1.8 high and 3
  // long gives R 0.9 and L 3.
  const { min, max } = boxOf(part.node);
  const { x, y, z } = placeOf(part.node);
  return { group: pivotize(W.scene, part), x, y, z, R: (max.y - min.y) / 2, L: max.x - min.x };
}

/** Each at its engine's place. */
function byNumber<T>(parts: readonly Part[], make: (part: Part) => T): T[] {
  const list: T[] = [];
  // The id sets the index, whatever the file's order: '2' goes to 1. A repeated number replaces
  // the earlier part, and a skipped one leaves a hole.
  for (const part of parts) list[numberOf(part.id)] = make(part);
  return list;
}
