/*
 * Adds a button that reveals the password and a checklist of rules to the floating label field. On
 * each render `passwordRuleState` judges the value together with three flags, focused, visited and
 * attempted, and its answer drives the marks, the error state and whether the list is unfolded.
 * The flags for focus are kept on a wrapper around field and button, so that both count as one
 * control.
 */
import { Check, Eye, EyeOff } from "lucide-react";
import { useId, useState } from "react";
import { PASSWORD_RULES, type PasswordRequirementLabels, passwordRuleState } from "#sdk/auth";
import { FloatingLabelInput, type FloatingLabelInputProps } from "./floating-label-input";

export type PasswordInputProps = FloatingLabelInputProps & {
  /**
   * Required here, unlike in the plain field: the rules are judged from this value, so the caller
   * has to pass each change back.
   */
  value: string;
  requirementsLabels: PasswordRequirementLabels;
  /** A submit was tried, so missing requirements show as errors. */
  attempted?: boolean;
  showPasswordLabel: string;
  hidePasswordLabel: string;
};

/** A new password, with a list that ticks off its requirements while somebody types. */
export function PasswordInput({
  value,
  requirementsLabels: labels,
  attempted = false,
  showPasswordLabel,
  hidePasswordLabel,
  ...props
}: PasswordInputProps) {
  const checklistId = useId();
  const [focused, setFocused] = useState(false);
  // Set at the first focus and not reset, whereas `focused` ends when the focus leaves.
  const [visited, setVisited] = useState(false);
  const [revealed, setRevealed] = useState(false);
  const state = passwordRuleState(value, { focused, visited, attempted });
  // The caller can mark the field as wrong for a reason of its own, even when the rules find
  // nothing.
  const callerInvalid = props["aria-invalid"] === true || props["aria-invalid"] === "true";
  // The first rule has a row that stays in view; the others go into the part that folds.
  const [firstRule, ...otherRules] = PASSWORD_RULES;

  // Passing undefined as `text` selects the rule's own label. The first row uses this: folded and
  // valid, it shows `labels.fulfilled` on behalf of the whole list, otherwise its own rule. An
  // unmet rule gets "!" only once the state is invalid; before that its mark stays empty.
  const row = (rule: (typeof PASSWORD_RULES)[number], text = labels[rule]) => {
    const met = state.requirements[rule];
    return (
      <div key={rule} className="password-rule" data-state={met ? "met" : state.invalid ? "missing" : undefined}>
        <span aria-hidden="true" className="password-rule-mark">
          {met ? <Check size={12} strokeWidth={2.5} /> : state.invalid && "!"}
        </span>
        <span>
          {text}
          <span className="sr-only">: {met ? labels.met : labels.unmet}</span>
        </span>
      </div>
    );
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only follows the focus of the controls inside.
    <div
      onFocus={() => {
        // React lets focus events bubble, so this hears the input and the reveal button alike.
        setFocused(true);
        setVisited(true);
      }}
      onBlur={(event) => {
        // Going from the input to the reveal button stays inside and keeps `focused`. When the
        // focus goes to no element, `relatedTarget` is null, which is not contained, so the flag
        // is cleared.
        if (!event.currentTarget.contains(event.relatedTarget)) setFocused(false);
      }}
    >
      <FloatingLabelInput
        {...props}
        value={value}
        type={revealed ? "text" : "password"}
        autoComplete="new-password"
        aria-invalid={state.invalid || callerInvalid || undefined}
        aria-describedby={[props["aria-describedby"], checklistId].filter(Boolean).join(" ")}
        endAdornment={
          <button
            type="button"
            className="flex h-11 w-10 items-center justify-center rounded-md text-trovela-blue outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50"
            aria-label={revealed ? hidePasswordLabel : showPasswordLabel}
            aria-pressed={revealed}
            disabled={props.disabled}
            onClick={() => setRevealed(!revealed)}
          >
            {revealed ? <EyeOff aria-hidden="true" size={20} /> : <Eye aria-hidden="true" size={20} />}
          </button>
        }
      />
      <div id={checklistId} aria-live="polite" className="password-rules">
        {firstRule && row(firstRule, !state.expanded && state.valid ? labels.fulfilled : undefined)}
        <div className="password-rules-more" aria-hidden={!state.expanded} data-open={state.expanded || undefined}>
          <div>{otherRules.map((rule) => row(rule))}</div>
        </div>
        {state.tooLong && (
          <p className="password-rule" data-state={state.invalid ? "missing" : undefined}>
            {labels.tooLong}
          </p>
        )}
      </div>
    </div>
  );
}
