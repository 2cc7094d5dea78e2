import type { StripeElements, StripeError } from "@stripe/stripe-js";
import { WordedError } from "#app/runtime";
import type { CardProvider } from "./card-provider";

/** The provider's own words to the payer, in his language. */
export class CardFormError extends WordedError {
  override readonly name = "CardFormError";
}

/** The form in which a card is entered on our own page. */
export type CardForm = {
  /** Checks what was entered. */
  submit(): Promise<void>;
  /** Answers with the provider's word for the payment's state. */
  confirm(clientSecret: string, returnUrl: string): Promise<{ status: string }>;
  handleNextAction(clientSecret: string): Promise<{ status: string }>;
};

type Answer = { paymentIntent?: { status: string } | undefined; error?: StripeError | undefined };

/** A payment in one of these states needs nothing more from its payer. */
export const ACCEPTED_PAYMENT_STATUSES: readonly string[] = ["succeeded", "processing", "requires_capture"];

/**
 * The state of a payment that its payer confirms. A refusal, or no answer at all, may hide that he has paid: then the payment
 * itself tells.
 */
export async function confirmedStatus(
  provider: Pick<CardProvider, "retrievePaymentIntent">,
  clientSecret: string,
  confirmation: Promise<Answer>,
): Promise<{ status: string }> {
  try {
    return readStatus(await confirmation);
  } catch (failure) {
    const { paymentIntent } = await provider
      .retrievePaymentIntent(clientSecret)
      .catch(() => ({ paymentIntent: undefined }));
    const status = paymentIntent?.status ?? "";
    if (!ACCEPTED_PAYMENT_STATUSES.includes(status)) throw failure;
    return { status };
  }
}

export function createCardForm(provider: CardProvider, elements: StripeElements): CardForm {
  return {
    async submit() {
      const { error } = await elements.submit();
      if (error) throw toFormError(error);
    },
    confirm: (clientSecret, returnUrl) =>
      confirmedStatus(
        provider,
        clientSecret,
        provider.confirmPayment({
          elements,
          clientSecret,
          confirmParams: { return_url: returnUrl },
          redirect: "if_required",
        }),
      ),
    handleNextAction: (clientSecret) =>
      confirmedStatus(provider, clientSecret, provider.handleNextAction({ clientSecret })),
  };
}

function readStatus({ paymentIntent, error }: Answer): { status: string } {
  if (error) throw toFormError(error);
  return { status: paymentIntent?.status ?? "" };
}

const toFormError = ({ message = "" }: { message?: string | undefined }) => new CardFormError(message);

/** A card's brand as people write it; the provider says "mastercard". */
export const cardBrandName = (brand: string): string => brand.charAt(0).toUpperCase() + brand.slice(1);
