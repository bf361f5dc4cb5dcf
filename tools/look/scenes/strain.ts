// strain.ts: the default solver on the left, small steps on the right. One hand whirls two limp bodies; --arg force=2600 (N).
// --arg act=legs: two people who stand lose the strength of their legs.

import type * as THREE from 'three';
import type { Ragdoll } from '../../../game/src/body/ragdoll/ragdoll';
import { H, limpBody, standingBody, trialWorld } from '../../../game/src/body/ragdoll/trial';
import { P } from '../../../game/src/body/skeleton/particles';
import { S } from '../../../game/src/core/settings';
import { worstStretch } from '../../observe/joint-audit';
import { choose } from '../choose';
import { showBody } from '../show-body';
import type { Show } from '../stage';

interface Act {
  apart: number; // m
  from: readonly [height: number, back: number]; // the camera, m
  begin(apart: number): Ragdoll;
  /** Before the body's next step. */
  strain(body: Ragdoll, t: number, x: number): void;
  tell(body: Ragdoll): string;
}

const TURN = 8; // rad/s
const ARM = 1; // m
const FALLEN = 0.75; // m, of the pelvis
const LEGS = [P.KNEE_L, P.ANK_L, P.HEEL_L, P.TOE_L].flatMap((left) => [left, left + 1]);

const ACTS: Record<string, Act> = {
  whirl: {
    apart: 5.4,
    from: [2.6, 7],
    begin: (x) => limpBody(trialWorld(), { x, height: 1 }),
    strain: (body, t, x) =>
      body.setGrab(P.HAND_L, x + ARM * Math.sin(TURN * t), 2.2, ARM * Math.cos(TURN * t)),
    tell: (body) => `${(100 * worstStretch(body).worst).toFixed(1)} % stretched`,
  },
  legs: {
    apart: 1.6,
    from: [1.4, 3.6],
    begin: (x) => standingBody(trialWorld(), x),
    strain(body, t) {
      if (t < 0.5) return;
      const lost = body.x[1] < FALLEN ? body.def.NP : 0; // who lies there stops trying to stand
      for (const i of [...LEGS, ...Array(lost).keys()]) body.k[i] = body.gc[i] = 0;
    },
    tell: (body) => `pelvis at ${body.x[1].toFixed(2)} m`,
  },
};

export const show: Show = ({ scene, camera, args }) => {
  const { apart, from, begin, strain, tell } = choose(args, 'act', ACTS, 'whirl');
  S.drag.maxForce = Number(args.get('force') ?? 20_000);
  const both = [-apart / 2, apart / 2].map((x, n) => {
    const body = begin(x);
    return { x, body, small: n === 1, draw: showBody(scene, body, 3) };
  });
  aim(camera, from);
  let t = 0;
  return {
    step(dt) {
      for (const end = t + dt - H / 2; t < end; t += H) {
        for (const { x, body, small } of both) {
          S.body.ragdollV2 = small;
          strain(body, t, x);
          body.step(H);
        }
      }
      for (const { body, draw } of both) {
        body.updateFrames();
        draw();
      }
    },
    caption: () =>
      both.map(({ body, small }) => `${small ? 'small steps' : 'default'}: ${tell(body)}`).join('   '),
  };
};

function aim(camera: THREE.PerspectiveCamera, [height, back]: readonly [number, number]): void {
  camera.position.set(0, height, back);
  camera.lookAt(0, height - 0.15 * back, 0);
}
