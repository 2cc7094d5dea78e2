import type { LucideIcon } from "lucide-react";
import { normalizePath, stripLocalePrefix } from "#app/runtime";

export type SideNavigationLeaf = {
  id: string;
  label: string;
  icon: LucideIcon;
  /** A path without language. The entry is open on this path and below it. */
  href?: string;
  badge?: number;
  badgeLabel?: string;
};

/** An entry, or with `children` a group of them. */
export type SideNavigationItem = SideNavigationLeaf & { children?: readonly SideNavigationLeaf[] };

const pathOf = (href: string) => stripLocalePrefix(normalizePath(href.split(/[?#]/)[0] ?? ""));

export function isActiveEntry(
  { id, href }: Pick<SideNavigationLeaf, "id" | "href">,
  { activeId, pathname }: { activeId?: string | undefined; pathname: string },
): boolean {
  if (id === activeId) return true;
  if (!href) return false;
  const current = pathOf(pathname);
  const target = pathOf(href);
  return current === target || current.startsWith(`${target}/`);
}

const hasChildren = ({ children }: SideNavigationItem) => Boolean(children?.length);

export const isGrouped = (items: readonly SideNavigationItem[]): boolean => items.some(hasChildren);

/** All entries in their order, without their groups. */
export const flatNavigation = (items: readonly SideNavigationItem[]): SideNavigationLeaf[] =>
  items.flatMap((item) => (hasChildren(item) ? (item.children ?? []) : [item]));
