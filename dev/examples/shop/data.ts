/*
 * Declares the shop's data sources and the whole course of an order. Sending covers the shop,
 * exports the basket and calls the service; the till's own attachments then deal with the answer.
 * Success records the order, empties the basket and changes scene, while failure lifts the veil
 * and shows a message.
 */
import { action, converted, goTo, on } from '../../stored';
import {
  excelAsset,
  external,
  externalAction,
  interfaceAsset,
  interfaceAssets,
  restAsset,
} from '../../stored-interface-assets';
import { orderServiceAddress } from './order-service';

/**
 * These keys are at once the request's arguments, its body parameters and, with Time, the columns
 * of the 'Orders' sheet. Number is one more than the rows so far, so the first order is 1. Basket
 * reads the exported text, which is why BuildJSONForExport runs before PlaceOrder.
 */
const order = {
  Number: converted('Add', { input: external('Orders', 'RowCount'), param: 1 }),
  Items: external('Basket', 'totalCount'),
  Total: external('Basket', 'totalPrice'),
  Basket: external('Basket', 'ExportedJSON'),
};

/** The veil takes all touches until the service has answered, so the basket stays what was sent. */
export const sendOrder = [
  action('Show', 'Shop/Layer/Veil'),
  action('Hide', 'Shop/Layer/Failure'),
  externalAction('BuildJSONForExport', 'Basket'),
  externalAction('PlaceOrder', 'Till', order),
];

/**
 * AddRow must come before ClearList, because it reads the basket's count, total and export once
 * more.
 */
const till = restAsset(
  'Till',
  {
    baseUrl: orderServiceAddress,
    path: 'orders',
    httpMethod: 'POST',
    methodName: 'PlaceOrder',
    parameters: Object.fromEntries(Object.keys(order).map((name) => [name, { location: 'body' }])),
  },
  {
    attachments: [
      on(
        'RequestCompleted',
        externalAction('AddRow', 'Orders', { ...order, Time: external('Clock', 'shortTime') }),
        externalAction('ClearList', 'Basket'),
        goTo('Orders'),
      ),
      on('RequestFailed', action('Hide', 'Shop/Layer/Veil'), action('Show', 'Shop/Layer/Failure')),
    ],
  },
);

export const data = interfaceAssets(
  excelAsset('Goods', 'Shop.xlsx', 'Goods'),
  excelAsset('Orders', 'Shop.xlsx', 'Orders'),
  interfaceAsset('ShoppingList', 'Basket'),
  interfaceAsset('Clock', 'Clock'),
  till,
);
