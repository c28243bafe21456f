/*
 * Finds the cost of the browser bridge by timing barcode lookups twice: straight on the
 * repository, then through a running computer. The median of the direct lookups is taken off each
 * bridged sample.
 */
import { PosRepository } from '#core/pos/pos-repository';
import { addedTo, type Measure } from '../figure.ts';
import { readShop, withComputer } from '../running-computer.ts';
import { withCore } from '../running-core.ts';
import { readShelvedUnits, Shelf } from '../shops/shelf.ts';
import { timeScans } from '../till-work.ts';
import { timeEach } from '../timing.ts';

/** The whole way of the browser host: page object, socket, handler and route, and back. */
export const measure: Measure = async (folder) => {
  const shelf = new Shelf(readShop(folder, readShelvedUnits));
  // Awaited before the computer starts, so that the two never work on the folder at once.
  const direct = await withCore(folder, () =>
    timeEach(
      2000,
      () => shelf.look().barcode,
      (barcode) => PosRepository.getInstance().lookupBarcode(barcode),
    ),
  );
  const bridged = await withComputer(folder, ({ bridge }) => timeScans(bridge, shelf));
  return [{ name: 'What the bridge adds to a scan', samples: addedTo(direct, bridged), targets: [{ under: 2 }] }];
};
