import { vi } from 'vitest';
import { releaseScanFeedback } from '@/utils/scan/scan-feedback';

const files = ['logistics-success', 'logistics-fail', 'duplicate', 'count-ok', 'count-bad', 'read'];
/** Length and one sample tell the files apart. */
const markOf = (sound: AudioBuffer): string => `${sound.length} ${sound.getChannelData(0)[1800]}`;

async function names(): Promise<Map<string, string>> {
  const { sampleRate } = new AudioContext();
  const context = new OfflineAudioContext(1, 1, sampleRate);
  const marks = files.map(async (file): Promise<[string, string]> => {
    const content = await (await fetch(`/static/audio/scan-${file}.mp3`)).arrayBuffer();
    return [markOf(await context.decodeAudioData(content)), file];
  });
  return new Map(await Promise.all(marks));
}

let known: Promise<Map<string, string>> | undefined;

/** Listens from now on; the result gives the scan sounds that were played, in their order. */
export function listen(): () => Promise<(string | undefined)[]> {
  const start = vi.spyOn(AudioBufferSourceNode.prototype, 'start').mockClear();
  return async () => {
    const sounds = await (known ??= names());
    return start.mock.contexts.map((node) => sounds.get(markOf((node as AudioBufferSourceNode).buffer!)));
  };
}

/** Feedback begins anew: nothing waits, and no earlier signal holds the next one back. */
export async function forgetFeedback(): Promise<void> {
  vi.useFakeTimers();
  releaseScanFeedback();
  await vi.runAllTimersAsync();
  vi.useRealTimers();
}
