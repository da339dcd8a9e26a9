import { iguais } from '@nuvem/comum/consulta'
import { ehDiaIso } from '@/data/calendario/dias'
import type { RiscoDoPosto, ValoresDoRisco } from '../tipos'
import { pagaAdicional } from './laudos'
import { arquivarRiscoDoPosto } from './riscoDoPosto'

type Risco = Partial<RiscoDoPosto>

const oQueSePaga = (risco: Risco) => [Number(risco.insalubridadePct) || 0, risco.adicionalPericulosidade === true]

/** O primeiro adicional de um posto não tem o que arquivar; o que volta a dar-se não vale para os meses em que se tinha acabado. */
export const mudaOQueSePagava = (antes: Risco, depois: Risco): boolean =>
  (pagaAdicional(antes) || !!antes.vigenteDe || !!antes.historico?.length) &&
  !iguais(oQueSePaga(antes), oQueSePaga(depois))

/** A folha de cada mês lê a versão daquele mês: o adicional só muda arquivando o anterior, e dali para a frente. */
export function guardaOPassadoDoRisco(antes: Risco, depois: Risco): boolean {
  const historico = depois.historico ?? []
  const desde = depois.vigenteDe ?? ''
  if (iguais(historico, antes.historico ?? []) && desde === (antes.vigenteDe ?? ''))
    return !mudaOQueSePagava(antes, depois)
  return (
    ehDiaIso(desde) &&
    desde >= (antes.vigenteDe ?? '') &&
    iguais(historico, arquivarRiscoDoPosto(antes, depois as ValoresDoRisco, desde).historico)
  )
}
