import { iguais } from '@nuvem/comum/consulta'
import type { Registro, Transacao } from '@nuvem/servidor/banco'
import { paraMs } from '@/data/calendario/fuso'
import {
  COLECAO_PAPEIS_RESPONDIDOS,
  idDoPapelRespondido,
  type PapelRespondido,
  papelParaGuardar,
} from '@/data/papel/papeisRespondidos'

interface PapelComCiencia {
  empresaId: string
  funcionarioId: string
  hash: string
  ciencia: { em: unknown } | null
}

/** Guarda inteiro um papel que deixa o seu lugar. O que volta igual e tem outra resposta não apaga a de antes. */
export async function guardarPapelRespondido(
  t: Transacao,
  raiz: string,
  colecao: PapelRespondido['colecao'],
  { id, ...papel }: Registro<PapelComCiencia>,
): Promise<string> {
  const doPapel = idDoPapelRespondido(id, papel.hash)
  const guardado = await t.ler<PapelRespondido>(`${raiz}/${COLECAO_PAPEIS_RESPONDIDOS}/${doPapel}`)
  const temOutra = guardado?.ciencia && !iguais(guardado.ciencia, papel.ciencia)
  const idGuardado = temOutra ? `${doPapel}_${paraMs(papel.ciencia?.em) ?? 0}` : doPapel
  t.gravar(`${raiz}/${COLECAO_PAPEIS_RESPONDIDOS}/${idGuardado}`, papelParaGuardar(colecao, id, papel))
  return idGuardado
}
