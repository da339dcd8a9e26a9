import { ehMes, type Mes } from '@/data/calendario/dias'

export const ehNumero = (valor: unknown): boolean => valor != null && valor !== '' && Number.isFinite(Number(valor))

/** Fatura importada traz de tudo: o que não é número vale zero. */
export const paraCentavos = (valor: unknown): number => (ehNumero(valor) ? Math.round(Number(valor)) + 0 : 0)

export const centavosPositivos = (valor: unknown): number => Math.max(0, paraCentavos(valor))

/** O mês de um mês ou de um dia; "" quando não se lê. */
export function normalizarCompetencia(valor: unknown): Mes {
  const mes = typeof valor === 'string' ? valor.trim().slice(0, 7) : ''
  return ehMes(mes) ? mes : ''
}

export const comoLista = <T>(lista: readonly T[] | undefined): readonly T[] =>
  Array.isArray(lista) ? lista.filter(Boolean) : []
