import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { Funcionario } from '../tipos'

type ComAdmissao = Pick<Funcionario, 'admissao'>

const vespera = ({ admissao = '' }: ComAdmissao): Dia => somarDias(admissao, -1)

/** Quem nunca apareceu sai na véspera da admissão; outro dia antes dela é um engano de quem digita. */
export const erroDaSaida = (ficha: ComAdmissao, saida: Dia | undefined): string | false =>
  !!saida &&
  saida < vespera(ficha) &&
  `A saída não pode ser antes da admissão. De quem nunca apareceu, escreva a véspera, ${diaBr(vespera(ficha))}.`

/** Passado este tempo, já ninguém espera por quem não veio. */
const DIAS_DE_ESPERA = 30

export function dicaDaSaida(ficha: ComAdmissao, hoje: Dia): string | false {
  const dias = diasEntre(ficha.admissao ?? '', hoje) ?? -1
  return (
    dias >= 0 && dias <= DIAS_DE_ESPERA && `De quem nunca apareceu, a véspera da admissão: ${diaBr(vespera(ficha))}`
  )
}
