import { comoLista } from '@nuvem/comum/valores'
import { lerFalha } from '@/sessao/erros/falha'

/** As recusas que o servidor já escreve para quem as lê. */
const COM_FRASE = new Set([
  'invalid-argument',
  'failed-precondition',
  'not-found',
  'already-exists',
  'resource-exhausted',
  'permission-denied',
  'out-of-range',
])

const ehFrase = (texto: string) => /\p{L}{3,}\s/u.test(texto) && !/^[A-Z0-9_]+$/.test(texto)

/** A frase a mostrar; `reserva` é a geral, para o que o servidor não disse com palavras. */
export function mensagemDoServidorDeAssinaturas(erro: unknown, reserva: string): string {
  const { codigo, frase, detalhes } = lerFalha(erro)
  const ditos = comoLista(detalhes.problemas).filter(
    (problema): problema is string => typeof problema === 'string' && !!problema.trim(),
  )
  if (ditos.length) return ditos.join(' ')
  if (codigo === 'internal' && (!frase || frase.toLowerCase() === 'internal'))
    return 'O servidor de assinaturas não conseguiu responder (erro interno). Tente de novo; se repetir, avise o suporte.'
  return COM_FRASE.has(codigo) && ehFrase(frase) ? frase : reserva
}
