import { lazy, Suspense } from "react";
import type { PhoneInputProps } from "./phone-input";

const LoadedPhoneInput = lazy(async () => ({ default: (await import("./phone-input")).PhoneInput }));

/** The phone field, loaded with its countries and flags when a screen first shows it. */
export function PhoneInputLazy(props: PhoneInputProps) {
  return (
    <Suspense fallback={<PhoneInputSkeleton />}>
      <LoadedPhoneInput {...props} />
    </Suspense>
  );
}

function PhoneInputSkeleton() {
  return (
    <div aria-hidden="true" className="flex animate-pulse flex-col gap-2 motion-reduce:animate-none">
      <div className="h-4 w-24 rounded bg-trovela-creme" />
      <div className="h-14.5 w-full rounded-lg border border-trovela-creme bg-trovela-creme" />
    </div>
  );
}
