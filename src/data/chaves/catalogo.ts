import { valorNoCampo } from '@nuvem/comum/consulta'
import { soDigitos } from '../texto/basico'
import { documentoFormatado, limparDocumento } from '../texto/documento'

export type TipoDeChave = 'documento' | 'placa' | 'email' | 'telefone' | 'numero'

export interface EspecieDeChave {
  tipo: TipoDeChave
  /** Completa "Já existe um cadastro com este …". */
  rotulo: string
}

export interface Chave {
  especie: EspecieDeChave
  valor: string
}

export interface CampoChave {
  campo: string
  especie: EspecieDeChave
}

const documento = (campo: string, rotulo: string): CampoChave => ({ campo, especie: { tipo: 'documento', rotulo } })
const CPF = [documento('cpf', 'CPF')]
const CPF_OU_CNPJ = [documento('cnpj', 'CPF ou CNPJ')]

/** As coleções em que dois registros nunca têm o mesmo valor, e o campo de onde ele vem. */
export const CATALOGO_DE_CHAVES: Readonly<Record<string, readonly CampoChave[]>> = {
  funcionarios: CPF,
  prestadores: CPF,
  empresas: [documento('cnpj', 'CNPJ')],
  clientes: CPF_OU_CNPJ,
  oportunidades: CPF_OU_CNPJ,
  fornecedores: CPF_OU_CNPJ,
  eventos_clientes: CPF_OU_CNPJ,
  contratos: [{ campo: 'numero', especie: { tipo: 'numero', rotulo: 'número' } }],
  veiculos: [{ campo: 'placa', especie: { tipo: 'placa', rotulo: 'número de placa' } }],
}

/** Uma coleção de reservas por coleção de registros: quem é cliente pode também ser fornecedor, com o mesmo CNPJ. */
export const colecaoDasReservas = (colecao: string): string => `chaves_${colecao}`

/** O mesmo valor cai sempre no mesmo documento: é nele que duas gravações ao mesmo tempo se encontram. */
export const idDaReserva = (orgId: string, tipo: string, valor: string): string =>
  [orgId, tipo, valor].map(encodeURIComponent).join('.')

export const registroDaReserva = (colecao: string, especie: EspecieDeChave, id: string, quando: string) => ({
  ref: id,
  colecao,
  tipo: especie.tipo,
  em: quando,
})

export const camposChave = (colecao: string): readonly CampoChave[] =>
  Object.hasOwn(CATALOGO_DE_CHAVES, colecao) ? CATALOGO_DE_CHAVES[colecao]! : []

export const temDocumentoChave = (colecao: string): boolean => camposChave(colecao).length > 0

/** Se a gravação mexe num campo de chave. */
export const tocaEmChave = (colecao: string, dados: object): boolean =>
  camposChave(colecao).some(({ campo }) => campo in dados)

const comTamanho = (texto: string, minimo: number, maximo: number) =>
  texto.length >= minimo && texto.length <= maximo ? texto : ''

const CNPJ_COM_LETRAS = /^(?=.*[A-Z])[A-Z0-9]{12}\d{2}$/
const DO_PRIMEIRO_AO_ULTIMO_DIGITO = /\d(?:.*\d)?/

function chaveDoDocumento(texto: string): string {
  const limpo = limparDocumento(texto)
  if (CNPJ_COM_LETRAS.test(limpo)) return limpo
  const numero = DO_PRIMEIRO_AO_ULTIMO_DIGITO.exec(limpo)?.[0] ?? ''
  // Tirar letras do meio faria de um número outro, que pode ser o de alguém.
  return /^(\d{11}|\d{14})$/.test(numero) ? numero : ''
}

function chaveDoEmail(texto: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: colar de uma planilha traz caracteres de controle nas pontas
  const limpo = texto.toLowerCase().replace(/^[\x00-\x20]+|[\x00-\x20]+$/g, '')
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(limpo) ? limpo : ''
}

const NORMALIZADORES: Record<TipoDeChave, (texto: string) => string> = {
  documento: chaveDoDocumento,
  placa: texto => comTamanho(texto.toUpperCase().replace(/[^A-Z0-9]/g, ''), 5, 8),
  email: chaveDoEmail,
  numero: texto => comTamanho(texto.trim().toUpperCase(), 1, 60),
  telefone: texto => comTamanho(soDigitos(texto), 10, 13),
}

/** O valor como ele se compara e se reserva; "" quando não é uma chave válida do tipo. */
export function normalizarChave(tipo: string, valor: unknown): string {
  if (typeof valor !== 'string' && typeof valor !== 'number') return ''
  const normalizar = Object.hasOwn(NORMALIZADORES, tipo) ? NORMALIZADORES[tipo as TipoDeChave] : NORMALIZADORES.telefone
  return normalizar(String(valor))
}

/** As chaves que o registro tem, já normalizadas. */
export const chavesDoRegistro = (colecao: string, dados: object | null): Chave[] =>
  camposChave(colecao).flatMap(({ campo, especie }) => {
    const valor = normalizarChave(especie.tipo, valorNoCampo({ id: '', dados: { ...dados } }, campo))
    return valor ? [{ especie, valor }] : []
  })

/** Como o valor pode estar escrito nos registros: os antigos guardam a máscara, os novos só os números. */
export function formasEscritas({ especie, valor }: Chave): string[] {
  if (especie.tipo === 'documento') return [valor, documentoFormatado(valor, valor.length === 11 ? 'PF' : 'PJ').texto]
  if (especie.tipo === 'placa') return [valor, `${valor.slice(0, 3)}-${valor.slice(3)}`]
  return [valor]
}

const mesmaChave = (a: Chave) => (b: Chave) => a.especie.tipo === b.especie.tipo && a.valor === b.valor

export function chavesAReservar(
  colecao: string,
  antes: object | null,
  depois: object | null,
): { reservar: Chave[]; soltar: Chave[] } {
  const tinha = chavesDoRegistro(colecao, antes)
  const tem = chavesDoRegistro(colecao, depois)
  return {
    reservar: tem.filter(chave => !tinha.some(mesmaChave(chave))),
    soltar: tinha.filter(chave => !tem.some(mesmaChave(chave))),
  }
}
