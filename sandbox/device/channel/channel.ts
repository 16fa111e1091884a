import { followCustomerDisplay } from './actions/customer-display';
import { answer } from './answer';
import { connectMessages } from './messages';
import { followNetwork } from './network';

// Runs before every script of the page, as the app's own channel does.
connectMessages(answer);
followNetwork();
followCustomerDisplay();
