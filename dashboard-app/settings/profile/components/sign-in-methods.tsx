/*
 * Lists the ways to sign in as table rows and offers what can be done about each. Rows for email
 * and phone come from props that are there at once, while passkeys and social accounts appear only
 * after their lists have been read. Actions with a progress state go through run, which lets one
 * work at a time under a name that the buttons compare with. Deleting a passkey and connecting a
 * provider first put a question into the shared confirm dialog. The counts of accounts and
 * passkeys decide what may still be removed.
 */
import { KeyRound, Mail, Smartphone, Trash2 } from "lucide-react";
import { type ReactNode, useState } from "react";
import { formatPhoneNumber } from "#app/runtime/phones";
import { NotRead, type Reading } from "#app/runtime/reading";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";
import { ConfirmDialog } from "#ui/overlays";
import { DataTable, type DataTableColumn, TABLE_HEAD_ROW_CLASS } from "#ui/tables";
import type { LinkedAccount, Passkey } from "../data/use-sign-in-methods";
import { ProfileStatusPill } from "./profile-status-pill";
import { AppleMark, GoogleMark } from "./provider-marks";

/**
 * The order here is the order of the rows. The ids are matched against providerId of the linked
 * accounts, so they have to be spelled the same way.
 */
const PROVIDERS = [
  {
    id: "google",
    name: "Google",
    Mark: GoogleMark,
    look: "border border-trovela-creme-dark bg-white text-trovela-navy",
  },
  { id: "apple", name: "Apple", Mark: AppleMark, look: "bg-black text-white hover:bg-black/80" },
] as const;

/**
 * Comes out as "google" or "apple". A new entry in the list widens this type, and onLinkSocial
 * then has to handle it.
 */
export type SocialProvider = (typeof PROVIDERS)[number]["id"];

export type SignInMethodsProps = {
  phone: string;
  email: string;
  emailVerified: boolean;
  phoneVerified: boolean;
  linkedAccounts: readonly LinkedAccount[];
  passkeys: readonly Passkey[];
  /** Until both are there, nobody knows what is connected. */
  reading: Reading;
  /** What the surface can add. What a user already has is shown everywhere. */
  canAddPasskeys: boolean;
  canLinkAccounts: boolean;
  onChangePassword: () => void;
  onResetPassword: () => Promise<void>;
  onAddPasskey: () => Promise<void>;
  /**
   * Like the other callbacks that return a promise, it should resolve even when the action fails,
   * because run frees the table only after that.
   */
  onDeletePasskey: (passkey: Passkey) => Promise<void>;
  onLinkSocial: (provider: SocialProvider) => Promise<void>;
  onUnlinkAccount: (providerId: string) => Promise<void>;
};

/**
 * One table row, with its cells already built as nodes, so the columns only have to place them.
 */
type Method = { id: string; icon: ReactNode; title: string; detail: ReactNode; status: ReactNode; actions: ReactNode };

