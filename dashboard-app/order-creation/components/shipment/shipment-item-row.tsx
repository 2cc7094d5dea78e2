/*
 * Edits one shipment item in a grid that folds into several rows when its container is narrow. The
 * item belongs to the caller: edits leave as small patches through `onChange`, while kind,
 * quantity and removal have callbacks of their own, and the result returns as a new `item`. The
 * row itself remembers which field groups were touched, and from these it decides which errors to
 * show. Rarer details sit in a popover that sends its patches the same way.
 */
import { Check, EllipsisVertical, Trash2 } from "lucide-react";
import { useEffect, useId, useRef, useState } from "react";
import {
  EURO_PALLET_SIZE,
  type ShipmentFieldGroup,
  type ShipmentItem,
  type ShipmentTile,
  type SizeCm,
  shipmentItemKind,
  shipmentItemTileKey,
  shipmentRowErrors,
} from "#app/order-creation";
import { useTranslations } from "#ui/environment";
import { useNumberText } from "#ui/fields";
import { Button, cn } from "#ui/foundation";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuTrigger,
  Popover,
  PopoverContent,
  PopoverTitle,
  PopoverTrigger,
} from "#ui/overlays";
import { ShipmentField, shipmentFrame } from "./shipment-field";
import { type ShipmentKindChoices, ShipmentKindMenu } from "./shipment-kind-menu";
import { ShipmentQuantityStepper } from "./shipment-quantity-stepper";
import { ShipmentSizeField } from "./shipment-size-field";

/**
 * Each name is both a field of the item and a translation key, so a new flag needs both.
 */
const HANDLING_FLAGS = ["fragile", "keepUpright", "noStacking"] as const;
/**
 * Limits what the user can enter; a longer description that is already stored is still shown in
 * full.
 */
const MAX_DESCRIPTION_LENGTH = 200;
/**
 * Replaces the touched groups once the user wants to go on, so that fields nobody has visited are
 * checked too. The type does not demand completeness: a new group has to be added here by hand.
 */
const EVERY_GROUP: ReadonlySet<ShipmentFieldGroup> = new Set(["description", "dimensions", "weight"]);

type ShipmentItemRowProps = {
  item: ShipmentItem;
  kindLabel: string;
  image: string;
  /** The size that is assumed for the item. */
  estimate?: SizeCm | undefined;
  menu: ShipmentKindChoices;
  /**
   * Puts the keyboard into the description when the row appears, or when this turns true later.
   */
  autoFocus: boolean;
  showBarcode: boolean;
  /** An untouched row of an order that needs no goods says nothing. */
  showErrors: boolean;
  /** The user wants to go on: what is missing is said at once. */
  isChecked: boolean;
  /**
   * Holds only the changed fields, such as `{ heightCm }`, so the caller has to merge it into the
   * item and not replace the item with it.
   */
  onChange: (patch: Partial<ShipmentItem>) => void;
  onKind: (tile: ShipmentTile) => void;
  /**
   * Gets the step and not the new quantity, so the caller does the sum.
   */
  onStep: (delta: -1 | 1) => void;
  onRemove: () => void;
};

