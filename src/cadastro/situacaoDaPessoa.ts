import { type Dia, ehDiaIso, type Mes } from '@/data/calendario/dias'
import { hoje, lerDataIso } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { naData } from '@/data/passado/passado'
import { normalizarTexto } from '@/data/texto/basico'
import type { TipoDeDesligamento } from '@/folha/rescisao/tiposDeDesligamento'
import type { Funcionario, SituacaoDaFicha } from './tipos'
import { ehFreelancer } from './vinculo'

/**
 * O dia da saída é o último trabalhado. As perguntas com um dia seguem o calendário, mesmo que ninguém tenha concluído a
 * saída na ficha: quem passou do último dia não recebe turno, benefício nem crachá.
 *
 * | ficha                         | até o dia da saída            | depois               |
 * |-------------------------------|-------------------------------|----------------------|
 * | sem saída marcada             | no quadro, a palavra da ficha | o mesmo              |
 * | em aviso, ou saída a concluir | no quadro, a palavra da ficha | fora, "Desligado"    |
 * | "Desligado" com data          | no quadro, "Ativo"            | fora, "Desligado"    |
 * | "Desligado" sem data          | fora, "Desligado"             | o mesmo              |
 * | contratação cancelada         | fora, mas não é desligamento  | o mesmo              |
 *
 * A admissão não entra na conta: quem começa na semana que vem já pode ser escalado hoje. Só `quemNaoSeEspera` a olha.
 */
export interface FichaComSituacao {
  status?: string | null
  desligamentoEm?: string | null
  contratacaoCancelada?: boolean
}

export const SITUACAO_ATIVO = 'Ativo' satisfies SituacaoDaFicha
export const SITUACAO_FERIAS = 'Férias' satisfies SituacaoDaFicha
export const SITUACAO_AFASTADO = 'Afastado' satisfies SituacaoDaFicha
export const SITUACAO_DESLIGADO = 'Desligado' satisfies SituacaoDaFicha

const PALAVRAS: [comeco: RegExp, situacao: SituacaoDaFicha][] = [
  [/^ferias|^de ferias|^em ferias/, SITUACAO_FERIAS],
  [/^afast|^licenca|^inss/, SITUACAO_AFASTADO],
  [/^deslig|^demi|^inativ|^rescis/, SITUACAO_DESLIGADO],
]

/** O começo basta, e pergunta-se por cada dia de cada pessoa: um texto sem fim parava o servidor para todos. */
const COMECO_DA_PALAVRA = 100

/** Uma das quatro palavras, venha o texto de uma planilha ou de uma ficha antiga. */
export function normalizarSituacao(texto: unknown): SituacaoDaFicha {
  const limpo = normalizarTexto(String(texto ?? '').slice(0, COMECO_DA_PALAVRA)).trim()
  return PALAVRAS.find(([comeco]) => comeco.test(limpo))?.[1] ?? SITUACAO_ATIVO
}

/** O último dia trabalhado, marcado ou já cumprido. */
export const dataDaSaida = (ficha: FichaComSituacao): Dia | null => lerDataIso(ficha.desligamentoEm)

const POR_MORTE = 'morte-do-empregado' satisfies TipoDeDesligamento

/** Só o acerto confirmado diz por que a pessoa saiu. */
export const morreu = ({ motivoDesligamento }: Pick<Funcionario, 'motivoDesligamento'>): boolean =>
  motivoDesligamento === POR_MORTE

/** O último dia de quem se desliga hoje: o que já estava marcado, se ele passou. */
export function ultimoDiaAteHoje(ficha: FichaComSituacao, diaDeHoje: Dia = hoje()): Dia {
  const marcado = dataDaSaida(ficha)
  return marcado && marcado < diaDeHoje ? marcado : diaDeHoje
}

/** A ficha está aberta: ninguém concluiu a saída nem cancelou a contratação. Não depende do dia. */
export const estaAtiva = (ficha: FichaComSituacao): boolean =>
  !ficha.contratacaoCancelada && normalizarSituacao(ficha.status) !== SITUACAO_DESLIGADO

