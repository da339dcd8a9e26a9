import { horaDoServidor } from '@nuvem/cliente/banco'
import { agoraEmISO, paraMs } from '@/data/calendario/fuso'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { gravarEmLote } from '@/data/gravacao/lote'
import { sha256Hex } from '@/data/texto/sha256'
import {
  COLECAO_DOCUMENTOS_PUBLICADOS,
  COLECAO_RESPOSTAS_ANTERIORES,
  type DocumentoAPublicar,
  type DocumentoPublicado,
  idDoDocumentoPublicado,
  marcarLogoDaEmpresa,
  montarDocumentoPublicado,
  planejarPublicacao,
} from './publicado'

interface PapelParaOPortal extends Omit<DocumentoAPublicar, 'id' | 'hash'> {
  logoDataUrl?: string | null
  publicadoPor: string
  /** As outras em que a pessoa esteve: a transferência que se soube tarde não põe no portal um segundo papel do mesmo mês. */
  outrasEmpresas?: readonly string[]
}

export type Publicacao = 'publicado' | 'igual'

const semHtml = ({ html: _, ...resposta }: DocumentoPublicado) => resposta

/** Não mexe no papel, nem na resposta. */
export const guardarRetratos = (retratos: readonly { id: string; retrato: string }[]): Promise<void> =>
  gravarEmLote(
    retratos.map(({ id, retrato }) => ({
      name: COLECAO_DOCUMENTOS_PUBLICADOS,
      id,
      data: { retrato },
      atualizar: true,
      semLog: true,
    })),
  )

/** Põe um papel no portal da pessoa. A resposta que o papel de antes tinha fica guardada à parte. */
export async function publicarNoPortal(pedido: PapelParaOPortal): Promise<Publicacao> {
  const { logoDataUrl, publicadoPor, outrasEmpresas = [], ...papel } = pedido
  const html = marcarLogoDaEmpresa(papel.html, logoDataUrl)
  const ler = async (id: string) =>
    (await lerDocumentoAtual(COLECAO_DOCUMENTOS_PUBLICADOS, id)) as DocumentoPublicado | null
  const idNa = (empresaId: string) =>
    idDoDocumentoPublicado(papel.tipo, empresaId, papel.referencia, papel.funcionarioId)
  let id = idNa(papel.empresaId)
  let guardado = await ler(id)
  for (const empresaId of outrasEmpresas) {
    if (guardado) break
    // O que quem publica não alcança é como se não existisse.
    guardado = await ler(idNa(empresaId)).catch(() => null)
    if (guardado) id = idNa(empresaId)
  }
  const documento: DocumentoAPublicar = { ...papel, html, hash: await sha256Hex(html), id }
  const plano = planejarPublicacao([documento], new Map(guardado ? [[documento.id, guardado]] : []))
  if (plano.grandes.length) throw new Error('O papel ficou grande demais para o portal. Use uma logo menor.')
  if (!plano.publicar.length) {
    const { retrato } = papel
    // O papel diz o mesmo, e a resposta que tem continua a valer para o ponto de agora.
    if (retrato && guardado?.retrato !== retrato) await guardarRetratos([{ id: documento.id, retrato }])
    return 'igual'
  }
  await gravarEmLote([
    {
      name: COLECAO_DOCUMENTOS_PUBLICADOS,
      id: documento.id,
      data: montarDocumentoPublicado(documento, publicadoPor, horaDoServidor()),
      substituir: true,
      criar: true,
      semLog: true,
    },
    ...(guardado?.ciencia
      ? [
          {
            name: COLECAO_RESPOSTAS_ANTERIORES,
            id: `${documento.id}_${guardado.hash.slice(0, 12)}_${paraMs(guardado.ciencia.em) ?? 0}`,
            data: {
              ...semHtml(guardado),
              documentoId: documento.id,
              motivo: 'republicado',
              substituidoEm: agoraEmISO(),
              substituidoPor: publicadoPor,
            },
            criar: true,
            semLog: true,
          },
        ]
      : []),
  ]).catch(async falha => {
    // A pessoa respondeu entre a leitura e a gravação: a resposta dela também se guarda.
    if (guardado?.ciencia || !(await ler(id))?.ciencia) throw falha
    await publicarNoPortal(pedido)
  })
  return 'publicado'
}
