/*
 * Warns about recently admitted people whose benefits are not in the month's orders, and offers a
 * shortcut that opens a one-off order already filled in. The list is derived from the props and
 * today's date; buying here just navigates, with people, reason and period carried in the link.
 */
import { useMemo } from 'react'
import { useNavigate } from 'react-router'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { admitidosSemPedido, linkDoPedidoAvulso } from '../../pedidos/pedidoAvulso'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'

const NOMES_A_VISTA = 4

interface Props {
  competencia: Mes
  pedidos: readonly CabecalhoDoPedido[]
  funcionarios: readonly Funcionario[]
  podeMontar: boolean
}

export function AdmitidosSemBeneficio({ competencia, pedidos, funcionarios, podeMontar }: Props) {
  const navegar = useNavigate()
  const dia = hoje()
  const pendentes = useMemo(
    () => admitidosSemPedido({ competencia, hoje: dia, pedidos, funcionarios }),
    [competencia, dia, pedidos, funcionarios],
  )
  // Comes after the hooks, which React needs to run in the same order on every render.
  if (!pendentes.length) return null

  function comprar() {
    // Dates in year-month-day text sort chronologically. A missing admission becomes '' and sorts
    // first.
    const primeiraAdmissao = pendentes.map(({ func }) => func.admissao ?? '').sort()[0] ?? ''
    // Starts at the earliest admission when it falls in the month, otherwise on day 1. For
    // 2026-11, admissions on the 5th and 20th give 2026-11-05, while one from 2026-10-28 gives
    // 2026-11-01.
    const de = primeiraAdmissao.startsWith(competencia) ? primeiraAdmissao : `${competencia}-01`
    const ids = pendentes.map(({ func }) => func.id)
    void navegar(linkDoPedidoAvulso({ ids, motivo: 'admissao', de, ate: ultimoDiaDoMes(competencia) }))
  }
  const nomes = pendentes.slice(0, NOMES_A_VISTA).map(({ func, faltam }) => `${func.nome} (${faltam.join(', ')})`)
  // With 6 people, 4 are named and the text ends in `e mais 2`.
  const resto = pendentes.length - nomes.length
  return (
    <Aviso
      acoes={
        podeMontar && (
          <Botao variante="secundario" onClick={comprar}>
            Comprar os benefícios
          </Botao>
        )
      }
    >
      <b>{pendentes.length} pessoa(s)</b> com admissão recente, fora dos pedidos de {mesBr(competencia)}:{' '}
      {nomes.join('; ')}
      {resto > 0 && ` e mais ${resto}`}.
    </Aviso>
  )
}
