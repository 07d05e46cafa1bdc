/** The recycle bin of orders as a data set begins with it: reported twice, by mistake or for a test. */
import { customers } from '../customers/customers.ts';
import { picture } from '../pictures.ts';
import { deletedProducts } from '../products/products.ts';
import { moment, newId, type DataSet } from '../store.ts';
import { isRefundSettled, type Order } from './order.ts';

/**
 * Derives deleted orders from standing ones, so that the bin looks like the rest of the data set.
 * Every seventh suitable order serves as a model and is copied, never changed. The copy gets its
 * own id, number and pictures, loses its waybills, and sometimes takes a deleted product or
 * customer. Index arithmetic picks the variations, so they fall in a fixed pattern.
 */
export interface DeletedOrder extends Order {
  deleteTime: string;
  deleteReason: string;
  /** 1 the customer, 2 the back office. */
  whoDelete: 1 | 2;
}

const count = 32;
const reasons: readonly (readonly [who: 1 | 2, reason: string])[] = [
  [2, '重复报单'],
  [1, ''],
  [2, '订单截图与产品不符，客户要求删除后重新报单'],
  [1, '拍错规格，已退款'],
  [2, '测试订单'],
];
const pictures = ['imgPath', 'orderCompleteImg', 'finalPayImg', 'commentImg', 'guangGuangImg'] as const;

/** Like orders that still stand, each with a number of its own and without their parcels. */
export function seedDeletedOrders(data: DataSet, standing: readonly Order[]): DeletedOrder[] {
  // Copies are deleted at most 18 hours after their creation, so models older than a day keep
  // deleteTime out of the future.
  const yesterday = moment(-1);
  const models = standing.filter((order) => order.gmtCreate < yesterday && !isRefundSettled(order) && !order.inSettlement);
  const goneProducts = deletedProducts(data);
  const goneCustomers = customers(data).filter(({ deleteTime }) => deleteTime);

  return models
    .filter((_, index) => index % 7 === 3)
    .slice(0, count)
    .map((model, index): DeletedOrder => {
      // Index 1 gives 2610300004211317. The numbers stay below 2^53, so they are exact before they
      // become text.
      const orderNo = String(2_610_300_000_000_000 + index * 4_211_317);
      // Indexes 4, 10, 16 and so on take a deleted product. With none to take, the remainder is
      // NaN, the lookup gives undefined and the model's product stays.
      const product = index % 6 === 4 ? goneProducts[index % goneProducts.length] : undefined;
      const customer = index % 9 === 5 ? goneCustomers[index % goneCustomers.length] : undefined;
      const [whoDelete, deleteReason] = reasons[index % reasons.length]!;
      // Runs through 2, 6, 10, 14 and 18 hours.
      const hours = 2 + (index % 5) * 4;
      const deleted = Date.parse(model.gmtCreate.replace(' ', 'T')) + hours * 3_600_000;
      const order: Order = {
        ...model,
        ...(product && { productId: String(product.id), productName: product.name, sourceProductName: product.name }),
        ...(customer && { userId: customer.id, shippingAddressId: '' }),
        id: newId(),
        orderNo,
        trafficOrderNo: '',
        combinedTrafficStatus: model.combinedTrafficStatus === null ? null : 0,
        expressCompanyName: '',
      };
      // Only pictures that the model had are replaced, drawn from the copy's own product and
      // number.
      for (const field of pictures) if (order[field]) order[field] = picture('order', `${order.productName}|${orderNo}|${order.price}`);
      // moment counts in days from now, so a deletion twelve hours ago is passed as -0.5.
      return { ...order, deleteTime: moment((deleted - Date.now()) / 86_400_000), deleteReason, whoDelete };
    });
}
