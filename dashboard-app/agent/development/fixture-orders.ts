/*
 * Turns a fixed table of five orders into order objects dated one day after the setting's now,
 * each still without a driver. The chats pick orders and drivers from here by position, so the
 * sequence of both lists counts.
 */
import type { FixtureSetting } from "./fixture-setting";

/** The orders of tomorrow: reference, pickup, drop-off and the hour of the pickup. */
const ORDERS = [
  ["RT-2041", "Lindenallee 12, 50968 Köln", "Hafenweg 3, 53117 Bonn", "08:00"],
  ["RT-2042", "Am Sonnfeld 8, 51373 Leverkusen", "Kanalstraße 21, 47053 Duisburg", "09:30"],
  ["RT-2043", "Mühlengrund 5, 40213 Düsseldorf", "Ringweg 14, 45127 Essen", "11:00"],
  ["RT-2044", "Werkstraße 30, 41460 Neuss", "Talblick 2, 42103 Wuppertal", "13:15"],
  ["RT-2045", "Brückenhof 9, 50667 Köln", "Marktgasse 17, 52062 Aachen", "15:00"],
] as const;

export const FIXTURE_DRIVERS = [
  { id: "driver-anton", name: "Anton Weber" },
  { id: "driver-leyla", name: "Leyla Sander" },
  { id: "driver-jonas", name: "Jonas Rieck" },
] as const;

/**
 * RT-2041 becomes order-rt-2041.
 */
export const orderId = (reference: string) => `order-${reference.toLowerCase()}`;

/**
 * With now on 4 March 2026 the first pickup reads 2026-03-05T08:00, with no offset.
 */
export const fixtureOrders = ({ day }: Pick<FixtureSetting, "day">) =>
  ORDERS.map(([reference, pickupAddress, dropoffAddress, time]) => ({
    id: orderId(reference),
    reference,
    pickupAddress,
    dropoffAddress,
    scheduledTime: `${day(1)}T${time}`,
    assignedDriverId: null,
  }));
