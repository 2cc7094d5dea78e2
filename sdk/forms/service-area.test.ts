/*
 * Runs whole routes through classifyStopExclusion on one small map and checks which stop fails
 * first and why. The map has an open square with a closed circle in it, a square with a hole for
 * deliveries, and a switched-off zone beneath them all. Each row's rules are laid over a config
 * that demands neither end, which makes the classifier check every stop.
 */
import { expect, it } from "vitest";
import { classifyStopExclusion, type ServiceAreaConfig, type ServiceAreaZone } from "./service-area";

/**
 * Corners run anticlockwise from the south-west without repeating the first, since the ring test
 * joins the last corner to it.
 */
const square = (west: number, south: number, size: number) => [
  { lat: south, lng: west },
  { lat: south, lng: west + size },
  { lat: south + size, lng: west + size },
  { lat: south + size, lng: west },
];
const zone = (change: Partial<ServiceAreaZone>): ServiceAreaZone => ({
  id: "z",
  areaId: "berlin",
  isActive: true,
  priority: 1,
  mode: "include",
  geometry: { rings: [square(13, 52, 1)] },
  ...change,
});
const config: ServiceAreaConfig = {
  areas: [
    { id: "berlin", label: "Berlin", displayOrder: 1, isActive: true },
    { id: "harbour", label: "Hafen", displayOrder: 2, isActive: true, roles: ["dropoff"] },
  ],
  zones: [
    zone({}),
    zone({ mode: "exclude", geometry: { type: "circle", center: { lat: 52.5, lng: 13.5 }, radiusM: 1000 } }),
    zone({ areaId: "harbour", geometry: { rings: [square(10, 53, 1), square(10.4, 53.4, 0.2)] } }),
    zone({ isActive: false, geometry: { rings: [square(0, 0, 60)] } }),
  ],
  rules: { requirePickupInside: false, requireDropoffInside: false },
};

const berlin = { latitude: 52.2, longitude: 13.2 };
/**
 * About 556 m north of the circle's centre (0.005 degrees of latitude), so within its 1000 m.
 */
const closed = { latitude: 52.505, longitude: 13.5 };
const harbour = { latitude: 53.1, longitude: 10.1 };
const harbourHole = { latitude: 53.5, longitude: 10.5 };
/**
 * Lies in the switched-off zone alone, so it would be served if inactive zones counted.
 */
const munich = { latitude: 48.1, longitude: 11.5 };

it.each([
  { name: "all inside", route: [berlin, harbour], result: ["", null] },
  { name: "pickup outside", route: [munich, berlin], result: ["OUTSIDE_PICKUP", 0] },
  { name: "an area for deliveries only", route: [harbour, berlin], result: ["OUTSIDE_PICKUP", 0] },
  { name: "a closed zone of the same priority", route: [berlin, closed, berlin], result: ["EXCLUDED", 1] },
  { name: "second stop outside", route: [berlin, berlin, munich, berlin], result: ["OUTSIDE_WAYPOINT", 2] },
  { name: "a hole in a zone", route: [berlin, berlin, harbourHole], result: ["OUTSIDE_DROPOFF", 2] },
  { name: "no coordinates", route: [berlin, { latitude: 0, longitude: 0 }], result: ["OUTSIDE_DROPOFF", 1] },
  {
    name: "only deliveries checked",
    route: [munich, berlin],
    rules: { requireDropoffInside: true },
    result: ["", null],
  },
  { name: "only pickups checked", route: [berlin, munich], rules: { requirePickupInside: true }, result: ["", null] },
])("$name: $result", ({ route, rules, result }) => {
  const [pickup = munich, ...others] = route;
  // Taking off the last stop leaves the waypoints in others. The munich defaults only satisfy the
  // types, as each row has at least two stops.
  const dropoff = others.pop() ?? munich;
  const answer = classifyStopExclusion({ ...config, rules: { ...config.rules, ...rules } }, pickup, dropoff, others);
  expect([answer.reasonCode, answer.failedStopIndex, answer.serviceable]).toEqual([...result, result[1] === null]);
});

// Priority is compared first; closing wins only between zones of equal priority.
it("lets a higher priority open a closed zone", () => {
  const opened = { ...config, zones: [...config.zones, zone({ priority: 2 })] };
  expect(classifyStopExclusion(opened, closed, berlin).serviceable).toBe(true);
});
