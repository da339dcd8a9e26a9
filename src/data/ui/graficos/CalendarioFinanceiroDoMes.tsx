/*
 * Lays a month out in seven columns and tints each day by the larger of its incoming and outgoing
 * amounts. The calendar finds the largest such amount in the month and passes it to the cells,
 * which turn their own share of it into an opacity. Both sides measure a day with the same
 * function, so that share does not exceed 1.
 */
import { DIAS_CURTOS } from '../../calendario/textos'
import { juntarClasses } from '../../texto/basico'
import { formatarCentavos, formatarCentavosMinimo } from '../../texto/dinheiro'
import { Legenda, SemDados } from './moldura'
import { PALETA_FINANCEIRA } from './paleta'

export interface DiaFinanceiro {
  /** O dia ISO; é a chave. */
  data: string
  dia: number
  /** 0 é domingo; só o do primeiro dia conta. */
  diaDaSemana: number
  aReceberCentavos: number
  aPagarCentavos: number
  hoje?: boolean
  vencido?: boolean
}

interface PropsDoCalendario {
  dias: readonly DiaFinanceiro[]
  aoClicarNoDia?: (dia: DiaFinanceiro) => void
}

/**
 * Takes the larger side, not the sum or the balance, so 500 in and 500 out still counts as 500
 * instead of cancelling out.
 */
const tamanhoDoDia = ({ aReceberCentavos, aPagarCentavos }: DiaFinanceiro) => Math.max(aReceberCentavos, aPagarCentavos)

/**
 * Just the first cell is given a column, and the grid places the others after it. The days must
 * therefore come in date order and without gaps; a first day with diaDaSemana 3 starts in column
 * 4.
 */
export function CalendarioFinanceiroDoMes({ dias, aoClicarNoDia }: PropsDoCalendario) {
  const [primeiro] = dias
  if (!primeiro) return <SemDados>Sem mês para desenhar.</SemDados>
  const maior = Math.max(1, ...dias.map(tamanhoDoDia))
  return (
    <div className="flex min-w-0 flex-col gap-2">
      <div className="grid grid-cols-7 gap-1">
        {DIAS_CURTOS.map(nome => (
          <span key={nome} aria-hidden className="text-center text-xs text-slate-600">
            {nome}
          </span>
        ))}
        {dias.map((dia, i) => (
          <div key={dia.data} className="grid" style={i === 0 ? { gridColumnStart: dia.diaDaSemana + 1 } : undefined}>
            <CelulaDoDia dia={dia} maior={maior} aoClicar={aoClicarNoDia} />
          </div>
        ))}
      </div>
      <div className="flex flex-wrap gap-x-4 gap-y-1 text-xs text-slate-600">
        <Legenda
          itens={[
            { nome: 'entra', cor: PALETA_FINANCEIRA.entrada },
            { nome: 'sai', cor: PALETA_FINANCEIRA.saida },
          ]}
        />
        a intensidade é o tamanho do dia
      </div>
    </div>
  )
}

interface PropsDaCelula {
  dia: DiaFinanceiro
  maior: number
  aoClicar?: (dia: DiaFinanceiro) => void
}

/**
 * The tint takes the entrada colour when both sides are equal. Its opacity has a floor of 0.14 so
 * that small days stay visible: with maior at 100, a day of 5 gets 0.14 and a day of 50 gets 0.50.
 * The isolate class keeps the negative z-index of the tint inside the cell, behind the text.
 */
function CelulaDoDia({ dia, maior, aoClicar }: PropsDaCelula) {
  const tamanho = tamanhoDoDia(dia)
  const { entrada, saida } = PALETA_FINANCEIRA
  const texto = `${dia.dia}: entra ${formatarCentavos(dia.aReceberCentavos)} · sai ${formatarCentavos(dia.aPagarCentavos)}`
  const estilo = juntarClasses(
    'relative isolate flex min-h-12 min-w-0 flex-col items-center justify-center overflow-hidden rounded-md border bg-white leading-4',
    dia.hoje ? 'border-2 border-marca-600' : 'border-slate-200',
  )
  const conteudo = (
    <>
      {tamanho > 0 && (
        <span
          aria-hidden
          className="absolute inset-0 -z-1"
          style={{
            backgroundColor: dia.aReceberCentavos >= dia.aPagarCentavos ? entrada : saida,
            opacity: Math.max(0.14, tamanho / maior).toFixed(2),
          }}
        />
      )}
      <span className={juntarClasses('text-xs tabular-nums', dia.hoje && 'font-bold', dia.vencido && 'opacity-80')}>
        {dia.dia}
      </span>
      {tamanho > 0 && (
        <span className="max-w-full truncate text-[11px] font-medium tabular-nums max-sm:text-[10px] max-sm:tracking-tight">
          {formatarCentavosMinimo(tamanho)}
        </span>
      )}
    </>
  )
  // A day without an amount stays a plain div even when there is a handler, so it takes no
  // keyboard focus.
  return aoClicar && tamanho > 0 ? (
    <button
      type="button"
      title={texto}
      onClick={() => aoClicar(dia)}
      className={juntarClasses(estilo, 'hover:border-slate-500')}
    >
      {conteudo}
    </button>
  ) : (
    <div title={texto} className={estilo}>
      {conteudo}
    </div>
  )
}
