/*
 * Searches and sums up measurements already in memory, without changing the list. The caller
 * supplies the contract number, which a measurement does not carry.
 */
import type { Mes } from '@/data/calendario/dias'
import { normalizarTexto } from '@/data/texto/basico'
import { paraCentavos } from '../fatura/leitura'
import type { Medicao } from './tipos'

export interface FiltroDeMedicoes {
  competencia?: Mes
  clienteId?: string
  status?: Medicao['status'] | ''
  busca?: string
}

export function filtrarMedicoes(
  medicoes: readonly Medicao[],
  filtro: FiltroDeMedicoes,
  numeroDoContrato: (contratoId: string) => string | undefined,
): Medicao[] {
  const busca = normalizarTexto(filtro.busca)
  const texto = ({ clienteNome, competencia, contratoId, postos }: Medicao) =>
    normalizarTexto(
      [clienteNome, competencia, numeroDoContrato(contratoId), ...postos.map(({ nome }) => nome)].join(' '),
    )
  // An empty or absent filter field lets everything through, so a status of '' means any status.
  // Both sides of the search are normalised.
  return medicoes.filter(
    medicao =>
      (['competencia', 'clienteId', 'status'] as const).every(
        campo => !filtro[campo] || filtro[campo] === medicao[campo],
      ) &&
      (!busca || texto(medicao).includes(busca)),
  )
}

export function resumoDasMedicoes(medicoes: readonly Medicao[], competencia: Mes) {
  // Whatever is not open counts as closed, so an invoiced measurement still adds to the month's
  // value but not to those awaiting an invoice. The count of open ones covers every month.
  const fechadas = medicoes.filter(medicao => medicao.competencia === competencia && medicao.status !== 'Aberta')
  return {
    abertas: medicoes.filter(({ status }) => status === 'Aberta').length,
    fechadasNoMes: fechadas.length,
    valorMedidoNoMesCentavos: fechadas.reduce((soma, { valores }) => soma + paraCentavos(valores?.liquidoCentavos), 0),
    aguardandoFaturaNoMes: fechadas.filter(({ status, faturaGeradaId }) => status === 'Fechada' && !faturaGeradaId)
      .length,
  }
}
