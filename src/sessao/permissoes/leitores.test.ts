/*
 * Holds the table of who reads each field to its type and to its result: leaving out a field, even
 * inside a list, must be a type error.
 */
import { expect, test } from 'vitest'
import { camposSoDe, type LeitoresComOCliente } from './leitores'

interface Recibo {
  valorCentavos: number
  baixas?: { em: string; por: string }[]
}

const LEITORES_DO_RECIBO: LeitoresComOCliente<Recibo> = {
  valorCentavos: 'cliente',
  baixas: { em: 'cliente', por: 'casa' },
}

test('um campo novo, também dentro de uma lista, não compila até alguém dizer quem o lê', () => {
  // @ts-expect-error falta "lucroCentavos"
  const comOutroCampo: LeitoresComOCliente<Recibo & { lucroCentavos?: number }> = LEITORES_DO_RECIBO
  // @ts-expect-error falta "baixas.conta"
  const comOutraParte: LeitoresComOCliente<Recibo & { baixas?: { conta?: string }[] }> = LEITORES_DO_RECIBO
  // At run time both names are the same table, so only baixas.por belongs to the house.
  for (const leitores of [comOutroCampo, comOutraParte]) expect(camposSoDe('casa', leitores)).toEqual(['baixas.por'])
})
