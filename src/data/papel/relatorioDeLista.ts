import { type DestaqueDoPapel, densidadePelasLinhas, destaquesDoPapel, secaoDoPapel, tabelaDoPapel } from './blocos'
import { linhaDeNumeros } from './celulas'
import { montarPapel, type Papel } from './documentoLayout'
import type { MarcaDoPapel } from './layouts'
import { diaDaGeracao, notaDoRecorte, rodapeDoPapelFinanceiro } from './papelFinanceiro'

/** O que toda tela passa ao relatório da sua lista. */
export interface RecorteDoRelatorio {
  filtros: readonly string[]
  marca: MarcaDoPapel
}

interface RelatorioDeLista {
  relatorio: string
  titulo: string
  tituloJanela: string
  /** Sem ela, o dia em que o papel foi gerado. */
  identificacao?: string
  orientacao?: Papel['orientacao']
  rodape?: string
  destaques: readonly DestaqueDoPapel[]
  /** HTML: o que vem depois do recorte. */
  corpo: string
  /** Sem elas, o papel sai compacto. */
  linhas?: number
}

export const relatorioDeLista = (
  { filtros, marca }: RecorteDoRelatorio,
  { destaques, corpo, linhas, rodape, ...papel }: RelatorioDeLista,
): string =>
  montarPapel({
    identificacao: diaDaGeracao(),
    ...papel,
    marca,
    corpo: destaquesDoPapel(destaques) + notaDoRecorte(filtros) + corpo,
    rodape: rodapeDoPapelFinanceiro(rodape),
    densidade: linhas === undefined ? 'compacta' : densidadePelasLinhas(linhas),
  })

export const daPrimeiraAUltima = (pontas: readonly string[]): string =>
  [...new Set([pontas[0], pontas.at(-1)])].join(' a ')

type LinhaPorMes<M> = [rotulo: string, celula: (mes: M) => string]

/** Uma coluna por mês; os rótulos das linhas e as células são HTML. */
export const tabelaPorMes = <M extends { mes: string }>(
  meses: readonly M[],
  rotuloDoMes: (mes: string) => string,
  linhas: readonly LinhaPorMes<M>[],
): string =>
  tabelaDoPapel(
    [{ cabecalho: '' }, ...meses.map(({ mes }) => ({ cabecalho: rotuloDoMes(mes), alinhamento: 'direita' as const }))],
    meses.length ? linhas.map(([rotulo, celula]) => linhaDeNumeros(rotulo, ...meses.map(celula))) : [],
  )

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
