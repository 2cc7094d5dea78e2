import { useState } from "react";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";

type ReviewStepOptions = {
  /** The address says whether the review is open, so that Back leads to the form. */
  inAddress: boolean;
  name: string;
  value: string;
};

/** Whether the user fills in the form or reviews the order. */
export function useReviewStep({ inAddress, name, value }: ReviewStepOptions) {
  const router = useDashboardRouter();
  const { localizedPathname, searchParams } = useDashboardLocation();
  const [isOpenHere, setOpenHere] = useState(false);
  const isOpen = inAddress ? searchParams.get(name) === value : isOpenHere;

  function change(open: boolean): void {
    if (!inAddress) {
      setOpenHere(open);
      return;
    }
    const query = new URLSearchParams(searchParams);
    if (open) query.set(name, value);
    else query.delete(name);
    const href = query.size > 0 ? `${localizedPathname}?${query}` : localizedPathname;
    if (open) router.push(href, { scroll: false });
    else router.replace(href, { scroll: false });
  }
  return { isOpen, change, open: () => change(true) };
}
