/*
 * Offers, right after a registration, to buy the new person's first month of benefits. The hook
 * returns a function that tests whether the offer applies, asks for confirmation and, on a yes,
 * opens the one-off order screen; nothing is bought here.
 */
import { useNavigate } from 'react-router'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { useAuth } from '@/sessao/contexto'
import { admissaoRecenteComBeneficio, linkDoPedidoAvulso, pedidoAvulsoDaAdmissao } from '../pedidos/pedidoAvulso'
import { preparaPedidos } from '../pedidos/quemPode'

type Admitido = Pick<Funcionario, 'id' | 'nome' | 'admissao' | 'usaVT' | 'usaVR' | 'usaVA' | 'vinculo' | 'tipoJornada'>

/** Depois de cadastrar alguém que recebe benefício, oferece comprar o primeiro mês, que o pedido normal já não pega. */
export function useOfertaDoPrimeiroMes(): (pessoa: Admitido) => Promise<void> {
  const navegar = useNavigate()
  const { ator } = useAuth()
  return async pessoa => {
    // Ends silently when there is no signed-in user, the user does not prepare orders, the
    // admission date is blank, or the admission is not a recent one with benefits. The caller can
    // therefore call it after any registration.
    if (!ator || !preparaPedidos(ator) || !pessoa.admissao || !admissaoRecenteComBeneficio(pessoa, hoje())) return
    const comprar = await pedirConfirmacao({
      titulo: 'Comprar os benefícios do primeiro mês?',
      mensagem: `${pessoa.nome} foi admitido(a) em ${diaBr(pessoa.admissao)} e recebe benefício. O pedido do mês pode já ter saído sem essa pessoa: o pedido avulso compra da admissão até o fim do mês, pelos dias da escala, e não compra de novo o que já estiver num pedido.`,
      confirmar: 'Comprar os benefícios do primeiro mês',
      cancelar: 'Agora não',
    })
    // The link carries the person and the admission date. Declining leaves the user on the current
    // screen.
    if (comprar) await navegar(linkDoPedidoAvulso(pedidoAvulsoDaAdmissao(pessoa.id, pessoa.admissao)))
  }
}
