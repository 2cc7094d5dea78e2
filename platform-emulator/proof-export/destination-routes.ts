/*
 * Lets a fleet manage the destinations of its proofs of delivery over REST: create, change, test,
 * replay and connect them. Each handler first checks the caller's permission and, where one
 * destination is meant, looks it up within his organization. Changes are written as a merged copy,
 * and destinations leave through shown, which takes the secrets out. An SFTP destination stays
 * paused until a test has confirmed the server's key; changing host or port asks for that test
 * again.
 */
import { createHash, randomUUID } from "node:crypto";
import type { JsonObject } from "@bufbuild/protobuf";
import { z } from "zod";
import {
  podDestinationUpdateSchema,
  podDestinationWebCreateSchema,
  podReplaySchema,
  podSubscriptionSchema,
} from "#sdk/forms";
import type { Backend } from "../backend";
import {
  memberWith,
  notFound,
  RestRefusal,
  type RestRequest,
  type RestRoute,
  route,
  routeWithBody,
} from "../rest/rest-route";
import {
  type Destination,
  destinationsOf,
  keepDestination,
  proofEventsOf,
  removeDestination,
  sendProof,
  subscription,
} from "./destinations";

const PATH = "/api/pod/destinations";
/**
 * The twentieth can still be created; with twenty in place the next is refused with 409.
 */
const MAX_DESTINATIONS = 20;

/**
 * Matched by exact name and only at the top level of a config. A new credential field must be
 * added here, or it stays in the config that replies contain.
 */
const SECRETS = new Set([
  "signingSecret",
  "accessKeyId",
  "secretAccessKey",
  "privateKey",
  "privateKeyPassphrase",
  "serviceAccountJson",
  "accountKey",
  "sasToken",
  "password",
  "clientSecret",
  "accessToken",
  "oauthClientSecret",
]);

type Config = JsonObject;

/**
 * Parts a config by field name: host and password together become a config with host and secrets
 * with password. Neither result shares its top level with the input.
 */
function split(config: Config): { config: Config; secrets: Config } {
  const entries = Object.entries(config);
  const isSecret = ([name]: [string, unknown]) => SECRETS.has(name);
  return {
    config: Object.fromEntries(entries.filter((entry) => !isSecret(entry))),
    secrets: Object.fromEntries(entries.filter(isSecret)),
  };
}

/** The key that a server shows; it stays the same as long as the server does. */
const hostKeyOf = ({ host = "", port = 22 }: Config) =>
  `SHA256:${createHash("sha256").update(`${host}:${port}`).digest("base64").replace(/=+$/, "")}`;

