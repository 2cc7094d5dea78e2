export { ReviewGoodsAllocations } from "./review-goods-allocations";
