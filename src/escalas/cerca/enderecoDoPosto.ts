import type { PartesDoEndereco } from '@/data/endereco/endereco'
import { ufValida } from '@/data/endereco/ufs'
import type { EnderecoDoPosto } from '../tipos'

export type Sugestao = { label?: string; endereco?: string; partes?: Partial<PartesDoEndereco> | null }

const UM_CEP = /^(\d{5})-?(\d{3})$/
const UM_NUMERO = /^(?:\d+[a-z]?(?:[-/]\d+)?|s\/?n)$/i

const comHifen = (cep: string) => {
  const partes = UM_CEP.exec(cep.trim())
  return partes ? `${partes[1]}-${partes[2]}` : ''
}

function tirarMunicipioEUf(partes: string[]): { municipio: string; uf: string } {
  const ultima = partes.at(-1) ?? ''
  const juntos = /^(.+?)\s*-\s*([A-Z]{2})$/.exec(ultima)
  const uf = ufValida(juntos?.[2]) || ufValida(ultima)
  if (uf) partes.pop()
  return { municipio: (uf && juntos?.[1]) || '', uf }
}

function separarNumero(texto: string): { numero: string; bairro: string } {
  const [primeira = '', ...resto] = texto.split(' - ')
  return UM_NUMERO.test(primeira.trim())
    ? { numero: primeira.trim(), bairro: resto.join(' - ') }
    : { numero: '', bairro: texto }
}

/** Lê "Av. Brasil, 500 - Centro, Rio de Janeiro - RJ, 20000-000, Brasil", que é como os mapas escrevem. */
function lerEnderecoFormatado(texto: string): PartesDoEndereco {
  const partes = texto
    .trim()
    .replace(/,\s*bra[sz]il$/i, '')
    .split(',')
    .map(parte => parte.trim())
    .filter(Boolean)
  const cep = comHifen(partes.at(-1) ?? '')
  if (cep) partes.pop()
  const { municipio, uf } = tirarMunicipioEUf(partes)
  const [rua = '', segunda, terceira] = partes
  const { numero, bairro } = separarNumero(segunda ?? '')
  const [logradouro = '', ...bairroNaRua] = bairro ? [rua] : rua.split(' - ')
  return {
    logradouro,
    numero,
    bairro: bairro || bairroNaRua.join(' - '),
    cep,
    municipio: municipio || terceira || '',
    uf,
  }
}

/** O endereço do lugar a partir do que o mapa achou; o que ele não separou é lido do texto. */
export function enderecoDaSugestao(sugestao: Sugestao, origem: EnderecoDoPosto['origem']): EnderecoDoPosto {
  const formatado = (sugestao.label || sugestao.endereco || '').trim()
  const doTexto = lerEnderecoFormatado(formatado)
  const campo = (nome: keyof PartesDoEndereco) => sugestao.partes?.[nome]?.trim() || doTexto[nome]
  return {
    logradouro: campo('logradouro'),
    numero: campo('numero'),
    complemento: '',
    bairro: campo('bairro'),
    cep: comHifen(campo('cep')),
    municipio: campo('municipio'),
    uf: ufValida(campo('uf')),
    formatado,
    origem,
  }
}
