/**
 * Finds the id of a workflow file in the address of an image, whether the address is a bare path
 * or a full URL.
 */
const FILES_PATH = "/api/workflows/files/";

/** The file that an image of a document means; nothing for any other image. */
export function readWorkflowFileIdFromMarkdownImageSrc(
  src: string,
  expectedOrigin?: string,
): string | undefined {
  const address = src.trim();
  let path = address.replace(/[?#].*$/s, "");
  if (/^https?:\/\//i.test(address)) {
    const url = URL.parse(address);
    // Without an expected origin, any host will do.
    if (!url || (expectedOrigin && url.origin !== normalizeOrigin(expectedOrigin))) {
      return undefined;
    }
    path = url.pathname;
  }
  if (!path.startsWith(FILES_PATH)) return undefined;
  // Only the first segment counts: "1/more" gives "1".
  const [fileId] = path.slice(FILES_PATH.length).split("/");
  if (!fileId) return undefined;
  try {
    // Throws on a broken escape such as "%zz"; the id is then taken as it is written.
    return decodeURIComponent(fileId);
  } catch {
    return fileId;
  }
}

function normalizeOrigin(address: string): string {
  // An expected address may have a path, which must go before origins are compared.
  return URL.parse(address)?.origin ?? address;
}
