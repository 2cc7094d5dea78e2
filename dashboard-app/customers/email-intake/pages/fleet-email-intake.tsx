/*
 * Lets a fleet switch order intake by e-mail on or off, copy the intake address and decide which
 * senders count. The booking page record holds all of these settings, so without a page, or
 * without the feature on it, an offer takes the place of the controls. The switch and the sender
 * form both save through `change`, which reports the outcome and clears the pending choice. Both
 * also keep one rule: intake must not be on with an approved-senders policy and an empty list. The
 * chosen policy lives here rather than in the form because the switch needs it too.
 */
import { Check, Copy, Mail } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { FleetCustomerPortalGate, useFleetBookingPage } from "#app/customers/booking-pages";
import { FleetUpsellLink } from "#app/plans-payments/upsell";
import { DashboardLink, useActiveOrganization, useDashboardPlatform } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { canManageFleetSettingsFromRoles, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { Button, buttonVariants, Skeleton } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, AdministrationSurface, EmptyState, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { type SenderAccess, SenderAccessForm } from "../components/sender-access-form";

/** Where a fleet decides whose e-mails become orders. */
export const FleetEmailIntake = () => (
  <FleetCustomerPortalGate>
    <EmailIntakeTab />
  </FleetCustomerPortalGate>
);

/**
 * Renders only the header until the organization is known. The key on its id remounts EmailIntake
 * when the organization changes, so an unsaved policy or message from one fleet cannot carry over
 * to another.
 */
function EmailIntakeTab() {
  const t = useTranslations("fleetManagement.emailIntake");
  const { data: organization } = useActiveOrganization();
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader title={t("title")} description={t("description")} />
      {organization && <EmailIntake key={organization.id} fleet={organization} />}
    </div>
  );
}

function EmailIntake({ fleet }: { fleet: { id: string; name: string } }) {
  const t = useTranslations("fleetManagement.emailIntake");
  const tSettings = useTranslations("fleetManagement.operations");
  const { page, isError, refetch, save, isSaving } = useFleetBookingPage(fleet);
  const { roles, isLoading: rolesLoading } = useActiveMemberRoles();
  // Without this right the controls stay visible but disabled. The read-only note also waits until
  // the roles have loaded, so that it does not flash up for someone who may edit.
  const mayEdit = canManageFleetSettingsFromRoles(roles);
  // Undefined means that nothing has been chosen since the last save, and the stored policy
  // applies.
  const [policy, setPolicy] = useState<SenderAccess["policy"]>();
  const [problem, setProblem] = useState("");

  // `undefined` and `null` differ here: undefined is a page not loaded yet or failed to load, null
  // is a fleet that has none. An error matters only while there is no page to show, so a failed
  // refresh does not replace the controls.
  if (page === undefined) {
    if (isError) return <LoadFailure message={t("loadFailed")} onRetry={refetch} />;
    return <Skeleton className="h-96 w-full rounded-xl" />;
  }
  if (page === null) {
    return (
      <Offer title={t("noPage.title")} text={t("noPage.text")}>
        <DashboardLink href="/fleet/fleet?tab=booking-pages" className={buttonVariants({ size: "chat" })}>
          {t("noPage.action")}
        </DashboardLink>
      </Offer>
    );
  }
  // The page exists but does not include the intake, so the way forward is a plan upgrade instead
  // of creating a page.
  if (!page.orderEmailIntakeAvailable) {
    return (
      <Offer title={t("unavailable.title")} text={t("unavailable.text")}>
        <FleetUpsellLink
          module="customer_portal"
          planChooserHref="/fleet/billing/plans?upgradePlan=pro"
          className={buttonVariants({ size: "chat" })}
        >
          {t("unavailable.action")}
        </FleetUpsellLink>
      </Offer>
    );
  }

  const stored = { policy: page.orderEmailIntakeSenderPolicy, senders: page.orderEmailIntakeApprovedSenders };
  const chosen = policy ?? stored.policy;
  // The list matters only under approved_senders; with any_authenticated_sender an empty list is
  // fine.
  const lacksSender = (access: SenderAccess) => access.policy === "approved_senders" && access.senders.length === 0;

  /** Saves what has changed and forgets what was chosen on the way. */
  async function change(changes: Parameters<typeof save>[0], done: string): Promise<boolean> {
    // Failures end here as a toast and `false`, so callers need no catch, and toggle can leave the
    // promise unawaited. The policy and message are reset only on success, which keeps the user's
    // choice after a failure.
    try {
      await save(changes);
    } catch {
      toast.error(t("toast.saveFailed"));
      return false;
    }
    setPolicy(undefined);
    setProblem("");
    toast.success(done);
    return true;
  }

  function toggle(isEnabled: boolean): void {
    if (isSaving) return;
    // Checked against the stored senders, because those are what will apply; chips not yet saved
    // in the form do not count. Switching off is not held back by the list.
    if (isEnabled && lacksSender({ policy: chosen, senders: stored.senders })) setProblem(t("senderRequired"));
    else {
      // The policy goes along with the switch, since the check above relied on it. With
      // approved_senders and an empty list stored, choosing any_authenticated_sender and switching
      // on passes the check, and saving the switch alone would leave the forbidden pair.
      const changes = { orderEmailIntakeEnabled: isEnabled, orderEmailIntakeSenderPolicy: chosen };
      change(changes, t(isEnabled ? "toast.enabled" : "toast.disabled"));
    }
  }

  async function saveSenders(access: SenderAccess): Promise<boolean> {
    // While the intake is off an empty list may be saved; toggle checks again when it is switched
    // on. The `?.` is there because TypeScript does not carry the narrowing of `page` into a
    // hoisted function.
    if (page?.orderEmailIntakeEnabled && lacksSender(access)) {
      setProblem(t("senderRequired"));
      return false;
    }
    const changes = {
      orderEmailIntakeSenderPolicy: access.policy,
      orderEmailIntakeApprovedSenders: access.senders,
    };
    return change(changes, t("toast.saved"));
  }

  return (
    <>
      {!mayEdit && !rolesLoading && <p className="text-sm text-trovela-grey">{tSettings("readOnly")}</p>}
      <AdministrationSurface className="flex flex-col gap-5 text-sm">
        <IntakeAddress address={page.orderEmailIntakeAddress} />
        <IntakeSwitch isOn={page.orderEmailIntakeEnabled} disabled={!mayEdit || isSaving} onChange={toggle} />
        {problem && (
          <p role="alert" className="text-destructive">
            {problem}
          </p>
        )}
      </AdministrationSurface>
      <SenderAccessForm
        stored={stored}
        policy={chosen}
        disabled={!mayEdit || isSaving}
        isSaving={isSaving}
        onPolicyChange={(next) => {
          // Choosing a policy only changes local state; it is stored with the next save or switch.
          // The old message goes because it may no longer hold for the new choice.
          setPolicy(next);
          setProblem("");
        }}
        onSave={saveSenders}
      />
    </>
  );
}

