import { horaDoServidor, onde } from '@nuvem/cliente/banco'
import { agoraEmISO, paraMs } from '@/data/calendario/fuso'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { lerUmaVez } from '@/data/leituras/umaVez'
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
}

export type Publicacao = 'publicado' | 'igual'

type Guardado = DocumentoPublicado & { id: string }

const semHtml = ({ html: _, id: __, ...resposta }: Guardado) => resposta

/** Seja qual for a empresa: a transferência que se soube tarde, ou se desfez, não põe no portal um segundo papel do mesmo. */
async function lerOQueEsta({ funcionarioId, tipo, referencia }: PapelParaOPortal) {
  const [guardado] = await lerUmaVez<Guardado>(
    COLECAO_DOCUMENTOS_PUBLICADOS,
    onde('funcionarioId', '==', funcionarioId),
    onde('referencia', '==', referencia),
    onde('tipo', '==', tipo),
  )
  return guardado
}

/** Não mexe no papel, nem na resposta. */
export const guardarRetratos = (retratos: readonly { id: string; retrato: string }[]): Promise<void> =>
  gravarEmLote(
    retratos.map(
      ({ id, retrato }): ItemDoLote<typeof COLECAO_DOCUMENTOS_PUBLICADOS> => ({
        name: COLECAO_DOCUMENTOS_PUBLICADOS,
        id,
        data: { retrato },
        atualizar: true,
        semLog: true,
      }),
    ),
  )

/** Põe um papel no portal da pessoa. A resposta que o papel de antes tinha fica guardada à parte. */
export async function publicarNoPortal(pedido: PapelParaOPortal): Promise<Publicacao> {
  const { logoDataUrl, publicadoPor, ...papel } = pedido
  const html = marcarLogoDaEmpresa(papel.html, logoDataUrl)
  const guardado = await lerOQueEsta(pedido)
  const id = guardado?.id ?? idDoDocumentoPublicado(papel.tipo, papel.empresaId, papel.referencia, papel.funcionarioId)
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
          } satisfies ItemDoLote<typeof COLECAO_RESPOSTAS_ANTERIORES>,
        ]
      : []),
  ]).catch(async falha => {
    // A pessoa respondeu entre a leitura e a gravação: a resposta dela também se guarda.
    if (guardado?.ciencia || !(await lerOQueEsta(pedido))?.ciencia) throw falha
    await publicarNoPortal(pedido)
  })
  return 'publicado'
}
