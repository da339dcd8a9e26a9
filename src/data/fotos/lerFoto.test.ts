/*
 * Checks that a photo's fingerprint hashes its decoded bytes, and that a payload atob cannot
 * decode gives null instead of throwing.
 */
import { expect, test } from 'vitest'
import { impressaoDigitalDaFoto } from './lerFoto'

test('a impressão digital é a dos bytes da foto, e não a do texto que os leva', async () => {
  expect(await impressaoDigitalDaFoto(`data:image/jpeg;base64,${btoa('abc')}`)).toBe(
    'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad',
  )
  expect(await impressaoDigitalDaFoto('data:image/jpeg;base64,@@')).toBeNull()
})
