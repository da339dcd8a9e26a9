import { somarDias } from '@/data/calendario/dias'
import { horaDoInstante, paraMs, partesNoFuso } from '@/data/calendario/fuso'
import { naoSeEsperaNinguem } from '@/escalas/valendo/lugarSemServico'
import { regraDaExecucao } from '../fazer/rondaRegra'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { estavaParada, janelasAbertas, janelasDoDia } from './janelas'
import { situacaoNoPontoAgora, soPosicaoImprecisa } from './pontoBase'
import { formatarMinutos } from './vereditoDaJanela'

export interface AlertaDaBase {
  tipo: 'fora' | 'sem-sinal'
  /** A quem está no ponto. */
  aoVigilante: string
  aosSupervisores: string
}

const MINUTO = 60_000

const haMenosDe = (minutos: number, lista: readonly { em: string }[] | undefined, agoraMs: number): boolean =>
  (lista ?? []).some(({ em }) => agoraMs - (paraMs(em) ?? 0) < minutos * MINUTO)

/** O que avisar agora; nulo quando tudo está bem, quando já se avisou há pouco e quando o vigilante acabou de explicar. */
export function alertaDaBase(ronda: Ronda, execucao: ExecucaoRonda, agoraMs: number): AlertaDaBase | null {
  const { ativo, toleranciaMin, repetirMin, silencioJustificativaMin } = ronda.alertasBase ?? {}
  if (!ativo || execucao.status !== 'em_andamento' || estavaParada(ronda, agoraMs)) return null
  if (haMenosDe(repetirMin ?? 0, execucao.alertasBase, agoraMs)) return null
  if (haMenosDe(silencioJustificativaMin ?? 0, execucao.justificativasBase, agoraMs)) return null
  const { janelasBase: janelas, checkpoints: pontos } = regraDaExecucao(execucao, ronda)
  const { diasSemana } = ronda
  // Num dia sem serviço, quem lá está pode fazê-la, e ninguém a espera.
  if (janelasAbertas(janelas, diasSemana, agoraMs).every(({ dataISO }) => naoSeEsperaNinguem(ronda, dataISO)))
    return null
  const agora = situacaoNoPontoAgora({
    janelas,
    diasSemana,
    pontos,
    trilha: execucao.trilha ?? [],
    iniciadaEm: execucao.iniciadaEm,
    ultimaPosicao: execucao.ultimaPosicao,
    agoraMs,
  })
  if (soPosicaoImprecisa(agora)) return null
  const { situacao, minutosFora, minutosSemSinal } = agora
  const tolerancia = toleranciaMin ?? 0
  const quem = execucao.funcionarioNome || 'O vigilante'
  if ((situacao === 'fora' || situacao === 'a-caminho') && minutosFora! > tolerancia) {
    const quanto = formatarMinutos(minutosFora!)
    return {
      tipo: 'fora',
      aoVigilante: `Você está fora do ponto base há ${quanto}. Volte ao ponto, ou diga o motivo na ronda.`,
      aosSupervisores: `${ronda.nome}: ${quem} está fora do ponto base há ${quanto}.`,
    }
  }
  const calado = minutosSemSinal ?? Math.floor((agoraMs - (paraMs(execucao.iniciadaEm) ?? agoraMs)) / MINUTO)
  if (situacao !== 'sem-sinal' || calado <= tolerancia) return null
  const quanto = formatarMinutos(calado)
  return {
    tipo: 'sem-sinal',
    aoVigilante: `A central não recebe a sua posição há ${quanto}. Abra a ronda e confira a localização do celular.`,
    aosSupervisores: `${ronda.nome}: o celular de ${quem} não manda posição há ${quanto}.`,
  }
}

type Acabada = Pick<ExecucaoRonda, 'finalizadaEm'>

/** Desde quando falta gente num ponto que devia ter alguém agora, se nenhuma ronda está aberta nele; nulo quando não falta. */
export function vazioDesde(ronda: Ronda, acabadas: readonly Acabada[], agoraMs: number): number | null {
  const { dataISO: hoje } = partesNoFuso(agoraMs)
  const aberturas = [hoje, somarDias(hoje, -1)]
    .flatMap(dia => (naoSeEsperaNinguem(ronda, dia) ? [] : janelasDoDia(ronda, dia)))
    .flatMap(({ deMs, ateMs }) => (deMs <= agoraMs && agoraMs < ateMs ? deMs : []))
  if (!aberturas.length || estavaParada(ronda, agoraMs)) return null
  const desdeEntao = [
    ...acabadas.map(({ finalizadaEm }) => finalizadaEm),
    ...(ronda.pausas ?? []).map(({ ate }) => ate),
  ]
  return Math.max(Math.min(...aberturas), ...desdeEntao.map(instante => paraMs(instante) ?? -Infinity))
}

/** O que dizer aos supervisores; nulo quando ainda se espera por alguém, e quando já se disse há pouco. */
export function alertaDoPontoVazio(
  ronda: Ronda,
  acabadas: readonly Acabada[],
  ditoEm: string | undefined,
  agoraMs: number,
): string | null {
  const { toleranciaMin = 0, repetirMin = 0 } = ronda.alertasBase ?? {}
  const desde = vazioDesde(ronda, acabadas, agoraMs)
  if (desde === null || agoraMs - desde <= toleranciaMin * MINUTO) return null
  // O que se disse antes de alguém vir e sair era de outra falta.
  if (ditoEm && paraMs(ditoEm)! > desde && haMenosDe(repetirMin, [{ em: ditoEm }], agoraMs)) return null
  return `${ronda.nome}: ninguém no ponto base desde as ${horaDoInstante(desde)}.`
}
