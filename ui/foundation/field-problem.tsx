import { type FormEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { useSomeTranslations } from "#ui/environment";

type Control = HTMLInputElement | HTMLTextAreaElement;
type Flaw = "missing" | "email" | "time" | "number" | "range";

/** Some fields mark a text that they cannot read. */
const isUnread = (control: Control) => "unread" in control.dataset;

function flawOf(control: Control): Flaw | undefined {
  const { validity, type } = control;
  if (validity.valueMissing || (validity.patternMismatch && !control.value.trim())) return "missing";
  if (isUnread(control)) return control.hasAttribute("pattern") ? "time" : "number";
  if (type === "email" && validity.typeMismatch) return "email";
  if (type !== "number") return undefined;
  return control.hasAttribute("min") && control.hasAttribute("max") ? "range" : "number";
}

/** What a submission finds wrong with the control within, in the page's language in place of the browser's bubble. */
export function useFieldProblem() {
  const [problem, setProblem] = useState<ReactNode>();
  const flawed = useRef<Control>(null);
  // What was missing may also have been chosen from a list.
  useEffect(() => {
    if (problem && flawed.current?.validity.valid && !isUnread(flawed.current)) setProblem(undefined);
  });
  const handlers = {
    onInvalid(event: FormEvent) {
      const control = event.target as Control;
      const flaw = flawOf(control);
      event.preventDefault();
      flawed.current = control;
      setProblem(flaw ? <FlawText flaw={flaw} control={control} /> : control.validationMessage);
      if (control === control.form?.querySelector(":is(input, textarea):invalid")) control.focus();
    },
    onInput: () => setProblem(undefined),
  };
  return { problem, handlers };
}

/** Its texts are only asked for once there is a flaw, as the first screens have fields too. */
function FlawText({ flaw, control }: { flaw: Flaw; control: Control }) {
  const t = useSomeTranslations(
    "",
    "fleetMarketplaceReadiness.form.fieldRequired",
    "fleetCustomers.inviteDialog.emailInvalid",
    "dateField.timeRequired",
    "fleetInvoices.invalidNumber",
    "fleetInvoices.numberRange",
  );
  if (flaw === "missing") return t("fleetMarketplaceReadiness.form.fieldRequired");
  if (flaw === "email") return t("fleetCustomers.inviteDialog.emailInvalid");
  if (flaw === "time") return t("dateField.timeRequired");
  if (flaw === "number") return t("fleetInvoices.invalidNumber");
  const { min, max } = control as HTMLInputElement;
  return t("fleetInvoices.numberRange", { min, max });
}
