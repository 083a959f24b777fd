import { startClockAt } from "../market/clock";

// Every test file begins at the same noon: the same prices on any day, and no midnight on the way.
startClockAt(Date.UTC(2026, 5, 16, 12));
