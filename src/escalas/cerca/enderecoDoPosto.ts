/*
 * Turns addresses from maps, stored records and contracts into one common shape, and back into a
 * single display line. Map suggestions combine the parts already separated with those parsed from
 * the formatted text. Stored values, whether old plain strings or objects, pass through
 * normalizarEnderecoDoPosto before being displayed. enderecosDoContrato builds on that line to
 * list where a contract is served, preferring what the contract writes over what the post holds.
 */
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { PartesDoEndereco } from '@/data/endereco/endereco'
import { ufValida } from '@/data/endereco/ufs'
import { soDigitos } from '@/data/texto/basico'
import type { Contrato } from '@/faturamento/tipos'
import type { EnderecoDoPosto, Posto } from '../tipos'

export type Sugestao = { label?: string; endereco?: string; partes?: Partial<PartesDoEndereco> | null }

const UM_CEP = /^(\d{5})-?(\d{3})$/
/**
 * Accepts forms such as 500, 12a, 10-12, 10/2, s/n and sn; "Km 30" does not match and is therefore
 * read as a district.
 */
const UM_NUMERO = /^(?:\d+[a-z]?(?:[-/]\d+)?|s\/?n)$/i

/**
 * Returns an empty string for anything but eight digits with an optional hyphen, so it also tells
 * whether a piece is a CEP at all.
 */
const comHifen = (cep: string) => {
  const partes = UM_CEP.exec(cep.trim())
  return partes ? `${partes[1]}-${partes[2]}` : ''
}

/**
 * Removes the last piece from the caller's array when it holds a valid state. "Rio de Janeiro -
 * RJ" gives both values; a bare "SP" gives only the state, and the municipality is then taken from
 * the third piece.
 */
function tirarMunicipioEUf(partes: string[]): { municipio: string; uf: string } {
  const ultima = partes.at(-1) ?? ''
  const juntos = /^(.+?)\s*-\s*([A-Z]{2})$/.exec(ultima)
  const uf = ufValida(juntos?.[2]) || ufValida(ultima)
  if (uf) partes.pop()
  return { municipio: (uf && juntos?.[1]) || '', uf }
}

/**
 * "500 - Centro" splits into number and district. When the first part is not a number, the whole
 * text is the district.
 */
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
  // The CEP has to leave the list first, because tirarMunicipioEUf looks only at the last piece.
  if (cep) partes.pop()
  const { municipio, uf } = tirarMunicipioEUf(partes)
  const [rua = '', segunda, terceira] = partes
  const { numero, bairro } = separarNumero(segunda ?? '')
  // The street is split only when the second piece gave no district: "Rodovia BR-101 - Km 30"
  // becomes the street "Rodovia BR-101" and the district "Km 30". The hyphen without spaces stays.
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
  // A blank part falls back to the text, but a filled one wins even if the validation below then
  // empties it.
  const campo = (nome: keyof PartesDoEndereco) => sugestao.partes?.[nome]?.trim() || doTexto[nome]
  return {
    logradouro: campo('logradouro'),
    numero: campo('numero'),
    complemento: '',
    bairro: campo('bairro'),
    cep: comHifen(soDigitos(campo('cep'))),
    municipio: campo('municipio'),
    uf: ufValida(campo('uf')),
    formatado,
    origem,
  }
}

/**
 * Its keys also serve as the list of fields that normalizarEnderecoDoPosto copies.
 */
export const ENDERECO_VAZIO: Readonly<EnderecoDoPosto> = enderecoDaSugestao({}, 'digitado')

const ORIGENS: readonly unknown[] = ['mapa', 'digitado', 'sugerido']

