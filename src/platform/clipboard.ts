import { authorized } from './guard';
import { ask } from './notices';

/**
 * Puts a text on the clipboard. Browsers refuse it when the last tap is too long ago (after a
 * slow request): then the text is offered with a button, whose tap they accept. Rejects when
 * nothing was copied. A text with a secret is offered as `shown`.
 */
export async function writeClipboard(text: string, shown = text): Promise<void> {
  await authorized('clipboard');
  if (await copied(text)) return;
  if ((await ask({ title: '内容已准备好', content: shown, confirmText: '复制' })) && (await copied(text))) return;
  throw new Error('clipboard write refused');
}

async function copied(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return copiedBySelection(text);
  }
}

/** The only way on pages without a secure address. */
function copiedBySelection(text: string): boolean {
  const area = document.createElement('textarea');
  area.value = text;
  area.readOnly = true;
  area.style.cssText = 'position:fixed;opacity:0';
  document.body.append(area);
  area.select();
  try {
    return document.execCommand('copy');
  } catch {
    return false;
  } finally {
    area.remove();
  }
}
