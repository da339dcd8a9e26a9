/*
 * Reduces the night's presences to what the report shows: the function of each person and, for
 * those who came in another way, how, by whom and why. The counts by function are then made from
 * that reduced list.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Evento } from '../tipos'
import type { PresencaDeEvento, PresencaNoRelatorio } from '../tiposDaNoite'

type Presenca = Pick<
  PresencaDeEvento,
  'prestadorId' | 'funcao' | 'lancadaPelaCoordenacao' | 'lancadaPor' | 'lancadaMotivo'
>

/** O que a casa confere: quantos de cada função, e por que entrou quem não veio pelo caminho de sempre. */
export const presencasNoRelatorio = (
  { escalados }: Pick<Evento, 'escalados'>,
  presencas: readonly Presenca[],
): PresencaNoRelatorio[] =>
  presencas.map(({ prestadorId, funcao, lancadaPelaCoordenacao, lancadaPor, lancadaMotivo }) => {
    const incluido = escalados.find(e => e.prestadorId === prestadorId)?.incluidoForaDaHora
    // An entry made by hand wins: if the same person was also included out of hours, only the hand
    // entry is told.
    if (lancadaPelaCoordenacao)
      return { funcao, aParte: { como: 'lancada', por: lancadaPor ?? '', motivo: lancadaMotivo ?? '' } }
    return incluido
      ? { funcao, aParte: { como: incluido.momento, por: incluido.por, motivo: incluido.motivo } }
      : { funcao }
  })

/** "2 Vigilante, 1 Copa" */
export const quantosPorFuncao = (resumo: readonly { qtd: number; funcao: string }[]): string =>
  resumo.map(({ qtd, funcao }) => `${qtd} ${funcao}`).join(', ')

/**
 * Largest group first, ties by name in Portuguese order: 2 Vigilante, 1 Copa, 1 Ronda.
 */
export const contarPorFuncao = (presencas: readonly PresencaNoRelatorio[]): { qtd: number; funcao: string }[] =>
  [...agruparPor(presencas, ({ funcao }) => funcao)]
    .map(([funcao, daFuncao]) => ({ qtd: daFuncao.length, funcao }))
    .sort((a, b) => b.qtd - a.qtd || a.funcao.localeCompare(b.funcao, 'pt-BR'))
