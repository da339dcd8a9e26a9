/*
 * Saves a document template together with a copy of it for the history. The model is normalised
 * first, and nothing is written if normalising returns null. Version number and timestamp are
 * worked out once and go into both records, so a template and its history entry agree. The caller
 * gets back the id and the new version.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import type { ModeloDeDocumento, ModeloGuardado, VersaoDoModelo } from '../modelo'
import { normalizarModeloDeDocumento } from '../normalizar'

export const MODELOS = 'modelos_documentos'
export const VERSOES = 'modelos_documentos_versoes'

export interface AutorDoModelo {
  uid: string
  nome: string
}

interface Gravacao {
  /** Nulo num modelo novo. */
  id: string | null
  modelo: ModeloDeDocumento
  /** 0 num modelo novo. */
  versaoAnterior: number
  nota: string
  autor: AutorDoModelo
}

/** O modelo e a cópia dele no histórico, juntos. */
export async function gravarModeloDeDocumento({ id, modelo, versaoAnterior, nota, autor }: Gravacao) {
  const normal = normalizarModeloDeDocumento(modelo)
  if (!normal) throw new Error('o modelo está sem nome ou sem conteúdo')
  const modeloId = id ?? novoDocumento(MODELOS).id
  // A new template comes with 0 and becomes version 1; one last saved as 3 becomes 4.
  const versao = versaoAnterior + 1
  const em = agoraEmISO()
  const guardado: Omit<ModeloGuardado, 'id'> = {
    ...normal,
    versao,
    atualizadoEmISO: em,
    atualizadoPor: autor.nome,
  }
  const noHistorico: Omit<VersaoDoModelo, 'id'> = {
    modeloId,
    versao,
    modelo: normal,
    nota: nota.slice(0, 300),
    porUid: autor.uid,
    porNome: autor.nome,
    em,
  }
  // The template replaces the record under its own id, while each save adds a history record under
  // a fresh id.
  await gravarEmLote([
    { name: MODELOS, id: modeloId, data: guardado, substituir: true, semLog: true },
    { name: VERSOES, id: novoDocumento(VERSOES).id, data: noHistorico, criar: true, semLog: true },
  ])
  return { id: modeloId, versao }
}
