/*
 * Sums over amounts kept by post, plus the lookup of a person's account and a numeric fingerprint
 * of texts. The operations on posts return new maps and take undefined as empty, while contaNoMapa
 * changes the map it receives.
 */
import { inteiro } from '@/data/texto/numeros'
import { SEM_POSTO } from '../pedidos/tipos'
import type { PorPessoaEConta, PorPosto } from './tipos'

/**
 * Null, undefined and empty ids all land under SEM_POSTO.
 */
export const noPosto = (postoId: string | null | undefined, centavos: number): PorPosto => ({
  [postoId || SEM_POSTO]: centavos,
})

/** O posto que dá zero sai do mapa. */
export function somarPorPosto(...mapas: (PorPosto | undefined)[]): PorPosto {
  // Adding {a: 500, b: 200} and {a: -500} leaves {b: 200}.
  const soma = new Map<string, number>()
  for (const mapa of mapas)
    for (const [postoId, centavos] of Object.entries(mapa ?? {}))
      soma.set(postoId, (soma.get(postoId) ?? 0) + inteiro(centavos))
  return Object.fromEntries([...soma].filter(([, centavos]) => centavos))
}

export const negarPorPosto = (mapa: PorPosto | undefined): PorPosto =>
  Object.fromEntries(Object.entries(mapa ?? {}).map(([postoId, centavos]) => [postoId, -centavos]))

export const totalDosPostos = (mapa: PorPosto | undefined): number =>
  Object.values(mapa ?? {}).reduce((soma, centavos) => soma + centavos, 0)

/** A conta da pessoa no mapa, criada na primeira vez. */
export function contaNoMapa<T>(mapa: PorPessoaEConta<T>, funcionarioId: string, chave: string, criar: () => T): T {
  // Returns the very object stored in the map, so what the caller changes in it stays there.
  const contas = mapa.get(funcionarioId) ?? new Map<string, T>()
  const conta = contas.get(chave) ?? criar()
  mapa.set(funcionarioId, contas.set(chave, conta))
  return conta
}

/** FNV-1a de 32 bits sobre os textos, emendados. */
export function impressaoDe(textos: readonly string[]): number {
  let hash = 2166136261
  for (const texto of textos)
    for (let i = 0; i < texto.length; i++) hash = Math.imul(hash ^ texto.charCodeAt(i), 16777619)
  // Math.imul leaves a signed number; this brings it to 0 through 4294967295.
  return hash >>> 0
}
