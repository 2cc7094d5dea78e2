/*
 * Opens the favorites page for the personal workspace, with the form for a new one if the address
 * asks for it.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FavoritesPage } from "#app/marketplace/favorites/pages";
import { addSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/_personal/favorites")({
  component: PersonalFavorites,
});

function PersonalFavorites() {
  // A set flag reads as 1 and a missing one as undefined, hence the comparison below.
  const { add } = useSearchValues(addSearch);
  return <FavoritesPage workspace="personal" adds={add === 1} />;
}
