import type { Bench, Row } from '../bench.ts';

/** From a tap on "我的" to the account centre, and from there back to the home page as it was left. */
export default async function tabs({ openPage, timeTap, medians }: Bench): Promise<Row[]> {
  const pageOfTab = (position: number) =>
    `.phone-page:not(.phone-covered):has(nav > :nth-child(${position})[aria-current]) .phone-body > :not(.phone-loading)`;
  const [first, later] = await medians(async () => {
    const page = await openPage('owner');
    await page.goto('/', { waitUntil: 'networkidle' });
    const tab = (name: string) => page.getByRole('navigation').getByRole('button', { name });
    const toMine = await timeTap(tab('我的'), pageOfTab(5));
    await page.waitForLoadState('networkidle');
    const toHome = await timeTap(tab('首页'), pageOfTab(1));
    await page.close();
    return [toMine, toHome];
  });
  return [
    { name: 'ms from a tap on a tab to its page, first visit', value: first },
    { name: 'ms from a tap on a tab to its page, later visits', value: later },
  ];
}
