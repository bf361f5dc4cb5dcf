/*
 * Runs the pack checks on a sample pack whose json files are altered field by field, and compares
 * what comes out. One group of tests pins the exact English complaints and their order; two more
 * look at the cleaned records that validatePack returns, for bad values and for good ones. The
 * rest test the neighbouring steps directly: the length of a recording, finding the pack's root
 * among its paths, and reading the files a player has picked. The altered packs start from one
 * shared sample, which must stay unchanged from test to test.
 */
import { expect, test } from 'vitest';
import { wav } from '../../../tools/assets/sound/wav';
import { jsonFile, samplePack } from '../../../tools/packs/sample';
import { wavCheck } from './checks';
import { readSource, rootAtModJson } from './read';
import { makeReport } from './report';
import { validatePack } from './validate';

/**
 * Built once while the module loads, because the table below and the later tests start from it.
 */
const sample = await samplePack();

/** The sample pack with some fields written anew, by the path of their file. "1e999" stands for that number. */
function changed(files: Record<string, Record<string, unknown>>) {
  // A new map over the same byte arrays. Files are replaced with `set` and never written into,
  // which keeps the sample intact for the next test.
  const pack = new Map(sample);
  for (const [path, fields] of Object.entries(files)) {
    // A path that the sample lacks starts as an empty object; that is how "copy.json" is added to
    // a pack.
    const text = new TextDecoder().decode(pack.get(path) ?? new TextEncoder().encode('{}'));
    // The merge is shallow: `fire: { rpm: 2000 }` replaces the whole of `fire`, and its other
    // fields are gone. A field set to undefined ends up missing from the file.
    const json = new TextDecoder().decode(jsonFile({ ...JSON.parse(text), ...fields }));
    // JSON.stringify would write Infinity as null, so the number travels as text and loses its
    // quotes here. JSON.parse then reads 1e999 as Infinity, which is how a real file could bring
    // it in.
    pack.set(path, new TextEncoder().encode(json.replaceAll('"1e999"', '1e999')));
  }
  return pack;
}

async function complaints(pack: Map<string, Uint8Array>): Promise<string[]> {
  const { report } = await validatePack(pack);
  // Lines at level "ok" are dropped, and just the English wording is compared, with its level in
  // front.
  return report.list.filter(({ lvl }) => lvl !== 'ok').map(({ lvl, en }) => `${lvl} ${en}`);
}

const RIFLE = 'guns/rifle.json';
const SWORD = 'melee/sword.json';

