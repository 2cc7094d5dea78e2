import type { OrderType } from "../data/use-order-form-options";
import type { SiteOrder } from "../facility-slot";
import type { CargoInsuranceState } from "../rules/cargo-insurance";
import type { OrderDraft } from "../rules/order-draft";
import type { ReviewPresentation } from "./review-header";

export type SubmitState = "submitting" | "redirecting" | "idle";

/** What the review works with. */
export type OrderReviewInput = {
  draft: OrderDraft;
  /** Whose order it is; names its attempts in the records that survive a crash. */
  idempotencyScope: string;
  organizationId: string;
  orderType: OrderType;
  presentation: ReviewPresentation;
  cargoInsurance: { state: CargoInsuranceState; onChange: (state: CargoInsuranceState) => void };
  onOpenChange: (open: boolean) => void;
  /** The workspace's list of orders, where the new order opens. */
  postOrderRedirectPath: string;
  /** The carrier from whose page the customer comes. */
  preferredFleetOrganizationId?: string | undefined;
  sourceConversationId?: string | undefined;
  /** The loading site for which the order is placed. */
  site?: SiteOrder | undefined;
  onSubmitStateChange?: ((state: SubmitState) => void) | undefined;
  onOrderCreated?: ((orderId: string) => void) | undefined;
  onEditStopContact?: ((index: number, element: HTMLElement) => void) | undefined;
  updateDraftForCurrentContext: (patch: Partial<OrderDraft>) => void;
  clearDraftForCurrentContext: (orderHref?: string) => void;
  clearFormForCurrentContext: () => void;
};
