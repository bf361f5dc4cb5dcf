// notes.ts: what each version has brought, newest first. A version that adds something gets a list here.

type Line = readonly [en: string, zh: string];

/**
 * One heading with the lines beneath it, each text a pair with English at index 0 and Chinese at
 * index 1. `Line` requires both strings, so an entry without its translation does not compile. It
 * can't tell the languages apart, though: a pair written the wrong way round still passes the type
 * check. For example, ['Maps', '地圖'][0] is the English heading and [1] the Chinese one. The
 * nesting of entries lives only in their leading spaces and their order, so moving an entry means
 * moving the indented ones after it as well, or they join whatever then stands above them.
 */
export interface Section {
  /**
   * A heading is no key by itself, since it is unique only within its version. 'Weapons' stands
   * under both 0.1.5, with the rocket launcher, and 0.1.4, with the Barrett, so whatever needs to
   * tell the two apart must take the version along. Headings carry no leading spaces: that sign
   * has a meaning only among the entries.
   */
  title: Line;
  /** One that begins with two spaces belongs to the one before it. */
  entries: readonly Line[];
}

/**
 * The notes of one version, as plain data without functions or references to the rest of the game.
 * `readonly` here, in `Section` and in `Line` holds at compile time only: nothing is frozen, so
 * code that casts it away would change the lists for every other reader in the page. The type
 * accepts an empty list of sections and the same version twice, so keeping to one filled object
 * for each version is up to whoever edits the list.
 */
export interface VersionNotes {
  /**
   * Plain text, with its form unchecked. Its parts must be compared as numbers if an order is ever
   * worked out from it: as text, '0.1.10' sorts before '0.1.2', because the comparison is settled
   * at the third part, where '1' comes before '2'. The order of `NOTES` avoids the question by
   * being written out by hand.
   */
  version: string;
  /**
   * The order is the order in the array, as there is no rank or date to sort by. In 0.1.5 the maps
   * come first and the controls last. Entries keep their written order too, which matters more
   * there: under 'Drones' the two indented lines on launching and on slow motion both belong to
   * the line on the four kinds, and sorting them would tear them from it.
   */
  sections: readonly Section[];
}

/**
 * A new version goes in at the top, so that `NOTES[0]` stays the newest: now 0.1.5, then 0.1.4,
 * 0.1.3 and 0.1.2. Each list tells only what its version added, so the pistol and the AK appear
 * under 0.1.2 and are not repeated with the later guns. Keys, commands and numbers are bare words
 * in the texts, tied to no binding or setting. If one changes, both languages need the edit, and
 * often several entries: in 0.1.5 the key L is named for guns, for drones and for vehicles.
 */
