import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { janelasDoDia } from '../../baseamento/janelas'
import { tocaOPeriodo } from '../../baseamento/noitesDaRonda'
import { ehPontoBase } from '../../programar/rondaProgramacao'
import type { AlteracaoDaRonda, Ronda } from '../../tipos'
import type { RondaSemTrilha } from '../rondaSemTrilha'

interface NaRonda {
  execucoes: readonly RondaSemTrilha[]
  alteracoes: readonly AlteracaoDaRonda[]
}

/** A de um ponto base é da noite em cuja janela se achou: num posto de 24 horas, a ronda pode ter começado dias antes. */
function noiteDaAlteracao(ronda: Ronda, { em, data }: AlteracaoDaRonda): Dia {
  const dia = diaNoFuso(em)
  const perto = [dia, somarDias(dia, -1)]
  const ms = paraMs(em) ?? Number.NaN
  const naJanela = (noite: Dia) => janelasDoDia(ronda, noite).some(({ deMs, ateMs }) => deMs <= ms && ms < ateMs)
  return perto.find(naJanela) ?? (perto.includes(data) ? data : dia)
}

/** O que se fez e o que se achou numa noite de uma ronda. */
export function alteracoesDaNoite(
  ronda: Ronda,
  dia: Dia,
  { execucoes, alteracoes }: NaRonda,
  agoraMs: number,
): NaRonda {
  const daRonda = execucoes.filter(({ rondaId }) => rondaId === ronda.id)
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
