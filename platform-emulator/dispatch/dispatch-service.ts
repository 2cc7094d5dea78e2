/*
 * Answers the dispatchers' calls about drivers, assignments and operating areas. Each handler
 * first settles who is calling and for which organization, and those that steer the fleet also
 * demand a permission. Orders are changed through changeOrder, which is handed the step to apply
 * to a draft, and are then returned as the caller may see them. Driver states can be read once or
 * followed as a stream that is woken by events on the organization's topic.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import { buildDriverStatesTopic } from "#sdk/gateway";
import {
  type DispatchService,
  OperatingAreaSettingsSchema,
  StreamDriverStatesResponseSchema,
} from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Backend } from "../backend";
import { assignTo, unassign } from "../orders/assignment";
import { orderFor } from "../orders/order-access";
import { changeOrder, findOrder } from "../orders/order-changes";
import { assertOpen, ownDispatchedOrder } from "../orders/own-order";
import { carrierRouteEvidence } from "../pricing/carrier-costing-service";
import { callerIn, callerWith, hasPermission } from "../rpc/caller-context";
import { withVehiclePhoto } from "../vehicles/vehicle-files";
import { dispatchView } from "./dispatch-view";
import { marketplaceNoticeMethods } from "./marketplace-notices";
import { bestAssignment } from "./rank-drivers";

/** Drivers and their orders while the fleet is on the road. */
export function dispatchMethods(backend: Backend): Partial<ServiceImpl<typeof DispatchService>> {
  const { store, events } = backend;
  return {
    listDriverStates: (request, context) => {
      const { organizationId } = callerWith(context, "fleetControl", request.organizationId);
      const states = store.driverStates.list(organizationId);
      return { states, subscriptionTopics: [buildDriverStatesTopic(organizationId)] };
    },

    async *streamDriverStates(request, context) {
      const { organizationId } = callerWith(context, "fleetControl", request.organizationId);
      // Replaced by the resolver of the promise while the loop sleeps; until then waking does
      // nothing.
      let wake = () => {};
      let changed = 0;
      const stop = events.subscribe(({ topic }) => {
        if (topic !== buildDriverStatesTopic(organizationId)) return;
        changed += 1;
        wake();
      });
      // Without this a sleeping stream would not notice that the client has gone, and would never
      // reach the cleanup.
      context.signal.addEventListener("abort", () => wake());
      try {
        // Starting at -1 makes the first pass send the current states at once, with cursor "0".
        // Changes that arrive while a response is being taken only raise the counter, so three of
        // them lead to one further full snapshot.
        for (let sent = -1; !context.signal.aborted; ) {
          if (sent !== changed) {
            sent = changed;
            const states = store.driverStates.list(organizationId);
            yield create(StreamDriverStatesResponseSchema, { reset: true, states, cursor: String(sent) });
          } else {
            // Nothing is awaited between comparing the counters and setting wake, so no event can
            // slip in between and be missed.
            await new Promise<void>((resolve) => {
              wake = resolve;
            });
          }
        }
      } finally {
        stop();
      }
    },

    computeCarrierRouteEvidence: (request, context) => {
      const caller = callerWith(context, "fleetControl", request.organizationId);
      return { evidence: carrierRouteEvidence(backend, caller, request) };
    },

    assign: ({ organizationId, orderId, etag }, context) => {
      const carrier = callerWith(context, "fleetControl", organizationId);
      const taken = findOrder(backend, carrier, orderId);
      // An order claimed on the marketplace is staffed by the claiming organization and has to be
      // open still. Any other order goes through ownDispatchedOrder, which also supplies the
      // caller used from there on.
      const isClaimed = taken.marketplaceClaim?.organizationId === carrier.organizationId;
      if (isClaimed) assertOpen(taken);
      const [caller, order] = isClaimed ? [carrier, taken] : ownDispatchedOrder(backend, context, orderId);
      const wanted = bestAssignment(backend, caller.organizationId, order);
      const changed = changeOrder(backend, order, etag, (draft) => assignTo(backend, caller, draft, wanted));
      return { order: orderFor(changed, caller) };
    },

    unassign: ({ organizationId, orderId }, context) => {
      // Called only for its permission check; the caller used below comes with the order.
      callerWith(context, "fleetControl", organizationId);
      const [caller, order] = ownDispatchedOrder(backend, context, orderId);
      const changed = changeOrder(backend, order, "", (draft) => unassign(caller, draft));
      return { order: orderFor(changed, caller) };
    },

    getRichOrder: ({ organizationId, orderId }, context) => {
      const caller = callerIn(context, organizationId);
      const order = withVehiclePhoto(backend, orderFor(findOrder(backend, caller, orderId), caller));
      return { richOrder: { order } };
    },

    getOperatingAreas: ({ targetOrganizationId }, context) => {
      const caller = callerIn(context, targetOrganizationId);
      // An organization that has saved nothing yet has revision 0 and no declaration.
      const { declaration, revision = 0n } = store.operatingAreas.get(caller.organizationId) ?? {};
      return { declaration, revision, canEdit: hasPermission(caller, "fleetAdministration") };
    },

    updateOperatingAreas: ({ targetOrganizationId, declaration, expectedRevision }, context) => {
      const { organizationId } = callerWith(context, "fleetAdministration", targetOrganizationId);
      // The client must name the revision it has read. The first save expects 0 and stores 1; a
      // second one that still expects 0 is aborted instead of overwriting the first.
      const revision = store.operatingAreas.get(organizationId)?.revision ?? 0n;
      if (expectedRevision !== revision) throw new ConnectError("the areas have changed", Code.Aborted);
      // canEdit is true because the caller has just passed the permission check; getOperatingAreas
      // works it out anew for each reader.
      const settings = create(OperatingAreaSettingsSchema, { declaration, revision: revision + 1n, canEdit: true });
      return { settings: store.operatingAreas.put(organizationId, settings, organizationId) };
    },

    getOrderDispatchStatus: ({ organizationId, orderId, summaryOnly }, context) => {
      const caller = callerIn(context, organizationId);
      const order = findOrder(backend, caller, orderId);
      // The view depends on the organization asking, since owner and partner have different
      // actions. A summary leaves the events empty.
      return {
        internalOrder: dispatchView(backend, order, caller.organizationId),
        events: summaryOnly ? [] : store.orderEvents.list(order.id),
      };
    },

    ...marketplaceNoticeMethods(backend),
  };
}
