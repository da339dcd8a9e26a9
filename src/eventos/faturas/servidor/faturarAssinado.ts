import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ator } from '@/sessao/permissoes/ator'
import { numerosDoEvento } from '../../noite/contasDaNoite'
import { lerNoite } from '../../noite/servidor/noiteNaMesa'
import { lerPresencas } from '../../noite/servidor/presencasDaNoite'
import type { Evento } from '../../tipos'
import type { FaturaDeEvento } from '../../tiposDaNoite'
import {
  descontoDoJaPago,
  jaPagoPorCanceladas,
  noiteSeCobra,
  noiteSeCobraDe,
  noitesJaPagas,
  prazoDaCasa,
  TOLERANCIA_CENTAVOS,
} from '../fatura'
import type { RespostaDoFaturamento } from '../faturamentoAssinado'
import { porQueSaiSemPix } from '../pixDaFatura'
import {
  caminhoDaFatura,
  comRecebimento,
  emitirFatura,
  faturasDasNoites,
  marcarNoite,
  type QuemEmite,
} from './faturaNaMesa'
import { mandarFatura } from './mandarFatura'

/** A casa já pagou tudo o que a noite vale. */
type Quite = Required<Pick<RespostaDoFaturamento, 'jaPaga'>> & Pick<RespostaDoFaturamento, 'avisos'>

/** A mesma assinatura dá a mesma fatura, peça-a a central ou a página em que a casa assinou. */
const idDaFatura = (eventoId: string, em: string) => `assinatura__${eventoId}__${Date.parse(em)}`

/** O que a casa já pagou pela noite desconta-se da fatura que a cobra outra vez; se pagou tudo, `quite`, não há outra. */
async function oQueJaSePagou(t: Transacao, ambiente: string, { id, clienteId }: Evento) {
  const todas = await faturasDasNoites(t, ambiente, [id])
  // A noite pode ter passado de um contratante a outro: o que o primeiro pagou não quita o segundo.
  const faturas = todas.filter(um => um.status !== 'cancelada' || um.clienteId === (clienteId ?? ''))
  const jaPago = jaPagoPorCanceladas(faturas, [id], clienteId ?? '')
  if (!jaPago) return { desconto: {}, quite: null }
  const valores = new Map<string, number>()
  let algumaAberta = false
  for (const eventoId of jaPago.noites) {
    const evento = await lerNoite(t, ambiente, eventoId)
    const vale = evento && noiteSeCobraDe(clienteId ?? '', evento)
    valores.set(eventoId, vale ? numerosDoEvento(evento, await lerPresencas(t, ambiente, eventoId)).receita : 0)
    algumaAberta ||= !!evento && !noiteSeCobra(evento) && evento.status !== 'Cancelado'
  }
  if (noitesJaPagas(faturas, eventoId => valores.get(eventoId) ?? null).has(id)) {
    const cobradas = new Set(faturas.flatMap(um => (um.status === 'cancelada' ? [] : um.eventoIds)))
    const aMais = jaPago.centavos - somaDe([...valores], ([um, valor]) => (cobradas.has(um) ? 0 : valor))
    // Uma noite que se reabriu ainda vai custar alguma coisa.
    const sobra = !algumaAberta && aMais > TOLERANCIA_CENTAVOS
    const aviso = `A casa pagou ${formatarCentavos(aMais)} a mais: devolva-os, ou desconte-os da próxima fatura.`
    return { desconto: {}, quite: { jaPaga: jaPago.frase, ...(sobra && { avisos: [aviso] }) } }
  }
  recusarSe(
    jaPago.centavos >= valores.get(id)! &&
      `a casa já pagou mais do que esta noite vale, por uma fatura de várias (${jaPago.frase.replace(/\.$/, '')}). Emita uma só com todas elas, no Financeiro dos Eventos, e dê esse desconto.`,
  )
  return { desconto: descontoDoJaPago(jaPago, valores.get(id)!), quite: null }
}

/** Ninguém escolhe o prazo da fatura que sai de uma assinatura: é o que a casa costuma ter. */
const prazoDe = async (t: Transacao, ambiente: string, clienteId: string): Promise<number> =>
  prazoDaCasa(
    clienteId
      ? await t.buscar<FaturaDeEvento>(`orgs/${ambiente}/eventos_faturas`, {
          filtros: [['clienteId', '==', clienteId]],
        })
      : [],
  )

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
  let fatura: FaturaDeEvento | Quite
  try {
    fatura = await banco.transacao(async (t): Promise<FaturaDeEvento | Quite> => {
      const evento = await lerNoite(t, ambiente, eventoId)
      const assinadoEm = evento?.assinaturaLocal?.em
      if (!evento || !assinadoEm) throw recusa('o termo ainda não foi assinado pela casa.')
      const id = idDaFatura(eventoId, assinadoEm)
      const jaEmitida = await t.ler<FaturaDeEvento>(caminhoDaFatura(ambiente, id))
      if (jaEmitida?.status === 'cancelada')
        throw recusa('a fatura desta assinatura foi cancelada. Emita outra no Financeiro dos Eventos.')
      if (jaEmitida) return jaEmitida
      const { desconto, quite } = await oQueJaSePagou(t, ambiente, evento)
      const clienteId = evento.clienteId ?? ''
      if (!quite)
        return emitirFatura(
          t,
          { ambiente, ator },
          {
            id,
            eventoIds: [eventoId],
            clienteId,
            diasDeVencimento: await prazoDe(t, ambiente, clienteId),
            ...desconto,
          },
        )
      // O de uma assinatura anterior já não vale.
      if (evento.faturamentoAuto?.motivo) marcarNoite(t, { ambiente, ator }, evento, { gerada: false })
      return quite
    })
  } catch (erro) {
    const explicacao = mensagemDeErro(erro)
    await dizerPorQueNaoSaiu(banco, { ambiente, ator }, eventoId, explicacao)
    return { gerada: false, explicacao }
  }
  if ('jaPaga' in fatura) return { gerada: false, ...fatura }
  const semPix = porQueSaiSemPix((await comRecebimento(banco, ambiente, fatura)).recebimento)
  return {
    gerada: true,
    numero: fatura.numero,
    emissor: { nome: fatura.emissor.nome },
    email: await mandarFatura(meios, ambiente, fatura, 'assinatura'),
    ...(semPix && { avisos: [`A fatura sai SEM Pix: ${semPix}`] }),
  }
}
