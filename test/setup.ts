import '@/styles/tokens.css';
import '@/styles/base.css';
import { afterEach, vi } from 'vitest';

afterEach(() => {
  vi.useRealTimers();
});