/** Saiu antes desse dia. */
export function estaDesligada(ficha: FichaComSituacao, dia: Dia = hoje()): boolean {
  if (ficha.contratacaoCancelada) return false
  const saida = dataDaSaida(ficha)
  return saida ? saida < dia : !estaAtiva(ficha)
}

/** A saída cai até esse dia, ele incluído: quem sai em 31 de dezembro recebe o 13º na rescisão, e não na lista. */
export function desligadaAte(ficha: FichaComSituacao, dia: Dia): boolean {
  const saida = dataDaSaida(ficha)
  return saida && !ficha.contratacaoCancelada ? saida <= dia : estaDesligada(ficha, dia)
}

/** Está no quadro nesse dia; férias e afastamento contam. */
export const estaAtivaEm = (ficha: FichaComSituacao, dia: Dia = hoje()): boolean =>
  !ficha.contratacaoCancelada && !estaDesligada(ficha, dia)

/** Diz de cada um se, nesse dia, já não estava no quadro. Poucas fichas têm saída: as outras nem se olham. */
export function quemJaSaiu(
  fichas: readonly (FichaComSituacao & { id: string })[],
): (funcionarioId: string, dia: Dia) => boolean {
  const comSaida = new Map(fichas.filter(ficha => dataDaSaida(ficha) || !estaAtiva(ficha)).map(f => [f.id, f]))
  return (funcionarioId, dia) => {
    const ficha = comSaida.get(funcionarioId)
    return !!ficha && !estaAtivaEm(ficha, dia)
  }
}

export type FichaNoQuadro = Pick<Funcionario, 'id' | 'admissao' | 'contratosAnteriores' | 'vinculo' | 'anteriores'>

/** A admissão é a do vínculo de hoje: quem era freelancer antes dela já trabalhava. */
export const aindaNaoEntrou = (ficha: FichaNoQuadro, dia: Dia): boolean =>
  ehDiaIso(ficha.admissao) &&
  dia < ficha.admissao &&
  !ficha.contratosAnteriores?.some(contrato => contrato.admissao <= dia && dia <= contrato.desligamentoEm) &&
  (ehFreelancer(ficha) || !ehFreelancer(naData(ficha, dia)))

/** Cancelou-se a contratação, ou a pessoa desistiu antes do primeiro dia: não chegou a haver contrato. */
export const nuncaEntrou = (ficha: FichaComSituacao & Pick<Funcionario, 'admissao'>): boolean =>
  !!ficha.contratacaoCancelada || (dataDaSaida(ficha) ?? '9999-12-31') < (ficha.admissao ?? '')

/** Diz de cada um se a escala não o espera nesse dia: já saiu da empresa, ou ainda não começou. */
export function quemNaoSeEspera(
  fichas: readonly (FichaComSituacao & FichaNoQuadro)[],
): (funcionarioId: string, dia: Dia) => boolean {
  const jaSaiu = quemJaSaiu(fichas)
  const pessoas = mapaPorId(fichas)
  return (funcionarioId, dia) => {
    const ficha = pessoas.get(funcionarioId)
    return !!ficha && (aindaNaoEntrou(ficha, dia) || jaSaiu(funcionarioId, dia))
  }
}

/** A palavra que se mostra para esse dia. */
export function situacaoNaData(ficha: FichaComSituacao, dia: Dia): SituacaoDaFicha {
  if (!estaAtivaEm(ficha, dia)) return SITUACAO_DESLIGADO
  const situacao = normalizarSituacao(ficha.status)
  return situacao === SITUACAO_DESLIGADO ? SITUACAO_ATIVO : situacao
}

/** Falso quando a pessoa saiu, ou tem saída marcada, antes do mês. O mês da saída ainda conta. */
export function contaNoMes(ficha: FichaComSituacao, mes: Mes, diaDeHoje: Dia = hoje()): boolean {
  if (ficha.contratacaoCancelada) return false
  const saida = dataDaSaida(ficha)
  if (saida) return saida.slice(0, 7) >= mes
  // Desligada sem data: o que já passou pode ter sido trabalhado; do mês corrente em diante, não se compra nada.
  return estaAtiva(ficha) || mes < diaDeHoje.slice(0, 7)
}
