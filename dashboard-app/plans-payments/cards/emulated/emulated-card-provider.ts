import type { CardProvider } from "../card-provider";

/** The last digits of a card number decide what becomes of its payment. */
const OUTCOMES: Record<string, { status: string } | { message: string }> = {
  "0002": { message: "Your card was declined." },
  "0259": { status: "processing" },
};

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

/** Where a browser names the wallets that its device is to have: `google_pay`, `apple_pay`. Usually it has none. */
const DEVICE_WALLETS = "emulated-device-wallets";

/**
 * The card provider on one machine: a field for a card number, whose payments the emulated platform settles. Cards end in
 * 0002 (declined), 3220 (the bank asks once more) or 0259 (still processing); all others pay, and so do wallets.
 */
export function createEmulatedCardProvider(platformOrigin: string): CardProvider {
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

  const provider = {
    elements: createElements,
    /** A form that was opened for one payment knows its secret. */
    async confirmPayment({ elements, clientSecret = elements?.clientSecret ?? "" }: Confirmation) {
      if (!elements) {
        // A card that is saved already: its bank wants to hear from the payer.
        await askPayer();
        return pay(clientSecret);
      }
      const lastDigits = elements.cardNumber().slice(-4);
      if (lastDigits === ASKING_CARD) await askPayer();
      const outcome = OUTCOMES[lastDigits];
      if (!outcome) return pay(clientSecret);
      return "status" in outcome ? { paymentIntent: outcome } : { error: outcome };
    },
    handleNextAction: ({ clientSecret }: { clientSecret: string }) => pay(clientSecret),
    async confirmSetup({ elements }: { elements: EmulatedElements }) {
      const { error } = await elements.submit();
      if (error) return { error };
      const last4 = elements.cardNumber().slice(-4);
      const outcome = OUTCOMES[last4];
      if (outcome && "message" in outcome) return { error: outcome };
      const [id] = elements.clientSecret.split("_secret");
      await fetch(`${platformOrigin}/pay/${id}`, { method: "POST", body: new URLSearchParams({ last4 }) });
      return { setupIntent: { id, status: "succeeded" } };
    },
    async retrievePaymentIntent(clientSecret: string) {
      const [paymentIntentId] = clientSecret.split("_secret");
      const response = await fetch(`${platformOrigin}/pay/${paymentIntentId}`, {
        headers: { accept: "application/json" },
      });
      const isKnown = response.headers.get("content-type")?.includes("json");
      return { paymentIntent: isKnown ? await response.json() : { status: "processing" } };
    },
    createToken: async () => ({ token: { id: "tok_emulated" } }),
  };
  return provider as unknown as CardProvider;
}

type EmulatedElements = ReturnType<typeof createElements>;
type Confirmation = { elements?: EmulatedElements; clientSecret?: string };

/** The forms for one payment: a card, an account or a wallet. */
function createElements({ clientSecret = "" }: { clientSecret?: string } = {}) {
  const card = createCardElement(clientSecret.startsWith("seti_sepa") ? "IBAN" : "Card number");
  let paysByWallet = false;
  return {
    clientSecret,
    create(type: string, options: WalletOptions) {
      paysByWallet = type === "expressCheckout";
      return paysByWallet ? createWalletElement(options) : card;
    },
    update() {},
    cardNumber: () => card.number(),
    submit: async () =>
      paysByWallet || card.isComplete() ? {} : { error: { message: "Your card number is incomplete." } },
  };
}

function createCardElement(label: string) {
  const input = document.createElement("input");
  input.setAttribute("aria-label", label);
  input.inputMode = "numeric";
  input.autocomplete = "off";
  input.placeholder = label === "IBAN" ? "DE89 3704 0044 0532 0130 00" : "4242 4242 4242 4242";
  input.className = "h-12 w-full rounded-field border border-trovela-creme-dark px-3";
  const element = {
    number: () => input.value.replace(/\D/g, ""),
    isComplete: () => element.number().length >= 16,
    on(event: string, listener: (event: { complete: boolean }) => void) {
      if (event === "ready") queueMicrotask(() => listener({ complete: false }));
      if (event === "change") input.oninput = () => listener({ complete: element.isComplete() });
      return element;
    },
    mount: (container: HTMLElement) => container.append(input),
    destroy: () => input.remove(),
  };
  return element;
}

type WalletOptions = { buttonHeight: number; paymentMethodOrder: string[] };

/** The button of the first wallet, which agrees without asking. */
function createWalletElement({ buttonHeight, paymentMethodOrder: [wallet = ""] }: WalletOptions) {
  const offered = localStorage.getItem(DEVICE_WALLETS) ?? "";
  const button = document.createElement("button");
  button.type = "button";
  button.textContent = `Buy with ${wallet === "apple_pay" ? "Apple Pay" : "Google Pay"}`;
  button.className = "w-full rounded-field bg-black font-medium text-white";
  button.style.height = `${buttonHeight}px`;
  const listeners: Record<string, (event: object) => void> = {};
  const agree = () => listeners.confirm?.({ paymentFailed() {} });
  button.onclick = () => listeners.click?.({ resolve: agree, reject() {} });
  const element = {
    on(event: string, listener: (event: object) => void) {
      listeners[event] = listener;
      return element;
    },
    mount(container: HTMLElement) {
      container.append(button);
      const availablePaymentMethods = {
        applePay: offered.includes("apple_pay"),
        googlePay: offered.includes("google_pay"),
      };
      queueMicrotask(() => listeners.ready?.({ availablePaymentMethods }));
    },
    destroy: () => button.remove(),
  };
  return element;
}
