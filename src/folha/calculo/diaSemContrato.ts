import { aindaNaoEntrou, dataDaSaida, type FichaNoQuadro } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import type { Dia, Mes } from '@/data/calendario/dias'

type Ficha = FichaNoQuadro & Pick<Funcionario, 'desligamentoEm' | 'contratacaoCancelada'>

/** Nem saiu, nem entrou depois de o mês começar: não há dia dele que o contrato não cubra. */
export const contratoCobreOMes = (ficha: Ficha, competencia: Mes): boolean =>
  !ficha.desligamentoEm && !ficha.contratacaoCancelada && (ficha.admissao ?? '') <= competencia

/** Bateu o ponto depois do último dia. */
export function depoisDaSaida(ficha: Ficha, dia: Dia): boolean {
  const saida = dataDaSaida(ficha)
  return !!saida && dia > saida
}

/** A admissão foi adiada, ou a contratação cancelada, depois de a pessoa trabalhar: a folha não paga esses dias. */
export const semContrato = (ficha: Ficha, dia: Dia): boolean =>
  ehEmpregado(ficha) && (!!ficha.contratacaoCancelada || aindaNaoEntrou(ficha, dia))
