/*
 * Supplies the purchase screen with two live lists: the purchases of the chosen stage and those
 * with a delivery still awaiting its expense, both limited to the user's companies.
 */
import { onde } from '@nuvem/cliente/banco'
import { useCollection } from '@/data/leituras/ganchos'
import { useEmpresa } from '@/sessao/empresa'
import { ESTADOS_DA_ETAPA, type FiltroDeCompras } from './filtrarCompras'
import type { Compra } from './tipos'

/**
 * Numeric comparison puts 10 ahead of 9; purchases without a number go last.
 */
const maisNovoPrimeiro = (a: Compra, b: Compra) =>
  (b.numero ?? '').localeCompare(a.numero ?? '', 'pt-BR', { numeric: true })

/** Só os pedidos da etapa à vista: os encerrados crescem para sempre. */
export function useCompras(etapa: FiltroDeCompras['etapa']) {
  const { pertenceEmpresa } = useEmpresa()
  const daEtapa = useCollection('compras', onde('estado', 'in', [...ESTADOS_DA_ETAPA[etapa]]))
  const porLancar = useCollection('compras', onde('temEntregaPorLancar', '==', true))
  const daEmpresa = (lidas: readonly Compra[]) =>
    lidas.filter(({ empresaId }) => pertenceEmpresa(empresaId)).sort(maisNovoPrimeiro)
  // Loading follows the stage list alone, while an error from either query is reported.
  return {
    compras: daEmpresa(daEtapa.data),
    porLancar: daEmpresa(porLancar.data),
    lendo: daEtapa.carregando,
    erro: daEtapa.erro ?? porLancar.erro,
  }
}
