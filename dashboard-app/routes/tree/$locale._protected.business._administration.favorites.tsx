/*
 * Shows the favorites of the business; adds is true for the number 1 alone, so an address without
 * add passes false.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FavoritesPage } from "#app/marketplace/favorites/pages";
import { addSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/business/_administration/favorites")({
  component: BusinessFavorites,
});

function BusinessFavorites() {
  const { add } = useSearchValues(addSearch);
  return <FavoritesPage workspace="business" adds={add === 1} />;
}
