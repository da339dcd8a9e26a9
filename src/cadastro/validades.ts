import { type Dia, diasEntre, ehDiaIso, somarDias } from '@/data/calendario/dias'
import type { Funcionario } from './tipos'

/** Os papéis da profissão que vencem: a lista marca quem tem um vencido, e a ficha diz qual. */
export const documentosComValidade = [
  { campo: 'cnvValidade', nome: 'Carteira de vigilante (CNV)', feminino: true },
  { campo: 'asoValidade', nome: 'Exame ocupacional (ASO)', feminino: false },
  { campo: 'reciclagemValidade', nome: 'Reciclagem de vigilante', feminino: true },
  { campo: 'cursoEscoltaValidade', nome: 'Curso de escolta', feminino: false },
] as const satisfies readonly { campo: keyof Funcionario; nome: string; feminino: boolean }[]

export type SituacaoDaValidade = 'sem-data' | 'vencido' | 'vencendo' | 'ok'

/** O último dia da validade ainda vale. */
export function situacaoDaValidade(
  validade: string | null | undefined,
  hoje: Dia,
  diasDeAviso = 30,
): SituacaoDaValidade {
  const dia = (validade ?? '').trim().slice(0, 10)
  if (!dia || !ehDiaIso(hoje)) return 'sem-data'
  if (dia < hoje) return 'vencido'
  return dia <= somarDias(hoje, diasDeAviso) ? 'vencendo' : 'ok'
}

/** O que a pessoa faz: o colaborador tem um cargo só; quem trabalha por evento, várias funções. */
export interface ComFuncao {
  funcao?: string | null
  funcoes?: readonly string[] | null
}

export const ehVigilante = ({ funcao, funcoes }: ComFuncao): boolean =>
  [funcao ?? '', ...(funcoes ?? [])].some(nome => String(nome).toLowerCase().includes('vigilante'))

/** Dias até a validade, negativos quando já passou; nulo sem uma data de verdade. */
export const diasAteAValidade = (validade: string | null | undefined, hoje: Dia): number | null =>
  diasEntre(hoje, (validade ?? '').trim().slice(0, 10))
