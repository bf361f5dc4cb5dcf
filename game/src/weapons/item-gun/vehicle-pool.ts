// vehicle-pool.ts: the vehicles that the item launcher fires. There are twelve at most: then the oldest flies again.

import type { Car } from '../../cars/car';
import { oneOf, pick } from '../../core/random';
import type { Game } from '../../game';
import type { VehicleKind } from '../../world/course';
import { CAR_COLORS, RIMS } from '../../world/street/car-colours';

export interface VehicleLooks {
  readonly kind: VehicleKind;
  readonly color: number;
  readonly rim: number;
}

/**
 * Has a vehicle made while the game goes on. `then`: it can be shown, and nobody has seen it yet; null where making it
 * failed.
 */
export type MakeVehicle = (looks: VehicleLooks, then: (car: Car | null) => void) => void;

const MAX_V = 12;
const VEH: readonly (readonly [VehicleKind, number])[] = [
  ['sedan', 3],
  ['ev', 3],
  ['moto', 2],
  ['bus', 1],
];

export class VehiclePool {
  readonly cars: Car[] = []; // that were launched, the latest last
  private readonly ready = new Map<VehicleKind, Car>(); // made, but not in the game
  private kind = pick(VEH); // of the next one
  private making = false;
  private broken = false; // none can be made: the next would fail, too

  constructor(
    private readonly game: Game,
    private readonly make: MakeVehicle,
  ) {}

  get full(): boolean {
    return this.cars.length >= MAX_V;
  }

  /** Whether `next` can tell. */
  get isReady(): boolean {
    return this.full || this.broken || this.ready.has(this.kind);
  }

  /** Has the next one made, which takes some frames: as long as one may be asked for. */
  prepare(): void {
    const { kind } = this;
    if (this.isReady || this.making) return;
    this.making = true;
    this.make({ kind, color: oneOf(CAR_COLORS), rim: oneOf(RIMS) }, (car) => {
      this.making = false;
      this.broken = !car;
      if (!car) return;
      car.fixedPaint = true;
      this.ready.set(kind, car);
    });
  }

  /** The one that would be launched now. Null: all are in use, or none can be made. */
  next(): Car | null {
    if (!this.full) return this.ready.get(this.kind) ?? null;
    return this.cars.find((car) => !isUsed(this.game, car)) ?? null;
  }

  /** There is no room for it: perhaps there is for another kind. */
  refuse(): void {
    this.kind = pick(VEH);
  }

  /** It leaves now. Whether it has flown before. */
  take(car: Car): boolean {
    const { cars, ready, game } = this;
    const i = cars.indexOf(car);
    if (i < 0) {
      ready.delete(this.kind);
      this.kind = pick(VEH);
      game.cars.push(car);
    } else {
      cars.splice(i, 1);
      car.paint(oneOf(CAR_COLORS));
    }
    cars.push(car);
    return i >= 0;
  }
}

function isUsed({ player, chip }: Game, car: Car): boolean {
  const { riders, aboard, driver, npcDrive, cabinP, hoist } = car;
  return (
    player.vehicle === car ||
    chip?.car === car ||
    driver !== null ||
    hoist !== null ||
    npcDrive ||
    cabinP ||
    riders.length + aboard.length > 0
  );
}