// Each row holds the words that complete the test's title, the changed fields by file, and the
// complaints expected. The first row shows that the untouched sample draws none, so whatever
// appears in the others comes from their changes. An altered pack id has effects further on: with
// "My pack", the gun's "sample:" parts no longer belong to its own pack and are reported as
// another's.
test.each<[string, Record<string, Record<string, unknown>>, string[]]>([
  ['is sound', {}, []],
  [
    'comes from the future, without a name, under an id that cannot be stored',
    { 'mod.json': { schemaVersion: 2, name: 'Mine', id: 'My pack' } },
    [
      'warn schemaVersion is 2; this build reads 1',
      'err mod.json id "My pack" may only use lowercase letters, digits, . and _',
      'err mod.json has no name ({"zh": "...", "en": "..."})',
      'warn guns/rifle.json: slots.muzzle uses sample:silencer from another pack; it only shows when that pack is installed',
      'warn guns/rifle.json: slots.optic uses sample:sight from another pack; it only shows when that pack is installed',
    ],
  ],
  [
    'lists nothing',
    { 'mod.json': { guns: [], attachments: undefined, melee: [] } },
    ['warn mod.json lists no guns, attachments or melee weapons'],
  ],
  [
    'lists a file that is not there, and a gun twice',
    { 'mod.json': { guns: [RIFLE, 'guns/two.json', 'copy.json'] }, 'copy.json': { id: 'rifle' } },
    [
      'err 槍 json not found: guns/two.json',
      'err copy.json has no name ({"zh": "...", "en": "..."})',
      'err copy.json has no base (pistol / ak / shotgun / barrett)',
      'err copy.json has no model',
      'err copy.json: id "rifle" is taken by guns/rifle.json; not installed',
    ],
  ],
  [
    'has a gun with numbers that are none',
    {
      [RIFLE]: {
        fire: { rpm: 2000 },
        mag: { size: '600' },
        ballistics: { pellets: '1e999' },
        handling: { pellets: 1e9, gravK: '1e999' },
      },
    },
    [
      'warn guns/rifle.json: fire.rpm = 2000 is outside 30–1500; clamped to 1500',
      'err guns/rifle.json: mag.size must be a number',
      'err guns/rifle.json: ballistics.pellets must be a number',
      'warn guns/rifle.json: handling.pellets = 1000000000 is outside 1–20; clamped to 20',
      'err guns/rifle.json: handling.gravK must be a number',
    ],
  ],
  [
    'has a gun with choices that the game does not know',
    {
      [RIFLE]: {
        base: 'laser',
        ammo: ['fmj', 'jelly'],
        pepperColor: 'orange',
        sound: { fire: 'bang.wav' },
        slots: { optic: ['sight', 'other:sight'], mag: ['std', 'drum'], top: [] },
        model: 'rifle.glb',
      },
    },
    [
      'err guns/rifle.json: base = "laser" is unknown; use pistol / ak / shotgun / barrett',
      'err guns/rifle.json: ammo "jelly" is unknown; use fmj / ap / pepper / 12ga / 20ga / bean / dragon',
      'err guns/rifle.json: sound.fire not found: bang.wav',
      'warn guns/rifle.json: pepperColor should be "#RRGGBB"',
      'warn guns/rifle.json sets pepperColor but ammo has no pepper',
      'err guns/rifle.json: model not found: rifle.glb (paths start at the pack root, e.g. guns/xxx.glb)',
      'err guns/rifle.json: slots.optic "sight" is neither built-in nor a variant of this gun',
      'warn guns/rifle.json: slots.optic uses other:sight from another pack; it only shows when that pack is installed',
      'err guns/rifle.json: slots.top is unknown; use muzzle / optic / under / side / mag',
    ],
  ],
  [
    'has a variant that its model lacks',
    { [RIFLE]: { slots: {}, variants: { short: { muzzle: 'pt_muzzle_short' } } } },
    [
      'warn guns/rifle.glb: several points start with pt_muzzle; using pt_muzzle, ignoring pt_muzzle_long',
      'warn guns/rifle.json declares variant short but the model has no var_short__ mesh',
      'err guns/rifle.json: variant short muzzle point pt_muzzle_short is not in the model',
    ],
  ],
  [
    'has a club that slashes',
    { [SWORD]: { bladeLengthCm: 0, bloodMeshes: 'blade__', weightKg: undefined } },
    [
      'err melee/sword.json has no weightKg (weapon weight in kg)',
      'err melee/sword.json uses slash without an edge (bladeLengthCm is 0 or missing); use blunt for blunt weapons',
      'err melee/sword.json: bloodMeshes must be an array of strings, e.g. ["blade__"]',
    ],
  ],
  ['has a club that pokes', { [SWORD]: { bladeLengthCm: 0, attack: { left: 'stab', right: 'blunt' } } }, []],
  [
    'has a blade longer than its sword',
    { [SWORD]: { bladeLengthCm: 110, bloodMeshes: ['blade__', 'edge'] } },
    [
      'warn melee/sword.json: bloodMeshes edge match no mesh in the model',
      'warn melee/sword.json: bladeLengthCm 110 is longer than the model (90 cm)',
    ],
  ],
])('the author of a pack that %s reads it', async (_, files, said) => {
  // toEqual on the list makes order and number count: a new check, or one moved within a
  // validator, changes these rows.
  expect(await complaints(changed(files))).toEqual(said);
});

test('whatever an author has written, what is installed is finite, whole where it must be, and has a name', async () => {
  // Meant to be repaired, not refused: 59.6 is rounded to 60, a zoom of 0 is raised to 0.5, the
  // infinite `loud` is dropped, and the number 60 becomes the name "60".
  const drum = { slot: 'mag', name: { en: 60 }, effect: { magSize: 59.6, loud: '1e999', zoom: 0 } };
  const { guns, melee } = await validatePack(
    changed({
      [RIFLE]: {
        name: { en: `Long\n${'name '.repeat(99)}`, zh: 7 },
        mag: { size: 24.5 },
        handling: { magSize: 1e12, pellets: '600', snd: 5, maxRange: 400 },
        variants: { drum },
        parts: { bolt: { travel: '1e999' } },
      },
      [SWORD]: { name: undefined },
    }),
  );
  const { name, mag, handling, variants, travel } = guns[0].json;
  // The name starts out at 500 characters: 5 for "Long" and the line break, then 99 times 5. It is
  // cut to 60, and the line break becomes a space.
  expect([name.en?.length, name.en?.slice(0, 10), name.zh]).toEqual([60, 'Long name ', '7']);
  // 24.5 rounds up to 25, and 1e12 is clamped to 150. The text "600" and `snd` are missing from
  // the result rather than converted, and the infinite travel leaves no entry for the bolt.
  expect([mag.size, handling, travel.bolt]).toEqual([25, { magSize: 150, maxRange: 400 }, undefined]);
  expect(variants.get('drum')).toMatchObject({ name: { en: '60' }, effect: { magSize: 60, zoom: 0.5 } });
  // Tested apart, because toMatchObject says nothing about fields it was not given.
  expect(variants.get('drum')?.effect?.loud).toBeUndefined();
  // A weapon without a name takes its id in both languages, and its full id is the pack's id, a
  // colon and its own.
  expect([melee[0].json.name, melee[0].fullId]).toEqual([{ en: 'sword', zh: 'sword' }, 'sample:sword']);
});

