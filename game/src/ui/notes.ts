// notes.ts: what each version has brought, newest first. A version that adds something gets a list here.

export interface Section {
  title: string;
  /** One that begins with two spaces belongs to the one before it. */
  entries: readonly string[];
}

export interface VersionNotes {
  version: string;
  en: readonly Section[];
  zh: readonly Section[]; // the same, entry for entry
}

export const NOTES: readonly VersionNotes[] = [
  {
    version: '0.1.5',
    en: [
      {
        title: 'Weapons',
        entries: [
          'Seven more guns: AK, pump shotgun, Barrett, UZI, revolver, AR and MP5',
          '  Each kicks, loads and aims in its own way',
          'The Barrett has a scope with 4, 8 and 15 times: wheel to zoom, Space to hold your breath',
          'A camera can ride behind a sniper bullet that is going to hit someone',
        ],
      },
      {
        title: 'Tools',
        entries: [
          'Hold Q for the weapon wheel; push out on the firearms to see all guns of a kind',
          'Drag people and throw them: left button, right button, or F for a stronger throw',
          'The mop takes away stains, and the dead',
        ],
      },
      {
        title: 'Cars',
        entries: [
          'Drive cars, a bus and a motorbike, alone or with people aboard',
          '  They dent, burn and sink, and crashes can throw people out',
        ],
      },
      {
        title: 'Doors and glass',
        entries: [
          'Doors open, lock, splinter, burn and come off their hinges',
          'Glass cracks where it is hit',
        ],
      },
      {
        title: 'Animals',
        entries: ['Large and small ones, shy or fierce: choose them in the weapon wheel'],
      },
      {
        title: 'Help',
        entries: ['Call an ambulance crew, or treat people yourself', 'Put out fires with the extinguisher'],
      },
      {
        title: 'Maps',
        entries: ['New places: a metro car, a school, a station and a bedroom high over the city'],
      },
      {
        title: 'Blood',
        entries: [
          'Blood flies, splashes on walls, runs down and gathers in pools',
          '  It dries, darkens and cracks',
          '  Shoes and hands carry it on',
        ],
      },
      {
        title: 'Sound',
        entries: ['Shots, falls and steps are heard where they happen, and rooms answer'],
      },
      {
        title: 'Menus',
        entries: [
          'A title screen on which each choice is a shot',
          'Settings with graphics presets and dynamic resolution',
          'A pause menu with scene actions and places to go to',
        ],
      },
      {
        title: 'NPC behaviour',
        entries: [
          'People get up from floors, walls and chairs without twisting their knees',
          'Thrown bodies keep their speed until they hit something',
        ],
      },
    ],
    zh: [
      {
        title: '武器',
        entries: [
          '新增七把槍：AK、泵動式霰彈槍、Barrett、UZI、左輪、AR 和 MP5',
          '  每把的後座力、裝填和瞄準都不一樣',
          'Barrett 有 4、8、15 倍瞄準鏡：滾輪縮放，空白鍵憋氣',
          '狙擊子彈快要打中人時，鏡頭可以跟著子彈飛',
        ],
      },
      {
        title: '工具',
        entries: [
          '按住 Q 開武器輪盤；在槍械上往外推可以看到同類的槍',
          '拖人、丟人：左鍵、右鍵，或按 F 丟得更遠',
          '拖把可以清掉血跡，還有屍體',
        ],
      },
      {
        title: '車輛',
        entries: ['可以開汽車、公車和機車，也可以載人', '  車子會凹陷、起火、沉水，乘客也可能被甩出去'],
      },
      {
        title: '門和玻璃',
        entries: ['門可以打開、上鎖、打碎、燒毀，也會從鉸鏈脫落', '玻璃會從被打中的地方裂開'],
      },
      { title: '動物', entries: ['有大型和小型動物，膽小或兇猛：在武器輪盤裡選'] },
      { title: '救援', entries: ['可以叫救護隊，也可以自己急救', '用滅火器滅火'] },
      { title: '地圖', entries: ['新地點：捷運車廂、學校、月台，和高樓上看得到城市的臥室'] },
      {
        title: '血',
        entries: ['血會飛濺、噴到牆上、往下流、積成一灘', '  會變乾、變暗、龜裂', '  鞋子和手會把血帶到別處'],
      },
      { title: '聲音', entries: ['槍聲、跌倒和腳步聲從發生的地方傳來，房間會有回音'] },
      {
        title: '選單',
        entries: [
          '標題畫面的每個選項都是一槍',
          '設定裡有畫質預設和動態解析度',
          '暫停選單有場景動作和傳送地點',
        ],
      },
      {
        title: 'NPC 行為',
        entries: ['人從地上、牆邊和椅子站起來時膝蓋不再扭曲', '被拋飛的身體會保持速度，直到撞上東西'],
      },
    ],
  },
  {
    version: '0.1.4',
    en: [
      {
        title: 'NPC behaviour',
        entries: [
          'People notice shots, look around, take cover, run or freeze',
          'They help themselves: hands press on wounds, the weak sit down against a wall',
        ],
      },
      {
        title: 'Anatomy',
        entries: [
          'Wounds are traced through bones, organs and vessels, and the body answers to what was hit',
        ],
      },
    ],
    zh: [
      {
        title: 'NPC 行為',
        entries: ['人會注意到槍聲，張望、找掩護、逃跑或愣住', '他們會自救：用手壓住傷口，虛弱時靠著牆坐下'],
      },
      { title: '解剖', entries: ['傷口會穿過骨頭、器官和血管，身體會對打中的部位有反應'] },
    ],
  },
  {
    version: '0.1.3',
    en: [
      {
        title: 'Bodies',
        entries: [
          'People stand, walk, stumble and fall with muscles of their own',
          'Limbs break, and come off',
        ],
      },
    ],
    zh: [{ title: '身體', entries: ['人靠自己的肌肉站立、行走、踉蹌和跌倒', '四肢會骨折，也會斷掉'] }],
  },
  {
    version: '0.1.2',
    en: [{ title: 'Maps', entries: ['The test lab and its course', 'The pistol'] }],
    zh: [{ title: '地圖', entries: ['實驗地圖和測試場', '手槍'] }],
  },
];
