import type { Funcionario } from '@/cadastro/tipos'
import type { ContextoDaFolha } from '../calculo/contexto'
import { adiantamentoPedido } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'

type Adiantamentos = Pick<ContextoDaFolha, 'adiantamentos' | 'adiantados' | 'empresaDe' | 'pedido'>

/** Fechado sem ela, nada recebeu; reaberto, ou noutra empresa que não se lê, não se sabe. */
function naoRecebeu({ adiantamentos, empresaDe, pedido }: Adiantamentos, ficha: Funcionario): boolean {
  const empresaId = empresaDe(ficha)
  return (
    !pedido.soAlgumasEmpresas &&
    adiantamentos.some(um => um.empresaId === empresaId && !um.reabertoEm) &&
    !adiantamentos.some(um => um.reabertoEm && um.linhas.some(({ funcionarioId }) => funcionarioId === ficha.id))
  )
}

/**
 * O que a folha descontou além do adiantamento que se pagou; negativo, o que não descontou. Com o mês reaberto, o adiantamento
 * pode mudar, e o mês fechar de novo sem refazer a conta de quem o recebeu.
 */
export function adiantamentoAMais(contexto: Adiantamentos, ficha: Funcionario, r: ResultadoDaFolha): number {
  const { descontoAdiado, descontosQueNaoCouberam, lancamentos } = r
  const descontado = adiantamentoPedido(r)
  const pago = contexto.adiantados.get(ficha.id)?.centavos
  if (lancamentos.some(({ verbaZerada }) => verbaZerada === 'adiantamentoQuinzenal')) return 0
  if (pago === undefined) return descontado && naoRecebeu(contexto, ficha) ? descontado : 0
  const falta = pago - descontado
  // As folhas mais antigas não dizem de que descontos é o que não coube no líquido, e a seguinte cobra.
  const podeNaoTerCabido = !descontosQueNaoCouberam && falta > 0 && falta <= descontoAdiado
  return podeNaoTerCabido ? 0 : descontado - pago
}
