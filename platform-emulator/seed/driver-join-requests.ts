/*
 * Turns a compact table of drivers into join requests and stores each under its own key in the
 * general `values` store. Requests start as pending with no fleet, offer or messages, and a table
 * row may override any of these. The fleet's search origin is stored as well.
 */
import { DRIVER_JOIN_REQUEST_KEY, type DriverJoinRequest } from "../rest/driver-join-requests";
import type { SeedWorld } from "./order-builder";

const DAY_MS = 86_400_000;

/**
 * The optional last element is spread over the finished request, so it may replace any field.
 */
type Seeker = [
  name: string,
  place: string,
  distanceKm: number | null,
  screening: [
    employmentTypes: DriverJoinRequest["screening"]["employmentTypes"],
    licenseClasses: string,
    licenseSince: number | null,
  ],
  state?: Partial<DriverJoinRequest>,
];

const fleetId = "org-rheinland";

/**
 * The position gives the id, the age and the phone number, so new rows belong at the end.
 */
const SEEKERS: Seeker[] = [
  ["Murat Celik", "50825 Köln", 0.7, [["full_time"], "B BE C1", 2011]],
  ["Svenja Holt", "51063 Köln", 6, [["part_time", "minijob"], "B", 2018]],
  ["Paul Adamczyk", "40217 Düsseldorf", 38, [["subcontractor", "full_time"], "B BE C1 C1E C CE", 2004]],
  ["Hanna Wirtz", "53111 Bonn", 27, [["minijob"], "", null]],
  [
    "Carlos Medina",
    "51373 Leverkusen",
    14,
    [["full_time"], "B C1", 2015],
    {
      status: "in_review",
      fleetId,
      offer: {
        employmentType: "full_time",
        compensation: "18,50 € pro Stunde",
        vehicleProvided: true,
        message: "Start zum Monatsanfang, Depot Köln-Ehrenfeld.",
      },
    },
  ],
  ["Ines Kolb", "52062 Aachen", 70, [["part_time"], "B BE", 2009], { status: "in_review", fleetId: "org-lahn" }],
  ["Timo Reuter", "50667 Köln", 3, [["full_time"], "B", 2020], { status: "withdrawn" }],
];

/** Drivers around Cologne who look for a fleet. */
export function seedDriverJoinRequests({ store, now }: SeedWorld): void {
  store.values.set(`search-origin/${fleetId}`, { postalCode: "50823", locality: "Köln", located: true });
  SEEKERS.forEach(([name, place, distanceKm, [employmentTypes, classes, licenseSince], state], index) => {
    const id = `seeker-${index + 1}`;
    // Splits at spaces and takes the first two parts, so a town's name must be a single word.
    const [postalCode = "", city = ""] = place.split(" ");
    // The first seeker asked one day ago, the seventh seven days ago.
    const createdAt = new Date(now.getTime() - (index + 1) * DAY_MS).toISOString();
    const email = `${name.toLowerCase().replace(" ", ".")}@trovela.example`;
    // Splitting empty license classes gives one empty string, which `filter(Boolean)` removes, so
    // that seeker ends up with an empty list. Training is open for indexes 2 and 5.
    const request: DriverJoinRequest = {
      id,
      status: "pending",
      createdAt,
      updatedAt: createdAt,
      driver: { name, email, phone: `+4922155502${String(index + 1).padStart(3, "0")}` },
      profile: { city, postalCode, country: "DE", distanceKm },
      screening: {
        employmentTypes,
        licenseClasses: classes.split(" ").filter(Boolean),
        licenseSince,
        trainingCompleted: index % 3 !== 2,
      },
      fleetId: null,
      offer: null,
      dismissedBy: [],
      messages: [],
      ...state,
    };
    // Checked after the spread, since the offer arrives through `state`.
    if (request.offer) {
      const answer = "Danke für das Angebot. Kann ich mir das Depot vorher ansehen?";
      request.messages = [{ id: `${id}-1`, author: "driver", message: answer, createdAt }];
    }
    store.values.set(DRIVER_JOIN_REQUEST_KEY + id, request);
  });
}
