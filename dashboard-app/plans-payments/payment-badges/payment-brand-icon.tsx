import { CreditCard } from "lucide-react";
import type { PaymentBadge } from "./payment-badges";

/** The picture of a way to pay, beside its name. */
export const PaymentBrandIcon = ({ iconSrc }: Pick<PaymentBadge, "iconSrc">) =>
  iconSrc ? (
    <img src={iconSrc} alt="" className="h-5 w-auto shrink-0" />
  ) : (
    <CreditCard aria-hidden="true" className="size-5 shrink-0" />
  );
