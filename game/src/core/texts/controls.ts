// controls.ts: texts of the controls: start overlay, key hints, weapon wheel, touch buttons, free camera.
//
// `controls` and the `hint` family are read by the key-hint panel. It splits them into items at runs of
// 3 or more blanks, and an item at its first colon (: or ：), or else at its first blank, into the key and
// what the key does. An item without either is a plain label.

export const controls = {
  // Start overlay, slow motion, and what the key-hint panel adds
  title: ['QUILVANE', 'QUILVANE'],
  click_to_play: ['Click to play', '點擊開始'],
  controls: [
    'WASD move   SHIFT sprint   SPACE jump   C crouch   Q weapon wheel   E spawn   AIM+Q/E peek   F use   1-5 gun / drag / throw / melee / aid (press again for next)   X x-ray   R reload   L gunsmith   I light / laser   K grenade launcher   SHIFT+M slow motion   P freeze time   +/- zoom   U hide UI   ESC pause',
    'WASD 移動   SHIFT 衝刺   SPACE 跳   C 蹲   Q 武器輪盤   E 生成   瞄準+Q/E 探頭   F 互動   1-5 槍械 / 拖拽 / 投擲 / 近戰 / 急救（再按一次換下一個）   X 透視   R 換彈   L 改裝   I 手電筒 / 雷射   K 下掛榴彈   SHIFT+M 慢動作   P 凍結時間   +/- 縮放   U 隱藏介面   ESC 暫停',
  ],
  slow: ['SLOW MOTION', '慢動作'],
  'slow.keys': ['< >  adjust', '< >  調整'],
  skip: ['SKIP', '跳過'],
  'keys.show': ['Key hints', '按鍵提示'],
  'keys.hide': ['hide hints', '隱藏提示'],
  'keys.now': ['Current', '目前'],
  'keys.all': ['General', '一般'],
  'keys.resume': ['Press any key or click to continue', '按任意鍵或點一下繼續'],

  // Key caps drawn in panels
  'key.wheel': ['WHEEL', '滾輪'],
  'key.lmb': ['LMB', '左鍵'],
  'key.rmb': ['RMB', '右鍵'],
  'key.e': ['E', 'E'],
  'key.v': ['V', 'V'],

  // Guns
  'hint.pistol': ['LMB: fire   RMB: aim   R: reload', '左鍵：射擊   右鍵：瞄準   R：換彈匣'],
  'hint.revolver': [
    'LMB: fire (double action)   RMB: aim   R: reload the cylinder',
    '左鍵：射擊（雙動）   右鍵：瞄準   R：裝填彈巢',
  ],
  'hint.uzi': ['LMB: full auto   RMB: aim   R: reload', '左鍵：全自動射擊   右鍵：瞄準   R：換彈匣'],
  'hint.mp5': ['LMB: full auto   RMB: aim   R: reload', '左鍵：全自動射擊   右鍵：瞄準   R：換彈匣'],
  'hint.ak': ['LMB: full auto   RMB: aim   R: reload', '左鍵：全自動射擊   右鍵：瞄準   R：換彈匣'],
  'hint.ar': ['LMB: full auto   RMB: aim   R: reload', '左鍵：全自動射擊   右鍵：瞄準   R：換彈匣'],
  'hint.shotgun': [
    'LMB: fire (pump between shots)   RMB: aim   R: load shells',
    '左鍵：射擊（每發之間要拉泵）   右鍵：瞄準   R：裝填散彈',
  ],
  'hint.barrett': [
    'RMB: scope   Wheel: zoom   SPACE: hold breath   LMB: fire   R: reload',
    '右鍵：開鏡   滾輪：倍率   空白鍵：屏息   左鍵：射擊   R：換彈匣',
  ],
  'hint.rocket': [
    'RMB: scope   LMB: fire   R: reload   L: type',
    '右鍵：開鏡   左鍵：發射   R：裝彈   L：類型',
  ],
  'hint.rocket.s': [
    'RMB: sight (hold a target in the window to lock)   LMB: fire   R: reload   L: type',
    '右鍵：瞄準（目標留在視窗裡鎖定）   左鍵：發射   R：裝彈   L：類型',
  ],
  'hint.itemgun': [
    'LMB (hold): launch   Wheel: speed   RMB: aim   L: payload',
    '左鍵（按住）：發射   滾輪：速度   右鍵：瞄準   L：發射物',
  ],
  'hint.taser': [
    'LMB: fire probes / discharge (hold, max 5 s)   RMB: aim   R: remove / attach cartridge',
    '左鍵：射出飛針 / 放電（按住，最多 5 秒）   右鍵：瞄準   R：拆下 / 裝上彈頭',
  ],
  'hint.flamer': [
    'Hold LMB: spray burning fuel   R: new fuel canister',
    '按住左鍵：噴出燃燒的燃料   R：換燃料罐',
  ],

  // What a gun carries
  'hint.gl': [
    'LMB: fire 40 mm   RMB: leaf sight   R: reload   Hold K: ammo   K: back to rifle',
    '左鍵：發射 40mm 榴彈   右鍵：表尺瞄準   R：裝填   長按 K：換彈種   K：切回步槍',
  ],
  'hint.glOn': ['K: grenade launcher', 'K：切換榴彈'],
  'hint.lightOn': ['I: light on', 'I：開手電筒'],
  'hint.lightOff': ['I: light off', 'I：關手電筒'],
  'hint.laserOn': ['I: laser on', 'I：開雷射'],
  'hint.laserOff': ['I: laser off', 'I：關雷射'],
  'hint.laserCol': ['Hold I: colour', '長按 I：換顏色'],

  // Melee and throwing
  'hint.fists': ['LMB: punch   RMB: kick   (hold to charge)', '左鍵：出拳   右鍵：踢   （按住可以蓄力）'],
  'hint.knife': [
    'LMB: slash (alternates forehand / backhand)   RMB: stab',
    '左鍵：揮砍（正手 / 反手輪流）   右鍵：刺',
  ],
  'hint.bat': ['LMB: swing   RMB: jab', '左鍵：揮棒   右鍵：戳'],
  'hint.axe': [
    'LMB: chop   RMB (hold, release): throw (spins, sticks if the edge lands first)',
    '左鍵：劈砍   右鍵（按住再放開）：丟出（會旋轉，斧刃先到就會插住）',
  ],
  'hint.rock': ['LMB: throw   RMB: underhand', '左鍵：丟出   右鍵：低手拋'],
  'hint.grenade': [
    'Hold LMB: pull pin   Release: throw   RMB: underhand roll',
    '按住左鍵：拔插銷   放開：丟出   右鍵：低手滾出',
  ],
  'hint.flash': [
    'Hold LMB: pull pin   Release: throw   RMB: underhand roll',
    '按住左鍵：拔插銷   放開：丟出   右鍵：低手滾出',
  ],
  'hint.molotov': ['LMB: throw (breaks on impact)   RMB: underhand', '左鍵：丟出（撞到就破）   右鍵：低手拋'],
  'hint.c4': [
    'LMB: throw (sticks)   RMB: toss   G: detonate all',
    '左鍵：丟出（會黏住）   右鍵：低手拋   G：全部引爆',
  ],

  // Controller chip: thrown, linked, and seen through
  'hint.chip': [
    'LMB: throw (sticks to cars, people, animals)   RMB: toss   V: take control',
    '左鍵：丟出（會黏在車、人、動物身上）   右鍵：低手拋   V：接管控制',
  ],
  'hint.chip.car': ['ARROWS: remote drive   V: view the car', '方向鍵：遙控駕駛   V：看車'],
  'hint.chip.c': ['V: possess', 'V：附身'],
  'hint.chip.carv': [
    'WASD / ARROWS: drive   SPACE: brake   H: horn   V: back to your body',
    'WASD / 方向鍵：駕駛   空白鍵：煞車   H：喇叭   V：回到自己',
  ],
  'hint.chip.human': [
    'WASD: move   SHIFT: run   C: crouch   LMB: attack / fire   RMB: aim / guard   R: reload   F: pick up the weapon in your crosshair / get in / out (passenger seat)   SPACE: get up   W on the ground: crawl   B: first / third person   V: back to your body',
    'WASD：移動   SHIFT：跑   C：蹲   左鍵：攻擊 / 射擊   右鍵：瞄準 / 防禦   R：換彈匣   F：撿起準星指到的武器 / 上車 / 下車（副駕駛座）   空白鍵：起身   倒地時 W：爬行   B：第一 / 第三人稱   V：回到自己',
  ],
  'hint.chip.animal': [
    'WASD: move   SHIFT: run   LMB: lunge / bite   RMB: growl   SPACE: get up / let go   B: first / third person   V: back to your body',
    'WASD：移動   SHIFT：跑   左鍵：撲擊 / 撕咬   右鍵：低吼   空白鍵：起身 / 鬆口   B：第一 / 第三人稱   V：回到自己',
  ],
  'hint.chip.zombie': [
    'WASD: move   SHIFT: sprint   LMB: lunge   SPACE: get up / let go   W on the ground: crawl   B: first / third person   V: back to your body',
    'WASD：移動   SHIFT：衝刺   左鍵：撲擊   空白鍵：起身 / 鬆口   倒地時 W：爬行   B：第一 / 第三人稱   V：回到自己',
  ],

  // Drones
  'hint.drone': ['LMB: launch drone   L: drone mods', '左鍵：無人機起飛   L：無人機改裝'],
  'hint.drone.kamikaze': [
    'Mouse: look   WASD: fly   Space / C: up / down   LMB: detonate',
    '滑鼠：轉視角   WASD：飛行   空白鍵 / C：上升 / 下降   左鍵：引爆',
  ],
  'hint.drone.bomber': [
    'Mouse: turn   WASD: fly   Space / C: up / down   LMB: drop bomb   R: rearm   Hold F: recall',
    '滑鼠：轉向   WASD：飛行   空白鍵 / C：上升 / 下降   左鍵：投彈   R：補彈   長按 F：收回',
  ],
  'hint.drone.rifle': [
    'Mouse: aim   WASD: fly   Space / C: up / down   Hold LMB: fire   R: reload   Hold F: recall',
    '滑鼠：瞄準   WASD：飛行   空白鍵 / C：上升 / 下降   按住左鍵：射擊   R：換彈匣   長按 F：收回',
  ],
  'hint.drone.fpv': [
    'Mouse: look   WASD: fly   Space / C: up / down   Hold F: recall',
    '滑鼠：轉視角   WASD：飛行   空白鍵 / C：上升 / 下降   長按 F：收回',
  ],

  // First aid and rescue
  'hint.ems': [
    'LMB on a person: call an ambulance crew. On a burning vehicle: call the fire crew',
    '左鍵點人：叫救護隊。點著火的車：叫消防隊',
  ],
  'hint.cpr': [
    'Hold LMB on a person: chest compressions (110 / min)',
    '對人按住左鍵：胸外按壓（每分鐘 110 下）',
  ],
  'hint.aed': [
    'LMB on a person: attach AED and analyze   RMB: take the AED back',
    '左鍵點人：貼上 AED 並分析心律   右鍵：收回 AED',
  ],
  'hint.bandage': [
    'LMB on a wound: dress it (bandage size chosen automatically)',
    '左鍵點傷口：包紮（自動選大小）',
  ],
  'hint.painkiller': ['LMB on a person: morphine 10 mg', '左鍵點人：注射嗎啡 10 mg'],
  'hint.hemostat': ['LMB on a person: tranexamic acid 1 g', '左鍵點人：注射傳明酸 1 g'],
  'hint.sedative': [
    'LMB on a person: midazolam 5 mg (lies still for about a minute)',
    '左鍵點人：注射咪達唑他 5 mg（會躺著不動約一分鐘）',
  ],
  'hint.zserum': [
    'LMB on a person or animal: inject (only a shot to the brain stops them)',
    '左鍵點人或動物：注射（之後只有打中大腦才停得下來）',
  ],
  'hint.extinguisher': [
    'Hold LMB: spray dry powder at the base of the fire   R: new canister',
    '按住左鍵：對著火的底部噴乾粉   R：換一支滅火器',
  ],

  // Driving and the crane
  'hint.drive': [
    'W/S throttle / brake   A/D steer   SPACE handbrake   Mouse look around   V first person (weapons usable)   O doors   L customize   F get out',
    'W/S：油門 / 煞車   A/D：轉向   空白鍵：手煞車   滑鼠：轉視角   V：第一人稱（可以用武器）   O：車門   L：改裝   F：下車',
  ],
  'hint.driveRcs': [
    'W/S throttle / brake   A/D steer   SPACE tap: RCS jump + roll   hold: hover (W/S thrust, A/D turn)   V first person   O doors   L customize   F get out',
    'W/S：油門 / 煞車   A/D：轉向   短按空白鍵：RCS 跳躍 + 翻滾   按住：懸停（W/S 推進，A/D 轉向）   V：第一人稱   O：車門   L：改裝   F：下車',
  ],
  'hint.crane': [
    'A / D: slew   W / S: boom out / in   Space / C: hoist up / down   LMB: magnet on / off   Hold Shift: fine control   F: leave cab',
    'A / D：迴轉   W / S：吊臂伸 / 縮   空白鍵 / C：吊鉤升 / 降   左鍵：吸盤 開 / 關   按住 Shift：微調   F：離開駕駛室',
  ],

  // Drag tool, by mode
  'hint.drag.grab': [
    'Hold LMB to grab   Wheel distance   RMB fling   Hold F: charged throw   L: strength   Shift+1-6: grab / lock / weight / factions / rope / mop',
    '按住左鍵：抓住   滾輪：距離   右鍵：甩出   長按 F：蓄力丟出   L：力道   Shift+1-6：拖拽 / 鎖定 / 重物 / 派系 / 繩索 / 拖把',
  ],
  'hint.drag.pin': [
    'LMB on a creature: lock (cannot walk or run away) / unlock   L: switch to lock + lobotomy   Shift+1-6: grab / lock / weight / factions / rope / mop',
    '左鍵點生物：鎖定（不能走、不能逃） / 解除   L：切到鎖定+拔除智慧   Shift+1-6：拖拽 / 鎖定 / 重物 / 派系 / 繩索 / 拖把',
  ],
  'hint.drag.lobo': [
    'LMB on a person: lock and switch off their mind (alive, stands, but never gets up or flees) / release   L: back to plain lock   Shift+1-6: grab / lock / weight / factions / rope / mop',
    '左鍵點人：鎖定並關掉意識（活著、站著，但不會爬起也不會逃跑） / 解除   L：切回只鎖定   Shift+1-6：拖拽 / 鎖定 / 重物 / 派系 / 繩索 / 拖把',
  ],
  'hint.drag.weight': [
    'LMB on a body part: lock a ball and chain there   LMB on the ball: remove   Shift+1-6: grab / lock / weight / factions / rope / mop',
    '左鍵點身體部位：鎖上腳鐐鐵球   左鍵點鐵球：拆下   Shift+1-6：拖拽 / 鎖定 / 重物 / 派系 / 繩索 / 拖把',
  ],
  'hint.drag.team': [
    'L: red / blue / fight-ceasefire / calm   Red or blue: LMB on a person (wristband) or an animal (collar, bites only) to add or remove   Fight-ceasefire: LMB anywhere toggles   Calm: LMB anywhere   Fight: wheel picks the weapons handed out   Shift+1-6: grab / lock / weight / factions / rope / mop',
    'L：紅隊 / 藍隊 / 開打或停火 / 冷靜   紅隊或藍隊：左鍵點人（手環）或動物（項圈，只會咬）加入 / 移除   開打或停火：左鍵點任何地方切換   冷靜：左鍵點任何地方   開打時：滾輪選發下去的武器   Shift+1-6：拖拽 / 鎖定 / 重物 / 派系 / 繩索 / 拖把',
  ],
  'hint.drag.rope': [
    'LMB on a body part: tie a rope (other end on the staff)   Then LMB on a wall, car or another person: pin it there   LMB on a loop / pin: untie that end back to the staff   Wheel: reel in / pay out (aim at a rope to winch it)   RMB or put away: drop the rope in hand   Shift+1-6: grab / lock / weight / factions / rope / mop',
    '左鍵點身體部位：綁上繩索（另一端在魔杖上）   再用左鍵點牆、車或另一個人：固定在那裡   左鍵點繩圈 / 固定點：把那一端解回魔杖   滾輪：收繩 / 放繩（對準繩索可以絞緊）   右鍵或收起工具：放掉手上的繩索   Shift+1-6：拖拽 / 鎖定 / 重物 / 派系 / 繩索 / 拖把',
  ],
  'hint.drag.mop': [
    'LMB on a corpse, body part or severed limb: remove it   Hold LMB on the floor or a wall: wipe away blood, urine, vomit, scorch marks, oil and glass shards   Wheel: mop size   Shift+1-6: grab / lock / weight / factions / rope / mop',
    '左鍵點屍體、身體部位或斷肢：移除   對地板或牆按住左鍵：擦掉血、尿、嘔吐物、焦痕、油和碎玻璃   滾輪：拖把範圍   Shift+1-6：拖拽 / 鎖定 / 重物 / 派系 / 繩索 / 拖把',
  ],

  // Weapon wheel: slots, groups of firearms, prompts
  'wheel.cat.firearm': ['Firearms', '槍械'],
  'wheel.cat.melee': ['Melee', '近戰'],
  'wheel.cat.thrown': ['Throwables', '投擲物'],
  'wheel.cat.tool': ['Tools', '工具'],
  'wheel.cat.spawn': ['Quick Spawn', '快速生成'],
  'wheel.cat.aid': ['First Aid', '急救'],
  'wheel.g.pistol': ['Pistols', '手槍'],
  'wheel.g.smg': ['SMGs', '衝鋒槍'],
  'wheel.g.sniper': ['Snipers', '狙擊槍'],
  'wheel.g.rifle': ['Rifles', '步槍'],
  'wheel.g.shotgun': ['Shotguns', '散彈槍'],
  'wheel.g.heavy': ['Heavy', '重武器'],
  'wheel.g.other': ['Other', '其他'],
  'wheel.g.mods': ['Mods', '模組'],
  'wheel.scroll': ['SCROLL / ARROWS: SWITCH', '滾輪 / 左右鍵：切換'],
  'wheel.release': ['RELEASE Q', '放開 Q 選取'],
  'wheel.push': ['SCROLL: TYPE   PUSH OUT: EXPAND', '滾輪：分類   往外推：展開'],
  'wheel.pull': ['SCROLL: TYPE   PULL IN: CLOSE', '滾輪：分類   往內拉：收起'],

  // Touch: buttons on foot
  'tc.fire': ['FIRE', '射擊'],
  'tc.aim': ['AIM', '瞄準'],
  'tc.jump': ['JUMP', '跳'],
  'tc.crouch': ['CROUCH', '蹲'],
  'tc.reload': ['RELOAD', '換彈'],
  'tc.use': ['USE', '互動'],
  'tc.peekL': ['PEEK L', '左探頭'],
  'tc.peekR': ['PEEK R', '右探頭'],
  'tc.more': ['MORE', '更多'],
  'tc.menu': ['MENU', '選單'],
  'tc.xray': ['X-RAY', '透視'],
  'tc.slow': ['SLOW-MO', '慢動作'],
  'tc.freeze': ['FREEZE', '暫停時間'],
  'tc.rotate': ['Turn your device sideways', '請把裝置轉成橫向'],

  // Touch: category bar
  'tc.cat.1': ['GUN', '槍械'],
  'tc.cat.2': ['TOOL', '工具'],
  'tc.cat.3': ['THROW', '投擲'],
  'tc.cat.4': ['MELEE', '近戰'],
  'tc.cat.5': ['AID', '急救'],
  'tc.cat.6': ['SPAWN', '生成'],

  // Touch: guns and what they carry
  'tc.mods': ['GUNSMITH', '改裝'],
  'tc.light': ['LIGHT', '手電筒'],
  'tc.laser': ['LASER', '雷射'],
  'tc.gl': ['LAUNCHER', '榴彈'],
  'tc.rifle': ['RIFLE', '步槍'],
  'tc.on': ['ON', '開'],
  'tc.off': ['OFF', '關'],
  'tc.zoom': ['ZOOM', '倍率'],
  'tc.breath': ['HOLD BREATH', '屏息'],
  'tc.skip': ['SKIP', '跳過'],

  // Touch: melee, throwing, aid
  'tc.attack': ['ATTACK', '攻擊'],
  'tc.stab': ['STAB', '刺'],
  'tc.heavy': ['HEAVY', '重擊'],
  'tc.kick': ['KICK', '踢'],
  'tc.toss': ['THROW', '丟出'],
  'tc.lob': ['LOB', '低手拋'],
  'tc.launch': ['LAUNCH', '起飛'],
  'tc.spray': ['SPRAY', '噴'],
  'tc.apply': ['USE', '使用'],
  'tc.det': ['DETONATE', '引爆'],

  // Touch: drag, spawn and modification tools. The label of what comes next follows `tc.next`.
  'tc.grab': ['GRAB', '抓'],
  'tc.throw': ['FLING', '甩出'],
  'tc.near': ['NEARER', '拉近'],
  'tc.far': ['FARTHER', '推遠'],
  'tc.remove': ['REMOVE', '拆下'],
  'tc.place': ['PLACE', '放置'],
  'tc.done': ['DONE', '完成'],
  'tc.gear': ['GEAR', '裝備'],
  'tc.temper': ['TEMPER', '性情'],
  'tc.type': ['TYPE', '種類'],
  'tc.item': ['ITEM', '款式'],
  'tc.part': ['PART', '配件'],
  'tc.slot': ['NEXT SLOT', '下一個部位'],
  'tc.next': ['NEXT ', '下一個'],

  // Touch: vehicles. The brake pedal breaks its label at " / ".
  'tc.gas': ['GAS', '油門'],
  'tc.brake': ['BRAKE', '煞車'],
  'tc.brakeRev': ['BRAKE / REV', '煞車 / 倒車'],
  'tc.horn': ['HORN', '喇叭'],
  'tc.doors': ['DOORS', '車門'],
  'tc.view': ['VIEW', '視角'],
  'tc.carmods': ['TUNING', '車輛改裝'],
  'tc.aeb': ['AEB', 'AEB'],
  'tc.rcs': ['RCS', 'RCS'],
  'tc.rcsLock': ['RCS LOCKED', 'RCS 鎖定'],

  // Touch: crane, swimming, drones, free camera
  'tc.magnet': ['MAGNET', '磁鐵'],
  'tc.raise': ['RAISE', '升'],
  'tc.lower': ['LOWER', '降'],
  'tc.up': ['UP', '上升'],
  'tc.down': ['DOWN', '下降'],
  'tc.dive': ['DIVE', '下潛'],
  'tc.tilt': ['TILT', '鏡頭'],
  'tc.slower': ['SLOWER', '更慢'],
  'tc.faster': ['FASTER', '更快'],
  'tc.drop': ['DROP', '投彈'],
  'tc.rearm': ['REARM', '補彈'],
  'tc.recall': ['RECALL', '收回'],
  'tc.thrYaw': ['THROTTLE / YAW', '油門 / 轉向'],
  'tc.pitchRoll': ['PITCH / ROLL', '前後 / 側移'],

  // Touch: layouts, offered at the first flight and the first drive
  'tc.ch.droneT': ['DRONE CONTROLS', '無人機操作方式'],
  'tc.ch.carT': ['DRIVING CONTROLS', '開車操作方式'],
  'tc.ch.later': ['You can change this later in Settings.', '之後可以在設定裡更改。'],
  'tc.ch.one': ['One stick', '單搖桿'],
  'tc.ch.oneD': [
    'Left stick flies, drag to look, buttons for up / down.',
    '左搖桿飛、拖曳轉視角，升降用按鈕。',
  ],
  'tc.ch.dual': ['Two sticks', '雙搖桿'],
  'tc.ch.dualD': [
    'Like a real radio (Mode 2): left = throttle / yaw, right = pitch / roll.',
    '跟真的遙控器一樣（Mode 2）：左 = 油門 / 轉向、右 = 前後 / 側移。',
  ],
  'tc.ch.stick': ['Stick', '搖桿'],
  'tc.ch.stickD': [
    'Left stick steers and drives, brake button on the right.',
    '左搖桿控制方向和前進，右邊有煞車鍵。',
  ],
  'tc.ch.pedals': ['Pedals', '踏板'],
  'tc.ch.pedalsD': [
    'Left / right buttons, gas and brake pedals on the right (hold brake to reverse).',
    '左右鍵轉向，右邊油門 / 煞車踏板（踩住煞車停下來後倒車）。',
  ],

  // Free camera (a Mac shows "ALT" as "OPTION") and sniper scope
  'fc.on': ['On: click to leave', '使用中：點這裡離開'],
  'fc.exit': ['EXIT FREE CAM', '離開自由鏡頭'],
  'fc.keys': [
    'WASD MOVE   SPACE / E UP   C / Q DOWN   SHIFT FAST   ALT SLOW   " BACK TO PLAYER   ESC MENU',
    'WASD 移動   空白鍵 / E 上升   C / Q 下降   SHIFT 快   ALT 慢   " 回到玩家   ESC 選單',
  ],
  'scope.range': ['RANGE', '距離'],
  'scope.breath': ['BREATH', '呼吸'],
} as const satisfies Record<string, readonly [string, string]>;