/** One kind of goods: what it is, size and weight of a piece, and how many there are. */
export function ShipmentItemRow({
  item,
  kindLabel,
  image,
  estimate,
  menu,
  autoFocus,
  showBarcode,
  showErrors,
  isChecked,
  onChange,
  onKind,
  onStep,
  onRemove,
}: ShipmentItemRowProps) {
  const t = useTranslations("transportChoice.shipment");
  const errorId = useId();
  const description = useRef<HTMLInputElement>(null);
  // Grows only: a group that has been touched stays so for as long as the row is mounted.
  const [touched, setTouched] = useState<ReadonlySet<ShipmentFieldGroup>>(new Set());
  // Builds a new `Set` because React skips the render when it gets the same object back. Starting
  // from the latest state keeps two touches in one event from overwriting each other.
  const touch = (group: ShipmentFieldGroup) => setTouched((groups) => new Set(groups).add(group));

  // Depends on `autoFocus` alone, so an edit in another field does not pull the keyboard back to
  // the description.
  useEffect(() => {
    if (autoFocus) description.current?.focus();
  }, [autoFocus]);

  // Both hooks run for every kind, because React needs the same hooks at each render. The height
  // is used only for a euro pallet, whose length and width are fixed; other kinds enter all of
  // their size in `ShipmentSizeField`.
  const height = useNumberText(item.heightCm, (heightCm) => onChange({ heightCm }));
  const weight = useNumberText(item.unitWeightKg, (unitWeightKg) => onChange({ unitWeightKg }));
  const kind = shipmentItemKind(item);
  // These two kinds do not say what the goods are, so the description gets another placeholder
  // and, while errors may show, is marked as required.
  const needsWords = kind === "custom" || kind === "fleet_item";
  // `showErrors` outranks `isChecked`: without it the list is empty whatever is missing. With it,
  // leaving an empty description checks only `description`; a missing size stays unmentioned until
  // its own group is touched or `isChecked` brings in all three.
  const errors = showErrors ? shipmentRowErrors(item, isChecked ? EVERY_GROUP : touched) : [];
  // Several fields can be marked at once, although only the first error is put into words below
  // the row.
  const isInvalid = (group: ShipmentFieldGroup) => errors.some((error) => error.group === group);
  // Spread into description, pallet height and weight alike, so each of them points to the one
  // message even if the error concerns another field. Without an error the attribute is left out,
  // since the message with that id is not rendered then.
  const described = errors[0] ? { "aria-describedby": errorId } : {};

  return (
    <div className="@container">
      <div
        className={cn(
          "grid gap-2",
          "grid-cols-[3.5rem_minmax(0,1fr)_2rem]",
          "@min-[34rem]:grid-cols-[4rem_minmax(0,1.2fr)_minmax(0,9.25rem)_5.75rem_7rem_1.5rem]",
        )}
      >
        <DropdownMenu>
          <DropdownMenuTrigger
            aria-label={t("changeKind", { kind: kindLabel })}
            title={kindLabel}
            className={cn(
              shipmentFrame,
              "items-center border-trovela-creme px-1 outline-none focus-visible:border-trovela-navy data-popup-open:border-trovela-navy",
            )}
          >
            <img src={image} alt="" className="size-9 object-contain" />
          </DropdownMenuTrigger>
          <DropdownMenuContent align="start" className="w-72">
            <ShipmentKindMenu menu={menu} current={shipmentItemTileKey(item)} onPick={onKind} />
          </DropdownMenuContent>
        </DropdownMenu>
        <ShipmentField
          label={t("what")}
          invalid={isInvalid("description")}
          inputRef={description}
          inputProps={{
            ...described,
            value: item.description ?? "",
            maxLength: MAX_DESCRIPTION_LENGTH,
            placeholder: t(needsWords ? "customDescriptionPlaceholder" : "whatPlaceholder"),
            "aria-required": (needsWords && showErrors) || undefined,
            autoComplete: "off",
            onChange: (event) => onChange({ description: event.target.value }),
            // Leaving the field marks the group, so nothing is reported while the first letters
            // are typed.
            onBlur: () => touch("description"),
          }}
        />
        <div
          className={cn(
            "col-span-3 grid grid-cols-2 gap-2 @min-[22rem]:grid-cols-[minmax(0,1fr)_5.75rem_7rem] @min-[34rem]:contents",
            // On phones the size has a row of its own, or its figures would be cut.
            "[&>:first-child]:@max-[22rem]:col-span-2",
          )}
        >
          {kind === "euro_pallet" ? (
            <ShipmentField
              label={t("dimensionsCm")}
              ariaLabel={t("palletHeight")}
              prefix={`${EURO_PALLET_SIZE.lengthCm} × ${EURO_PALLET_SIZE.widthCm} ×`}
              invalid={isInvalid("dimensions")}
              inputProps={{
                ...described,
                ...height,
                inputMode: "decimal",
                autoComplete: "off",
                placeholder: t("height"),
                onBlur() {
                  // This handler replaces the one spread in from `height`, so that one has to be
                  // called here or the number field would miss its blur.
                  height.onBlur();
                  touch("dimensions");
                },
              }}
            />
          ) : (
            <ShipmentSizeField
              label={t("dimensionsCm")}
              item={item}
              estimate={estimate}
              invalid={isInvalid("dimensions")}
              onBlur={() => touch("dimensions")}
              onChange={onChange}
            />
          )}
          <ShipmentField
            label={t("weight")}
            ariaLabel={t("weightKg")}
            unit="kg"
            invalid={isInvalid("weight")}
            inputProps={{
              ...described,
              ...weight,
              inputMode: "decimal",
              autoComplete: "off",
              placeholder: "–",
            }}
          />
          <ShipmentQuantityStepper quantity={item.quantity} onStep={onStep} />
        </div>
        <MoreDetails item={item} showBarcode={showBarcode} onChange={onChange} onRemove={onRemove} />
      </div>
      {errors[0] && (
        <p id={errorId} role="alert" className="mt-1 text-[13px] text-destructive">
          {t(`errors.${errors[0].key}`)}
        </p>
      )}
    </div>
  );
}

