/** Long enough for the browser to have copied the file. */
const KEPT_MS = 60_000;

export async function download(address: string, fileName: string): Promise<boolean> {
  const answer = await fetch(`/download?${new URLSearchParams({ address })}`, { cache: "no-store" });
  // The host's word for a site that answered, but not with the file.
  if (answer.status === 404) return false;
  if (!answer.ok) throw new Error("The site could not be reached");
  const link = document.createElement("a");
  link.href = URL.createObjectURL(await answer.blob());
  link.download = fileName;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), KEPT_MS);
  return true;
}
