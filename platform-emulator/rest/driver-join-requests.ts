/*
 * Lets fleets see drivers who look for work, make them an offer, write to them and let them go.
 * One record per driver lies in store.values, and its status and fleetId together say who may act.
 * Accepting moves an open request to in_review under one fleet; releasing, or the closing of that
 * fleet, opens it again. Routes that change a request go through `change`, which stores it and
 * publishes an event, while the listing goes through `describe`, which hides what belongs to the
 * driver or another fleet.
 */
import { randomUUID } from "node:crypto";
import type { z } from "zod";
import { fleetJoinOfferSchema, REST_BODY_SCHEMAS } from "#sdk/forms";
import { buildFleetJoinTopic } from "#sdk/gateway";
import { languageOf } from "../auth/user-language";
import type { Backend } from "../backend";
import {
  memberWith,
  notFound,
  RestRefusal,
  type RestRequest,
  type RestRoute,
  route,
  routeWithBody,
} from "./rest-route";

type Offer = z.output<typeof fleetJoinOfferSchema>;

/** A driver who looks for a fleet, as the platform keeps him. */
export type DriverJoinRequest = {
  id: string;
  /**
   * Both pending and reopened mean that a fleet may make an offer. The code here sets reopened and
   * in_review, and only reads confirmed.
   */
  status: "pending" | "reopened" | "in_review" | "withdrawn" | "confirmed";
  createdAt: string;
  updatedAt: string;
  driver: { name: string; email: string; phone: string };
  profile: { city: string; postalCode: string; country: string; distanceKm: number | null };
  screening: {
    employmentTypes: Offer["employmentType"][];
    licenseClasses: string[];
    licenseSince: number | null;
    trainingCompleted: boolean;
  };
  /** The fleet that talks to him, or that he has joined. */
  fleetId: string | null;
  /**
   * Can be null even in in_review: the fleet then holds the driver without having made an offer,
   * and may still make one.
   */
  offer: Offer | null;
  /** Fleets that have let him go, or that he has declined. */
  dismissedBy: string[];
  messages: { id: string; author: "fleet" | "driver" | "system"; message: string; createdAt: string }[];
};

export const DRIVER_JOIN_REQUEST_KEY = "driver-join-request/";

/** Lets drivers look on to whom a fleet talks that has closed. */
export function endJoinOffers({ store, clock }: Backend, fleetId: string): void {
  for (const [key, value] of store.values) {
    if (!key.startsWith(DRIVER_JOIN_REQUEST_KEY)) continue;
    const request = value as DriverJoinRequest;
    // Drivers who have already joined are confirmed and stay as they are; only talks still under
    // way are ended.
    if (request.status !== "in_review" || request.fleetId !== fleetId) continue;
    // Offer and messages go, so that the next fleet does not inherit them. Unlike a release, this
    // leaves dismissedBy alone, for nobody has turned anybody down.
    const reopened = { status: "reopened", fleetId: null, offer: null, messages: [] };
    store.values.set(key, { ...request, ...reopened, updatedAt: clock.now().toISOString() });
  }
}

