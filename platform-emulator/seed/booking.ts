import { addMinutes, dayAt } from "./days";
import { deliveredSteps, type OrderSeed, type SeedWorld, seedOrder } from "./order-builder";
import type { Site } from "./sites";

/** Short ways to say when and where many orders go. */
export type Booking = ReturnType<typeof createBooking>;

const TYPES_BY_NEED = ["small-van", "long-van", "long-van", "box-van", "box-van", "truck-7-5"];

export function createBooking(world: SeedWorld) {
  const { now, random } = world;
  /** A working hour, so many days from today. */
  const workday = (days: number) => dayAt(now, days, random.int(7, 16), random.pick([0, 15, 30, 45]));
  return {
    /** Files so many orders, each as the function says; most are booked a day or two ahead. */
    book: (count: number, make: (index: number) => Omit<OrderSeed, "bookedAt"> & { bookedAt?: Date }) => {
      for (let index = 0; index < count; index += 1) {
        const seed = make(index);
        seedOrder(world, { bookedAt: addMinutes(seed.pickupAt, -60 * random.int(3, 70)), ...seed });
      }
    },
    between: (sites: readonly Site[], others = sites): [Site, Site, ...Site[]] => {
      const from = random.pick(sites);
      return [from, random.pick(others.filter(({ name }) => name !== from.name))];
    },
    workday,
    past: () => workday(-random.int(1, 60)),
    delivered: (pickupAt: Date, stops = 2) => deliveredSteps(pickupAt, stops, random),
    anyType: () => random.pick(TYPES_BY_NEED),
  };
}
