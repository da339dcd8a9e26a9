/*
 * Draws the invoices tab of the billing hub, with the filters on top and one of three views below,
 * picked by `ver` in the address. The page calls `useCentral` once and hands the result down, so
 * filters, table, registers and bulk actions share the same data and address. From it
 * `useListaDeFaturas` derives two sets. `somadas` follows the search already in the address and
 * feeds the totals and both registers, while `visiveis` follows the text being typed and feeds the
 * table, the export and the bulk actions. Changing view only writes to the address; the next
 * render derives the rest from there.
 */
import { memo, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { exportarCsv } from '@/data/csv/csv'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { lerSituacaoDaFatura } from '../../fatura/situacaoDaFatura'
import { FormularioDaFatura } from '../../receber/FormularioDaFatura'
import type { Fatura } from '../../tipos'
import { CentralFaturamentoPage } from '../CentralFaturamentoPage'
import { linhasParaExportar, totaisDaLista } from '../totaisDaLista'
import { type PropsDaAba, useCentral } from '../useCentral'
import { AcoesEmLote } from './AcoesEmLote'
import { FiltrosDasFaturas } from './FiltrosDasFaturas'
import { ListaDeFaturas } from './ListaDeFaturas'
import { CreditosECancelamentos, RecebimentosDoPeriodo } from './Registros'
import { useListaDeFaturas } from './useListaDeFaturas'

/**
 * `as const` keeps each `valor` a literal type, so `vista` can only be one of these three and the
 * comparisons against it are checked by the compiler.
 */
const VISTAS = [
  { valor: 'lista', rotulo: 'Lista' },
  { valor: 'recebimentos', rotulo: 'Recebimentos' },
  { valor: 'creditos', rotulo: 'Créditos e cancelamentos' },
] as const

/**
 * Memoised because the parent renders at each key typed in the search. `lista.somadas` keeps its
 * reference until the address search, the filters or the data change, so the sums are not redone
 * while typing.
 */
const Totais = memo(({ faturas, hoje }: { faturas: readonly Fatura[]; hoje: Dia }) => {
  const totais = totaisDaLista(faturas, hoje)
  // What is missing between gross and net once the withheld part is taken out. With 100000 gross,
  // 5000 withheld and 92000 net, 3000 centavos went to discounts and credit notes.
  const abatidoCentavos = totais.brutoCentavos - totais.retidoCentavos - totais.liquidoCentavos
  const { porEmitirCentavos, naoRetidoCentavos, encargosCentavos } = totais
  // Gives `false` for zero or a negative amount, so the indicator gets no supporting text instead
  // of a phrase about nothing.
  const frase = (antes: string, centavos: number, depois: string) =>
    centavos > 0 && `${antes} ${formatarCentavos(centavos)} ${depois}`
  // Either part may be `false`. They are filtered before the join, so one part alone has no stray
  // comma and none at all gives an empty string.
  const doSaldo = [
    frase('sem', porEmitirCentavos, 'por emitir'),
    frase('com', naoRetidoCentavos, 'que o cliente já não retém'),
  ]
  return (
    <Indicadores
      itens={[
        {
          rotulo: 'Bruto',
          valor: formatarCentavos(totais.brutoCentavos),
          apoio: totais.canceladas > 0 && `sem ${pluralizar(totais.canceladas, 'cancelada', 'canceladas')}`,
        },
        { rotulo: 'Retido', valor: formatarCentavos(totais.retidoCentavos) },
        {
          rotulo: 'Líquido',
          valor: formatarCentavos(totais.liquidoCentavos),
          apoio: frase('menos', abatidoCentavos, 'de descontos e notas de crédito'),
        },
        {
          rotulo: 'Recebido',
          valor: formatarCentavos(totais.recebidoCentavos),
          apoio: frase('com', encargosCentavos, 'de juros e multa'),
        },
        {
          rotulo: 'Saldo em aberto',
          valor: formatarCentavos(totais.saldoCentavos),
          apoio: doSaldo.filter(Boolean).join(', '),
        },
      ]}
    />
  )
})

/**
 * Derives the view, the list and the marks in one place, because the blocks below must agree on
 * them.
 */
function AbaDasFaturas({ central }: PropsDaAba) {
  // A missing or unknown `ver` falls back to the list. The value is taken from `VISTAS` and not
  // from the raw parameter, which is what keeps its type narrow.
  const vista = VISTAS.find(({ valor }) => valor === central.parametros.get('ver'))?.valor ?? 'lista'
  // The second argument is true for the two registers and leaves the period out of the invoice
  // filter. An invoice of March paid in May must still reach the receipts of May.
  const lista = useListaDeFaturas(central, vista !== 'lista')
  // The table ticks the invoices and the bulk actions use the same marks, so the state belongs to
  // their common parent.
  const marcadas = useMarcados()
  const { visiveis, filtros } = lista
  // The period left out of the invoice filter is passed on here, for the registers to apply to the
  // day of each entry.
  const doPeriodo = { central, faturas: lista.somadas, de: filtros.de, ate: filtros.ate }

  // Exports every invoice in `visiveis`, so what is typed in the search counts even before it
  // reaches the address. The button is disabled when that set is empty.
  function exportar() {
    // The status depends on the day, so it is read with the same `hoje` that goes into the rows
    // and the file name.
    const situacao = (fatura: Fatura) => lerSituacaoDaFatura(fatura, central.hoje).rotulo
    return exportarCsv(
      linhasParaExportar(visiveis, { ...central.nomes, situacao, hoje: central.hoje }),
      `faturas-${central.hoje}`,
    )
  }

  return (
    <>
      <FiltrosDasFaturas central={central} lista={lista} />
      {/* A fatura de um contrato só se liga ao posto por eles: sem os ler, a lista e os totais sairiam menores. */}
      {filtros.posto && lista.erroDosPostos && (
        <ErroComTentar mensagem={mensagemDeErro(lista.erroDosPostos, 'filtrar pelo posto')} />
      )}
      {central.avisoDaJanela && (
        <Aviso
          gravidade="info"
          acoes={
            <Botao variante="secundario" onClick={central.carregarTudo}>
              Carregar o histórico inteiro
            </Botao>
          }
        >
          {central.avisoDaJanela}
        </Aviso>
      )}
      <div className="flex flex-wrap items-center justify-between gap-2">
        <Segmentos
          rotulo="O que ver"
          valor={vista}
          opcoes={VISTAS}
          aoMudar={ver => central.mudarNoEndereco({ ver, pagina: '' })}
        />
        {vista === 'lista' && <BotaoDeExportar disabled={!visiveis.length} exportar={exportar} />}
      </div>
      {vista === 'recebimentos' && <RecebimentosDoPeriodo {...doPeriodo} />}
      {vista === 'creditos' && <CreditosECancelamentos {...doPeriodo} />}
      {vista === 'lista' && (
        <>
          <AntesDaLista titulo="Totais">
            <Totais faturas={lista.somadas} hoje={central.hoje} />
          </AntesDaLista>
          <ListaDeFaturas
            central={central}
            faturas={visiveis}
            marcadas={marcadas}
            digitando={lista.busca.trim() !== filtros.q}
          />
          <AcoesEmLote central={central} visiveis={visiveis} marcadas={marcadas} />
        </>
      )}
    </>
  )
}

export function FaturasDaCentralPage() {
  const central = useCentral()
  // The form is mounted only while this is true. Closing it unmounts it, so its local state is
  // gone and the next opening starts afresh.
  const [lancando, setLancando] = useState(false)
  // Without permission to edit this is falsy, and the page receives no action to draw.
  const novaFatura = central.podeEditar && <Botao onClick={() => setLancando(true)}>Nova fatura</Botao>
  return (
    <CentralFaturamentoPage aba="faturas" central={central} acoes={novaFatura}>
      <AbaDasFaturas central={central} />
      {lancando && <FormularioDaFatura aoFechar={() => setLancando(false)} />}
    </CentralFaturamentoPage>
  )
}
