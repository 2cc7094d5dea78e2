const STORAGE_KEY = "trovela.dashboard.correlation_id";

let current: string | undefined;

/** Ties together what one tab does in one session, in the platform's logs. */
export function getCorrelationId(): string {
  current ||= readStored() || remember(createId());
  return current;
}

/** The next session gets a new id. */
export function resetCorrelationId(): void {
  current = undefined;
  withTabStorage((storage) => storage.removeItem(STORAGE_KEY));
}

function createId(): string {
  // Browsers know random UUIDs on secure pages only.
  if (typeof crypto !== "undefined" && "randomUUID" in crypto) return crypto.randomUUID();
  return `dashboard-${Date.now()}-${Math.random().toString(16).slice(2)}`;
}

function readStored(): string | null | undefined {
  return withTabStorage((storage) => storage.getItem(STORAGE_KEY));
}

function remember(id: string): string {
  withTabStorage((storage) => storage.setItem(STORAGE_KEY, id));
  return id;
}

function withTabStorage<Result>(use: (storage: Storage) => Result): Result | undefined {
  try {
    return use(sessionStorage);
  } catch {
    // Without the tab's storage the id lives as long as the page.
    return undefined;
  }
}
