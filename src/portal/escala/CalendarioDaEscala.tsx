/*
 * A month is drawn as a seven-column grid of buttons, and the chosen day as a card. Both take
 * their wording from rotuloDoDia, so the grid's hidden text and the card's title agree. Neither
 * keeps state: the parent owns the chosen day and receives each click through "escolher".
 */
import { type Dia, diaDaSemana, type Mes } from '@/data/calendario/dias'
import { comInicialMaiuscula, juntarClasses } from '@/data/texto/basico'
import { DiaNoBotao } from '@/data/ui/mes/DiaNoBotao'
import type { DiaDaEscala } from '@/escalas/valendo/diasDaEscala'
import { CartaoDoPortal, SeloDoPortal } from '../moldura/blocos/kit'
import { diaPorExtenso } from '../moldura/datasEmPalavras'
import { entradaMaisComum, horaCurta, rotuloDoDia } from './rotuloDoDia'

/**
 * Monday first, the same order casasVazias counts in: a month that begins on a Sunday needs six
 * blanks before its first day.
 */
const SEMANA = ['seg', 'ter', 'qua', 'qui', 'sex', 'sáb', 'dom']

/** Quantas casas vazias antes do dia 1, com a semana a começar na segunda. */
const casasVazias = (mes: Mes): number => (diaDaSemana(`${mes}-01`) + 6) % 7

interface PropsDoCalendario {
  mes: Mes
  /**
   * Expected in calendar order from day 1, since the buttons follow the array and the blanks are
   * counted for the first of the month.
   */
  dias: readonly DiaDaEscala[]
  escolhido: Dia
  escolher: (dia: Dia) => void
  hoje: Dia
}

export function CalendarioDaEscala({ mes, dias, escolhido, escolher, hoje }: PropsDoCalendario) {
  const comum = entradaMaisComum(dias)
  // Small mark under the number. If most days start at 19:00, one starting at 07:00 shows "07h",
  // one at 06:30 shows "06:30", and the 19:00 days show nothing. Days off and absences have no
  // start time, so they stay unmarked too. The mark is hidden from screen readers, which get the
  // full title instead.
  const marca = ({ tipo, entrada }: DiaDaEscala) =>
    tipo === 'ferias' ? 'fér.' : tipo === 'feriado' ? 'fer.' : entrada && entrada !== comum ? horaCurta(entrada) : ''
  return (
    <div className="grid grid-cols-7 gap-1">
      {SEMANA.map(nome => (
        <span key={nome} aria-hidden className="py-1 text-center text-xs text-slate-600">
          {nome}
        </span>
      ))}
      {Array.from({ length: casasVazias(mes) }, (_, i) => (
        <span key={`vazia-${i}`} />
      ))}
      {dias.map(dia => (
        <button
          key={dia.dia}
          type="button"
          aria-pressed={dia.dia === escolhido}
          onClick={() => escolher(dia.dia)}
          className={juntarClasses(
            'flex aspect-square min-h-11 flex-col items-center justify-center rounded-lg text-base tabular-nums',
            dia.tipo === 'trabalha' ? 'bg-marca-600 font-semibold text-white' : 'bg-slate-100 text-slate-600',
            dia.dia === hoje && 'ring-2 ring-marca-800 ring-offset-1 ring-offset-white',
            dia.dia === escolhido && 'outline-2 outline-offset-2 outline-slate-900',
          )}
        >
          <DiaNoBotao dia={dia.dia} />
          <span className="sr-only">
            {rotuloDoDia(dia).titulo}
            {dia.dia === hoje && ', hoje'}
          </span>
          {marca(dia) && (
            <span aria-hidden className="text-[0.6875rem] leading-3">
              {marca(dia)}
            </span>
          )}
        </button>
      ))}
    </div>
  )
}

/**
 * The second line and the address are left out when empty, as on an ordinary day off.
 */
export function DiaEscolhido({ dia, hoje }: { dia: DiaDaEscala; hoje: Dia }) {
  const { titulo, linha } = rotuloDoDia(dia)
  return (
    <CartaoDoPortal className="flex flex-col gap-1 p-4">
      <p className="text-sm text-slate-600">{comInicialMaiuscula(diaPorExtenso(dia.dia, hoje))}</p>
      <p className="text-lg font-semibold text-slate-900">{titulo}</p>
      {linha && <p>{linha}</p>}
      {dia.endereco && <p className="text-sm text-slate-600">{dia.endereco}</p>}
      {dia.dia === hoje && (
        <span>
          <SeloDoPortal>Hoje</SeloDoPortal>
        </span>
      )}
    </CartaoDoPortal>
  )
}
