import { enderecoPublicoDoSistema } from '@/sessao/ajustes'
import type { Proposta } from '../propostas/tipos'

/** Da página em que o cliente lê e aceita; a da apresentação, que ela mostra num quadro, é do servidor. */
const ROTA_DA_PROPOSTA = '/proposta/:orgId/:propostaId/:token'
export const ROTA_DA_APRESENTACAO = '/pa/:orgId/:propostaId/:token'

const preencher = (rota: string, ...partes: string[]): string =>
  rota.replace(/:\w+/g, () => encodeURIComponent(partes.shift() ?? ''))

export const caminhoDaApresentacao = (orgId: string, propostaId: string, token: string): string =>
  preencher(ROTA_DA_APRESENTACAO, orgId, propostaId, token)

/** O endereço que se manda ao cliente; vazio enquanto a proposta não foi enviada. */
export const enderecoDaProposta = (
  orgId: string,
  { id, tokenPublico }: Pick<Proposta, 'id' | 'tokenPublico'>,
): string =>
  tokenPublico ? `${enderecoPublicoDoSistema()}${preencher(ROTA_DA_PROPOSTA, orgId, id, tokenPublico)}` : ''
