/*
 * Draws readiness items as rows and supplies the row building blocks that the other compliance
 * lists share. For each item, `complianceAction` decides from code, status and ownership what a
 * click opens, and the row passes that drawer to the caller without opening anything itself.
 * Titles adapt to the legal form of the company. Owners also get a row for the people when the
 * items do not include one.
 */
import type { ReactNode } from "react";
import { registrationDocumentKind, useFleetLegalForm } from "#app/fleet-admin/company";
import { useActiveMemberRoles } from "#app/session";
import { type ReadinessItem, ReadinessRowContent } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { type ComplianceDrawer, complianceAction, needsFleet } from "../rules/compliance-items";

/** Names what the platform asks for, in the words that suit the company. */
function useItemTitle() {
  const t = useTranslations("fleetMarketplaceReadiness");
  const { structure, legalForm } = useFleetLegalForm();
  const registration = registrationDocumentKind(legalForm);
  return (code: ReadinessItem["code"]): string => {
    // The specific wordings are tried first. Another structure, or a legal form without a known
    // registration document, falls through to the general title of the code.
    if (code === "PEOPLE_VERIFICATION" && structure === "sole_owner") return t(`items.${code}.titleSoleOwner`);
    if (code === "PEOPLE_VERIFICATION" && structure === "partnership") return t(`items.${code}.titlePartnership`);
    if (code === "BUSINESS_REGISTRATION_DOCUMENT" && registration) {
      return t(`registration.documentTypes.${registration as "gewerbeanmeldung" | "handelsregisterauszug"}`);
    }
    return t(`items.${code}.title`);
  };
}

type ReadinessItemListProps = {
  items: readonly ReadinessItem[];
  /** How far the directors and owners are, where the list does not name them itself. */
  peopleStatus?: ReadinessItem["status"] | undefined;
  /** The member may open the rows. */
  interactive: boolean;
  /** What comes next. */
  nextCode?: ReadinessItem["code"];
  /**
   * Receives the drawer to show. The caller has to keep it in state and render it.
   */
  onOpenFocusDrawer: (drawer: ComplianceDrawer) => void;
};

/** What the platform wants to know of a fleet, with the way to settle each. */
export function ReadinessItemList({
  items,
  peopleStatus = "ready",
  interactive,
  nextCode,
  onOpenFocusDrawer,
}: ReadinessItemListProps) {
  const t = useTranslations("fleetMarketplaceReadiness");
  const tChecks = useTranslations("fleetChecks");
  const tPeople = useTranslations("verificationPeople");
  const titleOf = useItemTitle();
  const isOwner = useActiveMemberRoles().roles.includes("owner");
  // Keeps the people from appearing twice: the extra row below is left out when the items already
  // have one.
  const listsPeople = items.some(({ code }) => code === "PEOPLE_VERIFICATION");

  // Asks for the action regardless of `interactive`, so a member who can only read still sees what
  // is needed. An open company check reads as a permission notice for a non-owner and as a call to
  // action for an owner. Settled or pending items show their status.
  function subtitleOf(item: ReadinessItem): string {
    const action = complianceAction(item, isOwner);
    if (needsFleet(item) && action?.kind === "ownerOnly") return tChecks("errors.permission");
    if (needsFleet(item) && action?.kind === "focus" && action.hint) return t(`drawer.${action.hint}`);
    return t(`statuses.${item.status}`);
  }

  return (
    <ComplianceRows>
      {items.map((item) => {
        // Without an action of kind `focus` there is no drawer, so `onOpen` stays undefined and
        // the row is drawn as plain text. That covers read-only lists, owner-only items and codes
        // with nothing to open.
        const action = interactive ? complianceAction(item, isOwner) : null;
        const drawer = action?.kind === "focus" ? action.drawer : undefined;
        return (
          <ComplianceRow
            key={item.code}
            status={item.status}
            title={titleOf(item.code)}
            subtitle={subtitleOf(item)}
            isNext={item.code === nextCode}
            onOpen={drawer && (() => onOpenFocusDrawer(drawer))}
          />
        );
      })}
      {interactive && isOwner && !listsPeople && (
        <ComplianceRow
          status={peopleStatus}
          title={tPeople("title")}
          subtitle={tPeople("edit")}
          onOpen={() => onOpenFocusDrawer({ kind: "people" })}
        />
      )}
    </ComplianceRows>
  );
}

export const ComplianceRows = ({ children }: { children: ReactNode }) => (
  <ul className="overflow-hidden rounded-xl border border-trovela-creme-dark [&>*+*]:border-trovela-creme [&>*+*]:border-t">
    {children}
  </ul>
);

/**
 * `onOpen` and `children` exclude each other in effect: a row that opens something does not render
 * its children.
 */
type ComplianceRowProps = {
  status: ReadinessItem["status"];
  title: ReactNode;
  subtitle: ReactNode;
  isNext?: boolean;
  onOpen?: (() => void) | undefined;
  /** Stands at the end of a row that does not open itself. */
  children?: ReactNode;
};

/** One line of a list: a button where it opens something. */
export function ComplianceRow({ isNext = false, onOpen, children, ...content }: ComplianceRowProps) {
  const look = cn(
    "flex min-h-14 w-full items-center gap-3 px-4 py-3",
    isNext && "shadow-[inset_3px_0_0] shadow-trovela-navy",
  );
  // `content` holds what is left of the props: status, title and subtitle.
  const row = <ReadinessRowContent {...content} actionable={onOpen !== undefined} highlighted={isNext} />;
  // A row that opens is one whole button, and a button must not contain another one. Rows with a
  // control of their own therefore use the plain `div`.
  return (
    <li aria-current={isNext ? "step" : undefined}>
      {onOpen ? (
        <button
          type="button"
          onClick={onOpen}
          className={cn(
            look,
            "outline-none hover:bg-trovela-creme/40 focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset",
          )}
        >
          {row}
        </button>
      ) : (
        <div className={look}>
          {row}
          {children}
        </div>
      )}
    </li>
  );
}
