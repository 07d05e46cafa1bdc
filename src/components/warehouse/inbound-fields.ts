/** Filter fields that the lists of what was taken in have in common. */
import { loadCreatorOptions } from '@/api/creators';
import type { FilterField, FilterQuery } from '@/components/filter/useFilter';
import { flagOptions } from '@/components/form/yes-no';
import { useOptions } from '@/composables/useOptions';
import { dayPresets } from '@/utils/day-presets';

type InboundKey = 'barcodes' | 'folderName' | 'fileName' | 'creatorId' | 'inboundStartTime' | 'inboundEndTime' | 'matchStatus' | 'isProblem';
type InboundValues = Record<InboundKey, string>;

/** Anew for each page, which loads the people once. */
export const inboundFields = () =>
  ({
    barcodes: {
      key: 'barcodes',
      label: '物流单号',
      kind: 'multiline',
      placeholder: '例如 ABCD123456789',
      // The search box shows the same in one line, where a browser would join what stands in several.
      clean: (typed) => typed.replace(/\s*[\r\n]\s*/g, ','),
      // A last line leaves a comma.
      send(value): FilterQuery {
        const barcodes = value.replace(/^[\s,，]+|[\s,，]+$/g, '');
        return barcodes ? { barcodes } : {};
      },
    },
    folderName: { key: 'folderName', label: '文件夹', placeholder: '文件夹名称', trimmed: true },
    fileName: { key: 'fileName', label: '文件名', chip: '文件', placeholder: '文件名称', trimmed: true },
    creatorId: {
      key: 'creatorId',
      label: '入库人',
      kind: 'search',
      options: useOptions(loadCreatorOptions),
      blank: '全部（不限入库人）',
      placeholder: '全部',
      searchHint: '搜索姓名或账号',
      emptyText: '没有匹配的入库人',
      noMatchText: '没有匹配的入库人',
    },
    inboundTime: {
      key: 'inboundStartTime',
      end: 'inboundEndTime',
      label: '入库时间',
      kind: 'dateRange',
      presets: Object.values(dayPresets),
      past: true,
      openEnds: true,
    },
    matchStatus: {
      key: 'matchStatus',
      label: '匹配状态',
      chip: '匹配',
      kind: 'choice',
      options: [
        { label: '未匹配', value: '0' },
        { label: '已匹配', value: '1' },
      ],
      asNumber: true,
    },
    isProblem: { key: 'isProblem', label: '问题单', kind: 'choice', options: flagOptions, asNumber: true },
  }) satisfies Record<string, FilterField<InboundValues>>;
