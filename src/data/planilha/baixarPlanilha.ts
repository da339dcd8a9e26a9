import { baixar } from '../pdf/entrega'
import type { Celula } from './celula'

const TIPO = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

const MAIOR_NOME_DE_ABA = 31
/** Com uma coluna de mais de 255, já com as bordas, o programa de planilhas diz que o arquivo está estragado. */
const MAIOR_LARGURA = 250

type Linhas = readonly (readonly Celula[])[]
type Registros = readonly Record<string, Celula | undefined>[]

function comoLinhas(dados: Linhas | Registros): Linhas {
  if (Array.isArray(dados[0])) return dados as Linhas
  const titulos = Object.keys(dados[0]!)
  return [titulos, ...(dados as Registros).map(registro => titulos.map(titulo => registro[titulo] ?? ''))]
}

const maiorTexto = (linhas: Linhas, i: number): number =>
  linhas.reduce((maior, linha) => Math.max(maior, String(linha[i] ?? '').length), 0)

/**
 * Baixa as linhas como planilha; o que vem como texto fica texto, com os zeros da frente. Dos registros, os campos do
 * primeiro dão o cabeçalho. Falso, e nada baixado, quando não há linha.
 */
export async function baixarPlanilha(
  dados: Linhas | Registros,
  nome: string,
  nomeDaAba = 'Planilha',
  colunas: readonly { largura: number; formato?: string }[] = [],
): Promise<boolean> {
  if (!dados.length) return false
  const linhas = comoLinhas(dados)
  const { utils, write } = await import('@e965/xlsx')
  const aba = utils.aoa_to_sheet(
    linhas.map(linha =>
      linha.map((v, i) => (typeof v === 'number' && colunas[i]?.formato ? { t: 'n', v, z: colunas[i].formato } : v)),
    ),
  )
  aba['!cols'] = (linhas[0] ?? []).map((_, i) => ({
    wch: colunas[i]?.largura ?? Math.min(MAIOR_LARGURA, maiorTexto(linhas, i) + 2),
  }))
  const livro = utils.book_new(aba, nomeDaAba.slice(0, MAIOR_NOME_DE_ABA))
  const bytes = new Uint8Array(write(livro, { type: 'array', bookType: 'xlsx' }))
  baixar(bytes, nome.endsWith('.xlsx') ? nome : `${nome}.xlsx`, TIPO)
  return true
}
