import { normalizarTexto } from '@/data/texto/basico'
import { campoAutomatico } from '../campos/camposAutomaticos'

const TAMANHO = 36

/** "Valor da multa" dá `valor_da_multa`; se já houver uma, ou o sistema usar a palavra, `valor_da_multa_2`. */
export function chaveDaPergunta(rotulo: string, outras: readonly string[]): string {
  const palavras = normalizarTexto(rotulo)
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^[_0-9]+/, '')
    .slice(0, TAMANHO)
    .replace(/_+$/, '')
  const base = palavras || 'dado'
  const livre = (chave: string) => !outras.includes(chave) && !campoAutomatico(chave)
  if (livre(base)) return base
  let vez = 2
  while (!livre(`${base}_${vez}`)) vez++
  return `${base}_${vez}`
}
