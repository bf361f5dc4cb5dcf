// commands.ts: everything that can be typed behind a slash. Whoever builds a system adds its commands here.

import { isPerson } from '../../body/human/person';
import { type BulletFx, S } from '../../core/settings';
import { t } from '../../core/text';
import type { Game } from '../../game';
import type { FunFlag } from '../../modifiers/fun-fx';
import { PLANETS } from '../../modifiers/planets';
import { MAX_HP, maxHp } from '../../player/hit-points';
import type { Answer, Terminal } from './terminal';

/** One modifier of the game. Flags are those of `S.debug`, which the systems read as they run. */
export type TerminalCommand = Switch | Amount | Pick | Act | Daily;

interface Named {
  readonly name: string; // lower case, unique
  readonly starter?: boolean; // offered on an empty line
}

export interface Switch extends Named {
  readonly kind: 'bool';
  get(): boolean;
  set(on: boolean): void;
}

export interface Amount extends Named {
  readonly kind: 'num';
  readonly def: number;
  readonly min: number;
  readonly max: number;
  get(): number;
  /** Takes any number: whoever asks keeps to the range. */
  set(value: number): void;
}

export interface Pick extends Named {
  readonly kind: 'pick';
  readonly def: string;
  readonly opts: readonly string[];
  get(): string;
  set(word: string): void;
}

export interface Act extends Named {
  readonly kind: 'act';
  run(): Answer;
}

/** The effect of the day, which takes a switch's words and numbers. */
export interface Daily extends Named {
  readonly kind: 'daily';
  get(): string;
}

const HEIGHT = 1.72; // m, the player's cylinder
const RADIUS = 0.3;

/** In the order in which they are listed and completed. */
export function commands(terminal: Terminal): TerminalCommand[] {
  const { game } = terminal;
  return [
    { name: '?', kind: 'act', starter: true, run: () => terminal._help() },
    { name: 'dailyfx', kind: 'daily', starter: true, get: () => today(game) },
    {
      name: 'hpset',
      kind: 'num',
      def: MAX_HP,
      min: 1,
      max: 99999,
      get: maxHp,
      set: (hp) => limitHp(game, hp),
    },
    flag('fullammo', 'infiniteAmmo'),
    flag('npcnodie', 'godMode'),
    flag('yoxiheighthightunlock', 'yoxiFreeHeight'),
    flag('noclip', 'noClip'),
    flag('edance', 'eDance', (on) => on && beginDance(game)),
    amount('playersize', 'playerSize', (size) => {
      S.player.height = HEIGHT * size;
      S.player.radius = RADIUS * size;
    }),
    flag('fixcar', 'autoFix'),
    amount('carspeed', 'carSpeed'),
    amount('playerspeed', 'playerSpeed'),
    flag('creeperohman', 'creeper'),
    flag('justword', 'wallShot'),
    flag('justcoolframe', 'espBox'),
    {
      name: 'setplanet',
      kind: 'pick',
      def: 'earth',
      opts: Object.keys(PLANETS),
      get: () => S.debug.planet,
      set: (planet) => void game.funfx?.setPlanet(planet),
    },
    {
      name: 'bulletfx',
      kind: 'pick',
      def: 'none',
      opts: BULLET_FX,
      get: () => S.debug.bulletFx,
      set: (effect) => Object.assign(S.debug, { bulletFx: effect }),
    },
    flag('norecoil', 'noRecoil'),
    rule(game, 'ironNpc'),
    rule(game, 'flimbrot'),
    rule(game, 'couple'),
    rule(game, 'rainBlood'),
    rule(game, 'safehouse'),
    rule(game, 'steve'),
    rule(game, 'devDay'),
    rule(game, 'myTurn'),
    rule(game, 'longDark'),
    rule(game, 'mirror'),
    rule(game, 'fullWhite'),
    amount('jumpbonus', 'jumpBonus'),
  ];
}

const BULLET_FX: readonly BulletFx[] = ['none', 'explosive', 'incendiary'];

type Debug = typeof S.debug;
type KeysOf<T> = { [K in keyof Debug]: Debug[K] extends T ? K : never }[keyof Debug];

function flag(name: string, key: KeysOf<boolean>, then?: (on: boolean) => void): Switch {
  return {
    name,
    kind: 'bool',
    get: () => S.debug[key],
    set(on) {
      S.debug[key] = on;
      then?.(on);
    },
  };
}

/** A flag that is switched with all that its change sets going. */
function rule(game: Game, key: FunFlag): Switch {
  return { ...flag(key.toLowerCase(), key), set: (on) => game.funfx?.set(key, on) };
}

/** A factor. */
function amount(name: string, key: KeysOf<number>, then?: (value: number) => void): Amount {
  return {
    name,
    kind: 'num',
    def: 1,
    min: 0.1,
    max: 5,
    get: () => S.debug[key],
    set(value) {
      S.debug[key] = value;
      then?.(value);
    },
  };
}

/** Whether it is on, and what it does. */
function today({ daily }: Game): string {
  const name = daily?.fx ? `  (${t(`dfx.${daily.fx.id}`)})` : '';
  return `${daily?.on ?? false}${name}`;
}

/** At once for whoever is in a fight already. */
function limitHp({ scenario, funfx }: Game, hp: number): void {
  S.debug.hpSet = hp === MAX_HP ? 0 : hp;
  if (scenario?.begun) scenario.hp = hp;
  funfx?.myTurn.heal(hp);
}

/** Everybody's front is where they look now. */
function beginDance({ creatures }: Game): void {
  for (const body of creatures) if (isPerson(body)) body._ed = undefined;
}
