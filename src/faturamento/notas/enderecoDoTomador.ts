import type { EnderecoFiscal } from '@/cadastro/tipos'
import { soDigitos } from '@/data/texto/basico'
import { municipioPorIbge, municipioPorNome } from '../fiscal/municipios'
import type { ServicosFiscais } from '../fiscal/tipos'
import type { EnderecoDoTomador } from './tipos'

type ComEndereco = { enderecoFiscal?: Partial<EnderecoFiscal> } | null | undefined

function partesDoEndereco(cliente: ComEndereco) {
  const endereco = cliente?.enderecoFiscal ?? {}
  const ler = (campo: keyof EnderecoFiscal) => String(endereco[campo] ?? '').trim()
  const cep = soDigitos(endereco.cep)
  return {
    cep: cep.length === 8 ? cep : '',
    logradouro: ler('logradouro'),
    complemento: ler('complemento'),
    numero: ler('numero'),
    bairro: ler('bairro'),
    cidade: ler('cidade'),
    uf: ler('uf'),
  }
}

/** Nada por escrever: se ainda assim a nota não o leva, o que falta é a cidade na tabela fiscal. */
export function enderecoEscrito(cliente: ComEndereco): boolean {
  const { complemento, ...necessarias } = partesDoEndereco(cliente)
  return Object.values(necessarias).every(Boolean)
}

/** Inteiro ou nenhum: o padrão nacional recusa o endereço pela metade. */
export function enderecoDoTomador(cliente: ComEndereco, config: ServicosFiscais): EnderecoDoTomador | null {
  const { cidade, uf, ...partes } = partesDoEndereco(cliente)
  const municipio =
    municipioPorIbge(config, cliente?.enderecoFiscal?.municipioIbge) ?? municipioPorNome(config, cidade, uf)
  if (!partes.cep || !partes.logradouro || !partes.numero || !partes.bairro || !municipio) return null
  return { ...partes, municipioIbge: municipio.ibge, uf: municipio.uf }
}
