import { recusa } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { numerosDoEvento } from '@/eventos/noite/contasDaNoite'
import { lerNoite } from '@/eventos/noite/servidor/noiteNaMesa'
import { lerPresencas } from '@/eventos/noite/servidor/presencasDaNoite'
import type { Evento } from '@/eventos/tipos'
import { mensagemDaRecusa } from '@/sessao/erros/frases'
import type { Ator } from '@/sessao/permissoes/ator'
import type { FaturaDeEvento } from '../../tipos'
import { jaPagoPorCanceladas, noiteSeCobra, noitesJaPagas } from '../fatura'
import type { RespostaDoFaturamento } from '../faturamentoAssinado'
import { caminhoDaFatura, comRecebimento, emitirFatura, marcarNoite, type QuemEmite } from './faturaNaMesa'
import { mandarFatura } from './mandarFatura'

/** A mesma assinatura dá a mesma fatura, peça-a a central ou a página em que a casa assinou. */
const idDaFatura = (eventoId: string, em: string) => `assinatura__${eventoId}__${Date.parse(em)}`

/** As faturas que já cobraram a noite, e as das outras noites delas. */
async function faturasDaNoite(t: Transacao, ambiente: string, eventoId: string) {
  const dasNoites = (eventoIds: string[]) =>
    t.buscar<FaturaDeEvento>(`orgs/${ambiente}/eventos_faturas`, {
      filtros: [['eventoIds', 'array-contains-any', eventoIds]],
    })
  const daNoite = await dasNoites([eventoId])
  return daNoite.length ? dasNoites(daNoite.flatMap(um => um.eventoIds)) : []
}

/** O que a casa já pagou pela noite desconta-se da fatura que a cobra outra vez; se pagou tudo, `quite`, não há outra. */
async function oQueJaSePagou(t: Transacao, ambiente: string, { id, clienteId }: Evento) {
  const faturas = await faturasDaNoite(t, ambiente, id)
  const jaPago = jaPagoPorCanceladas(faturas, [id], clienteId ?? '')
  if (!jaPago) return { desconto: {}, quite: '' }
  const valores = new Map<string, number>()
  for (const eventoId of jaPago.noites) {
    const evento = await lerNoite(t, ambiente, eventoId)
    const vale = evento && noiteSeCobra(evento)
    valores.set(eventoId, vale ? numerosDoEvento(evento, await lerPresencas(t, ambiente, eventoId)).receita : 0)
  }
  const quite = noitesJaPagas(faturas, eventoId => valores.get(eventoId) ?? null).has(id)
  return {
    desconto: { descontoCentavos: jaPago.centavos, observacao: `Desconto: ${jaPago.frase}` },
    quite: quite ? jaPago.frase : '',
  }
}

/** Fica no cartão da noite: quando a casa assina pelo link, ninguém da central está ali para o ler. */
const dizerPorQueNaoSaiu = (banco: Banco, quem: QuemEmite, eventoId: string, motivo: string): Promise<void> =>
  banco.transacao(async t => {
    const evento = await lerNoite(t, quem.ambiente, eventoId)
    if (!evento?.assinaturaLocal || evento.faturamentoAuto?.gerada) return
    // A que alguém cancelou já saiu uma vez.
    const id = idDaFatura(eventoId, evento.assinaturaLocal.em)
    if (await t.ler(caminhoDaFatura(quem.ambiente, id))) return
    if (evento.faturamentoAuto?.motivo !== motivo) marcarNoite(t, quem, evento, { gerada: false, motivo })
  })

/** Emite e manda a fatura da noite que a casa acabou de aceitar. */
export async function faturarAssinado(
  meios: Meios,
  ambiente: string,
  eventoId: string,
  ator: Ator | null,
): Promise<RespostaDoFaturamento> {
  const { banco } = meios
  let fatura: FaturaDeEvento | string
  try {
    fatura = await banco.transacao(async (t): Promise<FaturaDeEvento | string> => {
      const evento = await lerNoite(t, ambiente, eventoId)
      const assinadoEm = evento?.assinaturaLocal?.em
      if (!evento || !assinadoEm) throw recusa('o termo ainda não foi assinado pela casa.')
      const id = idDaFatura(eventoId, assinadoEm)
      const jaEmitida = await t.ler<FaturaDeEvento>(caminhoDaFatura(ambiente, id))
      if (jaEmitida?.status === 'cancelada')
        throw recusa('a fatura desta assinatura foi cancelada. Emita outra no Financeiro dos Eventos.')
      if (jaEmitida) return jaEmitida
      const emissao = { id, eventoIds: [eventoId], clienteId: evento.clienteId ?? '' }
      const { desconto, quite } = await oQueJaSePagou(t, ambiente, evento)
      return quite || emitirFatura(t, { ambiente, ator }, { ...emissao, ...desconto })
    })
  } catch (erro) {
    const explicacao = mensagemDaRecusa(erro)
    await dizerPorQueNaoSaiu(banco, { ambiente, ator }, eventoId, explicacao)
    return { gerada: false, explicacao }
  }
  if (typeof fatura === 'string') return { gerada: false, jaPaga: fatura }
  const { recebimento } = await comRecebimento(banco, ambiente, fatura)
  return {
    gerada: true,
    numero: fatura.numero,
    emissor: { nome: fatura.emissor.nome },
    email: await mandarFatura(meios, ambiente, fatura, 'assinatura'),
    ...(recebimento.recusa && { avisos: [`A fatura sai SEM Pix: ${recebimento.recusa}`] }),
  }
}
