import { type Argumento, type Observador, ouvir, type RetratoDe } from '@nuvem/cliente/banco'
import type { Alvo } from '@nuvem/cliente/referencias'
import { direitosMudaramHaPouco } from '@/sessao/atual'
import { classeDoErro } from '@/sessao/erros/classes'
import { medirConsulta } from '../medicao/medidor'

/** Quem muda de direitos ouve que já não pode ler o que lia, e só um instante depois a página sabe o que pode agora. */
const ESPERA_PELOS_DIREITOS_MS = 2_000

const recebeRetratos = <R>(argumento: Argumento<R>): argumento is ((retrato: R) => void) | Observador<R> =>
  typeof argumento === 'function' || (!!argumento && 'next' in argumento && typeof argumento.next === 'function')

/** Ouve como o banco ouve, e conta o que foi lido. Se os direitos estão mudando, a recusa espera que a página peça outra coisa. */
export function escutar<A extends Alvo>(alvo: A, ...argumentos: Argumento<RetratoDe<A>>[]): () => void {
  const qual = argumentos.findIndex(recebeRetratos)
  const ouvinte = argumentos[qual]
  if (!ouvinte || !recebeRetratos(ouvinte)) return ouvir(alvo, ...argumentos)
  const medidor = medirConsulta(alvo)
  let leu = false
  let recusa: ReturnType<typeof setTimeout> | undefined
  const medindo = (receber: (retrato: RetratoDe<A>) => void) => (retrato: RetratoDe<A>) => {
    leu = true
    medidor.contar(retrato)
    receber(retrato)
  }
  const medido: Argumento<RetratoDe<A>> =
    typeof ouvinte === 'function'
      ? medindo(ouvinte)
      : {
          next: medindo(retrato => ouvinte.next?.(retrato)),
          error: erro => {
            if ((leu || direitosMudaramHaPouco()) && classeDoErro(erro) === 'permission-denied')
              recusa = setTimeout(() => ouvinte.error?.(erro), ESPERA_PELOS_DIREITOS_MS)
            else ouvinte.error?.(erro)
          },
          complete: () => ouvinte.complete?.(),
        }
  const parar = ouvir(alvo, ...argumentos.with(qual, medido))
  return () => {
    clearTimeout(recusa)
    medidor.desligou()
    parar()
  }
}
