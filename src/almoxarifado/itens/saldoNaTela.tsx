/*
 * Small pieces for showing a stock balance: a badge for its situation and a number with its unit.
 * Wording, colours and the rule for the situation come from shared modules, so the markup here
 * only puts them together.
 */
import { juntarClasses } from '@/data/texto/basico'
import { corDoTexto, Selo, type Tom } from '@/data/ui/avisos/Selo'
import { formatarQuantidade } from '../saldos/quantidades'
import { SITUACOES_DO_SALDO, situacaoDoSaldo } from '../saldos/saldo'
import { unidadeNoPlural } from './textosDoItem'

interface PropsDoSelo {
  saldo: number
  minimo: number | null | undefined
  curto?: boolean
}

/** Nada, para o que está em dia ou não tem mínimo. */
export function SeloDaSituacao({ saldo, minimo, curto: emCurto }: PropsDoSelo) {
  const situacao = situacaoDoSaldo(saldo, minimo)
  if (situacao === 'ok' || situacao === 'sem_minimo') return null
  // The situation has a short label also called curto, which is why the prop was renamed emCurto.
  const { rotulo, curto, tom } = SITUACOES_DO_SALDO[situacao]
  return <Selo tom={tom}>{emCurto ? curto : rotulo}</Selo>
}

interface PropsDaQuantidade {
  valor: number | null | undefined
  unidade?: string | null
  tom?: Tom
}

/**
 * A missing valor counts as 0 when choosing the unit's form, so "par" is written "pares".
 */
export const QuantidadeComUnidade = ({ valor, unidade, tom = 'neutro' }: PropsDaQuantidade) => (
  <span className="whitespace-nowrap tabular-nums">
    <span className={juntarClasses('font-medium', tom === 'neutro' ? 'text-slate-900' : corDoTexto[tom])}>
      {formatarQuantidade(valor)}
    </span>
    {unidade && (
      <span className="text-xs font-normal text-slate-600">
        {'\u00A0'}
        {unidadeNoPlural(unidade, valor ?? 0)}
      </span>
    )}
  </span>
)
