/*
 * Gives the finance list reports one common sheet. The caller's body always comes after the
 * highlights and the scope note built from the filters, and the generation day serves as the
 * identification. A separate helper builds a one-row table section, taking headings and cells from
 * the same array so that they stay aligned.
 */
import {
  type DestaqueDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { diaDaGeracao, notaDoRecorte, rodapeDoPapelFinanceiro } from './convencoes'

/** O que toda tela passa ao relatório da sua lista. */
export interface RecorteDoRelatorio {
  filtros: readonly string[]
  marca: MarcaDoPapel
}

interface RelatorioDeLista {
  relatorio: string
  titulo: string
  tituloJanela: string
  rodape?: string
  destaques: readonly DestaqueDoPapel[]
  /** HTML: o que vem depois do recorte. */
  corpo: string
  /**
   * Only sets the density of the sheet; nothing compares it with the rows really present in
   * `corpo`.
   */
  linhas: number
}

/**
 * What is left in `papel` (report id, title and window title) passes through untouched.
 */
export const relatorioDeLista = (
  { filtros, marca }: RecorteDoRelatorio,
  { destaques, corpo, linhas, rodape, ...papel }: RelatorioDeLista,
): string =>
  montarPapel({
    ...papel,
    marca,
    identificacao: diaDaGeracao(),
    corpo: destaquesDoPapel(destaques) + notaDoRecorte(filtros) + corpo,
    rodape: rodapeDoPapelFinanceiro(rodape),
    densidade: densidadePelasLinhas(linhas),
  })

/** Uma linha só, com uma coluna por faixa; `celula` dá HTML. */
export const secaoDeFaixas = <F extends { rotulo: string }>(
  titulo: string,
  faixas: readonly F[],
  celula: (faixa: F) => string,
): string =>
  secaoDoPapel(
    titulo,
    tabelaDoPapel(
      faixas.map(({ rotulo }) => ({ cabecalho: rotulo, alinhamento: 'direita' })),
      [`<tr>${faixas.map(faixa => `<td class="dir">${celula(faixa)}</td>`).join('')}</tr>`],
    ),
  )
