// kinds.ts: what loose things weigh, and how they bounce and slide. Their sizes come from their templates.

export interface LooseKind {
  mass: number; // kg
  bounce: number; // restitution
  friction: number;
  round?: boolean; // about its own Y: it rolls
}

export const KIND: Readonly<Record<string, LooseKind>> = {
  bag: { mass: 7, bounce: 0.15, friction: 0.55 },
  can: { mass: 0.35, bounce: 0.3, friction: 0.4, round: true },
  cup: { mass: 0.03, bounce: 0.25, friction: 0.4, round: true },
  bottle: { mass: 0.55, bounce: 0.25, friction: 0.4, round: true },
  tray: { mass: 0.4, bounce: 0.2, friction: 0.45 },
  cart: { mass: 55, bounce: 0.1, friction: 0.05 }, // rolls; 0.9 with its brake set
  laptop: { mass: 1.6, bounce: 0.2, friction: 0.45 },
  tablet: { mass: 0.5, bounce: 0.2, friction: 0.4 },
};