/** Drivers who look for a fleet, and the offers that fleets make them. */
export function driverJoinRequestRoutes(backend: Backend): RestRoute[] {
  const { store, clock, accounts, events } = backend;
  const now = () => clock.now().toISOString();
  const isOpen = ({ status }: DriverJoinRequest) => status === "pending" || status === "reopened";

  const find = (id = "") => {
    const found = store.values.get(DRIVER_JOIN_REQUEST_KEY + id) as DriverJoinRequest | undefined;
    if (!found) throw notFound("join request");
    return found;
  };

  // Checks the caller's right and returns his fleet in one go, so the routes below that call it
  // need no check of their own.
  const recruiter = (request: Pick<RestRequest, "caller">) => memberWith(request, "fleetAdministration").organizationId;

  /** Whom the fleet talks to; others are refused, for they are gone for it. */
  const findHeld = (request: Pick<RestRequest, "caller" | "params">) => {
    // The right is checked before the lookup, so a caller without it does not learn whether the
    // request exists.
    const fleetId = recruiter(request);
    const found = find(request.params.id);
    if (found.fleetId !== fleetId) throw new RestRefusal(409, "join_request_unavailable", "another fleet is talking");
    return found;
  };

  // Stores a changed copy and tells the acting fleet. The fleetId is passed apart from the fields
  // because a release sets the stored one to null, while the event must still reach the fleet that
  // released him. updatedAt comes last, so no field passed in can override it.
  function change(request: DriverJoinRequest, fields: Partial<DriverJoinRequest>, fleetId: string) {
    store.values.set(DRIVER_JOIN_REQUEST_KEY + request.id, { ...request, ...fields, updatedAt: now() });
    events.publish(buildFleetJoinTopic(fleetId), { requestId: request.id });
    return { success: true };
  }

  /** He has been told that he will hear as soon as an offer arrives. */
  function tellOfOffer({ driver: { email } }: DriverJoinRequest, fleetId: string): void {
    // The account is found by email, as the request holds no user id; subject and link both follow
    // that user's language.
    const language = languageOf(accounts.user.find((row) => row.email === email));
    const fleet = String(accounts.organization.find(({ id }) => id === fleetId)?.name ?? "");
    const subject = { de: `${fleet} macht Ihnen ein Angebot`, en: `${fleet} makes you an offer` };
    const text = `${backend.origin}/${language}/onboarding/driver`;
    backend.deliver({ to: email, kind: "email", subject: subject[language], text });
  }

  /** The request as one fleet may see it: how to reach the driver it learns when he has joined. */
  function describe(request: DriverJoinRequest, fleetId: string) {
    // dismissedBy and the messages are taken out here so that spreading `fields` cannot leak them:
    // the first would name other fleets, the second has a route of its own.
    const { dismissedBy, messages: _messages, driver, offer, ...fields } = request;
    const isOwn = request.fleetId === fleetId;
    // Being confirmed is not enough: contact details go only to the fleet he joined. For others,
    // and during in_review, email and phone are null.
    const hasJoined = isOwn && request.status === "confirmed";
    return {
      ...fields,
      status: isOpen(request) && dismissedBy.includes(fleetId) ? "dismissed" : request.status,
      driver: hasJoined ? driver : { name: driver.name, email: null, phone: null },
      // Which other fleet it is stays between it and the driver.
      fleetId: isOwn ? fleetId : request.fleetId && "another",
      offer: isOwn ? offer : null,
    };
  }

  return [
    route("GET", "/api/fleet/drivers/join-requests", (request) => {
      const fleetId = recruiter(request);
      // store.values holds records of many kinds, so the key prefix has to be tested before a
      // value is taken for a join request.
      const requests = [...store.values].flatMap(([key, value]) =>
        key.startsWith(DRIVER_JOIN_REQUEST_KEY) ? (value as DriverJoinRequest) : [],
      );
      return {
        joinRequests: requests.map((entry) => describe(entry, fleetId)),
        searchOrigin: store.values.get(`search-origin/${fleetId}`) ?? null,
        success: true,
      };
    }),

    routeWithBody("PATCH", "/api/fleet/drivers/join-requests/{id}/accept", fleetJoinOfferSchema, (request) => {
      const fleetId = recruiter(request);
      const found = find(request.params.id);
      // A fleet that holds the driver without an offer may still make its first one. Once an offer
      // stands, a second accept by the same fleet fails: the request is neither reserved in this
      // sense nor open.
      const isReserved = found.status === "in_review" && found.fleetId === fleetId && !found.offer;
      // A dismissal lasts: a fleet that has let him go is refused here even after the request is
      // open again for others.
      if (!isReserved && (!isOpen(found) || found.dismissedBy.includes(fleetId))) {
        throw new RestRefusal(409, "join_request_unavailable", "the driver is no longer available");
      }
      tellOfOffer(found, fleetId);
      return change(found, { status: "in_review", fleetId, offer: request.body }, fleetId);
    }),

    routeWithBody(
      "PATCH",
      "/api/fleet/drivers/join-requests/{id}/release",
      REST_BODY_SCHEMAS.fleetJoinRequestAction,
      (request) => {
        const found = findHeld(request);
        // A confirmed driver has joined the fleet, so there is nothing left to release.
        if (found.status !== "in_review") throw new RestRefusal(409, "join_request_unavailable", "it is settled");
        const fleetId = recruiter(request);
        // Noting the fleet here makes `describe` show it "dismissed" and makes a later accept
        // fail, while other fleets see "reopened".
        const dismissedBy = [...found.dismissedBy, fleetId];
        return change(found, { status: "reopened", fleetId: null, offer: null, dismissedBy, messages: [] }, fleetId);
      },
    ),

    route("GET", "/api/fleet/drivers/join-requests/{id}/messages", (request) => ({
      messages: findHeld(request).messages,
      success: true,
    })),

    routeWithBody(
      "POST",
      "/api/fleet/drivers/join-requests/{id}/messages",
      REST_BODY_SCHEMAS.fleetJoinRequestMessage,
      (request) => {
        const found = findHeld(request);
        // findHeld lets a fleet through that holds the driver without an offer, so this needs a
        // check of its own.
        if (!found.offer) throw new RestRefusal(409, "offer_required", "the driver has no offer yet");
        const message = { id: randomUUID(), author: "fleet" as const, message: request.body.message, createdAt: now() };
        change(found, { messages: [...found.messages, message] }, recruiter(request));
        return { message, success: true };
      },
    ),
  ];
}
