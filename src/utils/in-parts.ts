/** So many refused one after the other, and none taken: it is not about the single ones. */
const mostRefused = 20;

/**
 * Sends what the server refuses as a whole in ever smaller parts, so that one bad entry holds up no other:
 *
 *   const refused = await sendInParts(parcels, async (part) => (await write(part)).message);
 *
 * `send` gives the text of a refusal, or an empty one. Gives the refused entries with their texts.
 */
export async function sendInParts<Entry>(
  entries: readonly Entry[],
  send: (part: readonly Entry[]) => Promise<string>,
): Promise<Map<Entry, string>> {
  const refused = new Map<Entry, string>();
  const waiting = [entries];
  let taken = false;
  while (waiting.length > 0 && (taken || refused.size < mostRefused)) {
    const part = waiting.shift()!;
    const refusal = await send(part);
    if (!refusal) taken = true;
    else if (part.length === 1) refused.set(part[0]!, refusal);
    else {
      const half = Math.ceil(part.length / 2);
      waiting.unshift(part.slice(0, half), part.slice(half));
    }
  }
  return refused;
}
