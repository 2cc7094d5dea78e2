const STORAGE_KEY = "tr_lifecycle_clicks_v1";
const MAX_CLICKS = 20;
const LIFETIME_MS = 86_400_000;

/** Somebody came through a link in one of the platform's reminders. */
export type LifecycleClick = {
  id: string;
  programKey: string;
  stepKey: string;
  source: "email" | "sms";
  capturedAt: number;
};

/** `sent`: the platform has it. */
type StoredClick = LifecycleClick & { sent?: boolean };

const isKey = (value: unknown) => typeof value === "string" && /^[a-z0-9_.-]{1,100}$/.test(value);

/** Every start looks for clicks, before the schema library is there. */
function isClick(value: unknown): value is StoredClick {
  const { id, programKey, stepKey, source, capturedAt } = (value ?? {}) as Partial<StoredClick>;
  return (
    typeof id === "string" &&
    isKey(programKey) &&
    isKey(stepKey) &&
    (source === "email" || source === "sms") &&
    typeof capturedAt === "number"
  );
}

type ClickStorage = {
  getString(key: string): string | null;
  set(key: string, value: string): void;
  remove(key: string): void;
};

type SendClick = (click: LifecycleClick) => Promise<void>;

/** Keeps such clicks until the platform has them, for a day at most. */
export function createLifecycleClickTracker(
  storage: ClickStorage,
  now: () => number = Date.now,
  createId: () => string = () => crypto.randomUUID(),
) {
  let send: SendClick;
  let running: Promise<void> | undefined;
  let runsAgain = false;

  function read(): StoredClick[] {
    const stored = parseList(storage.getString(STORAGE_KEY));
    return stored.filter(isClick).filter(({ capturedAt }) => {
      const age = now() - capturedAt;
      return age >= 0 && age <= LIFETIME_MS;
    });
  }
  function write(clicks: StoredClick[]): void {
    if (clicks.length > 0) storage.set(STORAGE_KEY, JSON.stringify(clicks.slice(-MAX_CLICKS)));
    else storage.remove(STORAGE_KEY);
  }

  async function sendPending(): Promise<void> {
    do {
      runsAgain = false;
      for (const { sent, ...click } of read()) {
        if (sent) continue;
        const isSent = await send(click).then(
          () => true,
          () => false,
        );
        // Others may have come meanwhile.
        if (isSent) write(read().map((stored) => (stored.id === click.id ? { ...stored, sent: true } : stored)));
      }
    } while (runsAgain);
  }

  return {
    /** Takes a click from the address that opened the page. Says whether it is a new one. */
    capture(query: URLSearchParams): boolean {
      const value = (name: string) => query.get(name)?.trim();
      if (value("utm_source") !== "lifecycle") return false;
      const click = {
        id: `lifecycle-click-${createId()}`,
        programKey: value("utm_campaign"),
        stepKey: value("utm_content"),
        source: value("utm_medium") === "sms" ? "sms" : "email",
        capturedAt: now(),
      };
      if (!isClick(click)) return false;
      try {
        const clicks = read();
        if (clicks.some((known) => isSameClick(known, click))) return false;
        write([...clicks, click]);
        return true;
      } catch {
        return false;
      }
    },
    /** Sends what the platform does not have yet. */
    flush(sendClick: SendClick): Promise<void> {
      send = sendClick;
      if (running) {
        runsAgain = true;
        return running;
      }
      running = sendPending()
        .catch(() => {})
        .finally(() => {
          running = undefined;
        });
      return running;
    },
  };
}

const isSameClick = (one: LifecycleClick, other: LifecycleClick) =>
  one.programKey === other.programKey && one.stepKey === other.stepKey && one.source === other.source;

function parseList(text: string | null): unknown[] {
  try {
    const value: unknown = JSON.parse(text ?? "[]");
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}
