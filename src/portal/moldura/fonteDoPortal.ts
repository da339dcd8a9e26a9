/*
 * Builds the object through which the portal reads and writes, bound to one signed-in person. Some
 * methods call server functions, while others read or update database documents directly. The two
 * identities are not interchangeable: uid signs acknowledgements and names the adhesion document,
 * while funcionarioId selects the person's records in queries. Failures are not caught here, so
 * callers receive the rejected promise.
 */
import {
  atualizarDocumento,
  consulta,
  criarDocumento,
  horaDoServidor,
  lerConsulta,
  lerDocumento,
  onde,
} from '@nuvem/cliente/banco'
import { autenticacao } from '@nuvem/cliente/contas'
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Funcao } from '@nuvem/servidor/funcoes/funcao'
import { VERSAO_DO_TERMO_DE_ADESAO } from '@/comunicacao/publicados/adesao'
import type { CienciaDoDocumento, DocumentoPublicado } from '@/comunicacao/publicados/publicado'
import { MAXIMO_DA_RESSALVA, type RespostaDoPublicado } from '@/comunicacao/publicados/respostas'
import type { Mes } from '@/data/calendario/dias'
import { colecaoDoAmbiente, docDoAmbiente } from '@/data/leituras/referencias'
import type { Contracheque, MarcaDoPortal } from '@/folha/contracheques/contracheque'
import type { AcaoDoPortal, RespostaDoPortalMeu } from '../meu/tipos'
import { doMaisNovo, type ItemPublicado, itemDoContracheque, itemDoDocumento } from './itemPublicado'

/**
 * In milliseconds, so 45 seconds, shared by both server functions below.
 */
const PRAZO_DAS_CHAMADAS_DO_PORTAL = 45_000

export type DocumentoDoPortal = DocumentoPublicado & { id: string }
export type PedidoAoPortal = { acao: string } & Record<string, unknown>

const prazoMs = PRAZO_DAS_CHAMADAS_DO_PORTAL
/**
 * The import inside typeof is type-only: it gives the call its argument and result types without
 * bringing the server module into the client.
 */
const chamarMeu = noServidor<typeof import('../meu/servidor/portalMeu.funcao')>('portalMeu', { prazoMs })
const chamarPedido = noServidor<{ default: Funcao<PedidoAoPortal, unknown> }>('portalPedido', { prazoMs })

async function lerPorId<T extends object>(colecao: string, id: string): Promise<(T & { id: string }) | null> {
  const retrato = await lerDocumento(docDoAmbiente(colecao, id))
  const dados = retrato.data<T>()
  // A document without data becomes null instead of an error. The id is spread last, so the
  // document's own key wins over any id field stored inside it.
  return dados ? { ...dados, id } : null
}

/**
 * Finds records by their funcionarioId field, not by document key, and returns an empty list when
 * none match.
 */
async function daPessoa<T extends object>(colecao: string, funcionarioId: string): Promise<(T & { id: string })[]> {
  const { docs } = await lerConsulta(consulta(colecaoDoAmbiente(colecao), onde('funcionarioId', '==', funcionarioId)))
  return docs.map(doc => ({ ...doc.data<T>(), id: doc.id }))
}

/** Por onde passa tudo o que o colaborador lê e grava no portal. */
export function fonteDoPortal({ uid, funcionarioId }: { uid: string; funcionarioId: string }) {
  // The common part of every acknowledgement: who, when and which content. The time comes from
  // horaDoServidor rather than the device's clock, and hash is the one of the document the caller
  // passes in.
  const ciencia = (hash: string) => ({ uid, em: horaDoServidor(), hash })
  return {
    // A null or missing mes is left out of the request altogether, rather than sent as an empty
    // field.
    ler: (acao: AcaoDoPortal, mes?: Mes | null): Promise<RespostaDoPortalMeu> =>
      chamarMeu(mes ? { acao, mes } : { acao }),
    renovar: async (): Promise<void> => {
      await autenticacao().token(true)
    },
    // The Resposta type is a cast chosen by the caller; nothing checks the reply against it at run
    // time.
    pedir: <Resposta = unknown>(pedido: PedidoAoPortal) => chamarPedido(pedido) as Promise<Resposta>,
    verAnexo: <Resposta = unknown>(id: string, anexoId: string) =>
      chamarPedido({ acao: 'verAnexo', id, anexoId }) as Promise<Resposta>,

    contracheque: (id: string) => lerPorId<Contracheque>('contracheques', id),
    papel: (id: string): Promise<DocumentoDoPortal | null> => lerPorId<DocumentoPublicado>('documentos_publicados', id),
    // Without an empresaId it resolves to null and reads nothing.
    marca: async (empresaId: string | null | undefined) =>
      empresaId ? lerPorId<MarcaDoPortal>('portal_marcas', empresaId) : null,

    registrarAbertura: (colecao: ItemPublicado['colecao'], id: string): Promise<void> =>
      atualizarDocumento(docDoAmbiente(colecao, id), { abertoEm: horaDoServidor() }),
    darCiencia: ({ id, hash }: Pick<Contracheque, 'id' | 'hash'>): Promise<void> =>
      atualizarDocumento(docDoAmbiente('contracheques', id), { ciencia: ciencia(hash) }),
    // Any answer other than "concordo" also stores a ressalva, trimmed first and then cut to
    // MAXIMO_DA_RESSALVA, so outer spaces do not use up the limit. For "concordo" the spread adds
    // nothing and the field is absent, even if text was passed.
    responder: (
      { id, hash }: Pick<DocumentoDoPortal, 'id' | 'hash'>,
      resposta: NonNullable<CienciaDoDocumento['resposta']>,
      ressalva: string,
    ): Promise<void> =>
      atualizarDocumento(docDoAmbiente('documentos_publicados', id), {
        ciencia: {
          ...ciencia(hash),
          resposta,
          ...(resposta !== 'concordo' && { ressalva: ressalva.trim().slice(0, MAXIMO_DA_RESSALVA) }),
        },
      }),

    // The document's existence is the answer; its fields are not looked at. It must use the same
    // key as aderir, which is the uid.
    aderiu: async (): Promise<boolean> => (await lerDocumento(docDoAmbiente('contracheques_adesao', uid))).exists(),
    aderir: (): Promise<void> =>
      criarDocumento(docDoAmbiente('contracheques_adesao', uid), {
        uid,
        em: horaDoServidor(),
        versao: VERSAO_DO_TERMO_DE_ADESAO,
        funcionarioId,
      }),

    /** A lista sem passar pela função do servidor; sem os papéis, que pesam. */
    publicadosDireto: async (): Promise<ItemPublicado[]> => {
      // Both queries start together, and if either fails the whole list fails, so a partial list
      // is never returned. The second one reads the answers collection, not the published
      // documents themselves.
      const [contracheques, documentos] = await Promise.all([
        daPessoa<Contracheque>('contracheques', funcionarioId),
        daPessoa<RespostaDoPublicado>('respostas_dos_publicados', funcionarioId),
      ])
      return doMaisNovo([...contracheques.map(itemDoContracheque), ...documentos.map(itemDoDocumento)])
    },
  }
}

/**
 * Derived from the function, so a method added or changed above reaches the portal context's type
 * by itself.
 */
export type FonteDoPortal = ReturnType<typeof fonteDoPortal>
