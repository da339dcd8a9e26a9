import { type Dia, diaDaSemana, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { instanteDoDia, paraMs, partesNoFuso } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import type { PeriodoEmMs } from '@/escalas/valendo/servicosNosPostos'
import type { JanelaBase, ProgramaDaRonda, Ronda } from '../tipos'

export interface Ocorrencia {
  dataISO: Dia
  deMs: number
  ateMs: number
}

/** "HH:MM" em minutos; a parte ilegível vale zero, para um horário estragado não derrubar a tela inteira. */
export function minutosDaHora(hora: unknown): number {
  const [h, m] = String(hora ?? '').split(':')
  return (Number(h) || 0) * 60 + (Number(m) || 0)
}

/** O instante em que o relógio do negócio marca aquela hora naquele dia. */
export const instanteDaHora = (dataISO: Dia, hora: unknown): number =>
  ehDiaIso(dataISO) ? instanteDoDia(dataISO, minutosDaHora(hora)) : Number.NaN

/** A lista vazia quer dizer todos os dias. */
export const rodaNoDiaDaSemana = (diasSemana: readonly number[] | null | undefined, dataISO: Dia): boolean =>
  !diasSemana?.length || diasSemana.includes(diaDaSemana(dataISO))

/** Do que veio antes de a ronda existir ninguém responde. */
export const criadaMs = ({ criadoEm }: Pick<Ronda, 'criadoEm'>): number => paraMs(criadoEm) ?? -Infinity

/** Do que não se fez com a ronda inativa, também não. */
export const estavaParada = ({ pausas }: Pick<Ronda, 'pausas'>, instanteMs: number): boolean =>
  !!pausas?.some(({ de, ate }) => instanteMs >= Date.parse(de) && (!ate || instanteMs < Date.parse(ate)))

/** A parte de um período que cabe noutro; nenhuma, se não se tocam. */
export function recortar<P extends PeriodoEmMs>(periodo: P, { deMs, ateMs }: PeriodoEmMs): P[] {
  const parte = { ...periodo, deMs: Math.max(periodo.deMs, deMs), ateMs: Math.min(periodo.ateMs, ateMs) }
  return parte.ateMs > parte.deMs ? [parte] : []
}

const UM_MINUTO_MS = 60_000

/** Quem a liga por engano, ou a desliga mal a janela abre, não dá a ninguém tempo de lá chegar. */
const SOBRA_QUE_SE_DEVE_MS = 15 * UM_MINUTO_MS

/** O que fica de um período sem as horas em que a ronda esteve inativa. A que logo se voltou a ligar não parou. */
export function semAsPausas<P extends PeriodoEmMs>({ pausas = [] }: Pick<Ronda, 'pausas'>, periodo: P): P[] {
  const partes = pausas
    .map(({ de, ate }) => ({ deMs: Date.parse(de), ateMs: ate ? Date.parse(ate) : Infinity }))
    .filter(({ deMs, ateMs }) => ateMs - deMs >= UM_MINUTO_MS)
    .reduce(
      (partes, pausa) =>
        partes.flatMap(parte => [
          ...recortar(parte, { deMs: -Infinity, ateMs: pausa.deMs }),
          ...recortar(parte, { deMs: pausa.ateMs, ateMs: Infinity }),
        ]),
      [periodo],
    )
  const duracao = ({ deMs, ateMs }: PeriodoEmMs) => ateMs - deMs
  const sobra = somaDe(partes, duracao)
  return sobra < duracao(periodo) && sobra < SOBRA_QUE_SE_DEVE_MS ? [] : partes
}

/** Quem está inativa ainda responde pelo que não se fez antes de ela parar, se se sabe quando foi. */
export const aindaResponde = ({ status, pausas }: Pick<Ronda, 'status' | 'pausas'>, depoisDeMs = -Infinity): boolean =>
  status !== 'Inativo' || !!pausas?.some(({ de, ate }) => !ate && Date.parse(de) > depoisDeMs)

type ComPrograma = ProgramaDaRonda & Pick<Ronda, 'programasAnteriores'>

/** A ronda com o programa que valia naquele instante: o que se muda hoje não julga a noite que passou. */
export function programaEm<R extends ComPrograma>(ronda: R, instanteMs: number): R {
  const anterior = ronda.programasAnteriores?.find(({ ate }) => instanteMs < Date.parse(ate))
  if (!anterior) return ronda
  const { diasSemana, horarios, duracaoMin, alertas, janelasBase } = anterior
  return { ...ronda, diasSemana, horarios, duracaoMin, alertas, janelasBase }
}

export const estaLigada = ({ ativa }: Pick<JanelaBase, 'ativa'>): boolean => ativa !== false

type Horario = Pick<JanelaBase, 'inicio' | 'fim'>

export const viraAMeiaNoite = ({ inicio, fim }: Horario): boolean => minutosDaHora(fim) <= minutosDaHora(inicio)

export function janelaAbertaNoMinuto(janela: Horario, minutosDoDia: number): boolean {
  const depoisDoInicio = minutosDoDia >= minutosDaHora(janela.inicio)
  const antesDoFim = minutosDoDia < minutosDaHora(janela.fim)
  return viraAMeiaNoite(janela) ? depoisDoInicio || antesDoFim : depoisDoInicio && antesDoFim
}

/** Do começo, naquele dia, ao fim, que pode ser no dia seguinte. */
export const limitesDaJanela = (dataISO: Dia, janela: Horario): { deMs: number; ateMs: number } => ({
  deMs: instanteDaHora(dataISO, janela.inicio),
  ateMs: instanteDaHora(viraAMeiaNoite(janela) ? somarDias(dataISO, 1) : dataISO, janela.fim),
})

/** As antigas não têm id. */
export const ehAMesma = (uma: JanelaBase, outra: JanelaBase): boolean =>
  uma === outra || (!!uma.id && uma.id === outra.id)

/** Uma janela de um dia, e entre que instantes a ronda a pedia. */
export interface JanelaDoDia extends PeriodoEmMs {
  janela: JanelaBase
}

/**
 * As janelas ligadas de um dia, pelo programa que valia em cada hora dele, e desde que a ronda existe. A que se muda a meio
 * continua a mesma, já com os ajustes novos.
 */
export function janelasDoDia(ronda: ComPrograma & Pick<Ronda, 'criadoEm'>, dataISO: Dia): JanelaDoDia[] {
  const { programasAnteriores: anteriores = [] } = ronda
  const doDia: JanelaDoDia[] = []
  for (let i = anteriores.length; i >= 0; i--) {
    const anterior = anteriores[i]
    const { diasSemana, janelasBase } = anterior ?? ronda
    if (!rodaNoDiaDaSemana(diasSemana, dataISO)) continue
    const desde = i ? Date.parse(anteriores[i - 1]!.ate) : criadaMs(ronda)
    const ate = anterior ? Date.parse(anterior.ate) : Infinity
    for (const janela of (janelasBase ?? []).filter(estaLigada)) {
      const inteira = limitesDaJanela(dataISO, janela)
      const deMs = Math.max(inteira.deMs, desde)
      const ateMs = Math.min(inteira.ateMs, ate)
      if (ateMs <= deMs) continue
      const seguinte = doDia.find(outra => ehAMesma(outra.janela, janela) && outra.deMs === ateMs)
      if (seguinte) seguinte.deMs = deMs
      else doDia.push({ janela, deMs, ateMs })
    }
  }
  return doDia
}

export function ocorrenciaAberta(janela: Horario, instanteMs: number): Ocorrencia | null {
  const { dataISO: hoje } = partesNoFuso(instanteMs)
  for (const dataISO of [hoje, somarDias(hoje, -1)]) {
    const limites = limitesDaJanela(dataISO, janela)
    if (limites.deMs <= instanteMs && instanteMs < limites.ateMs) return { dataISO, ...limites }
  }
  return null
}

/** As janelas ligadas que estão abertas nesse instante, se a ronda roda no dia em que cada uma abriu. */
export const janelasAbertas = (
  janelas: readonly JanelaBase[] | null | undefined,
  diasSemana: readonly number[] | null | undefined,
  instanteMs: number,
): (Ocorrencia & { janela: JanelaBase })[] =>
  (janelas ?? []).filter(estaLigada).flatMap(janela => {
    const ocorrencia = ocorrenciaAberta(janela, instanteMs)
    return ocorrencia && rodaNoDiaDaSemana(diasSemana, ocorrencia.dataISO) ? { ...ocorrencia, janela } : []
  })

/** As janelas ligadas, cada uma com o seu lugar a partir de 1. */
export function janelasNumeradas<J extends Pick<JanelaBase, 'ativa'>>(
  janelas: readonly J[] | null | undefined,
): { janela: J; indice: number; total: number }[] {
  const ligadas = (janelas ?? []).filter(estaLigada)
  return ligadas.map((janela, i) => ({ janela, indice: i + 1, total: ligadas.length }))
}

/** As de antes não dizem o modo: com mais de um ponto, bastava estar em qualquer um. */
export const modoDaJanela = ({ modo, pontoIds }: Pick<JanelaBase, 'modo' | 'pontoIds'>): 'fixo' | 'compartilhado' =>
  modo ?? (pontoIds.length > 1 ? 'compartilhado' : 'fixo')
