/*
 * Loads invoices, contracts and clients, narrows the invoices to the selected company and derives
 * from them the credits the screen shows. The legal base takes part in the calculation, so a
 * change in it recomputes the list.
 */
import { useMemo, useState } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { type Dia, somarMeses } from '@/data/calendario/dias'
import { recortarPorEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useEmpresa } from '@/sessao/empresa'
import { useFaturasDaJanela } from '../fatura/useFaturasDaJanela'
import type { Fatura } from '../tipos'
import { ANOS_DA_PRESCRICAO, creditosDeRetencao } from './creditosDeRetencao'
import type { CreditoNaTela } from './csvDosCreditos'

export type CreditoComFatura = CreditoNaTela & { fatura: Fatura }

/** O crédito nasce depois da fatura, e quem acabou de perder um precisa ver isso na lista. */
const MESES_LIDOS = ANOS_DA_PRESCRICAO * 12 + 6

export function useCreditos(hoje: Dia) {
  const { empresaSelecionada } = useEmpresa()
  const baseLegal = useFonteDaBase()
  const [inteira, setInteira] = useState(false)
  // Goes back 66 months, the five years plus six months of slack: on 2026-06-01 it starts at
  // 2020-12.
  const desde = somarMeses(hoje, -MESES_LIDOS).slice(0, 7)
  const janela = useFaturasDaJanela(desde, inteira)
  const contratos = useCollection('contratos')
  const clientes = useCollection('clientes')

  // Only the invoices of the cut are used, so the expenses go in empty; the contracts are passed
  // along for the company cut.
  const { faturas } = useMemo(
    () =>
      recortarPorEmpresa({
        empresaId: empresaSelecionada,
        faturas: janela.faturas,
        despesas: [],
        contratos: contratos.data,
      }),
    [empresaSelecionada, janela.faturas, contratos.data],
  )
  const creditos = useMemo((): CreditoComFatura[] => {
    const faturasPorId = mapaPorId(faturas)
    const clientesPorId = mapaPorId(clientes.data)
    return creditosDeRetencao(faturas, hoje, { incluirPccIrrf: true }, baseLegal).map(credito => {
      // The credit came from this same list, so its invoice is there. One invoice can give three
      // credits, and they share the same object.
      const fatura = faturasPorId.get(credito.faturaId)!
      return {
        ...credito,
        fatura,
        numero: fatura.numero,
        clienteNome: clientesPorId.get(credito.clienteId)?.nome ?? '—',
      }
    })
  }, [faturas, clientes.data, hoje, baseLegal])

  return {
    creditos,
    faturas,
    contratos: contratos.data,
    ...juntarLeituras(janela, contratos, clientes),
    desde,
    deFora: janela.fora ?? 0,
    // Goes one way: once everything is asked for, nothing here returns to the shorter window.
    carregarTudo: () => setInteira(true),
  }
}
