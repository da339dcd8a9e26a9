/*
 * Shows how a cost sheet gets from remuneration to the monthly price, followed by one sentence on
 * what is being sold. The amounts come ready from `calculo`; the sentence also draws on
 * `resumoDaPlanilha`, which reads the sheet itself.
 */
import { quantidadeComNome } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { pctDoGrupo } from '../precos/encargosGrupos'
import { type CalculoDaPlanilha, resumoDaPlanilha } from './planilhaCusto'
import type { PlanilhaDeCusto } from './tipos'

/**
 * The sheet comes without an id, so one not yet saved can be shown too. `calculo` must be the
 * result for this same sheet, because the sentence mixes values from both.
 */
interface Props {
  planilha: Omit<PlanilhaDeCusto, 'id'>
  calculo: CalculoDaPlanilha
}

/**
 * Without people there is no summary, so the user is told what to fill in. A transport value of 0
 * leaves `false` in the list, and the filter drops it before the parts are joined.
 */
function oQueSeVende({ planilha, calculo }: Props): string {
  const vende = resumoDaPlanilha(planilha)
  if (!vende) return 'Diga quantas pessoas há em cada função.'
  const partes = [
    quantidadeComNome(vende.pessoas, 'pessoa', 'pessoas'),
    `${formatarCentavos(calculo.porPessoaCentavos)} cada uma`,
    `${vende.diasVendidos.toLocaleString('pt-BR')} dias por mês na ${vende.tipoJornada}`,
    vende.vtValorDiaCentavos > 0 && `${formatarCentavos(vende.vtValorDiaCentavos)} de transporte por dia`,
    quantidadeComNome(vende.kitsUniformePorAno, 'uniforme por ano', 'uniformes por ano'),
  ]
  return `${partes.filter(Boolean).join(' · ')}.`
}

/** Da remuneração ao preço, como o papel o conta. */
export function ResumoDaPlanilha({ planilha, calculo }: Props) {
  // Picks the one or two 'c-' rows plus the tax, which are exactly what lies between the cost and
  // the price.
  const doPreco = calculo.linhas.filter(({ id }) => id.startsWith('c-') || id === 'imposto')
  const pctDosEncargos = calculo.linhas.find(({ id }) => id === 'enc-total')?.pct
  // The mere presence of the `total` key makes a row bold, so ordinary rows must omit it rather
  // than set it to false. Labels also serve as React keys and must not repeat.
  const linhas = [
    { rotulo: 'Remuneração', centavos: calculo.remuneracaoCentavos },
    { rotulo: 'Encargos sociais', pct: pctDosEncargos, centavos: calculo.encargosCentavos },
    { rotulo: 'Insumos e benefícios', centavos: calculo.insumosCentavos },
    { rotulo: 'Custo', centavos: calculo.custoTotalCentavos, total: true },
    ...doPreco,
    { rotulo: 'Preço do mês', centavos: calculo.totalCentavos, total: true },
  ]
  return (
    <div className="max-w-xl text-sm">
      <dl>
        {linhas.map(linha => (
          <div
            key={linha.rotulo}
            className={juntarClasses(
              'flex gap-3 py-1.5 tabular-nums',
              'total' in linha ? 'border-t border-slate-300 font-semibold text-slate-900' : 'text-slate-700',
            )}
          >
            <dt className="min-w-0 flex-1">{linha.rotulo}</dt>
            <dd className="shrink-0 text-slate-600">{'pct' in linha && linha.pct ? pctDoGrupo(linha.pct) : ''}</dd>
            <dd className="w-32 shrink-0 text-right">{formatarCentavos(linha.centavos)}</dd>
          </div>
        ))}
      </dl>
      <p className="pt-2 text-slate-600">{oQueSeVende({ planilha, calculo })}</p>
    </div>
  )
}
