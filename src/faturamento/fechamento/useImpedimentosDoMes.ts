import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import type { EncerramentoDeContrato } from '../contratos/contratoSituacao'
import type { Medicao } from '../medir/tipos'
import type { Contrato, Fatura, NotaFiscalServico } from '../tipos'
import { type Impedimento, impedimentosDoMes } from './fecharOMes'
import { useControlesDoFaturamento } from './useControlesDoFaturamento'

/** Nulo enquanto não chegou tudo. Ao fechar, o servidor refaz a mesma conta. */
export function useImpedimentosDoMes(mes: Mes, fechadoAte: Mes, hoje: Dia): Impedimento[] | null {
  const { pedidos } = useControlesDoFaturamento()
  const dosMesesAbertos = onde('competencia', '>', fechadoAte)
  const leituras = [
    useCollection<Fatura>('faturas', dosMesesAbertos),
    useCollection<Medicao>('medicoes', dosMesesAbertos),
    useCollection<Contrato>('contratos'),
    useCollection<EncerramentoDeContrato & { id: string }>('contratos_encerramentos'),
    useCollection<NotaFiscalServico>('notas_fiscais', dosMesesAbertos),
    useCollection<Empresa>('empresas'),
  ] as const
  const [
    { data: faturas },
    { data: medicoes },
    { data: contratos },
    { data: encerramentos },
    { data: notas },
    { data: empresas },
  ] = leituras
  const carregando = leituras.some(({ loading }) => loading)
  return useMemo(
    () =>
      carregando
        ? null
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
          }),
    [carregando, mes, fechadoAte, hoje, faturas, medicoes, contratos, encerramentos, pedidos, notas, empresas],
  )
}