const Offer = ({ title, text, children }: { title: string; text: string; children: ReactNode }) => (
  <div className="rounded-2xl bg-white">
    <EmptyState icon={Mail} title={title} description={text} action={children} />
  </div>
);

function IntakeAddress({ address }: { address: string }) {
  const t = useTranslations("fleetManagement.emailIntake.address");
  const { clipboard } = useDashboardPlatform();
  // Stays true once a copy has succeeded, so the check mark remains until the component is
  // remounted. A failed copy shows a toast and leaves this value alone.
  const [isCopied, setCopied] = useState(false);
  const copy = () =>
    clipboard.writeText(address).then(
      () => setCopied(true),
      () => toast.error(t("copyFailed")),
    );
  return (
    <div className="flex flex-wrap items-center justify-between gap-4">
      <div className="min-w-60 flex-1">
        <h3 className="font-semibold text-base">{t("title")}</h3>
        <p className="break-all font-medium">{address}</p>
        <p className="text-trovela-grey text-xs">{t("text")}</p>
      </div>
      <Button variant="outline" size="chat" onClick={copy}>
        {isCopied ? <Check aria-hidden="true" /> : <Copy aria-hidden="true" />}
        {t(isCopied ? "copied" : "copy")}
      </Button>
    </div>
  );
}

type IntakeSwitchProps = { isOn: boolean; disabled: boolean; onChange: (isOn: boolean) => void };

/**
 * Shows the stored value, not the click: when toggle refuses or the save fails, `isOn` does not
 * change and the switch keeps its position.
 */
function IntakeSwitch({ isOn, disabled, onChange }: IntakeSwitchProps) {
  const t = useTranslations("fleetManagement.emailIntake.enabled");
  const id = useId();
  return (
    <div className="flex items-center justify-between gap-4 border-trovela-creme border-t pt-5">
      <label htmlFor={id} className="flex flex-col">
        <span className="font-medium">{t("label")}</span>
        <span className="text-trovela-grey text-xs">{t("hint")}</span>
      </label>
      <Switch id={id} checked={isOn} disabled={disabled} onCheckedChange={onChange} />
    </div>
  );
}
