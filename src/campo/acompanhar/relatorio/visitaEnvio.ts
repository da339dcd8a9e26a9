/*
 * Talks to the server about a visit's report: sends its PDF to the client, and shows, revokes or
 * sets the readers of its link. A sending checks the session and the size, uploads the file and
 * then gives the server just the stored path. The link calls share one server function, told apart
 * by `acao`, and fields absent from its replies become null, empty or false.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { subirPdfParaEnvio } from '@/data/arquivos/envios'
import { textoDoPdfGrande } from '@/data/pdf/limiteDoAnexo'
import { lerAtorAtual } from '@/sessao/atual'
import { comFrase } from '../../checklists/modelos/tratativa'
import { LIMITE_DO_PDF_DA_VISITA } from '../../visitar/visitaEstado'
import type { LeitoresDaVisita } from '../servidor/linkDoRelatorioDaVisita.funcao'

const enviar = noServidor<typeof import('../servidor/enviarRelatorioDaVisita.funcao')>('enviarRelatorioDaVisita', {
  refaz: 'caminho',
})
const link = noServidor<typeof import('../servidor/linkDoRelatorioDaVisita.funcao')>('linkDoRelatorioDaVisita')

interface RelatorioAEnviar {
  pdf: Blob
  execId: string
  postoId: string
}

/** A falha traz a frase do servidor, para quem chama a contar. */
export async function enviarRelatorioDaVisitaAoCliente({ pdf, execId, postoId }: RelatorioAEnviar) {
  // The three checks come before the upload, so a refused sending leaves no file behind.
  const uid = lerAtorAtual()?.uid
  if (!uid) throw new Error('Entre no sistema de novo para enviar o relatório.')
  if (!pdf.size) throw new Error('O PDF do relatório saiu vazio — tente de novo.')
  // A PDF of exactly the limit is refused too.
  if (pdf.size >= LIMITE_DO_PDF_DA_VISITA) throw new Error(textoDoPdfGrande(pdf.size))
  // The upload is awaited while the argument is being built, so the server is not called if it
  // fails.
  return enviar({ execId, postoId, caminho: await subirPdfParaEnvio(uid, pdf) })
}

/**
 * Having no link is an ordinary answer here: `link` is null and `motivo` may say why.
 * `linkValidoDaVisita` is the one that turns it into an error.
 */
export async function verLinkDaVisita(execId: string, postoId: string) {
  const {
    link: endereco = null,
    motivo = '',
    validoAte = null,
    quemAbre = null,
  } = await comFrase(
    link({ acao: 'ver', execId, postoId }),
    'Não consegui pegar o link agora — tente de novo em instantes.',
  )
  return { link: endereco, motivo, validoAte, quemAbre }
}

/** Só o endereço; sem um que ainda abra, a falha diz por quê. */
export async function linkValidoDaVisita(execId: string, postoId: string): Promise<string> {
  const { link: endereco, motivo } = await verLinkDaVisita(execId, postoId)
  if (!endereco) throw new Error(motivo || 'Não há link válido para esta visita.')
  return endereco
}

export async function desativarLinkDaVisita(execId: string, postoId: string): Promise<void> {
  await comFrase(link({ acao: 'revogar', execId, postoId }), 'Não consegui desativar o link agora — tente de novo.')
}

/**
 * One call both adds and removes a reader; without `remover` it adds.
 */
export const autorizarLeitorDaVisita = async (
  execId: string,
  postoId: string,
  email: string,
  remover = false,
): Promise<LeitoresDaVisita> => {
  const pedido = link({ acao: 'autorizar', execId, postoId, email, remover })
  const { autorizados = [], aindaAbre = false } = await comFrase(
    pedido,
    'Não consegui mudar quem pode abrir — tente de novo.',
  )
  return { autorizados, aindaAbre }
}
