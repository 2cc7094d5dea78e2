import { type CardProvider, installCardProvider } from "../card-provider";

/** The last digits of a card number decide what becomes of its payment. */
const OUTCOMES: Record<string, { status: string } | { message: string }> = {
  "0002": { message: "Your card was declined." },
  "0259": { status: "processing" },
};

type Listener = (event: { complete: boolean }) => void;

const ASKING_CARD = "3220";

/** The bank's own window, in which the payer confirms that it is him. */
function askPayer(): Promise<void> {
  const dialog = document.createElement("dialog");
  const button = document.createElement("button");
  button.textContent = "Confirm payment";
  dialog.append(button);
  document.body.append(dialog);
  dialog.showModal();
  return new Promise((resolve) => {
    button.onclick = () => {
      dialog.remove();
      resolve();
    };
  });
}

/**
 * The card provider on one machine: a field for a card number, whose payments the emulated platform settles. Cards end in
 * 0002 (declined), 3220 (the bank asks once more) or 0259 (still processing); all others pay.
 */
export const emulateCardProvider = (platformOrigin: string): void =>
  installCardProvider(async () => createProvider(platformOrigin));

function createProvider(platformOrigin: string): CardProvider {
  const input = document.createElement("input");
  input.setAttribute("aria-label", "Card number");
  input.inputMode = "numeric";
  input.autocomplete = "off";
  input.placeholder = "4242 4242 4242 4242";
  input.className = "h-12 w-full rounded-field border border-trovela-creme-dark px-3";
  const isComplete = () => input.value.replace(/\D/g, "").length === 16;

  /** Tells the platform what the provider would tell it. */
  async function pay(clientSecret: string) {
    const [paymentIntentId] = clientSecret.split("_secret");
    const response = await fetch(`${platformOrigin}/pay/${paymentIntentId}`, {
      method: "POST",
      headers: { accept: "application/json" },
      body: new URLSearchParams({ action: "pay" }),
    });
    return { paymentIntent: await response.json() };
  }

  const element = {
    on(event: string, listener: Listener) {
      if (event === "ready") queueMicrotask(() => listener({ complete: false }));
      if (event === "change") input.oninput = () => listener({ complete: isComplete() });
      return element;
    },
    mount: (container: HTMLElement) => container.append(input),
    destroy: () => input.remove(),
  };
  const elements = {
    create: () => element,
    update() {},
    submit: async () => (isComplete() ? {} : { error: { message: "Your card number is incomplete." } }),
  };
  const provider = {
    elements: () => elements,
    async confirmPayment({ clientSecret }: { clientSecret: string }) {
      const lastDigits = input.value.replace(/\D/g, "").slice(-4);
      if (lastDigits === ASKING_CARD) await askPayer();
      const outcome = OUTCOMES[lastDigits];
      if (!outcome) return pay(clientSecret);
      return "status" in outcome ? { paymentIntent: outcome } : { error: outcome };
    },
    handleNextAction: ({ clientSecret }: { clientSecret: string }) => pay(clientSecret),
    confirmSetup: async () => ({ setupIntent: { status: "succeeded" } }),
    retrievePaymentIntent: async () => ({ paymentIntent: { status: "processing" } }),
    createToken: async () => ({ token: { id: "tok_emulated" } }),
  };
  return provider as unknown as CardProvider;
}
