/*
 * Renders the customer's contact inputs as a controlled part of a larger form. Values come in
 * through form, edits go out through updateForm by field name, and nothing is stored here. The
 * caller's fieldError decides which mistakes are shown.
 */
import { useTranslations } from "#ui/environment";
import { FloatingLabelInput, StandardTextarea } from "#ui/fields";
import { cn } from "#ui/foundation";
import type { BookingForm, BookingValidationKey } from "../rules/public-booking-form";

type BookingContactFieldsProps = {
  idPrefix: string;
  twoColumns?: boolean;
  form: BookingForm;
  updateForm: (field: keyof BookingForm, value: string) => void;
  /**
   * Only marks the email input as required for assistive technology; whether a missing address is
   * reported depends on fieldError.
   */
  requireCustomerEmail: boolean;
  collectReference: boolean;
  /** The message for a mistake, once it may be shown. */
  fieldError: (key: BookingValidationKey) => string | undefined;
  notesClassName?: string;
};

/** Who books. */
export function BookingContactFields(props: BookingContactFieldsProps) {
  const { idPrefix, twoColumns = false, form, updateForm, fieldError, notesClassName } = props;
  const t = useTranslations("fleetBookingPage.public.form");
  // Builds the props that the inputs share. A prefix "side" with the id "customer-phone" gives
  // "side-customer-phone", so two copies on one page need different prefixes. Phone and email ask
  // for the "required" message first and for the "invalid" one only if that is undefined, so one
  // message shows at a time.
  const field = (name: keyof BookingForm, id: string, errorText?: string) => ({
    id: `${idPrefix}-${id}`,
    value: form[name],
    errorText,
    onChange: ({ target }: { target: { value: string } }) => updateForm(name, target.value),
  });
  return (
    <div className={cn("grid gap-4", twoColumns && "lg:grid-cols-2")}>
      <FloatingLabelInput
        {...field("customerName", "customer-name", fieldError("customerNameRequired"))}
        label={t("name")}
        autoComplete="name"
        aria-required
      />
      <FloatingLabelInput
        {...field(
          "customerPhone",
          "customer-phone",
          fieldError("customerPhoneRequired") ?? fieldError("customerPhoneInvalid"),
        )}
        type="tel"
        label={t("phone")}
        autoComplete="tel"
        aria-required
      />
      <FloatingLabelInput
        {...field(
          "customerEmail",
          "customer-email",
          fieldError("customerEmailRequired") ?? fieldError("customerEmailInvalid"),
        )}
        type="email"
        label={t("email")}
        autoComplete="email"
        aria-required={props.requireCustomerEmail}
      />
      {props.collectReference && (
        <FloatingLabelInput {...field("reference", "reference")} label={t("reference")} autoComplete="off" />
      )}
      <StandardTextarea
        {...field("notes", "notes")}
        label={t("notes")}
        placeholder={t("notesPlaceholder")}
        minRows={3}
        containerClassName={cn(twoColumns && "lg:col-span-2", notesClassName)}
      />
    </div>
  );
}
