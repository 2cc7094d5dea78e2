/*
 * Renders the referral settings for the active organization: a header with share and copy buttons,
 * an offer picker, five figures, and panels for the code, the steps and the uses. The chosen
 * programme key is the state that drives it: it goes into useReferralProgram, whose result is
 * localized, given to useShareReferral for the buttons and passed down to the panels. OfferPicker
 * sets that key, and the same path runs again for the other programme. Workspaces of a type that
 * is not allowed get a notice instead. ReferralsSection runs its hooks before those early returns,
 * since React needs the same hooks on each render.
 */
import { Gift, Link, type LucideIcon, Send, UserPlus } from "lucide-react";
import { useState } from "react";
import { formatMoney, useActiveOrganization } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import type { OrganizationType } from "#auth-config";
import type { ReferralProgramExperience } from "#sdk/gen/referrals/v1/referrals_pb";
import { useLocale } from "#ui/environment";
import { Button, cn, Skeleton, Spinner } from "#ui/foundation";
import { useReferralProgram } from "../data/use-referral-program";
import { useShareReferral } from "../data/use-share-referral";
import {
  isTermsUrl,
  localizeReferralExperience,
  type ReferralTexts,
  referralAudience,
  referralInviteLabel,
} from "../rules/referral-experience";
import { ReferralCodePanel } from "./referral-code-panel";
import { type ReferralNamespace, type ReferralTranslator, useReferralTranslations } from "./referral-translator";
import { ReferralUsesPanel } from "./referral-uses-panel";

const ALL_TYPES: readonly OrganizationType[] = ["personal", "business", "fleet", "driver"];
const PANEL = "rounded-2xl border border-trovela-creme bg-white p-5";

type ReferralsSectionProps = {
  allowedWorkspaceTypes?: readonly OrganizationType[];
  /**
   * Does two jobs: it shows the picker when there is more than one programme, and it lets
   * useReferralProgram fall back on the first one in the catalog. With false, programKey must be
   * given, or there is no programme to share and both buttons stay disabled.
   */
  enableProgramPicker?: boolean;
  showInviteCode?: boolean;
  /** The programme that is offered first. */
  programKey?: string;
  translationNamespace?: ReferralNamespace;
};

