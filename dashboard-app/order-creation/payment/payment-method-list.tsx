/*
 * Turns the ways to pay for an order into rows and draws them as one radio group. The rows are
 * worked out from the props by a plain function, so they can be had without rendering. A pick
 * comes back as a row's value, is looked up among the same rows and is handed to the parent
 * through callbacks. No selection is kept here: a pick shows once the parent passes new props.
 */
import { Banknote, CreditCard, type LucideIcon, ReceiptText, Wallet } from "lucide-react";
import type { ReactNode } from "react";
import { RadioGroup, RadioGroupItem } from "#ui/fields";
import { cn, Label } from "#ui/foundation";
import type { OnlineMethod } from "./payment-calls";
import { PAYMENT_CHOICES, type PaymentChoice } from "./payment-plan";

type PaymentMethodListProps = {
  paymentMethodLabel: string;
  paymentOptions: Record<PaymentChoice, string>;
  paymentHints?: Partial<Record<PaymentChoice, string>>;
  unavailablePaymentMethods?: readonly PaymentChoice[];
  paymentMethod: PaymentChoice | null;
  onPaymentChange: (choice: PaymentChoice) => void;
  visiblePaymentMethods: readonly PaymentChoice[];
  disabled?: boolean;
  onlineMethods?: readonly OnlineMethod[];
  onlineMethod?: string;
  onOnlineMethodChange?: (id: string) => void;
  onlineDetails?: ReactNode;
  cashDetails?: ReactNode;
  balanceDetails?: ReactNode;
  invoiceDetails?: ReactNode;
  /** Helps a balance that does not suffice. */
  balanceAction?: ReactNode;
};

/**
 * `value` tells rows apart within the group, while `choice` is what the parent hears. Several rows
 * can share the choice "online"; `onlineMethod` is then what sets them apart.
 */
export type PaymentOption = {
  value: string;
  choice: PaymentChoice;
  onlineMethod?: string;
  label: string;
  hint?: string | undefined;
  selected: boolean;
  unavailable: boolean;
};

/**
 * Keeps provider ids apart from the plain choices, as both are values of one radio group: an id
 * "cash" becomes "online:cash" and can't be mistaken for the cash row.
 */
const ONLINE = "online:";

/** The rows to choose from. Where the provider has several ways to pay online, each is one. */
export function paymentOptionRows({
  visiblePaymentMethods,
  paymentOptions,
  paymentHints = {},
  unavailablePaymentMethods = [],
  paymentMethod,
  onlineMethods = [],
  onlineMethod,
}: Omit<PaymentMethodListProps, "paymentMethodLabel" | "onPaymentChange">): PaymentOption[] {
  // Filtering the full list, not the visible one, fixes the order on screen: visible ["cash",
  // "invoice"] still gives invoice first, then cash.
  return PAYMENT_CHOICES.filter((choice) => visiblePaymentMethods.includes(choice)).flatMap(
    (choice): PaymentOption[] => {
      const selected = choice === paymentMethod;
      // Without provider methods, "online" falls through to a single row with its own label. With
      // them, a row is selected only if its id matches too, so an `onlineMethod` that isn't in the
      // list leaves no row selected.
      if (choice === "online" && onlineMethods.length > 0) {
        return onlineMethods.map(({ id, description }) => ({
          value: ONLINE + id,
          choice,
          onlineMethod: id,
          label: description,
          selected: selected && onlineMethod === id,
          unavailable: false,
        }));
      }
      // The current choice stays available even when listed as unavailable, so its details remain
      // open below it. `balanceAction` therefore shows only while balance is not the selected
      // choice.
      const unavailable = !selected && unavailablePaymentMethods.includes(choice);
      return [
        { value: choice, choice, label: paymentOptions[choice], hint: paymentHints[choice], selected, unavailable },
      ];
    },
  );
}

const MARKS: Record<PaymentChoice, LucideIcon> = {
  invoice: ReceiptText,
  online: CreditCard,
  balance: Wallet,
  cash: Banknote,
};

/** How the order is paid. What a way to pay still needs is asked below its row. */
export function PaymentMethodList(props: PaymentMethodListProps) {
  const { paymentMethodLabel, paymentMethod, onPaymentChange, onOnlineMethodChange, disabled = false } = props;
  const rows = paymentOptionRows(props);
  const details: Record<PaymentChoice, ReactNode> = {
    online: props.onlineDetails,
    cash: props.cashDetails,
    balance: props.balanceDetails,
    invoice: props.invoiceDetails,
  };

  // Going from cash to "online:x" reports the method first, then the choice. Going on to
  // "online:y" reports the method alone, since the choice is still online. Unknown values and
  // unavailable rows report nothing.
  function choose(value: string): void {
    const row = rows.find((option) => option.value === value);
    if (!row || row.unavailable) return;
    if (row.onlineMethod) onOnlineMethodChange?.(row.onlineMethod);
    if (row.choice !== paymentMethod) onPaymentChange(row.choice);
  }

  return (
    <RadioGroup
      aria-label={paymentMethodLabel}
      value={rows.find(({ selected }) => selected)?.value ?? ""}
      onValueChange={choose}
      disabled={disabled}
    >
      {rows.map((row) => (
        <div
          // The provider's ways arrive later. The first of them takes the place of "online", with the focus that may be there.
          key={rows.find(({ choice }) => choice === row.choice) === row ? row.choice : row.value}
          className={cn(
            "rounded-field border",
            row.selected
              ? "border-trovela-navy bg-trovela-surface ring-1 ring-trovela-navy"
              : "border-trovela-creme-dark",
          )}
        >
          <PaymentRow row={row} disabled={disabled} />
          {row.selected && details[row.choice] && <div className="px-4 pb-4">{details[row.choice]}</div>}
          {row.choice === "balance" && row.unavailable && props.balanceAction && (
            <div className="px-4 pb-4">{props.balanceAction}</div>
          )}
        </div>
      ))}
    </RadioGroup>
  );
}

/**
 * Disabling the whole list leaves the rows at full opacity; only an unavailable row is dimmed.
 */
function PaymentRow({ row, disabled }: { row: PaymentOption; disabled: boolean }) {
  const Mark = MARKS[row.choice];
  return (
    <Label
      className={cn(
        "flex min-h-15.5 items-center gap-3 px-4 leading-normal",
        row.unavailable ? "opacity-60" : !disabled && "cursor-pointer",
      )}
    >
      <RadioGroupItem value={row.value} disabled={disabled || row.unavailable} />
      <span className="flex-1 font-medium text-[15px]">{row.label}</span>
      {row.hint && <span className="text-end font-normal text-sm text-trovela-grey">{row.hint}</span>}
      <Mark aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
    </Label>
  );
}
