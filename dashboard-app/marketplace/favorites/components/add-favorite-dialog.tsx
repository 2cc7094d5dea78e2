/*
 * Shows a dialog in which a carrier is searched by name and added to the favourites. The typed
 * text is debounced before it becomes a query, and a single status message stands in for the
 * results until there is something to list. Adding goes through the shared favourites mutation,
 * while the tick on a result comes from the `favoriteIds` of the parent. The dialog stays open
 * after an addition, so several carriers can be added in a row.
 */
import { useQuery } from "@tanstack/react-query";
import { Check, Search } from "lucide-react";
import { useState } from "react";
import {
  isCompanySearchLongEnough,
  transportCompanySearchQueryOptions,
  useFavoriteChanges,
} from "#app/orders/favorites";
import { hasFailedToLoad, useDebouncedValue } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, StandardInput } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { ProviderName } from "./provider-name";

/**
 * In milliseconds. A search starts only once the text has rested this long, not at each key press.
 */
const TYPING_PAUSE_MS = 250;

type AddFavoriteDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  organizationId: string;
  /**
   * Decides between the tick and the add button, so a carrier shows as added once the parent
   * passes a list that contains its id.
   */
  favoriteIds: readonly string[];
};

/** Finds carriers by name and keeps them at hand. */
export function AddFavoriteDialog({ open, onOpenChange, ...search }: AddFavoriteDialogProps) {
  const t = useTranslations("favoriteProviders");
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-w-lg">
        <DialogHeader>
          <DialogTitle>{t("addFavorite")}</DialogTitle>
          <DialogDescription>{t("searchDescription")}</DialogDescription>
        </DialogHeader>
        <ProviderSearch {...search} />
        <DialogFooter>
          <Button size="sm" onClick={() => onOpenChange(false)}>
            {t("done")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

function ProviderSearch({
  organizationId,
  favoriteIds,
}: Pick<AddFavoriteDialogProps, "organizationId" | "favoriteIds">) {
  const t = useTranslations("favoriteProviders");
  const [text, setText] = useState("");
  const settled = useDebouncedValue(text, TYPING_PAUSE_MS);
  const isLongEnough = isCompanySearchLongEnough(text);
  // Both texts must be long enough. Checking `text` turns the query off as soon as the user
  // deletes too much, although `settled` still holds the longer word; checking `settled` keeps a
  // short text from being sent while the pause after further typing is still running.
  const query = useQuery({
    ...transportCompanySearchQueryOptions(organizationId, settled),
    enabled: isLongEnough && isCompanySearchLongEnough(settled),
  });
  const { data: providers, isFetching } = query;
  // One mutation serves all results. Its answer also picks the notice under the list: the general
  // one stands until a change has returned with direct requests enabled.
  const { set } = useFavoriteChanges();
  // The order matters. During the typing pause `settled` differs from `text`, and "searching" then
  // covers results that belong to the earlier word. It also comes before the failure, so a new
  // attempt does not show the old error. With results at hand the last test gives false, and the
  // list appears.
  const message = !isLongEnough
    ? t("minChars")
    : isFetching || settled !== text
      ? t("searching")
      : hasFailedToLoad(query)
        ? t("searchFailed")
        : providers?.length === 0 && t("noResults");

  return (
    <>
      <StandardInput
        label={t("searchLabel")}
        placeholder={t("searchPlaceholder")}
        size="sm"
        startIcon={<Search aria-hidden="true" className="size-4" />}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <div className="min-h-40">
        {message ? (
          <p role="status" className="text-sm text-trovela-grey">
            {message}
          </p>
        ) : (
          <ul className="flex flex-col">
            {providers?.map((provider) => {
              // Every add button is disabled while a change runs, but only the carrier being added
              // changes its label.
              const isAdding = set.isPending && set.variables.id === provider.id;
              return (
                <li key={provider.id} className="flex min-h-14 items-center justify-between gap-3">
                  <ProviderName provider={provider} />
                  {favoriteIds.includes(provider.id) ? (
                    <span className="flex shrink-0 items-center gap-1.5 px-3 font-medium text-green-text text-sm">
                      <Check aria-hidden="true" className="size-4" />
                      {t("added")}
                    </span>
                  ) : (
                    <Button
                      variant="outline"
                      size="chat"
                      className="shrink-0"
                      disabled={set.isPending}
                      onClick={() => set.mutate({ id: provider.id, isFavorite: true })}
                    >
                      {t(isAdding ? "adding" : "addFavorite")}
                    </Button>
                  )}
                </li>
              );
            })}
          </ul>
        )}
      </div>
      <p role="status" className="text-sm text-trovela-grey">
        {t(set.data?.directRequestsEnabled ? "connected" : "connectionNotice")}
      </p>
    </>
  );
}