/** Where a fleet wants its proofs of delivery. */
export function podDestinationRoutes(backend: Backend): RestRoute[] {
  const { clock } = backend;
  // Taken from the platform's clock, so the times follow when a test advances it.
  const now = () => clock.now().toISOString();

  // Searches only the caller's organization, so the id of another fleet's destination gives the
  // same answer as one that does not exist.
  const find = (request: RestRequest<unknown>, permission: "fleetControl" | "fleetAdministration") => {
    const { organizationId } = memberWith(request, permission);
    const destination = destinationsOf(backend, organizationId).find(({ id }) => id === request.params.id);
    if (!destination) throw notFound("destination");
    return destination;
  };

  // Drops the secrets and adds what the caller may do. Anything that returns a destination must
  // pass through here, or the secrets go out with it.
  function shown({ secrets: _, ...destination }: Destination, request: RestRequest<unknown>) {
    const mayEdit = request.caller?.roles.some((role) => ["owner", "admin", "fleet_manager"].includes(role)) ?? false;
    // A destination kept by the platform cannot be edited, deleted or tested, but its proofs can
    // be replayed and its subscription switched.
    const canEdit = mayEdit && !destination.isSystem;
    const capabilities = {
      canDelete: canEdit,
      canEdit,
      canReplay: mayEdit,
      canTest: canEdit,
      canToggleSubscription: mayEdit,
    };
    return { ...destination, capabilities };
  }

  // Stores a copy and leaves the given object as it was. The merge is shallow: a config in the
  // changes replaces the old one entirely, so callers spread the old fields in themselves.
  const change = (destination: Destination, changes: Partial<Destination>) => {
    const changed = { ...destination, ...changes, updatedAt: now() };
    keepDestination(backend, changed);
    return changed;
  };

  return [
    route("GET", PATH, (request) => {
      // Reading the list needs fleetControl; the other routes here ask for fleetAdministration.
      const { organizationId } = memberWith(request, "fleetControl");
      return {
        success: true,
        destinations: destinationsOf(backend, organizationId).map((entry) => shown(entry, request)),
      };
    }),

    routeWithBody("POST", PATH, podDestinationWebCreateSchema, (request) => {
      const { organizationId } = memberWith(request, "fleetAdministration");
      if (destinationsOf(backend, organizationId).length >= MAX_DESTINATIONS) {
        throw new RestRefusal(409, "limit_reached", "there are too many destinations");
      }
      const { type, name, status = "active", maxAttempts = 8, config: sent } = request.body;
      // Separated before anything is stored, so that config never holds a credential from the list
      // above.
      const { config, secrets } = split(sent as Config);
      if (type === "sftp" && config.authMode === "generated_key") {
        // A random text in the shape of a public key, with no key pair behind it.
        config.publicKey = `ssh-ed25519 ${Buffer.from(randomUUID()).toString("base64")} trovela`;
      }
      // Starts with one subscription, the one that the subscriptions route changes later.
      const destination: Destination = {
        id: randomUUID(),
        organizationId,
        name,
        type,
        // Nothing goes to a server that nobody has confirmed.
        status: type === "sftp" ? "paused" : status,
        config,
        secrets,
        isSystem: false,
        lastVerifiedAt: null,
        maxAttempts,
        createdAt: now(),
        updatedAt: now(),
        subscriptions: [subscription(now())],
      };
      keepDestination(backend, destination);
      return { success: true, destination: shown(destination, request) };
    }),

    routeWithBody("PATCH", `${PATH}/{id}`, podDestinationUpdateSchema, (request) => {
      const destination = find(request, "fleetAdministration");
      if (destination.isSystem) throw new RestRefusal(403, "read_only", "the platform keeps this destination");
      const { config: sent, ...fields } = request.body;
      // Fields left undefined must go, because the spread in change would otherwise overwrite
      // stored values with undefined.
      const changes: Partial<Destination> = Object.fromEntries(
        Object.entries(fields).filter(([, value]) => value !== undefined),
      );
      if (sent) {
        // The config that is sent replaces the old one, while secrets are laid over the stored
        // ones. A client never gets secrets back, so it can leave out those that should stay.
        const { config, secrets } = split(sent as Config);
        const { publicKey, hostKeySha256, hostKeyConfirmed } = destination.config;
        // Keeps the DocuWare sign-in across a new config. For other types this is false, and
        // spreading false adds nothing.
        const connection = destination.type === "docuware" && { connected: destination.config.connected ?? false };
        // Compares host and port through the key made from them. A missing port equals 22, but
        // 2222 is another server. A config sent without its host counts as another server too.
        const isSameServer = hostKeyOf(config) === hostKeyOf(destination.config);
        // The public key belongs to the destination and survives a move; the confirmation belongs
        // to the server and does not.
        const kept = { publicKey, ...(isSameServer && { hostKeySha256, hostKeyConfirmed }) };
        Object.assign(changes, {
          config: { ...(destination.type === "sftp" ? kept : connection), ...config },
          secrets: { ...destination.secrets, ...secrets },
        });
      }
      // Judged by the merged result, so it catches both ways: activating an unconfirmed server,
      // and moving an active destination to a new host.
      const { type, status, config } = { ...destination, ...changes };
      // Nothing goes to a server that nobody has confirmed.
      if (type === "sftp" && status === "active" && config.hostKeyConfirmed !== true) changes.status = "paused";
      return { success: true, destination: shown(change(destination, changes), request) };
    }),

    route("DELETE", `${PATH}/{id}`, (request) => {
      const destination = find(request, "fleetAdministration");
      // Checked here as well as in the capabilities, which only tell a client what to offer.
      if (destination.isSystem) throw new RestRefusal(403, "read_only", "the platform keeps this destination");
      removeDestination(backend, destination.id);
      return { success: true };
    }),

    routeWithBody("POST", `${PATH}/{id}/subscriptions`, podSubscriptionSchema, (request) => {
      const destination = find(request, "fleetAdministration");
      // Only the first subscription is used, and a new one is made if there is none. The list is
      // then replaced by this single entry.
      const changed = { ...(destination.subscriptions[0] ?? subscription(now())), updatedAt: now() };
      // An empty body switches it on.
      changed.enabled = request.body.enabled ?? true;
      change(destination, { subscriptions: [changed] });
      return { success: true, subscription: changed };
    }),

    routeWithBody("POST", `${PATH}/{id}/replay`, podReplaySchema, (request) => {
      const destination = find(request, "fleetAdministration");
      const { eventIds, from, to, limit = 100 } = request.body;
      // Ids and period both narrow the choice, and the limit applies last, to what is left. Times
      // are compared as ISO strings, hence the conversion to UTC: a from of 02:00+02:00 becomes
      // 00:00Z. Both ends are included.
      const events = proofEventsOf(backend, destination.organizationId)
        .filter(({ id }) => !eventIds || eventIds.includes(id))
        .filter(({ at }) => (!from || at >= new Date(from).toISOString()) && (!to || at <= new Date(to).toISOString()))
        .slice(0, limit);
      // Sends to this destination alone. Events already sent are not left out here.
      for (const event of events) sendProof(backend, destination, event);
      return { success: true, eventIds: events.map(({ id }) => id), queued: events.length };
    }),

    routeWithBody("POST", `${PATH}/{id}/test`, z.object({ hostKeySha256: z.string().optional() }), (request) => {
      const destination = find(request, "fleetAdministration");
      if (destination.type !== "sftp") throw new RestRefusal(400, "invalid_request", "there is no connection to test");
      // The test gets a callback bound to this destination, so it can store its outcome without
      // knowing the backend.
      return testSftp(destination, request.body.hostKeySha256, (changes) => change(destination, changes), now());
    }),

    routeWithBody("POST", `${PATH}/{id}/test-delivery`, z.object({}), (request) => {
      const destination = find(request, "fleetAdministration");
      // A made-up event that belongs to no order.
      const event = { id: "test", at: now(), orderId: "", document: "POD-TEST" };
      sendProof(backend, destination, event);
      change(destination, { lastVerifiedAt: now() });
      // Fixed figures, the same for each type of destination.
      const result = {
        error: null,
        latencyMs: 84,
        permanent: false,
        remoteRef: null,
        remoteUrl: null,
        statusCode: 200,
      };
      return { success: true, result };
    }),

    routeWithBody("POST", `${PATH}/{id}/docuware/connect`, z.object({}), (request) => {
      const { id } = find(request, "fleetAdministration");
      // Leads to the consent route below, which marks the destination as connected.
      return { success: true, url: `${backend.origin}${PATH}/${id}/docuware/consent` };
    }),

    // What DocuWare's own page does once its user has agreed.
    route("GET", `${PATH}/{id}/docuware/consent`, (request) => {
      const destination = find(request, "fleetAdministration");
      // The old config is spread in because change would otherwise replace it with this one field.
      change(destination, { config: { ...destination.config, connected: true } });
      return { connected: true, next: "close this window" };
    }),

    route("GET", `${PATH}/{id}/docuware/targets`, (request) => {
      const { config } = find(request, "fleetAdministration");
      // A choice not yet made is sent as null, since JSON would drop an undefined field.
      return {
        success: true,
        selectedFileCabinetId: config.fileCabinetId ?? null,
        selectedStoreDialogId: config.storeDialogId ?? null,
        targets: DOCUWARE_TARGETS,
      };
    }),

    routeWithBody(
      "POST",
      `${PATH}/{id}/docuware/validate-mapping`,
      z.object({ fieldMappings: mappings }),
      (request) => {
        // Called for its refusals only: the permission and the existence of the destination.
        find(request, "fleetAdministration");
        // Stops at the first unknown name. Case matters: "KUNDE" passes, "Kunde" does not.
        const unknown = request.body.fieldMappings.find(({ fieldName }) => !DOCUWARE_FIELDS.includes(fieldName));
        if (unknown) throw new RestRefusal(422, "unknown_field", `DocuWare has no field "${unknown.fieldName}"`);
        return { success: true };
      },
    ),
  ];
}

