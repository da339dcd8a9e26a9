/*
 * Lets a screen choose a date range through a button that unfolds shortcuts and two date fields.
 * The caller owns the range: a choice goes up through `aoMudar` and comes back as a new `valor`,
 * while the open state lives inside the button alone. The button hands its children a function
 * that closes it, so whoever fills the panel decides which choices finish the job: a shortcut
 * closes it, a change of date leaves it open for the other end. Two front ends share that button,
 * one for free ranges and one for a fixed set of options, where one option may reveal the date
 * fields.
 */
import { CalendarRange, ChevronDown } from 'lucide-react'
import { type ReactNode, use, useId, useState } from 'react'
import type { Dia, Periodo } from '../../calendario/dias'
import { hoje } from '../../calendario/fuso'
import { diaBr } from '../../calendario/textos'
import { juntarClasses } from '../../texto/basico'
import { CampoData } from '../formulario/CampoData'
import { CampoDeFiltro, NaFilaDosFiltros } from './filtros'
import { listaDasOpcoes, nomeDaOpcao, type Opcoes } from './opcoes'
import {
  type AtalhoDeMes,
  atalhoDeDiasDoPeriodo,
  atalhoDeMesDoPeriodo,
  atalhosDeDias,
  descreverPeriodo,
  diasPadraoDoPeriodo,
  periodoDoAtalhoDeMes,
  periodoDosUltimosDias,
  periodoValido,
} from './periodo'
import { useFiltrosDaTela } from './useFiltrosDaTela'

/** O período de uma tela, que fica no endereço com os outros filtros dela. */
export const usePeriodoRapido = (dias: number = diasPadraoDoPeriodo) =>
  useFiltrosDaTela<Periodo>(periodoDosUltimosDias(dias))

interface PropsDosAtalhos<V> {
  opcoes: readonly { id: V; nome: string }[]
  /** Um período pode ser o de dois atalhos: os últimos 30 dias, no dia 30, são este mês. */
  apertados: readonly (V | null)[]
  aoMudar: (valor: V) => void
}

/**
 * The pressed look comes from `apertados` on each render and no state is kept here. A null in that
 * list matches no button, so a caller can pass the result of a lookup that found nothing.
 */
export const AtalhosDoPeriodo = <V extends string | number>({ opcoes, apertados, aoMudar }: PropsDosAtalhos<V>) => (
  // biome-ignore lint/a11y/useSemanticElements: um fieldset traria a moldura e a legenda do navegador.
  <div role="group" aria-label="Atalhos de período" className="flex flex-wrap gap-1.5">
    {opcoes.map(({ id, nome }) => (
      <button
        key={id}
        type="button"
        aria-pressed={apertados.includes(id)}
        onClick={() => aoMudar(id)}
        className={juntarClasses(
          'alvo rounded-md border px-2.5 text-sm whitespace-nowrap transition-colors',
          apertados.includes(id)
            ? 'border-marca-500 bg-marca-50 font-medium text-marca-800'
            : 'border-slate-300 bg-white text-slate-700 hover:bg-slate-50',
        )}
      >
        {nome}
      </button>
    ))}
  </div>
)

interface PropsDaPonta {
  rotulo: string
  nome: string
  dia: string
  aoMudar: (dia: string) => void
  min?: string
  max?: string
}

/**
 * The short visible word is hidden from screen readers, which get the full name from the `sr-only`
 * label instead. `useId` ties that label to its field, and keeps the two ends of a range from
 * sharing an id.
 */
function PontaDoPeriodo({ rotulo, nome, dia, aoMudar, min, max }: PropsDaPonta) {
  const id = useId()
  return (
    <div data-sem-aviso className="flex min-w-0 items-center gap-2 max-sm:basis-full">
      <span aria-hidden className="text-sm text-slate-600 max-sm:w-7">
        {rotulo}
      </span>
      <label htmlFor={id} className="sr-only">
        {nome}
      </label>
      <CampoData id={id} value={dia} aoMudar={aoMudar} min={min} max={max} className="min-w-0 max-sm:flex-1 sm:w-38" />
    </div>
  )
}

interface PropsDasDatas {
  valor: Periodo
  aoMudar: (periodo: Periodo) => void
  /** O último dia que se pode escolher no começo, enquanto não há um fim. */
  maximo?: Dia
  /** Em vez de "Até". */
  rotuloDoFim?: string
}

/**
 * Each end limits the other. With 10 to 20 March chosen, the start field gets the 20th as its
 * maximum and the end field the 10th as its minimum. An empty end hands the start over to
 * `maximo`, and an empty start leaves the end without a minimum. Every change sends the whole
 * period, with one end replaced.
 */
