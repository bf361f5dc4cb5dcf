// names.ts: what the objects of a map's model are, by their names or by the map's own list.

import { type Fields, fieldsOf } from '../../../core/fields';

/** By the word that a name begins with. */
const PREFIX = {
  COL: 'col', // collides, never drawn
  DECO: 'deco', // drawn, never collides
  WATER: 'water',
  DOOR: 'door',
  HINGE: 'hinge', // marks the side on which the door of the same key turns
  DGLASS: 'doorglass', // in the door of the same key
  GLASS: 'pane', // breaks
  WINDOW: 'window', // only cracks
  MOVE: 'move',
  SPAWN: 'spawn',
  NPC: 'npc',
  CAR: 'car',
} as const;

/** "visual" is whatever is drawn and has no other task. */
const ROLES = ['visual', ...Object.values(PREFIX)] as const;
export type Role = (typeof ROLES)[number];

/** The map's own list: roles and properties of objects by their base names. */
export type Registry = ReadonlyMap<string, Fields>;

export function registryOf(objects: unknown): Registry {
  return new Map(Object.entries(fieldsOf(objects)).map(([name, entry]) => [name, fieldsOf(entry)]));
}

/** Without the number that a modelling program puts behind a copy's name: "Crate.001". */
export const baseName = (name: string): string => name.replace(/\.\d{3}$/, '');

/** What belongs together bears the same key behind its prefix: DOOR_front and HINGE_front. */
export const keyOf = (name: string): string => baseName(name).replace(/^[a-z]+[_\- ]?/i, '');

export function prefixRole(name: string): Role | null {
  const [, word = ''] = /^([a-z]+)(?:[_\- ]|$)/i.exec(baseName(name)) ?? [];
  return BY_PREFIX.get(word.toUpperCase()) ?? null;
}

const BY_PREFIX: ReadonlyMap<string, Role> = new Map(Object.entries(PREFIX));

/** The list's word counts before the name. It may be one that is no role: such an object is drawn and never collides. */
export function roleOf(name: string, registry: Registry): string {
  return listedRole(name, registry) || prefixRole(name) || 'visual';
}

export function listedRole(name: string, registry: Registry): string {
  const { role } = registry.get(baseName(name)) ?? {};
  return typeof role === 'string' ? role : '';
}
