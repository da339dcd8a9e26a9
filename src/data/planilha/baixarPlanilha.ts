import { baixar } from '../pdf/entrega'

const TIPO = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

/** Baixa as linhas como planilha; toda célula é texto, e assim os zeros da frente ficam. */
export async function baixarPlanilha(linhas: readonly (readonly string[])[], nome: string): Promise<void> {
  const { utils, write } = await import('@e965/xlsx')
  const aba = utils.aoa_to_sheet(linhas.map(linha => [...linha]))
  aba['!cols'] = (linhas[0] ?? []).map((_, i) => ({ wch: Math.max(...linhas.map(linha => linha[i]?.length ?? 0)) + 2 }))
  const livro = utils.book_new(aba, 'Planilha')
  baixar(new Uint8Array(write(livro, { type: 'array', bookType: 'xlsx' })), nome, TIPO)
}
