import { nativeShell } from './shell';

type LogLevel = 'log' | 'warn' | 'error';

/** One log line: the parts, then where it was written (pass `__here__`). Stays on the phone. */
export function writeLog(level: LogLevel, location: string, ...parts: unknown[]): void {
  const shell = nativeShell();
  if (shell?.log) shell.log(level, location, parts);
  else console[level](...parts, location);
}
