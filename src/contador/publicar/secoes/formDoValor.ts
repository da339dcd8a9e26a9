/*
 * Turns the text fields of the value editor into a draft item and says, in one sentence, what
 * still keeps it from being sent. The item comes back even when it is incomplete, so the caller
 * must look at problema, where null means that nothing stands in the way.
 */
import { ROTULOS_DAS_DIMENSOES } from '@/data/base/linhas'
import type { EscopoDoValor, ItemDoRascunho } from '@/data/contador/valorDoContador'
import type { ChaveDoCatalogo } from '../../valores/chaves'
import { problemaDoItem } from '../../valores/conferirItem'
import { lerValorDigitado } from '../../valores/lerValorDigitado'

export interface FormDoValor {
  escopo: EscopoDoValor
  dimensoes: Record<string, string>
  texto: string
  valeALei: boolean
  inicio: string
  fim: string
  justificativa: string
  fonte: string
}

export const rotuloDaDimensao = (dimensao: string): string =>
  (ROTULOS_DAS_DIMENSOES as Record<string, string>)[dimensao] ?? dimensao

/** O item como vai para o rascunho, e o que o impede de ir. */
export function itemDoForm(form: FormDoValor, info: ChaveDoCatalogo, empresaId: string, confirmado: boolean) {
  const { escopo, dimensoes, texto, valeALei, inicio, fim } = form
  // A value that follows the law becomes null and its text is not read, so words left in the field
  // cannot cause an error.
  const lido = valeALei ? ({ ok: true, valor: null } as const) : lerValorDigitado(texto, info.unidade)
  const item: ItemDoRascunho = {
    empresaId,
    chave: info.chave,
    dimensoes,
    unidade: info.unidade,
    evidencia: null,
    escopo: escopo.tipo === 'cnpj' ? { tipo: 'cnpj', id: empresaId } : escopo,
    valor: lido.ok ? lido.valor : null,
    vigencia: { inicio, fim: fim || null },
    justificativa: form.justificativa.trim() || null,
    fonte: form.fonte.trim() ? { url: form.fonte.trim() } : null,
  }
  // Gaps are reported before reading errors: blank text gives "o valor", while "quatro" passes
  // here and gets the parser's message below.
  const faltas = [
    !item.escopo.id && (escopo.tipo === 'servico' ? 'o serviço' : 'o contrato'),
    ...(info.dimensoes ?? []).filter(dimensao => !dimensoes[dimensao]?.trim()).map(rotuloDaDimensao),
    !valeALei && !texto.trim() && 'o valor',
    !inicio && 'o dia em que começa a valer',
    !confirmado && 'digitar o nome da empresa',
  ].filter(Boolean)
  if (faltas.length) return { item, problema: `Falta: ${faltas.join('; ')}.` }
  return { item, problema: lido.ok ? problemaDoItem(item, info) : lido.erro }
}