/**
 * Declared below the function that uses it. That works because the routes are built by a call
 * after the module has loaded; a call during loading, above this line, would throw.
 */
const mappings = z.array(z.object({ fieldName: z.string(), source: z.string() })).max(100);

/**
 * Used both for the fields on offer and for checking a mapping, so whatever is offered is also
 * accepted.
 */
const DOCUWARE_FIELDS = ["AUFTRAG", "KUNDE", "DATUM", "TOUR"];
const DOCUWARE_TARGETS = [
  {
    id: "cabinet-1",
    name: "Lieferscheine",
    isBasket: false,
    storeDialogs: [
      {
        id: "dialog-1",
        name: "Ablage",
        fields: DOCUWARE_FIELDS.map((fieldName) => ({
          fieldName,
          label: fieldName,
          type: "Text",
          required: fieldName === "AUFTRAG",
          readOnly: false,
          visible: true,
          selectListOnly: false,
        })),
      },
    ],
  },
];

/** A server whose name has "offline" in it does not answer; one with "denied" lets nobody write. */
function testSftp(
  { config, secrets, status }: Destination,
  confirmed: string | undefined,
  change: (changes: Partial<Destination>) => unknown,
  now: string,
) {
  const host = String(config.host);
  // Depends on host and port alone, so repeated tests of one server see the same key.
  const hostKeySha256 = hostKeyOf(config);
  // Hands the key back with each refusal, so that the client can show it and send it along for
  // confirmation.
  const refuse = (code: string) => {
    return { success: false, code, result: { error: code, remoteRef: null, hostKeySha256 } };
  };
  if (host.includes("offline")) return refuse("unreachable");
  // A key sent with the request goes before the stored one. The first test has neither and is
  // refused; the second sends the key from that answer and passes this step.
  const trusted = confirmed ?? config.hostKeySha256;
  if (!trusted) return refuse("host_key_confirmation_required");
  // Checked before sign-in and write access, so a wrong key is reported even if those would fail
  // too.
  if (trusted !== hostKeySha256) return refuse("host_key_changed");
  if (config.authMode === "password" && secrets.password === "wrong") return refuse("sign_in_rejected");
  if (host.includes("denied")) return refuse("permission_denied");
  // Reached only when all checks pass; a refused test leaves the destination unchanged. Setting
  // hostKeyConfirmed is what later lets an update keep the destination active.
  change({
    // Who has switched a destination off may still test it.
    status: status === "disabled" ? status : "active",
    lastVerifiedAt: now,
    config: { ...config, hostKeySha256, hostKeyConfirmed: true },
  });
  return {
    success: true,
    result: { error: null, remoteRef: `${config.remoteDirectory}/trovela-test.txt`, hostKeySha256 },
  };
}
