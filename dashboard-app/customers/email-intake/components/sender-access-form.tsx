/*
 * Edits who may send orders by e-mail: a policy, and a list of approved senders as chips. The
 * parent owns the chosen policy, while the form owns the list edits, the text being typed and the
 * refusal message. Typed text passes through commit, which parses it and updates all three; submit
 * commits what is left in the field before it calls onSave. The list shown is derived on each
 * render from the stored list and the local edits, so a fresh stored value shows up without an
 * effect.
 */
import { type FormEvent, useId, useState } from "react";
import { sameJson } from "#app/runtime";
import { laidOver, useUnsavedChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { ChipInput, RadioGroup, RadioOptionCard, SelectFieldShell } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import { APPROVED_SENDER_LIMIT, parseSenderRules, refusedSenders } from "../rules/sender-rules";

export type SenderAccess = { policy: "approved_senders" | "any_authenticated_sender"; senders: string[] };

/**
 * The `label` and `hint` entries are translation keys under the senders namespace, not display
 * text; `as const` keeps them literal so that `t` can check them.
 */
const POLICIES = [
  { value: "approved_senders", label: "approved", hint: "approvedHint" },
  { value: "any_authenticated_sender", label: "any", hint: "anyHint" },
] as const;

type SenderAccessFormProps = {
  stored: SenderAccess;
  policy: SenderAccess["policy"];
  disabled: boolean;
  isSaving: boolean;
  onPolicyChange: (policy: SenderAccess["policy"]) => void;
  /** Answers whether it is saved. */
  onSave: (access: SenderAccess) => Promise<boolean>;
};

/** Whose e-mails become orders: everybody's whose address is verified, or those of a list. */
export function SenderAccessForm({
  stored,
  policy,
  disabled,
  isSaving,
  onPolicyChange,
  onSave,
}: SenderAccessFormProps) {
  const t = useTranslations("fleetManagement.emailIntake.senders");
  const id = useId();
  // Undefined means no local edits, and the stored list is shown as it is. Otherwise `found` is
  // the stored list at the last edit and `typed` the list that the edit produced, which lets later
  // changes from the server be told from the user's own.
  const [edited, setEdited] = useState<{ found: string[]; typed: string[] }>();
  const [draft, setDraft] = useState("");
  const [refusal, setRefusal] = useState("");
  // A sender whom a colleague approves meanwhile joins the list.
  const { senders } = edited
    ? laidOver({ senders: edited.found }, { senders: edited.typed }, { senders: stored.senders })
    : stored;
  // `found` has to move along with `typed`: callers build `typed` from the merged list, so it
  // already contains what the server had at this moment.
  const edit = (typed: string[]) => setEdited({ found: stored.senders, typed });
  // Text still in the field counts as a change, so the save button works for a sender that was
  // typed but not yet made into a chip.
  const isChanged = policy !== stored.policy || !sameJson(senders, stored.senders) || draft.trim() !== "";
  useUnsavedChanges(isChanged, isSaving);

  /** Takes what is typed into the list; nothing when some of it cannot be taken. */
  function commit(text: string): string[] | undefined {
    // Senders that can be taken enter the list even when the answer is undefined; undefined only
    // tells submit not to save yet.
    const { rules, invalid, limitReached } = parseSenderRules(senders, text);
    edit(rules);
    setDraft(invalid ? refusedSenders(text) : "");
    // An invalid piece outranks the limit, so just one message shows when both occur.
    setRefusal(invalid ? t("invalid") : limitReached ? t("limit", { count: APPROVED_SENDER_LIMIT }) : "");
    return invalid || limitReached ? undefined : rules;
  }
  function remove(sender: string | undefined): void {
    edit(senders.filter((other) => other !== sender));
    setRefusal("");
  }

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    // The returned list is used instead of `senders`, which still holds this render's value after
    // the state update. An empty draft gives back the current list unchanged.
    const complete = commit(draft);
    // The edits are dropped only after a successful save; a failed one leaves the list as the user
    // typed it.
    if (complete && (await onSave({ policy, senders: complete }))) setEdited(undefined);
  }

  return (
    <AdministrationSurface>
      <form noValidate onSubmit={submit} className="flex flex-col gap-4 text-sm">
        <header>
          <h3 id={`${id}-title`} className="font-semibold text-base">
            {t("title")}
          </h3>
          <p className="text-trovela-grey">{t("text")}</p>
        </header>
        <RadioGroup
          aria-labelledby={`${id}-title`}
          value={policy}
          disabled={disabled}
          onValueChange={(next) => {
            // The radio group hands over a plain value; looking it up in POLICIES narrows it to
            // the policy type without a cast.
            const chosen = POLICIES.find(({ value }) => value === next);
            if (chosen) onPolicyChange(chosen.value);
          }}
          className="@xl:grid-cols-2"
        >
          {POLICIES.map(({ value, label, hint }) => (
            <RadioOptionCard
              key={value}
              value={value}
              label={t(label)}
              description={t(hint)}
              selected={policy === value}
              disabled={disabled}
            />
          ))}
        </RadioGroup>
        {policy === "approved_senders" && (
          <SelectFieldShell id={id} label={t("list")} helperText={t("listHint")} errorText={refusal || undefined}>
            {({ "aria-describedby": describedBy }) => (
              <ChipInput
                id={id}
                {...(describedBy && { "aria-describedby": describedBy })}
                placeholder={t("placeholder")}
                disabled={disabled}
                chips={senders.map((sender) => ({ id: sender, label: sender }))}
                draft={draft}
                onDraftChange={(next) => {
                  setDraft(next);
                  setRefusal("");
                }}
                onCommit={commit}
                onRemoveChip={remove}
                onRemoveLast={() => remove(senders.at(-1))}
                removeChipLabel={({ label }) => t("remove", { sender: label })}
              />
            )}
          </SelectFieldShell>
        )}
        <Button type="submit" size="sm" className="self-start px-4" disabled={disabled || !isChanged}>
          {isSaving && <Spinner className="size-4" />}
          {t("save")}
        </Button>
      </form>
    </AdministrationSurface>
  );
}
