import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { estaAtiva } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'

type ComAdmissao = Pick<Funcionario, 'admissao'>

const vespera = ({ admissao = '' }: ComAdmissao): Dia => somarDias(admissao, -1)

/** Quem nunca apareceu sai na véspera da admissão; outro dia antes dela é um engano de quem digita. */
export const erroDaSaida = (ficha: ComAdmissao, saida: Dia | undefined): string | false =>
  !!saida &&
  saida < vespera(ficha) &&
  `A saída não pode ser antes da admissão. De quem nunca apareceu, escreva a véspera, ${diaBr(vespera(ficha))}.`

/** O último dia de quem se desliga agora. */
export function erroDoUltimoDia(ficha: ComAdmissao, dia: Dia): string | false {
  if (dia > hoje()) return 'Para sair mais adiante, marque a data na ficha: até lá a pessoa segue em aviso.'
  // De quem ainda não começou, nenhum dia serviria.
  return (ficha.admissao ?? '') <= hoje() && erroDaSaida(ficha, dia)
}

export const saidaJaConfirmada = ({ rescisaoId, desligamentoEm }: Funcionario): string | false =>
  !!rescisaoId && `A saída já está confirmada para ${diaBr(desligamentoEm)}: só se muda no acerto de contas.`

/** Por que já não se desliga. Repetir a saída, com o mesmo dia, não muda nada. */
export const jaDesligada = (ficha: Funcionario): string | false =>
  !estaAtiva(ficha) && `Já está desligada${ficha.desligamentoEm ? ` desde ${diaBr(ficha.desligamentoEm)}` : ''}.`

/** Passado este tempo, já ninguém espera por quem não veio. */
const DIAS_DE_ESPERA = 30

export function acabouDeSerAdmitida({ admissao = '' }: ComAdmissao, dia: Dia): boolean {
  const dias = diasEntre(admissao, dia) ?? -1
  return dias >= 0 && dias <= DIAS_DE_ESPERA
}

export const dicaDaSaida = (ficha: ComAdmissao, dia: Dia): string | false =>
  acabouDeSerAdmitida(ficha, dia) && `De quem nunca apareceu, a véspera da admissão: ${diaBr(vespera(ficha))}`
