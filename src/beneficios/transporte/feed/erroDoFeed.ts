/*
 * Turns a failed fare search into a sentence for the user and, when the failure carries one, a
 * page to visit. A phrase with content of its own is kept; a bare code is swapped for a known text
 * or a general one.
 */
import { comoTexto } from '@/data/texto/basico'
import { lerFalha } from '@/sessao/erros/falha'

const ERROS_CONHECIDOS: ReadonlyMap<string, string> = new Map([
  ['unavailable', 'O servidor não respondeu'],
  ['deadline-exceeded', 'A prefeitura demorou demais para responder'],
  ['resource-exhausted', 'Houve buscas demais em pouco tempo'],
  ['internal', 'O servidor falhou ao buscar as tarifas'],
])

const TENTE = 'Tente de novo em alguns minutos.'

export function mensagemDoErroDoFeed(falha: unknown): { texto: string; pagina: string | null } {
  const { codigo, frase, detalhes } = lerFalha(falha)
  const pagina = comoTexto(detalhes.pagina) || null
  // A phrase such as Deadline Exceeded is just the code deadline-exceeded respelled, so it tells
  // the user nothing.
  const soOCodigo = ['', codigo, codigo.replaceAll('-', ' ')].includes(frase.toLowerCase())
  if (!soOCodigo && !ERROS_CONHECIDOS.has(frase)) return { texto: frase, pagina }
  const conhecido = ERROS_CONHECIDOS.get(codigo) ?? ERROS_CONHECIDOS.get(frase)
  return { texto: `${conhecido ?? `Não consegui buscar as tarifas agora${frase && ` (${frase})`}`}. ${TENTE}`, pagina }
}
