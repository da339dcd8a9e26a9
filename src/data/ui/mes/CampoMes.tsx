import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { ehMes, type Mes, mesAnterior, mesesEntre, proximaCompetencia } from '../../calendario/dias'
import { hoje } from '../../calendario/fuso'
import { mesBr } from '../../calendario/textos'
import { juntarClasses } from '../../texto/basico'
import { comoCampo } from '../formulario/CampoForm'
import { type PropsDaSelecao, Selecao } from '../formulario/Selecao'
import { BotaoIcone } from '../pagina/Botao'

const MESES_PARA_TRAS = 60
const MESES_PARA_A_FRENTE = 24

interface Props extends Omit<PropsDaSelecao, 'value' | 'defaultValue' | 'onChange' | 'ordenar' | 'children'> {
  valor: Mes | '' | null | undefined
  aoMudar: (mes: Mes) => void
  /** O primeiro e o último que se oferecem; sem eles, cinco anos para trás e dois para a frente. */
  de?: Mes
  ate?: Mes
  /** O nome da opção sem mês; sem ele, um mês escolhido não se apaga. */
  vazio?: string
  /** O que mais se diz de um mês na lista: "fechado". */
  nota?: (mes: Mes) => string | false
  /** Para a tela que mostra um mês de cada vez. */
  setas?: boolean
  error?: string | boolean | null
}

/** Do mais novo ao mais antigo; os que ainda vêm, do mais perto ao mais longe. */
export function mesesOferecidos(atual: Mes, { valor, de, ate }: Pick<Props, 'valor' | 'de' | 'ate'>): Mes[] {
  const primeiro = de ?? [mesAnterior(atual, MESES_PARA_TRAS), ate ?? atual].sort()[0]!
  const ultimo = ate ?? [mesAnterior(atual, -MESES_PARA_A_FRENTE), primeiro].sort()[1]!
  const meses = mesesEntre(primeiro, ultimo, Number.POSITIVE_INFINITY)
  // O que está gravado aparece, ainda que hoje não se oferecesse.
  const todos = ehMes(valor) && !meses.includes(valor) ? [...meses, valor].sort() : meses
  return primeiro >= atual ? todos : todos.reverse()
}

export const CampoMes = comoCampo(function CampoMes({
  valor,
  aoMudar,
  de,
  ate,
  vazio,
  nota,
  setas,
  className,
  ...resto
}: Props) {
  const [pelaSeta, setPelaSeta] = useState<Mes>()
  const textoDe = (mes: Mes) => [mesBr(mes), nota?.(mes)].filter(Boolean).join(' · ')
  const campo = (
    <Selecao
      aria-label={setas ? 'Mês' : undefined}
      {...resto}
      value={valor ?? ''}
      aoEscolher={aoMudar}
      className={juntarClasses('tabular-nums', setas && 'w-32 rounded-none border-y-0 shadow-none', className)}
    >
      {vazio && <option value="">{vazio}</option>}
      {mesesOferecidos(hoje().slice(0, 7), { valor, de, ate }).map(mes => (
        <option key={mes} value={mes}>
          {textoDe(mes)}
        </option>
      ))}
    </Selecao>
  )
  if (!setas || !valor) return campo
  const andarPara = (mes: Mes) => {
    setPelaSeta(mes)
    aoMudar(mes)
  }
  return (
    <div data-sem-aviso className="flex w-fit items-center rounded-md border border-slate-300 bg-white shadow-xs">
      <BotaoIcone title="Mês anterior" disabled={!!de && valor <= de} onClick={() => andarPara(mesAnterior(valor))}>
        <ChevronLeft aria-hidden size={18} />
      </BotaoIcone>
      {campo}
      <BotaoIcone
        title="Próximo mês"
        disabled={!!ate && valor >= ate}
        onClick={() => andarPara(proximaCompetencia(valor))}
      >
        <ChevronRight aria-hidden size={18} />
      </BotaoIcone>
      {/* Quem escolhe na lista já ouve dela o que escolheu. */}
      <span role="status" className="sr-only">
        {valor === pelaSeta && mesBr(valor)}
      </span>
    </div>
  )
})
