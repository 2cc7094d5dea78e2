/*
 * Asks which vehicle type suits the goods and says whether the answer still applies to them. Goods
 * become a cargo profile, which must rest for a moment before one of two services is asked: the
 * booking page's when there is a slug, otherwise the vehicle service. The status flags are then
 * read only from an answer that matches the live goods.
 */
import { useQuery } from "@connectrpc/connect-query";
import { useMemo } from "react";
import { createServiceTransport, useDebouncedValue } from "#app/runtime";
import { OrderService, type RecommendBookingPageVehicleTypeResponse } from "#sdk/gen/orders/v1/order_pb";
import {
  type RecommendVehicleTypeResponse,
  VehicleRecommendationStatus,
  VehicleService,
  VehicleTypeAudience,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { buildCargoProfile, type CargoProfile, cargoProfileMessage } from "../rules/cargo-profile";
import type { GoodsCategory } from "../rules/item-catalog";
import type { GoodsProfile } from "../rules/shipment-items";

const TYPING_PAUSE_MS = 300;
const FRESH_MS = 300_000;
const NO_CATEGORIES: readonly GoodsCategory[] = [];

type VehicleFitOptions = {
  enabled?: boolean;
  categories?: readonly GoodsCategory[];
  /** Among which types to choose; all of the audience when left out. */
  candidateVehicleTypeIds?: readonly string[] | undefined;
  audience?: VehicleTypeAudience;
  withAuth?: boolean;
  /** Asks for the vehicles of a fleet's booking page, where nobody is signed in. */
  publicFleetBookingSlug?: string | undefined;
};

const readRecommendation = ({
  recommendation,
}: RecommendVehicleTypeResponse | RecommendBookingPageVehicleTypeResponse) => recommendation;

/**
 * JSON.stringify throws on bigint, so such values are written as decimal strings. No cargo gives
 * no key.
 */
const cargoKey = (cargo: CargoProfile | undefined): string | undefined =>
  cargo && JSON.stringify(cargo, (_, value) => (typeof value === "bigint" ? value.toString() : value));

/** Which vehicle type the goods need, as the platform sees it. Only an answer about the goods as they are now counts. */
export function useShipmentVehicleFit(
  goodsProfile: GoodsProfile,
  {
    enabled = true,
    categories = NO_CATEGORIES,
    candidateVehicleTypeIds,
    audience = VehicleTypeAudience.PLATFORM,
    withAuth = true,
    publicFleetBookingSlug: slug,
  }: VehicleFitOptions = {},
) {
  const cargo = useMemo(() => buildCargoProfile(goodsProfile, categories), [goodsProfile, categories]);
  const settledCargo = useDebouncedValue(cargo, TYPING_PAUSE_MS);
  const liveKey = cargoKey(cargo);

  // Compares content, not references, so a rebuilt but equal cargo stays current. After a change
  // the settled cargo lags by 300 ms, the keys differ and nothing is asked. The first test is
  // needed because two missing keys would also be equal.
  const isCurrent = liveKey !== undefined && cargoKey(settledCargo) === liveKey;
  // Gives equal sets one query key: ["b", "a", "b"] and ["a", "b"] both become ["a", "b"].
  const candidates = [...new Set(candidateVehicleTypeIds)].sort();
  // Undefined sets no limit, but an empty list leaves nothing to choose from. Both become []
  // above, hence the look at the original value. A booking page does not use candidates.
  const hasCandidates = Boolean(slug) || candidateVehicleTypeIds === undefined || candidates.length > 0;
  const isAsked = enabled && isCurrent && settledCargo !== undefined && hasCandidates;
  const cargoProfile = settledCargo && cargoProfileMessage(settledCargo);
  // Without retries a failure shows at once.
  const options = { select: readRecommendation, staleTime: FRESH_MS, retry: false, meta: { silent: true } };
  const typeQuery = useQuery(
    VehicleService.method.recommendVehicleType,
    { ...(cargoProfile && { cargoProfile }), candidateVehicleTypeIds: candidates, audience },
    { ...options, transport: createServiceTransport("vehicles", { withAuth }), enabled: isAsked && !slug },
  );
  // Sent without sign-in, whatever withAuth says.
  const pageQuery = useQuery(
    OrderService.method.recommendBookingPageVehicleType,
    { ...(cargoProfile && { cargoProfile }), slug: slug ?? "" },
    { ...options, transport: createServiceTransport("order", { withAuth: false }), enabled: isAsked && Boolean(slug) },
  );
  const query = slug ? pageQuery : typeQuery;

  const { data, isSuccess, isPlaceholderData, isFetching } = query;
  // During the typing pause the query still holds a successful answer about the earlier goods, so
  // isSuccess alone is not enough.
  const hasCurrentResult =
    enabled && hasCandidates && isCurrent && isSuccess && !isPlaceholderData && !isFetching && data !== undefined;
  const isStatus = (status: VehicleRecommendationStatus) => hasCurrentResult && data.status === status;
  // The data spread in here may belong to earlier goods; read it only when hasCurrentResult is
  // true. An empty candidate list counts as no match without a request, provided there is cargo.
  return {
    ...query,
    isCurrent,
    hasCurrentResult,
    isRecommended: isStatus(VehicleRecommendationStatus.RECOMMENDED),
    isNoMatch: (enabled && liveKey !== undefined && !hasCandidates) || isStatus(VehicleRecommendationStatus.NO_MATCH),
  };
}

export type VehicleFitResult = ReturnType<typeof useShipmentVehicleFit>;
