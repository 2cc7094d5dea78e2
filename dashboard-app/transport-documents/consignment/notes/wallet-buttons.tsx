/*
 * Offers buttons that put a note into an Apple or Google wallet. A query asks which of the two are
 * available, and a button appears for each that is. Pressing one loads an access token first and
 * trades it for a pass: Google's is a URL to open, Apple's is a file to save. On the desktop
 * nothing is rendered.
 */
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { getDashboardRuntimeConfig, useDashboardPlatform } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { saveFile } from "#app/transport-documents";
import type { CreateConsignmentWalletAccessResponse } from "#sdk/gen/documents/v1/consignments_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { type ConsignmentWalletClient, createConsignmentWalletClient } from "../data/wallet-client";

/**
 * For one minute the answer about the providers counts as fresh, so another mount within that time
 * doesn't ask again.
 */
const PROVIDERS_STALE_MS = 60_000;
const PASS_TYPE = "application/vnd.apple.pkpass";

type WalletButtonsProps = {
  /** Makes the access that the pass carries. */
  loadAccess: () => Promise<CreateConsignmentWalletAccessResponse>;
  client?: ConsignmentWalletClient;
  /** What the pass will show, for its file's name. */
  label: string;
  disabled?: boolean;
};

/** Puts a note into a phone's wallet, from where an inspector can read it. The desktop has no wallet. */
export function ConsignmentWalletButtons(props: WalletButtonsProps) {
  const { surface } = useDashboardPlatform();
  // The choice is made in a component of its own so that on the desktop the hooks of
  // WalletButtons, with their provider query, don't run at all.
  return surface === "desktop" ? null : <WalletButtons {...props} />;
}

function WalletButtons({ loadAccess, client: given, label, disabled = false }: WalletButtonsProps) {
  const t = useTranslations("consignments.wallet");
  const { openExternal } = useDashboardPlatform();
  // The client is settled on the first render; a different one passed later has no effect until
  // the component remounts.
  const [client] = useState(() => given ?? createConsignmentWalletClient(getDashboardRuntimeConfig().apiBaseUrl));
  const providers = useQuery({
    queryKey: ["consignment-wallet-providers"],
    queryFn: ({ signal }) => client.providers(signal),
    staleTime: PROVIDERS_STALE_MS,
    retry: false,
    meta: { silent: true },
  });
  const add = useChange({
    send: async (provider: "apple" | "google") => {
      // Access is made when the button is pressed, not when it is drawn, so merely showing the
      // buttons creates none.
      const { token } = await loadAccess();
      if (provider === "google") await openExternal(new URL((await client.google(token)).url));
      else saveFile(new Blob([await client.apple(token)], { type: PASS_TYPE }), `${label}.pkpass`);
    },
    ifUnanswered: "again",
  });
  // Keeps the order Apple, then Google. Apple false and Google true leave only the Google button;
  // while loading or after a failed query the list is empty and nothing is drawn.
  const offered = (["apple", "google"] as const).filter((provider) => providers.data?.[provider]);
  if (offered.length === 0) return null;
  return (
    <div className="flex flex-wrap gap-2">
      {offered.map((provider) => (
        <Button
          key={provider}
          variant="outline"
          size="chat"
          disabled={disabled || add.isPending}
          onClick={() => add.mutate(provider)}
        >
          {add.isPending && add.variables === provider && <Spinner className="size-4" />}
          {t(provider === "apple" ? "addApple" : "addGoogle")}
        </Button>
      ))}
      {add.isError && (
        <p role="alert" className="basis-full text-destructive text-sm">
          {t("failed")}
        </p>
      )}
    </div>
  );
}
