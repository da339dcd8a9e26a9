import { type Argumento, type Observador, ouvir, type RetratoDe } from '@nuvem/cliente/banco'
import type { Alvo } from '@nuvem/cliente/referencias'
import { medirConsulta } from '../medicao/medidor'

const recebeRetratos = <R>(argumento: Argumento<R>): argumento is ((retrato: R) => void) | Observador<R> =>
  typeof argumento === 'function' || (!!argumento && 'next' in argumento && typeof argumento.next === 'function')

/** Ouve como o banco ouve, e conta o que foi lido. */
export function escutar<A extends Alvo>(alvo: A, ...argumentos: Argumento<RetratoDe<A>>[]): () => void {
  const qual = argumentos.findIndex(recebeRetratos)
  const ouvinte = argumentos[qual]
  if (!ouvinte || !recebeRetratos(ouvinte)) return ouvir(alvo, ...argumentos)
  const medidor = medirConsulta(alvo)
  const medindo = (receber: (retrato: RetratoDe<A>) => void) => (retrato: RetratoDe<A>) => {
    medidor.contar(retrato)
    receber(retrato)
  }
  const medido: Argumento<RetratoDe<A>> =
    typeof ouvinte === 'function'
      ? medindo(ouvinte)
      : {
          next: medindo(retrato => ouvinte.next?.(retrato)),
          error: erro => ouvinte.error?.(erro),
          complete: () => ouvinte.complete?.(),
        }
  const parar = ouvir(alvo, ...argumentos.with(qual, medido))
  return () => {
    medidor.desligou()
    parar()
  }
}
