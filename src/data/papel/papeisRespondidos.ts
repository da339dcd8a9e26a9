import type { Mes } from '../calendario/dias'
import { agoraEmISO } from '../calendario/fuso'

export const COLECAO_PAPEIS_RESPONDIDOS = 'papeis_respondidos'

/** Coleção `papeis_respondidos`: o papel inteiro que deu lugar a outro, com a resposta que a pessoa lhe deu. */
export interface PapelRespondido {
  id: string
  /** De onde saiu, e com que id. */
  colecao: 'contracheques' | 'documentos_publicados'
  documentoId: string
  funcionarioId: string
  empresaId: string
  hash: string
  ciencia: { em: unknown } | null
  guardadoEm: string
  daEmpresa: string | null
  daPessoa: string | null
}

/** Coleção `papeis_respondidos_resumos`: o mesmo sem o papel, que é o que pesa numa lista. */
export interface ResumoDoPapelRespondido extends PapelRespondido {
  tipo: string
  /** De um contracheque. */
  competencia?: Mes
  /** De um documento publicado: o mês, ou o dia em que as férias começam. */
  referencia?: string
}

export const CAMPOS_DO_RESUMO: readonly Exclude<keyof ResumoDoPapelRespondido, 'id'>[] = [
  'colecao',
  'documentoId',
  'funcionarioId',
  'empresaId',
  'hash',
  'ciencia',
  'guardadoEm',
  'daEmpresa',
  'daPessoa',
  'tipo',
  'competencia',
  'referencia',
]

/** Cada versão do mesmo papel tem o seu id. */
export const idDoPapelRespondido = (documentoId: string, hash: unknown): string =>
  `${documentoId}_${String(hash ?? '').slice(0, 12)}`

interface DeQuem {
  empresaId?: string | null
  funcionarioId?: string | null
}

/**
 * O papel que sai do seu lugar, como se guarda. Continua a ser de quem lia o original: um contracheque, da empresa que o pagou;
 * os outros, da empresa em que a pessoa está.
 */
export const papelParaGuardar = <P extends DeQuem>(
  colecao: PapelRespondido['colecao'],
  documentoId: string,
  papel: P,
) => ({
  ...papel,
  colecao,
  documentoId,
  guardadoEm: agoraEmISO(),
  daEmpresa: colecao === 'contracheques' ? papel.empresaId : null,
  daPessoa: colecao === 'contracheques' ? null : papel.funcionarioId,
})
