/**
 * Does what `fetch` does, for a file of the user's disk. The window sees every request before it leaves, and
 * `fetch` hands it the file's whole content along, which takes seconds; this way it stays where it is.
 */
export function sendFile(
  address: string,
  options: {
    method?: string;
    body: File;
    headers: Record<string, string>;
    signal?: AbortSignal;
    onProgress?(): void;
  },
): Promise<Response> {
  const { method = "POST", body, headers, signal, onProgress } = options;
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open(method, address);
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.onload = () => {
      const { status, statusText, responseText } = request;
      // An answer without a body may have no text, not even an empty one.
      resolve(new Response(responseText || null, { status, statusText }));
    };
    request.onerror = () => reject(new TypeError());
    request.onabort = () => reject(signal?.reason as unknown);
    if (onProgress) request.upload.onprogress = onProgress;
    request.send(body);
    signal?.addEventListener("abort", () => request.abort());
    if (signal?.aborted) request.abort();
  });
}
