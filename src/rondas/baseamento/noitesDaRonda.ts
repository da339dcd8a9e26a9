import { type Dia, type Periodo, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { MINUTOS_DE_VALIDADE_DA_LEITURA } from '@/data/mapa/lugar'
import { naoSeEsperaNinguem } from '@/escalas/valendo/lugarSemServico'
import type { PeriodoEmMs } from '@/escalas/valendo/servicosNosPostos'
import { regraDaExecucao } from '../fazer/rondaRegra'
import type { ExecucaoRonda, RegraDaRonda, Ronda } from '../tipos'
import {
  criadaMs,
  ehAMesma,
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
import { coberturaDosPontos, estaCoberto, metaDaJanela } from './vereditoDaJanela'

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

/** De um tempo que ninguém devia só conta aquele em que lá esteve alguém; de uma rendição à outra, é o mesmo. */
function soOQueSeFez<P extends PeriodoEmMs>(
  pedido: P,
  execucoes: readonly Pick<Execucao, 'iniciadaEm' | 'finalizadaEm'>[],
): P[] {
  const feitos: PeriodoEmMs[] = []
  const estadias = execucoes
    .map(({ iniciadaEm, finalizadaEm }) => ({ deMs: paraMs(iniciadaEm) ?? 0, ateMs: paraMs(finalizadaEm) ?? Infinity }))
    .sort((a, b) => a.deMs - b.deMs)
  for (const { deMs, ateMs } of estadias) {
    const ultimo = feitos.at(-1)
    if (ultimo && deMs <= ultimo.ateMs + FOLGA_MS) ultimo.ateMs = Math.max(ultimo.ateMs, ateMs)
    else feitos.push({ deMs, ateMs })
  }
  return feitos.flatMap(feito => recortar(pedido, feito))
}

/** O que ninguém devia não se descumpre: de quem foi para casa com a ronda aberta não se diz nada. */
const naoAcusa = (x: ResumoDaJanela): boolean =>
  x.emAndamento || (x.noPonto > 0 && metaDaJanela(x.janela, x)?.cumprida !== false)

/**
 * As janelas que se pediam, sem o tempo que as pausas lhes tiraram: esse ninguém o devia. Da que passou toda com a ronda inativa, ou num
 * dia sem serviço, só se fala do tempo em que lá esteve alguém.
 */
export function minutosDevidos(
  ronda: Pick<ProgramaDaBase, 'status' | 'pausas' | 'semServico'>,
  { entre, ...pedido }: Required<PedidoDosMinutos>,
): ResumoDaJanela[] {
  // Sem se saber desde quando está inativa, responde pelas noites em que lá foi alguém.
  if (ronda.status === 'Inativo' && !ronda.pausas)
    return minutosDasJanelas({ ...pedido, entre }).filter(({ minutos, descoberto }) => descoberto < minutos)
  const devido = naoSeEsperaNinguem(ronda, pedido.dataISO) ? [] : entre.flatMap(periodo => semAsPausas(ronda, periodo))
  const devidas = minutosDasJanelas({ ...pedido, entre: devido })
  if (devidas.length) return devidas
  const feito = entre.flatMap(periodo => soOQueSeFez(periodo, pedido.execucoes))
  return minutosDasJanelas({ ...pedido, entre: feito }).filter(naoAcusa)
}

/**
 * As janelas de um dia, e entre que instantes se pediam: as que a execução guardou, ou as do programa. O que nessa noite se tirou a
 * uma delas já não se devia: quem largou à hora nova não faltou.
 */
export function janelasPedidas(
  ronda: ProgramaDaBase,
  dia: Dia,
  execucao: Pick<Execucao, 'regra'> | null | undefined,
): JanelaDoDia[] {
  const doPrograma = janelasDoDia(ronda, dia)
  const { janelasBase, congelada } = regraDaExecucao(execucao, ronda)
  if (!congelada) return doPrograma
  const guardadaMs = paraMs(execucao?.regra?.carimbadaEm) ?? Infinity
  return janelasBase.flatMap(janela => {
    const { deMs, ateMs } = limitesDaJanela(dia, janela)
    const inteira = recortar({ janela, deMs, ateMs }, { deMs: criadaMs(ronda), ateMs: Infinity })
    const mudou = ronda.programasAnteriores?.some(anterior => {
      const mudouMs = Date.parse(anterior.ate)
      return Math.min(guardadaMs, deMs) < mudouMs && mudouMs < ateMs
    })
    if (!mudou) return inteira
    return doPrograma
      .filter(outra => ehAMesma(outra.janela, janela))
      .flatMap(outra => inteira.flatMap(parte => recortar(parte, outra)))
  })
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
    const daRegra = propria ?? porPerto.find(fezODia)
    const { checkpoints: pontos, congelada } = regraDaExecucao(daRegra, ronda)
    const { diasSemana } = programaEm(ronda, instanteDaHora(somarDias(dia, 1), ''))
    if (congelada && !propria && !rodaNoDiaDaSemana(diasSemana, dia)) return []
    const daNoite = { pontos, execucoes: porPerto, dataISO: dia, agoraMs }
    return [...agruparPor(janelasPedidas(ronda, dia, daRegra), qualJanela).values()]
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
