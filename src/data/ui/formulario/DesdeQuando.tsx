import { SEMPRE } from '@nuvem/comum/anteriores'
import { type ReactNode, useId } from 'react'
import { ehDiaIso, somarDias } from '../../calendario/dias'
import { diaBr } from '../../calendario/textos'
import { CampoMes } from '../mes/CampoMes'
import { CampoData } from './CampoData'
import { GrupoForm } from './CampoForm'
import type { RespostaDesdeQuando } from './respostaDesdeQuando'

interface Props {
  valor: RespostaDesdeQuando
  aoMudar: (valor: RespostaDesdeQuando) => void
  /** O valor de antes, como se lê na tela. */
  valia: string
  /** O que mudou vale por meses inteiros: pergunta-se o mês. */
  porMes?: boolean
  pergunta?: string
  /** As duas respostas, onde o que se faz não é mudar um valor. */
  mudou?: string
  sempre?: string
  error?: ReactNode
  className?: string
}

function consequencia({ valor, valia }: Pick<Props, 'valor' | 'valia'>): string | false {
  if (valor === SEMPRE) return 'Os meses ainda abertos passam a ser contados assim; os fechados não mudam.'
  return ehDiaIso(valor) && `Até ${diaBr(somarDias(valor, -1))} continua valendo: ${valia}.`
}

/** Pergunta a quem mudou um valor que folha, ponto ou governo leem se ele mudou mesmo, ou se estava errado. */
export function DesdeQuando({
  valor,
  aoMudar,
  valia,
  porMes,
  pergunta = 'Desde quando?',
  mudou = 'Mudou a partir de',
  sempre = 'Sempre foi assim (correção)',
  error,
  className,
}: Props) {
  const nome = useId()
  const dia = valor === SEMPRE ? '' : (valor ?? '')
  const opcao = (marcada: boolean, texto: string, aoMarcar: () => void) => (
    <label className="flex min-h-10 cursor-pointer items-center gap-2.5 text-sm text-slate-900">
      <input
        type="radio"
        name={nome}
        checked={marcada}
        onChange={aoMarcar}
        className="size-4 shrink-0 accent-marca-600"
      />
      {texto}
    </label>
  )
  return (
    <GrupoForm label={pergunta} required error={error} hint={consequencia({ valor, valia })} className={className}>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        {opcao(valor !== null && valor !== SEMPRE, mudou, () => aoMudar(dia))}
        {porMes ? (
          <CampoMes
            aria-label={mudou}
            vazio="Escolha o mês"
            valor={dia.slice(0, 7)}
            aoMudar={mes => aoMudar(mes && `${mes}-01`)}
            className="w-44 sm:w-38"
          />
        ) : (
          <CampoData aria-label={mudou} value={dia} aoMudar={aoMudar} className="w-38" />
        )}
      </div>
      {opcao(valor === SEMPRE, sempre, () => aoMudar(SEMPRE))}
    </GrupoForm>
  )
}
