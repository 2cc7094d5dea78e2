/*
 * Renders the fields of one goods line and reports each change as a partial line for the parent to
 * merge. Quantity and weight are stored as whole bigints but typed as decimals, so a small hook
 * keeps the typed text beside the number and tells when the text can't be read. Other fields go
 * straight from the line to the input and back.
 */
import { useId } from "react";
import { formatMilliQuantity, typedMilliQuantity } from "#app/orders/goods";
import type { ConsignmentGoodsLine } from "#sdk/gen/documents/v1/consignments_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { SelectField, useTypedText } from "#ui/fields";
import { useConsignmentFormat } from "../components/use-consignment-format";
import { parsePackageCount } from "../rules/edit-sections";
import { CONSIGNMENT_UNIT_CODES } from "../rules/goods-line";
import { type FieldErrors, NoteInput } from "./note-fields";

type GoodsLineFieldsProps = {
  /**
   * Has to be the line's position in the contents, because the error paths are built from it.
   */
  index: number;
  line: ConsignmentGoodsLine;
  /** The order counts these goods in a unit of its own. */
  isUnitFixed: boolean;
  onChange: (changes: Partial<ConsignmentGoodsLine>) => void;
  errorOf: FieldErrors;
};

/** A number with decimals, kept as typed while it is typed. */
function useMilliText(milli: bigint, onMilli: (milli: bigint) => void) {
  const locale = useLocale();
  const typed = useTypedText(milli);
  // Typed text wins, even an empty one, so a cleared field isn't refilled while somebody types.
  // Without it the stored number is shown, and 0 appears as an empty field.
  const value = typed.text ?? (milli > 0n ? formatMilliQuantity(milli, locale) : "");
  // Empty text isn't unread; it stands for 0.
  const isUnread = value.trim() !== "" && typedMilliQuantity(value, locale) === null;
  return {
    isUnread,
    input: {
      value,
      "data-unread": isUnread || undefined,
      // The text is kept first, readable or not. The number follows only if it can be read: a
      // cleared field reports 0, while half-typed text leaves the last readable number in the
      // line, and isUnread shows that the two differ.
      onText(text: string) {
        typed.type(text);
        const readable = text.trim() === "" ? 0n : typedMilliQuantity(text, locale);
        if (readable !== null) onMilli(readable);
      },
      onBlur: () => typed.leave(isUnread),
    },
  };
}

export function GoodsLineFields({ index, line, isUnitFixed, onChange, errorOf }: GoodsLineFieldsProps) {
  const t = useTranslations("consignments");
  const { unit } = useConsignmentFormat();
  const id = useId();
  const quantity = useMilliText(line.quantityMilli, (quantityMilli) => onChange({ quantityMilli }));
  // Grams fit the same hook, as a gram is a thousandth of a kilogram.
  const weight = useMilliText(line.grossWeightGrams, (grossWeightGrams) => onChange({ grossWeightGrams }));
  // The line's own code comes first, so that one outside the usual list can still be shown as
  // chosen. The set removes its second mention and the filter drops an empty code: with "B" chosen
  // from A and B, the list is B, A.
  const codes = [...new Set([line.unitCode, ...CONSIGNMENT_UNIT_CODES])].filter(Boolean);
  const error = (name: string) => errorOf(`goods.${index}.${name}`);
  // A fixed unit has no select field, so the label of the quantity names it.
  const quantityLabel = isUnitFixed ? `${t("quantity")} (${unit(line.unitCode)})` : t("quantity");
  return (
    <>
      <NoteInput
        label={t("description")}
        containerClassName="sm:col-span-2"
        errorText={error("description")}
        value={line.description}
        onText={(description) => onChange({ description })}
      />
      <NoteInput
        label={t("packageCount")}
        inputMode="numeric"
        errorText={error("packageCount")}
        value={line.packageCount || ""}
        onText={(text) => onChange({ packageCount: parsePackageCount(text) })}
      />
      <NoteInput
        label={t("packingMethod")}
        errorText={error("packingMethod")}
        value={line.packingMethod}
        onText={(packingMethod) => onChange({ packingMethod })}
      />
      <NoteInput
        label={quantityLabel}
        inputMode="decimal"
        errorText={quantity.isUnread ? t("required") : error("quantity")}
        {...quantity.input}
      />
      {!isUnitFixed && (
        <SelectField
          id={`${id}-unit`}
          size="sm"
          label={t("unit")}
          errorText={error("unit")}
          value={line.unitCode}
          options={codes.map((code) => ({ value: code, label: unit(code) }))}
          onValueChange={(unitCode) => onChange({ unitCode })}
        />
      )}
      <NoteInput
        label={t("grossWeight")}
        inputMode="decimal"
        errorText={weight.isUnread ? t("required") : undefined}
        {...weight.input}
      />
      <NoteInput label={t("marks")} value={line.marks} onText={(marks) => onChange({ marks })} />
    </>
  );
}
