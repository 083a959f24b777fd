/** The time is for the answer to begin; its body may take longer. */
export async function fetchText(address: string, timeoutMs: number): Promise<string> {
  const late = new AbortController();
  const timer = setTimeout(() => late.abort(), timeoutMs);
  const answer = await fetch(address, { cache: "no-store", signal: late.signal }).finally(() =>
    clearTimeout(timer),
  );
  if (!answer.ok) throw new Error(`The answer has status ${answer.status}`);
  return answer.text();
}
