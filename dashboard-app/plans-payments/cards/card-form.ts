import type { StripeElements, StripeError } from "@stripe/stripe-js";
import type { CardProvider } from "./card-provider";

/** The provider's own words to the payer, in his language. */
export class CardFormError extends Error {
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

export function createCardForm(provider: CardProvider, elements: StripeElements): CardForm {
  return {
    async submit() {
      const { error } = await elements.submit();
      if (error) throw toFormError(error);
    },
    confirm: async (clientSecret, returnUrl) =>
      readStatus(
        await provider.confirmPayment({
          elements,
          clientSecret,
          confirmParams: { return_url: returnUrl },
          redirect: "if_required",
        }),
      ),
    handleNextAction: async (clientSecret) => readStatus(await provider.handleNextAction({ clientSecret })),
  };
}

function readStatus({ paymentIntent, error }: Answer): { status: string } {
  if (error) throw toFormError(error);
  return { status: paymentIntent?.status ?? "" };
}

const toFormError = ({ message = "" }: { message?: string | undefined }) => new CardFormError(message);

/** A card's brand as people write it; the provider says "mastercard". */
export const cardBrandName = (brand: string): string => brand.charAt(0).toUpperCase() + brand.slice(1);