/** Where members invite others to the platform for a reward, and see what has become of everybody who came. */
export function ReferralsSection({
  allowedWorkspaceTypes = ALL_TYPES,
  enableProgramPicker = true,
  showInviteCode = false,
  programKey,
  translationNamespace = "fleetManagement.referrals",
}: ReferralsSectionProps) {
  const t = useReferralTranslations(translationNamespace);
  const locale = useLocale();
  const { data: organization, isPending } = useActiveOrganization();
  // The prop only sets the first choice. A programKey that changes later does not move the
  // selection; from then on it is the picker that does.
  const [chosenKey, setChosenKey] = useState(programKey);
  const program = useReferralProgram(enableProgramPicker, chosenKey);
  const { experience, rewardCents, rewardCurrency, summary } = program;
  // Stays undefined until an experience is found, and the header and HowItWorks then use the
  // translated wording.
  const texts = experience && localizeReferralExperience(experience, locale);
  const money = (cents: bigint, currency = rewardCurrency) => formatMoney(cents, currency, locale, { digits: "auto" });
  // An empty label means that there is no reward. The hook and the panels test it for that, so a
  // reward of 0n must not be formatted here, or the texts would promise an amount of zero.
  const rewardLabel = rewardCents > 0n ? money(rewardCents) : "";
  const sharing = useShareReferral({ t, program, texts, rewardLabel });

  const type = (organization as { type?: OrganizationType } | null)?.type;
  // The skeleton is for the first load alone; an organization that is already there stays on
  // screen.
  if (!organization && isPending) return <Skeleton className="h-96 w-full rounded-xl" />;
  // An organization that is missing once loading is over, or one without a type, ends here too.
  if (!type || !allowedWorkspaceTypes.includes(type)) {
    return <FleetTabHeader title={t("unavailableTitle")} description={t("unavailableDescription")} />;
  }

  const isBusy = sharing.pending !== null;
  const cannotShare = program.isLoading || !program.programKey || isBusy;
  // Tells a real zero from an unknown one. Three listed uses are enough to show the figures even
  // if another query failed; an empty list with an error gives dashes, and an empty list without
  // an error gives zeros.
  const areUsesKnown =
    !program.isLoading && !program.areUsesLoading && (program.uses.length > 0 || program.error === null);
  // These are formatted even before they are known; areUsesKnown decides below whether the value
  // or a dash is shown. The approved invitees stand under the processing label, as their reward is
  // not counted as delivered.
  const figures = [
    { label: t("inviteesMetric"), value: summary.invitees.toLocaleString(locale) },
    { label: t("inProgressMetric"), value: summary.inProgressInvitees.toLocaleString(locale) },
    { label: t("processingMetric"), value: summary.approvedInvitees.toLocaleString(locale) },
    { label: t("rewardedMetric"), value: summary.rewardedInvitees.toLocaleString(locale) },
    { label: t("earnedMetric"), value: money(summary.earnedCents) },
  ];

  return (
    <section className="@container flex flex-col parts-4">
      <FleetTabHeader
        title={texts?.title || t("title")}
        description={t("reusableHint")}
        actions={
          <>
            <Button size="sm" className="px-4" disabled={cannotShare} onClick={sharing.share}>
              {sharing.pending === "share" ? <Spinner className="size-4" /> : <Send aria-hidden="true" />}
              {(experience && referralInviteLabel(experience, locale)) ?? t("inviteCta")}
            </Button>
            <Button variant="outline" size="sm" className="px-4" disabled={cannotShare} onClick={sharing.copyLink}>
              {sharing.pending === "copy" ? <Spinner className="size-4" /> : <Link aria-hidden="true" />}
              {t("copyLink")}
            </Button>
          </>
        }
      />
      {enableProgramPicker && program.experiences.length > 1 && (
        <OfferPicker
          t={t}
          experiences={program.experiences}
          selectedKey={program.programKey}
          isDisabled={isBusy}
          onSelect={setChosenKey}
        />
      )}
      <dl className={cn(PANEL, "grid grid-cols-2 gap-4 @xl:grid-cols-5")}>
        {figures.map(({ label, value }) => (
          <div key={label} className="flex flex-col-reverse justify-end">
            <dt className="text-trovela-grey text-xs">{label}</dt>
            <dd className="font-semibold text-xl tabular-nums">{areUsesKnown ? value : "—"}</dd>
          </div>
        ))}
      </dl>
      {showInviteCode && (
        <ReferralCodePanel
          t={t}
          code={program.code}
          link={sharing.link}
          isLoading={program.isLoading || isBusy}
          onCopy={sharing.copy}
        />
      )}
      <div className="grid grid-cols-1 items-start gap-4 @3xl:grid-cols-2">
        <HowItWorks t={t} experience={experience} texts={texts} rewardLabel={rewardLabel} />
        <ReferralUsesPanel t={t} program={program} rewardLabel={rewardLabel} />
      </div>
    </section>
  );
}

type OfferPickerProps = {
  t: ReferralTranslator;
  experiences: readonly ReferralProgramExperience[];
  /**
   * The key in force, not the one that was clicked, so the programme taken from the catalog by
   * default is marked as pressed as well.
   */
  selectedKey: string | undefined;
  isDisabled: boolean;
  onSelect: (programKey: string) => void;
};

/**
 * Offers one button per programme. The disabled fieldset switches off all the buttons inside it at
 * once, which keeps the programme from being changed while a link is being shared or copied.
 */
