/*
 * Keeps one join code per organization in the backend's key-value store and builds the address
 * that carries it. Reading the link makes a code if none is stored, a reset overwrites it and
 * ending the link deletes the entry, so an earlier code no longer resolves. The reverse lookup
 * finds an entry by its code and takes the organization from the key.
 */
import { randomBytes } from "node:crypto";
import type { Backend } from "../backend";
import { memberWith, type RestRequest, type RestRoute, route } from "./rest-route";

const KEY = "join-link/";

/** The one link with which a fleet's drivers ask to join it. */
export function joinLinkRoutes(backend: Backend): RestRoute[] {
  const { store, origin } = backend;

  const answer = (request: RestRequest, code: string) => {
    const language = request.query.get("locale") === "en" ? "en" : "de";
    return { url: joinAddress(origin, language, code) };
  };

  return [
    route("GET", "/api/fleet/join-link", (request) => {
      const { organizationId } = memberWith(request, "fleetControl");
      return answer(request, String(store.values.get(KEY + organizationId) ?? renew(backend, organizationId)));
    }),
    route("POST", "/api/fleet/join-link/reset", (request) =>
      answer(request, renew(backend, memberWith(request, "fleetControl").organizationId)),
    ),
  ];
}

/** Where somebody chooses a workspace, with what he was sent filled in. */
export const joinAddress = (origin: string, language: "de" | "en", reference: string): string =>
  `${origin}/${language}/account-select?mode=select&join=${reference}`;

function renew({ store }: Backend, organizationId: string): string {
  // Nine bytes make exactly twelve base64url characters without padding, so the code fits into a
  // query parameter unescaped.
  const code = randomBytes(9).toString("base64url");
  store.values.set(KEY + organizationId, code);
  return code;
}

export const endJoinLink = ({ store }: Backend, organizationId: string): boolean =>
  store.values.delete(KEY + organizationId);

/** The fleet to which a join code leads. */
export function fleetOfJoinCode({ store }: Pick<Backend, "store">, code: string): string | undefined {
  // The key is the prefix plus the id, so "join-link/org-lahn" yields "org-lahn".
  for (const [key, value] of store.values) if (key.startsWith(KEY) && value === code) return key.slice(KEY.length);
  return undefined;
}
