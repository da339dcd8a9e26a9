import type { Lotacao, RegistroExterno } from '../tipos'

interface PeriodosDaLotacao {
  id: string
  lista: RegistroExterno[]
}

export interface PlanoDoRegistroExterno {
  /** A lotação cujos períodos vêm inteiros. */
  copiarDe: PeriodosDaLotacao | null
  /** O que falta, por lotação de origem: cada gravação só traz de uma. */
  acrescentar: PeriodosDaLotacao[]
  recusa: string | null
}

const NADA_A_LEVAR: PlanoDoRegistroExterno = { copiarDe: null, acrescentar: [], recusa: null }
const SO_O_DP =
  'Esta pessoa tem dias de presença lançados pelo DP em outra lotação, e só o DP pode passá-los para esta.'

const chaveDoPeriodo = ({ inicio, fim, loteId }: RegistroExterno): string => `${inicio}|${fim}|${loteId ?? ''}`

/** Só o servidor dá e tira presença: a página traz a que a pessoa já tem em outra lotação. */
export function soTrazPeriodosDe(
  origem: Partial<Lotacao> | null,
  antes: Partial<Lotacao> | null,
  depois: Partial<Lotacao>,
) {
  const chaves = (lotacao: Partial<Lotacao> | null) => (lotacao?.registroExterno ?? []).map(chaveDoPeriodo)
  const tinha = chaves(antes)
  const tem = chaves(depois)
  const daOrigem = origem?.funcionarioId === depois.funcionarioId ? chaves(origem) : []
  return tinha.every(chave => tem.includes(chave)) && tem.every(chave => [...tinha, ...daOrigem].includes(chave))
}

/** A frequência lê uma lotação só: os períodos das outras da pessoa têm de vir para esta, ou aqueles dias viram falta. */
export function planoDoRegistroExterno(
  destino: Pick<Lotacao, 'funcionarioId'> & Partial<Lotacao>,
  escalas: readonly Lotacao[],
  podeGravarPeriodo = false,
): PlanoDoRegistroExterno {
  const origens = escalas.filter(
    ({ id, funcionarioId }) => funcionarioId === destino.funcionarioId && id !== destino.id,
  )
  const faltam = new Set(origens.flatMap(l => l.registroExterno ?? []).map(chaveDoPeriodo))
  for (const periodo of destino.registroExterno ?? []) faltam.delete(chaveDoPeriodo(periodo))
  if (!faltam.size) return NADA_A_LEVAR

  const temTodos = ({ registroExterno = [] }: Lotacao) =>
    new Set(registroExterno.map(chaveDoPeriodo)).size === faltam.size
  const inteira = destino.registroExterno?.length ? undefined : origens.find(temTodos)
  if (inteira) return { ...NADA_A_LEVAR, copiarDe: { id: inteira.id, lista: inteira.registroExterno ?? [] } }
  if (!podeGravarPeriodo) return { ...NADA_A_LEVAR, recusa: SO_O_DP }
  const acrescentar = origens
    .map(({ id, registroExterno = [] }) => ({
      id,
      lista: registroExterno.filter(p => faltam.delete(chaveDoPeriodo(p))),
    }))
    .filter(({ lista }) => lista.length)
  return { ...NADA_A_LEVAR, acrescentar }
}
