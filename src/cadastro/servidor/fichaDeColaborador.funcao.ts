import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { temPapel } from '@/sessao/permissoes/ator'
import { podeTirarFichas } from '../saida/direitos'
import { apagarTudo, type RespostaDoApagamento } from './apagarTudo'
import { consultarHistorico, excluirSemHistorico, type RespostaDoHistorico } from './excluirSemHistorico'
import { juntarFichas, type RespostaDaJuncao } from './juntarFichas'

const Id = z.string().min(1).max(200)
const orgId = z.string()
const Entrada = z.discriminatedUnion('acao', [
  z.object({ orgId, acao: z.literal('historico'), fichaId: Id }),
  z.object({ orgId, acao: z.literal('excluir'), fichaId: Id }),
  z.object({ orgId, acao: z.literal('juntar'), manterId: Id, sairId: Id }),
  z.object({ orgId, acao: z.literal('apagarTudo'), fichaId: Id, motivo: z.string().trim().min(3).max(200) }),
])

/** O que a saída de uma ficha precisa de ver ou mudar no ambiente inteiro. */
export default funcao({
  entrada: Entrada,
  quem: podeTirarFichas,
  async executar(pedido, contexto): Promise<RespostaDoHistorico | RespostaDaJuncao | RespostaDoApagamento> {
    const { ator } = contexto
    if (pedido.orgId !== ator.orgId) throw new ErroDaNuvem('permission-denied', 'Esta ficha é de outro ambiente.')
    switch (pedido.acao) {
      case 'historico':
        return consultarHistorico(contexto, pedido.fichaId)
      case 'excluir':
        return excluirSemHistorico(contexto, pedido.fichaId)
      case 'juntar':
        if (pedido.manterId === pedido.sairId)
          throw new ErroDaNuvem('invalid-argument', 'Escolha duas fichas diferentes.')
        return juntarFichas(contexto, pedido.manterId, pedido.sairId)
      case 'apagarTudo':
        if (!temPapel(ator, 'Admin'))
          throw new ErroDaNuvem('permission-denied', 'Só um administrador apaga uma ficha com o histórico.')
        return apagarTudo(contexto, pedido.fichaId, pedido.motivo)
    }
  },
})
