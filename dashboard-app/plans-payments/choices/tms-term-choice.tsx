/*
 * Offers the annual and the monthly term as two cards, with the monthly cost of each and what the
 * annual term saves in a year. The parent holds the chosen term and supplies both prices. Each
 * card formats its own price and passes the rest on to the shared option card.
 */
import { formatTmsMoney, type TmsContractTerm } from "#app/plans-payments/contract";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";
import { OptionCard } from "./option-card";

type TmsTermChoiceProps = {
  value: TmsContractTerm;
  /** What a month costs; null where nobody can say yet. */
  annualCents: number | null;
  /**
   * Null hides the price on this card and also the saving on the annual card, which needs both
   * amounts.
   */
  monthlyCents: number | null;
  /**
   * Shown as a chip on the annual card; at 0 the chip is left out.
   */
  freeMonths: number;
  currency: string;
  disabled?: boolean;
  onChange: (term: TmsContractTerm) => void;
};

/** For how long the fleet binds itself. */
export function TmsTermChoice({ value, annualCents, monthlyCents, freeMonths, ...props }: TmsTermChoiceProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.checkout");
  const locale = useLocale();
  const { currency, disabled, onChange } = props;
  // Compares with null explicitly, so that a price of 0 still counts as known. Equal prices, or a
  // dearer annual term, give no saving line.
  const isCheaper = annualCents !== null && monthlyCents !== null && monthlyCents > annualCents;
  // Both amounts are per month, so the difference is taken twelve times: 10000 against 9000 cents
  // gives a saving of 12000 cents a year.
  const saving = isCheaper
    ? t("annualSaving", { amount: formatTmsMoney((monthlyCents - annualCents) * 12, currency, locale) })
    : undefined;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame of its own.
    <div role="group" aria-label={t("termTitle")} className="grid gap-3 sm:grid-cols-2">
      <TmsTermCard
        selected={value === "annual"}
        disabled={disabled}
        onSelect={() => onChange("annual")}
        title={t("annual")}
        chip={freeMonths > 0 ? t("annualChip", { months: freeMonths }) : undefined}
        price={annualCents}
        currency={currency}
        hint={saving}
      />
      <TmsTermCard
        selected={value === "monthly"}
        disabled={disabled}
        onSelect={() => onChange("monthly")}
        title={t("monthly")}
        price={monthlyCents}
        currency={currency}
        hint={t("monthlyHint")}
      />
    </div>
  );
}

type TmsTermCardProps = {
  selected: boolean;
  disabled?: boolean | undefined;
  onSelect: () => void;
  title: string;
  chip?: string | undefined;
  /**
   * In cents a month. Null leaves the line out, whereas 0 is printed as an amount.
   */
  price: number | null;
  currency: string;
  hint?: string | undefined;
};

/**
 * What is not taken out here, such as selection, title and click handler, goes to the option card
 * unchanged.
 */
function TmsTermCard({ chip, price, currency, hint, ...card }: TmsTermCardProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.checkout");
  const locale = useLocale();
  return (
    <OptionCard {...card} chip={chip && <Badge variant="success">{chip}</Badge>}>
      {price !== null && (
        <span className="mt-2 tabular-nums">
          {t("amountPerMonth", { amount: formatTmsMoney(price, currency, locale) })}
        </span>
      )}
      {hint && <span className="mt-1 text-trovela-grey">{hint}</span>}
    </OptionCard>
  );
}
