/*
 * Renders a finished comparison on screen: a compact summary, the side-by-side table, the
 * warnings, the price alternatives and the reasons for cost differences. The components hold no
 * state and calculate no costs; they receive the options as props and take labels and cell texts
 * from the same reading functions as the printed report. The one action is aoLevar, passed down to
 * a button that returns the chosen option to the caller. Sections for warnings and reasons render
 * nothing when they have no content.
 */
import { ArrowRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { Painel, SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { emPessoas } from '../precos/precoPosto'
import type { ComparacaoDeEscalas, OpcaoDeEscala } from './compararEscalas'
import { diferencaPorMes, LINHAS_DO_LADO_A_LADO, situacaoDaEscala } from './leituraDaComparacao'

type Levar = (opcao: OpcaoDeEscala) => void

interface PropsDaOpcao {
  opcao: OpcaoDeEscala
  maisBarata: string | null
}

function SituacaoDaEscala({ opcao, maisBarata }: PropsDaOpcao) {
  const { rotulo, tom } = situacaoDaEscala(opcao, maisBarata)
  return <Selo tom={tom}>{rotulo}</Selo>
}

/**
 * An option without linhas has nothing to take to a proposal, so no button appears. The explicit
 * comparison matters: a bare length of 0 would be rendered by React as the character 0.
 */
const BotaoDeLevar = ({ opcao, aoLevar }: { opcao: OpcaoDeEscala; aoLevar: Levar }) =>
  opcao.linhas.length > 0 && (
    <Botao
      variante="escritorio"
      aria-label={`Levar ${opcao.tipo} para uma proposta`}
      icone={<ArrowRight aria-hidden size={14} />}
      onClick={() => aoLevar(opcao)}
    >
      Levar
    </Botao>
  )

interface PropsDaComparacao {
  comparacao: ComparacaoDeEscalas
  aoLevar: Levar
}

/** No celular: uma linha por escala, antes de tudo. */
export const ResumoDaComparacao = ({
  comparacao: { escalas, maisBarata },
  descricao,
  aoLevar,
}: PropsDaComparacao & { descricao: string }) => (
  <section className="cartao lg:hidden">
    <h3 className="font-semibold text-slate-900">Resumo</h3>
    <p className="text-sm text-slate-600">{descricao}</p>
    <ul className="mt-2 divide-y divide-slate-200">
      {escalas.map(opcao => (
        <li key={opcao.tipo} className="flex items-start justify-between gap-3 py-2.5">
          <span className="flex shrink-0 flex-col items-start gap-2">
            <span className="flex flex-wrap items-center gap-2 font-medium text-slate-900">
              {opcao.tipo}
              <SituacaoDaEscala opcao={opcao} maisBarata={maisBarata} />
            </span>
            <BotaoDeLevar opcao={opcao} aoLevar={aoLevar} />
          </span>
          <span className="text-right text-sm tabular-nums">
            {opcao.custoMensalCentavos === null ? (
              <span className="text-slate-600">{opcao.cabe ? 'falta dado' : 'não cabe'}</span>
            ) : (
              <>
                <b className="block text-slate-900">{formatarCentavos(opcao.custoMensalCentavos)}</b>
                <span className="text-xs text-slate-600">{emPessoas(opcao.pessoas)} pessoas · custo no mês</span>
              </>
            )}
          </span>
        </li>
      ))}
    </ul>
  </section>
)

/**
 * Keeps the first column in view while the table scrolls sideways. The opaque background and the
 * z-index stop the scrolled cells from showing through the labels, so any replacement colour must
 * be opaque too.
 */
const CELULA_PRESA = 'sticky left-0 z-10 min-w-36 bg-white px-3 text-left font-normal sm:min-w-48'

/**
 * The header holds status and button per scale, and the body runs the shared row functions, one
 * row per label and one cell per option. Row labels and option types serve as React keys, so
 * neither may repeat. The cheapest column is tinted by comparing tipo with maisBarata in the
 * header and again in the cells; with maisBarata null no column is tinted. Shift texts are split
 * at their separator into lines, which whitespace-pre makes visible.
 */
export const LadoALado = ({ comparacao: { escalas, maisBarata }, aoLevar }: PropsDaComparacao) => (
  <Painel className="overflow-x-auto">
    <table className="w-full text-sm tabular-nums">
      <caption className="sr-only">As escalas lado a lado</caption>
      <thead>
        <tr className="align-top">
          <th scope="col" className={CELULA_PRESA}>
            <span className="sr-only">O que se compara</span>
          </th>
          {escalas.map(opcao => (
            <th
              key={opcao.tipo}
              scope="col"
              className={juntarClasses('px-3 py-3 text-right', opcao.tipo === maisBarata && 'bg-emerald-50')}
            >
              <span className="flex flex-col items-end gap-1.5">
                <span className="font-semibold text-slate-900">{opcao.tipo}</span>
                <SituacaoDaEscala opcao={opcao} maisBarata={maisBarata} />
                <BotaoDeLevar opcao={opcao} aoLevar={aoLevar} />
              </span>
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {LINHAS_DO_LADO_A_LADO.map(({ rotulo, texto, total, componente }) => (
          <tr
            key={rotulo}
            className={juntarClasses(
              total && 'border-t border-slate-300 font-semibold text-slate-900',
              componente ? 'text-slate-600' : !total && 'text-slate-800',
            )}
          >
            <th scope="row" className={juntarClasses(CELULA_PRESA, 'py-1.5', total && 'font-semibold!')}>
              {rotulo}
            </th>
            {escalas.map(opcao => (
              <td
                key={opcao.tipo}
                className={juntarClasses(
                  'px-3 py-1.5 text-right whitespace-pre',
                  opcao.tipo === maisBarata && 'bg-emerald-50',
                )}
              >
                {texto(opcao).replaceAll(' · ', '\n')}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  </Painel>
)

const PONTOS = { ambar: 'bg-amber-500', vermelho: 'bg-red-600', cinza: 'bg-slate-400' }

/**
 * The dot is hidden from screen readers, so colour carries no meaning there and the text must
 * stand by itself. Red also colours the text, while the other two colours affect the dot alone.
 */
const Ponto = ({ cor, children }: { cor: keyof typeof PONTOS; children: ReactNode }) => (
  <li className={juntarClasses('flex gap-2', cor === 'vermelho' && 'text-red-700')}>
    <span aria-hidden className={juntarClasses('mt-1.5 size-2 shrink-0 rounded-full', PONTOS[cor])} />
    <span>{children}</span>
  </li>
)

export function PesoDeCadaEscala({ escalas }: { escalas: readonly OpcaoDeEscala[] }) {
  // An option enters for any one of three reasons: it does not fit, it has a sobra, or it has
  // warnings. Unlike the printed report, which splits these into two sections, one entry here can
  // show the reason for not fitting together with the warnings.
  const comPeso = escalas.filter(({ cabe, sobra, avisos }) => !cabe || sobra || avisos.length)
  if (!comPeso.length) return null
  return (
    <SecaoDaPagina>
      <h3 className="font-semibold text-slate-900">O que pesa em cada escala</h3>
      <dl className="mt-2 flex flex-col gap-3 text-sm text-slate-700">
        {comPeso.map(({ tipo, cabe, motivo, comoResolver, sobra, avisos }) => (
          <div key={tipo}>
            <dt className="font-medium text-slate-900">{tipo}</dt>
            <dd>
              {!cabe && (
                <p>
                  Não cabe: {motivo} <span className="text-slate-500">{comoResolver}</span>
                </p>
              )}
              <ul className="flex flex-col gap-1">
                {sobra && <Ponto cor="ambar">{sobra.texto}</Ponto>}
                {avisos.map(({ texto, grave }) => (
                  <Ponto key={texto} cor={grave ? 'vermelho' : 'cinza'}>
                    {texto}
                  </Ponto>
                ))}
              </ul>
            </dd>
          </div>
        ))}
      </dl>
    </SecaoDaPagina>
  )
}

export interface AlternativaDePreco {
  id: string
  titulo: string
  subtitulo: string
  /** É a que a tabela lado a lado usa. */
  emUso: boolean
  /**
   * Holds the reason the alternative does not apply. Its presence greys the column, shows the text
   * as a tooltip and takes the prices out of the contest for the lowest, though they are still
   * displayed.
   */
  naoServe?: string
  /**
   * TabelaDePrecos reads this list by position, so the alternatives in one table must hold the
   * same scales in the same order. A different order would put prices beside the wrong row label.
   */
  escalas: readonly OpcaoDeEscala[]
}

interface PropsDosPrecos {
  titulo: string
  alternativas: readonly AlternativaDePreco[]
}

/** O preço do mês de cada escala em cada alternativa; o menor da linha em negrito. */
export function TabelaDePrecos({ titulo, alternativas }: PropsDosPrecos) {
  // Row labels come from the first alternative alone. With no alternatives the list is empty and
  // the table keeps just its caption and heading.
  const tipos = alternativas[0]?.escalas.map(({ tipo }) => tipo) ?? []
  return (
    <Painel className="overflow-x-auto">
      <table className="w-full text-sm tabular-nums">
        <caption className="px-3 pt-3 text-left font-semibold text-slate-900">{titulo}</caption>
        <thead>
          <tr className="align-bottom">
            <th scope="col" className={juntarClasses(CELULA_PRESA, 'py-2 font-medium!')}>
              Escala
            </th>
            {alternativas.map(({ id, titulo: nome, subtitulo, emUso, naoServe }) => (
              <th
                key={id}
                scope="col"
                title={naoServe}
                className={juntarClasses('min-w-32 px-3 py-2 text-right font-normal', naoServe && 'text-slate-500')}
              >
                <span className="block font-medium">{nome}</span>
                <span className="block text-xs text-slate-600">{subtitulo}</span>
                {emUso && <span className="block text-xs text-marca-700">em uso no lado a lado</span>}
                {naoServe && <span className="block text-xs">não serve para esta função</span>}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className="divide-y divide-slate-200">
          {tipos.map((tipo, linha) => {
            // One price per alternative, in the same order as the columns; the index is reused
            // below to find both the price and its naoServe. A shorter list of scales gives null,
            // shown as a dash.
            const precos = alternativas.map(({ escalas }) => escalas[linha]?.precoMensalCentavos ?? null)
            // Nulls must go before the conversion, since Number(null) is 0 and would win as the
            // lowest. With prices 500000, null, 480000 marked naoServe and 520000, the minimum is
            // taken from 500000 and 520000, so the first column is bold and the cheaper unusable
            // one is not. Equal lowest prices are all bold. When nothing is left, Math.min returns
            // Infinity, which matches no price in the row.
            const menor = Math.min(
              ...precos.filter((preco, i) => preco !== null && !alternativas[i]!.naoServe).map(Number),
            )
            return (
              <tr key={tipo}>
                <th scope="row" className={juntarClasses(CELULA_PRESA, 'py-2')}>
                  {tipo}
                </th>
                {alternativas.map(({ id, escalas, naoServe }, i) => {
                  // Cost is looked up apart from price because either may be missing: a cell can
                  // show a dash for the price and still print the cost beneath it.
                  const custo = escalas[linha]?.custoMensalCentavos ?? null
                  const preco = precos[i] ?? null
                  return (
                    <td key={id} className={juntarClasses('px-3 py-2 text-right', naoServe && 'text-slate-500')}>
                      <span
                        className={juntarClasses(preco !== null && preco === menor && !naoServe && 'font-semibold')}
                      >
                        {preco === null ? '—' : formatarCentavos(preco)}
                      </span>
                      {custo !== null && (
                        <span className="block text-xs text-slate-600">custo {formatarCentavos(custo)}</span>
                      )}
                    </td>
                  )
                })}
              </tr>
            )
          })}
        </tbody>
      </table>
    </Painel>
  )
}

export function PorQueADiferenca({ porque }: Pick<ComparacaoDeEscalas, 'porque'>) {
  // Differences without a stated reason are dropped, the same filter the printed report uses. If
  // none remain, the heading goes too.
  const comMotivo = porque.filter(({ motivos }) => motivos.length)
  if (!comMotivo.length) return null
  return (
    <SecaoDaPagina>
      <h3 className="font-semibold text-slate-900">Por que a diferença</h3>
      <ul className="mt-2 flex flex-col gap-2 text-sm text-slate-700">
        {comMotivo.map(({ tipo, diferencaCentavos, motivos }) => (
          <li key={tipo}>
            <b className="text-slate-900">{tipo}</b>: {diferencaPorMes(diferencaCentavos)} — {motivos.join('; ')}.
          </li>
        ))}
      </ul>
    </SecaoDaPagina>
  )
}
