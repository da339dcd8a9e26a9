/*
 * Shows what clients owe: open balances by age, the average collection time, the overdue total by
 * situation, the largest debtors and each collector's portfolio. The figures are worked out from
 * the invoices by shared functions and memoized here. Most are measured at today's date, with the
 * chosen month entering only the average collection time. Debtor and collector entries lead to the
 * invoice list with matching filters already applied.
 */
import { useMemo } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ListaDeBarras } from '@/data/ui/graficos/barras'
import { PALETA_FINANCEIRA } from '@/data/ui/graficos/paleta'
import { DataTable } from '@/data/ui/listas/DataTable'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Valores } from '@/data/ui/pagina/Valores'
import { useNavegar } from '@/shell/inicio/navegar'
import { faixaEmAtraso } from '../../fatura/vencimento'
import { vencidoPorSituacao } from '../andamentoDaCobranca'
import { carteiraDosCobradores } from '../carteiraPorCobrador'
import { enderecoNaCentral } from '../enderecos'
import { agingNaData, dsoNaData } from '../recebiveis'
import type { PropsDaAba } from '../useCentral'
import { Quadro } from './Quadro'

/**
 * Caps the debtor list only; the overdue amounts beside it still cover everyone.
 */
const DEVEDORES_A_VISTA = 5

const emFaturas = (quantas: number) => pluralizar(quantas, 'fatura', 'faturas')

export function QuadrosDosRecebiveis({ central: { faturas, combinados, competencia, hoje, nomes } }: PropsDaAba) {
  const idade = useMemo(() => agingNaData(faturas, hoje), [faturas, hoje])
  const dso = useMemo(() => dsoNaData(faturas, competencia, hoje), [faturas, competencia, hoje])
  const vencido = useMemo(() => vencidoPorSituacao(faturas, combinados, hoje), [faturas, combinados, hoje])
  // Borrows the type of one overdue group, so the three situation rows must keep the same shape of
  // quantity and cents. A group with 3 invoices gives a label ending in "(3)" and the amount as
  // its value.
  const linha = (rotulo: string, { quantidade, centavos }: typeof vencido.aCobrar) =>
    [`${rotulo} (${quantidade})`, formatarCentavos(centavos)] as const
  // Clients whose balance isn't due yet are dropped before the cut, otherwise they could take
  // places among the five. No sorting happens here: the order is the one the ageing calculation
  // returns, so a change there changes who is listed.
  const devedores = idade.porCliente.filter(({ vencidoCentavos }) => vencidoCentavos).slice(0, DEVEDORES_A_VISTA)
  return (
    <>
      <Quadro titulo="A receber, por idade" apoio={`${formatarCentavos(idade.totalCentavos)} em aberto hoje.`}>
        <ListaDeBarras
          linhas={idade.faixas.map(faixa => ({
            rotulo: faixa.rotulo,
            valor: faixa.centavos,
            texto: `${formatarCentavos(faixa.centavos)} · ${emFaturas(faixa.faturas)}`,
            cor: faixaEmAtraso(faixa.id) ? PALETA_FINANCEIRA.gasto : undefined,
          }))}
        />
        <Valores
          linhas={[
            [
              `Sem vencimento legível (${idade.semData.faturas})`,
              idade.semData.faturas > 0 && formatarCentavos(idade.semData.centavos),
            ],
            ['Prazo médio de recebimento', dso.dias === null ? '—' : pluralizar(dso.dias, 'dia', 'dias'), true],
          ]}
        />
        <p className="text-xs text-slate-600">{dso.formula}</p>
      </Quadro>
      <Quadro titulo="Vencido, por situação" apoio="O que já está sendo tratado e o que falta cobrar.">
        <Valores
          linhas={[
            linha('A cobrar', vencido.aCobrar),
            linha('Com promessa de pagamento', vencido.comPromessa),
            linha('Em disputa', vencido.emDisputa),
            ['Total vencido', formatarCentavos(vencido.vencidoCentavos), true],
          ]}
        />
        <ul
          aria-label="Quem mais deve"
          className="flex flex-col gap-1 border-t border-slate-200 pt-3 text-sm empty:hidden"
        >
          {devedores.map(({ clienteId: cliente, vencidoCentavos }) => (
            <li key={cliente} className="flex justify-between gap-4">
              <LinkDeRota to={enderecoNaCentral({ aba: 'faturas', filtros: { cliente, situacoes: ['vencida'] } })}>
                {nomes.cliente(cliente) ?? 'Sem cliente'}
              </LinkDeRota>
              <span className="shrink-0 tabular-nums">{formatarCentavos(vencidoCentavos)}</span>
            </li>
          ))}
        </ul>
      </Quadro>
    </>
  )
}

/**
 * Groups the open invoices by the collector of each client. The group with an empty uid gathers
 * what has no collector, and if that is the only one the table isn't shown at all.
 */
export function CarteiraDosCobradores({ central: { faturas, clientes, hoje } }: PropsDaAba) {
  const navegar = useNavegar()
  const carteiras = useMemo(() => carteiraDosCobradores(faturas, clientes, hoje), [faturas, clientes, hoje])
  // Has to stay after the hooks, which must run on every render even when nothing is drawn.
  if (!carteiras.some(({ uid }) => uid)) return null
  // Leaves paid invoices out of the list, since the portfolio is about what is still to be
  // received.
  const abrir = (cobrador: string) =>
    navegar(enderecoNaCentral({ aba: 'faturas', filtros: { cobrador, situacoes: ['emitida', 'parcial', 'vencida'] } }))
  return (
    <Quadro titulo="Carteira por cobrador" apoio="Quem cobra cada cliente se escolhe na ficha dele.">
      <DataTable
        data={carteiras}
        getRowId={({ uid }) => uid}
        aoAbrir={({ uid }) => abrir(uid || 'sem')}
        columns={[
          { key: 'nome', header: 'Cobrador', render: ({ nome }) => nome },
          { key: 'clientes', header: 'Clientes', align: 'right', render: carteira => carteira.clientes },
          { key: 'faturas', header: 'Faturas', align: 'right', render: carteira => carteira.faturas },
          {
            key: 'vencido',
            header: 'Vencido',
            align: 'right',
            render: carteira => formatarCentavos(carteira.vencidoCentavos),
          },
          {
            key: 'aVencer',
            header: 'A vencer',
            align: 'right',
            render: carteira => formatarCentavos(carteira.aVencerCentavos),
          },
        ]}
      />
    </Quadro>
  )
}