test('what an author has written reaches those who install it', async () => {
  // Replaces whole fields of the rifle; what is expected below beyond these comes from the sample
  // itself.
  const more = {
    fire: { action: 'semi', modes: ['auto'] },
    mag: { type: 'tube', reloadTime: 2, shellReload: 0.4 },
    sound: { reload: 'ak', reloadDone: 'done.wav' },
    opticHides: ['iron__'],
    parts: { bolt: { travel: 0.06 }, slide: { travel: 0.03 } },
  };
  const { guns, attachments, melee } = await validatePack(changed({ [RIFLE]: more }));
  // `modes: ['auto']` yields `auto: true` although the action is "semi". The colour has become a
  // number by now. toMatchObject allows further fields in the record.
  expect(guns[0].json).toMatchObject({
    base: 'ak',
    class: 'rifle',
    fire: { auto: true },
    mag: more.mag,
    ballistics: { muzzleVelocity: 760 },
    handling: { recoilKickUp: 0.9, adsTime: 0.22 },
    sound: more.sound,
    ammo: ['fmj', 'ap', 'pepper'],
    pepperColor: 0xe07a1f,
    slots: { under: ['none', 'light'], mag: ['std', 'drum'] },
    opticHides: ['iron__'],
    travel: { bolt: 0.06, slide: 0.03 },
  });
  // Compared with toEqual, so a field added to a variant's record shows up here.
  expect(guns[0].json.variants.get('long')).toEqual({
    slot: 'muzzle',
    name: { en: 'Long barrel', zh: '長槍管' },
    hides: ['body__barrel'],
    effect: { muzzleVelocity: 1.08, adsTime: 0.04 },
    muzzle: 'pt_muzzle_long',
  });
  // Picks three fields of each attachment; an attachment without limits still has an empty `fits`.
  expect(attachments.map(({ json: { slot, effect, fits } }) => ({ slot, effect, fits }))).toEqual([
    { slot: 'muzzle', effect: { suppressed: true, loud: 0.3 }, fits: {} },
    { slot: 'optic', effect: { zoom: 2, spreadAds: 0.7 }, fits: { class: ['rifle', 'smg'] } },
  ]);
  expect(melee[0].json).toMatchObject({
    attack: { left: 'slash', right: 'stab' },
    weightKg: 1.1,
    bladeLengthCm: 70,
  });
  // The json gives prefixes, while the result holds full mesh names from the model.
  expect(melee[0].info?.blood).toEqual(['blade__steel']);
});

// The message speaks of 2 s, yet 2.05 s passes without complaint: the check leaves a little room.
// At 8000 samples a second the two rows are 16400 and 17600 samples long.
test.each([
  [2.05, []],
  [2.2, ['a.wav is 2.20 s; keep it under 2 s']],
])('a recording of %f s', (seconds, said) => {
  const report = makeReport();
  // Rounded because a product slightly below a whole number would otherwise lose a sample.
  const samples = new Float32Array(Math.round(8000 * seconds));
  wavCheck(wav({ samples, rate: 8000 }, true), report, 'a.wav');
  expect(report.list.map(({ en }) => en)).toEqual(said);
});

// Each row gives the paths, the paths expected after rooting (null when no mod.json is found), and
// the number of files set aside. In the second row "a/mod.json" wins over the deeper
// "a/old/mod.json", readme.txt is the one file set aside, and the __MACOSX and .DS_Store entries
// appear in neither result. The third shows that upper case matters.
test.each<[string, string[], string[] | null, number]>([
  ['in a folder', ['my pack/mod.json', 'my pack/guns/a.json'], ['mod.json', 'guns/a.json'], 0],
  [
    'beside other things',
    ['a/mod.json', 'a/old/mod.json', 'readme.txt', '__MACOSX/a/mod.json', 'a/.DS_Store'],
    ['mod.json', 'old/mod.json'],
    1,
  ],
  ['under another name', ['a/Mod.json'], null, 0],
])('a pack %s is found', (_, paths, found, others) => {
  const rooted = rootAtModJson(new Map(paths.map((path) => [path, new Uint8Array()])));
  expect(rooted.hasModJson).toBe(found !== null);
  // Without a mod.json the paths come back as they were.
  expect([...rooted.files.keys()]).toEqual(found ?? paths);
  expect(rooted.others.length).toBe(others);
});

test('one file is an archive, unless it comes out of a folder; too much is refused before it is read', async () => {
  const file = new File(['{}'], 'mod.json');
  await expect(readSource([file])).rejects.toThrow('not a zip');
  // Defined on the object itself, since the File constructor offers no way to set this path. Its
  // presence is what marks a file as picked from a folder.
  const picked = Object.defineProperty(new File(['{}'], 'mod.json'), 'webkitRelativePath', {
    value: 'a/mod.json',
  });
  expect([...(await readSource([picked])).keys()]).toEqual(['a/mod.json']);
  // The file is empty and merely claims 2 GiB, so the refusal must rest on the stated size and not
  // on bytes read.
  const huge = Object.defineProperty(new File([], 'film.mp4'), 'size', { value: 2 ** 31 });
  await expect(readSource([picked, huge])).rejects.toThrow('more than 512 MB');
});
