/** A customer as pickers name him: of the directory, or by a free name. */
export type CustomerChoice = { crmAccountId: string | null; name: string };

export const customerKey = ({ crmAccountId, name }: CustomerChoice): string =>
  crmAccountId ?? `name:${name.trim().toLocaleLowerCase()}`;
