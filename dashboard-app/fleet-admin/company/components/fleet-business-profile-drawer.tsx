/*
 * Puts the form from useBusinessProfileStep into a drawer, with the directors question and the
 * register search switched on, and tells the caller of a save before asking to be closed.
 */
import { ReadinessFormDrawer } from "#app/verification/readiness";
import { useBusinessProfileStep } from "./use-business-profile-step";

export type FleetBusinessProfileDrawerProps = {
  open: boolean;
  organizationId: string;
  onOpenChange: (isOpen: boolean) => void;
  /** The details were saved; the drawer closes then. */
  onDone?: () => void;
};

/** A company's details beside any page. */
export function FleetBusinessProfileDrawer({
  open,
  organizationId,
  onOpenChange,
  onDone,
}: FleetBusinessProfileDrawerProps) {
  // Tying enabled to open keeps the company query idle while the drawer is shut.
  const form = useBusinessProfileStep({
    enabled: open,
    askDirectors: true,
    registrySearch: true,
    organizationId,
  });
  return (
    <ReadinessFormDrawer
      form={form}
      open={open}
      closeBlocked={form.saving}
      onClose={() => onOpenChange(false)}
      onSaved={() => {
        onDone?.();
        onOpenChange(false);
      }}
    />
  );
}
