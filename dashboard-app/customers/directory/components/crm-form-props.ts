import type { CrmFormValues } from "../rules/crm-form-utils";

export type CrmFormProps = {
  values: CrmFormValues;
  /** Changes some values and leaves the others as they are by then. */
  onChange: (change: Partial<CrmFormValues>) => void;
};
