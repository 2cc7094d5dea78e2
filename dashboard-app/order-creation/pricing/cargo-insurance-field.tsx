/*
 * Lets the user type a value for cargo insurance and shows what follows from it: the premium, the
 * carrier's liability, or what is wrong with the amount. The insurance state belongs to the
 * parent; each change goes up through onChange and comes back as a prop, and the rules module
 * derives premium and issue from it anew on each render. Kept here are just whether the field was
 * left once and, between a keystroke and the next layout, where the caret belongs.
 */
import { Info, Shield, ShieldCheck } from "lucide-react";
import { type ChangeEvent, type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { buildPublicSiteUrl } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, cn, Input } from "#ui/foundation";
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from "#ui/overlays";
import { useContactSupport } from "../data/use-contact-support";
import {
  CARGO_INSURANCE_LIMIT_CENTS,
  type CargoInsuranceState,
  cargoInsuranceIssue,
  cargoInsurancePremiumCents,
  cargoInsuranceState,
  declaredInsuranceValueCents,
  formatInsuranceMoney,
  formatInsuranceTyping,
  normalizeInsuranceInput,
  parseEuroAmountCents,
} from "../rules/cargo-insurance";

export const CARGO_INSURANCE_SECTION_ID = "order-cargo-insurance-section";

type CargoInsuranceSectionProps = {
  value: CargoInsuranceState;
  onChange: (state: CargoInsuranceState) => void;
  /** Says what is wrong although the user has not left the field. */
  showInvalid?: boolean;
  disabled?: boolean;
};

/** Insures the goods for the value that is typed; without one, only the carrier's own liability counts. */
export function CargoInsuranceSection({
  value: state,
  onChange,
  showInvalid = false,
  disabled = false,
}: CargoInsuranceSectionProps) {
  const t = useTranslations("dashboardPlaceOrder.cargoInsurance");
  const locale = useLocale();
  // Set on the first blur and not reset, so from then on an invalid amount is reported while it is
  // being typed.
  const [wasLeft, setLeft] = useState(false);
  const premium = cargoInsurancePremiumCents(state);
  const issue = cargoInsuranceIssue(state);
  // An amount above the limit is reported at once, since more digits cannot mend it. An invalid
  // one may simply be unfinished, so it waits for the blur or for showInvalid. The same flag
  // drives aria-invalid, aria-describedby and the message, so the input doesn't point to a
  // paragraph that isn't rendered.
  const isIssueShown = issue === "above_limit" || (issue === "invalid" && (wasLeft || showInvalid));
  const money = (cents: number) => formatInsuranceMoney(cents, locale);
  // Compared with undefined, not by truthiness: a premium of 0 would still count as insured.
  const isInsured = premium !== undefined;
  const Mark = isInsured ? ShieldCheck : Shield;
  // Both ids come from one constant, so a page can hold this section once; a second one would
  // share its labels.
  const titleId = `${CARGO_INSURANCE_SECTION_ID}-title`;
  const messageId = `${CARGO_INSURANCE_SECTION_ID}-message`;

  return (
    <section
      id={CARGO_INSURANCE_SECTION_ID}
      aria-labelledby={titleId}
      className="flex flex-wrap items-start gap-x-4 gap-y-2"
    >
      <div className="min-w-0 flex-1 basis-60">
        <div className="flex items-center gap-2">
          <Mark
            aria-hidden="true"
            className={cn("size-5 shrink-0", isInsured ? "text-green-text" : "text-trovela-grey")}
          />
          <h4 id={titleId} className="font-medium text-[15px]">
            {t("title")}
          </h4>
          {isInsured && <Badge variant="success">{t("extra")}</Badge>}
          <InsuranceInfo />
        </div>
        <p className="text-sm text-trovela-grey">
          {isInsured
            ? t("insured", { value: money(declaredInsuranceValueCents(state)), premium: money(premium) })
            : t("liability")}
        </p>
      </div>
      <div className="w-44 max-sm:w-full">
        <AmountInput
          state={state}
          onChange={onChange}
          onLeave={() => setLeft(true)}
          aria-label={t("value")}
          placeholder={t("placeholder")}
          aria-invalid={isIssueShown || undefined}
          aria-describedby={isIssueShown ? messageId : undefined}
          disabled={disabled}
        />
      </div>
      {isIssueShown && (
        <p id={messageId} role="alert" className="basis-full text-destructive text-sm">
          {issue === "invalid"
            ? t("invalid")
            : t.rich("aboveLimit", {
                limit: money(CARGO_INSURANCE_LIMIT_CENTS),
                // The translated sentence decides where the button stands and what it says; the
                // typed text goes along so that support learns the amount.
                contact: (text) => <ContactSupport value={state.value}>{text}</ContactSupport>,
              })}
        </p>
      )}
      {!isIssueShown && state.notOffered && (
        <p role="status" className="basis-full text-sm text-trovela-grey">
          {t("notOffered")}
        </p>
      )}
    </section>
  );
}

type AmountInputProps = Pick<React.ComponentProps<typeof Input>, "placeholder" | "disabled"> & {
  state: CargoInsuranceState;
  onChange: (state: CargoInsuranceState) => void;
  onLeave: () => void;
  "aria-label": string;
  "aria-invalid": true | undefined;
  "aria-describedby": string | undefined;
};

/**
 * Separators and other signs don't count, which makes this number the same before and after
 * grouping.
 */
