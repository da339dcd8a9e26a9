/*
 * Finds what an extra is worth by function and post, and prepares, identifies and checks the table
 * rows that say so. Lookup, keys and validation all go through the same normalised function name,
 * so differences in spacing do not separate a row from the extras it serves. A change to that
 * normalisation also changes the keys given to new rows.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { normalizarTexto } from '@/data/texto/basico'
import { porCampo } from '@/data/ui/formulario/errosPorCampo'
import type { OrigemDoValorDoExtra, ValorDoExtraNaTabela } from '../tipos'

export const normalizarFuncaoDoExtra = (funcao: unknown): string =>
  typeof funcao === 'string' ? normalizarTexto(funcao).replace(/\s+/g, ' ').trim() : ''

/**
 * Whole cents above zero only: 15000 passes, while 0, 150.5 and the text '15000' give null.
 */
export const centavosValidos = (valor: unknown): number | null =>
  typeof valor === 'number' && Number.isInteger(valor) && valor > 0 ? valor : null

/**
 * With post A1 and a function normalised to 'vigia noturno' the key is 'p_A1__vigia-noturno', and
 * without a post 'geral__vigia-noturno'. Punctuation is lost, so names that differ only in it
 * share a key.
 */
export function chaveDoValorDoExtra(postoId: string | null | undefined, funcao: unknown): string {
  const nome =
    normalizarFuncaoDoExtra(funcao)
      .match(/[a-z0-9]+/g)
      ?.join('-') ?? 'sem-funcao'
  return postoId ? `p_${postoId}__${nome}` : `geral__${nome}`
}

/**
 * The value and linhaId are null together, exactly when the origin is 'sem-valor'.
 */
export interface ValorDoExtraEncontrado {
  valorCentavos: number | null
  origem: OrigemDoValorDoExtra
  linhaId: string | null
}

/** A linha do posto vale mais que a geral; a desligada e a sem valor não contam. */
export function valorDoExtra(
  tabela: readonly ValorDoExtraNaTabela[],
  { funcao, postoId }: { funcao: unknown; postoId?: string | null },
): ValorDoExtraEncontrado {
  // Without a function no row is considered; otherwise it would match rows whose own function
  // normalises to nothing.
  const pedida = normalizarFuncaoDoExtra(funcao)
  const servem = (pedida ? tabela : []).filter(
    l => l.ativo !== false && normalizarFuncaoDoExtra(l.funcao) === pedida && centavosValidos(l.valorCentavos),
  )
  // With 18000 for post A1 and 15000 in general, A1 gets 18000 and another post 15000. If A1's row
  // is switched off it has already been left out, and A1 gets 15000 too. A row of another post is
  // never used.
  const linha = servem.find(l => postoId && l.postoId === postoId) ?? servem.find(l => !l.postoId)
  return linha
    ? { valorCentavos: linha.valorCentavos, origem: linha.postoId ? 'posto' : 'geral', linhaId: linha.id }
    : { valorCentavos: null, origem: 'sem-valor', linhaId: null }
}

export const rotuloDaOrigemDoValorDoExtra = (origem: unknown): string =>
  origem === 'posto' ? 'tabela do posto' : origem === 'geral' ? 'tabela geral' : 'sem valor na tabela'

export interface FormularioDoValorDoExtra {
  id?: string
  nivel: 'geral' | 'posto'
  postoId: string
  funcao: string
  valorCentavos: number
  ativo: boolean
}

/**
 * At the general level the post is dropped, even if the form still holds one chosen earlier.
 */
export const valorParaGravar = ({ nivel, postoId, funcao, valorCentavos, ativo }: FormularioDoValorDoExtra) => ({
  funcao: funcao.trim(),
  postoId: nivel === 'posto' ? postoId : null,
  valorCentavos,
  ativo,
})

const chaveDaLinha = ({ postoId, funcao }: Pick<ValorDoExtraNaTabela, 'postoId' | 'funcao'>): string =>
  chaveDoValorDoExtra(postoId, funcao)

/** A linha que se edita guarda o seu id, ainda que passe a outra função: a de antes fica livre, e o id dela não. */
export function idDoValorDoExtra(form: FormularioDoValorDoExtra, tabela: readonly ValorDoExtraNaTabela[]): string {
  // The key is taken from what will be saved, not from the raw form. A new row uses it as its id,
  // unless a row that has since moved to another function still holds that id; then it gets a
  // fresh one.
  const chave = chaveDaLinha(valorParaGravar(form))
  return form.id ?? (tabela.some(({ id }) => id === chave) ? novoId() : chave)
}

/** O que a tela e o servidor pedem a cada linha. */
export const errosDaLinhaDeValor = ({ funcao, valorCentavos }: { funcao?: unknown; valorCentavos?: unknown }) => ({
  funcao: !normalizarFuncaoDoExtra(funcao) && 'Escolha a função.',
  valorCentavos: !centavosValidos(valorCentavos) && 'Informe o valor da diária (maior que zero).',
})

export function errosDoValorDoExtra(form: FormularioDoValorDoExtra, tabela: readonly ValorDoExtraNaTabela[]) {
  const chave = chaveDaLinha(valorParaGravar(form))
  // Compares the keys worked out from each row's content, not the ids, because an edited row may
  // carry the id of its former function.
  const repetida = !form.id && tabela.some(linha => chaveDaLinha(linha) === chave)
  const daLinha = errosDaLinhaDeValor(form)
  return porCampo([
    { campo: 'postoId', texto: form.nivel === 'posto' && !form.postoId && 'Escolha o posto.' },
    { campo: 'funcao', texto: daLinha.funcao },
    { campo: 'valorCentavos', texto: daLinha.valorCentavos },
    {
      campo: 'funcao',
      texto: repetida && 'Esta função já tem valor neste nível — edite a linha que já existe.',
    },
  ])
}
