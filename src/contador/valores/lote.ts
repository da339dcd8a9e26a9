/*
 * Holds the rules for a batch's identity and content that need no database: how ids are built and
 * recognised, which defaults a draft starts with, and how a batch item becomes a published value.
 * Ids of baselines and undo batches are derived from what they refer to, so they can be recomputed
 * without a lookup. Undo requests are built on the same draft defaults as other batches.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import type { MarcaDaCentral } from '@/data/contador/marcaDaCentral'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import type { ItemDoLote, LoteDoContador, MudancaDesdeAImportacao } from './tipos'

export const MAXIMO_DE_LINHAS_DE_BASE = 50
export const MINIMO_DO_MOTIVO = 15

/**
 * With an empty `numero` this gives the bare prefix, which `eLoteDaLinhaDeBase` uses to cut the
 * number out of an id.
 */
export const idDaLinhaDeBase = (empresaId: string, numero: number | ''): string =>
  `linha-de-base__${empresaId}__${numero}`

export function eLoteDaLinhaDeBase(id: string, lote: { origem?: unknown; empresaId?: unknown } | null): boolean {
  if (lote?.origem !== 'linha_de_base' || typeof lote.empresaId !== 'string' || !lote.empresaId) return false
  const comeco = idDaLinhaDeBase(lote.empresaId, '')
  const numero = id.slice(comeco.length)
  // Numbers run from 1 to 50 without leading zeros: "7" passes, while "07", "0" and "51" don't, so
  // one number can't have two valid ids.
  return id.startsWith(comeco) && /^[1-9]\d{0,3}$/.test(numero) && Number(numero) <= MAXIMO_DE_LINHAS_DE_BASE
}

/** Só a primeira linha de base liga a trava: numa Central religada ela volta por si, quando nada difere do publicado. */
export const ligaATrava = ({ origem }: Pick<LoteDoContador, 'origem'>, marca: Pick<MarcaDaCentral, 'linhaDeBaseEm'>) =>
  origem === 'linha_de_base' && !marca.linhaDeBaseEm

/** O administrador diz que viu a mudança por esta chave: se o campo mudar outra vez, ela já não serve. */
export const chaveDaMudanca = ({
  colecao,
  docId,
  campo,
  agora,
}: Pick<MudancaDesdeAImportacao, 'colecao' | 'docId' | 'campo' | 'agora'>): string =>
  `${colecao}/${docId}/${campo}=${JSON.stringify(agora ?? null)}`

type DoLote = Pick<LoteDoContador, 'empresaId' | 'titulo'> & Partial<Omit<LoteDoContador, 'id'>>

/**
 * `campos` is spread last and wins over the defaults, which is how an undo sets its own `origem`.
 * A field passed explicitly as undefined would erase its default as well.
 */
export function novoRascunho(campos: DoLote, uid: string, agora: string): Omit<LoteDoContador, 'id'> {
  return {
    justificativa: null,
    situacao: 'rascunho',
    origem: 'manual',
    solicitacaoId: null,
    autorUid: uid,
    criadoEm: agora,
    atualizadoPorUid: uid,
    atualizadoEm: agora,
    ...campos,
  }
}

/**
 * One batch has one undo id, so asking twice points to the same document instead of making a
 * second undo.
 */
export const idDoDesfazer = (loteId: string): string => `desfazer__${loteId}`

export function pedidoDeDesfazer({ id, empresaId, titulo }: LoteDoContador, uid: string): LoteDoContador {
  const campos = { empresaId, titulo: `Desfazer: ${titulo}`, desfazLoteId: id, enviadoPorUid: uid }
  return { id: idDoDesfazer(id), ...novoRascunho({ ...campos, origem: 'desfazer' }, uid, agoraEmISO()) }
}

export function valorDoItem(item: ItemDoLote, lote: LoteDoContador, seq: number, publicadoEm: string): ValorDoContador {
  const { empresaId, chave, dimensoes, escopo, valor, unidade, vigencia, fonte } = item
  // A baseline item the accountant justified counts as a decision of theirs and is published as
  // manual. That matters at the next import, which takes up inherited values again but leaves
  // decisions alone.
  const herdado = lote.origem === 'linha_de_base' && !item.justificativa
  return {
    id: `${seq}__${item.id}`,
    empresaId,
    chave,
    dimensoes,
    escopo,
    valor,
    unidade,
    vigencia,
    fonte,
    situacao: 'publicado',
    loteId: lote.id,
    seq,
    origem: herdado ? 'herdado' : 'manual',
    justificativa: herdado ? null : (item.justificativa ?? lote.justificativa),
    publicadoPorUid: lote.enviadoPorUid ?? lote.autorUid,
    publicadoEm,
  }
}
