import { useEffect } from "react";
import { useSession } from "#app/runtime";
import type { OrderType } from "../data/use-order-form-options";
import type { OrderDraft } from "../rules/order-draft";
import { ANONYMOUS_ORDER_DRAFT_KEY, useOrderDraftStore } from "../state/order-draft-store";
import { useOrderDraft } from "../state/use-order-draft";
import { usePlaceOrderForm } from "../state/use-place-order-form";

export type SubmitState = "submitting" | "redirecting" | "idle";

type CheckoutOptions = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  postOrderRedirectPath: string;
  onSubmitStateChange?: (state: SubmitState) => void;
  orderType: OrderType;
  presentation?: "inline" | "overlay";
  autoSubmit?: boolean;
  preferredFleetOrganizationId?: string | undefined;
  sourceConversationId?: string | undefined;
  onOrderCreated?: (orderId: string) => void;
  onEditStopContact?: (index: number, element: HTMLElement) => void;
};

/** What the review works with. */
export type OrderReviewInput = CheckoutOptions & {
  draft: OrderDraft;
  /** Whose order it is; names its attempts in the records that survive a crash. */
  idempotencyScope: string;
  updateDraftForCurrentContext: (patch: Partial<OrderDraft>) => void;
  clearDraftForCurrentContext: () => void;
  clearFormForCurrentContext: () => void;
};

/** Leads the order of the form to its review. Without a user, an organization and a draft there is nothing to review. */
export function PlaceOrderCheckout({ presentation = "overlay", ...options }: CheckoutOptions) {
  const user = useSession().data?.user;
  const { draft, contextKey, isSignedIn, updateDraft, clearDraft } = useOrderDraft();
  const { clearForm } = usePlaceOrderForm();

  useEffect(() => {
    if (isSignedIn) adoptAnonymousDraft(contextKey);
  }, [isSignedIn, contextKey]);

  const booker = draft?.bookerContact;
  const isBookerMissing = draft !== null && !booker?.name.trim() && !booker?.phone.trim();
  const name = user?.name?.trim() ?? "";
  const phone = user?.phoneNumber?.trim() ?? "";
  useEffect(() => {
    if (isBookerMissing && (name || phone)) updateDraft({ bookerContact: { name, phone, details: "" } });
  }, [isBookerMissing, name, phone, updateDraft]);

  if (!draft || !isSignedIn) return null;
  return null;
}

/** Gives a user who signs in while booking the order that he was about to review. */
function adoptAnonymousDraft(contextKey: string): void {
  const { getDraftForUser, setDraftForUser, clearDraftForUser } = useOrderDraftStore.getState();
  const anonymous = getDraftForUser(ANONYMOUS_ORDER_DRAFT_KEY);
  if (!anonymous || getDraftForUser(contextKey)) return;
  setDraftForUser(contextKey, anonymous);
  clearDraftForUser(ANONYMOUS_ORDER_DRAFT_KEY);
}
