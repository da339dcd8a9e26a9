/*
 * Draws the budget tab for one month: summary indicators, warnings, a list of categories with
 * their ceilings, the revenue target and a chart of past months. The figures arrive ready in
 * `comparacao` and `historico`; the component keeps just the category chosen for a new ceiling.
 * Ceilings and the target are edited in `CampoDoTeto`, which receives a function that saves
 * through `gravarOrcamento`.
 */
import { useState } from 'react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { Selo } from '@/data/ui/avisos/Selo'
import { BarraDoTeto } from '@/data/ui/graficos/barras'
import { type Indicador, Indicadores } from '@/data/ui/graficos/Indicadores'
import { PALETA_FINANCEIRA } from '@/data/ui/graficos/paleta'
import { GraficoDeBarras } from '@/data/ui/graficos/series'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { Avisos } from '../../demonstrativos/quadro/CaixaDoAviso'
import { percentualSobre } from '../../percentual'
import { SeletorDeCategoria } from '../../plano/seletores'
import { mesCurto } from '../../plano/tela/mesCurto'
import type { ComparacaoDoOrcamento, LinhaDoOrcamento } from '../compararOrcamento'
import { gravarOrcamento } from '../gravarOrcamento'
import type { ValoresDoAno } from '../orcamento'
import { CampoDoTeto } from './CampoDoTeto'
import { SITUACOES_DA_CATEGORIA } from './situacoes'
import type { DadosDoOrcamento } from './useDadosDoOrcamento'

/**
 * The order must match `valores` in the chart at the end: budgeted first, realised second.
 */
const SERIES = [
  { nome: 'Orçado', cor: PALETA_FINANCEIRA.neutro },
  { nome: 'Realizado', cor: PALETA_FINANCEIRA.resultado },
]

/**
 * Turns the month's totals into four indicators. With a ceiling of 1,000.00 and spending of
 * 1,200.00, the third reads 'Acima do teto' with 200.00; with spending of 700.00 it reads 'Ainda
 * cabe' with 300.00. The absolute value works for both because the label already tells the
 * direction. Without a ceiling it shows a dash.
 */
function resumoDoMes({ totalOrcadoCentavos: teto, totalRealizadoCentavos: gasto, receita }: ComparacaoDoOrcamento) {
  const pct = percentualSobre(gasto, teto)
  // Requires a ceiling above zero, or spending in a month with no budget would be shown as an
  // overrun.
  const passou = teto > 0 && gasto > teto
  // Shared by the spending and the difference, so both change tone together.
  const tom = passou ? 'grave' : 'neutro'
  return [
    { rotulo: 'Orçado no mês', valor: formatarCentavos(teto) },
    {
      rotulo: 'Realizado',
      valor: formatarCentavos(gasto),
      tom,
      apoio: pct !== null && `${percentualEmTexto(pct)} do teto`,
    },
    {
      rotulo: passou ? 'Acima do teto' : 'Ainda cabe',
      valor: teto ? formatarCentavos(Math.abs(teto - gasto)) : '—',
      tom,
    },
    {
      rotulo: 'Receita faturada',
      valor: formatarCentavos(receita.realizadoCentavos),
      apoio: receita.pct === null ? 'sem meta' : `${percentualEmTexto(receita.pct)} da meta`,
    },
  ] satisfies Indicador[]
}

/**
 * Describes one category's spending beside its ceiling field; the label, tone and colour all come
 * from the situation, which `compararOrcamento` has already decided.
 */
function GastoDaCategoria({ nome, situacao, pct, realizadoCentavos, ritmoCentavos, lancamentos }: LinhaDoOrcamento) {
  const { rotulo, tom, cor } = SITUACOES_DA_CATEGORIA[situacao]
  // Parts that do not apply become null, false or zero and are filtered out before joining, so no
  // stray separator remains. The projection appears just for 'vai-estourar', where it explains the
  // label; a category with a ceiling and no spending omits the entry count.
  const apoio = [
    formatarCentavos(realizadoCentavos),
    pct !== null && `${percentualEmTexto(pct)} do teto`,
    situacao === 'vai-estourar' && ritmoCentavos && `no ritmo fecha em ${formatarCentavos(ritmoCentavos)}`,
    lancamentos && `${lancamentos} lançamento(s)`,
  ]
  // Without a ceiling there is no percentage, so the bar is drawn full in the situation's colour
  // and the text leaves the percentage out.
  return (
    <div className="flex min-w-0 flex-1 basis-56 flex-col gap-1.5">
      <p className="text-sm font-medium">
        {nome} <Selo tom={tom}>{rotulo}</Selo>
      </p>
      <BarraDoTeto pct={pct ?? 100} cor={cor} />
      <p className="text-xs text-slate-600 tabular-nums">{apoio.filter(Boolean).join(' · ')}</p>
    </div>
  )
}

