import { normalizarTexto } from '@/data/texto/basico'

export const tiposDeBemPadrao: readonly string[] = [
  'Micro-ondas',
  'Geladeira',
  'Rádio HT',
  'Câmera',
  'Lavadora de alta pressão',
  'Detector de metal',
  'Celular',
  'Carrinho MOP',
  'Enceradeira',
  'Bebedouro',
]

const semBrancosAMais = (texto: string | null | undefined): string => (texto ?? '').trim().replace(/\s+/g, ' ')

/** Com o que se comparam dois nomes de tipo. */
export const normalizarTipo = (texto: string | null | undefined): string => normalizarTexto(semBrancosAMais(texto))

/** Os nomes que a casa oferece e os da empresa. Um acento faz outro nome: vale o que se escreveu primeiro. */
export function catalogoDeNomesDeTipo(extras: readonly string[] | null | undefined): string[] {
  const porForma = new Map<string, string>()
  for (const nome of [...tiposDeBemPadrao, ...(extras ?? [])].map(n => n.trim()))
    if (nome && !porForma.has(nome.toLowerCase())) porForma.set(nome.toLowerCase(), nome)
  return [...porForma.values()]
}

/** Como a lista escreve o que se digitou; o que não está nela fica como veio. */
export function nomeOficialDoTipo(texto: string | null | undefined, lista: readonly string[]): string {
  const digitado = semBrancosAMais(texto)
  const chave = normalizarTipo(digitado)
  return (chave && lista.find(nome => normalizarTipo(nome) === chave)) || digitado
}

export const consumosPadrao: readonly string[] = [
  'Pilha AA',
  'Pilha AAA',
  'Lacre',
  'Colete descartável',
  'Saco de lixo',
  'Papel higiênico',
  'Papel toalha',
  'Sabonete líquido',
  'Detergente',
  'Desinfetante',
  'Álcool 70',
  'Luva descartável',
  'Material de limpeza',
]

const padroesDeConsumo: readonly (readonly string[])[] = [
  ...['pilha', 'lacre', 'luva', 'detergente', 'desinfetante', 'sabonete', 'alcool'].map(palavra => [palavra]),
  ['colete', 'descartavel'],
  ['saco', 'lixo'],
  ['papel', 'higienico'],
  ['papel', 'toalha'],
  ['agua', 'sanitaria'],
]

const MENOR_PLURAL = 5
const noSingular = (palavra: string): string =>
  palavra.length >= MENOR_PLURAL && palavra.endsWith('s') ? palavra.slice(0, -1) : palavra

/** O que se gasta e se repõe é do almoxarifado, e nunca ganha plaqueta. */
export function ehMaterialDeConsumo(texto: string | null | undefined, extras?: readonly string[] | null): boolean {
  const chave = normalizarTipo(texto)
  if (!chave) return false
  if ([...consumosPadrao, ...(extras ?? [])].some(nome => normalizarTipo(nome) === chave)) return true
  const palavras = new Set(chave.split(' ').map(noSingular))
  return padroesDeConsumo.some(conjunto => conjunto.every(palavra => palavras.has(palavra)))
}
