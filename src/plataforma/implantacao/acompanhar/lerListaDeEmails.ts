/*
 * Turns pasted text into people with a name and an e-mail, plus the pieces that are not valid
 * addresses. The text is cut into lines, then entries, then name and address pairs; only after
 * cleaning are the addresses checked and deduplicated.
 */
import { emailValido } from '@/data/texto/email'
import type { PessoaDaImplantacao } from '../colecoes'

/** As entradas de uma linha: num "Silva, Ana <ana@…>" a vírgula é do nome. */
function entradasDaLinha(linha: string): string[] {
  const quantos = linha.split('<').length - 1
  if (quantos === 0) return linha.split(',')
  // With several addresses in signs, only a comma right after ">" separates people, so "Silva, Ana
  // <ana@…>" stays whole.
  if (quantos > 1) return linha.replace(/>\s*,/g, '>\n').split('\n')
  const foraDosSinais = linha.replace(/<[^>]*>?/, '')
  return foraDosSinais.includes('@') ? linha.split(/,(?![^<]*>)/) : [linha.replace(/^[\s,]+|[\s,]+$/g, '')]
}

type Entrada = [nome: string, endereco: string]

function enderecosDaEntrada(entrada: string): Entrada[] {
  const [, nome, endereco] = /^([^<>]*)<([^<>]+)>$/.exec(entrada) ?? []
  if (endereco !== undefined) return [[nome!, endereco]]
  const partes = entrada.split(/\s+/)
  const comArroba = partes.filter(parte => parte.includes('@'))
  if (partes.length === 1 || comArroba.length !== 1) return partes.map(parte => ['', parte])
  const antes = partes.slice(0, partes.indexOf(comArroba[0]!)).join(' ')
  return [[antes.replace(/[\s\-–:|]+$/, ''), comArroba[0]!]]
}

const limparEndereco = (endereco: string): string =>
  endereco
    .trim()
    .toLowerCase()
    .replace(/^(?:mailto:|[<("'[])+/, '')
    .replace(/[>)"'\].,;:]+$/, '')

/** Uma lista colada do programa de e-mail ou de uma planilha. */
export function lerListaDeEmails(texto: string): { pessoas: PessoaDaImplantacao[]; recusados: string[] } {
  const pessoas = new Map<string, PessoaDaImplantacao>()
  const recusados: string[] = []
  const entradas = texto
    .split(/[\r\n;]+/)
    .flatMap(entradasDaLinha)
    .flatMap(entrada => (entrada.trim() ? enderecosDaEntrada(entrada.trim()) : []))
  for (const [nome, endereco] of entradas) {
    const email = limparEndereco(endereco)
    // The first entry with an address wins, name included; a later repetition is dropped without
    // being reported.
    if (!email || pessoas.has(email)) continue
    if (emailValido(email)) pessoas.set(email, { nome: nome.replace(/["“”']/g, '').trim(), email, whatsapp: '' })
    else recusados.push(email)
  }
  return { pessoas: [...pessoas.values()], recusados }
}
