import { authClient, persistenceScopeKey } from "#app/runtime";
import type { OrderDraft } from "../rules/order-draft";
import type { PlaceOrderForm } from "../rules/place-order-form";
import { isShipmentItemFilled } from "../rules/shipment-items";
import { useOrderDraftStore } from "../state/order-draft-store";
import { usePlaceOrderFormStore } from "../state/place-order-form-store";

/** An order for the form, made from something else than typing. */
export type PreparedOrder = { form: PlaceOrderForm; draft: OrderDraft };

/** Who is to find it in his form, and in which workspace. */
export type OrderScope = { userId: string; organizationId: string };

export const orderScopeKey = ({ userId, organizationId }: OrderScope) =>
  persistenceScopeKey(userId, organizationId, "");

/** Reads what is stored, where nobody has needed it yet. */
export async function loadBegunOrders(): Promise<void> {
  const stores = [useOrderDraftStore.persist, usePlaceOrderFormStore.persist];
  await Promise.all(stores.map((store) => store.hasHydrated() || store.rehydrate()));
  if (!stores.every((store) => store.hasHydrated())) throw new Error("Draft storage unavailable");
}

/** Whether somebody would miss what stands in the form. */
export function hasBegunOrder(scope: OrderScope): boolean {
  const key = orderScopeKey(scope);
  if (useOrderDraftStore.getState().getDraftForUser(key)) return true;
  const form = usePlaceOrderFormStore.getState().getFormForUser(key);
  if (!form) return false;
  return (
    form.stops.some(({ address }) => address.trim()) ||
    Boolean(form.selectedVehicle) ||
    form.goodsProfile.items.some(isShipmentItemFilled) ||
    Object.keys(form.extras.selected).length > 0
  );
}

/** Whether the form still holds the order of which these stops are. */
export function holdsOrderOf(scope: OrderScope, stopIdSeed: string): boolean {
  const form = usePlaceOrderFormStore.getState().getFormForUser(orderScopeKey(scope));
  return form?.stops.some(({ id }) => id.startsWith(stopIdSeed)) ?? false;
}

export function replaceBegunOrder(scope: OrderScope, { form, draft }: PreparedOrder): void {
  const key = orderScopeKey(scope);
  usePlaceOrderFormStore.getState().setFormForUser(key, form);
  useOrderDraftStore.getState().setDraftForUser(key, draft);
}

/** Throws when the session has moved on to another user or workspace since. */
export async function assertScopeIsOpen({ userId, organizationId }: OrderScope): Promise<void> {
  const { data, error } = await authClient.getSession({ query: { disableCookieCache: true } });
  const isOpen = data?.user.id === userId && data.session.activeOrganizationId === organizationId;
  if (error || !isOpen) throw new Error("Workspace changed");
}
