/** Shown for the moment in which a page leads somewhere else. */
export function Redirecting() {
  return (
    <main aria-live="polite" className="flex min-h-dvh items-center justify-center">
      <p className="text-muted-foreground text-sm">Redirecting…</p>
    </main>
  );
}
