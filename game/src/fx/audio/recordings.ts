// recordings.ts: which recordings there are, and under which names their files lie.

const KEYS =
  'glock_fire glock_reload glock_done ak_fire ak_reload ak_done shotgun_fire shotgun_reload shotgun_done ' +
  'barrett_fire barrett_reload barrett_done uzi_fire uzi_quiet uzi_out uzi_in uzi_rack revolver_fire ' +
  'revolver_open revolver_load1 revolver_load2 revolver_close revolver_hammer ar_fire mp5_fire mp5_quiet ' +
  'mp5_out mp5_in mp5_rack rocket_rl_normal rocket_rl_stinger ugl_launch ugl_latch ugl_open ugl_load ' +
  'ugl_close dryfire ui_hover water_01 water_02 water_bubble shells fire bat_hit glass_break door_open ' +
  'car_crash_01 car_crash_02 car_crash_03 car_door_open car_door_close car_door_bell glass_cracked ' +
  'ele_door_bell ele_aeb_onoff aeb stab stab_02 stab_03 stab_hard stab_allinone baseball_01 baseball_02 ' +
  'taser_use taser_shot taser_load bomb_ee bomb_ee_02 panic_button body_fall_01 body_fall_02 bone_01 bone_02 ' +
  'bullet_hit_body kick_door kick_door_open';

/** Where the file is not called after its key. */
const NAMES: Readonly<Record<string, string>> = {
  glock_done: 'glock_reload_done',
  ak_done: 'ak_reload_done',
  shotgun_done: 'shotgun_reload_done',
  barrett_done: 'barrett_reload._done', // with the extra dot
  uzi_quiet: 'uzi_fire_quiet',
  uzi_out: 'uzi_reload_out',
  uzi_in: 'uzi_reload_in',
  uzi_rack: 'uzi_reload_rack',
  revolver_fire: 'revolver_shot',
  revolver_load1: 'revolver_load_01',
  revolver_load2: 'revolver_load_02',
  mp5_quiet: 'mp5_fire_quiet',
  mp5_out: 'mp5_reload_out',
  mp5_in: 'mp5_reload_in',
  mp5_rack: 'mp5_reload_rack',
  rocket_rl_normal: 'rocket_reload_normal',
  rocket_rl_stinger: 'rocket_reload_stinger',
  ugl_launch: 'UGL_launch',
  shells: 'bullet_shells_falling.mp3',
  glass_break: 'glass_break.mp3',
  door_open: 'breakable_door_open.mp3',
  car_crash_01: 'car_crash_01.mp3',
  car_door_bell: 'car_door_bell.mp3',
  ele_door_bell: 'ele_door_open_bell.mp3',
  ele_aeb_onoff: 'ele_aeb_onoff.mp3',
  aeb: 'AEB.mp3',
  bomb_ee: 'bomb_ee.mp3',
  bomb_ee_02: 'bomb_ee_02.mp3',
  panic_button: 'panic_button.mp3',
  body_fall_01: 'body_fall_01.mp3',
  body_fall_02: 'body_fall_02.mp3',
  kick_door: 'kick_door_notopen',
  kick_door_open: 'kick_door_open.flac',
};

/** Key of each recording, and its file in sound/. */
export const FILES: ReadonlyMap<string, string> = new Map(
  KEYS.split(' ').map((key) => [key, fileName(NAMES[key] ?? key)]),
);

function fileName(name: string): string {
  return /\.(mp3|flac)$/.test(name) ? name : `${name}.wav`;
}

/** First part of the recordings' keys, by a gun's kind of sound. */
export const GUN_SFX: Readonly<Record<string, string>> = {
  pistol: 'glock',
  rifle: 'ak',
  shotgun: 'shotgun',
  sniper: 'barrett',
};

/** Bytes of a file in sound/, null when there is none. Nothing waits for them, so the picture goes first. */
export async function fetchSound(file: string): Promise<ArrayBuffer | null> {
  try {
    const answer = await fetch(`sound/${file}`, { priority: 'low' });
    return answer.ok ? await answer.arrayBuffer() : null;
  } catch {
    return null;
  }
}
