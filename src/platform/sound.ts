/** Short sounds that start without delay, once loaded, and vibration. */

/** The phone lets the app play no sound: it is in the background, or nobody has touched the screen yet. */
export class SoundRefused extends Error {}

export interface Sound {
  /** Starts it from the beginning. */
  play(): Promise<void>;
}

let output: AudioContext | undefined;

const isOn = (context: AudioContext): boolean => context.state === 'running';

/** Loads a sound file of the app. */
export function loadSound(file: string): Sound {
  if (!output) {
    output = new AudioContext({ latencyHint: 'interactive' });
    // Sounds also with the phone's mute switch on, where browsers know the setting.
    const { audioSession } = navigator as { audioSession?: { type: string } };
    if (audioSession) audioSession.type = 'playback';
  }
  const context = output;
  const loaded = fetch(file)
    .then((reply) => reply.arrayBuffer())
    .then((content) => context.decodeAudioData(content));
  // Whoever plays it hears of the failure.
  loaded.catch(() => undefined);
  let last: AudioBufferSourceNode | undefined;

  return {
    async play() {
      const buffer = await loaded;
      if (!isOn(context)) {
        // Resuming takes as long as the phone refuses.
        await Promise.race([context.resume(), new Promise((resolve) => setTimeout(resolve, 100))]);
        if (!isOn(context)) throw new SoundRefused('no permission to play');
      }
      last?.stop();
      last = new AudioBufferSourceNode(context, { buffer });
      last.connect(context.destination);
      last.start();
    },
  };
}

/** Gives the phone's loudspeaker back until the next sound. */
export const releaseSounds = (): void => void output?.suspend();

/** One short vibration, where the phone has one. */
export function vibrate(strength: 'light' | 'heavy'): void {
  navigator.vibrate?.(strength === 'light' ? 20 : 80);
}

