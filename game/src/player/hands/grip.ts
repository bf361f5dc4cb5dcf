// grip.ts: where and how one hand holds a model, in the model's own frame.

import { type Matrix4, type Object3D, Vector3 } from 'three';

export interface HandGrip {
  c: Vector3; // centre of the held section
  a: Vector3; // unit axis along which the fingers stack, the index finger at its head
  o: Vector3; // unit, across the axis toward the wrist
  r1: number; // m, half-width of the section along o
  r2: number; // and along o x a
  /** The index finger points ahead, beside a trigger. */
  points?: boolean;
  /** m around the section beyond which nothing is held with it. */
  reach?: number;
  /** It lies over the fingers of the other hand. */
  over?: true;
  /** A part of the model that slides, and takes the hand along. */
  on?: Object3D;
  from?: Vector3; // where that part was then
}

/** What a model may say of itself where its shape can't tell. */
export interface Hold {
  R?: GripHint | null; // null: this hand stays free
  L?: GripHint | null;
}

export interface GripHint {
  c: readonly [x: number, y: number, z: number]; // m
  a: readonly [x: number, y: number, z: number];
  o: readonly [x: number, y: number, z: number];
  points?: boolean;
  reach?: number;
}

export interface HandFit {
  R: HandGrip | null;
  L: HandGrip | null;
  k: number; // x, how much larger than life the model is drawn
}

/** Makes `a` a unit vector and `o` one across it. */
export function grip(c: Vector3, a: Vector3, o: Vector3, r1: number, r2: number): HandGrip {
  const axis = a.clone().normalize();
  const out = o.clone().addScaledVector(axis, -o.dot(axis)).normalize();
  return { c: c.clone(), a: axis, o: out, r1, r2 };
}

const z = new Vector3();

/** Its frame in the model: X toward the wrist, Y along the fingers' stack. */
export function gripFrame({ c, a, o, on, from }: HandGrip, out: Matrix4): Matrix4 {
  out.makeBasis(o, a, z.crossVectors(o, a));
  return out.setPosition(on && from ? z.subVectors(on.position, from).add(c) : c);
}
