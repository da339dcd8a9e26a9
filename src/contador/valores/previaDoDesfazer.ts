/*
 * Shows, for a given day, what would apply to each value of a published batch if that batch were
 * undone. It resolves the values again with the batch left out, so the answer may be an earlier
 * value, one from a wider scope, or the law. It also lists later batches that published over the
 * same identities. Nothing is written.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { escoposEmJogo, identidadeDoValor, semOLote, valoresDoDia } from '@/data/contador/vigencia'
import { valorEmTexto } from './textosDoValor'

export interface LinhaDoDesfazer extends Pick<ValorDoContador, 'chave' | 'escopo' | 'dimensoes'> {
  depois: ValorDoContador | null
  texto: string
}

type UnidadeDe = (chave: string) => string | null | undefined

interface OpcoesDoDesfazer {
  unidadeDe?: UnidadeDe
  servicoDoContrato?: (contratoId: string) => string | null | undefined
  empresaId?: string
}

const ESCOPO_MAIS_LARGO: Record<string, string> = { servico: ' para o serviço', cnpj: ' para a empresa' }

export function previaDoDesfazer(
  valores: readonly ValorDoContador[],
  loteId: string,
  dia: Dia,
  opcoes: UnidadeDe | OpcoesDoDesfazer = {},
): { linhas: LinhaDoDesfazer[]; posteriores: { chave: string; loteId: string }[] } {
  const { unidadeDe, servicoDoContrato, empresaId }: OpcoesDoDesfazer =
    typeof opcoes === 'function' ? { unidadeDe: opcoes } : opcoes
  const publicados = valores.filter(({ situacao }) => situacao === 'publicado')
  const doLote = publicados.filter(valor => valor.loteId === loteId)
  // Values sharing an identity collapse into one line, so the preview has a line per identity even
  // if the batch holds several periods.
  const porIdentidade = new Map(doLote.map(valor => [identidadeDoValor(valor), valor]))
  const vigente = valoresDoDia(semOLote(valores, loteId), dia)

  const linhas = [...porIdentidade.values()].map(({ chave, escopo, dimensoes }): LinhaDoDesfazer => {
    const servico = escopo.tipo === 'contrato' ? servicoDoContrato?.(escopo.id) : null
    // The value's own scope is tried along with the wider ones. A company value passes null
    // because its own scope already is the company; a contract adds its service when the caller
    // can supply it.
    const depois = vigente(
      chave,
      [escopo, ...escoposEmJogo(escopo.tipo === 'cnpj' ? null : empresaId, servico)],
      dimensoes,
    )
    const linha = { chave, escopo, dimensoes, depois }
    if (!depois || depois.valor === null)
      return { ...linha, texto: 'Depois de desfazer, vale o valor da lei (Base Fiscal).' }
    const valor = valorEmTexto(depois.valor, unidadeDe?.(chave) ?? depois.unidade)
    // The wider scope is named only when it differs: undoing a contract exception may reveal a
    // value published " para a empresa".
    const onde = depois.escopo.tipo === escopo.tipo ? '' : ESCOPO_MAIS_LARGO[depois.escopo.tipo]
    return {
      ...linha,
      texto: `Depois de desfazer, vale ${valor} (publicado${onde} desde ${diaBr(depois.vigencia.inicio)}).`,
    }
  })

  // With no published value in the batch this is -1, but `porIdentidade` is then empty too, so
  // nothing is listed as later.
  const ultima = Math.max(-1, ...doLote.map(({ seq }) => seq))
  const posteriores = publicados
    .filter(valor => valor.loteId !== loteId && valor.seq > ultima && porIdentidade.has(identidadeDoValor(valor)))
    .map(({ chave, loteId }) => [`${loteId}|${chave}`, { chave, loteId }] as const)
  // Keyed by batch and key: a later batch that changed the same key for two contracts appears
  // once.
  return { linhas, posteriores: [...new Map(posteriores).values()] }
}
