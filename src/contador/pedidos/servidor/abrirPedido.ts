/*
 * Puts a new adjustment request and its trail entry into the batch received, so both are saved
 * together. Nothing is stored until the caller writes that batch, although the new id is already
 * returned.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { Lote } from '@nuvem/servidor/banco'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { Ator } from '@/sessao/permissoes/ator'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { SOLICITACOES, type SolicitacaoDeAjuste } from '../solicitacao'

type Pedido = Pick<SolicitacaoDeAjuste, 'chave' | 'rotulo' | 'tela' | 'valorSugerido' | 'motivo'>

/** O pedido ao contador, já conferido, em nome de quem o faz. */
export function abrirPedido(
  lote: Lote,
  ator: Ator,
  { id: empresaId, nome: empresaNome }: Pick<Empresa, 'id' | 'nome'>,
  pedido: Pedido,
): string {
  const solicitacaoId = novoId()
  const criadaEm = agoraEmISO()
  // The id is left out of the data because it is the last part of the path. `criadaEm` is computed
  // once so that the request and its first message carry the same instant.
  lote.criar(`orgs/${ator.orgId}/${SOLICITACOES}/${solicitacaoId}`, {
    ...pedido,
    empresaId,
    empresaNome,
    criadaEm,
    situacao: 'aberta',
    pedidoPorUid: ator.uid,
    pedidoPorNome: ator.nome,
    conversa: [{ de: 'quem_pediu', nome: ator.nome, em: criadaEm, texto: pedido.motivo }],
  } satisfies Omit<SolicitacaoDeAjuste, 'id'>)
  anotarNaCentral(lote, ator, { acao: 'pedir-ajuste', empresaId, alvo: pedido.rotulo, porque: pedido.motivo })
  return solicitacaoId
}
