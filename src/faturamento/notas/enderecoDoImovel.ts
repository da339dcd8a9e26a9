/*
 * Picks the address of the property where the service is done, taking the first complete one from
 * the contract and the posts.
 */
import { soDigitos } from '@/data/texto/basico'
import type { EnderecoDoContrato } from '../tipos'
import type { ContextoDaNota } from './montarRascunhoDaNota'
import type { EnderecoDoImovel } from './tipos'

/**
 * Complete means an eight-digit CEP, street, number and district; `complemento` may be empty.
 */
function seCompleto(endereco: EnderecoDoContrato | null | undefined): EnderecoDoImovel | null {
  const ler = (campo: keyof EnderecoDoContrato) => String(endereco?.[campo] ?? '').trim()
  const cep = soDigitos(ler('cep'))
  const logradouro = ler('logradouro')
  const numero = ler('numero')
  const bairro = ler('bairro')
  return cep.length === 8 && logradouro && numero && bairro
    ? { cep, logradouro, numero, complemento: ler('complemento'), bairro }
    : null
}

/** O do posto da fatura; sem ele na fatura, o primeiro completo do contrato, que fatura todos numa nota só. */
export function enderecoDoImovel({
  fatura,
  contrato,
  posto,
  postos = [],
}: Pick<ContextoDaNota, 'fatura' | 'contrato' | 'posto' | 'postos'>): EnderecoDoImovel | null {
  const enderecos = contrato?.enderecos ?? []
  // The order is the priority: contract addresses of this post, then the other contract addresses,
  // then those of the posts. The middle group is skipped when the invoice names a post that was
  // found.
  const candidatos = [
    ...enderecos.filter(({ postoId }) => posto && postoId === posto.id),
    ...(fatura.postoId && posto ? [] : enderecos),
    ...[posto, ...postos].map(um => um?.endereco),
  ]
  return candidatos.map(seCompleto).find(Boolean) ?? null
}
