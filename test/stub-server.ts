import { vi } from 'vitest';

export interface StubReply {
  status?: number;
  body?: unknown;
  /** Milliseconds, also of fake timers; `Infinity` never answers. */
  delay?: number;
  /** No reply at all. */
  lost?: boolean;
}

/**
 * Answers the app's calls within the test, for rules that need exact times or replies. Gives
 * the calls that came, as "GET /sys/dict/…".
 */
export function stubServer(reply: (call: string) => StubReply): string[] {
  const calls: string[] = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (url, init) => {
    const call = `${init?.method ?? 'GET'} ${String(url).split('/jeecg-boot')[1]}`;
    calls.push(call);
    const { status = 200, body = { success: true }, delay, lost } = reply(call);
    if (delay === Infinity) await new Promise((_, reject) => init?.signal?.addEventListener('abort', reject));
    if (delay) await new Promise((resolve) => setTimeout(resolve, delay));
    if (lost) throw new TypeError('Failed to fetch');
    // A real reply would take real time.
    return { status, text: async () => (typeof body === 'string' ? body : JSON.stringify(body)) } as Response;
  });
  return calls;
}
