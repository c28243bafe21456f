// The process in which one group measures one shop. It starts as cold as the application does.
import { groupNamed } from './groups.ts';

const [name = '', folder = ''] = process.argv.slice(2);
const { measure } = await groupNamed(name).load();
process.send?.(await measure(folder), () => process.exit());
