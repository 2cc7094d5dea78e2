import type { CrmFormValues } from "../rules/crm-form-utils";

export type CrmFormProps = {
  values: CrmFormValues;
  /** Changes some values and leaves the others as they are by then. */
  onChange: (change: Partial<CrmFormValues>) => void;
};

/** Lets several lines of text look like the fields beside them. */
export const COMPACT_TEXTAREA = { "--st-font-size": "14px", "--st-border-radius": "8px" };