export const NOTES: readonly VersionNotes[] = [
  {
    version: '0.1.5',
    sections: [
      {
        title: ['Maps', '地圖'],
        entries: [
          [
            'The dock: containers, a crane that lifts them, and the sea',
            '碼頭：貨櫃、能吊起貨櫃的起重機，還有海',
          ],
          ['  Great white sharks smell blood in the harbour', '  港裡的大白鯊聞得到血'],
          [
            'An airliner in flight, with passengers, cabin crew and two pilots',
            '飛行中的客機，有乘客、空服員和兩個駕駛',
          ],
          [
            '  Windows and doors blow out, engines burn, and the cockpit really flies it',
            '  窗戶和艙門會炸開，發動機會起火，駕駛艙真的能開',
          ],
          [
            'New places: a metro car, a school, a station and a bedroom high over the city',
            '新地點：捷運車廂、學校、月台，和高樓上看得到城市的臥室',
          ],
          [
            'The lab has a windmill, a wrecking ball, a train and human skeet',
            '實驗室多了風車、破壞球、火車和人體飛靶',
          ],
        ],
      },
      {
        title: ['Scenarios', '情境'],
        entries: [
          [
            'Traffic Stop: ask for the papers, run them, write the ticket. The driver may run, or shoot',
            '警察攔檢：要證件、查詢、開單。駕駛可能會跑，也可能開槍',
          ],
          [
            'CQB: clear a plywood house of armed hostiles, with other rooms each time',
            'CQB：清空有武裝歹徒的合板屋，每次隔間都不一樣',
          ],
          ['  A newspaper tells how it ended', '  報紙會寫出結局'],
          ['Highway Cleaner: dense traffic, and its accidents', '高速公路清潔工：密集的車流，還有車禍'],
        ],
      },
      {
        title: ['Police', '警察'],
        entries: [
          ['Arrest people: F tackles, disarms and restrains them', '逮捕人：按 F 撲倒、繳械、上銬'],
          ['Officers come as backup, with tasers and handcuffs', '警員會來支援，帶著電擊槍和手銬'],
        ],
      },
      {
        title: ['Weapons', '武器'],
        entries: [
          ['Rocket launcher, flamethrower and taser', '火箭筒、火焰噴射器和電擊槍'],
          ['A grenade launcher under the rifle: K', '步槍下掛榴彈發射器：K'],
          [
            'Change the sights, muzzles, magazines and rounds of your guns: L',
            '更換槍的瞄具、槍口、彈匣和彈種：L',
          ],
          ['  A light and a laser fit on their rails: I', '  導軌上可以裝手電筒和雷射：I'],
          ['Make a bullet, a grenade and a vest of your own', '自己做子彈、手榴彈和防彈背心'],
        ],
      },
      {
        title: ['Drones', '無人機'],
        entries: [
          [
            'One explodes, one drops bombs, one carries a rifle, one is bare',
            '一種會自爆，一種投彈，一種帶步槍，一種是空機',
          ],
          [
            '  L chooses, a click launches, and F held brings back all but the one that explodes',
            '  L 選機型，點一下起飛，長按 F 收回（自爆的除外）',
          ],
          ['  When one goes off, you see it from outside, in slow motion', '  爆炸時會用慢動作從外面看'],
        ],
      },
      {
        title: ['Tools', '工具'],
        entries: [
          [
            'Ropes tie people to walls, to cars and to each other',
            '繩索可以把人綁在牆上、車上，或彼此綁在一起',
          ],
          ['Lock people in place, or hang an iron weight on them', '把人鎖在原地，或掛上鐵球'],
          [
            'The control chip lets you see through the eyes of whoever it sticks to',
            '控制器晶片黏到誰身上，就能用誰的眼睛看',
          ],
          ['  You walk, strike and fire in their place', '  你可以替他走路、出拳和開槍'],
        ],
      },
      {
        title: ['Vehicles', '載具'],
        entries: [
          [
            'Drive a sedan, an electric car, a bus and a motorbike, also with people aboard',
            '可以開轎車、電動車、公車和機車，也可以載人',
          ],
          [
            '  They dent, burn and sink, and people fight their way out',
            '  車子會凹陷、起火、沉水，車裡的人會想辦法逃出來',
          ],
          [
            'Fit them out with paint, plows, spikes, wheels and thrusters: L',
            '改裝車漆、鏟子、尖刺、輪框和推進器：L',
          ],
        ],
      },
      {
        title: ['Mods', '模組'],
        entries: [
          ['Load packs of guns and blades that players make', '載入玩家做的槍和刀'],
          ['Load maps of your own', '載入自己的地圖'],
          ['People can wear your VRM avatars', '人可以換上你的 VRM 角色'],
          ['Design a person: body, face and hair', '設計一個人：身體、臉和頭髮'],
        ],
      },
      {
        title: ['Daily FX', '每日效果'],
        entries: [
          [
            'Each day bends one rule: other planets, immortals, a mirrored world and more',
            '每天改變一條規則：別的星球、不死之身、鏡像世界等等',
          ],
          ['  Switch it on in the terminal: /dailyfx true', '  在終端機打 /dailyfx true 開啟'],
        ],
      },
      {
        title: ['Help', '救援'],
        entries: [
          ['Ambulance crews and firefighters come when you call', '可以叫救護隊和消防員'],
          [
            'You can treat people yourself, with bandages, injections, CPR and an AED',
            '也可以自己救人：包紮、打針、CPR 和 AED',
          ],
        ],
      },
      {
        title: ['Controls', '操作'],
        entries: [
          ['Play with your fingers on phones and tablets', '在手機和平板上用手指玩'],
          ['P freezes time, Shift+M slows it', 'P 凍結時間，Shift+M 慢動作'],
        ],
      },
    ],
  },
  {
    version: '0.1.4',
    sections: [
      {
        title: ['Weapons', '武器'],
        entries: [
          ['Barrett, UZI, MP5, AR and revolver', 'Barrett、UZI、MP5、AR 和左輪'],
          [
            '  The Barrett has a scope with 4, 8 and 15 times: wheel to zoom, Space to hold your breath',
            '  Barrett 有 4、8、15 倍瞄準鏡：滾輪縮放，空白鍵憋氣',
          ],
          [
            'A camera can ride behind a sniper bullet that is going to hit someone',
            '狙擊子彈快要打中人時，鏡頭可以跟著子彈飛',
          ],
        ],
      },
      {
        title: ['Melee', '近戰'],
        entries: [
          ['Fists, kicks, a knife and a baseball bat', '拳腳、刀和棒球棍'],
          ['  Hold the button for a harder punch or kick', '  按住按鍵，出拳和踢會更重'],
        ],
      },
      {
        title: ['Fights', '打鬥'],
        entries: [
          ['Choose two sides, arm them, and let them fight', '分成兩派、發武器，讓他們打'],
          [
            '  They box, stab, throw and shoot from behind cover',
            '  他們會出拳、捅刀、丟東西、躲在掩體後開槍',
          ],
          [
            '  Comrades help their wounded, if you let them in the settings',
            '  在設定裡開啟後，同伴會救傷者',
          ],
        ],
      },
      {
        title: ['Animals', '動物'],
        entries: [
          ['Large and small ones, shy or aggressive', '有大型和小型，膽小或兇猛'],
          ['  They hunt, pounce, flee and eat', '  牠們會狩獵、撲咬、逃跑和進食'],
        ],
      },
      {
        title: ['Zombies', '喪屍'],
        entries: [
          ['A serum turns people, and their bites turn others', '喪屍針會把人變成喪屍，被咬的人也會變'],
          ['  They go where shots are heard', '  他們會往有槍聲的地方走'],
        ],
      },
      {
        title: ['Fire', '火'],
        entries: [
          ['Fuel burns on floors, doors, cars and people', '燃料會在地板、門、車和人身上燒'],
          ['Whoever is in flames runs, drops and rolls', '著火的人會跑、倒地、打滾'],
          ['The extinguisher puts it out', '用滅火器滅火'],
        ],
      },
      {
        title: ['Sound', '聲音'],
        entries: [
          [
            'Shots, falls and steps are heard where they happen, and rooms answer',
            '槍聲、跌倒和腳步聲從發生的地方傳來，房間會有回音',
          ],
          ['People scream and cough, if you let them in the settings', '在設定裡開啟後，人會尖叫和咳嗽'],
        ],
      },
      {
        title: ['Menus', '選單'],
        entries: [
          ['A title screen on which each choice is a shot', '標題畫面的每個選項都是一槍'],
          ['A pause menu with scene actions and places to go to', '暫停選單有場景動作和傳送地點'],
          ['Graphics presets in the settings', '設定裡有畫質預設'],
        ],
      },
      {
        title: ['Performance', '效能'],
        entries: [
          ['The resolution follows what your device can do', '解析度會配合裝置的能力'],
          ['Whoever is out of the picture costs less', '畫面外的人比較不吃效能'],
        ],
      },
    ],
  },
  {
    version: '0.1.3',
    sections: [
      {
        title: ['Blood', '血'],
        entries: [
          [
            'Blood flies, splashes on walls, runs down and gathers in pools',
            '血會飛濺、噴到牆上、往下流、積成一灘',
          ],
          ['  It dries, darkens and cracks', '  會變乾、變暗、龜裂'],
          ['  Shoes and hands carry it on', '  鞋子和手會把血帶到別處'],
          ['  In water it drifts as a cloud', '  在水裡會像雲一樣散開'],
          ['Arteries spurt with the heart', '動脈會隨心跳噴血'],
          ['The mop takes away stains, and the dead', '拖把可以清掉血跡，還有屍體'],
        ],
      },
      {
        title: ['Wounds', '傷口'],
        entries: [
          [
            'Bullets, blades and fragments leave holes and cuts where they hit',
            '子彈、刀和破片會在打中的地方留下洞和割傷',
          ],
          ['  Through an open wound you see what lies inside', '  從傷口看得到裡面'],
          ['Bones break, and limbs come off', '骨頭會斷，四肢也會掉'],
          ['  A broken leg carries nobody', '  斷腿撐不住身體'],
          ['Fire burns clothes, hair and skin', '火會燒衣服、頭髮和皮膚'],
          ['Blows leave bruises', '重擊會留下瘀青'],
        ],
      },
      {
        title: ['Anatomy', '解剖'],
        entries: [
          [
            'Each wound is traced through bones, organs, vessels and nerves',
            '每個傷口都會穿過骨頭、器官、血管和神經來計算',
          ],
          ['X shows them through the skin', '按 X 可以透視'],
          ['  Hold it to look closely at one body', '  長按可以細看一個人'],
          ['  Broken parts stand out', '  受損的部位會標出來'],
          ['Animals have an anatomy of their own', '動物有自己的解剖構造'],
        ],
      },
      {
        title: ['Health', '健康'],
        entries: [
          [
            'People faint and die of what was hit, not of a number',
            '人會因為受傷的部位昏迷和死亡，不是血條歸零',
          ],
          ['  Blood loss, breath, pain and shock act together', '  失血、呼吸、疼痛和休克會互相影響'],
          [
            'With X on, look at somebody to read their pulse and injuries',
            '開著透視看一個人，就能讀到脈搏和傷勢',
          ],
          ['A heart that has stopped can beat again', '停掉的心臟可以救回來'],
          ['Whoever is under water too long drowns', '在水下太久會溺水'],
        ],
      },
      {
        title: ['NPC behaviour', 'NPC 行為'],
        entries: [
          [
            'People hear shots, look around, take cover, run or freeze',
            '人會聽到槍聲，張望、找掩護、逃跑或愣住',
          ],
          ['  They put their hands up when you aim at them', '  被你瞄準時會舉手'],
          ['  After a while they calm down', '  過一陣子會冷靜下來'],
          ['They press their hands on wounds', '他們會用手壓住傷口'],
          ['  The weak sit down against a wall', '  虛弱時會靠著牆坐下'],
          ['They open doors, and sit on chairs', '他們會開門，也會坐椅子'],
          ['They swim, and climb out of the water', '他們會游泳，也會爬上岸'],
        ],
      },
      {
        title: ['Throwables', '投擲物'],
        entries: [
          ['Grenade, flashbang, Molotov, rock and throwing axe', '手榴彈、閃光彈、燃燒彈、石頭和飛斧'],
          ['C4 sticks to whatever it meets', 'C4 會黏在碰到的東西上'],
          ['  G sets the charges off', '  按 G 引爆'],
          ['Explosions throw people, doors and cars', '爆炸會掀飛人、門和車'],
          ['  Fragments still wound people many metres away', '  破片在好幾公尺外還會傷人'],
        ],
      },
      {
        title: ['Doors and glass', '門和玻璃'],
        entries: [
          ['F opens doors; held, it kicks them', '按 F 開門，長按踹門'],
          ['They lock, splinter, burn and come off their hinges', '門會上鎖、碎裂、燃燒，也會從鉸鏈脫落'],
          ['Glass cracks where it is hit, and breaks', '玻璃會從被打中的地方裂開、破掉'],
          ['  People run through it', '  人會直接衝破'],
        ],
      },
      {
        title: ['Armour', '護具'],
        entries: [
          ['Helmets and vests stop what they can', '頭盔和背心能擋多少算多少'],
          ['  They break, and helmets fly off', '  會損壞，頭盔也會飛掉'],
        ],
      },
      {
        title: ['Spawning', '生成'],
        entries: [
          ['E puts people and animals where you look', '按 E 在看著的地方放人和動物'],
          ['  Choose what they wear and hold', '  可以選他們穿什麼、拿什麼'],
          ['  Point at a chair and they sit', '  對著椅子放就會坐下'],
        ],
      },
    ],
  },
  {
    version: '0.1.2',
    sections: [
      {
        title: ['Bodies', '身體'],
        entries: [
          ['People stand, walk and run with muscles of their own', '人靠自己的肌肉站立、走路和跑步'],
          ['  Pushed, they stumble and catch their balance', '  被推會踉蹌，再找回平衡'],
          ['  Falling, they put their hands out', '  跌倒時會伸手撐住'],
          ['  Then they get up, from back, belly or side', '  再從仰躺、趴著或側躺站起來'],
          ['They climb stairs, and fall down them', '他們會爬樓梯，也會從樓梯摔下去'],
          ['Hurt legs limp', '腿受傷會跛'],
          ['Men and women of every size', '各種體型的男人和女人'],
        ],
      },
      {
        title: ['Guns', '槍械'],
        entries: [
          ['Pistol, AK and pump shotgun', '手槍、AK 和泵動散彈槍'],
          ['  Each kicks, loads and aims in its own way', '  每把的後座力、裝填和瞄準都不一樣'],
          ['Q and E lean while you aim', '瞄準時按 Q、E 探頭'],
          ['Bullets fly, drop, and pass through what is thin', '子彈會飛行、下墜，也會打穿薄的東西'],
          ['Cases fall and ring on the floor', '彈殼會掉在地上發出聲響'],
          ['R reloads', 'R 換彈'],
        ],
      },
      {
        title: ['Drag tool', '拖拽工具'],
        entries: [
          ['Grab anybody by any limb', '可以抓住任何人的任何部位'],
          ['  Drag, lift and throw them', '  拖、舉、丟'],
          ['  The wheel brings them nearer or farther', '  滾輪拉近或推遠'],
          ['It pulls doors and severed limbs, too', '也能拉門和斷肢'],
        ],
      },
      {
        title: ['Weapon wheel', '武器輪盤'],
        entries: [
          ['Hold Q, point, and let go', '按住 Q，指向，放開'],
          ['  Push out on the firearms to see all guns of a kind', '  在槍械上往外推可以看到同類的槍'],
          ['The digits 1 to 5 step through what you have', '數字鍵 1 到 5 可以依序切換'],
        ],
      },
      {
        title: ['The lab', '實驗室'],
        entries: [
          ['Stairs and steps to fall from', '可以摔下去的樓梯和台階'],
          ['Walls to hide behind', '可以躲的牆'],
          ['A pool, shallow and deep', '有淺有深的水池'],
          ['Rooms with doors and panes', '有門和玻璃的房間'],
        ],
      },
      {
        title: ['View', '視角'],
        entries: [
          ["A free camera: '", "自由鏡頭：'"],
          ['+ and - zoom', '+ 和 - 縮放'],
          ['U hides the overlay', 'U 隱藏介面'],
        ],
      },
    ],
  },
];
