/*
 * Draws the fields of a customer account, with the less common ones folded away. The form holds no
 * values itself: each field hands its own changed part to the parent, which sends the merged
 * values back down. The senders of order emails are edited as chips. Text typed there is split,
 * normalized and checked before it joins the list, and what is refused stays in the field.
 */
import { ChevronDown } from "lucide-react";
import { useId, useState } from "react";
import { useTranslations } from "#ui/environment";
import { ChipInput, SelectField, SelectFieldShell, StandardInput, StandardTextarea } from "#ui/fields";
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from "#ui/foundation";
import { normalizeOrderEmailSender } from "../rules/crm-form-utils";
import { CRM_ACCOUNT_TYPES, crmAccountTypeLabel } from "../rules/crm-utils";
import { COMPACT_TEXTAREA, type CrmFormProps } from "./crm-form-props";
import { CrmShipmentNotificationsRow } from "./crm-shipment-notifications-row";

const EXAMPLE_SHORT_NAME = "KRANZ";

type CrmAccountFormProps = CrmFormProps & {
  /**
   * What has been typed into the sender field but is not a chip yet. It lives in the parent, apart
   * from the form values, so the parent can see text that was never committed.
   */
  senderDraft: string;
  onSenderDraftChange: (draft: string) => void;
  /** The account being edited; empty for a new one. */
  accountId: string;
};

/**
 * Changes are partial, so the parent has to merge them into its values; replacing the values would
 * lose the other fields. The row for shipment notifications gets the name as it is currently
 * typed, trimmed, and not the saved one.
 */
export function CrmAccountForm({ values, onChange, senderDraft, onSenderDraftChange, accountId }: CrmAccountFormProps) {
  const t = useTranslations("fleetCrmManager");
  const id = useId();
  return (
    <>
      <StandardInput
        label={t("accountName")}
        size="sm"
        required
        value={values.displayName}
        onChange={({ target }) => onChange({ displayName: target.value })}
      />
      <SelectField
        id={`${id}-type`}
        label={t("accountTypeLabel")}
        size="sm"
        value={values.accountType}
        options={CRM_ACCOUNT_TYPES.map((type) => ({ value: String(type), label: crmAccountTypeLabel(type, t) }))}
        onValueChange={(accountType) => onChange({ accountType })}
      />
      <Collapsible>
        <CollapsibleTrigger className="group flex w-full items-center justify-between gap-2 rounded-sm text-start outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue">
          <span className="flex flex-col">
            <span className="font-medium text-sm">{t("form.moreDetails")}</span>
            <span className="text-trovela-grey text-xs">{t("form.moreDetailsHint")}</span>
          </span>
          <ChevronDown aria-hidden="true" className="size-4 group-data-panel-open:rotate-180" />
        </CollapsibleTrigger>
        <CollapsibleContent>
          <div className="flex flex-col gap-5 pt-5">
            <StandardInput
              label={t("shortName")}
              size="sm"
              helperText={t("shortNameHint", { example: EXAMPLE_SHORT_NAME })}
              value={values.shortName}
              onChange={({ target }) => onChange({ shortName: target.value })}
            />
            <OrderEmailSenders
              senders={values.orderEmailSenders}
              onChange={(orderEmailSenders) => onChange({ orderEmailSenders })}
              draft={senderDraft}
              onDraftChange={onSenderDraftChange}
            />
            <CrmShipmentNotificationsRow accountId={accountId} accountName={values.displayName.trim()} />
            <StandardTextarea
              containerStyle={COMPACT_TEXTAREA}
              label={t("notesLabel")}
              value={values.notes}
              onChange={({ target }) => onChange({ notes: target.value })}
            />
          </div>
        </CollapsibleContent>
      </Collapsible>
    </>
  );
}

/**
 * Both the list and the draft are controlled from outside. Only the mark for a refused entry is
 * kept inside.
 */
type OrderEmailSendersProps = {
  senders: readonly string[];
  onChange: (senders: string[]) => void;
  draft: string;
  onDraftChange: (draft: string) => void;
};

function OrderEmailSenders({ senders, onChange, draft, onDraftChange }: OrderEmailSendersProps) {
  const t = useTranslations("fleetCrmManager");
  const id = useId();
  const [isRefused, setRefused] = useState(false);

  // Turns typed or pasted text into chips. Say the list is [s1], the text is "s1;s2;bad", and only
  // "bad" is refused: the accepted parts are s1 and s2, the list becomes [s1, s2], and "bad" stays
  // as the draft with the error shown.
  function commit(text: string): void {
    // Commas, semicolons and line breaks all separate, so a pasted list works in one go. Blank
    // parts, such as the one after a trailing comma, are dropped and do not count as refused.
    const typed = text.split(/[,;\n]/).filter((part) => part.trim());
    // The normalizer gives null or undefined for a part it refuses, which becomes an empty array
    // here and so disappears from the result.
    const accepted = typed.flatMap((part) => normalizeOrderEmailSender(part) ?? []);
    const refused = typed.filter((part) => !normalizeOrderEmailSender(part));
    // Duplicates are removed after normalizing, so two spellings with the same normal form give
    // one chip. The sender also serves as the chip's id and has to be unique. If nothing was
    // accepted, the list is left alone.
    if (accepted.length > 0) onChange([...new Set([...senders, ...accepted])]);
    // Refused parts return to the field to be corrected. When all were accepted, this is an empty
    // string and clears the field.
    onDraftChange(refused.join(", "));
    setRefused(refused.length > 0);
  }

  return (
    <SelectFieldShell
      id={id}
      label={t("orderEmailSenders")}
      helperText={t("orderEmailSendersHint")}
      errorText={isRefused ? t("orderEmailSenderInvalid") : undefined}
    >
      {({ "aria-describedby": describedBy }) => (
        <ChipInput
          id={id}
          {...(describedBy && { "aria-describedby": describedBy })}
          placeholder={t("orderEmailSendersPlaceholder")}
          chips={senders.map((sender) => ({ id: sender, label: sender }))}
          draft={draft}
          onDraftChange={(next) => {
            // Typing takes the error away at once; the text is judged again only at the next
            // commit.
            setRefused(false);
            onDraftChange(next);
          }}
          onCommit={commit}
          onRemoveChip={(removed) => onChange(senders.filter((sender) => sender !== removed))}
          onRemoveLast={() => onChange(senders.slice(0, -1))}
          removeChipLabel={({ label }) => t("removeOrderEmailSender", { sender: label })}
        />
      )}
    </SelectFieldShell>
  );
}
