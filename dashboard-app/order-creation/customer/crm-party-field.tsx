/*
 * Searches the directory for a business partner or a person and hands the parent what an order
 * takes over from the one picked. Typed text drives useCrmParties, whose hits fill the list. A
 * picked hit is resolved to its prefill first, and only then does onPick hear of it. Somebody
 * added in the dialog goes through the same pick function, so both ways end alike. The parent owns
 * the value; this component keeps the typed text and whether the dialog is open.
 */
import { Building2, Plus, UserRound } from "lucide-react";
import { useId, useRef, useState } from "react";
import { NotRead, readTogether } from "#app/runtime/reading";
import type { CrmOrderPrefill } from "#sdk/gen/crm/v1/crm_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Combobox, ComboboxContent, ComboboxEmpty, ComboboxField, ComboboxItem, ComboboxList } from "#ui/fields";
import { Button, Label } from "#ui/foundation";
import { toast } from "#ui/toast";
import type { ContactSnapshot } from "../rules/order-stop";
import { type CrmPartyHit, resolveCrmParty, useCrmParties } from "./crm-directory";
import { NewCrmPartyDialog } from "./new-crm-party-dialog";

/**
 * The value carries just an id, a name and whether it is a person, while onPick gets the full
 * prefill. Turning one into the other is up to the parent.
 */
type CrmPartyFieldProps = {
  organizationId: string;
  label: string;
  /** What stands around the field says the same. */
  isLabelHidden?: boolean;
  /** Who is chosen: a business partner, or a person who works for none. */
  value: { id: string; name: string; isPerson?: boolean } | undefined;
  /** Gets what the directory knows of whoever was picked; nothing when the field is emptied. */
  onPick: (party: CrmOrderPrefill | undefined) => void | Promise<void>;
  /** Who is probably meant by somebody new. */
  suggestedContact?: ContactSnapshot | undefined;
};

/**
 * The chosen party is built anew on each render and has an empty subtitle, so neither object
 * identity nor a comparison of all fields would find it in the list.
 */
const isSameParty = (one: CrmPartyHit, other: CrmPartyHit) => one.id === other.id;

/** Picks a business partner or one of his people from the directory, or adds a new one. */
export function CrmPartyField({
  organizationId,
  label,
  isLabelHidden = false,
  value,
  onPick,
  suggestedContact,
}: CrmPartyFieldProps) {
  const t = useTranslations("fleetCrmManager");
  const tForm = useTranslations("dashboardPlaceOrder");
  const tError = useTranslations("personDetail.error");
  const id = useId();
  const chosen: CrmPartyHit | null = value
    ? { kind: value.isPerson ? "contact" : "account", id: value.id, title: value.name, subtitle: "" }
    : null;
  // Text equal to the chosen name means that nobody else is being looked for: the search goes out
  // with an empty query, and the dialog gets no suggested name. With "North" chosen as an account,
  // "North" or an empty field offers a new contact there, while "South" offers a new account.
  const [typed, setTyped] = useState(value?.name ?? "");
  const [isAdding, setAdding] = useState(false);
  // What was picked is no search.
  const { parties, isSearching } = useCrmParties(organizationId, typed === value?.name ? "" : typed);
  // Decides what an empty list says. Once the hits have been read, it can say that nobody matches;
  // before that, NotRead takes the place, with a text for a failure and nothing while waiting.
  const found = readTogether({ parties });

  // Whoever has chosen a business partner and types nobody else adds one of his people.
  const account =
    value && !value.isPerson && (typed === value.name || !typed.trim())
      ? { id: value.id, displayName: value.name }
      : undefined;

  // While the directory is asked, somebody fills in the rest of the form, or picks again.
  const latest = useRef({ onPick, pressed: 0 });
  // Renewed on each render, so that a pick which began earlier calls the present callback after
  // its wait. The one from its own render could work with outdated form data.
  latest.current.onPick = onPick;
  async function pick(hit: CrmPartyHit | null): Promise<void> {
    // Numbers the picks, so that only the last one counts. If A is picked as 1 and B as 2, a late
    // answer for A finds 2 in the ref and is dropped, whichever answer comes first.
    latest.current.pressed += 1;
    const { pressed } = latest.current;
    // Emptying needs no request, but it has been counted above. An answer still under way can
    // therefore not fill the field again.
    if (!hit) return onPick(undefined);
    try {
      const party = await resolveCrmParty(organizationId, hit);
      if (pressed === latest.current.pressed) await latest.current.onPick(party);
    } catch {
      // Reached when the lookup fails, and also when an awaited onPick rejects. Nothing is rolled
      // back here, as the selection lives with the parent.
      toast.error(tError("title"));
    }
  }

  return (
    <div className="flex flex-col gap-1.5">
      <Label htmlFor={id} className={isLabelHidden ? "sr-only" : "text-label"}>
        {label}
      </Label>
      <div className="flex items-center gap-2">
        <Combobox
          items={parties.data ?? []}
          isSearching={isSearching}
          value={chosen}
          onValueChange={pick}
          onInputValueChange={setTyped}
          itemToStringLabel={({ title }: CrmPartyHit) => title}
          isItemEqualToValue={isSameParty}
          autoHighlight
        >
          <ComboboxField
            id={id}
            label={label}
            placeholder={t("searchPlaceholder")}
            clearLabel={tForm("internalAssignment.removeParty")}
          />
          <ComboboxContent>
            <ComboboxEmpty>
              {found.data ? (
                !isSearching && tForm("internalAssignment.noParty")
              ) : (
                <NotRead of={found} inline className="justify-center" failed={t("loadFailed")} waiting={null} />
              )}
            </ComboboxEmpty>
            <ComboboxList>
              {(hit: CrmPartyHit) => {
                // The search lets through accounts and contacts alone, so whatever is no account
                // is a person. A further kind would need its own icon and badge here.
                const isAccount = hit.kind === "account";
                const Icon = isAccount ? Building2 : UserRound;
                const badge = tForm(isAccount ? "internalCrmBadgeAccount" : "internalCrmBadgeContact");
                return (
                  <ComboboxItem key={`${hit.kind}:${hit.id}`} value={hit}>
                    <Icon aria-hidden="true" className="size-4 shrink-0" />
                    <span className="min-w-0 text-sm">
                      <span className="block truncate font-medium">{hit.title}</span>
                      <span className="block truncate text-xs opacity-70">{joinFacts([badge, hit.subtitle])}</span>
                    </span>
                  </ComboboxItem>
                );
              }}
            </ComboboxList>
          </ComboboxContent>
        </Combobox>
        <Button
          variant="outline"
          className="size-10 shrink-0 p-0"
          aria-label={t(account ? "newContact" : "newAccount")}
          title={t(account ? "newContact" : "newAccount")}
          onClick={() => setAdding(true)}
        >
          <Plus aria-hidden="true" />
        </Button>
      </div>
      <NewCrmPartyDialog
        organizationId={organizationId}
        open={isAdding}
        onOpenChange={setAdding}
        account={account}
        suggestedName={typed === value?.name ? "" : typed}
        suggestedContact={suggestedContact}
        onCreated={pick}
      />
    </div>
  );
}
