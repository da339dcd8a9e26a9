import { type Dia, type Periodo, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { MINUTOS_DE_VALIDADE_DA_LEITURA } from '@/data/mapa/lugar'
import { naoSeEsperaNinguem } from '@/escalas/valendo/lugarSemServico'
import { regraDaExecucao } from '../fazer/rondaRegra'
import type { ExecucaoRonda, RegraDaRonda, Ronda } from '../tipos'
import {
  criadaMs,
  instanteDaHora,
  type JanelaDoDia,
  janelasDoDia,
  limitesDaJanela,
  ocorrenciaAberta,
  programaEm,
  recortar,
  rodaNoDiaDaSemana,
  semAsPausas,
} from './janelas'
import { minutosDasJanelas, type PedidoDosMinutos, type ResumoDaJanela } from './minutosDasJanelas'
import { coberturaDosPontos, estaCoberto } from './vereditoDaJanela'

/** Da ronda, ou da regra que uma execução guardou. */
export type ProgramaDaBase = Partial<
  Pick<RegraDaRonda, 'checkpoints' | 'janelasBase'> &
    Pick<Ronda, 'diasSemana' | 'criadoEm' | 'status' | 'pausas' | 'programasAnteriores' | 'semServico'>
>
type Execucao = Pick<ExecucaoRonda, 'data' | 'iniciadaEm' | 'finalizadaEm' | 'trilha' | 'ultimaPosicao'> &
  Partial<Pick<ExecucaoRonda, 'regra'>>

export interface NoiteDaRonda<E = ExecucaoRonda> {
  dia: Dia
  /** As execuções que tocam esta janela. */
  doDia: E[]
  /** Os da regra daquela noite. */
  pontos: RegraDaRonda['checkpoints']
  x: ResumoDaJanela
}

/** A última leitura de quem acabou de sair ainda vale no começo da janela. */
const FOLGA_MS = MINUTOS_DE_VALIDADE_DA_LEITURA * 60_000

/** Se a execução esteve aberta em algum momento entre os dois instantes. */
export function tocaOPeriodo(
  { iniciadaEm, finalizadaEm }: Pick<ExecucaoRonda, 'iniciadaEm' | 'finalizadaEm'>,
  { deMs, ateMs }: { deMs: number; ateMs: number },
  agoraMs: number,
): boolean {
  const de = paraMs(iniciadaEm)
  const ate = finalizadaEm ? paraMs(finalizadaEm) : agoraMs
  return de !== null && ate !== null && de < ateMs && ate > deMs
}

/** Num posto de 24 horas nada encerra a ronda: entre as que começaram nestes dias, há as que ainda fazem o período. */
export const bemAntesDe = (de: Dia): Periodo => ({ de: somarDias(de, -32), ate: somarDias(de, -2) })
export const chegouAte = ({ finalizadaEm }: Pick<ExecucaoRonda, 'finalizadaEm'>, dia: Dia): boolean =>
  !finalizadaEm || diaNoFuso(finalizadaEm) >= dia

/** Num dia sem serviço ninguém devia a janela: só conta o tempo em que houve alguém. */
function soOQueSeFez(dia: Dia, pedida: JanelaDoDia, execucoes: readonly Execucao[], agoraMs: number): JanelaDoDia[] {
  const dela = execucoes.filter(execucao => tocaOPeriodo(execucao, limitesDaJanela(dia, pedida.janela), agoraMs))
  if (!dela.length) return []
  const deMs = Math.min(...dela.map(({ iniciadaEm }) => paraMs(iniciadaEm) ?? 0))
  const ateMs = Math.max(...dela.map(({ finalizadaEm }) => paraMs(finalizadaEm) ?? Infinity))
  return recortar(pedida, { deMs, ateMs })
}

/**
 * As janelas que se pediam, sem o tempo que as pausas lhes tiraram: esse ninguém o devia. Da que passou toda com a ronda inativa só se
 * fala se lá esteve alguém.
 */
export function minutosDevidos(
  ronda: Pick<ProgramaDaBase, 'status' | 'pausas'>,
  { entre, ...pedido }: Required<PedidoDosMinutos>,
): ResumoDaJanela[] {
  const devidas = minutosDasJanelas({ ...pedido, entre: entre.flatMap(periodo => semAsPausas(ronda, periodo)) })
  if (devidas.length) return devidas
  return minutosDasJanelas({ ...pedido, entre }).filter(({ minutos, descoberto }) => !minutos || descoberto < minutos)
}

/** A que se desligou e voltou a ligar no mesmo dia é uma só. */
const qualJanela = ({ janela }: JanelaDoDia) => (janela.id ? [janela.id, janela.inicio, janela.fim].join(' ') : janela)

/**
 * Como se passou cada janela de cada dia, pela regra daquela noite: mudar o cadastro não muda o que já se mostrou. É daqui
 * que a tela, a aderência, os papéis e o resumo da manhã tiram os minutos.
 */
export function noitesDaRonda<E extends Execucao>(
  ronda: ProgramaDaBase,
  dias: readonly Dia[],
  execucoes: readonly E[],
  agoraMs: number,
): NoiteDaRonda<E>[] {
  const emOrdem = execucoes.toSorted((a, b) => (a.iniciadaEm < b.iniciadaEm ? -1 : Number(a.iniciadaEm > b.iniciadaEm)))
  return dias.flatMap(dia => {
    // Pela hora, e não pelo dia do registro: a janela passa da meia-noite, e num posto de 24 horas nada encerra a ronda.
    const doisDias = { deMs: instanteDaHora(dia, '') - FOLGA_MS, ateMs: instanteDaHora(somarDias(dia, 2), '') }
    const porPerto = emOrdem.filter(execucao => tocaOPeriodo(execucao, doisDias, agoraMs))
    const fezODia = (execucao: E) =>
      regraDaExecucao(execucao, ronda).janelasBase.some(janela =>
        tocaOPeriodo(execucao, limitesDaJanela(dia, janela), agoraMs),
      )
    const propria = porPerto.find(execucao => execucao.data === dia && fezODia(execucao))
    const { janelasBase, checkpoints: pontos, congelada } = regraDaExecucao(propria ?? porPerto.find(fezODia), ronda)
    const { diasSemana } = programaEm(ronda, instanteDaHora(somarDias(dia, 1), ''))
    if (congelada && !propria && !rodaNoDiaDaSemana(diasSemana, dia)) return []
    const pedidas =
      congelada || propria
        ? janelasBase.map(janela => ({ janela, deMs: criadaMs(ronda), ateMs: Infinity }))
        : janelasDoDia(ronda, dia)
    const contadas = naoSeEsperaNinguem(ronda, dia)
      ? pedidas.flatMap(pedida => soOQueSeFez(dia, pedida, porPerto, agoraMs))
      : pedidas
    const daNoite = { pontos, execucoes: porPerto, dataISO: dia, agoraMs }
    return [...agruparPor(contadas, qualJanela).values()]
      .flatMap(entre => minutosDevidos(ronda, { ...daNoite, janelas: [entre[0]!.janela], entre }))
      .map(x => ({
        dia,
        doDia: porPerto.filter(execucao => tocaOPeriodo(execucao, limitesDaJanela(dia, x.janela), agoraMs)),
        pontos,
        x,
      }))
  })
}

/** O que cada noite diz do tempo em que esta execução esteve aberta: quem a dividiu com outro não responde por ela toda. */
export function parteDasNoites(
  noites: readonly NoiteDaRonda[],
  { iniciadaEm, finalizadaEm }: Pick<ExecucaoRonda, 'iniciadaEm' | 'finalizadaEm'>,
  agoraMs: number,
): ResumoDaJanela[] {
  const deMs = paraMs(iniciadaEm)
  if (deMs === null) return []
  const turno = { deMs, ateMs: paraMs(finalizadaEm) ?? Infinity }
  return noites
    .filter(({ dia, x }) => tocaOPeriodo({ iniciadaEm, finalizadaEm }, limitesDaJanela(dia, x.janela), agoraMs))
    .flatMap(({ dia: dataISO, doDia: execucoes, pontos, x }) => {
      const entre = x.partes.flatMap(parte => recortar(parte, turno))
      return minutosDasJanelas({ janelas: [x.janela], pontos, execucoes, dataISO, agoraMs, entre })
    })
}

/** Os pontos que uma execução cobriu, para o mapa dela: num ponto base cobre-se ficando; numa volta, passando. */
export function pontosCobertos(
  execucao: Execucao & Pick<ExecucaoRonda, 'passagens'>,
  ronda: ProgramaDaBase | undefined,
  agoraMs: number,
): string[] {
  const { checkpoints, janelasBase } = regraDaExecucao(execucao, ronda)
  if (!janelasBase.length) return (execucao.passagens ?? []).map(({ checkpointId }) => checkpointId)
  const coberturas = coberturaDosPontos(janelasDaExecucao(execucao, ronda, agoraMs), checkpoints)
  return checkpoints.flatMap(({ id }) => (estaCoberto(coberturas.get(id)) ? id : []))
}

/** O dia em que abriu a janela de uma execução: quem rende outro de madrugada ainda faz a noite da véspera. */
export function noiteDaExecucao(execucao: Execucao, ronda: ProgramaDaBase | undefined, agoraMs: number): Dia {
  const { janelasBase } = regraDaExecucao(execucao, ronda)
  const [aberta] = execucao.finalizadaEm ? [] : janelasBase.flatMap(janela => ocorrenciaAberta(janela, agoraMs) ?? [])
  if (aberta) return aberta.dataISO
  const toca = (dia: Dia) => janelasBase.some(janela => tocaOPeriodo(execucao, limitesDaJanela(dia, janela), agoraMs))
  const vespera = somarDias(execucao.data, -1)
  return !toca(execucao.data) && toca(vespera) ? vespera : execucao.data
}

/** As janelas do dia de uma execução, contando só com ela. */
export function janelasDaExecucao(
  execucao: Execucao,
  ronda: ProgramaDaBase | undefined,
  agoraMs: number,
): ResumoDaJanela[] {
  const { checkpoints: pontos, janelasBase: janelas } = regraDaExecucao(execucao, ronda)
  const dataISO = noiteDaExecucao(execucao, ronda, agoraMs)
  return minutosDasJanelas({ janelas, pontos, execucoes: [execucao], dataISO, agoraMs })
}
