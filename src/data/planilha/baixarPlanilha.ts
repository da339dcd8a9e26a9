import { baixar } from '../pdf/entrega'
import type { Celula } from './celula'

const TIPO = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

/** Baixa as linhas como planilha; o que vem como texto fica texto, com os zeros da frente. */
export async function baixarPlanilha(
  linhas: readonly (readonly Celula[])[],
  nome: string,
  nomeDaAba = 'Planilha',
  colunas: readonly { largura: number; formato?: string }[] = [],
): Promise<void> {
  const { utils, write } = await import('@e965/xlsx')
  const aba = utils.aoa_to_sheet(
    linhas.map(linha =>
      linha.map((v, i) => (typeof v === 'number' && colunas[i]?.formato ? { t: 'n', v, z: colunas[i].formato } : v)),
    ),
  )
  aba['!cols'] = (linhas[0] ?? []).map((_, i) => ({
    wch: colunas[i]?.largura ?? Math.max(...linhas.map(linha => String(linha[i] ?? '').length)) + 2,
  }))
  const livro = utils.book_new(aba, nomeDaAba)
  baixar(new Uint8Array(write(livro, { type: 'array', bookType: 'xlsx' })), nome, TIPO)
}