type MoreDetailsProps = Pick<ShipmentItemRowProps, "item" | "showBarcode" | "onChange" | "onRemove">;

/**
 * Holds what few items need: handling flags, barcode and removal. A flag button sends a patch with
 * its own key turned round, such as `{ fragile: true }` when it was unset, and leaves the other
 * flags out.
 */
function MoreDetails({ item, showBarcode, onChange, onRemove }: MoreDetailsProps) {
  const t = useTranslations("transportChoice.shipment");
  // Puts a dot on the closed button, as the details are otherwise out of sight. One set flag is
  // enough; a barcode made only of spaces is not. A stored barcode counts even while `showBarcode`
  // hides its field.
  const hasDetails = HANDLING_FLAGS.some((flag) => item[flag]) || Boolean(item.barcode?.trim());
  return (
    <Popover>
      <PopoverTrigger
        aria-label={t("moreDetails")}
        title={t("moreDetails")}
        className={cn(
          "relative flex h-(--goods-field,62px) items-center justify-center rounded-md text-trovela-grey outline-none",
          "col-start-3 row-start-1 hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue @min-[34rem]:col-start-6",
        )}
      >
        <EllipsisVertical aria-hidden="true" className="size-4" />
        {hasDetails && <span className="absolute end-0 top-1/2 mt-[-14px] size-2 rounded-full bg-trovela-navy" />}
      </PopoverTrigger>
      <PopoverContent align="end" className="w-80">
        <PopoverTitle className="mb-3 font-semibold text-base">{t("moreDetails")}</PopoverTitle>
        <div className="flex flex-wrap gap-2">
          {HANDLING_FLAGS.map((flag) => (
            <Button
              key={flag}
              variant="outline"
              aria-pressed={item[flag]}
              onClick={() => onChange({ [flag]: !item[flag] })}
              className="h-9 gap-1.5 px-3 text-sm"
            >
              {item[flag] && <Check aria-hidden="true" />}
              {t(flag)}
            </Button>
          ))}
        </div>
        {showBarcode && (
          <ShipmentField
            label={t("barcode")}
            className="mt-3"
            inputProps={{
              value: item.barcode ?? "",
              autoComplete: "off",
              autoCapitalize: "off",
              spellCheck: false,
              // Passed on exactly as typed, spaces included; trimming happens only in the test for
              // the dot.
              onChange: (event) => onChange({ barcode: event.target.value }),
            }}
          />
        )}
        <Button
          variant="ghost"
          onClick={onRemove}
          className="mt-3 h-9 gap-1.5 px-2 text-destructive text-sm hover:text-destructive"
        >
          <Trash2 aria-hidden="true" />
          {t("removeItem")}
        </Button>
      </PopoverContent>
    </Popover>
  );
}
