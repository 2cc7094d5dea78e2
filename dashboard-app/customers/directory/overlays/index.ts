import { createLazyClientComponent } from "#app/runtime";

/** The editor of one record for any page; its code comes after the page. */
export const CrmRecordDrawer = createLazyClientComponent(
  async () => (await import("../components/crm-record-drawer")).CrmRecordDrawer,
);
