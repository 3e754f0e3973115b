import { stateTaxName } from './gstStates.ts';
import type { PrintedInvoice } from './printedInvoice.ts';

type Taxed = Pick<PrintedInvoice, 'taxRate' | 'taxAmount' | 'placeOfSupply'> & {
  supplier: Pick<PrintedInvoice['supplier'], 'state'>;
};

/** Within a state, the centre and the state share the tax; between states, all of it is integrated tax. */
export const taxLines = ({ taxRate, taxAmount, supplier, placeOfSupply }: Taxed) => {
  if (taxRate === 0) return [];
  if (supplier.state && placeOfSupply && supplier.state.code !== placeOfSupply.code)
    return [{ name: 'IGST', rate: taxRate, amount: taxAmount }];
  const paise = Math.round(taxAmount * 100);
  const stateShare = Math.floor(paise / 2);
  return [
    { name: 'CGST', rate: taxRate / 2, amount: (paise - stateShare) / 100 },
    {
      name: placeOfSupply ? stateTaxName(placeOfSupply) : 'SGST',
      rate: taxRate / 2,
      amount: stateShare / 100,
    },
  ];
};
