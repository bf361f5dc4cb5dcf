// readings.ts: a body's state in words and numbers, and the list of its injuries.

import type { Creature } from '../../body/creature/creature';
import type { Physiology } from '../../body/health/physiology';
import { HEARTBEAT } from '../../body/mind/developer';
import { t } from '../../core/text';
import { diastolic, systolic } from './history';

/**
 * Finished text for one line of the panel. The thresholds are judged here, so that the panel only
 * has to choose a colour.
 */
export interface Reading {
  label: string;
  value: string;
  bad: boolean; // shown as a warning
}

const row = (label: string, value: string, bad = false): Reading => ({ label, value, bad });

const LOW_BLOOD = 0.7; // of the body's own volume

/**
 * The kind is part of a text key, so each kind of creature needs its own `c.` entry.
 */
export const kindName = ({ def }: Creature): string => t(`c.${def.kind}`);

/**
 * The order of the rows is the order on the screen. The first has no value, as it serves as the
 * heading.
 */
export function readings(c: Creature): Reading[] {
  // Tests for the property first, as not every creature has it. The fixed rows returned here
  // bypass the physiology altogether.
  if ('dev' in c && c.dev) return developerReadings();
  const { phys, state } = c;
  // In cardiac arrest the pressure reads 0/0 whatever the mean still is. Otherwise a mean of 90
  // gives 120/75.
  const pressure = phys.cardiacArrest
    ? '0/0'
    : `${Math.round(systolic(phys.map))}/${Math.round(diastolic(phys.map))}`;
  const loss = phys.bloodLossPct;
  return [
    row(kindName(c), ''),
    row(t('v.state'), t(`s.${state}`), state === 'dead'),
    row(t('v.hr'), `${Math.round(phys.hr)} ${t('v.bpm')}`, phys.hr > 130 || phys.hr < 45),
    row(t('v.bp'), pressure, phys.map < 65),
    row(t('v.spo2'), `${Math.round(phys.spo2)}%`, phys.spo2 < 90),
    row(t('v.blood'), `${Math.round(phys.blood)} ml`, phys.blood < LOW_BLOOD * phys.volume),
    row(t('v.loss'), `${loss.toFixed(1)}%  ${phys.bleedRate.toFixed(1)} ml/s`, loss > 20),
    row(t('v.conscious'), `${Math.round(100 * phys.conscious)}%`, phys.conscious < 0.5),
    row(t('v.pain'), phys.perceivedPain.toFixed(2), phys.perceivedPain > 1),
    row(t('v.adrenaline'), phys.adrenaline.toFixed(2)),
    ...drownRows(phys),
  ];
}

/** Nothing ever happens to him. */
const developerReadings = (): Reading[] => [
  row(t('c.human'), ''),
  row(t('v.state'), t('s.happy')),
  row(t('v.hr'), `${HEARTBEAT} ${t('v.bpm')}`),
  row(t('v.bp'), '120/80'),
  row(t('v.spo2'), '100%'),
  row(t('v.blood'), 'inf'),
  row(t('v.loss'), '0.0%  0.0 ml/s'),
  row(t('v.conscious'), '9999%'),
  row(t('v.pain'), '0.00'),
  row(t('v.adrenaline'), '0.00'),
];

/** In the water, or with water in the lungs. */
function drownRows(phys: Physiology): Reading[] {
  const { drownStage, apneaT, paco2, lungAir, lungWater } = phys;
  // Without a stage the list is empty, and spreading it into the readings adds no rows.
  if (!drownStage) return [];
  return [
    row(t('v.drown'), t(`dr.${drownStage}`), drownStage !== 'surface'),
    row(t('v.apnea'), apneaT > 0.3 ? `${apneaT.toFixed(0)} s` : '-', apneaT > 30),
    row('PaCO2', `${Math.round(paco2)} mmHg`, paco2 > 55),
    row(t('v.lungair'), `${lungAir.toFixed(1)} L`, lungAir < 1.5),
    row(t('v.lungwater'), `${Math.round(lungWater)} ml`, lungWater > 60),
  ];
}

/**
 * Injuries with this key are counted in one sum, whatever their type.
 */
const MUSCLE = 'a.muscle';

export const injuryName = (type: string, key: string): string => `${t(`inj.${type}`)}: ${t(key)}`;

/** Equal ones are counted together; torn muscle comes last, as one. */
export function injuryList({ injuries }: Physiology): string[] {
  // A Map keeps the order of insertion, so the list follows the first appearance of each injury,
  // and a repeated one only raises its count.
  const counts = new Map<string, number>();
  let muscle = 0;
  for (const { type, key } of injuries) {
    if (key === MUSCLE) {
      muscle++;
      continue;
    }
    // Grouping goes by the translated text: two injuries that read the same are counted as one
    // entry.
    const name = injuryName(type, key);
    counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  // Set after the loop so that it becomes the last entry.
  if (muscle) counts.set(t('inj.tissue'), muscle);
  // Never returns an empty list: an unhurt body gets the one line that says so.
  return counts.size > 0 ? [...counts].map(([name, n]) => times(name, n)) : [t('v.none')];
}

/**
 * A single one keeps its bare name; three become "name x3".
 */
export const times = (name: string, n: number): string => (n > 1 ? `${name} x${n}` : name);
