import type { LinkDaImplantacao } from './colecoes'
import { type AreaDaImplantacao, areasDaImplantacao } from './tipos'

/** O token vem a seguir. */
export const PAGINA_DA_IMPLANTACAO = '/implantacao'

export type SituacaoDoLink = 'ativo' | 'vencido' | 'revogado'

export const situacaoDoLink = (
  { valeAte, revogadoEm }: Pick<LinkDaImplantacao, 'valeAte' | 'revogadoEm'>,
  agora: string,
): SituacaoDoLink => (revogadoEm ? 'revogado' : valeAte <= agora ? 'vencido' : 'ativo')

export const areasDoLink = ({ setor }: Pick<LinkDaImplantacao, 'setor'>): AreaDaImplantacao[] =>
  areasDaImplantacao.flatMap(({ id }) => (setor === 'unificado' || setor === id ? id : []))

/** Quem pode abrir as áreas com CPF ou dinheiro. Pergunta-se de novo a cada abertura: a lista muda. */
export function podeReceberCodigo(
  { responsavel, acessoDoCodigo: { modo, emails } }: Pick<LinkDaImplantacao, 'responsavel' | 'acessoDoCodigo'>,
  email: string,
): boolean {
  const pedido = email.trim().toLowerCase()
  return pedido !== '' && (modo === 'qualquer' || responsavel?.email === pedido || emails.includes(pedido))
}
