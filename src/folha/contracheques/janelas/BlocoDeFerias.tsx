/*
 * Shows the vacation receipts of a person's month, one card per receipt, followed by a note on how
 * INSS is split between the receipts and this payroll. Amounts arrive in cents and are only
 * formatted here. Printing is left to the parent, whose callback passes through the block to each
 * card and gets back the receipt that was clicked.
 */
import { Printer } from 'lucide-react'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { Valores } from '@/data/ui/pagina/Valores'
import type { FeriasDoResultado, ReciboDeFeriasDoMes } from '../../calculo/tipos'

type AoImprimir = (recibo: ReciboDeFeriasDoMes) => void

/**
 * Expects a positive amount: the discount is stored without a sign, and the minus is added for
 * display only.
 */
const menos = (centavos: number) => `− ${formatarCentavos(centavos)}`

/**
 * The pago flag decides both the badge and the footer: a paid receipt can be printed here, an
 * unpaid one shows its deadline and points to the employee's record. Sold days appear only above
 * zero, and an IRRF of zero reads 'isento' instead of a discount of nothing.
 */
function Recibo({ recibo, aoImprimir }: { recibo: ReciboDeFeriasDoMes; aoImprimir: AoImprimir }) {
  const { inicio, fim, pago, pagoEm, pagarAte, diasGozados, diasAbono, diasNoMes, irrfCentavos } = recibo
  // A paid receipt may lack its date, and then the badge says just 'Pago'.
  const quandoFoiPago = pagoEm ? `Pago em ${diaBr(pagoEm)}` : 'Pago'
  return (
    <section className="space-y-2 rounded-md border border-slate-200 p-3 text-sm">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h4 className="font-semibold text-slate-900">
          Recibo de férias — {diaBr(inicio)} a {diaBr(fim)}
        </h4>
        <Selo tom={pago ? 'ok' : 'info'}>{pago ? quandoFoiPago : `Pagar até ${diaBr(pagarAte)}`}</Selo>
      </div>
      <p className="text-xs text-slate-600">
        {diasGozados} dias de gozo{diasAbono > 0 && ` + ${diasAbono} vendidos`} · {diasNoMes} neste mês
        {recibo.estimativa && ' · estimativa (sem a média de variáveis — o recibo final sai na aba Férias da ficha)'}
      </p>
      <Valores
        linhas={[
          ...recibo.memoria.map(({ rotulo, centavos }) => [rotulo, formatarCentavos(centavos)] as const),
          ['Bruto do recibo', formatarCentavos(recibo.brutoCentavos)],
          ['INSS do recibo (pela competência do gozo)', menos(recibo.inssCentavos)],
          ['IRRF (em separado)', irrfCentavos ? menos(irrfCentavos) : 'isento'],
          ...recibo.descontos.map(
            ({ descricao, valorCentavos }) => [`${descricao} (mês sem salário)`, menos(valorCentavos)] as const,
          ),
          ['Líquido do recibo', formatarCentavos(recibo.liquidoCentavos), true],
        ]}
      />
      {pago ? (
        <Botao variante="escritorio" icone={<Printer size={14} />} onClick={() => aoImprimir(recibo)}>
          Imprimir recibo de férias
        </Botao>
      ) : (
        <p className="text-xs text-slate-600">
          O recibo para assinar sai pela aba Férias da ficha — lá entra a média de horas extras e adicional noturno.
        </p>
      )}
    </section>
  )
}

interface Props {
  ferias: FeriasDoResultado
  /** O que esta folha desconta. */
  inss: number
  aoImprimir: AoImprimir
}

/**
 * The three INSS figures are shown as received, not calculated. For the sentence to hold, inss
 * must be the month's total less what the receipts withheld: 90000 − 30000 gives 60000 cents.
 */
export const BlocoDeFerias = ({ ferias, inss, aoImprimir }: Props) => (
  <div className="space-y-2">
    {ferias.recibos.map(recibo => (
      <Recibo key={recibo.feriasId} recibo={recibo} aoImprimir={aoImprimir} />
    ))}
    <p className="text-xs text-slate-600">
      INSS do mês sobre salário + férias deste mês: {formatarCentavos(ferias.inssDoMesCentavos)}. O recibo já descontou{' '}
      {formatarCentavos(ferias.inssRetidoCentavos)}; esta folha desconta a diferença ({formatarCentavos(inss)}). FGTS e
      INSS patronal abaixo incluem a parte das férias deste mês.
    </p>
  </div>
)
