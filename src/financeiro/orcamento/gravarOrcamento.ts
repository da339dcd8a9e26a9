/*
 * Writes budget changes to the year's document, either directly or by filling gaps from the
 * average of the three previous months. A direct write lets its failure reach the caller; the
 * filling catches it and reports through `notify`, so its promise resolves either way.
 */
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { setItem } from '@/data/gravacao/itens'
import { pluralizar } from '@/data/texto/basico'
import type { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type MudancaNoOrcamento, mediaDosMesesAnteriores, oQueAMediaPreenche } from './mediaDosMesesAnteriores'
import type { Orcamento } from './orcamento'
import type { TitulosDoOrcamento } from './realizadoPorMes'

/** Mescla só o que mudou: o teto que outra pessoa acabou de gravar não se perde. */
export function gravarOrcamento(mes: Mes, mudanca: MudancaNoOrcamento): Promise<void> {
  // The year is both the document id and a field: 2025-06 goes to '2025'.
  const ano = mes.slice(0, 4)
  return setItem('orcamentos', ano, { ano, ...mudanca })
}

export async function preencherPelaMedia(
  { mes, orcamento, ...titulos }: TitulosDoOrcamento & { mes: Mes; orcamento?: Orcamento },
  notify: ReturnType<typeof useToast>,
): Promise<void> {
  // For 2025-06 the base is 2025-05, 2025-04 and 2025-03, possibly crossing into the previous
  // year.
  const media = mediaDosMesesAnteriores({ ...titulos, mesesBase: [1, 2, 3].map(n => mesAnterior(mes, n)) })
  if (!Object.keys(media.valores).length && !media.receitaCentavos)
    return notify('Não há lançamentos nos três meses anteriores a este para tirar a média.', 'error')
  try {
    // Awaited inside the `try`, so success is announced after the write and a rejection reaches
    // the `catch`.
    await gravarOrcamento(mes, oQueAMediaPreenche(media, orcamento))
    const meses = pluralizar(media.mesesUsados.length, 'mês', 'meses')
    notify(`Orçamento preenchido pela média de ${meses}. Ajuste de lá.`, 'success')
  } catch (erro) {
    notify(mensagemDeErro(erro, 'preencher pela média'), 'error')
  }
}
