import type { OrganizationType } from "#auth-config";

/** An organization as its members see it: a place to work in. */
export type DashboardWorkspace = {
  id: string;
  type: OrganizationType;
  kindLabel: string;
  name: string;
  image: string | null;
};

export const WORKSPACE_TYPE_ORDER: readonly OrganizationType[] = ["personal", "business", "fleet", "driver"];

type Organization = { id?: unknown; type?: unknown; name?: unknown; slug?: unknown; logo?: unknown };
type WorkspaceOwner = { name?: unknown; image?: unknown } | null | undefined;
type KindLabel = (type: OrganizationType) => string;

const textOf = (value: unknown): string | null => (typeof value === "string" && value.trim()) || null;

/** Nothing for an organization that no workspace can show. Private ones carry the name and picture of their user. */
export function toWorkspace(
  organization: Organization | null | undefined,
  user: WorkspaceOwner,
  kindLabelOf: KindLabel,
): DashboardWorkspace | null {
  const id = textOf(organization?.id);
  const type = WORKSPACE_TYPE_ORDER.find((known) => known === textOf(organization?.type));
  if (!organization || !id || !type) return null;
  const kindLabel = kindLabelOf(type);
  const isCompany = type === "business" || type === "fleet";
  const ownName = textOf(organization.name) ?? textOf(organization.slug) ?? kindLabel;
  return {
    id,
    type,
    kindLabel,
    name: (isCompany ? null : textOf(user?.name)) ?? ownName,
    image: textOf(isCompany ? organization.logo : user?.image),
  };
}

type WorkspaceSources = {
  organizations: readonly Organization[];
  active: DashboardWorkspace | null;
  user: WorkspaceOwner;
  kindLabelOf: KindLabel;
  locale: string;
};

/** All workspaces by kind and name. The open one is there even when the list does not know it yet. */
export function listWorkspaces({ organizations, active, user, kindLabelOf, locale }: WorkspaceSources) {
  const listed = organizations.flatMap((organization) => toWorkspace(organization, user, kindLabelOf) ?? []);
  const all = active && !listed.some(({ id }) => id === active.id) ? [...listed, active] : listed;
  const byName = new Intl.Collator(locale);
  const rank = ({ type }: DashboardWorkspace) => WORKSPACE_TYPE_ORDER.indexOf(type);
  return all.sort((one, other) => rank(one) - rank(other) || byName.compare(one.name, other.name));
}
