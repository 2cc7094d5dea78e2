type Position = { lat: number; lng: number };

export type ServiceAreaRole = "pickup" | "dropoff";

export type ServiceAreaZone = {
  id: string;
  areaId: string;
  isActive: boolean;
  /** The zone with the highest number decides. */
  priority: number;
  /** `exclude` closes the zone, everything else opens it. */
  mode: string;
  geometry: { type: "circle"; center: Position; radiusM: number } | { type?: "polygon"; rings: Position[][] };
};

/** Where the platform picks up and delivers, with the texts that the settings show beside the map. */
export type ServiceAreaConfig = {
  areas: {
    id: string;
    label: string;
    displayOrder: number;
    isActive: boolean;
    /** Both when missing. */
    roles?: ServiceAreaRole[];
  }[];
  zones: ServiceAreaZone[];
  rules: { requirePickupInside: boolean; requireDropoffInside: boolean };
  introMessage?: string;
  expandingMessage?: string;
  showExpandingMessage?: boolean;
  viewportFallback?: { center: Position; zoom: number };
  geometryAttribution?: {
    notice: string;
    sourceName: string;
    sourceUrl: string;
    licenseName: string;
    licenseUrl: string;
    dataSourcesUrl?: string;
  };
};

type Point = { latitude: number; longitude: number };

export type StopExclusion = {
  serviceable: boolean;
  reasonCode: "" | "EXCLUDED" | "OUTSIDE_PICKUP" | "OUTSIDE_WAYPOINT" | "OUTSIDE_DROPOFF";
  /** 0 for the pickup, then the stops in their order; null when the whole route is served. */
  failedStopIndex: number | null;
};

/** Finds the first stop of a route that the platform does not serve. */
export function classifyStopExclusion(
  config: ServiceAreaConfig,
  pickup: Point,
  dropoff: Point,
  waypoints: readonly Point[] = [],
): StopExclusion {
  const { requirePickupInside, requireDropoffInside } = config.rules;
  const checksAll = !requirePickupInside && !requireDropoffInside;
  const stops = [
    { point: pickup, role: "pickup", outside: "OUTSIDE_PICKUP" },
    ...waypoints.map((point) => ({ point, role: "dropoff", outside: "OUTSIDE_WAYPOINT" }) as const),
    { point: dropoff, role: "dropoff", outside: "OUTSIDE_DROPOFF" },
  ] as const;

  for (const [index, { point, role, outside }] of stops.entries()) {
    if (!checksAll && !(role === "pickup" ? requirePickupInside : requireDropoffInside)) continue;
    const mode = decidingMode(config, point, role);
    if (mode === "exclude") return { serviceable: false, reasonCode: "EXCLUDED", failedStopIndex: index };
    if (mode === undefined) return { serviceable: false, reasonCode: outside, failedStopIndex: index };
  }
  return { serviceable: true, reasonCode: "", failedStopIndex: null };
}

/** The mode of the zone that decides about a point, or nothing outside every zone. */
function decidingMode({ areas, zones }: ServiceAreaConfig, point: Point, role: ServiceAreaRole): string | undefined {
  if (!isOnEarth(point)) return undefined;
  const areaIds = new Set(
    areas.filter((area) => area.isActive && (area.roles?.includes(role) ?? true)).map((a) => a.id),
  );
  const containing = zones.filter((zone) => zone.isActive && areaIds.has(zone.areaId) && contains(zone, point));
  const isClosed = (zone: ServiceAreaZone) => Number(zone.mode === "exclude");
  return containing.sort((a, b) => b.priority - a.priority || isClosed(b) - isClosed(a))[0]?.mode;
}

/** 0, 0 stands for a place without coordinates. */
function isOnEarth({ latitude, longitude }: Point): boolean {
  return Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 && (latitude !== 0 || longitude !== 0);
}

function contains({ geometry }: ServiceAreaZone, point: Point): boolean {
  if ("radiusM" in geometry) return distanceMeters(geometry.center, point) <= geometry.radiusM;
  // A point in a hole crosses the outlines of both rings and so counts as outside.
  return geometry.rings.filter((ring) => isInsideRing(ring, point)).length % 2 === 1;
}

function isInsideRing(ring: readonly Position[], { latitude, longitude }: Point): boolean {
  let inside = false;
  let previous = ring.at(-1);
  for (const corner of ring) {
    if (previous && corner.lat > latitude !== previous.lat > latitude) {
      const share = (latitude - corner.lat) / (previous.lat - corner.lat);
      if (longitude < corner.lng + share * (previous.lng - corner.lng)) inside = !inside;
    }
    previous = corner;
  }
  return inside;
}

function distanceMeters(from: Position, to: Point): number {
  const radians = Math.PI / 180;
  const halfLat = Math.sin(((to.latitude - from.lat) * radians) / 2);
  const halfLng = Math.sin(((to.longitude - from.lng) * radians) / 2);
  const chord = halfLat ** 2 + Math.cos(from.lat * radians) * Math.cos(to.latitude * radians) * halfLng ** 2;
  return 2 * 6_371_000 * Math.asin(Math.sqrt(chord));
}
