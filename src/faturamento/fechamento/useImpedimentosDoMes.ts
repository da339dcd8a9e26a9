/*
 * Reads what the closing check needs and computes the month's impediments on screen. The reads are
 * joined into a single state, and the calculation in impedimentosDoMes waits until that state has
 * neither loading nor error. The list is recalculated when the month, the date or any of the data
 * changes.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia, Mes } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useNoitesPorAcertar } from '@/eventos/livros/useNoitesPorAcertar'
import { impedimentosDoMes, mesesDasNoites } from './fecharOMes'
import { useControlesDoFaturamento } from './useControlesDoFaturamento'

/** Ao fechar, o servidor refaz a mesma conta. */
export function useImpedimentosDoMes(mes: Mes, fechadoAte: Mes, hoje: Dia) {
  const controles = useControlesDoFaturamento()
  const { pedidos, cfgFat } = controles
  // Sets just the lower bound: with 2026-08 closed, documents from 2026-09 on are read, and
  // impedimentosDoMes drops those after mes. Contracts, terminations and companies are read
  // without it, because a contract from long ago may still owe an invoice.
  const dosMesesAbertos = onde('competencia', '>', fechadoAte)
  const leituras = [
    useCollection('faturas', dosMesesAbertos),
    useCollection('medicoes', dosMesesAbertos),
    useCollection('contratos'),
    useCollection('contratos_encerramentos'),
    useCollection('notas_fiscais', dosMesesAbertos),
    useCollection('empresas'),
  ] as const
  const [
    { data: faturas },
    { data: medicoes },
    { data: contratos },
    { data: encerramentos },
    { data: notas },
    { data: empresas },
  ] = leituras
  const { de, ate } = mesesDasNoites(mes, fechadoAte)
  const { noites, ...dosEventos } = useNoitesPorAcertar(de, ate)
  const leitura = estadoDasLeituras(...leituras, controles, dosEventos)
  // Half-loaded data would give false pendencies, such as invoices without a note while the notes
  // are still arriving. An empty list therefore means nothing pending just when leitura shows
  // neither loading nor error.
  const semTudo = leitura.carregando || !!leitura.erro
  const impedimentos = useMemo(
    () =>
      semTudo
        ? []
        : impedimentosDoMes({
            mes,
            fechadoAte,
            hoje,
            faturas,
            medicoes,
            contratos,
            encerramentos,
            pedidos,
            notas,
            empresas,
            cfgFat,
            noites,
          }),
    [
      semTudo,
      mes,
      fechadoAte,
      hoje,
      faturas,
      medicoes,
      contratos,
      encerramentos,
      pedidos,
      notas,
      empresas,
      cfgFat,
      noites,
    ],
  )
  return { leitura, impedimentos }
}
