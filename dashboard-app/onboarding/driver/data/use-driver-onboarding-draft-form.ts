import { useState } from "react";
import { laidOver } from "#app/runtime/records";
import {
  canonicalDraftText,
  type DriverOnboardingDraft,
  normalizeDriverOnboardingDraft,
} from "../rules/driver-onboarding-draft";
import type { DriverOnboardingSession } from "../rules/driver-onboarding-session";

type Identity = NonNullable<DriverOnboardingDraft["identity"]>;
type Profile = NonNullable<DriverOnboardingDraft["profile"]>;

/** A draft while somebody fills it in: any field may still be missing. */
export type EditedDraft = Omit<DriverOnboardingDraft, "identity" | "profile"> & {
  identity?: { [Field in keyof Identity]?: Identity[Field] | undefined };
  profile?: { [Field in Exclude<keyof Profile, "address">]?: Profile[Field] | undefined } & {
    address?: { [Field in keyof Profile["address"]]?: Profile["address"][Field] | undefined };
  };
};

export type DraftErrors = Readonly<Record<string, string | undefined>>;

/** What somebody has changed of his application, over what he has saved in another window since. */
export function overNewerDraft(found: EditedDraft, typed: EditedDraft, now: EditedDraft): EditedDraft {
  // What the account knew already stands in the form alone until it is saved.
  const identity = { ...found.identity, ...now.identity };
  const profile = { ...found.profile, ...now.profile };
  return {
    ...laidOver(found, typed, now),
    identity: laidOver(found.identity ?? {}, typed.identity ?? {}, identity),
    profile: laidOver(found.profile ?? {}, typed.profile ?? {}, profile, [["address"]]),
    // Each paper is saved at once: those that are stored count.
    compliance: now.compliance,
  };
}

/** What somebody edits of an application. A newer copy of the platform's never overwrites what is not saved yet. */
export function useDriverOnboardingDraftForm(
  session: DriverOnboardingSession | undefined,
  onSubmit?: (draft: DriverOnboardingDraft) => Promise<void>,
) {
  const defaults: EditedDraft = session?.draft ?? {};
  const updatedAt = session?.updatedAt ?? null;
  const [state, setState] = useState({ values: defaults, base: defaults, takenOver: updatedAt });
  const [errors, setErrors] = useState<DraftErrors>({});
  const [isSubmitting, setSubmitting] = useState(false);
  const isDirty = canonicalDraftText(state.values) !== canonicalDraftText(state.base);

  if (session && updatedAt !== state.takenOver) {
    const onto = (values: EditedDraft) => overNewerDraft(state.base, values, defaults);
    setState({ values: onto(state.values), base: onto(state.base), takenOver: updatedAt });
  }

  return {
    values: state.values,
    errors,
    status: session?.status ?? "draft",
    isSubmitted: session?.status === "submitted",
    isDirty,
    isSubmitting,
    stripeAccountId: session?.stripeAccountId ?? null,
    submittedAt: session?.submittedAt ?? null,

    /** What stands in the form, over a newer copy of the platform's. */
    over: (now: EditedDraft) => overNewerDraft(state.base, state.values, now),

    /** Takes what somebody has entered. */
    change: (edit: (values: EditedDraft) => EditedDraft) =>
      setState((current) => ({ ...current, values: edit(current.values) })),

    /** Takes what the account knows already: nobody has typed it, so it is no change. */
    fillIn: (edit: (values: EditedDraft) => EditedDraft) =>
      setState((current) => ({ ...current, values: edit(current.values), base: edit(current.base) })),

    /** Shows or, without a text, takes back what is wrong with fields. */
    setErrors: (changed: DraftErrors) => setErrors((current) => ({ ...current, ...changed })),

    async submit(): Promise<void> {
      setSubmitting(true);
      try {
        await onSubmit?.(normalizeDriverOnboardingDraft(state.values));
      } finally {
        setSubmitting(false);
      }
    },
  };
}
