import type { PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import type { ReferenciaDoEvento } from '../tipos'

/** O evento de uma pessoa num período, como a folha fechada o dá. */
export interface Proposta<Entrada extends object = object> {
  codigo: 'S-1200' | 'S-1210'
  referencia: ReferenciaDoEvento & { funcionarioId: string }
  competencia: string
  rotulo: string
  entrada: Entrada
  pendencias: PendenciaDoEvento[]
}

export const impede = ({ gravidade }: PendenciaDoEvento): boolean => gravidade === 'impede'

/** Pedem o que o sistema não guarda: só por outro sistema se mandam, e o mês não pode esperar por eles para sempre. */
const DO_CONTADOR: readonly string[] = [
  'S-1200.econsignado',
  ...['econsignado', 'pensao', 'previdencia_complementar', 'processo'].map(chave => `S-1210.${chave}`),
]

export const ficaComOContador = ({ pendencias }: Proposta): boolean =>
  pendencias.some(({ chave }) => DO_CONTADOR.includes(chave))

export const fatoDaProposta = ({ referencia, competencia }: Proposta): string =>
  `${referencia.funcionarioId}_${competencia}`

export const fichaAusente = (funcionarioId: string, nome: string): PendenciaDoEvento => ({
  chave: 'pessoa.ficha_ausente',
  gravidade: 'impede',
  onde: { tela: 'funcionarios' },
  funcionarioId,
  oQueFalta: `${nome}: a ficha não foi encontrada — sem ela não há CPF.`,
})