/** All ways in which the user can sign in, and what can be done about each. */
export function SignInMethods({
  onChangeEmail,
  onChangePhone,
  ...props
}: SignInMethodsProps & { onChangeEmail: () => void; onChangePhone: () => void }) {
  const t = useTranslations("profile");
  const tCommon = useTranslations("common");
  const { linkedAccounts, passkeys, reading } = props;
  // False while the lists are loading and also when reading failed without data. Empty lists then
  // mean unknown, not none.
  const isRead = reading.data !== undefined;
  // Name of the running action: "reset", "passkey", the id of a passkey, the id of a provider, or
  // "link-" and that id. Each button finds its own progress by this name.
  const [busy, setBusy] = useState<string | null>(null);
  const [question, setQuestion] = useState<Question | null>(null);
  // Assumes a password until the accounts are read, so nobody who has one is briefly offered to
  // set a first one.
  const hasPassword = !isRead || linkedAccounts.some(({ providerId }) => providerId === "credential");
  // Counts linked accounts only, the password among them. Somebody with Google alone and three
  // passkeys has 1 and cannot disconnect Google.
  const canDisconnect = linkedAccounts.length > 1;
  // Here passkeys count too. One account and one passkey make 2, so the passkey may go; a single
  // passkey without any account makes 1 and has to stay.
  const canDeletePasskey = linkedAccounts.length + passkeys.length > 1;

  async function run(name: string, action: () => Promise<void>): Promise<void> {
    // Needed because many buttons stay enabled during another action; a click on one of them then
    // does nothing.
    if (busy) return;
    setBusy(name);
    await action();
    setBusy(null);
  }
  const pill = (isGood: boolean, good: string, bad: string) => (
    <ProfileStatusPill label={isGood ? good : bad} tone={isGood ? "verified" : "unverified"} />
  );
  const button = (label: string, onClick: () => void, isDisabled = false) => (
    <Button variant="outline" size="chat" disabled={isDisabled} onClick={onClick}>
      {label}
    </Button>
  );
  // Tells why removing is disabled; used by the passkey row and by the provider rows.
  const blocked = <p className="w-full text-end text-trovela-grey text-xs">{t("unlinkBlocked")}</p>;

  // These two rows are always present. The others are appended below once the lists are known.
  const methods: Method[] = [
    {
      id: "email",
      icon: <Mail className="size-5" />,
      title: t("emailPassword"),
      detail: props.email || t("addEmail"),
      status: pill(props.emailVerified, t("verified"), t("unverified")),
      actions: (
        <>
          {button(t("change"), onChangeEmail)}
          {hasPassword && button(t("changePassword"), props.onChangePassword)}
          {props.email &&
            button(
              hasPassword ? t("resetPassword") : t("setPassword"),
              () => run("reset", props.onResetPassword),
              busy === "reset",
            )}
        </>
      ),
    },
    {
      id: "phone",
      icon: <Smartphone className="size-5" />,
      title: t("phoneNumber"),
      detail: props.phone ? formatPhoneNumber(props.phone) : t("phoneNumberPlaceholder"),
      status: pill(props.phoneVerified, t("verified"), t("unverified")),
      actions: button(t("change"), onChangePhone),
    },
  ];
  // Passkeys that exist are shown even where none can be added, so they can still be deleted
  // there.
  if (isRead && (props.canAddPasskeys || passkeys.length > 0)) {
    methods.push({
      id: "passkeys",
      icon: <KeyRound className="size-5" />,
      title: t("passkeys"),
      detail: (
        <>
          {t("passkeyHint")}
          {passkeys.map((passkey) => (
            <PasskeyEntry
              key={passkey.id}
              passkey={passkey}
              isBusy={busy === passkey.id}
              isDisabled={!canDeletePasskey || busy !== null}
              onDelete={() =>
                setQuestion({
                  title: t("deletePasskeyTitle"),
                  text: t("deletePasskeyDescription", { name: passkey.name || t("passkeyDefaultName") }),
                  confirm: t("deletePasskeyConfirm"),
                  // Runs only after the user has confirmed. The passkey's id serves as the name,
                  // which puts the spinner on this entry alone.
                  onConfirm: () => run(passkey.id, () => props.onDeletePasskey(passkey)),
                })
              }
            />
          ))}
        </>
      ),
      status: pill(passkeys.length > 0, t("connected"), t("notConnected")),
      actions: (
        <>
          {props.canAddPasskeys && (
            <Button
              variant="outline"
              size="chat"
              disabled={busy === "passkey"}
              onClick={() => run("passkey", props.onAddPasskey)}
            >
              {busy === "passkey" && <Spinner className="size-4" />}
              {t(busy === "passkey" ? "addingPasskey" : "addPasskey")}
            </Button>
          )}
          {!canDeletePasskey && passkeys.length > 0 && blocked}
        </>
      ),
    });
  }
  // Before the lists are read there are no provider rows at all, since a connected account would
  // otherwise show as not connected.
  for (const { id, name, Mark, look } of isRead ? PROVIDERS : []) {
    const isConnected = linkedAccounts.some(({ providerId }) => providerId === id);
    // A connected provider keeps its row where linking is unavailable, so that it can still be
    // disconnected.
    if (!isConnected && !props.canLinkAccounts) continue;
    // The prefix tells linking from disconnecting, which runs under the bare id. It also lets one
    // check disable the connect buttons of all providers while any of them is being linked.
    const isLinking = busy === `link-${id}`;
    const connect = (
      <Button
        size="chat"
        className={cn("shadow-none", look)}
        disabled={busy?.startsWith("link-") === true}
        onClick={() =>
          setQuestion({
            title: t("linkDifferentEmailTitle"),
            text: t("linkDifferentEmailDescription", { provider: name }),
            confirm: t("linkDifferentEmailConfirm"),
            // The provider is contacted only after the question about a different email has been
            // confirmed.
            onConfirm: () => run(`link-${id}`, () => props.onLinkSocial(id)),
          })
        }
      >
        <Mark className="size-4" />
        {isLinking ? t("working") : t("connectWith", { provider: name })}
      </Button>
    );
    methods.push({
      id,
      icon: <Mark className="size-5" />,
      title: name,
      detail: t("socialAccountHint"),
      status: pill(isConnected, t("connected"), t("notConnected")),
      actions: isConnected ? (
        <>
          {button(t("disconnect"), () => run(id, () => props.onUnlinkAccount(id)), !canDisconnect || busy === id)}
          {!canDisconnect && blocked}
        </>
      ) : (
        connect
      ),
    });
  }

  // The cells take their nodes straight from the row, so everything that depends on state is
  // settled while the methods are built.
  const columns: DataTableColumn<Method>[] = [
    {
      id: "method",
      header: t("accountTable.method"),
      cell: ({ row: { original } }) => (
        <div className="flex items-start gap-3">
          <span aria-hidden="true" className="rounded-lg bg-trovela-surface p-2 text-trovela-navy">
            {original.icon}
          </span>
          <div className="min-w-0">
            <p className="font-medium">{original.title}</p>
            <div className="break-words text-trovela-grey">{original.detail}</div>
          </div>
        </div>
      ),
    },
    { id: "status", header: t("accountTable.status"), cell: ({ row }) => row.original.status },
    {
      id: "actions",
      header: t("accountTable.actions"),
      cell: ({ row }) => <div className="flex flex-wrap justify-end gap-2">{row.original.actions}</div>,
      meta: { className: "w-72", headerClassName: "text-end" },
    },
  ];

  return (
    <>
      {/* Its texts stand below the panel's title. */}
      <div className="-mx-4">
        <DataTable
          size="compact"
          columns={columns}
          data={methods}
          getRowId={({ id }) => id}
          tableClassName="text-sm"
          headerRowClassName={TABLE_HEAD_ROW_CLASS}
          ariaLabel={t("connectedAccounts")}
        />
        {!isRead && (
          <NotRead
            of={reading}
            inline
            className="p-4"
            failed={t("methodsFailed")}
            waiting={<Spinner className="m-4" />}
          />
        )}
      </div>
      <ConfirmDialog
        open={question !== null}
        title={question?.title ?? ""}
        description={question?.text}
        cancelLabel={tCommon("cancel")}
        confirmLabel={question?.confirm ?? ""}
        onConfirm={() => {
          // Starts the action without waiting for it, then closes the dialog. Progress shows in
          // the table row through busy, not in the dialog.
          question?.onConfirm();
          setQuestion(null);
        }}
        onClose={() => setQuestion(null)}
      />
    </>
  );
}

