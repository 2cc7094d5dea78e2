import { useSession } from "#app/runtime";
import type { InternalOrderForm } from "../data/use-order-form-options";
import { internalPriceProblem } from "../rules/internal-pricing";
import type { OrderDraft } from "../rules/order-draft";
import type { OrderStop } from "../rules/order-stop";
import type { PlaceOrderExtras } from "../rules/place-order-extras";
import { externalAssigneeProblem, restoreInternalOrderInputs } from "./internal-order-inputs";
import { useInternalPrice } from "./use-internal-price";

type EnteredRoute = { stops: readonly OrderStop[]; selectedVehicle: string | null; extras: PlaceOrderExtras };

/** Driver and price of a fleet's own order. They live in its draft, which every change writes anew. */
export function useInternalOrder(
  form: EnteredRoute,
  draft: OrderDraft | null,
  settings: InternalOrderForm | undefined,
) {
  const organizationId = useSession().data?.session.activeOrganizationId ?? "";
  const internalPricingVisible = settings?.pricingVisible ?? false;
  const inputs = restoreInternalOrderInputs(draft, form.stops);
  const price = useInternalPrice(
    { organizationId, stops: form.stops, vehicleTypeId: form.selectedVehicle, extras: form.extras },
    inputs,
    { visible: internalPricingVisible },
  );
  // Without a price there is nothing to collect, and nothing on the screen says so any more.
  const internalDriverCollectsCash = price.mode !== "none" && inputs.internalDriverCollectsCash;
  return {
    organizationId,
    inputs,
    price,
    /** What still keeps the order from going out, as a text of the form. */
    problem: externalAssigneeProblem(inputs) ?? internalPriceProblem(price, internalDriverCollectsCash),
    /** What the draft says of them. */
    fields: {
      ...inputs,
      internalPricingVisible,
      internalPricingMode: price.mode,
      internalDriverCollectsCash,
      ...(price.quote && { internalQuote: price.quote }),
    },
  };
}
