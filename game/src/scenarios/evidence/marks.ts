// marks.ts: the numbered tent and the ruler that lie beside a weapon on an evidence photo, and nowhere else.

import {
  type BoxGeometry,
  DoubleSide,
  Group,
  Mesh,
  MeshStandardMaterial,
  PlaneGeometry,
  type Texture,
} from 'three';
import { drawnTexture, type Pen } from '../../core/drawn-texture';
import { once } from '../../core/once';

/** To be released after its photo. */
class Mark extends Group {
  constructor(
    private readonly parts: readonly Mesh<PlaneGeometry | BoxGeometry, MeshStandardMaterial>[],
    private readonly picture: Texture | null = null, // its own
  ) {
    super();
    this.add(...parts);
  }

  release(): void {
    for (const { geometry, material } of this.parts) {
      geometry.dispose();
      material.dispose();
    }
    this.picture?.dispose();
  }
}

// ---- the tent: two cards that lean against each other

const CARD = { w: 0.07, h: 0.065 }; // m
const LEAN = 0.36; // rad

const numberOne = once(() =>
  drawnTexture(64, 64, (g) => {
    g.fillStyle = '#f2c81c';
    g.fillRect(0, 0, 64, 64);
    g.fillStyle = '#000';
    g.font = '900 46px Arial, sans-serif';
    g.textAlign = 'center';
    g.textBaseline = 'middle';
    g.fillText('1', 32, 36);
  }),
);

export function evidenceTent(): Mark {
  const cards = [1, -1].map((way) => {
    const look = new MeshStandardMaterial({ map: numberOne(), roughness: 0.6, side: DoubleSide });
    const card = new Mesh(new PlaneGeometry(CARD.w, CARD.h), look);
    card.position.set(0, 0.03, 0.012 * way);
    card.rotation.order = 'YXZ'; // first it leans, then the back one turns round
    card.rotation.set(-LEAN, way > 0 ? 0 : Math.PI, 0);
    return card;
  });
  return new Mark(cards);
}

// ---- the ruler

const PX = 8; // for each cm
const HIGH = 48; // px

/** `length` m, lying along x. */
export function evidenceRuler(length: number): Mark {
  const cm = Math.round(100 * length);
  const width = Math.min(1024, PX * cm);
  const map = drawnTexture(width, HIGH, (g) => drawScale(g, cm, width));
  const look = new MeshStandardMaterial({ map, roughness: 0.7 });
  const strip = new Mesh(new PlaneGeometry(length, 0.035), look);
  strip.rotation.x = -Math.PI / 2;
  return new Mark([strip], map);
}

function drawScale(g: Pen, cm: number, width: number): void {
  g.fillStyle = '#f4f4f0';
  g.fillRect(0, 0, width, HIGH);
  g.fillStyle = '#000';
  g.font = 'bold 16px Arial, sans-serif';
  g.textAlign = 'center';
  for (let i = 0; i <= cm; i++) {
    const x = (i * width) / cm;
    g.fillRect(Math.min(width - 2, x), 0, 2, i % 10 === 0 ? 20 : i % 5 === 0 ? 14 : 8);
    if (i % 10 === 0 && i > 0 && i < cm) g.fillText(String(i), x, 40);
  }
}
