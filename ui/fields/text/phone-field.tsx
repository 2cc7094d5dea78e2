import { lazy, Suspense } from "react";
import { Skeleton } from "#ui/foundation";
import type { PhoneFieldProps } from "./phone-number-box";

export type { PhoneFieldProps };

const PhoneNumberBox = lazy(() => import("./phone-number-box"));

/** A phone number with its country in front. The number rules of all countries load when it is first shown. */
export function PhoneField(props: PhoneFieldProps) {
  return (
    <Suspense fallback={<Skeleton className="h-14.5 rounded-field" />}>
      <PhoneNumberBox {...props} />
    </Suspense>
  );
}
