import { normalizarTexto } from '@/data/texto/basico'
import type { ItemDoAlmoxarifado, TamanhosDaPessoa } from '../tiposDoMaterial'

type Medida = Exclude<keyof TamanhosDaPessoa, 'id' | 'genero'>

/** Pelo nome do item, no singular ou no plural. */
const PELO_NOME: readonly [RegExp, Medida][] = [
  [/\b(botas?|botinas?|sapatos?|tenis|calcados?|coturnos?|chinelos?)\b/, 'calcado'],
  [/\bluva/, 'luva'],
  [/\bcolete/, 'colete'],
  [/\b(calca|bermuda|short)/, 'calca'],
]
const SO_NUMEROS = /^\d+$/

/** O tamanho da pessoa que serve ao item; nulo quando não está na grade dele. */
export function tamanhoDaPessoa(
  { nome, grade = [] }: Pick<ItemDoAlmoxarifado, 'nome' | 'grade'>,
  medidas: TamanhosDaPessoa | undefined,
): string | null {
  const tamanhos = grade.filter(Boolean)
  if (!tamanhos.length || !medidas) return null
  const escrito = normalizarTexto(nome)
  const pelaGrade = tamanhos.every(tamanho => SO_NUMEROS.test(tamanho)) ? 'calca' : 'camisa'
  const medida = PELO_NOME.find(([palavra]) => palavra.test(escrito))?.[1] ?? pelaGrade
  const tamanho = medidas[medida]?.trim()
  return tamanho && tamanhos.includes(tamanho) ? tamanho : null
}
