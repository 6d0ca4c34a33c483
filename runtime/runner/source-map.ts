import { createChecksum } from "../base/checksum/index.ts";

const INTRODUCTION = "\n//# sourceMappingURL=data:application/json;base64,";

/** The map also tells which text the code was made from: the file may be edited while its module runs. */
export function inlineSourceMap(code: string, map: object, source: string): string {
  const json = JSON.stringify({ ...map, x_checksum: createChecksum(source) });
  return code + INTRODUCTION + Buffer.from(json).toString("base64");
}

export function readInlineSourceMap(code: string) {
  const [, data] = code.split(INTRODUCTION);
  return data === undefined ? undefined : JSON.parse(Buffer.from(data, "base64").toString());
}
