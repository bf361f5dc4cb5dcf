// rehearse.ts: for automation: makes things go wrong, and says how the flight goes.

import { Vector3 } from 'three';
import { chestOf, headOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import { isPerson } from '../body/human/person';
import { LONG } from '../body/skeleton/particles';
import { uniform } from '../core/random';
import { AB } from '../world/maps/airliner/outline';
import type { Airbus } from './airliner';
import { pres, rho } from './flight/atmosphere';
import { loseLayer } from './hits/glass';
import type { CabinDoor, CabinWindow, Engine, Pane } from './records';
import { ALT_CRZ, V_CRZ } from './state';

const BLOWN = 8; // m/s, of a door that is thrown out
const STEP = 1 / 120; // s of physics

/** What a trial has planned. Time is that of frames: automation plays in fixed steps, and no timer of the page runs. */
export interface Planned {
  wait: number; // s until the next time
  /**
   * With 0 between them, all the runs that are left happen in the same frame.
   */
  every: number; // s
  times: number;
  run(n: number): void; // n from 0
  n: number;
}

type Words = { get(name: string): string | null };
type Trial = (a: Airbus, word: (name: string, usual: string) => string, n: Numbers) => void;
type Numbers = (name: string, usual: number) => number;

/** At another height, m, as fast as the thicker air allows; with `bank` rad to the right. */
export function cruiseAt(a: Airbus, alt: number, bank: number): void {
  // The target height moves along with the height, so that the two do not differ after the jump.
  a.alt = a.altT = alt;
  // Keeps rho * V * V as it is in cruise: in air four times as dense the speed is half of V_CRZ.
  a.V = V_CRZ * Math.sqrt(rho(ALT_CRZ) / rho(alt));
  a.phi = bank;
}

/**
 * An act that is not in TRIALS does nothing. A parameter that is missing or empty takes the
 * trial's usual value.
 */
export function debugAct(a: Airbus, act: string, params: Words): void {
  const word = (name: string, usual: string) => params.get(name) || usual;
  TRIALS[act]?.(a, word, (name, usual) => Number(word(name, String(usual))));
}

/** Once a frame of dt s. */
export function carryOn({ _planned }: Airbus, dt: number): void {
  // Backwards, so that taking out a finished plan skips none of the others. A plan that is added
  // by a run goes to the end and has its first turn in the next frame.
  for (let i = _planned.length - 1; i >= 0; i--) {
    const p = _planned[i];
    p.wait -= dt;
    // A long frame catches up on all the runs that fell due, and what is left over carries on into
    // the next wait. With 0.1 s to wait, 0.4 s between runs and a frame of 0.5 s, it runs twice
    // and then waits 0.4 s. The small tolerance keeps rounding from putting a run off by a frame.
    for (; p.wait <= 1e-6 && p.n < p.times; p.wait += p.every) p.run(p.n++);
    if (p.n >= p.times) _planned.splice(_planned.indexOf(p), 1);
  }
}

/**
 * Even with a wait of 0 nothing runs here: the first run comes with the next carryOn.
 */
function plan({ _planned }: Airbus, wait: number, run: Planned['run'], times = 1, every = 0): void {
  _planned.push({ wait, every, times, run, n: 0 });
}

const log = (...words: unknown[]): void => console.info('[airbus]', ...words);
const round = (v: Vector3, digits = 2): string =>
  v
    .toArray()
    .map((x) => x.toFixed(digits))
    .join(',');

// ---- who and what

const people = ({ game }: Airbus): Human[] => game.creatures.filter(isPerson);
const captain = (a: Airbus): Human | undefined => people(a).find(({ pilot }) => pilot === 1);
const passengers = (a: Airbus): Human[] => people(a).filter(({ _abHome, pilot }) => _abHome && !pilot);

const windowAt = ({ windows }: Airbus, row: number, side: number): CabinWindow | undefined =>
  windows.find((o) => o.row === row && o.side === side);

/** n bullets from the player's eye, each told. */
function shootPane(
  a: Airbus,
  o: Pane | undefined,
  n: number,
  every: number,
  aim: (o: Pane) => Vector3,
): void {
  const { game } = a;
  if (!o) return;
  const shoot = (i: number) => {
    const weapon = game.guns.get(game.tool) ?? game.weapon;
    // The aim is worked out for each bullet, from where the camera is by then. Its vector is
    // overwritten here, so aim has to return a new one and not the pane's own.
    weapon.trace(game.camera.position.clone(), aim(o).sub(game.camera.position).normalize());
    log(`shot ${i + 1}: ${o.id} layers ${o.layers} broken ${o.broken}`);
  };
  plan(a, 0, shoot, n, every);
}

function unbuckle(h: Human): void {
  h._belt = null;
  // The seat is given up only if it is still this person's, or somebody else's claim to it would
  // be lost.
  if (h.brain.seat?.by === h) h.brain.seat.by = null;
  h.brain.seat = null;
}

/** On the cabin's floor behind the cockpit. */
function throwOut(h: Human): void {
  unbuckle(h);
  h.rag.reset(9, 0.3, 0, Math.PI / 2);
  h.setState('fallen');
}

// ---- what can be rehearsed

const TRIALS: Record<string, Trial> = {
  win(a, _, n) {
    // A row or side without a window falls back on the first window.
    const o = windowAt(a, n('seat', 6), n('side', -1)) ?? a.windows[0];
    // Goes through the glass within one frame. It ends only because loseLayer lowers o.layers; the
    // index for the crack counts up meanwhile, 0 with three whole layers and 2 with the last.
    while (o.layers > 0) {
      a._crack(o, 3 - o.layers, o.pc, 0.15);
      loseLayer(a, o);
    }
  },
  shootwin(a, _, n) {
    const aim = ({ cu, cy, sgn }: Pane) =>
      new Vector3(cu + uniform(-0.04, 0.04), cy + uniform(-0.05, 0.05), sgn * AB.SKIN);
    // By default three bullets, at 0, 0.6 and 1.2 s, scattered by a few centimetres around the
    // middle of the window.
    shootPane(a, windowAt(a, n('seat', 4), n('side', -1)), n('n', 3), 0.6, aim);
  },
  ws(a, word, n) {
    const pane = a.panesList.find(({ id, kind }) => kind === 'ws' && id === word('id', 'FL'));
    const aim = (o: Pane) =>
      o.pc
        .clone()
        .addScaledVector(o.n, 0.03)
        .add(new Vector3(0, uniform(-0.05, 0.05), 0));
    shootPane(a, pane, n('n', 6), 0.5, aim);
  },
  door(a, word) {
    blowOut(a, ({ id }) => id === word('id', 'L1'));
  },
  exit: (a) => blowOut(a, ({ kind }) => kind === 'exit'),

  bins(a) {
    // The same two fields that decompStart sets, but for every bin and a little slower.
    for (const b of a.bins) Object.assign(b, { latch: 0, vel: 3 });
  },
  bag(a, _, n) {
    const her = people(a).find(({ crew, pelvis }) => crew && pelvis.x < 0);
    const bag = a.loose.list.find(({ kind, m }) => kind === 'bag' && m >= 2);
    if (!her || !bag) return;
    // Puts the bag itself at her chest. It is then moved 1.2 m forward and thrown back at her, so
    // that at 8 m/s it is there after about 0.15 s.
    chestOf(her, bag.p);
    log(`her chest ${round(bag.p)}`);
    bag.p.x += 1.2;
    a.loose.wake(bag);
    bag.v.set(-n('v', 8), 0.5, 0);
  },
  cartdrag: pullCart,
  slab: standOnDoor,

  thr(a) {
    a.levers[0].ang = 0.55;
    a.levRet = false;
    a.apOff(true);
  },
  stick(a, _, n) {
    // Pulled back is positive, so the usual -1 pushes the nose down. The trial does not let go of
    // the stick again.
    Object.assign(a.sticks[0], { held: true, pilot: false, iy: n('k', -1), ix: n('r', 0) });
  },
  turb(a, _, n) {
    a.turb.burst = n('k', 0.6);
  },

  shooteng(a, _, n) {
    const shoot = () => {
      a.engHit(0, 3 + 2000 / 300, 'bullet');
      log(engineText(a.eng[0]), a.eng[0].fire.toFixed(2));
    };
    plan(a, 0, shoot, n('n', 6), 0.4);
  },
  eng1: (a) => a.engHit(0, 60, 'ingest'),
  eng2: (a) => a.engHit(1, 60, 'ingest'),
  fire(a, _, n) {
    a.eng[n('e', 0)].fire = 0.5;
  },
  agent(a) {
    const button = a.buttons.find(({ kind, eng, n }) => kind === 'agent' && eng === 0 && n === 0);
    if (button) a.press(button, 'player');
  },
  dual: (a) => {
    for (const e of a.eng) a._engFail(e);
  },
  kill: (a) => {
    for (const e of a.eng) a._engDestroy(e);
  },
  nade({ game }) {
    game.grenades.spawn(new Vector3(9, -0.9, -2.4), new Vector3(0, -2, -12), 3, 'frag');
  },
  blast({ game }, _, n) {
    game.explode(new Vector3(n('x', 10.1), 1, -1.5));
  },

  unseat(a, _, n) {
    for (const h of passengers(a).slice(0, n('n', 3))) {
      // Towards the middle of the cabin: somebody at z = 1.2 gets -2.5 m/s, somebody at z = -1.2
      // gets 2.5.
      const inwards = -2.5 * Math.sign(h.pelvis.z);
      unbuckle(h);
      h.setState('fallen');
      // Each impulse is in proportion to its particle's mass, so the whole body sets off at one
      // speed, 2 m/s up and 2.5 inwards, and is not torn about.
      for (const [i, m] of h.def.MASS.entries()) h.rag.impulse(i, 0, 2 * m, inwards * m, STEP);
    }
  },
  pilotout(a) {
    const h = captain(a);
    if (h) throwOut(h);
  },
  pseat: flyInHisPlace,
  gunfire: countPanic,
  nod: watchHeads,
  // Only places the player; the fall itself begins when hasLeft in player.ts finds that position
  // outside.
  jump: ({ game: { player } }) => player.placeAt({ x: 10.15, y: 0, z: -2.6 }),
};

function blowOut(a: Airbus, which: (o: CabinDoor) => boolean): void {
  // Only the first panel that matches is blown out, and an id without a panel does nothing.
  const panel = a.doorPanels.find(({ o }) => which(o));
  if (panel) a._blowPanel(panel.o, BLOWN);
}

/** The player turns by 90 degrees with the trolley in the hand. */
function pullCart(a: Airbus): void {
  const { cart, game } = a;
  if (!cart) return;
  const { player, camera } = game;
  const ahead = new Vector3();
  const heading = () => {
    // The trolley's own x axis, turned into the world and measured in the plane of the floor. A
    // quarter turn about y takes it to -z, which the minus sign makes 90 and not -90.
    ahead.set(1, 0, 0).applyQuaternion(cart.q);
    return ((Math.atan2(-ahead.z, ahead.x) * 180) / Math.PI).toFixed(0);
  };
  player.placeAt({ x: cart.p.x + 1.6, y: 0, z: cart.p.z });
  player.yaw = Math.PI / 2;
  // Held at the end that faces the player, 0.2 m above the trolley's middle.
  const g = { kind: 'item', it: cart, t: 1, lp: new Vector3(cart.half.x, 0.2, 0) } as const;
  log(`trolley ${heading()} brake ${cart.brake}`);
  const pull = (n: number) => {
    // Half a degree for each pull, so 180 pulls make the 90 degrees.
    player.yaw += Math.PI / 360;
    // The camera has to follow the new yaw first, since the point to pull towards is taken from
    // its direction.
    player.syncCamera(0);
    const target = camera.getWorldDirection(new Vector3()).multiplyScalar(1.2).add(camera.position);
    a.dragPull(g, target.setY(0.9), 1 / 60);
    // The last of the 180 pulls has n = 179, and only that one reports.
    if (n < 179) return;
    log(`trolley ${heading()} player ${((player.yaw * 180) / Math.PI).toFixed(0)} at ${round(cart.p)}`);
  };
  plan(a, 0, pull, 180, 0.016);
}

/** On the cockpit's door, which lies in the aisle. */
function standOnDoor(a: Airbus): void {
  const { doors, player } = a.game;
  const leaf = doors?.doors.find(({ home }) => home.cockpit)?.main;
  if (!doors || !leaf) return;
  // The leaf has to come off its hinges first: its free body, which is placed below, is read after
  // this.
  doors._makeFree(leaf);
  const { free } = leaf;
  if (!free) return;
  free.pos.set(7.5, 0.4, 0);
  // Nearly flat: a quarter turn about x less 0.05 rad, about 3 degrees.
  free.q.setFromAxisAngle(new Vector3(1, 0, 0), Math.PI / 2 - 0.05);
  free.v.set(0, 0, 0);
  free.w.set(0, 0, 0);
  // The door has 2.5 s to come to rest before the player is put above it. The reports follow 0.5,
  // 1.5 and 3 s after that.
  plan(a, 2.5, () => {
    player.placeAt({ x: 7.5, y: 0.3, z: 0.1 });
    log(`door ${free.pos.y.toFixed(3)}`);
  });
  const tell = () =>
    log(`player ${round(player.position)} ${round(player.velocity)} door ${round(free.pos)}`);
  for (const at of [3, 4, 5.5]) plan(a, at, tell);
}

/** The captain lies in the cabin, perhaps with broken legs, and the player has his seat. */
function flyInHisPlace(a: Airbus, word: (name: string, usual: string) => string, n: Numbers): void {
  const { input, sitdown } = a.game;
  const h = captain(a);
  // Before the player sits down, because throwOut also gives up the captain's claim to his seat.
  if (h) throwOut(h);
  // Any text that is not empty counts as yes, even 0; the same goes for nosit.
  if (h && word('legs', '')) {
    for (const bone of [LONG.FEMUR_L, LONG.FEMUR_R, LONG.TIBIA_L, LONG.TIBIA_R]) h.rag.fracture(bone, 0.5);
    log('[pseat] legs broken');
  }
  if (!word('nosit', '')) sitdown.sit(a.pilotSeats[0]);
  const key = word('key', 'KeyS');
  plan(a, 1.5, () => input.vkey(key, true));
  // With the usual 3 s the key is down from 1.5 to 4.5 s after the start.
  plan(a, 1.5 + n('hold', 3), () => input.vkey(key, false));
}

function countPanic(a: Airbus, word: (name: string, usual: string) => string, n: Numbers): void {
  const { game } = a;
  const all = passengers(a);
  const counts: Record<string, number> = { getup: 0, fallen: 0, crawl: 0, flee: 0, sitAt: 0 };
  for (const h of all) {
    // The two methods are replaced on each passenger and stay so after the trial. The old ones are
    // called with the passenger as their this, so behaviour does not change.
    const { setState, sitAt } = h;
    h.setState = (s) => {
      // Setting the state that somebody is already in is no change and is not counted, nor are
      // states without an entry in counts. For sitAt each call counts.
      if (s !== h.state && s in counts) counts[s]++;
      setState.call(h, s);
    };
    h.sitAt = (...how) => {
      counts.sitAt++;
      sitAt.apply(h, how);
    };
  }
  // The nose points to +x, so the smallest x is the rearmost. A copy is sorted, which leaves the
  // order of all alone.
  const rear = [...all].sort((p, q) => p.pelvis.x - q.pelvis.x)[0];
  if (word('hit', '')) rear?.brain.onHit(game.player.position);
  plan(a, 0, () => game.onGunshot(game.player.position, 1), n('n', 8), 0.35);
  const tell = () => {
    const states: Record<string, number> = {};
    for (const { state } of all) states[state] = (states[state] ?? 0) + 1;
    // With no passengers the sum is divided by 1 and the mean is 0, not NaN.
    const fear = all.reduce((sum, { brain }) => sum + brain.fear, 0) / Math.max(1, all.length);
    log(JSON.stringify({ counts, states, fear: Number(fear.toFixed(2)) }));
  };
  // Without an end: this plan stays in the list and reports every 2 s.
  plan(a, 2, tell, Number.POSITIVE_INFINITY, 2);
}

/** How the four nearest a window hold their heads. */
function watchHeads(a: Airbus, word: (name: string, usual: string) => string, n: Numbers): void {
  const o = windowAt(a, n('seat', 6), -1);
  if (!o) return;
  if (word('shot', '1') !== '0') shootPane(a, o, 1, 0, ({ pc }) => pc.clone());
  // Chosen once, so the same four are followed even if they get up later. Only the distance along
  // the cabin counts, whichever side they sit on.
  const near = passengers(a)
    .filter(({ state }) => state === 'sitchair')
    .sort((p, q) => Math.abs(p.pelvis.x - o.cu) - Math.abs(q.pelvis.x - o.cu))
    .slice(0, 4);
  const head = new Vector3();
  const neck = new Vector3();
  const tell = (h: Human) => {
    // From the neck to the head. The particles lie in one flat array, three numbers each, so the
    // neck starts at 3 * NECK.
    headOf(h, head).sub(neck.fromArray(h.rag.x, 3 * h.def.NECK));
    // 0 is upright and positive leans towards the nose: 0.05 m forward and 0.2 m up is about 14
    // degrees.
    const pitch = (Math.atan2(head.x, head.y) * 180) / Math.PI;
    const { brain, phys, loco, pelvis, state } = h;
    const mind = `${brain.fear.toFixed(2)} ${phys.adrenaline.toFixed(2)} ${loco.lookActive ? 1 : 0}`;
    return `${state[0]} ${pitch.toFixed(0)} ${pelvis.y.toFixed(2)} ${mind}`;
  };
  // 51 lines at 0.1 s cover 5 s, counting the one at the start.
  plan(a, 0, () => log(near.map(tell).join(' | ')), 51, 0.1);
}

// ---- how it goes

const wearers = (a: Airbus): number => a.game.creatures.filter(({ _abMask }) => _abMask).length;

/**
 * A burning engine has an F at the end, as in run/0.85/hp70F.
 */
const engineText = ({ state, n1, hp, fire }: Engine): string =>
  `${state}/${n1.toFixed(2)}/hp${hp.toFixed(0)}${fire > 0 ? 'F' : ''}`;

/**
 * One line of name=value pairs with single spaces between them. Vectors are joined by commas
 * without spaces, so that splitting at the spaces keeps each value whole.
 */
export function debugLine(a: Airbus): string {
  const { cab, game, eng, fall } = a;
  const { position, velocity } = game.player;
  const degrees = (x: number) => (x * 180) / Math.PI;
  return [
    'ab',
    `t=${a.time.toFixed(1)}`,
    `alt=${a.alt.toFixed(0)}`,
    `V=${a.V.toFixed(0)}`,
    `gam=${degrees(a.gam).toFixed(1)}`,
    `phi=${degrees(a.phi).toFixed(0)}`,
    `n=${a.nAct.toFixed(2)}`,
    `ap=${Number(a.ap)}`,
    `law=${a.law}`,
    `stall=${Number(a.stall)}`,
    `cab=${cab.alt.toFixed(0)}m`,
    `dP=${(cab.P - pres(a.alt)).toFixed(1)}`,
    `flow=${cab.flow.toFixed(2)}`,
    `holes=${cab.holes.length}`,
    `masks=${Number(a.masks)}`,
    `e1=${engineText(eng[0])}`,
    `e2=${engineText(eng[1])}`,
    `ppl=${game.creatures.length}`,
    `fly=${a.flyers.length}`,
    `out=${wearers(a)}m`,
    `hyp=${a.pHyp.toFixed(2)}`,
    `fall=${fall ? fall.t.toFixed(1) : '-'}`,
    `pl=${round(position)}`,
    `pv=${round(velocity, 1)}`,
  ].join(' ');
}

/**
 * The same flight as rounded values for a program to read. The masked are counted among the
 * creatures, so a mask that the player wears is not in it.
 */
export function debugState(a: Airbus): object {
  const { cab, game, eng } = a;
  return {
    alt: Math.round(a.alt),
    V: Math.round(a.V),
    stall: a.stall,
    ap: a.ap,
    law: a.law,
    mode: a.mode,
    cabAlt: Math.round(cab.alt),
    holes: cab.holes.length,
    eng: eng.map(({ state, hp, fire }) => `${state}:${Math.round(hp)}${fire > 0 ? ':fire' : ''}`),
    masked: wearers(a),
    unconscious: game.creatures.filter(({ phys }) => phys.conscious < 0.3).length,
    people: game.creatures.length,
    wentTo: a.wentTo,
    crashed: a.crashT >= 0,
  };
}
