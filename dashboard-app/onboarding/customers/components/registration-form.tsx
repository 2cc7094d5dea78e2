import { type ReactNode, useEffect, useRef } from "react";
import { OnboardingFrame } from "#app/onboarding/header";
import { useTranslations } from "#ui/environment";
import { focusInvalid } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";

type RegistrationFormProps = {
  title: string;
  heading: string;
  submitText: string;
  isBusy: boolean;
  onSubmit: () => void;
  children: ReactNode;
};

/** The page of a customer who registers: one card of fields, and the button that creates the workspace. */
export function RegistrationForm({ title, heading, submitText, isBusy, onSubmit, children }: RegistrationFormProps) {
  const t = useTranslations("onboarding.dashboard.common.buttons");
  const form = useRef<HTMLFormElement>(null);
  // Fields that are being checked take no focus, so the first wrong one gets it afterwards.
  useEffect(() => {
    if (!isBusy) focusInvalid(form.current);
  }, [isBusy]);
  return (
    <OnboardingFrame title={title} isBusy={isBusy}>
      <h1 className="text-balance font-semibold text-2xl">{heading}</h1>
      <form
        ref={form}
        noValidate
        className="flex flex-col items-start gap-6"
        onSubmit={(event) => {
          event.preventDefault();
          onSubmit();
        }}
      >
        <div className="flex w-full flex-col gap-4 rounded-2xl bg-white p-6 shadow-xs">{children}</div>
        <Button type="submit" disabled={isBusy}>
          {isBusy && <Spinner />}
          {isBusy ? t("createInProgress") : submitText}
        </Button>
      </form>
    </OnboardingFrame>
  );
}
