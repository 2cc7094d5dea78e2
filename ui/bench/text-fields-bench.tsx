/*
 * Lays out the labelled text inputs in their main states: empty, filled, with an error, with an
 * icon and disabled. Plain inputs keep their own value through defaultValue, while the phone and
 * password fields are controlled by small wrappers, so each instance on the page has separate
 * state.
 */
import { Building2 } from "lucide-react";
import { useState } from "react";
import { passwordRequirementLabels } from "#sdk/auth";
import { useTranslations } from "#ui/environment";
import { FloatingLabelInput, PasswordInput, PhoneField, StandardTextarea } from "#ui/fields/text";
import { BenchSection } from "./bench-section";
import { useSampleTexts } from "./sample-texts";

export function TextFieldsBench() {
  const text = useSampleTexts();
  return (
    <BenchSection title="Labelled text fields">
      <div className="grid items-start gap-4 sm:grid-cols-2 lg:grid-cols-3">
        <FloatingLabelInput label={text.name} placeholder={text.nameExample} helperText={text.help} />
        <FloatingLabelInput label={text.name} defaultValue={text.nameExample} size="md" />
        <FloatingLabelInput label={text.name} defaultValue="DE 27411890" errorText={text.error} />
        <FloatingLabelInput label={text.name} startAdornment={<Building2 aria-hidden="true" className="size-5" />} />
        <FloatingLabelInput label={text.name} defaultValue={text.nameExample} disabled />
        <MobileNumber id="bench-phone" />
        <MobileNumber id="bench-phone-invalid" startsWith="0171 23" errorText={text.error} />
        <NewPassword />
        <NewPassword attempted />
        <StandardTextarea label={text.name} labelHint={text.optional} defaultValue={text.note} helperText={text.help} />
        <StandardTextarea label={text.name} defaultValue={text.note} minRows={2} errorText={text.error} />
      </div>
    </BenchSection>
  );
}

/**
 * Shows a new-password field, either untouched or as it looks after a failed attempt.
 */
function NewPassword({ attempted = false }: { attempted?: boolean }) {
  const text = useSampleTexts();
  const t = useTranslations("PasswordRequirements");
  // The attempted case starts with a three-letter password so that there is something to judge.
  // The prop sets the start value on the first render only.
  const [password, setPassword] = useState(attempted ? "abc" : "");
  // The requirement labels come from the message catalogs, unlike the other words here.
  return (
    <PasswordInput
      label={text.password}
      value={password}
      onChange={(event) => setPassword(event.target.value)}
      attempted={attempted}
      requirementsLabels={passwordRequirementLabels((key) => t(key))}
      showPasswordLabel={text.open}
      hidePasswordLabel={text.cancel}
    />
  );
}

/**
 * The id ties the output to the field, so it must be unique on the page.
 */
function MobileNumber({ id, startsWith = "", errorText }: { id: string; startsWith?: string; errorText?: string }) {
  const text = useSampleTexts();
  const [typed, setTyped] = useState(startsWith);
  // Stays empty until the field reports an international number. It is kept apart from the typed
  // text, which is never rewritten here.
  const [international, setInternational] = useState("");
  return (
    <div>
      <PhoneField
        id={id}
        label={text.phone}
        value={typed}
        allowedNumberTypes={["MOBILE"]}
        errorText={errorText}
        onValueChange={setTyped}
        onInternationalNumberChange={setInternational}
      />
      <output htmlFor={id} className="text-trovela-grey text-xs">
        {international}
      </output>
    </div>
  );
}
