import { nativeShell } from './shell';

interface SystemInfo {
  /** "android", "ios" or "web". */
  readonly platform: string;
  /** Version of the operating system, as far as it tells. */
  readonly system: string;
}

export const appVersion = { name: '1.1.18', code: 118 } as const;

export function systemInfo(): SystemInfo {
  const agent = navigator.userAgent;
  const android = /Android ([\d.]+)/.exec(agent);
  const ios = /(?:iPhone|iPad|iPod).*? OS ([\d_]+)/.exec(agent);
  return {
    platform: nativeShell()?.platform?.toLowerCase() ?? (android ? 'android' : ios ? 'ios' : 'web'),
    system: android?.[1] ?? ios?.[1]?.replaceAll('_', '.') ?? '',
  };
}
