/** The dashboard's statistics. None of these calls covers the screen. */
import type { Figure } from '@/api/values';
import { apiPost } from '@/utils/request';

/** The fields that begin with "total" are the year's. */
export type DashboardStats = Partial<
  Record<
    | 'todayOrderPrice'
    | 'todayOrderNum'
    | 'todayProfit'
    | 'todayRefundPrice'
    | 'monthOrderPrice'
    | 'monthOrderNum'
    | 'monthProfit'
    | 'monthRefundPrice'
    | 'totalPrice'
    | 'totalOrderNum'
    | 'totalProfit'
    | 'totalRefundPrice',
    Figure
  >
>;

export type OrderTaskCounts = Partial<
  Record<
    | 'todayOrderNum'
    | 'unAuditOrderNum'
    | 'unPayOrderNum'
    | 'brickUnReportOrderNum'
    | 'brickUpdateFailOrderNum'
    | 'selfUnReportOrderNum'
    | 'unPushOrderNum'
    /** Days that the counts span; 0 = all. */
    | 'miniOrderTaskQueryDays',
    Figure
  >
>;

export interface TrendPoint {
  /** Usually a date. */
  x?: string;
  y?: Figure;
}

interface ProductRankEntry {
  name?: string;
  total?: Figure;
}

export interface SalesChartData {
  priceTrend?: TrendPoint[];
  numTrend?: TrendPoint[];
  profitTrend?: TrendPoint[];
  /** Best first. */
  productOrderPriceRank?: ProductRankEntry[];
  productOrderNumRank?: ProductRankEntry[];
  productOrderProfitRank?: ProductRankEntry[];
}

const quietRequestOptions = { loading: false };

export const fetchDashboardStats = () =>
  apiPost<DashboardStats>('/quenta/qntOrder/queryChartsStat', undefined, quietRequestOptions);

export const fetchOrderTaskCounts = () =>
  apiPost<OrderTaskCounts>('/quenta/qntOrder/statOrderProcessTask', { miniHomeTask: true }, quietRequestOptions);

/** Both ends are "YYYYMMDDHHmmss". */
export const fetchSalesCharts = (range: { startTime: string; endTime: string }) =>
  apiPost<SalesChartData>('/quenta/qntOrder/queryCharts', range, quietRequestOptions);
