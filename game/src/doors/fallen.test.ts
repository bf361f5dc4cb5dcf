import { expect, test } from 'vitest';
import { driveHuman } from '../body/human/driving';
