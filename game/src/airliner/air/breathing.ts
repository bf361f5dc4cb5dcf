// breathing.ts: how people bear thin air, and what they do about it.

import type { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import type { Airbus } from '../airliner';

export function people(_a: Airbus, _dt: number): void {}

export function takeMask(_a: Airbus, _h: Human): void {}

export function crewSeat(_a: Airbus, _h: Human): void {}

export function breath(_a: Airbus, _p: Vector3): void {}
