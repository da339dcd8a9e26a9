/*
 * Draws labels for assets, delivers them as one PDF and records when they were printed. The
 * drawings kept by prepararEtiquetas have the shape imprimirEtiquetas takes, so problems can be
 * shown before anything is generated. Printing does not mark the assets; marcarImpressas is a
 * separate call.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote } from '@/data/gravacao/lote'
import type { Ativo } from '../tipos'
import { type DesenhoDaEtiqueta, desenharEtiqueta, type OpcoesDaEtiqueta } from './desenharEtiqueta'
import { entregarEtiquetas, MAIS_ETIQUETAS } from './entregarEtiquetas'
import { copiasInteiras } from './etiquetasDeItem'
import type { FormatoDeEtiqueta } from './modelosDeEtiqueta'

interface Desenhada {
  ativo: Ativo
  desenho: DesenhoDaEtiqueta
}

export interface Folhas {
  desenhadas: Desenhada[]
  /** Por que não dá para imprimir; nulo quando dá. */
  problema: string | null
}

export function prepararEtiquetas(
  ativos: readonly Ativo[],
  folha: FormatoDeEtiqueta | null,
  copias: number,
  opcoes: OpcoesDaEtiqueta,
): Folhas {
  if (!folha) return { desenhadas: [], problema: 'Confira a largura e a altura da etiqueta.' }
  const resultados = ativos.map(ativo => ({ ativo, ...desenharEtiqueta(ativo, folha, opcoes) }))
  // Assets that could not be drawn drop out here, so the count below covers only printable labels.
  const desenhadas = resultados.flatMap(({ ativo, desenho }) => (desenho ? { ativo, desenho } : []))
  const quantas = desenhadas.length * copiasInteiras(copias)
  // copiasInteiras gives at least 1, so zero means nothing was drawn. The first motivo found
  // explains it; with no assets there is none, and the user is asked to choose one.
  if (!quantas)
    return { desenhadas, problema: resultados.find(({ motivo }) => motivo)?.motivo ?? 'Escolha pelo menos um bem.' }
  // The limit counts labels after copies, not assets: 20 assets with 100 copies count as 2,000.
  const demais = quantas > MAIS_ETIQUETAS
  return {
    desenhadas,
    problema: demais ? `São ${quantas.toLocaleString('pt-BR')} etiquetas. Imprima em partes de até 1.500.` : null,
  }
}

interface Pedido {
  desenhadas: readonly Desenhada[]
  folha: FormatoDeEtiqueta
  copias: number
  primeira: number
}

/** Chame no próprio clique. Responde quantas saíram. */
export async function imprimirEtiquetas({ desenhadas, folha, copias, primeira }: Pedido): Promise<number> {
  const repetidas = desenhadas.flatMap(({ desenho }) => Array.from({ length: copiasInteiras(copias) }, () => desenho))
  // The default keeps an empty list from throwing when its first entry is destructured.
  const [{ ativo } = { ativo: null }] = desenhadas
  // Holds the patrimonio itself, not a boolean, because it goes into the file name. Several
  // assets, or one without a patrimonio, get the general name.
  const soUm = desenhadas.length === 1 && ativo?.patrimonio
  await entregarEtiquetas(soUm ? `etiqueta-${soUm}.pdf` : 'etiquetas-patrimonio.pdf', async () => {
    const { pdfDasEtiquetas } = await import('./pdfDasEtiquetas')
    return pdfDasEtiquetas(repetidas, folha, primeira)
  })
  return repetidas.length
}

const POR_LOTE = 200

export async function marcarImpressas(ativos: readonly Pick<Ativo, 'id'>[]): Promise<void> {
  const data = { etiquetaImpressaEm: agoraEmISO() }
  // Batches go one after another: 450 assets are written as 200, 200 and 50, all with the same
  // timestamp. If one batch rejects, the loop stops and the earlier ones stay written.
  for (let i = 0; i < ativos.length; i += POR_LOTE)
    await gravarEmLote(
      ativos.slice(i, i + POR_LOTE).map(({ id }) => ({ name: 'ativos', id, data, atualizar: true, semLog: true })),
    )
}
