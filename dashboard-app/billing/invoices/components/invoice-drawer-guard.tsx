import { createContext, useContext, useEffect } from "react";

/** Tells the drawer whether something in it has yet to be saved. */
export const InvoiceDrawerContext = createContext<(isDirty: boolean) => void>(() => {});

/** Keeps the drawer from closing without a word while there are unsaved changes. */
export function useUnsavedInvoice(isDirty: boolean): void {
  const report = useContext(InvoiceDrawerContext);
  useEffect(() => {
    report(isDirty);
    return () => report(false);
  }, [report, isDirty]);
}
