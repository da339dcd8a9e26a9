import type { EnderecoFiscal } from '@/cadastro/tipos'
import { soDigitos } from '@/data/texto/basico'
import { municipioPorIbge, municipioPorNome } from '../fiscal/municipios'
import type { ServicosFiscais } from '../fiscal/tipos'
import type { EnderecoDoTomador } from './tipos'

/** Inteiro ou nenhum: o padrão nacional recusa o endereço pela metade. */
export function enderecoDoTomador(
  cliente: { enderecoFiscal?: Partial<EnderecoFiscal> } | null | undefined,
  config: ServicosFiscais,
): EnderecoDoTomador | null {
  const endereco = cliente?.enderecoFiscal ?? {}
  const ler = (campo: keyof EnderecoFiscal) => String(endereco[campo] ?? '').trim()
  const cep = soDigitos(endereco.cep)
  const logradouro = ler('logradouro')
  const numero = ler('numero')
  const bairro = ler('bairro')
  const municipio =
    municipioPorIbge(config, endereco.municipioIbge) ?? municipioPorNome(config, endereco.cidade, endereco.uf)
  if (cep.length !== 8 || !logradouro || !numero || !bairro || !municipio) return null
  const { ibge: municipioIbge, uf } = municipio
  return { cep, logradouro, numero, complemento: ler('complemento'), bairro, municipioIbge, uf }
}
