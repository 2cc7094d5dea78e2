/*
 * Shows the monthly cap and lets the user change it in place. The text state doubles as the switch
 * between reading and editing: the edit button fills it, and saving, discarding or an unchanged
 * amount empties it. Amounts are held in cents as bigint and become text only for the input and
 * the messages. A cap of 0n is shown as no cap.
 */
import { useState } from "react";
import { formatTmsMoney, readTmsErrorInfo, useSetTmsUsageCap } from "#app/plans-payments/contract";
import { formatCentsInput, parseMoneyInput } from "#app/runtime";
import { useUnsavedChanges } from "#app/runtime/records";
import { FleetCompanyDetailRow } from "#app/verification/legal-forms";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, StandardInput } from "#ui/foundation";
import { toast } from "#ui/toast";

/** An amount as the user would type it. */
const tmsCapEditText = (cents: bigint, locale: string): string =>
  locale.startsWith("de") ? formatCentsInput(cents).replace(".", ",") : formatCentsInput(cents);

type TmsAiCapRowProps = { contract: TmsContract; currency: string };

/** The most that requests to the assistant may cost in a month. */
export function TmsAiCapRow({ contract: { organizationId, aiOverageCapCents: cap }, currency }: TmsAiCapRowProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.contractSection");
  const locale = useLocale();
  const save = useSetTmsUsageCap(organizationId);
  // Undefined means not editing. An emptied input is "" and keeps the form open, so test against
  // undefined, not for truthiness.
  const [text, setText] = useState<string>();
  const [error, setError] = useState<string>();
  const isEditing = text !== undefined;
  // Compares with the very text the form was opened with, so opening it and typing nothing doesn't
  // count as a change.
  useUnsavedChanges(isEditing && text !== tmsCapEditText(cap, locale), save.isPending);
  const money = (cents: bigint | number) => formatTmsMoney(cents, currency, locale);

  // Saves the earlier cap through the same mutation, but its toast offers no further undo, and a
  // failure shows as a toast because the form is already closed by then.
  const undo = (before: bigint) =>
    save.mutate(before, {
      onSuccess: () => void toast.success(t("capSaved", { cap: money(before) })),
      onError: () => void toast.error(t("failed")),
    });
  const submit = () => {
    const cents = parseMoneyInput(text ?? "");
    // Compared with null because 0 is a valid amount, which a test for truthiness would refuse.
    if (cents === null) {
      setError(t("capInvalid"));
      return;
    }
    // The same amount closes the form without a request, even if it was typed differently.
    if (cents === cap) {
      setText(undefined);
      return;
    }
    setError(undefined);
    save.mutate(cents, {
      onSuccess: () => {
        setText(undefined);
        // The click handler keeps the cap of this render, the one before the save. Going from
        // 5000n to 8000n, undo sends 5000n, even after the contract has been read again with
        // 8000n.
        toast.success(t("capSaved", { cap: money(cents) }), {
          actionProps: { children: t("undo"), onClick: () => undo(cap) },
        });
      },
      // Leaves the text alone, so the form stays open and the user can correct the amount.
      onError: (failure) => {
        const { reason, maxCents } = readTmsErrorInfo(failure) ?? {};
        // The limit is named only if the error carries one; otherwise the general message has to
        // do.
        const isTooHigh = reason === "USAGE_CAP_OUT_OF_RANGE" && maxCents !== undefined;
        setError(isTooHigh ? t("capTooHigh", { max: money(maxCents) }) : t("failed"));
      },
    });
  };

  return (
    <FleetCompanyDetailRow
      label={t("aiCapRow")}
      action={
        !isEditing && (
          <Button
            variant="outline"
            size="chat"
            onClick={() => {
              // Discarding resets only the text, so an old error would show up again on the next
              // edit.
              setError(undefined);
              setText(tmsCapEditText(cap, locale));
            }}
          >
            {t("edit")}
          </Button>
        )
      }
    >
      {isEditing ? (
        <form
          noValidate
          className="flex flex-wrap items-end gap-3"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and reload the page.
            event.preventDefault();
            submit();
          }}
        >
          <StandardInput
            size="sm"
            containerClassName="w-52"
            label={t("aiCapLabel", { currency: currency.toUpperCase() })}
            inputMode="decimal"
            autoComplete="off"
            autoFocus
            errorText={error}
            disabled={save.isPending}
            value={text}
            onChange={({ currentTarget }) => {
              setText(currentTarget.value);
              setError(undefined);
            }}
          />
          <Button type="submit" size="chat" className="h-10" disabled={save.isPending}>
            {t("save")}
          </Button>
          <Button
            variant="link"
            size="auto"
            className="h-10 text-sm"
            disabled={save.isPending}
            onClick={() => setText(undefined)}
          >
            {t("discard")}
          </Button>
        </form>
      ) : cap > 0n ? (
        t("aiCapValue", { cap: money(cap) })
      ) : (
        t("aiCapNone")
      )}
      <span className="mt-2 block text-trovela-grey">{t("aiCapHint")}</span>
    </FleetCompanyDetailRow>
  );
}
