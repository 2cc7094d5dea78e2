/*
 * Reads typed text as shipment items at each render and hands them over when the user applies
 * them. Only the text is state; the items follow from it, so the button is enabled as soon as one
 * item is recognised.
 */
import { useId, useState } from "react";
import { parseQuickGoodsEntry, type ShipmentItem } from "#app/order-creation";
import { SectionFrame, useUnsavedChanges } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Textarea } from "#ui/foundation";
import { CancelButton } from "#ui/overlays";

/**
 * Applying calls `onAdd` alone, so closing the entry afterwards is up to the caller.
 */
type QuickGoodsEntryProps = { onAdd: (items: ShipmentItem[]) => void; onClose: () => void };

/** Takes goods as one text. */
export const QuickGoodsEntry = (props: QuickGoodsEntryProps) => (
  <SectionFrame>
    <GoodsText {...props} />
  </SectionFrame>
);

function GoodsText({ onAdd, onClose }: QuickGoodsEntryProps) {
  const t = useTranslations("dashboardPlaceOrder.transportChoice");
  const id = useId();
  const [text, setText] = useState("");
  const items = parseQuickGoodsEntry(text, useLocale());
  // Spaces and line breaks alone do not count as unsaved.
  useUnsavedChanges(text.trim() !== "");
  return (
    <div className="flex flex-col gap-2 rounded-field bg-trovela-surface p-3">
      <label htmlFor={id} className="font-medium text-sm">
        {t("quickEntryLabel")}
      </label>
      <Textarea
        id={id}
        autoFocus
        value={text}
        placeholder={t("quickEntryPlaceholder")}
        onChange={(event) => setText(event.target.value)}
        onKeyDown={(event) => {
          // Escape closes the entry only while it is blank, so one key press cannot discard typed
          // goods. The event stops here then, or a handler further up could react to the same key;
          // with text it travels on.
          if (event.key !== "Escape" || text.trim()) return;
          event.stopPropagation();
          onClose();
        }}
        className="min-h-20 text-sm"
      />
      <div className="flex justify-end gap-2">
        <CancelButton variant="ghost" size="chat" onClick={onClose}>
          {t("quickEntryCancel")}
        </CancelButton>
        <Button size="chat" disabled={items.length === 0} onClick={() => onAdd(items)}>
          {t("quickEntryApply")}
        </Button>
      </div>
    </div>
  );
}
