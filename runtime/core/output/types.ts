export type * from "@orvanta/shared/output-items";
