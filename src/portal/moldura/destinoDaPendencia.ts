/*
 * Turns a pending item into the portal path that opens it. Signing and returned requests are
 * settled first, then destinations other than "pedir"; what is left is matched to a kind of
 * request that would resolve it, with the query that fills it in.
 */
import type { Dia } from '@/data/calendario/dias'

export interface PendenciaDoPortal {
  id?: string
  tipo: string
  titulo: string
  destino: string
  documentoId?: string | null
  /** O único dia de que ela fala. */
  dia?: Dia
}

/**
 * The hyphen is part of the match: "DOC-X" passes, "DOCUMENTO" does not.
 */
const DE_DOCUMENTO = /^(CNV|RECIC|ASO|DOC|DEP|ESCOLA|END|VT)-/
const TROCA = 'trocar:'

const comId = (tela: string, id: string | null | undefined) => (id ? `${tela}/${encodeURIComponent(id)}` : tela)

function pedidoQueResolve({
  id = '',
  tipo,
  titulo,
  dia,
}: PendenciaDoPortal): [especie: string, pergunta: string] | null {
  // An id "trocar:luva 1" gives "?material=luva%201"; without the prefix the request opens with no
  // material.
  if (tipo === 'EPI-TROCAR')
    return ['uniforme_troca', id.startsWith(TROCA) ? `?material=${encodeURIComponent(id.slice(TROCA.length))}` : '']
  if (tipo === 'PONTO-FALTA') return ['ponto_esquecido', dia ? `?dia=${dia}` : '']
  if (DE_DOCUMENTO.test(tipo)) return ['duvida', `?assunto=documento&sobre=${encodeURIComponent(titulo)}`]
  return null
}

/** O caminho que uma pendência do início abre. Sem saber que pedidos estão abertos à pessoa, conta com todos. */
export function destinoDaPendencia(pendencia: PendenciaDoPortal, abertos?: ReadonlySet<string> | null): string {
  const { tipo, destino, documentoId } = pendencia
  // The whole id is encoded, so documentoId "a1" gives "documentos/assinar%3Aa1".
  if (tipo === 'ASSINAR' && documentoId) return comId('documentos', `assinar:${documentoId}`)
  if (tipo === 'PEDIDO-DEVOLVIDO' && documentoId) return comId('pedidos', documentoId)
  if (destino !== 'pedir') return comId(destino, documentoId)
  const resolve = pedidoQueResolve(pendencia)
  if (!resolve) return 'pedir'
  const [especie, pergunta] = resolve
  return !abertos || abertos.has(especie) ? `pedir/${especie}${pergunta}` : 'ajuda'
}
