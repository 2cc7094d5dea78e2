/*
 * Renders a company from its issuer profile as a few lines of text, and offers a plain row for
 * laying out single details. Each line is joined from the parts that are present, and a line
 * without any is not rendered. The legal form is looked up among the known ones for a translated
 * label.
 */
import type { ReactNode } from "react";
import type { OrganizationDocumentIssuerProfile } from "#sdk/gen/payments/v1/invoicing_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { findIssuerLegalForm } from "./issuer-legal-forms";

type FleetCompanyDetailsProps = { profile: OrganizationDocumentIssuerProfile; showContacts?: boolean };

/**
 * Drops missing and blank parts first, so no stray comma is left between the others.
 */
const joined = (...parts: (string | undefined)[]) => parts.filter((part) => part?.trim()).join(", ");

/** A company as its documents name it. */
export function FleetCompanyDetails({ profile, showContacts = false }: FleetCompanyDetailsProps) {
  const t = useTranslations("documentIssuer");
  const { registeredAddress: address, managingDirectors: directors, contactEmail } = profile;
  const form = findIssuerLegalForm(profile.legalForm);
  // A form that is not in the list is shown as it was stored.
  const formLabel = form ? t(`legalFormOptions.${form.labelKey}`) : profile.legalForm.trim();
  const name = profile.legalName.trim() || "—";
  // Avoids naming the form twice: with the label "GmbH", the name "Muster GmbH" stands alone,
  // whatever the case of its letters.
  const showsForm = formLabel && !name.toLowerCase().includes(formLabel.toLowerCase());
  const place = [address?.postalCode, address?.city].filter(Boolean).join(" ");
  // A missing address counts as abroad too, but its country code is then undefined and is dropped
  // when the line is joined.
  const isAbroad = address?.countryCode !== "DE";
  const addressLine = joined(address?.line1, address?.line2, place, isAbroad ? address?.countryCode : "");
  const registerLine = joined(profile.registerCourt, profile.registerNumber);
  return (
    <div className="flex flex-col gap-0.5 text-sm">
      <p className="font-medium">{joinFacts([name, showsForm && formLabel])}</p>
      {addressLine && <p className="text-trovela-grey">{addressLine}</p>}
      {registerLine && <p className="text-trovela-grey">{registerLine}</p>}
      {showContacts && directors.length > 0 && (
        <p className="text-trovela-grey">{`${t("directors")}: ${directors.join(", ")}`}</p>
      )}
      {showContacts && contactEmail && <p className="text-trovela-grey">{contactEmail}</p>}
    </div>
  );
}

type FleetCompanyDetailRowProps = { label: ReactNode; action?: ReactNode; children: ReactNode };

/** One detail of a company: its name, what it is, and the way to change it. */
export function FleetCompanyDetailRow({ label, action, children }: FleetCompanyDetailRowProps) {
  // Renders dt and dd elements, so the caller has to place the row inside a dl.
  return (
    <div className="flex flex-wrap items-start gap-x-6 gap-y-2 py-4">
      <dt className="w-44 shrink-0 text-sm text-trovela-grey">{label}</dt>
      <dd className="min-w-0 flex-1 basis-48 text-sm">{children}</dd>
      {action && <dd className="flex shrink-0 gap-2">{action}</dd>}
    </div>
  );
}
