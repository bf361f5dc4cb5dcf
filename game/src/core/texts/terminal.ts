// terminal.ts: texts of the terminal, the daily effects and the HP bar.

export const terminal = {
  // Terminal. %s is the word typed, or the choices there are.
  'term.title': ['Terminal', '終端機'],
  'term.hello': ['Type /? for the list of commands.', '輸入 /? 列出全部指令。'],
  'term.foot': [
    'Enter: complete / run   Tab: complete   Up Down: pick / history   ~ or Esc: close',
    'Enter：補完 / 執行   Tab：補完   上 下：選指令 / 之前的指令   ~ 或 Esc：關閉',
  ],
  'term.footTouch': ['Send: run   Tap a suggestion to fill it in', '送出：執行   點候選的指令可以直接填進去'],
  'term.close': ['Close', '關閉'],
  'term.unknown': ['Unknown command: %s   (/? lists all)', '沒有這個指令：%s   （/? 列出全部）'],
  'term.badbool': ['Use true or false (or leave it empty to toggle).', '請打 true 或 false（不填 = 切換）。'],
  'term.badnum': ['Not a number (leave it empty to reset to default).', '不是數字（不填 = 回到預設值）。'],
  'term.badpick': [
    'Pick one of: %s (or leave it empty for the default).',
    '請從這些選一個：%s（不填 = 預設）。',
  ],
  'term.baddaily': [
    'Use true, false or a number (or leave it empty to toggle).',
    '請打 true、false 或數字（不填 = 切換）。',
  ],
  'term.clamp': ['(clamped to range)', '（超出範圍，已夾到範圍內）'],
  'term.reset': ['(default)', '（預設值）'],
  'term.now': ['now', '目前'],
  'term.def': ['default', '預設'],

  // Commands
  'term.d.?': ['List all commands', '列出所有指令'],
  'term.d.dailyfx': [
    "Today's Daily FX on / off; a number sets its value",
    '今天的每日效果開 / 關；數字 = 調效果的數值',
  ],
  'term.d.hpset': [
    'Your max HP (scenarios, My Turn); empty = default 200',
    '自己的血量上限（情境、輪到我了）；不填 = 預設 200',
  ],
  'term.d.fullammo': ['Infinite ammo', '無限彈藥'],
  'term.d.npcnodie': [
    'NPCs cannot die or be knocked out (wounds still show)',
    'NPC 不會死、不會昏倒（傷口照樣有）',
  ],
  'term.d.yoxiheighthightunlock': ['Yoxi: unlock height limits', 'Yoxi 身高不限'],
  'term.d.noclip': ['Fly through walls', '穿牆飛行'],
  'term.d.edance': ['Everyone dances, vehicles bounce', '所有人跳舞、車子跟著彈'],
  'term.d.playersize': ['Your size', '玩家大小'],
  'term.d.fixcar': [
    'Mechanic: the vehicle you are in repairs itself every 4 seconds',
    '車輛修復者：坐著的車每 4 秒自己修好',
  ],
  'term.d.carspeed': ['Speed of the vehicle you drive', '自己開的車的速度'],
  'term.d.playerspeed': ['Your movement speed', '玩家移動速度'],
  'term.d.creeperohman': [
    'Anyone who dies hisses for 2 seconds, then explodes',
    '死掉的人嘶嘶響 2 秒然後爆炸',
  ],
  'term.d.justword': ['Your bullets go through walls', '子彈穿牆'],
  'term.d.justcoolframe': [
    'Boxes around every creature, through walls',
    '所有生物加上透視框（隔牆也看得到）',
  ],
  'term.d.setplanet': [
    'Gravity of a planet (earth moon mercury venus mars jupiter saturn uranus neptune pluto sun space)',
    '換成某個星球的重力（earth 地球 moon 月球 mercury 水星 venus 金星 mars 火星 jupiter 木星 saturn 土星 uranus 天王星 neptune 海王星 pluto 冥王星 sun 太陽 space 無重力）',
  ],
  'term.d.bulletfx': [
    'Your bullets explode or set things on fire where they stop',
    '子彈停下來的地方爆炸 / 起火',
  ],
  'term.d.norecoil': ['No recoil, no spread bloom', '沒有後座力、連射不會越來越散'],
  'term.d.ironnpc': [
    'Iron NPCs: bullets bounce off, hits heat them until they melt',
    '鋼鐵 NPC：子彈打不穿，打到的地方會發熱、熱到熔掉',
  ],
  'term.d.flimbrot': ['Every creature upside down', '所有生物上下顛倒'],
  'term.d.couple': ['NPCs come in couples holding hands', 'NPC 一男一女兩兩一組、牽著手'],
  'term.d.rainblood': ['Rainbow blood', '彩虹血跡'],
  'term.d.safehouse': ['Everyone turns into a zombie', '屍潮來襲：所有人變成喪屍'],
  'term.d.steve': ['Everyone wears a diamond helmet and chainmail', '所有人戴鑽石頭盔、穿鎖鏈甲'],
  'term.d.devday': ["Everyone wears the developer's photo", '所有人臉上貼開發者的照片'],
  'term.d.myturn': ['Everyone attacks you, and you have HP everywhere', '所有人都來打你，你到哪裡都有血量'],
  'term.d.longdark': ['All lamps off, only moonlight', '燈全部關掉，只剩月光'],
  'term.d.mirror': ['Mirrored map (left and right swapped)', '鏡像地圖（左右相反）'],
  'term.d.fullwhite': ['White map: no colors on the map', '白模：地圖不上色'],
  'term.d.jumpbonus': ['Jump height', '跳躍高度'],

  // Daily effect: card and answers. %s is the name of the effect.
  'dfx.title': ['Daily FX', 'Daily FX'],
  'dfx.stOn': ['ON', '開啟'],
  'dfx.stOff': ['OFF', '關閉'],
  'dfx.loadingShort': ['Checking the date...', '正在確認日期……'],
  'dfx.needNet': ['Daily FX needs an internet connection.', '此功能需要連網。'],
  'dfx.retry': ['Retry', '重試'],
  'dfx.today': ["Today's effect", '今日效果'],
  'dfx.howto': [
    'Turn it on in the terminal: type /dailyfx true (off: /dailyfx false). Number effects also take /dailyfx 2. Terminal: ~ key on PC, the Terminal tab in the ESC menu on phones. A new effect every day; it stays on until you turn it off.',
    '在終端機打 /dailyfx true 開啟（關閉：/dailyfx false）；數值類的效果可以打 /dailyfx 2 調數值。終端機：電腦按 ~，手機在 ESC 選單的「終端機」分頁。效果每天換一個，開著之後每天自動套用，直到你關掉。',
  ],
  'dfx.loading': [
    "Still checking today's date, try again in a moment.",
    '還在確認今天的日期，稍等一下再試。',
  ],
  'dfx.offline': ['Daily FX needs an internet connection.', '每日效果需要連網。'],
  'dfx.nonum': ["Today's effect has no number to set.", '今天的效果沒有數值可以調。'],
  'dfx.onNow': ['Daily FX on: %s', '每日效果開啟：%s'],
  'dfx.onLater': [
    'Daily FX on: %s (starts when you are in the game)',
    '每日效果開啟：%s（進到遊戲裡才會生效）',
  ],
  'dfx.off': ['Daily FX off.', '每日效果關閉。'],

  // Daily effects
  'dfx.space': ['Zero Gravity', '無重力'],
  'dfx.space.d': [
    'No gravity at all. Bodies, blood and cars float away. You still drift down very slowly.',
    '完全沒有重力：人、血、車都會飄走。你自己還是會很慢很慢地往下飄。',
  ],
  'dfx.moon': ['Moon', '月球'],
  'dfx.moon.d': [
    'Moon gravity (1.62 m/s², about 1/6 of Earth): high jumps, slow falls, blood hangs in the air.',
    '月球重力（1.62 m/s²，約地球的 1/6）：跳很高、掉很慢，血珠飄在空中。',
  ],
  'dfx.mars': ['Mars', '火星'],
  'dfx.mars.d': ['Mars gravity (3.71 m/s², about 38% of Earth).', '火星重力（3.71 m/s²，約地球的 38%）。'],
  'dfx.jupiter': ['Jupiter', '木星'],
  'dfx.jupiter.d': [
    'Jupiter gravity (24.8 m/s², 2.5x Earth): everything slams down, NPCs struggle to stay up.',
    '木星重力（24.8 m/s²，地球的 2.5 倍）：所有東西重重砸下去，NPC 很難站得住。',
  ],
  'dfx.saturn': ['Saturn', '土星'],
  'dfx.saturn.d': [
    'Saturn gravity (10.4 m/s²): almost like Earth, just a little heavier.',
    '土星重力（10.4 m/s²）：跟地球差不多，只是重一點點。',
  ],
  'dfx.pluto': ['Pluto', '冥王星'],
  'dfx.pluto.d': [
    'Pluto gravity (0.62 m/s², 1/16 of Earth): one jump and you are on the roof.',
    '冥王星重力（0.62 m/s²，地球的 1/16）：一跳就上屋頂。',
  ],
  'dfx.sun': ['The Sun', '太陽'],
  'dfx.sun.d': [
    'Surface gravity of the Sun (274 m/s², 28x Earth). Nobody stands for long.',
    '太陽表面重力（274 m/s²，地球的 28 倍）。沒有人站得久。',
  ],
  'dfx.ironnpc': ['Iron NPC', '鋼鐵 NPC'],
  'dfx.ironnpc.d': [
    'NPCs are made of iron: bullets never go through, they spark off. Every hit heats the spot; keep shooting a hot spot and it melts away until the NPC collapses.',
    'NPC 是鐵做的：子彈永遠打不穿，只會噴火花。每打一發那裡就熱一點，一直打同一個燒紅的地方就會熔掉，熔夠多就倒下。',
  ],
  'dfx.flimbrot': ['Flimbrot', 'Flimbrot'],
  'dfx.flimbrot.d': [
    'Every creature is drawn upside down. Only the look changes: hits and physics are where the real body is.',
    '所有生物在畫面上上下顛倒。只有樣子顛倒：子彈判定、物理都還是在真的身體那裡。',
  ],
  'dfx.couple': ['Couples', '情侶'],
  'dfx.couple.d': [
    'NPCs from the map and the spawn tool come in man and woman pairs that walk together holding hands.',
    '地圖上和生成工具放出來的 NPC 都是一男一女兩兩一組，永遠牽著手一起走。',
  ],
  'dfx.rainblood': ['Rainbow Blood', '彩虹血跡'],
  'dfx.rainblood.d': [
    'Blood drops and the blood on floors and walls come in rainbow colors.',
    '噴出來的血滴、地上牆上的血都是彩虹色的。',
  ],
  'dfx.safehouse': ['Safehouse', '屍潮來襲'],
  'dfx.safehouse.d': [
    'The horde is here: every NPC turns into a zombie, and so does everyone who spawns later.',
    '屍潮來了：所有 NPC 都變成喪屍，之後生出來的也一樣。',
  ],
  'dfx.steve': ['Steve', 'Steve'],
  'dfx.steve.d': [
    'Every NPC wears a diamond helmet and chainmail. Bullets do not go through where it covers.',
    '所有 NPC 都戴鑽石頭盔、穿鎖鏈甲。蓋住的地方子彈打不穿。',
  ],
  'dfx.devday': ['Dev Day', 'Dev Day'],
  'dfx.devday.d': [
    "Every NPC wears the developer's photo on their face.",
    '所有 NPC 臉上都貼著開發者的照片。',
  ],
  'dfx.myturn': ['My Turn', '輪到我了'],
  'dfx.myturn.d': [
    'On any map and in any mode every NPC and animal comes for you, and you get an HP bar (200; a headshot takes you down). Down for 3 seconds, then back up.',
    '不管什麼地圖、模式，所有 NPC 和動物都會攻擊你，而且你到哪裡都有血量（200；爆頭直接倒）。倒下 3 秒後原地起來。',
  ],
  'dfx.npcnodie': ['Immortals', '不死之身'],
  'dfx.npcnodie.d': [
    'NPCs cannot die and never pass out: shot in the head, they keep going. Wounds, broken bones and lost limbs still show.',
    'NPC 不會死、也不會昏倒：頭中彈照樣繼續動。傷口、骨折、斷肢照樣看得到。',
  ],
  'dfx.longdark': ['The Long Dark', '漫漫長夜'],
  'dfx.longdark.d': [
    'Night with every lamp off. Only the moon lights the map (your gun light and car headlights still work).',
    '黑夜、所有燈泡都不亮，只剩月光照著地圖（槍上的手電筒、車頭燈還能用）。',
  ],
  'dfx.mirror': ['Mirror World', '鏡像世界'],
  'dfx.mirror.d': [
    'Every map is mirrored left to right. Mouse and A / D are swapped with it, so it plays like a mirrored map.',
    '所有地圖左右相反。滑鼠和 A / D 也跟著反過來，玩起來就是一張鏡像的地圖。',
  ],
  'dfx.fullwhite': ['Full White', '白模'],
  'dfx.fullwhite.d': [
    'The map has no colors, everything is plain white. A pure Quilvane playground.',
    '地圖完全不上色、純白，是個純粹的Quilvane醬樂園。',
  ],
  'dfx.short': ['Tiny Me', '小不點'],
  'dfx.short.d': [
    'You shrink to 0.2x of your height. /dailyfx with a number changes the size.',
    '你縮小成 0.2 倍高。/dailyfx 加數字可以改大小。',
  ],
  'dfx.tall': ['Giant Me', '巨人'],
  'dfx.tall.d': [
    'You grow to 4x your height. /dailyfx with a number changes the size.',
    '你變成 4 倍高。/dailyfx 加數字可以改大小。',
  ],
  'dfx.jump': ['Jump Boost', '跳躍提升'],
  'dfx.jump.d': [
    'You jump 3 times higher. /dailyfx with a number changes it.',
    '跳 3 倍高。/dailyfx 加數字可以改。',
  ],
  'dfx.fast': ['Sprinter', '飛毛腿'],
  'dfx.fast.d': [
    'You move 2x faster. /dailyfx with a number changes it.',
    '移動速度 2 倍。/dailyfx 加數字可以改。',
  ],
  'dfx.noclip': ['No Clip', '穿牆'],
  'dfx.noclip.d': ['Fly through walls.', '可以飛、穿過牆。'],
  'dfx.hpset': ['Tank', '坦克'],
  'dfx.hpset.d': [
    'Your HP is 1000 instead of 200 in scenarios and My Turn (a headshot still takes you down). /dailyfx with a number changes it.',
    '情境和「輪到我了」裡你的血量是 1000 而不是 200（爆頭還是一槍倒）。/dailyfx 加數字可以改。',
  ],
  'dfx.norecoil': ['No Recoil', '無後座力'],
  'dfx.norecoil.d': [
    'Guns do not kick and the spread does not grow while you shoot.',
    '開槍鏡頭不會跳，連射也不會越打越散。',
  ],
  'dfx.explosive': ['Explosive Rounds', '爆炸子彈'],
  'dfx.explosive.d': [
    'Where your bullets stop, a small explosion goes off.',
    '子彈停下來的地方會小小爆炸一下。',
  ],
  'dfx.incendiary': ['Incendiary Rounds', '火焰子彈'],
  'dfx.incendiary.d': [
    'Your bullets set fire to whatever they hit: people catch fire, walls and floors burn for a while.',
    '子彈打到哪裡就燒到哪裡：打到人身上會著火，打到牆、地上會燒一陣子。',
  ],
  'dfx.justword': ['Wallhack Rounds', '子彈穿牆'],
  'dfx.justword.d': ['Your bullets go through walls and doors.', '你的子彈穿過牆和門。'],
  'dfx.fullammo': ['Full Ammo', '無限彈藥'],
  'dfx.fullammo.d': ['Infinite ammo.', '子彈打不完。'],
  'dfx.justcoolframe': ['X-Ray Boxes', '透視'],
  'dfx.justcoolframe.d': [
    'A box around every creature, visible through walls.',
    '所有生物在畫面上框起來，隔著牆也看得到。',
  ],
  'dfx.edance': ['/e dance', '/e dance'],
  'dfx.edance.d': ['Everyone dances, and the vehicles bounce along.', '所有人一起跳舞，車子也跟著彈。'],
  'dfx.autofix': ['Mechanic', '車輛修復者'],
  'dfx.autofix.d': [
    'The vehicle you are in repairs itself every 4 seconds.',
    '你坐著的車每 4 秒自己修好一次。',
  ],
  'dfx.carspeed': ['Overdrive', '飆車'],
  'dfx.carspeed.d': [
    'Vehicles you drive are 3x faster. /dailyfx with a number changes it.',
    '你開的車速度 3 倍。/dailyfx 加數字可以改。',
  ],
  'dfx.creeper': ['Creeper, Aw Man', 'Creeper, Aw Man'],
  'dfx.creeper.d': [
    'Anyone who dies hisses for 2 seconds and then explodes. Chain reactions included.',
    '死掉的人會嘶嘶響 2 秒然後爆炸，會連環炸。',
  ],

  // HP bar
  'fun.hp': ['HP', '血量'],
  'fun.down': ['Down: back up in 3 s', '倒下了：3 秒後起來'],
} as const satisfies Record<string, readonly [string, string]>;
