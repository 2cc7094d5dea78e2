/*
 * Renders the company and tax details that go on documents, together with a list of what is still
 * missing. The profile is read for the active organization and decides what appears: nothing, a
 * loading or failure notice, or the full card. Editors come from a context hook and open from the
 * row buttons; closing one reads the profile again, so the card and its missing fields follow the
 * change.
 */
import { type ReactNode, useState } from "react";
import { NotRead, useOrNone } from "#app/runtime/reading";
import { canManageFleetCompanyDetailsFromRoles, useActiveMemberRoles } from "#app/session";
import { FleetCompanyDetailRow, FleetCompanyDetails } from "#app/verification/legal-forms";
import { joinFacts, joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge, Button, cn } from "#ui/foundation";
import { useActiveOrganizationId, useFleetInvoiceIssuer } from "../data/use-fleet-invoices";
import { useIssuerEditors } from "./issuer-editors";

/**
 * Maps the field names that the profile reports as missing to translation keys.
 */
const FIELD_LABELS = {
  legal_name: "legalName",
  legal_form: "legalForm",
  registered_office: "registeredOffice",
  street_line_1: "street",
  postal_code: "postalCode",
  city: "city",
  country_code: "country",
  contact_email: "contactEmail",
  register_court: "registerCourt",
  register_number: "registerNumber",
  managing_directors: "directors",
  supervisory_board_chair: "supervisoryBoardChair",
} as const;

/**
 * Narrows the type so that a reported name can index FIELD_LABELS; other names take the fallback
 * where the list is built.
 */
const isKnownField = (field: string): field is keyof typeof FIELD_LABELS => field in FIELD_LABELS;

type DocumentIssuerCardProps = {
  /** Further rows below company and tax. */
  children?: ReactNode;
  /**
   * Leaves out the frame and the status badge, for use inside another panel.
   */
  embedded?: boolean;
  /**
   * Runs each time an editor closes, even if nothing was saved.
   */
  onChanged?: () => void;
  taxNotice?: ReactNode;
};

/** Shows how the company appears on its documents, and leads to what is missing there. */
export function DocumentIssuerCard({ children, embedded = false, onChanged, taxNotice }: DocumentIssuerCardProps) {
  const t = useTranslations("documentIssuer");
  const tCompany = useTranslations("settingsPage.organization.form");
  const organizationId = useActiveOrganizationId();
  const issuer = useOrNone(useFleetInvoiceIssuer(organizationId), null);
  const { data: profile } = issuer;
  const { roles } = useActiveMemberRoles();
  // Either editor can be absent, in which case its button and its dialog are left out.
  const { Company, Tax } = useIssuerEditors();
  // One value for both editors, so they cannot be open at the same time.
  const [editor, setEditor] = useState<"company" | "tax" | null>(null);

  // Null means there is no profile to show and hides the card, while undefined goes on to the
  // loading or failure notice below. Merging the two checks would make that notice disappear.
  if (!organizationId || profile === null) return null;
  if (!profile) {
    const waiting = (
      <p id="document-issuer" role="status" className="text-sm text-trovela-grey">
        {t("loading")}
      </p>
    );
    return <NotRead of={issuer} panel failed={tCompany("loadFailed")} waiting={waiting} />;
  }

  // Serves as onOpenChange but ignores the argument, because the editors are mounted already open
  // and the change to expect is closing. The refetch comes without asking whether something was
  // saved.
  const close = () => {
    setEditor(null);
    issuer.refetch();
    onChanged?.();
  };
  // "postal_code" becomes its translated label; a name not in the map is shown as it came, so a
  // missing field is not silently dropped.
  const missing = profile.missingFields.map((field) => (isKnownField(field) ? t(FIELD_LABELS[field]) : field));
  // An absent number leaves an empty or undefined entry, which the filter removes. With no entry
  // left, the row says that tax details are missing.
  const taxNumbers = [
    profile.vatId && t("vatIdValue", { value: profile.vatId }),
    profile.taxNumber && t("taxNumberValue", { value: profile.taxNumber }),
  ].filter(Boolean);
  const edits = { variant: "outline", size: "chat" } as const;

  return (
    <section
      id="document-issuer"
      aria-labelledby="document-issuer-title"
      className={cn(!embedded && "rounded-2xl border border-trovela-creme bg-white p-6")}
    >
      <header className="flex items-start justify-between gap-4">
        <div>
          <h2 id="document-issuer-title" className="font-semibold text-lg">
            {t("title")}
          </h2>
          <p className="mt-1 text-sm text-trovela-grey">{t("description")}</p>
        </div>
        {!embedded && !(profile.ready && taxNotice) && (
          <Badge variant={profile.ready ? "success" : "warning"}>
            {profile.ready ? t("ready") : t("companyIncomplete")}
          </Badge>
        )}
      </header>
      {missing.length > 0 && (
        <p className="mt-4 rounded-lg bg-amber-bg px-3 py-2 text-amber-text text-sm">
          {t("missingForDocuments", { fields: joinWords(missing) })}
        </p>
      )}
      <dl className="mt-2 [&>*+*]:border-trovela-creme [&>*+*]:border-t">
        <FleetCompanyDetailRow
          label={t("companyTitle")}
          action={
            Company &&
            canManageFleetCompanyDetailsFromRoles(roles) && (
              <Button {...edits} aria-label={t("companyEditLong")} onClick={() => setEditor("company")}>
                {missing.length > 0 ? t("companyComplete") : t("companyEdit")}
              </Button>
            )
          }
        >
          <FleetCompanyDetails profile={profile} showContacts />
        </FleetCompanyDetailRow>
        <FleetCompanyDetailRow
          label={t("taxDetails")}
          action={
            Tax && (
              <Button {...edits} aria-label={t("taxDetailsEditLong")} onClick={() => setEditor("tax")}>
                {t("taxDetailsEdit")}
              </Button>
            )
          }
        >
          {taxNumbers.length > 0 ? joinFacts(taxNumbers) : t("taxDetailsMissing")}
          {taxNotice}
        </FleetCompanyDetailRow>
        {children}
      </dl>
      {Company && editor === "company" && <Company open organizationId={organizationId} onOpenChange={close} />}
      {Tax && editor === "tax" && <Tax open organizationId={organizationId} onOpenChange={close} />}
    </section>
  );
}
