// options.ts: reads what stands behind `npm run look --`.

import { parseArgs } from 'node:util';

/**
 * Made whole by readOptions. Only `scene` and `times` can be absent, since every other field comes
 * from an option that has a default.
 */
export interface LookOptions {
  scene: string | undefined; // a scene of the stage instead of the game
  /**
   * Whole strings in the order typed: they are not split at the equals sign here.
   */
  args: string[]; // NAME=VALUE for the scene or the game's address
  map: string; // its name, or a file
  script: string; // what to do in the game, see game/src/main/automation.ts
  width: number; // px of one picture
  height: number;
  /**
   * Ascending when it comes from --every, but in the order typed when it comes from --at.
   */
  times: number[] | null; // s at which a picture is taken; null: once, when the script has done its waits
  out: string;
}

/**
 * A template string, so its line breaks and spaces are printed as they stand, and a backtick or a
 * dollar sign with a brace inside it would have to be escaped. The defaults it names (lab,
 * 960x600, pictures/look.png) are set separately in readOptions, so a change there has to be made
 * here as well.
 */
export const HELP = `npm run look -- [options]
  --scene NAME       a scene of tools/look/scenes on an empty stage (a wrong name lists them); without it,
                     the running game
  --arg NAME=VALUE   handed to the scene or to the game's address; may be repeated
  --map NAME         the game's map (lab), or the file of a custom one: yard.glb
  --do "A; B"        what to do before and while looking (the game only), see below
  --at 0,1.5         the moments to show, in seconds (the end of what is done); or:
  --every S --for S  one moment each S seconds
  --size 960x600     of one picture
  --out FILE.png     (pictures/look.png)

What can be done, in metres and seconds. Directions are degrees: 0 is +Z, 90 is +X.
  person X,Z[,FACING] [woman|yoxi]  somebody who looks at the player, or where you say; yoxi: whom you designed
  person X,Z avatar|avatar0      who wears the test avatar, from a file of version 1.0 or 0.x
  animal large|small X,Z[,FACING]  an animal; "the last person" is the last animal, too
  fierce                         it is hungry at once, and hunts
  wear steel,police              puts a helmet and a vest on the last person
  people                         those who belong on the map
  chip                           throws a chip at the last person: V looks through their eyes
  infect                         gives the last person the serum
  brawl 4 [ak]                   two sides of four at the crosshair fight, with what you say or their fists
  cop X,Z                        an officer, who arrests everybody else
  arrest                         F arrests people, as in a scenario
  strike bullet 1400             hits the player's chest: bullet (J), blunt (m/s), stab, blast or burn (hit points)
  stop ambush [check]            a traffic stop with that event: none, window, idgun, paxwin, exit, carcover, flank,
                                 ambush, handover, run or drive, at a stage of the routine
  secure                         does all that a scenario's end waits for
  road low|mid|high [slow|fast]  the highway's traffic, from the beginning
  burst                          a tyre of the vehicle under way that is nearest
  block Z                        the bus lies across the northbound lanes, as a wreck
  player X,Z[,FACING[,PITCH]]    puts the player there and looks through their eyes
  car sedan|ev|bus|moto X,Z[,FACING[,SPEED[,SLIDE]]]  puts that car there, in m/s ahead and to its left
  drive [inside]                 the player takes its wheel, or its handlebar; inside: and looks out of it
  board SEAT                     the last person sits down in the nearest car; 0 is its first seat
  fit plow                       front gear for that car: pushbar|bullbar|plow|spike|ramp|stock
  wheels runflat|spike|heavy     what it rolls on
  kit rocket                     thrusters for an electric car: Space tapped or held
  cam X,Y,Z look X,Y,Z           looks from outside instead
  follow front|side|back         stays beside the last person
  wait 2                         what comes next happens so much later
  key KeyW [1.5]                 holds a key from now on, for 0.1 s when you don't say how long
  click [0.5], aim, aim off      left and right mouse button
  wheel 1                        the mouse wheel, in notches; -1 scrolls down
  turn DX,DY                     moves the mouse, px to the right and down
  shoot head|neck|chest|belly|arm|thigh|shin    at the last person, from the player's eye
  shoot X,Y,Z                    at a point
  push X,Z                       shoves the last person; the length is the speed in m/s
  start windmill|ball|train|skeet  the map's machine
  crane                          the player sits down in its cab
  container c20|c40 X,Y,Z        the map's last one of that size falls from there
  shark N                        presses the button on the dock so many times: one shark more, at 4 none
  swimmer X,Z[,FACING]           somebody at the water's surface
  jaws X,Y,Z ANGLE               a still shark, its mouth open by so many rad: 0 to 0.62
  pack [report]                  installs the sample pack: mod:sample:rifle, modm:sample:sword; or shows its report
  tool knife                     what the player holds
  payload vehicle|human|animal|random  what the item launcher fires
  drone kamikaze|bomber|rifle|fpv  takes that one in hand; click launches it
  menu main|pause|settings|debug [TAB]  opens it; tabs of the last: sim, npc, animals, vrm, trailer, course, boom, body,
                                 physio, weapon, player, fx, xray, view, sound, perf, mods, maps or lang
  type /noclip true              runs a line in the terminal, and leaves it open
  choose start|setting|developer in the main menu
  slow 0.1                       slow motion
  night                          the sun goes down
  flight ALT[,BANK]              the airliner flies that high, in m, with so many degrees of bank to the right
  plane ACT [NAME=VALUE ...]     the airliner gets into trouble: win, door, exit, fire, nade, bag, cartdrag, turb k=0.6 ...
  daily on|off|NUMBER            the effect of the day (--arg day=N: of that day since 1970)
  fun FLAG VALUE                 a rule bent for fun: ironNpc true, longDark true, planet moon ... (flags of debug in settings.ts)
  set section.key VALUE          any live setting of game/src/core/settings.ts

  npm run look -- --do "person 0,-5; follow side; wait 1; push 0,3" --every 0.25 --for 3`;

