import type { Colecoes } from '@nuvem/comum/colecoes'
import type { LinhaDaRotaNoUso } from './kmDasRotas'

/** As rotas feitas com o carro, da primeira à última. */
export type LeitorDasRotas = (execucoes: readonly Colecoes['visitas_execucoes'][]) => LinhaDaRotaNoUso[]

// Quem sabe ler uma rota é a sala que as faz.
const dasSalas = Object.values(
  import.meta.glob<LeitorDasRotas>('/src/*/rotasDoUso.ts', { eager: true, import: 'rotasDoUso' }),
)

export const rotasDoUso: LeitorDasRotas = execucoes => dasSalas.flatMap(ler => ler(execucoes))
