import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { janelasDoDia } from '../../baseamento/janelas'
import { tocaOPeriodo } from '../../baseamento/noitesDaRonda'
import { ehPontoBase } from '../../programar/rondaProgramacao'
import type { AlteracaoContada, Ronda } from '../../tipos'
import type { RondaSemTrilha } from '../rondaSemTrilha'
import { semAsEmDobro } from '../semAsEmDobro'

interface NaRonda<A> {
  execucoes: readonly RondaSemTrilha[]
  alteracoes: readonly A[]
}

/** A de um ponto base é da noite em cuja janela se achou: num posto de 24 horas, a ronda pode ter começado dias antes. */
function noiteDaAlteracao(ronda: Ronda, { em, data }: AlteracaoContada): Dia {
  const dia = diaNoFuso(em)
  const perto = [dia, somarDias(dia, -1)]
  const ms = paraMs(em) ?? Number.NaN
  const naJanela = (noite: Dia) => janelasDoDia(ronda, noite).some(({ deMs, ateMs }) => deMs <= ms && ms < ateMs)
  return perto.find(naJanela) ?? (perto.includes(data) ? data : dia)
}

/** O que se fez e o que se achou numa noite de uma ronda. */
export function alteracoesDaNoite<A extends AlteracaoContada>(
  ronda: Ronda,
  dia: Dia,
  { execucoes, alteracoes }: NaRonda<A>,
  agoraMs: number,
): NaRonda<A> {
  const daRonda = semAsEmDobro(
    execucoes.filter(({ rondaId }) => rondaId === ronda.id),
    [ronda],
  )
  const janelas = ehPontoBase(ronda) ? janelasDoDia(ronda, dia) : []
  return {
    execucoes: daRonda.filter(execucao =>
      janelas.length ? janelas.some(janela => tocaOPeriodo(execucao, janela, agoraMs)) : execucao.data === dia,
    ),
    alteracoes: alteracoes.filter(
      alteracao => (ehPontoBase(ronda) ? noiteDaAlteracao(ronda, alteracao) : alteracao.data) === dia,
    ),
  }
}

/** Quantas se acharam, sem ler as fotos de nenhuma. */
export function quantasAlteracoes(
  ronda: Ronda,
  dia: Dia,
  execucoes: readonly RondaSemTrilha[],
  agoraMs: number,
): number {
  const alteracoes = execucoes.flatMap(({ rondaId, alteracoes: contadas = [] }) =>
    rondaId === ronda.id ? contadas : [],
  )
  return alteracoesDaNoite(ronda, dia, { execucoes, alteracoes }, agoraMs).alteracoes.length
}
