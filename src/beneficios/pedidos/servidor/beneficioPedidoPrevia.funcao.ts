import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { leColecao } from '@/sessao/permissoes/dados'
import { PEDIDOS } from '../blocos'
import { pedidoEmPreparo, pedidoSeConfere } from '../estados'
import { compraDeHoje, totaisDasLinhas } from '../linhas'
import { aprovaPedidos } from '../quemPode'
import { conferirOPedido } from './conferir'
import { abrirPedido } from './mover'

/**
 * As linhas de hoje só vêm no rascunho: depois dele valem as congeladas, e o que mudou está em `diferencas`. Do aprovado só
 * vêm elas: quem se desligou desde a aprovação ainda iria no arquivo, pelo mês inteiro.
 */
export default funcao({
  entrada: z.object({ pedidoId: umId }),
  quem: ator => leColecao(PEDIDOS, ator) || aprovaPedidos(ator),
  async executar({ pedidoId }, contexto) {
    const { banco, ator, trabalhos } = contexto
    const aberto = await abrirPedido(contexto, banco, pedidoId)
    const { pedido } = aberto
    const doDia = pedidoSeConfere(pedido)
      ? await conferirOPedido({ banco, de: banco, ambiente: ator.orgId, trabalhos }, aberto)
      : null
    const conferido = pedidoEmPreparo(pedido) ? doDia : null
    const rascunho = aberto.linhas ? null : conferido
    return {
      linhasVersao: pedido.linhasVersao,
      deHoje: rascunho?.deHoje ?? null,
      totaisDeHoje:
        rascunho &&
        totaisDasLinhas(rascunho.deHoje.linhas, compraDeHoje(pedido, rascunho.base.noMes(pedido.competencia).config)),
      diferencas: doDia?.diferencas ?? [],
      semAbatimento: conferido?.semAbatimento ?? {},
      travas: conferido?.travas ?? [],
      avisos: conferido?.avisos ?? [],
    }
  },
})
