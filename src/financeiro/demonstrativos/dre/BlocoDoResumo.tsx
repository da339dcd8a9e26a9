/*
 * Shows one DRE summary as number cards, an optional tax paragraph, a notice of tax withheld at
 * source and two lists of bars by category. The same block serves the whole result and a single
 * scope such as a post or a sector; whether tributosCentavos was passed decides which of the two
 * is drawn. One base is worked out here and handed to both lists, so a bar under costs can be
 * compared with a bar under expenses.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarPercentual } from '@/data/texto/numeros'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { percentualSobre } from '../../percentual'
import { gastoDoResumo, type ResumoDaDre } from '../resumos/montarDre'
import { BarrasDeGasto } from './BarrasDeGasto'

interface Props {
  rotulo: string
  resumo: ResumoDaDre
  /** Só o resultado inteiro os tem, e só ele tem receita. */
  tributosCentavos?: number
}

/**
 * A null percentage is written as zero, so the sentence still reads whole.
 */
const margem = (pct: number | null) => `margem de ${formatarPercentual(pct ?? 0, 1)}`

/** Contam no resultado, e não estão em nenhum dos números ao lado. */
function doFinanceiro({ receitasFinanceirasCentavos, despesasFinanceirasCentavos }: ResumoDaDre): string {
  // The sign goes into the word and the amount is printed without it: income of 30000 and expense
  // of 50000 give -20000, shown as "menos" and the amount for 20000. Equal sides add no text about
  // interest.
  const centavos = receitasFinanceirasCentavos - despesasFinanceirasCentavos
  if (!centavos) return ''
  return `${centavos < 0 ? 'menos' : 'com'} ${formatarCentavos(Math.abs(centavos))} de juros, multas e descontos`
}

export function BlocoDoResumo({ rotulo, resumo, tributosCentavos }: Props) {
  const { receitaBrutaCentavos: receita, resultadoCentavos: resultado, retidoNaFonteCentavos: retido } = resumo
  // What counts is that the prop was passed, not its value: a tax of 0 still shows revenue, result
  // and the tax paragraph in a four-card grid, while undefined leaves three spending cards.
  const comReceita = tributosCentavos !== undefined
  const depois = resultado - (tributosCentavos ?? 0)
  // Revenue is the whole only when this block shows revenue and it is positive: a cost of 2000
  // over a revenue of 10000 reads 20%. Otherwise the shares are taken over the scope's own
  // spending. If that is 0 too, BarrasDeGasto hides the percentages.
  const base = comReceita && receita > 0 ? receita : gastoDoResumo(resumo)
  // The titles also serve as React keys below, so they have to stay different from each other.
  const listas = [
    { titulo: 'Custos do serviço', categorias: resumo.custosPorCategoria, vazio: 'Nenhum custo lançado.' },
    { titulo: 'Despesas', categorias: resumo.despesasPorCategoria, vazio: 'Nenhuma despesa lançada.' },
  ]
  return (
    <div className="flex flex-col gap-4">
      <div className={comReceita ? 'grid grid-cols-2 gap-3 xl:grid-cols-4' : 'grid gap-3 sm:grid-cols-3'}>
        {comReceita && <CartaoKpi rotulo="Receita bruta" valor={formatarCentavos(receita)} />}
        <CartaoKpi rotulo="Custos do serviço" valor={formatarCentavos(resumo.custosCentavos)} />
        <CartaoKpi rotulo="Despesas" valor={formatarCentavos(resumo.despesasCentavos)} />
        {comReceita ? (
          <CartaoKpi
            rotulo="Resultado antes dos tributos"
            valor={formatarCentavos(resultado)}
            apoio={[margem(resumo.margemPct), doFinanceiro(resumo)].filter(Boolean).join(' · ')}
            tom={resultado < 0 ? 'ruim' : 'neutro'}
          />
        ) : (
          <CartaoKpi rotulo="Total gasto" valor={formatarCentavos(gastoDoResumo(resumo))} />
        )}
      </div>
      {comReceita && (
        <div className="text-sm text-slate-700">
          <p>
            Tributos sobre o faturamento e o lucro (estimados): {formatarCentavos(tributosCentavos)} ·{' '}
            <b className={depois < 0 ? 'text-red-700' : 'text-slate-900'}>
              Depois dos tributos (estimado): {formatarCentavos(depois)}, {margem(percentualSobre(depois, receita))}
            </b>
          </p>
          <p className="text-xs text-slate-600">
            A mesma conta da projeção de caixa (o devido do mês, antes da retenção). A guia oficial é a da
            contabilidade.
          </p>
        </div>
      )}
      {retido > 0 && (
        <Aviso gravidade="info">
          {formatarCentavos(retido)} foram retidos na fonte no período. Não são custo — são adiantamento de tributo, e
          viram crédito a compensar. Por isso a receita aqui é a BRUTA, e o caixa é que recebe o líquido.
        </Aviso>
      )}
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-2">
        {listas.map(({ titulo, categorias, vazio }) => (
          <Cartao key={titulo}>
            <CartaoTitulo>
              {titulo} — {rotulo}
            </CartaoTitulo>
            <BarrasDeGasto
              gastos={categorias.map(({ categoriaId, nome, valorCentavos }) => ({
                id: categoriaId,
                nome,
                centavos: valorCentavos,
              }))}
              base={base}
              vazio={vazio}
              cheia={base}
            />
          </Cartao>
        ))}
      </div>
    </div>
  )
}
