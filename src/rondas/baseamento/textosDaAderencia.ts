/*
 * Puts the adherence figures into words: labels, colour tones and the spreadsheet rows. The
 * verdict of a line is worked out from its target result and its closed nights, then turned into a
 * label through the same table for the sheet. The numbers arrive already computed; here they are
 * just named, formatted and laid out.
 */
import { diaEMes } from '@/data/calendario/textos'
import type { LinhaDeAderencia, TomDoRisco, VereditoDaNoite } from './aderencia'
import { textoDoRisco } from './aderencia'

/** Percentual inteiro; nada quando não houve o que medir. */
export const emPct = (pct: number | null): string => (pct === null ? '—' : `${pct}%`)

export const NOME_DO_VEREDITO: Readonly<Record<VereditoDaNoite, string>> = {
  cumprida: 'Cumpriu',
  descumprida: 'Não cumpriu',
  andamento: 'Em andamento',
  'sem-meta': 'Sem meta',
}

export const TOM_DO_VEREDITO = {
  cumprida: 'ok',
  descumprida: 'grave',
  andamento: 'info',
  'sem-meta': 'neutro',
} as const

/**
 * Translates the risk scale into the tone names the verdicts use, so both can be painted alike:
 * 'bom' becomes 'ok' and 'ruim' becomes 'grave'.
 */
export const TOM_DO_RISCO: Readonly<Record<TomDoRisco, 'neutro' | 'ok' | 'atencao' | 'grave'>> = {
  neutro: 'neutro',
  bom: 'ok',
  atencao: 'atencao',
  ruim: 'grave',
}

/** O do período inteiro, com todas as noites encerradas somadas. */
export function vereditoDaLinha({
  atingeMeta,
  noites,
}: Pick<LinhaDeAderencia, 'atingeMeta' | 'noites'>): VereditoDaNoite {
  // Tested before the target: with zero closed nights there is nothing to judge yet, so even a
  // line without a target reads 'andamento' and not 'sem-meta'.
  if (!noites) return 'andamento'
  // Compared with null on purpose: false means the target was missed and must go on to
  // 'descumprida'.
  if (atingeMeta === null) return 'sem-meta'
  return atingeMeta ? 'cumprida' : 'descumprida'
}

/**
 * The suffix keeps a ronda that has left the register recognisable: "Norte" is written "Norte
 * (excluída)".
 */
export const nomeDaRonda = ({ rondaNome, rondaExcluida }: Pick<LinhaDeAderencia, 'rondaNome' | 'rondaExcluida'>) =>
  `${rondaNome}${rondaExcluida ? ' (excluída)' : ''}`

/**
 * Lookups handed in by the caller, since the adherence lines carry ids and the sheet shows names.
 */
export interface NomesDosLugares {
  cliente: (id: string) => string
  posto: (id: string) => string
}

/** Uma linha por ronda e janela, com as colunas nesta ordem. */
export const planilhaDaAderencia = (linhas: readonly LinhaDeAderencia[], { cliente, posto }: NomesDosLugares) =>
  linhas.map(linha => ({
    Cliente: cliente(linha.clienteId),
    Posto: posto(linha.postoId),
    Ronda: nomeDaRonda(linha),
    Janela: `${linha.inicio}–${linha.fim}`,
    'Meta (%)': linha.metaPct ?? '',
    'Noites encerradas': linha.noites,
    'Noites cumpridas': linha.cumpridas,
    'Noites descumpridas': linha.descumpridas,
    'Noites sem meta': linha.semMeta,
    'Em andamento': linha.emAndamento,
    'Minutos de janela': linha.minutosJanela,
    'Minutos exigidos': linha.exigidoMin,
    'Minutos no ponto': linha.noPonto,
    '% no ponto': linha.pct ?? '',
    Situação: NOME_DO_VEREDITO[vereditoDaLinha(linha)],
    'Minutos descobertos': linha.descoberto,
    'Minutos fora do ponto': linha.fora,
    'Minutos sem sinal': linha.semSinal,
    Justificativas: linha.justificativas,
    'Alertas enviados': linha.alertas,
    Exceções: linha.excecoes,
    'Exceções sem justificativa': linha.excecoesSemJustificativa,
    'Meta do mês': linha.risco ? textoDoRisco(linha.risco).texto : '',
    'Tendência semanal': linha.tendencia.map(({ inicio, pct }) => `${diaEMes(inicio)} ${emPct(pct)}`).join(' · '),
  }))
