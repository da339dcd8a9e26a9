import { CalendarRange } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import type { Periodo } from '../../calendario/dias'
import { hoje } from '../../calendario/fuso'
import { juntarClasses } from '../../texto/basico'
import { CampoData } from '../formulario/CampoData'
import { Botao } from '../pagina/Botao'
import {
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

export function PeriodoRapido({ valor, onChange, complemento, className }: PropsDoPeriodo) {
  const [aberto, setAberto] = useState(false)
  const diaDeHoje = hoje()
  const valido = periodoValido(valor)
  const diasDoAtalho = atalhoDeDiasDoPeriodo(valor, diaDeHoje)
  const mesDoAtalho = atalhoDeMesDoPeriodo(valor, diaDeHoje)

  return (
    <div data-sem-aviso className={juntarClasses('flex min-w-0 flex-col gap-2', className)}>
      <div
        className={juntarClasses(
          'flex flex-wrap items-center gap-x-4 gap-y-2 max-sm:order-last',
          !aberto && 'max-sm:hidden',
        )}
      >
        <div className="flex flex-wrap items-center gap-1.5">
          <span className="mr-1 text-sm font-medium text-slate-700 max-sm:w-full">Período</span>
          {/* biome-ignore lint/a11y/useSemanticElements: um fieldset traria a moldura e a legenda do navegador. */}
          <div role="group" aria-label="Atalhos de período" className="flex flex-wrap gap-1.5">
            {atalhosDeDias.map(dias => (
              <Atalho
                key={dias}
                apertado={diasDoAtalho === dias}
                onClick={() => onChange(periodoDosUltimosDias(dias, diaDeHoje))}
              >
                {dias} dias
              </Atalho>
            ))}
            <Atalho
              apertado={mesDoAtalho === 'este-mes'}
              onClick={() => onChange(periodoDoAtalhoDeMes('este-mes', diaDeHoje))}
            >
              Este mês
            </Atalho>
            <Atalho
              apertado={mesDoAtalho === 'mes-passado'}
              onClick={() => onChange(periodoDoAtalhoDeMes('mes-passado', diaDeHoje))}
            >
              Mês passado
            </Atalho>
          </div>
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
      </div>
      <div className="flex items-center gap-3">
        <p
          role="status"
          className={juntarClasses('min-w-0 flex-1 text-sm', valido ? 'text-slate-600' : 'font-medium text-amber-800')}
        >
          {valido ? 'Mostrando ' : ''}
          {descreverPeriodo(valor, diaDeHoje)}
          {valido && complemento ? <> {complemento}</> : null}
        </p>
        <Botao
          variante="secundario"
          icone={<CalendarRange aria-hidden size={16} />}
          aria-expanded={aberto}
          onClick={() => setAberto(!aberto)}
          className="sm:hidden"
        >
          Período
        </Botao>
      </div>
    </div>
  )
}
