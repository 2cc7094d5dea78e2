import { selectedTaxEvidencePurpose } from "#app/billing/payout-destinations";
import { TaxIdentifierType } from "#sdk/gen/payments/v1/tax_evidence_pb";
import { useTranslations } from "#ui/environment";
import { useOrganizationTaxEvidence } from "../data/use-organization-tax-evidence";
import { TaxEvidenceRow } from "./tax-evidence-row";

type OrganizationTaxEvidenceSectionProps = {
  organizationId: string | null;
  profileVersion: bigint;
  enabled: boolean;
  /** The tax details that the letter proves are saved. */
  saved: boolean;
};

/** The tax letter that the platform wants of an organization, if it wants one. */
export function OrganizationTaxEvidenceSection({ saved, ...input }: OrganizationTaxEvidenceSectionProps) {
  const t = useTranslations("taxEvidence");
  const evidence = useOrganizationTaxEvidence(input);
  const { proof, query } = evidence;
  if (!saved || (query.data && !proof)) return null;
  return (
    <section aria-label={t("screenTitle")} className="flex flex-col gap-3">
      <h3 className="font-semibold text-base">{t("screenTitle")}</h3>
      <TaxEvidenceRow
        evidence={evidence}
        purpose={proof ? selectedTaxEvidencePurpose(proof) : TaxIdentifierType.TAX_NUMBER}
      />
    </section>
  );
}
