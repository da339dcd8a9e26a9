import { soDigitos } from '@/data/texto/basico'
import type { Posto } from '@/escalas/tipos'
import type { Contrato, EnderecoDoContrato } from '../tipos'
import type { EnderecoDoImovel } from './tipos'

function seCompleto(endereco: EnderecoDoContrato | undefined): EnderecoDoImovel | null {
  const ler = (campo: keyof EnderecoDoContrato) => String(endereco?.[campo] ?? '').trim()
  const cep = soDigitos(ler('cep'))
  const logradouro = ler('logradouro')
  const numero = ler('numero')
  const bairro = ler('bairro')
  return cep.length === 8 && logradouro && numero && bairro
    ? { cep, logradouro, numero, complemento: ler('complemento'), bairro }
    : null
}

/** O do posto da fatura; sem posto, o primeiro endereço completo do contrato, que fatura todos numa nota só. */
export function enderecoDoImovel(
  contrato: Contrato | null | undefined,
  posto: Posto | null | undefined,
): EnderecoDoImovel | null {
  const enderecos = contrato?.enderecos ?? []
  const doPosto = enderecos.filter(({ postoId }) => posto && postoId === posto.id)
  const candidatos = posto ? [...doPosto, posto.endereco ?? undefined] : enderecos
  return candidatos.map(seCompleto).find(Boolean) ?? null
}
