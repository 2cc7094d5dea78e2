/*
 * Wraps a name field and turns what is typed into it into a list of directory hits. An input event
 * inside the wrapper opens the list, a long enough text starts the search through `useCrmParties`,
 * and focus leaving the wrapper closes it. A click hands the hit to `pick`, which resolves it to a
 * full prefill before the parent hears of it through `onPick`. The text itself belongs to the
 * parent, while this component holds only whether the list is open and which hit is being
 * resolved.
 */
import { Building2, UserRound } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { CrmOrderPrefill } from "#sdk/gen/crm/v1/crm_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import { type CrmPartyHit, resolveCrmParty, useCrmParties } from "./crm-directory";

type CrmSuggestionListProps = {
  /** The fleet whose directory is searched; nobody's without one. */
  organizationId: string | undefined;
  typed: string;
  onPick: (party: CrmOrderPrefill | undefined) => void;
  /** The field for a person's name. */
  children: ReactNode;
};

/**
 * Counted after trimming: " a " has one character and starts no search, "ab" does.
 */
const MIN_LENGTH = 2;

/** Offers the people and business partners of the directory under the field in which somebody is being named. */
export function CrmSuggestionList({ organizationId = "", typed, onPick, children }: CrmSuggestionListProps) {
  const t = useTranslations("dashboardPlaceOrder");
  const tError = useTranslations("personDetail.error");
  const [isOpen, setOpen] = useState(false);
  const [resolvingId, setResolvingId] = useState<string>();
  // Both conditions matter: a field that arrives already filled offers nothing until somebody
  // types in it, since only an input event opens the list.
  const isSearching = isOpen && typed.trim().length >= MIN_LENGTH;
  const { parties } = useCrmParties(isSearching ? organizationId : "", typed);
  // Checked again here, so that results the query may still hold from an earlier search don't show
  // once the list is closed or the text too short.
  const hits = isSearching && organizationId ? (parties.data ?? []) : [];

  // Resolves one hit at a time: while `resolvingId` is set, every button in the list is disabled,
  // so a second click can't start a competing pick.
  async function pick(hit: CrmPartyHit): Promise<void> {
    setResolvingId(hit.id);
    try {
      onPick(await resolveCrmParty(organizationId, hit));
      // Comes after the await, so the list stays open with its spinner until the party is there.
      // When resolving fails, this is skipped and another hit can be tried.
      setOpen(false);
    } catch {
      toast.error(tError("title"));
    }
    // Runs after success and failure alike, because the catch swallows the error. Without it the
    // buttons would stay disabled.
    setResolvingId(undefined);
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears whether somebody works inside.
    <div
      className="relative"
      onInput={() => setOpen(true)}
      onBlur={({ currentTarget, relatedTarget }) => !currentTarget.contains(relatedTarget) && setOpen(false)}
    >
      {children}
      {hits.length > 0 && (
        <ul className="absolute inset-x-0 top-full z-10 mt-1 max-h-56 overflow-y-auto rounded-field border border-trovela-creme-dark bg-white p-1 shadow-float">
          {hits.map((hit) => {
            const isAccount = hit.kind === "account";
            const Icon = isAccount ? Building2 : UserRound;
            const badge = t(isAccount ? "internalCrmBadgeAccount" : "internalCrmBadgeContact");
            return (
              <li key={`${hit.kind}:${hit.id}`}>
                <button
                  type="button"
                  disabled={resolvingId !== undefined}
                  // The field keeps the focus.
                  onMouseDown={(event) => event.preventDefault()}
                  onClick={() => pick(hit)}
                  className="flex w-full items-center gap-2 rounded-md px-2 py-1.5 text-start outline-none hover:bg-trovela-creme focus-visible:bg-trovela-creme"
                >
                  {resolvingId === hit.id ? (
                    <Spinner className="size-4 shrink-0" />
                  ) : (
                    <Icon aria-hidden="true" className="size-4 shrink-0" />
                  )}
                  <span className="min-w-0 text-sm">
                    <span className="block truncate font-medium">{hit.title}</span>
                    <span className="block truncate text-xs opacity-70">{joinFacts([badge, hit.subtitle])}</span>
                  </span>
                </button>
              </li>
            );
          })}
        </ul>
      )}
    </div>
  );
}
