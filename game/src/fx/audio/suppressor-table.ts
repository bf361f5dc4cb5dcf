// suppressor-table.ts: what a suppressor does to the shot of each kind of gun.

/** Cut-offs in Hz, levels marked dB in dB, times in s where no other unit stands. */
export interface Suppressor {
  rate: number; // speed of the recording
  gain: number; // loudness, as a share of the bare shot's
  send: number; // to the reverb
  lp1: number; // two low-passes take off the muzzle's crack
  lp1Q: number;
  lp2: number;
  lp2Q: number;
  notchF: number; // the closed tube swallows the middle
  notchQ: number;
  notchDb: number;
  subF: number; // low thump
  subQ: number;
  subDb: number;
  compTh: number; // dB; heavy compression flattens the first blast
  compRatio: number;
  compKnee: number; // dB
  compAtk: number;
  compRel: number;
  makeup: number; // gain after it
  attack: number; // rise; up to 0.001 none
  hold: number; // at full level
  decay: number; // time constant of the tail
  tail: number; // the recording ends then; from 4 on it plays to its end
  dry: number; // share that is heard directly
  wet: number; // share that rings in the tube
  chSpace: number; // ms between the tube's reflections
  chDecay: number; // reflections until they have lost a factor e
  chLen: number;
  bolt: number; // loudness of the moving bolt
  mix: number; // the rest is the bare shot: the bullet's own crack stays
}

/** What the kinds of guns differ from. */
export const SUP: Readonly<Suppressor> = {
  rate: 0.83,
  gain: 0.3,
  send: 0.12,
  lp1: 8000,
  lp1Q: 0.1,
  lp2: 3200,
  lp2Q: 0.5,
  notchF: 1200,
  notchQ: 1.4,
  notchDb: -24,
  subF: 80,
  subQ: 0.9,
  subDb: 20,
  compTh: -50,
  compRatio: 20,
  compKnee: 6,
  compAtk: 0.003,
  compRel: 0.12,
  makeup: 9,
  attack: 0.05,
  hold: 0.25,
  decay: 0.25,
  tail: 1.5,
  dry: 1,
  wet: 0.55,
  chSpace: 0.68,
  chDecay: 9,
  chLen: 0.03,
  bolt: 1,
  mix: 1,
};

const SUPS: Readonly<Record<string, Readonly<Suppressor>>> = {
  pistol: {
    rate: 0.83,
    gain: 0.2,
    send: 0,
    lp1: 16_000,
    lp1Q: 0.05,
    lp2: 16_000,
    lp2Q: 0.05,
    notchF: 540,
    notchQ: 0.55,
    notchDb: -18,
    subF: 30,
    subQ: 5.35,
    subDb: 0.5,
    compTh: 0,
    compRatio: 20,
    compKnee: 0,
    compAtk: 0,
    compRel: 0.01,
    makeup: 40,
    attack: 0,
    hold: 1.5,
    decay: 1.5,
    tail: 4,
    dry: 1,
    wet: 0,
    chSpace: 0.1,
    chDecay: 60,
    chLen: 0.3,
    bolt: 2,
    mix: 1,
  },
  rifle: {
    rate: 1.27,
    gain: 0.6,
    send: 0.12,
    lp1: 5400,
    lp1Q: 8.8,
    lp2: 16_000,
    lp2Q: 1.85,
    notchF: 880,
    notchQ: 7.4,
    notchDb: -19,
    subF: 30,
    subQ: 1.1,
    subDb: -24,
    compTh: -74,
    compRatio: 6.5,
    compKnee: 9,
    compAtk: 0.043,
    compRel: 0.48,
    makeup: 14,
    attack: 0.027,
    hold: 0.2,
    decay: 0.14,
    tail: 1.6,
    dry: 0.87,
    wet: 0.06,
    chSpace: 0.26,
    chDecay: 1,
    chLen: 0.005,
    bolt: 0.53,
    mix: 0.67,
  },
  shotgun: {
    rate: 1.18,
    gain: 0.6,
    send: 0.12,
    lp1: 5550,
    lp1Q: 0.05,
    lp2: 9000,
    lp2Q: 0.05,
    notchF: 500,
    notchQ: 0.1,
    notchDb: -9.5,
    subF: 119,
    subQ: 1.25,
    subDb: -21,
    compTh: -37,
    compRatio: 5.5,
    compKnee: 21,
    compAtk: 0.062,
    compRel: 0.3,
    makeup: 9,
    attack: 0.015,
    hold: 0.25,
    decay: 0.2,
    tail: 1.5,
    dry: 1,
    wet: 0,
    chSpace: 0.1,
    chDecay: 1,
    chLen: 0.005,
    bolt: 0.92,
    mix: 0.55,
  },
  sniper: {
    rate: 1.32,
    gain: 0.65,
    send: 0.12,
    lp1: 11_450,
    lp1Q: 5.15,
    lp2: 16_000,
    lp2Q: 0.5,
    notchF: 1680,
    notchQ: 8.1,
    notchDb: -31.5,
    subF: 261,
    subQ: 1.25,
    subDb: -5,
    compTh: -69,
    compRatio: 4,
    compKnee: 13,
    compAtk: 0.017,
    compRel: 0.23,
    makeup: 27.5,
    attack: 0.124,
    hold: 0.25,
    decay: 0.25,
    tail: 1.5,
    dry: 1,
    wet: 0.55,
    chSpace: 1.27,
    chDecay: 33,
    chLen: 0.03,
    bolt: 1.13,
    mix: 0.55,
  },
};

export const supOf = (kind: string): Readonly<Suppressor> => SUPS[kind] ?? SUPS.pistol;
