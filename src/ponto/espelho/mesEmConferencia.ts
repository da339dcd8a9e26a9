import { type Dia, type Mes, mesAnterior } from '@/data/calendario/dias'

const ULTIMO_DIA_DE_CONFERIR = 10

/** O mês que se abre sem ninguém o escolher: nos primeiros dias, ainda é o que acabou que se corrige e se paga. */
export function mesEmConferencia(hoje: Dia): Mes {
  const mes = hoje.slice(0, 7)
  return Number(hoje.slice(8)) <= ULTIMO_DIA_DE_CONFERIR ? mesAnterior(mes) : mes
}
