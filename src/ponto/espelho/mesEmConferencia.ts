import { type Dia, type Mes, mesAnterior } from '@/data/calendario/dias'
import { pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'

const ULTIMO_DIA_DE_CONFERIR = 10

type PessoaComPonto = Parameters<typeof pontoDesdeDaPessoa>[0]

/**
 * O mês que se abre sem ninguém o escolher: nos primeiros dias, ainda é o que acabou que se corrige e se paga. De antes de a
 * primeira pessoa da equipe ter ponto aqui, não há o que conferir.
 */
export function mesEmConferencia(hoje: Dia, equipe: readonly PessoaComPonto[]): Mes {
  const mes = hoje.slice(0, 7)
  const chegaramAgora = equipe.length > 0 && equipe.every(pessoa => (pontoDesdeDaPessoa(pessoa) ?? '') >= `${mes}-01`)
  return Number(hoje.slice(8)) <= ULTIMO_DIA_DE_CONFERIR && !chegaramAgora ? mesAnterior(mes) : mes
}