const digitCount = (text: string) => text.replace(/\D/g, "").length;

/** Groups the digits while they are typed and keeps the caret between the same two. */
function AmountInput({ state, onChange, onLeave, ...props }: AmountInputProps) {
  const locale = useLocale();
  const input = useRef<HTMLInputElement>(null);
  // Digits to the right of the caret at the last keystroke. It is a ref because writing it must
  // not render again; null means that no caret waits to be placed.
  const digitsAfterCaret = useRef<number | null>(null);
  const symbol = new Intl.NumberFormat(locale, { style: "currency", currency: "EUR" })
    .formatToParts(0)
    .find(({ type }) => type === "currency")?.value;

  // Setting a reformatted value makes the browser move the caret to the end. A layout effect puts
  // it back before the paint, so the jump isn't seen.
  useLayoutEffect(() => {
    const element = input.current;
    const wanted = digitsAfterCaret.current;
    // Cleared before the early return, so that a later change of the value from elsewhere doesn't
    // move the caret by an old count.
    digitsAfterCaret.current = null;
    if (!element || wanted === null || document.activeElement !== element) return;
    let caret = state.value.length;
    // Walks left from the end until enough digits lie to the right. With "12.345" and 2 wanted, it
    // goes from 6 to 5 ("5", one digit) to 4 ("45", two) and stops between 3 and 4. With 0 wanted
    // the caret stays at the very end.
    while (wanted > 0 && caret > 0 && digitCount(state.value.slice(caret)) < wanted) caret -= 1;
    element.setSelectionRange(caret, caret);
  }, [state.value]);

  // Runs before the new state arrives: target.value is the raw text with the caret still where the
  // user left it, while state.value is the text from before the keystroke.
  function type({ target, nativeEvent }: ChangeEvent<HTMLInputElement>): void {
    // Covers the input types for removing text, such as deleteContentBackward. The formatter gets
    // the former text in this case alone.
    const isDeleted = (nativeEvent as InputEvent).inputType?.startsWith("delete");
    // Where the browser gives no selection, the caret counts as standing at the end, which makes 0
    // digits.
    digitsAfterCaret.current = digitCount(target.value.slice(target.selectionStart ?? target.value.length));
    // The state is built anew from the text, so whatever else the old one carried is not copied
    // over here, unlike on leaving the field.
    onChange(cargoInsuranceState(formatInsuranceTyping(target.value, locale, isDeleted ? state.value : undefined)));
  }

  function leave(): void {
    const value = normalizeInsuranceInput(state.value, locale);
    // What the platform said about the value stays.
    if (value !== state.value) onChange({ ...state, value });
    // Told even if the text stayed the same, because the parent's check for invalid amounts
    // depends on it.
    onLeave();
  }

  return (
    <div className="relative">
      <Input
        {...props}
        ref={input}
        type="text"
        inputMode="decimal"
        autoComplete="off"
        size="sm"
        className="pe-9 text-end tabular-nums"
        value={state.value}
        onChange={type}
        onBlur={leave}
      />
      <span aria-hidden="true" className="absolute inset-y-0 end-3 flex items-center text-sm text-trovela-grey">
        {symbol}
      </span>
    </div>
  );
}

/** Higher values are insured by people. */
function ContactSupport({ value, children }: { value: string; children: ReactNode }) {
  const t = useTranslations("dashboardPlaceOrder.cargoInsurance");
  const locale = useLocale();
  const contactSupport = useContactSupport();
  function contact(): void {
    const cents = parseEuroAmountCents(value);
    // The draft message names the amount in the user's locale; a text that gives no amount leads
    // to an empty draft instead.
    contactSupport(cents === undefined ? "" : t("contactDraft", { value: formatInsuranceMoney(cents, locale) }));
  }
  return (
    <button
      type="button"
      onClick={contact}
      className="rounded-sm font-medium underline underline-offset-2 outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
    >
      {children}
    </button>
  );
}

/**
 * Explains the insurance in a dialog: three translated paragraphs in a fixed order, then the link
 * to the full terms in the user's language. It needs nothing from the section, so it reads the
 * same whatever was typed.
 */
function InsuranceInfo() {
  const t = useTranslations("dashboardPlaceOrder.cargoInsurance");
  const tCommon = useTranslations("common");
  const locale = useLocale();
  const bold = (text: ReactNode) => <b className="font-semibold text-trovela-navy">{text}</b>;
  return (
    <Dialog>
      <DialogTrigger
        aria-label={t("info.label")}
        className="inline-flex size-7 items-center justify-center rounded-full text-trovela-grey outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        <Info aria-hidden="true" className="size-3.5" />
      </DialogTrigger>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t("title")}</DialogTitle>
        </DialogHeader>
        <div className="flex flex-col gap-3 text-sm text-trovela-grey leading-relaxed">
          {(["covered", "notCovered", "claim"] as const).map((key) => (
            <p key={key}>{t.rich(`info.${key}`, { b: bold })}</p>
          ))}
          {/* The desktop opens it in the system's browser. */}
          <a
            href={buildPublicSiteUrl(locale, "/cargo-insurance")}
            target="_blank"
            rel="noopener noreferrer"
            className="font-medium text-trovela-blue underline underline-offset-2"
          >
            {t("info.allTerms")}
          </a>
        </div>
        <DialogFooter>
          <DialogClose render={<Button size="sm" />}>{tCommon("close")}</DialogClose>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
