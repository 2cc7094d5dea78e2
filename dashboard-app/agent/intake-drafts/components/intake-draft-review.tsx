import { useEffect, useRef } from "react";
import { type OrderScope, useOrderHandover } from "#app/order-creation/handover";
import type { IntakeDraft } from "#sdk/agent";
import { useLocale, useTranslations } from "#ui/environment";
import { ConfirmDialog } from "#ui/overlays";
import { toast } from "#ui/toast";
import { intakeDraftToOrderForm } from "../rules/intake-draft-to-order-form";
import type { IntakeArrival } from "../rules/intake-draft-windows";

type IntakeDraftReviewProps = {
  draft: IntakeDraft;
  windows: readonly IntakeArrival[];
  scope: OrderScope;
  onPlaced: (() => void) | undefined;
  /** The draft is in the order form, or stays here after all. */
  onEnd: () => void;
};

/** Opens a draft in the order form beside the dispatch board. An order that was begun there is only replaced on request. */
export function IntakeDraftReview({ draft, windows, scope, onPlaced, onEnd }: IntakeDraftReviewProps) {
  const t = useTranslations("agentIntake");
  const locale = useLocale();
  const { conversationId } = draft.source;
  const source = conversationId ? `&source=email-intake&review=${encodeURIComponent(conversationId)}` : "";
  const { state, open } = useOrderHandover({
    scope,
    prepare: () => intakeDraftToOrderForm(draft, windows),
    href: `/${locale}/fleet/dispatch?panel=create-order${source}`,
    onPlaced,
  });

  const begin = useRef(open);
  const hasBegun = useRef(false);
  useEffect(() => {
    if (hasBegun.current) return;
    hasBegun.current = true;
    void begin.current();
  }, []);
  const wasOpening = useRef(false);
  useEffect(() => {
    if (state === "opening") {
      wasOpening.current = true;
      return;
    }
    if (!wasOpening.current || state === "confirm") return;
    if (state === "failed") toast.error(t("reviewFailed"));
    onEnd();
  }, [state, onEnd, t]);

  return (
    <ConfirmDialog
      open={state === "confirm"}
      title={t("replaceQuestion")}
      cancelLabel={t("keepBegun")}
      confirmLabel={t("replaceBegun")}
      // It closes by itself once the order is on its way; closing it here would end that.
      onConfirm={() => open({ force: true })}
      onClose={onEnd}
    />
  );
}
