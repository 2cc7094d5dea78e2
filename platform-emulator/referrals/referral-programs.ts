/*
 * Defines the referral programmes as a constant list and finds one by its key. Each entry pairs
 * the message that clients are shown with the conditions that an invited party has to meet, which
 * `registerReferral` copies into a new use as its progress. Amounts are bigint cents: 15_000n is
 * the €150 that the first programme's texts also spell out, so the two have to be changed
 * together.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import {
  ReferralQualificationMetric as Metric,
  ReferralChannel,
  type ReferralProgramExperience,
  ReferralProgramExperienceSchema,
  type ReferralProgressSchema,
} from "#sdk/gen/referrals/v1/referrals_pb";

/**
 * Leaves the plain-object form of the init type and rules out finished messages. `create`
 * therefore builds new progress messages from the conditions for each use, and uses don't share
 * them.
 */
type Progress = Exclude<MessageInitShape<typeof ReferralProgressSchema>, { $typeName: string }>;

/** A programme, and what somebody who was invited has to reach in it. */
type Program = { experience: ReferralProgramExperience; conditions: Progress[] };

/**
 * The experience becomes a message once, when the module loads. The handlers return this same
 * object for each request, so it must not be changed.
 */
const program = (
  experience: MessageInitShape<typeof ReferralProgramExperienceSchema>,
  conditions: Progress[],
): Program => ({ experience: create(ReferralProgramExperienceSchema, experience), conditions });

/** Who is invited, and what for. Texts that a programme lacks come from the dashboard. */
export const REFERRAL_PROGRAMS: readonly Program[] = [
  program(
    {
      programKey: "referral-org-first-payment",
      inviteeOrgTypes: ["business"],
      rewardAmountCents: 15_000n,
      rewardCurrency: "EUR",
      maxRewardsPerReferrer: 20,
      inviteLinkMode: ReferralChannel.WEB,
      title: "Invite companies to Trovela",
      description: "€150 for each company that ships with Trovela",
      shareMessageTemplate: "We book our transports with Trovela. Register here: {link}",
      inviteCtaLabels: [
        { locale: "en", text: "Invite a company" },
        { locale: "de", text: "Firma einladen" },
      ],
      termsUrl: "https://www.trovela.example/en/legal/referrals",
      localizations: [
        {
          locale: "de",
          title: "Firmen zu Trovela einladen",
          description: "150 € für jede Firma, die mit Trovela versendet",
          shareMessageTemplate: "Wir buchen unsere Transporte bei Trovela. Hier registrieren: {link}",
          termsUrl: "https://www.trovela.example/de/legal/referrals",
        },
      ],
    },
    [
      { kind: Metric.PAID_COMPLETED_ORDER_COUNT, targetValue: 5n },
      { kind: Metric.PAID_COMPLETED_ORDER_VOLUME_CENTS, targetValue: 100_000n, currency: "eur" },
    ],
  ),
  program(
    {
      programKey: "referral-default",
      inviteeOrgTypes: ["driver"],
      rewardAmountCents: 5_000n,
      rewardCurrency: "EUR",
      inviteLinkMode: ReferralChannel.DRIVER_APP,
    },
    [{ kind: Metric.PAID_COMPLETED_ORDER_COUNT, targetValue: 10n }],
  ),
];

/**
 * The key has to match exactly. An unknown one gives undefined, which `createInvite` turns into a
 * refusal, while `registerReferral` goes on without conditions.
 */
export const findProgram = (key: string) => REFERRAL_PROGRAMS.find(({ experience }) => experience.programKey === key);
