import { ehMes, type Mes } from '@/data/calendario/dias'
import { inteiro } from '@/data/texto/numeros'

export const ehNumero = (valor: unknown): boolean => valor != null && valor !== '' && Number.isFinite(Number(valor))

export const paraCentavos = inteiro

/** O mês de um mês ou de um dia; "" quando não se lê. */
export function normalizarCompetencia(valor: unknown): Mes {
  const mes = typeof valor === 'string' ? valor.trim().slice(0, 7) : ''
  return ehMes(mes) ? mes : ''
}

export const comoLista = <T>(lista: readonly T[] | undefined): readonly T[] =>
  Array.isArray(lista) ? lista.filter(Boolean) : []
