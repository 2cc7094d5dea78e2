/*
 * Connects the order draft and the signed-in session to the review step and chooses its frame:
 * none when inline, a dialog on wide screens, a drawer on narrow ones. Two effects prepare the
 * draft beforehand: one hands a draft made before signing in to the user, the other fills in a
 * missing booker from the user's profile. Both run even while the checkout is closed, so the draft
 * is ready by the time it opens.
 */
import { useEffect } from "react";
import { useIsDesktopBreakpoint, useSession } from "#app/runtime";
import { Dialog, DialogContent, Drawer, SideDrawerContent } from "#ui/overlays";
import type { OrderType } from "../data/use-order-form-options";
import type { SiteOrder } from "../facility-slot";
import { OrderReviewStep } from "../review/order-review-step";
import type { SubmitState } from "../review/review-input";
import { ANONYMOUS_ORDER_DRAFT_KEY, useOrderDraftStore } from "../state/order-draft-store";
import { useOrderDraft } from "../state/use-order-draft";
import { usePlaceOrderForm } from "../state/use-place-order-form";

/**
 * All of these except `presentation` are passed on to the review step unchanged.
 */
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
  site?: SiteOrder | undefined;
  onOrderCreated?: (orderId: string) => void;
  onEditStopContact?: (index: number, element: HTMLElement) => void;
};

/** Leads the order of the form to its review. Without a user, an organization and a draft there is nothing to review. */
export function PlaceOrderCheckout({ presentation = "overlay", ...options }: CheckoutOptions) {
  const session = useSession().data;
  const user = session?.user;
  const { draft, contextKey, isSignedIn, updateDraft, clearDraft } = useOrderDraft();
  const { cargoInsurance, setCargoInsurance, clearForm } = usePlaceOrderForm();
  const isWide = useIsDesktopBreakpoint("(min-width: 640px)");

  useEffect(() => {
    if (isSignedIn) adoptAnonymousDraft(contextKey);
  }, [isSignedIn, contextKey]);

  const booker = draft?.bookerContact;
  // Either a name or a phone number is enough to count as a booker; blanks are not.
  const isBookerMissing = draft !== null && !booker?.name.trim() && !booker?.phone.trim();
  const name = user?.name?.trim() ?? "";
  const phone = user?.phoneNumber?.trim() ?? "";
  useEffect(() => {
    // Writing only when there is a name or phone lets the effect settle: afterwards the booker is
    // no longer missing. With an empty profile it would otherwise write the same blank contact
    // again and again.
    if (isBookerMissing && (name || phone)) updateDraft({ bookerContact: { name, phone, details: "" } });
  }, [isBookerMissing, name, phone, updateDraft]);

  const organizationId = session?.session.activeOrganizationId;
  // This return has to stay below the hooks, which React needs to run in the same order on each
  // render.
  if (!draft || !isSignedIn || !organizationId || !options.open) return null;
  const review = (
    <OrderReviewStep
      {...options}
      draft={draft}
      idempotencyScope={contextKey}
      organizationId={organizationId}
      presentation={presentation === "inline" ? "inline" : isWide ? "dialog" : "drawer"}
      cargoInsurance={{ state: cargoInsurance, onChange: setCargoInsurance }}
      updateDraftForCurrentContext={updateDraft}
      clearDraftForCurrentContext={clearDraft}
      clearFormForCurrentContext={clearForm}
    />
  );
  if (presentation === "inline") return review;
  // Dialog and drawer are mounted only while `options.open` holds, so they are always open
  // themselves, and closing is left to the parent through onOpenChange.
  return isWide ? (
    <Dialog open onOpenChange={options.onOpenChange}>
      <DialogContent className="h-[90dvh] max-w-4xl p-0">{review}</DialogContent>
    </Dialog>
  ) : (
    <Drawer open onOpenChange={options.onOpenChange} swipeDirection="down">
      <SideDrawerContent side="bottom" showBackdrop className="h-[92dvh] rounded-t-2xl">
        {review}
      </SideDrawerContent>
    </Drawer>
  );
}

/** Gives a user who signs in while booking the order that he was about to review. */
function adoptAnonymousDraft(contextKey: string): void {
  const { getDraftForUser, setDraftForUser, clearDraftForUser } = useOrderDraftStore.getState();
  const anonymous = getDraftForUser(ANONYMOUS_ORDER_DRAFT_KEY);
  // A draft the user already has under this key wins, and the anonymous one then stays where it
  // is.
  if (!anonymous || getDraftForUser(contextKey)) return;
  setDraftForUser(contextKey, anonymous);
  clearDraftForUser(ANONYMOUS_ORDER_DRAFT_KEY);
}
