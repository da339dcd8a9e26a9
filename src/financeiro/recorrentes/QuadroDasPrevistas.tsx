/*
 * Lists the bills that the contas fixas are expected to generate under the filters of the despesas
 * screen. The data comes from useContasFixas, previstasDasContasFixas works out the dates and
 * amounts, and a last filter applies the classification. Nothing is saved here: the rows are
 * computed, and the section disappears when there are none.
 */
import { useMemo } from 'react'
import { type Dia, ehMes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { comPontos } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { valorDoDestino } from '../pagar/destinos'
import { type FiltrosDasDespesas, passaNaClassificacao } from '../pagar/lista/filtros'
import type { NomesDasDespesas } from '../pagar/useCadastrosDasDespesas'
import { type ContaPrevista, previstasDasContasFixas } from './mesesDaContaFixa'
import { useContasFixas } from './useContasFixas'

export function QuadroDasPrevistas(props: { filtros: FiltrosDasDespesas; nomes: NomesDasDespesas; hoje: Dia }) {
  const { filtros, nomes, hoje } = props
  const { de, ate, competencia, empresaId, fornecedor } = filtros
  const { contas, despesas, feriadosExtras, empresaDe, carregando } = useContasFixas(hoje)
  // Text that is not a valid month becomes undefined, and the period then follows de and ate
  // instead of finding nothing.
  const mes = ehMes(competencia) ? competencia : undefined
  // Each input is listed one by one in the dependencies, so a new filtros object with the same
  // values does not repeat the month calculation. The classification filter sits outside the memo
  // because it takes the whole filtros object; it runs on each render over the list already
  // computed.
  const previstas = useMemo(
    () =>
      previstasDasContasFixas({
        contas,
        despesas,
        feriadosExtras,
        empresaDe,
        hoje,
        de,
        ate,
        mes,
        empresaId,
        fornecedor,
      }),
    [contas, despesas, feriadosExtras, empresaDe, hoje, de, ate, mes, empresaId, fornecedor],
  ).filter(({ conta }) => passaNaClassificacao(conta, filtros))
  // Must stay below the hooks: React needs them called in the same order on each render, including
  // those that show nothing.
  if (carregando || !previstas.length) return null

  const colunas: Coluna<ContaPrevista>[] = [
    { key: 'vencimento', header: 'Vencimento', render: ({ vencimento }) => diaBr(vencimento) },
    {
      key: 'conta',
      header: 'Conta',
      cede: { peso: 1, minimoPx: 160 },
      render: ({ conta }) => comPontos(conta.fornecedorNome, conta.descricao),
    },
    {
      key: 'classificacao',
      header: 'Classificação',
      cede: { peso: 1, minimoPx: 120 },
      render: ({ conta }) => comPontos(nomes.categoriaDe(conta), nomes.nomeDoDestino(valorDoDestino(conta))),
    },
    {
      key: 'valor',
      header: 'Valor',
      align: 'right',
      render: uma => <ComApoio apoio={[uma.estimado && 'estimado']}>{formatarCentavos(uma.valorCentavos)}</ComApoio>,
    },
  ]
  // Sums the whole filtered list, not just the 8 rows of the current table page, to match the
  // count in the heading.
  const total = previstas.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  return (
    <section className="flex flex-col gap-2">
      <h2 className="font-semibold tabular-nums">
        Previstas das contas que se repetem: {previstas.length} · {formatarCentavos(total)}
      </h2>
      <p className="text-sm text-slate-600">
        Ainda não são contas a pagar e não entram no total acima. Cada uma vira lançamento sozinha quando o mês chega;
        para antecipar, use "Lançar agora" em <LinkDeRota to="/app/contas-fixas">Contas recorrentes</LinkDeRota>.
      </p>
      <DataTable columns={colunas} data={previstas} getRowId={({ chave }) => chave} pageSize={8} />
    </section>
  )
}
