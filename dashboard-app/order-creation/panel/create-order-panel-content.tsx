/*
 * Shows the order form in a drawer, below a bar with the title, a close button and, if the caller
 * can change the width, a button for that. The address feeds the form: its path settles the order
 * type, and its query may name the conversation that the order comes from. The form is also told
 * to keep its review step in the address, as step=review.
 */
import { Maximize2, Minimize2, X } from "lucide-react";
import { useDashboardLocation } from "#app/runtime";
import { createOrderTypeForPath } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { DrawerClose, DrawerTitle } from "#ui/overlays";
import { PlaceOrderContent } from "../pages/place-order-content";

type CreateOrderPanelContentProps = { onClose: () => void; full?: boolean; onToggleFull?: () => void };

/** A new order beside any page of a fleet. */
export function CreateOrderPanelContent({ onClose, full = false, onToggleFull }: CreateOrderPanelContentProps) {
  const t = useTranslations("fleetInternalOrders");
  const tDispatch = useTranslations("fleetDispatch");
  const tCommon = useTranslations("common");
  const { localizedPathname, searchParams } = useDashboardLocation();
  const { orderType } = createOrderTypeForPath(localizedPathname);
  const isFromEmail = searchParams.get("source") === "email-intake";
  // This "review" parameter carries an id and is not the step=review of the form. It counts only
  // beside source=email-intake, and a blank one becomes undefined: with
  // "?source=email-intake&review=%20" the form opens without a conversation.
  const conversationId = isFromEmail ? searchParams.get("review")?.trim() || undefined : undefined;
  // Names what a press will do, not how the panel is now: at full width it reads "narrow".
  const widthLabel = t(full ? "narrow" : "widen");

  return (
    <div className={cn("flex h-full min-h-0 flex-col [--goods-field:48px]", full && "w-full")}>
      <div className="flex items-center gap-2 border-trovela-creme-dark border-b bg-white py-2 ps-6 pe-3">
        <DrawerTitle className="me-auto font-semibold text-xl">{tDispatch("toolbar.createOrder")}</DrawerTitle>
        {onToggleFull && (
          <Button variant="ghost" className="size-10" aria-label={widthLabel} title={widthLabel} onClick={onToggleFull}>
            {full ? <Minimize2 aria-hidden="true" /> : <Maximize2 aria-hidden="true" />}
          </Button>
        )}
        <DrawerClose
          render={<Button variant="ghost" className="size-10" aria-label={tCommon("close")} title={tCommon("close")} />}
        >
          <X aria-hidden="true" />
        </DrawerClose>
      </div>
      <div className="min-h-0 flex-1">
        <PlaceOrderContent
          postOrderRedirectPath="/fleet/orders"
          confirmPresentation="inline"
          confirmStateInUrl
          confirmQueryParam="step"
          confirmQueryValue="review"
          hideMap
          forcedOrderType={orderType}
          sourceConversationId={conversationId}
          header={null}
          onClose={onClose}
        />
      </div>
    </div>
  );
}
