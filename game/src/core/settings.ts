// settings.ts: every live tunable of the game, data only.

/** What happens where one of the player's bullets stops. */
export type BulletFx = 'none' | 'explosive' | 'incendiary';

/**
 * The live settings. Systems read a field at the moment they need it, so a change takes effect at once;
 * fields marked "at build" are read when their system is built. SI units; "x" is a multiplier with 1 as
 * the normal behaviour, "share" a fraction 0..1. Fields marked (P) belong to the preferences, which
 * overwrite them whenever they are applied. Nothing here is ever stored.
 */
export const S = {
  /** World time and the physics loop. */
  sim: {
    timeScale: 1, // x, world time only: player input, cameras and tools keep real time
    slowMo: false,
    slowScale: 0.5, // x, world time while slowMo is on
    physicsHz: 120, // Hz, the fixed physics step is 1 / physicsHz; at build
    iterations: 6, // constraint iterations per step; with body.ragdollV2 substeps per step, 1..16
    maxSubsteps: 4, // physics steps per frame at most; time beyond them is dropped
    renderInterp: true, // bodies are drawn between the last two physics steps
    physiologyScale: 1, // x, bleeding, clotting, oxygen and brain timers
    paused: false, // the world stands still, the player and the menus go on
  },

  /** The first-person controller. */
  player: {
    height: 1.72, // m, collision cylinder
    eyeHeight: 1.62, // m, standing
    radius: 0.3, // m, collision cylinder
    walkSpeed: 3.2, // m/s
    sprintSpeed: 6.0, // m/s
    crouchSpeed: 1.6, // m/s
    accel: 14, // 1/s, approach to the wanted velocity on the ground
    airAccel: 3, // 1/s, the same in the air
    jumpSpeed: 4.6, // m/s
    gravity: 9.81, // m/s2, x debug.gravity
    fov: 62, // deg, vertical
    sensitivity: 0.0022, // rad per mouse count (P)
    bobAmount: 1, // x, bob of head and held gun
    scrollSens: 1, // x, continuous scrolling (P)
    invertScroll: false, // (P)
    touchLook: 1, // x, look drag of the touch controls (P)
    bodycam: false, // chest camera and free aim (P: always off)
    body: false, // draws the player's own body
    bulletCam: 0.5, // share of sniper hits that the camera follows (P)
  },

  /** The pistol's gun profile; bulletMass, penetrationCm, boneCostCm and impactScale also serve every hit. */
  weapon: {
    magSize: 17, // rounds
    reloadTime: 1.6, // s
    rpm: 450, // rounds/min
    muzzleVelocity: 375, // m/s
    bulletMass: 0.008, // kg, also of any hit that brings none
    penetrationCm: 62, // cm of soft tissue, also of any hit that brings none
    boneCostCm: 11, // cm of that budget for a long bone, also of any shot that brings none
    impactScale: 3, // x, push of every bullet hit on a body; 1 is true momentum
    spreadHip: 1.2, // deg, radius of the cone at rest
    spreadAds: 0.12, // deg, the same while aiming
    spreadPerShot: 0.8, // deg
    spreadRecover: 6.0, // deg/s
    recoilKickUp: 2.2, // deg
    recoilKickSide: 0.8, // deg
    recoilPunchBack: 0.14, // m, camera push
    slideTravel: 1.0, // model units
    slideTime: 0.11, // s
    adsTime: 0.13, // s
    viewScale: 0.16, // x, model size in the first-person scene; at build
    viewFov: 58, // deg, camera that draws held tools
    viewDistance: 0.8, // m, hip pose; at build
    adsDistance: 0.6, // m, rear sight to eye; at build
    sprintTilt: 0.42, // rad; at build
    sprintLower: 0.55, // x; at build
  },

  /** The drag tool's hold on a body, also that of wand ropes and door pulls. */
  drag: {
    stiffness: 900, // 1/s2
    damping: 60, // 1/s
    maxForce: 2600, // N, rewritten by the drag tool with its power level
    minDist: 0.6, // m from the eye
    maxDist: 4.5, // m from the eye
    throwSpeed: 7, // m/s
    anchor: 0.3, // share of its body piece's mass that the held particle counts at least
  },

  /** Ragdoll solver, muscles, limp bodies, how people move, and who stands in the lab. */
  body: {
    kp: 520, // 1/s2 per unit of muscle strength
    kd: 34, // 1/s, x sqrt(strength)
    damping: 0.998, // share of velocity kept per physics step
    friction: 0.72, // share of sliding velocity removed per step, particles with muscle strength
    restitution: 0.1, // share; ragdollV2 only
    fractureSplint: 0.01, // share per step by which a broken bone straightens; 0 is fully loose
    pelvisFix: true, // the pelvis can't flip inside out
    chestFix: true, // nor the chest, while pelvisFix is on
    ragdollV2: false, // the alternative small-step solver
    jointDamp: 4, // 1/s, passive joint damping; ragdollV2 only
    jointTone: 6, // 1/s, added for the living, x muscle strength; ragdollV2 only
    supportGate: true, // muscles push only against what the body touches; ragdollV2 only
    ligK: 0.2, // share of a cone or twist violation corrected per substep; ragdollV2 only
    anatomicalJoints: false, // anatomical limits and collision of a body with its own mesh
    // Joints of a body without muscle strength give way to what presses them, and one that is held stops swinging. That a
    // limp body only loses energy, and rubs and doesn't bounce, no longer depends on it.
    corpsePhysics: false,
    v1008: true, // the current ragdoll and corpse behaviour; off is the earlier one
    euphoria: true, // active reflexes: stagger, catch a fall, writhe
    newOpt: false, // six solver refinements together
    limpFade: 0.15, // s, fading of muscle strength at death or fainting
    muStatic: 0.75, // Coulomb friction of limp bodies
    muKinetic: 0.55,
    absorb: 0.5, // share of an impact's energy that may become motion of a limp body's limbs
    muscleDamp: 0.9, // share of relative joint motion removed per step
    limpTone: 1, // share of muscleDamp left without muscle strength
    gravityK: 1, // x, on top of debug.gravity
    lightness: 1, // x, every push on a body
    hitFlinch: 0.55, // share of strength that a hit limb loses for a moment
    balanceLimit: 0.42, // m that the pelvis may stray from the support
    walkSpeed: 1.35, // m/s
    runSpeed: 4.6, // m/s
    crawlSpeed: 0.32, // m/s
    npcCount: 3, // people of a scene reset in the lab
    femaleShare: 0.5, // share of women among placed people (P)
    animalsLarge: 1, // of a scene reset in the lab
    animalsSmall: 2,
  },

  physio: {
    bloodVolume: 5000, // ml, adult of 70 kg; at build of a body
    clotRate: 0.012, // share of a venous bleed that clots per second
    brainO2Reserve: 10, // s of consciousness without perfusion
    brainDeathTime: 300, // s from an empty oxygen store to death
  },

  /** Effects, gore, picture quality and sound levels. */
  fx: {
    blood: true, // shown or not; blood loss goes on either way (P)
    excreta: true, // (P)
    vomit: true, // (P)
    censor: false, // bars over eyes, mosaic over wounds (P)
    npcShadows: false, // (P)
    scopePip: true, // the 4x optic magnifies only inside its lens (P)
    fpsCap: 0, // frames/s, 0 is none (P)
    cavity: true, // open cavities show the inside (P)
    bloodParticles: 2400, // at build
    bloodDry: true, // (P)
    damageFeed: true, // (P)
    bloodDrySpeed: 1, // x
    bloodSmears: true, // (P)
    flies: true, // (P)
    fliesDelay: 50, // s of world time after death
    muzzleFlash: true,
    muzzleLight: true, // point lights of muzzles, explosions and fires
    shells: true,
    tracers: 1, // x, brightness of bullet trails; 0 is none
    screenShake: 1, // x
    shadows: true, // sun and flashlight (P)
    pixelRatio: 1, // upper limit of render pixels per layout pixel (P)
    ssaa: 0, // supersampling factor, 2 or 0 for off (P)
    dynRes: false, // (P)
    dynPR: 0, // pixel ratio that dynamic resolution chose; 0 is the upper limit
    volume: 0.6, // share, sound effects (P)
    uiVolume: 0.6, // share (P)
    musicVolume: 0.5, // share (P)
    reverb: 1, // x
    echo: 1, // x
    screams: false, // (P)
    coughs: false, // (P)
    audioLite: false, // cheaper sound; at build (P)
    dismember: true, // (P)
    skinHoles: true, // (P)
  },

  /** Fights between teams. */
  combat: {
    buddyAid: false, // team-mates rescue and treat their wounded (P)
    noQuarter: false, // fighters go on against those who can no longer resist (P)
  },

  course: {
    npcs: true, // a scene reset in the lab also places the people of the test course
  },

  xray: {
    skinOpacity: 0.12, // share
    showBones: true,
    showOrgans: true,
    showVessels: true,
    showNerves: true,
    showVitals: true,
    pulse: true, // arteries and heart follow the heartbeat (P)
  },

  /** Debug aids and fun flags. */
  debug: {
    infiniteAmmo: false,
    godMode: false, // creatures can't die
    hpSet: 0, // the player's hit points; 0 is the built-in 200
    freezeAI: false,
    showColliders: false,
    showTargets: false, // muscle pose targets
    showStats: false,
    noClip: false,
    showAeb: false, // emergency-braking box of the electric car
    hideUI: false,
    yoxiFreeHeight: false, // lifts the height limits of the custom person
    npcSize: 1, // x, size of people that are spawned
    playerSize: 1, // x, 0.1..5
    playerSpeed: 1, // x, 0.1..5
    carSpeed: 1, // x, acceleration and top speed of the player's car or motorbike, 0.1..5
    eDance: false, // everybody who stands dances
    wallShot: false, // the player's bullets pass through walls
    espBox: false, // frames around creatures, also through walls
    gravity: 1, // x, everything that falls; 0 in space
    planet: 'earth',
    bulletFx: 'none' as BulletFx,
    noRecoil: false,
    jumpBonus: 1, // x, jump height, 0.1..5
    ironNpc: false, // bullets heat people up instead of piercing them
    flimbrot: false, // creatures are drawn upside down
    couple: false, // people come in pairs, holding hands
    rainBlood: false, // blood in rainbow colours
    safehouse: false, // everybody is a zombie
    steve: false, // ordinary people wear diamond helmets and chainmail
    devDay: false, // ordinary people wear the developer's face
    myTurn: false, // everybody fights the player
    longDark: false, // lamps out, night
    mirror: false, // picture and controls swap left and right
    fullWhite: false, // plain white map
    creeper: false, // the dead explode, once
    autoFix: false, // the player's vehicle repairs itself
  },

  /** The camera for filming. */
  trailer: {
    speed: 4, // m/s
    inertia: 0.5, // share, 0 is immediate
    stabilize: 0.6, // share, smoothing of looking around
    zoomSmooth: 0.6, // share
    bank: 0.4, // x, roll into turns
    lookSens: 0.7, // x player.sensitivity
    fov: 50, // deg
    hideUI: true, // while filming
  },
};
