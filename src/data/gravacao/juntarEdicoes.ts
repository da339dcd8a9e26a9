import { iguais } from '@nuvem/comum/consulta'
import { ehMapa } from '@nuvem/comum/valores'
import { mapaPorId } from '../empresa/mapaPorId'

type Lista = readonly { id: string }[]

const temIds = (valor: unknown): valor is Lista =>
  Array.isArray(valor) &&
  valor.every(item => ehMapa(item) && typeof item.id === 'string') &&
  mapaPorId(valor).size === valor.length

function juntarListas(aoComecar: Lista, minha: Lista, guardada: Lista, aoColidir?: () => void): unknown[] {
  const deAntes = mapaPorId(aoComecar)
  const deMim = mapaPorId(minha)
  const deAgora = mapaPorId(guardada)
  return [...new Set([...deMim.keys(), ...deAgora.keys()])].flatMap(
    id => juntarEdicoes(deAntes.get(id), deMim.get(id), deAgora.get(id), aoColidir) ?? [],
  )
}

/**
 * O que esta pessoa mudou desde `aoComecar`, por cima do que está guardado agora: num dado que se grava inteiro, o que um
 * colega fez nesse meio-tempo não se desfaz. Desce por mapas e por listas de itens com `id`; no que os dois mudaram, vale
 * o dela. `aoColidir` ouve quando isso custa ao colega uma lista inteira, que sem `id` nos itens não se junta.
 */
export function juntarEdicoes<T>(aoComecar: T | undefined, meu: T, guardado: T, aoColidir?: () => void): T {
  if (iguais(guardado ?? null, aoComecar ?? null)) return meu
  if (iguais(meu ?? null, aoComecar ?? null) || iguais(meu ?? null, guardado ?? null)) return guardado
  if (temIds(meu) && temIds(guardado))
    return juntarListas(temIds(aoComecar) ? aoComecar : [], meu, guardado, aoColidir) as T
  if (Array.isArray(meu) || Array.isArray(guardado)) aoColidir?.()
  if (!ehMapa(meu) || !ehMapa(guardado)) return meu
  const antes: Record<string, unknown> = ehMapa(aoComecar) ? aoComecar : {}
  return Object.fromEntries(
    Object.keys({ ...meu, ...guardado })
      .map(campo => [campo, juntarEdicoes(antes[campo], meu[campo], guardado[campo], aoColidir)])
      .filter(([, valor]) => valor !== undefined),
  )
}
