/**
 * Awaits a package that brings a native module. Where Windows refuses to load that, the package blames npm;
 * this says what it is.
 */
export async function importNative<Package>(loading: Promise<Package>): Promise<Package> {
  try {
    return await loading;
  } catch (error) {
    const refusal = process.platform === "win32" && findRefusal(error);
    if (!refusal) throw error;
    const message = `Windows refuses a module that nobody has signed, as Smart App Control does: ${refusal}`;
    throw Object.assign(new Error(message, { cause: error }), { code: "ERR_DLOPEN_FAILED" });
  }
}

/** The system's own words, which end with the name of the file. */
function findRefusal(error: unknown): string | undefined {
  for (let cause = error; cause instanceof Error; cause = cause.cause) {
    if (cause.message.endsWith(".node")) return cause.message;
  }
  return undefined;
}
