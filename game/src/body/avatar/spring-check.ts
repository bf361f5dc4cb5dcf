// spring-check.ts: whether what swings on an avatar is within reason. Every joint is reckoned in every frame, and a damaged
// file may list its hair thousands of times.

import { type Fields, fieldsOf } from '../../core/fields';

const MOST = 10_000; // joints; the richest hair and skirts have a thousand

/** `record`: the file's, in either version of the format. Its nodes hang on one another without loops. */
export function swingsTooMuch({ nodes, extensions }: Fields): boolean {
  const { VRM, VRMC_springBone } = fieldsOf(extensions);
  const { boneGroups } = fieldsOf(fieldsOf(VRM).secondaryAnimation);
  let joints = listed(fieldsOf(VRMC_springBone).springs, 'joints').length;
  const open = listed(boneGroups, 'bones'); // with all that hangs on them
  for (let bone = open.pop(); bone !== undefined && joints <= MOST; bone = open.pop()) {
    joints++;
    for (const child of listOf(fieldsOf(listOf(nodes)[Number(bone)]).children)) open.push(child);
  }
  return joints > MOST;
}

const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

/** All entries of the lists that its records have under one name. */
const listed = (records: unknown, name: string): unknown[] =>
  listOf(records).flatMap((record) => listOf(fieldsOf(record)[name]));
