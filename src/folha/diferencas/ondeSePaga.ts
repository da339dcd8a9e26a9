import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { type Rescisao, rescisaoAcertada } from '../rescisao/rescisaoConfirmada'

export type OndeSePaga = 'folha' | 'acerto' | 'complementar'

/**
 * Onde se paga a diferença de um mês fechado: na folha do primeiro mês aberto. O acerto de quem sai nesse mês conta o que nele se
 * lança, enquanto não se acerta; depois já nenhuma folha leva a pessoa, e resta uma complementar.
 */
export function ondeSePaga(mesAberto: Mes, saida: Dia | null, jaSeAcertou: boolean): OndeSePaga {
  if (!saida || mesAberto < saida.slice(0, 7)) return 'folha'
  return saida.startsWith(mesAberto) && !jaSeAcertou ? 'acerto' : 'complementar'
}

/** Responde o dia em que a pessoa saiu, se o que se lançar nesse mês já ninguém lho paga. */
export function leitorDeQuemJaNaoRecebe(confirmadas: readonly Rescisao[]) {
  const chave = (funcionarioId: string, dia: Dia) => `${funcionarioId} ${dia}`
  const acertados = new Set(
    confirmadas.flatMap(termo => (rescisaoAcertada(termo) ? chave(termo.funcionarioId, termo.dtDeslig) : [])),
  )
  return (ficha: Funcionario | undefined, mesAberto: Mes): Dia | null => {
    const saida = ficha ? dataDaSaida(ficha) : null
    const jaSeAcertou = !!saida && acertados.has(chave(ficha!.id, saida))
    return ondeSePaga(mesAberto, saida, jaSeAcertou) === 'complementar' ? saida : null
  }
}
