/*
 * Asks a yes-or-no question with two radio cards and turns the picked card back into a boolean for
 * the caller. It keeps no answer of its own: the value comes in from outside and changes go out
 * through onChange. Fleets abroad get their own wording, while the two answers mean the same in
 * both cases.
 */
import { useId } from "react";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioOptionCard } from "#ui/fields";

type HeavyVehiclesQuestionProps = {
  value: boolean | null;
  /** Abroad, a licence is needed from a lower weight on. */
  isAbroad: boolean;
  disabled: boolean;
  showsMissing: boolean;
  onChange: (hasHeavyVehicles: boolean) => void;
};

/** Asks whether the fleet runs vehicles that need a licence. */
export function HeavyVehiclesQuestion({
  value,
  isAbroad,
  disabled,
  showsMissing,
  onChange,
}: HeavyVehiclesQuestionProps) {
  const t = useTranslations("documentIssuer.heavyVehicles");
  const questionId = useId();
  // Keeps null apart from false: null picks neither card, while false picks "no". Testing for
  // plain truthiness would show an unanswered question as already answered.
  const chosen = value === null ? null : value ? "yes" : "no";
  return (
    <section data-field="heavyVehicles" className="flex flex-col gap-2">
      <h3 className="font-semibold text-base">{t("title")}</h3>
      <p id={questionId} className="text-sm">
        {isAbroad ? t("abroad.question") : t("question")}
      </p>
      <RadioGroup
        aria-labelledby={questionId}
        value={chosen}
        disabled={disabled}
        onValueChange={(answer) => onChange(answer === "yes")}
      >
        {(["no", "yes"] as const).map((answer) => (
          <RadioOptionCard
            key={answer}
            value={answer}
            label={isAbroad ? t(`abroad.${answer}.label`) : t(`${answer}.label`)}
            description={isAbroad ? t(`abroad.${answer}.hint`) : t(`${answer}.hint`)}
            selected={answer === chosen}
            disabled={disabled}
          />
        ))}
      </RadioGroup>
      {showsMissing && (
        <p role="alert" className="text-destructive text-sm">
          {t("required")}
        </p>
      )}
    </section>
  );
}
