/*
 * Offers the payment choices as radio cards and reports the picked one to the parent, which holds
 * the value. The same function that lists the choices decides whether cards are among them, so
 * direct debit remains the one option where card entry is unavailable.
 */
import { isCardEntryAvailable } from "#app/plans-payments/cards";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioOptionCard } from "#ui/fields";
import type { TmsPaymentChoice } from "./payment-choice";

type TmsPaymentChoiceGroupProps = {
  value: TmsPaymentChoice | undefined;
  onValueChange: (choice: TmsPaymentChoice) => void;
  disabled?: boolean;
};

/** The ways to pay that can be set up here. */
export const tmsPaymentChoices = (): readonly TmsPaymentChoice[] =>
  isCardEntryAvailable() ? ["sepa_debit", "card"] : ["sepa_debit"];

export function TmsPaymentChoiceGroup({ value, onValueChange, disabled = false }: TmsPaymentChoiceGroupProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const choices = tmsPaymentChoices();
  return (
    <RadioGroup
      aria-label={t("sheetTitle")}
      value={value ?? ""}
      disabled={disabled}
      onValueChange={(next) => {
        // Looking the value up among the offered choices yields a typed choice and ignores
        // anything else, such as the empty string used for no selection.
        const choice = choices.find((one) => one === next);
        if (choice) onValueChange(choice);
      }}
    >
      {choices.map((choice) => (
        <RadioOptionCard
          key={choice}
          value={choice}
          label={t(`choice.${choice}`)}
          description={t(`choiceHint.${choice}`)}
          selected={value === choice}
          disabled={disabled}
        />
      ))}
    </RadioGroup>
  );
}
