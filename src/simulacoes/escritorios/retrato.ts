import { COLECOES } from '@/sessao/permissoes/colecoes'
import type { Vida } from '../paraTestes'

/** Diz o mesmo, ainda que o tenham feito outras pessoas, a outra hora e por outra ordem: os ids, as horas e os nomes não contam. */
function oQueDiz(valor: unknown, anonimo: (texto: string) => string): unknown {
  if (typeof valor === 'string') return anonimo(valor)
  if (valor instanceof Date) return '@'
  if (Array.isArray(valor)) return valor.map(um => JSON.stringify(oQueDiz(um, anonimo))).sort()
  if (!valor || typeof valor !== 'object') return valor
  return Object.fromEntries(
    Object.entries(valor)
      .filter(([campo, um]) => !NAO_CONTAM.has(campo) && um !== undefined && um !== null)
      .sort(([a], [b]) => a.localeCompare(b))
      .map(([campo, um]) => [campo, oQueDiz(um, anonimo)]),
  )
}

/** Quem chega primeiro tem o primeiro número: conferem-se à parte. */
const NAO_CONTAM = new Set([
  ...['id', 'numero', 'seq', 'criadoEm', 'atualizadoEm'],
  ...['arquivoPath', 'arquivoUrl', 'importadoPorEmail'],
  // A carta diz o cargo que a pessoa tinha quando se emitiu.
  'funcao',
])
/** Contam o que se fez, e não o que há. */
const SAO_HISTORIA = /^logs$/

export async function retratar({ ler }: Vida['casa'], nomes: readonly string[]): Promise<Map<string, string[]>> {
  const pessoas = new RegExp(`\\b(${nomes.join('|')})\\b`, 'g')
  const anonimo = (texto: string) =>
    texto
      .replace(/\d{4}-\d\d-\d\dT[\d:.]+(Z|[+-]\d\d:\d\d)/g, '@')
      .replace(/(?<![A-Za-z0-9])[A-Za-z0-9]{20,}(?![A-Za-z0-9])/g, '#')
      .replace(pessoas, 'alguém')
  const retrato = new Map<string, string[]>()
  for (const colecao of Object.keys(COLECOES)) {
    if (SAO_HISTORIA.test(colecao)) continue
    const registros = await ler<object>(colecao)
    retrato.set(colecao, registros.map(um => JSON.stringify(oQueDiz(um, anonimo))).sort())
  }
  return retrato
}

/** As que se numeram sozinhas, cada uma com a sua conta. */
const NUMERADAS = ['faturas', 'contratos', 'compras', 'cartas_apresentacao', 'ordens_servico']

/** Os números repetidos, e os que faltam entre o primeiro e o último. */
export async function numerosErrados({ ler }: Vida['casa']): Promise<string[]> {
  const errados: string[] = []
  for (const colecao of NUMERADAS) {
    const numeros = (await ler<{ numero?: string | number }>(colecao)).flatMap(({ numero }) => numero ?? [])
    const contados = numeros.map(numero => Number(/\d+$/.exec(String(numero))![0])).sort((a, b) => a - b)
    for (const [i, n] of contados.entries())
      if (i && n !== contados[i - 1]! + 1) errados.push(`${colecao}: depois do ${contados[i - 1]} vem o ${n}`)
  }
  return errados
}
