import { CalendarRange, ChevronDown } from 'lucide-react'
import { type ReactNode, use, useId, useState } from 'react'
import type { Dia, Periodo } from '../../calendario/dias'
import { hoje } from '../../calendario/fuso'
import { diaBr } from '../../calendario/textos'
import { juntarClasses } from '../../texto/basico'
import { CampoData } from '../formulario/CampoData'
import { CampoDeFiltro, NaFilaDosFiltros } from './filtros'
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

interface PropsDoAtalho {
  apertado: boolean
  onClick: () => void
  children: ReactNode
}

const Atalho = ({ apertado, onClick, children }: PropsDoAtalho) => (
  <button
    type="button"
    aria-pressed={apertado}
    onClick={onClick}
    className={juntarClasses(
      'alvo rounded-md border px-2.5 text-sm whitespace-nowrap transition-colors',
      apertado
        ? 'border-marca-500 bg-marca-50 font-medium text-marca-800'
        : 'border-slate-300 bg-white text-slate-700 hover:bg-slate-50',
    )}
  >
    {children}
  </button>
)

interface PropsDaPonta {
  rotulo: string
  nome: string
  dia: string
  onChange: (dia: string) => void
  min?: string
  max?: string
}

function PontaDoPeriodo({ rotulo, nome, dia, onChange, min, max }: PropsDaPonta) {
  const id = useId()
  return (
    <div data-sem-aviso className="flex min-w-0 items-center gap-2 max-sm:basis-full">
      <span aria-hidden className="text-sm text-slate-600 max-sm:w-7">
        {rotulo}
      </span>
      <label htmlFor={id} className="sr-only">
        {nome}
      </label>
      <CampoData
        id={id}
        value={dia}
        onChange={onChange}
        min={min}
        max={max}
        className="min-w-0 max-sm:flex-1 sm:w-38"
      />
    </div>
  )
}

interface PropsDoPeriodo {
  valor: Periodo
  onChange: (periodo: Periodo) => void
  /** Vai depois da descrição: "— 12 registros". */
  complemento?: ReactNode
  className?: string
}

const NOMES_DOS_MESES = { 'este-mes': 'Este mês', 'mes-passado': 'Mês passado' } as const
const ATALHOS_DE_MES = Object.keys(NOMES_DOS_MESES) as AtalhoDeMes[]

/** O período em poucas letras, para o botão que o abre. */
function nomeDoPeriodo(periodo: Periodo, diaDeHoje: Dia): string {
  if (!periodoValido(periodo)) return 'Escolha as datas'
  const mes = atalhoDeMesDoPeriodo(periodo, diaDeHoje)
  if (mes) return NOMES_DOS_MESES[mes]
  const dias = atalhoDeDiasDoPeriodo(periodo, diaDeHoje)
  if (dias) return dias === 1 ? 'Hoje' : `Últimos ${dias} dias`
  return periodo.de === periodo.ate ? diaBr(periodo.de) : `${diaBr(periodo.de)} a ${diaBr(periodo.ate)}`
}

const DESDOBRADO = 'flex basis-full flex-wrap items-center gap-x-4 gap-y-2'

/** Um botão na fila dos filtros, que se desdobra embaixo dela. */
export function PeriodoRapido({ valor, onChange, complemento, className }: PropsDoPeriodo) {
  const naFila = use(NaFilaDosFiltros)
  const [aberto, setAberto] = useState(false)
  const [idDoBotao, idDoPainel] = [useId(), useId()]
  const diaDeHoje = hoje()
  const valido = periodoValido(valor)
  const diasDoAtalho = atalhoDeDiasDoPeriodo(valor, diaDeHoje)
  const mesDoAtalho = atalhoDeMesDoPeriodo(valor, diaDeHoje)
  const escolher = (periodo: Periodo) => {
    onChange(periodo)
    setAberto(false)
  }

  const botao = (
    <button
      aria-label={naFila ? undefined : 'Período'}
      id={idDoBotao}
      type="button"
      aria-expanded={aberto}
      aria-controls={idDoPainel}
      aria-describedby={`${idDoBotao}-valor`}
      onClick={() => setAberto(!aberto)}
      className="campo flex items-center gap-2 pr-2 text-left"
    >
      <CalendarRange aria-hidden size={16} className="shrink-0 text-slate-500" />
      <span id={`${idDoBotao}-valor`} className="min-w-0 flex-1 truncate">
        {nomeDoPeriodo(valor, diaDeHoje)}
      </span>
      <ChevronDown aria-hidden size={16} className="shrink-0 text-slate-500" />
    </button>
  )
  const frase = (
    <p role="status" className={juntarClasses('text-xs', valido ? 'text-slate-600' : 'font-medium text-amber-800')}>
      {valido ? 'Mostrando ' : ''}
      {descreverPeriodo(valor, diaDeHoje)}
      {valido && complemento ? <> {complemento}</> : null}
    </p>
  )
  const escolhas = aberto && (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: um fieldset traria a moldura e a legenda do navegador. */}
      <div role="group" aria-label="Atalhos de período" className="flex flex-wrap gap-1.5">
        {atalhosDeDias.map(dias => (
          <Atalho
            key={dias}
            apertado={diasDoAtalho === dias}
            onClick={() => escolher(periodoDosUltimosDias(dias, diaDeHoje))}
          >
            {dias} dias
          </Atalho>
        ))}
        {ATALHOS_DE_MES.map(mes => (
          <Atalho
            key={mes}
            apertado={mesDoAtalho === mes}
            onClick={() => escolher(periodoDoAtalhoDeMes(mes, diaDeHoje))}
          >
            {NOMES_DOS_MESES[mes]}
          </Atalho>
        ))}
      </div>
      <div className="flex min-w-0 items-center gap-x-3 gap-y-2 max-sm:w-full max-sm:flex-wrap">
        <PontaDoPeriodo
          rotulo="De"
          nome="Data inicial do período"
          dia={valor.de}
          onChange={de => onChange({ ...valor, de })}
          max={valor.ate || diaDeHoje}
        />
        <PontaDoPeriodo
          rotulo="Até"
          nome="Data final do período"
          dia={valor.ate}
          onChange={ate => onChange({ ...valor, ate })}
          min={valor.de}
        />
      </div>
    </>
  )
  if (naFila)
    return (
      <>
        <CampoDeFiltro nome="Período" className="sm:w-auto sm:min-w-44">
          {botao}
        </CampoDeFiltro>
        <div
          id={idDoPainel}
          className={juntarClasses(DESDOBRADO, 'order-last col-span-2', !aberto && valido && 'hidden')}
        >
          {escolhas}
          {frase}
        </div>
      </>
    )
  return (
    <div data-sem-aviso className={juntarClasses('flex min-w-0 flex-wrap items-center gap-x-3 gap-y-2.5', className)}>
      <div className="max-sm:w-full sm:min-w-44">{botao}</div>
      {frase}
      <div id={idDoPainel} className={juntarClasses(DESDOBRADO, !aberto && 'hidden')}>
        {escolhas}
      </div>
    </div>
  )
}
