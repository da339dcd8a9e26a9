/*
 * Estimates what the month's usage of all clients together would cost at the prices in
 * tabelaDePrecos. Daily usage and stored bytes go through contaDoMes, which yields the net total
 * and the lines of the table, and amounts in nano-dollars are turned into reais with the
 * configured exchange rate. For the current month a second run over projected days gives the
 * expected total.
 */
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import type { AjustesDoUso } from './ajustesDoUso'
import { contaDoMes, type LinhaDaConta } from './custo'
import type { FluxoDoMes } from './lerFluxoDoMes'
import { tabelaDePrecos } from './precos'
import { projetarMes } from './projecao'
import { centavosDeReais, dolaresEmTexto, medidaEmTexto } from './textosDoUso'
import { usoPorDia } from './usoDoMes'

/**
 * Indexed by id because the columns look prices up for each line of the bill.
 */
const PRECOS = new Map(tabelaDePrecos.map(preco => [preco.id, preco]))
/**
 * Taken from the first price that has a source; without one, the link under the table is not
 * shown.
 */
const PAGINA_DOS_PRECOS = tabelaDePrecos.find(({ fonte }) => fonte)?.fonte

const COLUNAS: Coluna<LinhaDaConta>[] = [
  {
    key: 'item',
    header: 'O que se usou',
    accessor: ({ id }) => PRECOS.get(id)?.item ?? id,
    render: ({ id }) => (
      <span title={`${PRECOS.get(id)?.servico} · ${PRECOS.get(id)?.regiao}`}>{PRECOS.get(id)?.item}</span>
    ),
  },
  { key: 'quantidade', header: 'Quantidade', align: 'right', accessor: l => medidaEmTexto(l.id, l.quantidade) },
  { key: 'gratis', header: 'Grátis', align: 'right', accessor: l => medidaEmTexto(l.id, l.gratis) },
  { key: 'custo', header: 'Custo', align: 'right', accessor: ({ liquidoNano }) => dolaresEmTexto(liquidoNano) },
]

interface Props {
  mes: Mes
  dados: FluxoDoMes
  config: AjustesDoUso
}

/** A conta de todos os clientes juntos, com o que é grátis já descontado. */
export function ContaDosClientes({ mes, dados: { porOrg, espaco }, config }: Props) {
  const agora = useAgora(5 * 60_000)
  const porDia = usoPorDia(porOrg, espaco)
  // The key has to match the id of a price. The same total goes into both the current and the
  // projected bill, so the forecast extends daily usage but assumes no growth in storage.
  const guardados = { 'st-armazenamento': somaDe(Object.values(espaco), ({ bytes }) => bytes) }
  const conta = contaDoMes(porDia, guardados)
  const emReais = (nano: number) => formatarCentavos(centavosDeReais(nano, config.cotacaoCentavos))
  // False for any other month, which drops the forecast sentence: with today in 2026-11, viewing
  // 2026-10 shows only the amount so far.
  const prevista = mes === hoje().slice(0, 7) && contaDoMes(projetarMes(porDia, agora), guardados)
  return (
    <Cartao>
      <CartaoTitulo>Conta estimada do mês</CartaoTitulo>
      <p className="mb-3 text-sm text-slate-700">
        Até agora, <b className="font-semibold">{emReais(conta.liquidoNano)}</b> ({dolaresEmTexto(conta.liquidoNano)}),
        já sem o que é grátis.
        {prevista && ` Até o fim do mês, ${emReais(prevista.liquidoNano)}.`}
      </p>
      <details>
        <summary className="mb-2 cursor-pointer text-sm text-slate-700">O que entra na conta</summary>
        <DataTable
          columns={COLUNAS}
          data={conta.linhas}
          getRowId={({ id }) => id}
          emptyMessage="Nenhum uso contado neste mês."
        />
      </details>
      <NotaDoFormulario className="mt-2">
        Os preços são os de uma nuvem paga pelo uso: dão a medida do que cada cliente pesa, e não uma fatura deste
        servidor.{' '}
        {PAGINA_DOS_PRECOS && (
          <a href={PAGINA_DOS_PRECOS} target="_blank" rel="noreferrer" className="text-marca-700 underline">
            Conferir os preços
          </a>
        )}
      </NotaDoFormulario>
    </Cartao>
  )
}
