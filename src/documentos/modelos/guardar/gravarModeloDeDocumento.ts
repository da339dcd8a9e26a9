import { idDoDocumento, onde } from '@nuvem/cliente/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { classeDoErro } from '@/sessao/erros/classes'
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

/** Um colega gravou primeiro; `message` já diz o que fazer. */
export class ModeloGravadoPorOutro extends Error {}

/** Quem gravou depois da versão que esta pessoa tinha à vista; vazio, se ninguém. */
async function quemGravouDepois(modeloId: string, versaoAnterior: number): Promise<string> {
  const [guardado] = await lerUmaVez(MODELOS, onde(idDoDocumento(), '==', modeloId))
  return guardado && guardado.versao > versaoAnterior ? guardado.atualizadoPor || 'Um colega' : ''
}

/** O modelo e a cópia dele no histórico, juntos. */
export async function gravarModeloDeDocumento({ id, modelo, versaoAnterior, nota, autor }: Gravacao) {
  const normal = normalizarModeloDeDocumento(modelo)
  if (!normal) throw new Error('o modelo está sem nome ou sem conteúdo')
  const modeloId = id ?? novoDocumento(MODELOS).id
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
  try {
    await gravarEmLote([
      { name: MODELOS, id: modeloId, data: guardado, substituir: true, semLog: true },
      { name: VERSOES, id: novoDocumento(VERSOES).id, data: noHistorico, criar: true, semLog: true },
    ])
  } catch (erro) {
    const quem = classeDoErro(erro) === 'permission-denied' ? await quemGravouDepois(modeloId, versaoAnterior) : ''
    if (!quem) throw erro
    throw new ModeloGravadoPorOutro(
      `${quem} gravou este modelo enquanto você o editava. Copie o seu texto, abra o modelo de novo e refaça a mudança.`,
    )
  }
  return { id: modeloId, versao }
}
