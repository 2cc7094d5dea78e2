/*
 * Edits the list of reservations a party adds to its decision, each with the goods it concerns and
 * a reason. The list belongs to the parent: every edit, addition or removal builds a new array and
 * hands it to onChange, and nothing is kept here. Blank entries are allowed while editing, and the
 * parent drops them when it sends.
 */
import { Plus, X } from "lucide-react";
import { useId } from "react";
import type { ConsignmentGoodsLine } from "#sdk/gen/documents/v1/consignments_pb";
import { useTranslations } from "#ui/environment";
import { SelectField, StandardTextarea } from "#ui/fields";
import { Button } from "#ui/foundation";
import { goodsLineLabel } from "../rules/goods-line";

/**
 * An empty lineId means the whole consignment. key serves the list on screen and is not sent with
 * the decision.
 */
export type ReservationDraft = { key: string; lineId: string; reason: string };

/**
 * The select shows this value where the draft holds an empty lineId, and it is turned back into ""
 * on change. It never gets into a draft.
 */
const WHOLE = "whole";
/**
 * With 20 entries the button for adding disappears, and it returns when one is removed.
 */
const MAX_RESERVATIONS = 20;
const MAX_LENGTH = 1000;

type ReservationFieldsProps = {
  goods: readonly ConsignmentGoodsLine[];
  reservations: readonly ReservationDraft[];
  onChange: (reservations: ReservationDraft[]) => void;
  /** Somebody refuses to sign without saying why. */
  isReasonMissing: boolean;
  disabled: boolean;
};

/**
 * The random key ties each entry to its fields. With the index as key, removing the first of two
 * entries would make React reuse the first one's fields for the second.
 */
export const emptyReservation = (): ReservationDraft => ({ key: crypto.randomUUID(), lineId: "", reason: "" });

/** What a party does not agree with: single goods, or all of them. */
export function ReservationFields({
  goods,
  reservations,
  onChange,
  isReasonMissing,
  disabled,
}: ReservationFieldsProps) {
  const t = useTranslations("consignments.signPage");
  const id = useId();
  // Lines without an id cannot be told apart from the whole consignment in a draft, so they are
  // not offered. The labels are still worked out from the full goods list.
  const lines = goods.filter(({ lineId }) => lineId);
  // Replaces the one entry with this key and leaves the others as the same objects. A patch of a
  // reason therefore keeps the chosen lineId.
  const change = (key: string, changes: Partial<ReservationDraft>) =>
    onChange(reservations.map((entry) => (entry.key === key ? { ...entry, ...changes } : entry)));
  // The error for a missing reason appears on the first entry alone and goes as soon as that entry
  // has text. One reason is enough for a refusal, so marking every blank entry would ask for too
  // much.
  return (
    <div className="flex flex-col gap-4">
      {reservations.map(({ key, lineId, reason }, index) => (
        <div key={key} className="flex flex-col gap-3 rounded-lg border p-4">
          <div className="flex items-end gap-2">
            <SelectField
              id={`${id}-${key}`}
              size="sm"
              label={t("concerns")}
              disabled={disabled}
              value={lineId || WHOLE}
              options={[
                { value: WHOLE, label: t("wholeConsignment") },
                ...lines.map((line) => ({ value: line.lineId, label: goodsLineLabel(goods, line.lineId) })),
              ]}
              onValueChange={(value) => change(key, { lineId: value === WHOLE ? "" : value })}
            />
            <Button
              variant="ghost"
              size="icon"
              className="size-11"
              aria-label={t("removeReservation")}
              disabled={disabled}
              onClick={() => onChange(reservations.filter((entry) => entry.key !== key))}
            >
              <X aria-hidden="true" />
            </Button>
          </div>
          <StandardTextarea
            label={t("reason")}
            minRows={3}
            maxLength={MAX_LENGTH}
            disabled={disabled}
            errorText={isReasonMissing && index === 0 && !reason.trim() ? t("reasonRequired") : undefined}
            value={reason}
            onChange={({ target }) => change(key, { reason: target.value })}
          />
        </div>
      ))}
      {reservations.length < MAX_RESERVATIONS && (
        <Button
          variant="ghost"
          size="chat"
          className="self-start"
          disabled={disabled}
          onClick={() => onChange([...reservations, emptyReservation()])}
        >
          <Plus aria-hidden="true" />
          {t("addReservation")}
        </Button>
      )}
    </div>
  );
}
