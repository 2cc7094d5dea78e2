import { create } from "@bufbuild/protobuf";
import {
  type Consignment,
  type ConsignmentContents,
  ConsignmentContentsSchema,
  type ConsignmentFormat,
  type ConsignmentGoodsLine,
} from "#sdk/gen/documents/v1/consignments_pb";

/** What a form changes of a note. Each goods line has a name, so that two people can work on different ones. */
export type NoteValues = Omit<ConsignmentContents, "goods"> & {
  mode: ConsignmentFormat;
  goods: Record<string, ConsignmentGoodsLine>;
};

export function noteValues({ mode, currentRevision }: Consignment): NoteValues {
  const { goods, ...contents } = currentRevision?.contents ?? create(ConsignmentContentsSchema);
  return {
    ...contents,
    mode,
    goods: Object.fromEntries(goods.map((line, index) => [`${line.lineId}/${index}`, line])),
  };
}

/** An address makes sense only with the name and the country that it was written for. */
export const PARTIES_AND_PLACES = [["sender"], ["carrier"], ["consignee"], ["takeover"], ["delivery"]] as const;

export const noteContents = ({ mode: _, goods, ...contents }: NoteValues): ConsignmentContents => ({
  ...contents,
  goods: Object.values(goods),
});