const LINHA = 'flex flex-wrap items-center justify-between gap-x-6 gap-y-2 py-3'

/**
 * `podeEditar` disables the ceiling fields and hides the row for adding a category, but the
 * figures stay visible to those who can't edit.
 */
export function AbaDasCategorias({ comparacao, historico, podeEditar }: DadosDoOrcamento & { podeEditar: boolean }) {
  const { mes, linhas, receita, avisos } = comparacao
  // An empty string means no category chosen.
  const [escolhida, setEscolhida] = useState('')
  // Once the chosen category has a line of its own, the choice counts as empty, so the same
  // ceiling is not offered in two fields. Deriving this on each render avoids an effect to reset
  // the state.
  const outra = linhas.some(({ categoriaId }) => categoriaId === escolhida) ? '' : escolhida
  // Common to the three uses of `CampoDoTeto`, so that they share the same month and the same
  // permission.
  const campo = { mes, disabled: !podeEditar }
  // Takes the category first and the months later, when the field saves. The change names that
  // category alone, which the merge in `gravarOrcamento` relies on to leave the other ceilings as
  // they are.
  const gravarTeto = (id: string) => (meses: ValoresDoAno) => gravarOrcamento(mes, { valores: { [id]: meses } })
  // The list holds just the categories with a ceiling or spending this month, so the last row is
  // the way to give a ceiling to one that has neither; its field therefore starts from zero. The
  // revenue target uses the same kind of field but writes `receitaMeta` instead of `valores`.
  return (
    <>
      <Indicadores itens={resumoDoMes(comparacao)} />
      <Avisos periodo={{ de: mes, ate: mes }} avisos={avisos} />
      <div className="grid grid-cols-1 items-start gap-4 xl:grid-cols-[minmax(0,3fr)_minmax(0,2fr)]">
        <Cartao>
          <CartaoTitulo>Teto por categoria</CartaoTitulo>
          {!linhas.length && (
            <Vazio titulo="Nem teto nem gasto neste mês." dica="Preencha pela média, ou escolha uma categoria." />
          )}
          <ul className="divide-y divide-slate-100">
            {linhas.map(linha => (
              <li key={linha.categoriaId} className={LINHA}>
                <GastoDaCategoria {...linha} />
                <CampoDoTeto
                  {...campo}
                  rotulo={`Teto de ${linha.nome}`}
                  guardado={linha.orcadoCentavos}
                  gravarMeses={gravarTeto(linha.categoriaId)}
                />
              </li>
            ))}
            {podeEditar && (
              <li data-sem-aviso className={LINHA}>
                <div className="min-w-0 flex-1 basis-56">
                  <SeletorDeCategoria
                    aria-label="Outra categoria"
                    vazio="Dar teto a outra categoria"
                    value={outra}
                    aoMudar={setEscolhida}
                  />
                </div>
                {outra && (
                  <CampoDoTeto
                    {...campo}
                    rotulo="Teto da outra categoria"
                    guardado={0}
                    gravarMeses={gravarTeto(outra)}
                  />
                )}
              </li>
            )}
          </ul>
        </Cartao>
        <div className="flex min-w-0 flex-col gap-4">
          <Cartao className="flex flex-wrap items-center justify-between gap-3">
            <h3 className="text-sm font-semibold">Meta de receita do mês</h3>
            <CampoDoTeto
              {...campo}
              rotulo="Meta de receita"
              guardado={receita.metaCentavos}
              gravarMeses={receitaMeta => gravarOrcamento(mes, { receitaMeta })}
            />
          </Cartao>
          <Cartao>
            <CartaoTitulo>Orçado e realizado, mês a mês</CartaoTitulo>
            <GraficoDeBarras
              series={SERIES}
              grupos={historico.map(um => ({
                rotulo: mesCurto(um.mes),
                valores: [um.totalOrcadoCentavos, um.totalRealizadoCentavos],
              }))}
            />
          </Cartao>
        </div>
      </div>
    </>
  )
}
