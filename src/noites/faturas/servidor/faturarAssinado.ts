import { recusa } from '@nuvem/comum/erros'
import type { Casa } from '@nuvem/servidor/funcoes/funcao'
import { lerNoite } from '@/eventos/noite/servidor/noiteNaMesa'
import { mensagemDaRecusa } from '@/sessao/erros/frases'
import type { Ator } from '@/sessao/permissoes/ator'
import type { FaturaDeEvento } from '../../tipos'
import type { RespostaDoFaturamento } from '../faturamentoAssinado'
import { comRecebimento, emitirFatura } from './faturaNaMesa'
import { mandarFatura } from './mandarFatura'

/** A mesma assinatura dá a mesma fatura, peça-a a central ou a página em que a casa assinou. */
const idDaFatura = (eventoId: string, em: string) => `assinatura__${eventoId}__${Date.parse(em)}`

/** Emite e manda a fatura da noite que a casa acabou de aceitar. */
export async function faturarAssinado(
  casa: Casa,
  ambiente: string,
  eventoId: string,
  ator: Ator | null,
): Promise<RespostaDoFaturamento> {
  const { banco } = casa
  const raiz = `orgs/${ambiente}`
  let fatura: FaturaDeEvento
  try {
    fatura = await banco.transacao(async t => {
      const evento = await lerNoite(t, ambiente, eventoId)
      const assinadoEm = evento?.assinaturaLocal?.em
      if (!evento || !assinadoEm) throw recusa('o termo ainda não foi assinado pela casa.')
      const id = idDaFatura(eventoId, assinadoEm)
      const jaEmitida = await t.ler<FaturaDeEvento>(`${raiz}/eventos_faturas/${id}`)
      if (jaEmitida?.status === 'cancelada')
        throw recusa('a fatura desta assinatura foi cancelada. Emita outra no Financeiro dos Eventos.')
      return (
        jaEmitida ??
        emitirFatura(t, { ambiente, ator }, { id, eventoIds: [eventoId], clienteId: evento.clienteId ?? '' })
      )
    })
  } catch (erro) {
    return { gerada: false, explicacao: mensagemDaRecusa(erro) }
  }
  const { recebimento } = await comRecebimento(banco, ambiente, fatura)
  return {
    gerada: true,
    numero: fatura.numero,
    emissor: { nome: fatura.emissor.nome },
    email: await mandarFatura(casa, ambiente, fatura, 'assinatura'),
    ...(recebimento.recusa && { avisos: [`A fatura sai SEM Pix: ${recebimento.recusa}`] }),
  }
}
