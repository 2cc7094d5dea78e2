/*
 * Lays out settings as titled sections on a common surface. A section below another gets a
 * dividing line.
 */
import type { ReactNode } from "react";
import { AdministrationSurface } from "#ui/tables";

/**
 * The id goes on the heading, so that fields inside can name it as their label, as OptionCards
 * does through labelledBy. It must therefore be unique on the screen.
 */
type SettingsSectionProps = { id: string; title: ReactNode; description?: ReactNode; children: ReactNode };

/** One subject of a fleet's settings: its name on the left, its fields beside it. */
export const SettingsSection = ({ id, title, description, children }: SettingsSectionProps) => (
  <div className="grid gap-x-6 gap-y-3 border-trovela-creme py-6 first:pt-0 last:pb-0 @2xl:grid-cols-[12rem_minmax(0,1fr)] [&+&]:border-t">
    <div>
      <h3 id={id} className="font-semibold text-sm text-trovela-navy">
        {title}
      </h3>
      {description && <p className="mt-1 text-trovela-grey text-xs">{description}</p>}
    </div>
    <div className="flex min-w-0 flex-col gap-4">{children}</div>
  </div>
);

export const SettingsSurface = ({ children }: { children: ReactNode }) => (
  <AdministrationSurface className="flex flex-col [--st-border-radius:8px] [--st-font-size:14px]">
    {children}
  </AdministrationSurface>
);
