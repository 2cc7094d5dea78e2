/*
 * Answers whether a customer may rate the carrier of an order, and takes the rating. Both methods
 * find the order through rated, on behalf of the caller, and share isRatable, so what the state
 * offers and what a submission accepts follow the same rule. Ratings are stored under the order's
 * id, where the state looks them up again.
 */
import { create } from "@bufbuild/protobuf";
import type { HandlerContext, ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { FavoriteTargetKind, type Order, type OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { favoriteKey, saveFavorite } from "../partners/favorites";
import { callerOf } from "../rpc/caller-context";
import { invalid, notFound } from "../rpc/refusal";
import { isOfFleet, isOwnOrder } from "./order-access";
import { findOrder } from "./order-changes";

/** What customers think of their drivers. */
export function ratingMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store, accounts } = backend;

  function rated(context: HandlerContext, orderId: string): [Caller, Order] {
    const caller = callerOf(context);
    return [caller, findOrder(backend, caller, orderId)];
  }

  // All four conditions must hold: the order is completed, does not count as a fleet's, has an
  // assignment and is the caller's own.
  const isRatable = (order: Order, caller: Caller) =>
    order.status === OrderStatus.COMPLETED &&
    !isOfFleet(order) &&
    order.assignment !== undefined &&
    isOwnOrder(order, caller);

  return {
    getOrderRatingState: ({ orderId }, context) => {
      const [caller, order] = rated(context, orderId);
      const rating = store.orderRatings.get(order.id);
      const carrierId = order.assignment?.organizationId ?? "";
      // An assignment whose organization is not among the accounts leaves carrier undefined, and
      // the answer then offers no favorite target.
      const carrier = accounts.organization.find(({ id }) => id === carrierId);
      return {
        state: {
          eligible: isRatable(order, caller),
          alreadyRated: !!rating,
          rating,
          canEdit: !!rating && isRatable(order, caller),
          favoriteTarget: carrier && {
            kind: carrier.type === "driver" ? FavoriteTargetKind.DRIVER : FavoriteTargetKind.FLEET,
            organizationId: carrierId,
            displayName: carrier.type === "driver" ? order.assignment?.snapshotName : String(carrier.name),
            alreadyFavorite: !!store.favorites.get(favoriteKey(caller.organizationId, carrierId)),
          },
          subjectSnapshot: { displayName: order.assignment?.snapshotName },
        },
      };
    },

    submitOrderRating: ({ orderId, stars, comment, saveFavorite: isWanted }, context) => {
      const [caller, order] = rated(context, orderId);
      // Both checks come before the first write, so a refused rating stores neither stars nor
      // favorite. An existing rating is no obstacle, which fits canEdit above.
      if (!isRatable(order, caller)) throw notFound("delivered order");
      // One and five are both accepted; zero, the value of an unset number in a request, is
      // refused.
      if (stars < 1 || stars > 5) throw invalid("one to five stars");
      store.orderRatings.put(order.id, create(store.orderRatings.schema, { stars, comment }), order.id);
      // The favorite is optional and follows the rating; the answer repeats the caller's wish.
      if (isWanted) saveFavorite(backend, caller, order.assignment?.organizationId ?? "");
      return { favoriteSaved: isWanted };
    },
  };
}
