import { Printer } from 'lucide-react'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import type { FeriasDoResultado, ReciboDeFeriasDoMes } from '../../calculo/tipos'

type AoImprimir = (recibo: ReciboDeFeriasDoMes) => void

const menos = (centavos: number) => `− ${formatarCentavos(centavos)}`

const Linha = ({ rotulo, valor, forte }: { rotulo: string; valor: string; forte?: boolean }) => (
  <div
    className={juntarClasses(
      'flex justify-between gap-4 py-1',
      forte ? 'font-semibold text-slate-900' : 'text-slate-700',
    )}
  >
    <dt>{rotulo}</dt>
    <dd className="whitespace-nowrap tabular-nums">{valor}</dd>
  </div>
)

function Recibo({ recibo, aoImprimir }: { recibo: ReciboDeFeriasDoMes; aoImprimir: AoImprimir }) {
  const { inicio, fim, pago, pagoEm, pagarAte, diasGozados, diasAbono, diasNoMes, irrfCentavos } = recibo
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
      <dl className="divide-y divide-slate-100">
        {recibo.memoria.map(({ rotulo, centavos }) => (
          <Linha key={rotulo} rotulo={rotulo} valor={formatarCentavos(centavos)} />
        ))}
        <Linha rotulo="Bruto do recibo" valor={formatarCentavos(recibo.brutoCentavos)} />
        <Linha rotulo="INSS do recibo (pela competência do gozo)" valor={menos(recibo.inssCentavos)} />
        <Linha rotulo="IRRF (em separado)" valor={irrfCentavos ? menos(irrfCentavos) : 'isento'} />
        {recibo.descontos.map(({ descricao, competencia, valorCentavos }) => (
          <Linha
            key={`${descricao} ${competencia}`}
            rotulo={`${descricao} (mês sem salário)`}
            valor={menos(valorCentavos)}
          />
        ))}
        <Linha forte rotulo="Líquido do recibo" valor={formatarCentavos(recibo.liquidoCentavos)} />
      </dl>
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
