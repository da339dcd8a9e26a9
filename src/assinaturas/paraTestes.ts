import { constants, deflateRawSync, deflateSync } from 'node:zlib'

const MB = 2 ** 20
const UM_MB = deflateRawSync(Buffer.alloc(MB, ' '), { finishFlush: constants.Z_FULL_FLUSH })

/** Muitos MB em poucos bytes, sem nunca os ter aqui abertos. */
export const abreEm = (mb: number, inicio = ''): Buffer =>
  mb === 1
    ? deflateSync(inicio.padEnd(MB))
    : Buffer.concat([
        Buffer.from([0x78, 0x9c]),
        deflateRawSync(inicio, { finishFlush: constants.Z_FULL_FLUSH }),
        ...Array<Buffer>(mb).fill(UM_MB),
      ])