function OfferPicker({ t, experiences, selectedKey, isDisabled, onSelect }: OfferPickerProps) {
  const locale = useLocale();
  return (
    <fieldset disabled={isDisabled} className="flex flex-wrap gap-2">
      <legend className="mb-2 font-medium text-label">{t("offerPickerLabel")}</legend>
      {experiences.map((experience) => {
        const { programKey, rewardAmountCents, rewardCurrency } = experience;
        // Set only when the programme invites exactly one known type. For "driver" alone the
        // button names that audience; for "driver" and "fleet" together it shows the programme's
        // title, and without a title the unknown label.
        const audience = referralAudience(experience);
        const title = localizeReferralExperience(experience, locale).title;
        // An unset protobuf string is empty, not undefined, hence || for the currency. The amount
        // is shown only above 0n.
        const amount = formatMoney(rewardAmountCents, rewardCurrency || "EUR", locale, { digits: "auto" });
        return (
          <Button
            key={programKey}
            variant="outline"
            size="sm"
            aria-pressed={programKey === selectedKey}
            onClick={() => onSelect(programKey)}
            className="h-auto flex-col items-start gap-0 px-4 py-2"
          >
            {audience ? t(`audiences.${audience}`) : title || t("audiences.unknown")}
            {rewardAmountCents > 0n && (
              <span className="font-normal text-trovela-grey text-xs">{t("rewardForYou", { amount })}</span>
            )}
          </Button>
        );
      })}
    </fieldset>
  );
}

/**
 * Keys that a step may carry as its iconKey. The type claims an icon for any string, but an
 * unlisted key gives undefined, so lookups need a fallback.
 */
const STEP_ICONS: Record<string, LucideIcon> = { share: Send, activate: UserPlus, reward: Gift, link: Link };
/**
 * By position, for steps whose iconKey is not listed above.
 */
const USUAL_ICONS = [Send, UserPlus, Gift];

type HowItWorksProps = {
  t: ReferralTranslator;
  experience: ReferralProgramExperience | undefined;
  texts: ReferralTexts | undefined;
  rewardLabel: string;
};

/**
 * Explains the programme in its own words where it has them, and in the translated ones otherwise.
 * Title and steps fall back separately, so a programme with a description but no steps gets its
 * own heading above the usual three steps.
 */
function HowItWorks({ t, experience, texts, rewardLabel: amount }: HowItWorksProps) {
  const usualTitle = amount ? t("offerTitleWithReward", { amount }) : t("offerTitle");
  // Zero, or no experience yet, leaves the line about the limit out.
  const limit = experience?.maxRewardsPerReferrer ?? 0;
  // Localizing has already dropped steps without a title or description, so an empty list means
  // that none is usable. The programme's steps replace the usual ones as a whole; the two are not
  // mixed.
  const steps = texts?.steps.length
    ? texts.steps
    : [
        { title: t("steps.shareTitle"), description: t("steps.shareDescription"), iconKey: "share" },
        { title: t("steps.activateTitle"), description: t("steps.activateDescription"), iconKey: "activate" },
        {
          title: t("steps.rewardTitle"),
          description: amount ? t("steps.rewardDescriptionWithAmount", { amount }) : t("steps.rewardDescription"),
          iconKey: "reward",
        },
      ];
  return (
    <section className={PANEL}>
      <h3 className="font-semibold text-lg">{texts?.description || usualTitle}</h3>
      {limit > 0 && <p className="text-sm text-trovela-grey">{t("rewardLimit", { count: limit })}</p>}
      <ol className="mt-4 flex flex-col gap-4">
        {steps.map(({ title, description, iconKey }, index) => {
          // The key wins over the position: "link" in third place shows Link, an unlisted key in
          // second place shows UserPlus, and an unlisted key in fourth place shows Gift.
          const Icon = STEP_ICONS[iconKey] ?? USUAL_ICONS[index] ?? Gift;
          return (
            <li key={title} className="flex gap-3">
              <Icon aria-hidden="true" className="mt-0.5 size-5 shrink-0 text-trovela-blue" />
              <div>
                <p className="font-medium">{title}</p>
                <p className="text-sm text-trovela-grey">{description}</p>
              </div>
            </li>
          );
        })}
      </ol>
      {texts && isTermsUrl(texts.termsUrl) && (
        <a
          href={texts.termsUrl}
          target="_blank"
          rel="noopener noreferrer"
          className="mt-4 inline-block text-sm text-trovela-blue hover:underline"
        >
          {t("termsLink")}
        </a>
      )}
    </section>
  );
}
