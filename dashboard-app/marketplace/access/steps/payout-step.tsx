/*
 * Collects the bank account for payouts. The outer step waits for the fleet's legal form, then
 * mounts the bank details component, which hands its controller through a render function to the
 * inner frame. That frame turns the controller and the page's status into buttons, a footnote and
 * the body. A save advances at once unless proof is still needed, in which case the page stays
 * open.
 */
import { type BankDetailsController, WorkspacePayoutBankDetails } from "#app/billing/payout-account";
import { useFleetLegalForm } from "#app/fleet-admin/company";
import { useSession } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { PlatformAccessStepFrame } from "../components/access-step-frame";
import { PhoneHandoffCard } from "../components/phone-handoff-card";
import { usePlatformAccessPageTitle } from "../data/use-access-texts";
import type { PlatformAccessStepProps } from "./step-props";

export function PayoutStep(props: PlatformAccessStepProps) {
  const t = useTranslations("fleetPlatformAccess");
  const { structure, legalName, pending } = useFleetLegalForm();
  const { data: session } = useSession();
  const isSoleOwner = structure === "sole_owner";
  const description = t(isSoleOwner ? "descriptions.payoutSoleOwner" : "descriptions.payout");
  const title = usePlatformAccessPageTitle()("payout");
  // The default account holder depends on the legal form: the session user's name for a sole
  // owner, the legal name otherwise. Mounting the bank form earlier could start it with the wrong
  // name.
  if (pending) {
    return (
      <PlatformAccessStepFrame title={title} onBack={props.onBack}>
        <Skeleton className="h-48 w-full rounded-xl" />
      </PlatformAccessStepFrame>
    );
  }
  return (
    <WorkspacePayoutBankDetails
      embedded
      startWhenEmpty
      proofWithDraft
      termsAtSubmit
      defaultAccountHolderName={isSoleOwner ? (session?.user.name ?? "") : legalName}
      onSaved={(needsProof) => !needsProof && props.onAdvance()}
    >
      {(bank) => <PayoutFrame {...props} bank={bank} title={title} description={description} />}
    </WorkspacePayoutBankDetails>
  );
}

type PayoutFrameProps = PlatformAccessStepProps & { bank: BankDetailsController; title: string; description: string };

function PayoutFrame({ bank, page, onAdvance, onBack, notice, title, description }: PayoutFrameProps) {
  const t = useTranslations("fleetPlatformAccess");
  const tBank = useTranslations("payoutBank");
  const tForm = useTranslations("fleetMarketplaceReadiness.form");
  const { editing, hasAccount, start, cancel } = bank;
  const label = tForm("continue");
  // An account is saved, but the page is unfinished and its status is still missing. Continue is
  // then shown disabled with the proof footnote.
  const waitsForProof = !editing && hasAccount && !page.done && page.status === "missing";

  function actions() {
    if (editing) {
      return {
        primary: { label, disabled: !bank.canSubmit, onClick: bank.submit },
        secondary: cancel ? { label: tBank("cancel"), onClick: cancel } : undefined,
      };
    }
    // Without a start function there is no button to add or change. On an unfinished page that
    // does not wait for proof, this is the primary button and continue is left out.
    const change = start ? { label: hasAccount ? tBank("change") : tBank("add"), onClick: start } : undefined;
    if (waitsForProof) return { primary: { label, disabled: true, onClick: onAdvance }, secondary: change };
    if (page.done) return { primary: { label, onClick: onAdvance }, secondary: change };
    return { primary: change };
  }
  const lacksProof = editing ? bank.proofMissing : waitsForProof;
  return (
    <PlatformAccessStepFrame
      title={title}
      description={description}
      notice={notice}
      footnote={lacksProof ? t("bankProofRequired") : undefined}
      onBack={onBack}
      {...actions()}
    >
      {bank.body}
      {hasAccount && !editing && !page.done && <PhoneHandoffCard page="payout" />}
    </PlatformAccessStepFrame>
  );
}
