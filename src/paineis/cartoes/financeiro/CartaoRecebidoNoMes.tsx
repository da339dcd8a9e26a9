/*
 * Shows how much of the month's invoicing has been received, against what was forecast and what
 * has already fallen due. It reads contract and event invoices by due date, brings both to one
 * shape, keeps the selected company and hands them to recebidoNoMes. The color comes from the
 * share of the due amount, while the main text quotes the share of the forecast. TV mode gets a
 * compact indicator, and other modes get the full card with its footer.
 */
import { onde } from '@nuvem/cliente/banco'
import { Banknote } from 'lucide-react'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { empresaDaFatura, faturaCancelada, faturaEmitidaOuPaga, faturaPaga } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import { tomDoPercentual } from '@/data/ui/graficos/estiloDoGrafico'
import { faturaDeEventoComoFatura } from '@/eventos/faturas/faturaDeEventoComoFatura'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { lerVencimento } from '@/faturamento/fatura/vencimento'
import type { Fatura } from '@/faturamento/tipos'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { useMesDoCartao } from '../../quadro/moldura/contextos'
import { NumeroDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { atalhoDoReceber, notaDasFaturasDosEventos } from './notaDosEventos'
import { notaSemEmpresa } from './notaSemEmpresa'

/**
 * A zero total returns 0 instead of dividing, which would give NaN. One part of three gives 33.
 */
const porCento = (parte: number, todo: number): number => (todo > 0 ? Math.round((parte / todo) * 100) : 0)

/** Pelo valor bruto das faturas que vencem no mês, com as que ainda só estão previstas. */
export function recebidoNoMes(faturas: readonly Fatura[], hoje: Dia) {
  // Cancelled invoices leave before anything is counted, so they are missing from the number of
  // invoices as well as from the sums.
  const valem = faturas.filter(fatura => !faturaCancelada(fatura))
  const somar = (delas: readonly Fatura[]) => delas.reduce((soma, fatura) => soma + brutoDaFatura(fatura), 0)
  const pagas = valem.filter(faturaPaga)
  const previsto = somar(valem)
  const recebido = somar(pagas)
  // Days are ISO text, so comparing strings compares dates. An invoice due today already counts,
  // and one without a readable date becomes '9999', which sorts after any real day and stays out.
  const venceu = somar(valem.filter(fatura => (lerVencimento(fatura).dia ?? '9999') <= hoje))
  // With 10_000 paid and due, plus 30_000 unpaid and due later, previsto is 40_000 and both
  // recebido and venceu are 10_000: pctDoPrevisto is 25 and pctDoVencido is 100.
  return {
    faturas: valem.length,
    pagas: pagas.length,
    previsto,
    recebido,
    venceu,
    pctDoPrevisto: porCento(recebido, previsto),
    pctDoVencido: porCento(recebido, venceu),
  }
}

/**
 * Both ends are included, so the first and the last day of the month belong to it. The two
 * collections use the same bounds.
 */
const doMes = (mes: Mes) => [
  onde('dataVencimento', '>=', `${mes}-01`),
  onde('dataVencimento', '<=', ultimoDiaDoMes(mes)),
]

export function CartaoRecebidoNoMes() {
  const painel = usePainel()
  const { modo, estilo, hoje, empresaDoRecorte, contratos } = painel
  const mes = useMesDoCartao()
  const lidas = useColecaoConferida<Fatura>('faturas', ...doMes(mes))
  const dosEventos = useColecaoConferida('eventos_faturas', ...doMes(mes))
  // The panel's registries are part of the state because the company of an invoice is looked up
  // through its contract. Filtering before they arrive could drop invoices.
  const estado = estadoDasLeituras(lidas, dosEventos, leituraDosCadastros(painel))
  const nome = competenciaPorExtenso(mes)
  const titulo = `Recebido em ${nome}`
  if (estado.erro || estado.carregando)
    return (
      <CartaoSemLeitura
        titulo={titulo}
        icone={<Banknote />}
        leitura={estado}
        motivo="Não consegui ler as faturas agora — melhor não dizer nada do que dizer R$ 0,00."
      />
    )
  const contratosPorId = mapaPorId(contratos ?? [])
  // Event invoices are converted first, because the status test and the company lookup work on the
  // Fatura shape. Of these, just the issued or paid ones enter, while contract invoices also enter
  // as forecasts. The company filter then applies to both.
  const daEmpresa = [
    ...lidas.data,
    ...dosEventos.data.map(faturaDeEventoComoFatura).filter(faturaEmitidaOuPaga),
  ].filter(f => passaNaEmpresa(empresaDaFatura(f, contratosPorId), empresaDoRecorte))
  const conta = recebidoNoMes(daEmpresa, hoje)
  if (!conta.faturas) return null
  // With nothing due yet the percentage would be 0 and color the card as if payments were late, so
  // the tone stays neutral.
  const tom = conta.venceu ? tomDoPercentual(conta.pctDoVencido) : 'neutro'
  const recebido = formatarCentavos(conta.recebido)
  const deQuanto = `de ${formatarCentavos(conta.previsto)} previstos (${conta.pctDoPrevisto}%)`
  if (modo === 'tv')
    return (
      <CartaoDeIndicador
        valor={recebido}
        rotulo={`recebido em ${nome}`}
        apoio={deQuanto}
        tom={tom}
        icone={<Banknote />}
        estilo={estilo}
      />
    )
  const sobreOVencido = conta.venceu
    ? `${conta.pctDoVencido}% do que JÁ venceu está pago (é daí que sai a cor)`
    : 'nada venceu ainda neste mês'
  // The note, the link and the counts all receive the list already filtered by company, so they
  // describe the same invoices as the number.
  return (
    <MolduraDoCartao
      titulo={titulo}
      icone={<Banknote />}
      tom={tom}
      rodape={`${conta.pagas} de ${conta.faturas} faturas com vencimento em ${nome} · ${sobreOVencido} · o previsto inclui as ainda não emitidas · canceladas fora · valor bruto${notaDasFaturasDosEventos(daEmpresa, brutoDaFatura)}${notaSemEmpresa({ empresaSelecionada: empresaDoRecorte, faturas: daEmpresa, contratos })}`}
      atalho={atalhoDoReceber(daEmpresa, 'abrir as faturas do mês')}
    >
      <NumeroDoCartao tom={tom} valor={recebido}>
        <TextoApagado>
          {' '}
          {deQuanto}, do que vence em {nome}
        </TextoApagado>
      </NumeroDoCartao>
    </MolduraDoCartao>
  )
}
