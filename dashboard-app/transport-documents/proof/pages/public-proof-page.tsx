/*
 * Lays out a full-height page with a logo bar, a heading and the upload form of the given token.
 * The form hands its action to the `footer` callback, and the page places it in a bar that sticks
 * to the bottom. The token is also the form's key, so another token mounts a new form without the
 * former one's state.
 */
import { useTranslations } from "#ui/environment";
import { keepClear } from "#ui/foundation";
import { Logo } from "#ui/media";
import { OrderPodUploadPage } from "../upload/order-pod-upload-page";

/** Where people without an account hand in the proof of a stop. */
export function PublicProofPage({ token }: { token: string }) {
  const t = useTranslations("orderPodUpload");
  return (
    <div className="flex min-h-dvh flex-col bg-trovela-creme">
      <header className="flex h-16 shrink-0 items-center border-b bg-white px-4 sm:px-6">
        <Logo />
      </header>
      <main className="mx-auto w-full flex max-w-180 flex-1 flex-col px-4 pt-6 [&>*]:shrink-0">
        <h1 className="mb-4 font-semibold text-2xl">{t("proofSection")}</h1>
        <OrderPodUploadPage
          key={token}
          token={token}
          footer={(action) => (
            <div ref={keepClear} data-page-foot="" className="-mx-4 sticky bottom-0 mt-auto pt-4 sm:mx-0">
              <div className="flex border-t bg-white px-4 py-3 pb-[max(0.75rem,env(safe-area-inset-bottom))] sm:rounded-t-xl sm:border">
                {action}
              </div>
            </div>
          )}
        />
      </main>
    </div>
  );
}