export const DatasDoPeriodo = ({ valor, aoMudar, maximo, rotuloDoFim = 'Até' }: PropsDasDatas) => (
  <div className="flex min-w-0 items-center gap-x-3 gap-y-2 max-sm:w-full max-sm:flex-wrap">
    <PontaDoPeriodo
      rotulo="De"
      nome="Data inicial do período"
      dia={valor.de}
      aoMudar={de => aoMudar({ ...valor, de })}
      max={valor.ate || maximo}
    />
    <PontaDoPeriodo
      rotulo={rotuloDoFim}
      nome="Data final do período"
      dia={valor.ate}
      aoMudar={ate => aoMudar({ ...valor, ate })}
      min={valor.de || undefined}
    />
  </div>
)

const DESDOBRADO = 'flex basis-full flex-wrap items-center gap-x-4 gap-y-2'

interface PropsDoBotao {
  rotulo?: string
  /** O período em poucas letras: "Últimos 30 dias". */
  escolhido: string
  /**
   * A falsy value leaves the status paragraph out altogether.
   */
  frase?: ReactNode
  /** O que está escolhido não serve, e a frase diz por quê. */
  problema?: boolean
  /** As escolhas, que se desenham com o botão aberto. */
  children: (fechar: () => void) => ReactNode
  /**
   * Applied only outside the filter row; inside it the button and the panel are laid out by the
   * row.
   */
  className?: string
}

/** Um botão na fila dos filtros, que se desdobra embaixo dela. */
export function BotaoDoPeriodo({
  rotulo = 'Período',
  escolhido,
  frase,
  problema = false,
  children,
  className,
}: PropsDoBotao) {
  // Inside the filter row the button and its panel are returned as siblings, so that the panel can
  // go after the other filters with `order-last` and take its own line. Wrapping them in one
  // element would tie the panel to the button's cell.
  const naFila = use(NaFilaDosFiltros)
  const [aberto, setAberto] = useState(false)
  // The panel's element stays in the page when closed, only hidden, so `aria-controls` has a
  // target in both states.
  const idDoPainel = useId()
  const botao = (
    <button
      // Quem o chama pela voz diz o que lê nele.
      aria-label={`${rotulo}: ${escolhido}`}
      type="button"
      aria-expanded={aberto}
      aria-controls={idDoPainel}
      onClick={() => setAberto(!aberto)}
      className="campo flex items-center gap-2 pr-2 text-left"
    >
      <CalendarRange aria-hidden size={16} className="shrink-0 text-slate-500" />
      <span className="min-w-0 flex-1 truncate">{escolhido}</span>
      <ChevronDown aria-hidden size={16} className="shrink-0 text-slate-500" />
    </button>
  )
  const linha = frase && (
    <p role="status" className={juntarClasses('text-xs', problema ? 'font-medium text-amber-800' : 'text-slate-600')}>
      {frase}
    </p>
  )
  // The choices are built only while open. Closing unmounts them, and reopening draws them again
  // from the current value.
  const escolhas = aberto && children(() => setAberto(false))
  // In the row the phrase sits inside the panel and hides with it, except when there is a problem:
  // then the panel stays visible after closing, without the choices, so the reason can still be
  // read. Outside the row the phrase is a sibling of the panel and shows either way.
  if (naFila)
    return (
      <>
        <CampoDeFiltro nome={rotulo} className="sm:w-auto sm:min-w-44">
          {botao}
        </CampoDeFiltro>
        <div
          id={idDoPainel}
          className={juntarClasses(DESDOBRADO, 'order-last col-span-2', !aberto && !problema && 'hidden')}
        >
          {escolhas}
          {linha}
        </div>
      </>
    )
  return (
    <div data-sem-aviso className={juntarClasses('flex min-w-0 flex-wrap items-center gap-x-3 gap-y-2.5', className)}>
      <div className="max-sm:w-full sm:min-w-44">{botao}</div>
      {linha}
      <div id={idDoPainel} className={juntarClasses(DESDOBRADO, !aberto && 'hidden')}>
        {escolhas}
      </div>
    </div>
  )
}

/**
 * One table names both the month shortcuts and the text on the button, so the two read the same.
 */
const NOMES_DOS_MESES = { 'este-mes': 'Este mês', 'mes-passado': 'Mês passado' } as const

/**
 * Day shortcuts have numbers as ids and month shortcuts have strings. `PeriodoRapido` tells them
 * apart by that type alone, so a new kind of shortcut needs a test of its own there.
 */
const ATALHOS = [
  ...atalhosDeDias.map(dias => ({ id: dias, nome: `${dias} dias` })),
  ...listaDasOpcoes<AtalhoDeMes>(NOMES_DOS_MESES),
]

