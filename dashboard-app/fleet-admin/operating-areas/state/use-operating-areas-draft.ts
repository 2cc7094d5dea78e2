import { useState } from "react";
import type { OperatingAreaDeclaration } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  type OfferTiming,
  type OperatingArea,
  type OperatingAreasDraft,
  operatingAreasFromDeclaration,
} from "../rules/operating-areas";

/** What is being changed of a fleet's areas. It begins with the declaration and does not follow it afterwards. */
export function useOperatingAreasDraft(declaration: OperatingAreaDeclaration | null | undefined) {
  const [draft, setDraft] = useState<OperatingAreasDraft>(() => operatingAreasFromDeclaration(declaration));
  return {
    draft,
    setArea: (side: "pickup" | "delivery", area: OperatingArea) => setDraft((known) => ({ ...known, [side]: area })),
    setNote: (note: string) => setDraft((known) => ({ ...known, note })),
    setOfferTiming: (offerTiming: OfferTiming) => setDraft((known) => ({ ...known, offerTiming })),
  };
}
