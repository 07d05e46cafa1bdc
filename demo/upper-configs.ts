/** The accounts that the business has with upstream channels. */
import { newArea, ok } from './area.ts';
import { pageOf } from './list.ts';
import { moment, seeded } from './store.ts';

interface ChannelAccount {
  id: string;
  platformName: string;
  upperName: string;
  reportAccount: string;
  reportPassword: string;
  upperHome: string;
  sortOrder: number | null;
  createTime: string;
  hasMarnex: boolean;
}

export const upperConfigs = seeded((): ChannelAccount[] => {
  const platforms = ['marnex', 'marnex', '云采', 'marnex', '拼货通', '京选'];
  const names = ['华南总仓', '星河分销', '云采直供', '杭州老周', '拼货通一部', '京选礼品', '苏北联营', '川渝渠道'];
  return names.map((upperName, index) => ({
    id: String(index + 1),
    platformName: platforms[index % platforms.length]!,
    upperName,
    reportAccount: `vk_report${String(index + 1).padStart(2, '0')}`,
    reportPassword: `Channel-${7310 + index * 37}`,
    upperHome: `https://up${index + 1}.channel.example/quenta`,
    sortOrder: index < 3 ? index + 1 : null,
    createTime: moment(-300 + index * 30, '14:20:00'),
    hasMarnex: platforms[index % platforms.length] === 'marnex',
  }));
});

export const upperConfigArea = newArea().get('/quenta/qntUpperConfig/list', (c) =>
  ok(
    pageOf(upperConfigs(c.var.data), c.var.params, {
      keyword: ({ platformName, upperName, reportAccount }, value) =>
        [platformName, upperName, reportAccount].some((text) => text.toLowerCase().includes(value.toLowerCase())),
    }),
  ),
);