/** O período em poucas letras, para o botão que o abre. */
function nomeDoPeriodo(periodo: Periodo, diaDeHoje: Dia): string {
  // Comes first because the last line formats both ends, which needs a complete period.
  if (!periodoValido(periodo)) return 'Escolha as datas'
  // Months are tried before days, so a range that fits both takes the month's name on the button,
  // although both shortcuts appear pressed.
  const mes = atalhoDeMesDoPeriodo(periodo, diaDeHoje)
  if (mes) return NOMES_DOS_MESES[mes]
  const dias = atalhoDeDiasDoPeriodo(periodo, diaDeHoje)
  if (dias) return dias === 1 ? 'Hoje' : `Últimos ${dias} dias`
  // Any other single day is written once, and not as a range from a day to itself.
  return periodo.de === periodo.ate ? diaBr(periodo.de) : `${diaBr(periodo.de)} a ${diaBr(periodo.ate)}`
}

interface PropsDoPeriodo {
  valor: Periodo
  aoMudar: (periodo: Periodo) => void
  /** Vai depois da descrição: "— 12 registros". */
  complemento?: ReactNode
  className?: string
}

export function PeriodoRapido({ valor, aoMudar, complemento, className }: PropsDoPeriodo) {
  // Read once per render and passed on, so the name, the phrase, the pressed shortcuts and the
  // date limit agree even around midnight.
  const diaDeHoje = hoje()
  const valido = periodoValido(valor)
  return (
    <BotaoDoPeriodo
      escolhido={nomeDoPeriodo(valor, diaDeHoje)}
      problema={!valido}
      frase={
        <>
          {valido ? 'Mostrando ' : ''}
          {descreverPeriodo(valor, diaDeHoje)}
          {valido && complemento ? <> {complemento}</> : null}
        </>
      }
      className={className}
    >
      {fechar => (
        <>
          <AtalhosDoPeriodo
            opcoes={ATALHOS}
            apertados={[atalhoDeMesDoPeriodo(valor, diaDeHoje), atalhoDeDiasDoPeriodo(valor, diaDeHoje)]}
            aoMudar={atalho => {
              aoMudar(
                typeof atalho === 'number'
                  ? periodoDosUltimosDias(atalho, diaDeHoje)
                  : periodoDoAtalhoDeMes(atalho, diaDeHoje),
              )
              fechar()
            }}
          />
          <DatasDoPeriodo valor={valor} aoMudar={aoMudar} maximo={diaDeHoje} />
        </>
      )}
    </BotaoDoPeriodo>
  )
}

interface PropsDasOpcoes<V extends string> {
  valor: V
  opcoes: Opcoes<V>
  aoMudar: (valor: V) => void
  /** A opção que deixa escolher os dias. */
  porDatas?: { opcao: V; dias: Periodo; aoMudar: (dias: Periodo) => void; problema?: string | null }
}

/** O mesmo botão, para a tela que só conhece alguns períodos. */
export function PeriodoDeOpcoes<V extends string>({ valor, opcoes, aoMudar, porDatas }: PropsDasOpcoes<V>) {
  const diaDeHoje = hoje()
  // Set only while the chosen option is the one that opens the dates. With any other option the
  // dates in `porDatas` are ignored, even if they are incomplete.
  const datas = porDatas?.opcao === valor ? porDatas : undefined
  // A fixed option is always valid. With dates, the period must be valid and the screen must
  // report no `problema` of its own. It can be false only when `datas` exists, which the `datas!`
  // below relies on.
  const valido = !datas || (periodoValido(datas.dias) && !datas.problema)
  return (
    <BotaoDoPeriodo
      escolhido={datas ? nomeDoPeriodo(datas.dias, diaDeHoje) : (nomeDaOpcao(opcoes, valor) ?? '')}
      problema={!valido}
      frase={!valido && (datas?.problema ?? descreverPeriodo(datas!.dias, diaDeHoje))}
    >
      {fechar => (
        <>
          <AtalhosDoPeriodo
            opcoes={listaDasOpcoes(opcoes)}
            apertados={[valor]}
            aoMudar={escolhida => {
              aoMudar(escolhida)
              // The option that opens the dates keeps the panel open, since its fields appear
              // there on the next render. Without `porDatas` the comparison is with undefined, so
              // every choice closes.
              if (escolhida !== porDatas?.opcao) fechar()
            }}
          />
          {datas && <DatasDoPeriodo valor={datas.dias} aoMudar={datas.aoMudar} maximo={diaDeHoje} />}
        </>
      )}
    </BotaoDoPeriodo>
  )
}