/** Os postos mais antigos guardam o endereço num texto só. */
export function normalizarEnderecoDoPosto(guardado: unknown): EnderecoDoPosto | null {
  if (typeof guardado === 'string') {
    const formatado = guardado.trim()
    // The parser splits on " - ", so the long dash is swapped just for reading; formatado keeps
    // the text as stored.
    const lido = enderecoDaSugestao({ label: formatado.replaceAll(' — ', ' - ') }, 'digitado')
    // When no street can be read, as in the text "SP", the whole text becomes the street so that
    // the address still counts as filled. Blank text gives null.
    return formatado ? { ...lido, logradouro: lido.logradouro || formatado, formatado } : null
  }
  if (!guardado || typeof guardado !== 'object' || Array.isArray(guardado)) return null
  const campos = guardado as Record<string, unknown>
  // Missing fields become empty strings, other values become trimmed text, and keys outside the
  // address shape are left out.
  const textos = Object.keys(ENDERECO_VAZIO).map(campo => [campo, String(campos[campo] ?? '').trim()])
  return { ...Object.fromEntries(textos), origem: ORIGENS.includes(campos.origem) ? campos.origem : 'digitado' }
}

export const temLogradouro = (endereco: { logradouro?: string } | null | undefined): boolean =>
  !!endereco?.logradouro?.trim()

/**
 * Empty pieces are dropped first, so a missing number or district leaves no stray separator.
 */
const juntar = (separador: string, ...partes: string[]) => partes.filter(Boolean).join(separador)

export function enderecoDoPostoEmLinha(guardado: unknown): string {
  const endereco = normalizarEnderecoDoPosto(guardado)
  if (!endereco?.logradouro) return ''
  const { logradouro, numero, complemento, bairro, municipio, uf, cep } = endereco
  const resto = juntar(' · ', complemento, bairro, juntar('/', municipio, uf), cep)
  return juntar(' — ', juntar(', ', logradouro, numero), resto)
}

export interface EnderecoDeServico {
  postoId: string
  rotulo: string
  endereco: string
  /**
   * Empty when neither the contract line nor the post has an address with a street.
   */
  fonte: 'contrato' | 'posto' | ''
  /** Foi o mapa que o sugeriu, e ninguém o confirmou. */
  aConferir: boolean
}

function enderecoPeloPosto(posto: Posto | undefined): Omit<EnderecoDeServico, 'postoId' | 'rotulo'> {
  const endereco = enderecoDoPostoEmLinha(posto?.endereco)
  return { endereco, fonte: endereco ? 'posto' : '', aConferir: !!endereco && posto?.endereco?.origem === 'sugerido' }
}

/** Onde o contrato é cumprido: os lugares que ele cita, e depois os postos ligados a ele que não citou. */
export function enderecosDoContrato(
  contrato: Pick<Contrato, 'id' | 'enderecos'> | null | undefined,
  postos: readonly Posto[],
): EnderecoDeServico[] {
  if (!contrato) return []
  // A line without a street still counts if it names a post, whose own address can then fill it.
  const linhas = (contrato.enderecos ?? []).filter(linha => temLogradouro(linha) || linha.postoId)
  const citados = linhas.map((linha): EnderecoDeServico => {
    const posto = postos.find(({ id }) => id === linha.postoId)
    // Contract lines keep the municipality in cidade, a key the normalisation would drop, hence
    // the mapping.
    const endereco = enderecoDoPostoEmLinha({ ...linha, municipio: linha.cidade })
    return {
      postoId: linha.postoId ?? '',
      rotulo: linha.apelido || linha.postoNome || posto?.nome || '',
      ...(endereco ? { endereco, fonte: 'contrato', aConferir: false } : enderecoPeloPosto(posto)),
    }
  })
  // A post already cited is not repeated. Only these extra posts must be active; a cited one is
  // listed whatever its situation.
  const outros = postos
    .filter(posto => posto.contratoId === contrato.id && postoAtivo(posto) && !linhas.some(l => l.postoId === posto.id))
    .map(posto => ({ postoId: posto.id, rotulo: posto.nome, ...enderecoPeloPosto(posto) }))
  return [...citados, ...outros]
}