/**
 * Wants the arguments alone, without the paths of node and the script. parseArgs is strict by
 * default: it throws on an unknown option, a stray word or a missing value. A value that begins
 * with a dash has to be joined on, as in --at=-1. Of an option given twice the last one counts,
 * except for --arg, which collects them all.
 */
export function readOptions(argv: string[]): LookOptions {
  const { values } = parseArgs({
    args: argv,
    options: {
      scene: { type: 'string' },
      arg: { type: 'string', multiple: true, default: [] },
      map: { type: 'string', default: 'lab' },
      do: { type: 'string', default: '' },
      at: { type: 'string' },
      every: { type: 'string' },
      for: { type: 'string', default: '0' },
      size: { type: 'string', default: '960x600' },
      out: { type: 'string', default: 'pictures/look.png' },
    },
  });
  // One number gives a square: 600 becomes 600 by 600, while 960x600 becomes 960 and 600. A third
  // number would be ignored.
  const [width, height = width] = numbers('size', values.size);
  // Everything but the size and the moments is passed on as typed: whether a scene, a map or a
  // line of the script exists is not checked here.
  return {
    scene: values.scene,
    args: values.arg,
    map: values.map,
    script: values.do,
    width,
    height,
    times: moments(values),
    out: values.out,
  };
}

/**
 * There are three cases: --every wins over --at, --at alone gives its own list, and with neither
 * of them null leaves the moment to the end of the script. --for counts only together with
 * --every; without --for its default of 0 leaves a single moment, at 0 s.
 */
function moments(values: { at?: string; every?: string; for: string }): number[] | null {
  // This tests the text and not the number: "0" is a truthy string, so --every 0 goes on to the
  // error below instead of passing for an option that was not given.
  if (!values.every) return values.at ? numbers('at', values.at) : null;
  const [every] = numbers('every', values.every);
  const [length] = numbers('for', values.for);
  // Zero would ask for an endless list, which Array.from can't make, and a step of -0.25 over 3 s
  // would give an empty one, so no picture at all.
  if (every <= 0) throw new Error('--every wants a number of seconds above 0');
  // Both ends count, hence the + 1: 3 s at 0.25 are 12 steps and 13 moments. The 1e-6 makes up for
  // rounding: 0.3 / 0.1 is 2.9999999999999996, which would lose the moment at 0.3. If the step
  // doesn't fit, the last moment falls short: 1 s at 0.3 ends at 0.9. Multiplying by i, rather
  // than adding up, keeps errors from piling up.
  return Array.from({ length: Math.floor(length / every + 1e-6) + 1 }, (_, i) => i * every);
}

/** Of an option like 960x600 or 0,1.5. */
function numbers(option: string, text: string): number[] {
  // Either separator works for every option. parseFloat can be handed to map directly because it
  // ignores the index that map passes as well; parseInt would take that for the base. It reads the
  // number at the start and drops the rest, so "1.5s" is 1.5.
  const all = text.split(/[x,]/).map(Number.parseFloat);
  // An empty piece is NaN too, so "0,1," is refused. As split gives at least one piece, callers
  // can rely on a first number.
  if (all.some(Number.isNaN)) throw new Error(`--${option} wants numbers, not "${text}"`);
  return all;
}
