/*
 * Derives Idempotency-Key headers for order creation, driver acceptance and two kinds of
 * assignment by hashing what the call asks for. One factory picks the calls by service and method
 * name, and each interceptor brings a writer that chooses the content to hash. Equal content
 * therefore gives an equal key, and a changed field among the chosen ones gives a new key. Order
 * creation and assignment also look up who is signed in before the call goes out.
 */
import type { Interceptor, UnaryRequest } from "@connectrpc/connect";
// Only types: the schemas would weigh on every page's first script.
import type { AssignRequest } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type {
  AssignInternalOrderRequest,
  CreateInternalOrderRequest,
  CreateOrderRequest,
  DriverAcceptOrderRequest,
} from "#sdk/gen/orders/v1/order_pb";
import { getDashboardAccessIdentity } from "../auth/service-tokens";
import { getDashboardPlatform } from "../platform/platform-registry";
import { persistenceScopeKey } from "../session-state/persistence-scope";
import { canonicalText, digestText } from "./canonical-text";

/** By these fields a message names its attempt, where no header does. */
const ATTEMPT_FIELDS = ["clientIntentId", "idempotencyKey", "requestId", "actionId"];

/** Whether a call that comes once more, under the same name, gets the first answer. */
export const namesAttempt = ({ header, message }: UnaryRequest): boolean =>
  header.has("Idempotency-Key") || ATTEMPT_FIELDS.some((field) => Object(message)[field]);

/**
 * Resolving to undefined lets the call go out without a key; rejecting stops it before it is sent.
 */
type KeyWriter<Message> = (message: Message, method: string) => Promise<string | undefined>;

/** Marks a call so that a repeat, after a lost answer, does nothing a second time. */
function idempotencyInterceptor<Message>(service: string, methods: string[], write: KeyWriter<Message>): Interceptor {
  // Method names are compared as the service definition spells them, such as "CreateOrder", not as
  // the client's createOrder. Streams are left out because they have no single message to hash.
  const isMeant = (request: { stream: boolean; service: { typeName: string }; method: { name: string } }) =>
    !request.stream && request.service.typeName === service && methods.includes(request.method.name);

  return (next) => async (request) => {
    if (isMeant(request) && !request.header.has("Idempotency-Key")) {
      // The compiler cannot check this cast: it holds only while the listed methods take the
      // messages that the type parameter names.
      const key = await write((request as UnaryRequest).message as unknown as Message, request.method.name);
      if (key) request.header.set("Idempotency-Key", key);
    }
    return next(request);
  };
}

/**
 * The prefix keeps operations apart even if their contents hash to the same digest.
 */
const writeKey = async (prefix: string, content: unknown) => prefix + (await digestText(canonicalText(content)));

export const orderCreationInterceptor = idempotencyInterceptor<CreateOrderRequest | CreateInternalOrderRequest>(
  "orders.v1.OrderService",
  ["CreateOrder", "CreateInternalOrder"],
  async (message, method) => {
    const platform = getDashboardPlatform();
    // Other surfaces get no key from here.
    if (platform.surface !== "desktop") return undefined;
    const identity = await platform.auth.getSessionIdentity();
    if (!identity) throw new Error("Authenticated desktop identity is required for order idempotency");
    // Two equal orders stay two, unless their message names them as one attempt.
    if (!message.clientIntentId) return undefined;
    // User and organization are part of the content, so the same message from two users gives two
    // keys.
    const scope = persistenceScopeKey(identity.subject, identity.organizationId, "");
    // The whole message is hashed, so an attempt that keeps its clientIntentId but changes
    // anything else gets another key.
    return writeKey("dashboard-order-create-", { method, scope, message });
  },
);

export const driverAcceptanceInterceptor = idempotencyInterceptor<DriverAcceptOrderRequest>(
  "orders.v1.OrderService",
  ["DriverAcceptOrder"],
  (message) => writeKey("dashboard-driver-accept-", message),
);

/**
 * Takes single fields instead of the whole message, so a field that is not listed here does not
 * change the key. The vehicle type is trimmed, which makes " " and "" the same assignment.
 */
export const dispatchAssignmentInterceptor = idempotencyInterceptor<AssignRequest>(
  "dispatch.v1.DispatchService",
  ["Assign"],
  async ({ etag, orderId, organizationId, pickupLocation, vehicleTypeId }) =>
    writeKey("dashboard-dispatch-", {
      etag,
      orderId,
      organizationId: await assignmentOrganization(organizationId),
      pickup: { latitude: pickupLocation?.latitude, longitude: pickupLocation?.longitude },
      vehicleTypeId: vehicleTypeId.trim(),
    }),
);

export const orderAssignmentInterceptor = idempotencyInterceptor<AssignInternalOrderRequest>(
  "orders.v1.OrderService",
  ["AssignInternalOrder"],
  async ({ id, etag, organizationId, assignment, forceReassign, proofOfDeliveryUploadInvite, carrierOffer }) =>
    writeKey("dashboard-order-assign-", {
      id,
      etag,
      organizationId: await assignmentOrganization(organizationId),
      assignment,
      forceReassign,
      proofOfDeliveryUploadInvite,
      // Another carrier is another assignment.
      carrierOffer,
    }),
);

/**
 * The organization that goes into an assignment's key. In a browser the message's own name comes
 * first, and the signed-in identity fills in when it is empty; elsewhere the session decides and
 * the named one is ignored.
 */
async function assignmentOrganization(named: string): Promise<string> {
  const platform = getDashboardPlatform();
  if (platform.surface === "web") return named || ((await getDashboardAccessIdentity())?.organizationId ?? "");
  const identity = await platform.auth.getSessionIdentity();
  if (!identity) throw new Error("Authenticated desktop identity is required for assignment idempotency");
  return identity.organizationId;
}