/**
 * isBusy marks the entry being deleted, while isDisabled also covers any other running action and
 * the last remaining way to sign in.
 */
type PasskeyEntryProps = { passkey: Passkey; isBusy: boolean; isDisabled: boolean; onDelete: () => void };

function PasskeyEntry({ passkey, isBusy, isDisabled, onDelete }: PasskeyEntryProps) {
  const t = useTranslations("profile");
  const { deviceType } = passkey;
  // Only these two values have a translation, such as passkeyDeviceTypes.singleDevice. Any other
  // value gets the general text instead of a missing key.
  const isKnownType = deviceType === "singleDevice" || deviceType === "multiDevice";
  return (
    <div className="mt-2 flex items-center gap-2">
      <span className="min-w-0 flex-1">
        <span className="block font-medium text-trovela-navy">{passkey.name || t("passkeyDefaultName")}</span>
        {isKnownType
          ? t("passkeyDeviceType", { value: t(`passkeyDeviceTypes.${deviceType}`) })
          : t("passkeyManagedByDevice")}
      </span>
      <Button
        variant="ghost"
        size="icon"
        className="size-8"
        aria-label={t("deletePasskey")}
        title={t("deletePasskey")}
        disabled={isDisabled}
        onClick={onDelete}
      >
        {isBusy ? <Spinner className="size-4" /> : <Trash2 aria-hidden="true" className="size-4" />}
      </Button>
    </div>
  );
}

/**
 * What the confirm dialog asks and what happens on yes. Cancelling drops the whole object, and the
 * action with it.
 */
type Question = { title: string; text: string; confirm: string; onConfirm: () => void };
