/*
 * Works out an invoice's withholdings by handing `retencoesPeloContrato` the contract's data and
 * the source of the base.
 */
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { useDoc } from '@/data/leituras/ganchos'
import type { Fatura } from '../tipos'
import { retencoesPeloContrato } from './retencoesInformadas'

export const useRetencoesDoContrato = (fatura: Fatura) =>
  retencoesPeloContrato(fatura, useDoc('contratos', fatura.contratoId).data, useFonteDaBase())
