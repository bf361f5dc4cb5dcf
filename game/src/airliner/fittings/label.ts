// label.ts: what is printed on the cockpit's overhead panel.

import type { Object3D } from 'three';
import type { LabelText } from '../../world/maps/airliner/model/records';
import type { PushButton } from '../records';

export function drawLabel(
  _node: Object3D | null,
  _texts: readonly LabelText[],
  _buttons: readonly PushButton[],
): void {}
