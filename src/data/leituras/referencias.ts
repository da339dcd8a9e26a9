import { bancoDeDados, colecaoPorCaminho, documentoNovo, documentoPorCaminho } from '@nuvem/cliente/banco'
import type { ReferenciaDaColecao, ReferenciaDoDocumento } from '@nuvem/cliente/referencias'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { LugarDe } from '@nuvem/comum/colecoes'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { lerOrgIdAtual } from '@/sessao/ambiente'

/** No lugar do nome da coleção, nas leituras condicionais: não abre nada e responde vazio. */
export const semColecao = ''
export type SemColecao = typeof semColecao

// Sem ambiente, o caminho cairia nas coleções da raiz.
function ambienteLigado(): string {
  const orgId = lerOrgIdAtual()
  if (!orgId) throw new ErroDaNuvem('failed-precondition', 'Nenhum ambiente está aberto nesta página.')
  return orgId
}

/** A coleção no ambiente de agora: monta-se na hora de usar, nunca se guarda de antes. */
export const colecaoDoAmbiente = (colecao: string): ReferenciaDaColecao =>
  colecaoPorCaminho(bancoDeDados, caminhoDaColecao(ambienteLigado(), colecao))

export const docDoAmbiente = <Nome extends string, Id extends string = string>(
  colecao: Nome,
  id: Id,
): ReferenciaDoDocumento<LugarDe<Nome, Id>> =>
  documentoPorCaminho(bancoDeDados, caminhoDaColecao(ambienteLigado(), colecao), id)

/** Um documento novo, com o id feito neste aparelho: existe antes de haver sinal. */
export const novoDocumento = <Nome extends string>(colecao: Nome): ReferenciaDoDocumento<Nome> =>
  documentoNovo(colecaoDoAmbiente(colecao))
