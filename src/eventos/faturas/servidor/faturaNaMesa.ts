/*
 * Issues event invoices and reads them back, either under a person's access rules or joined with
 * current payment details. Issuing checks the nights first, then gathers the client, the issuer,
 * the billing locks and the next number, builds the invoice, and only after the last refusal
 * creates it and marks its nights. It all goes through the transaction the caller passes in. The
 * trail is written only when there is an actor.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { hoje } from '@/data/calendario/fuso'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { fechamentoQueVale } from '@/faturamento/fechamento/travaFaturamento'
import { lerTravas } from '@/faturamento/servidor/faturaNaMesa'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { conferirLimites } from '@/sessao/servidor/limites'
import { numerosDoEvento } from '../../noite/contasDaNoite'
import { lerEmissora } from '../../noite/servidor/lerEmissora'
import { lerNoite, lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { lerPresencas } from '../../noite/servidor/presencasDaNoite'
import type { Evento } from '../../tipos'
import type { FaturaDeEvento, PresencaDeEvento } from '../../tiposDaNoite'
import { faturaNova, noiteSeCobra } from '../fatura'
import { emissoraDaFatura } from '../faturaDeEventoComoFatura'
import { type FaturamentoEventosConfig, type RecebimentoDosEventos, recebimentoDosEventos } from '../pixDaFatura'

export const caminhoDaFatura = (ambiente: string, id: string) => `orgs/${ambiente}/eventos_faturas/${id}` as const

/** Quem só cuida de algumas empresas não mexe no que outra cobrou. */
export async function faturaDaPessoa(t: Transacao, contexto: Pick<Contexto, 'banco' | 'ator'>, id: string) {
  const fatura = await faturaNaMesa(t, contexto.ator, id)
  // The company limit has to wait for the read above, because the issuing company is taken from
  // the invoice itself.
  await conferirLimites(contexto, { empresa: emissoraDaFatura(fatura) })
  return fatura
}

export async function faturaNaMesa(t: Transacao, ator: Ator, id: string): Promise<FaturaDeEvento> {
  const fatura = await t.ler<FaturaDeEvento>(caminhoDaFatura(ator.orgId, id))
  // A missing invoice and one beyond the actor's reach get the same refusal, so the answer does
  // not tell which of the two it was.
  if (!fatura || !estaAoAlcance('eventos_faturas', ator, { id, dados: { ...fatura } }))
    throw recusa('Esta fatura não existe mais.')
  return fatura
}

/** As faturas que já cobraram estas noites, e as das outras noites delas. */
export async function faturasDasNoites(t: Transacao, ambiente: string, eventoIds: readonly string[]) {
  const das = (ids: readonly string[]) =>
    t.buscar(`orgs/${ambiente}/eventos_faturas`, {
      filtros: [['eventoIds', 'array-contains-any', [...new Set(ids)]]],
    })
  // For night A, the first search may find an invoice for A and B; the second then searches A and
  // B, and also brings an invoice for B and C. It stops there: C is not followed. When the first
  // search finds nothing, the second is not made.
  const delas = await das(eventoIds)
  return delas.length ? das(delas.flatMap(um => um.eventoIds)) : []
}

/** Quem emite; sem ator, foi a própria casa, ao assinar pelo link. */
export interface QuemEmite {
  ambiente: string
  ator: Ator | null
}

/** Uma noite numa fatura não se corrige nem se reabre; fora dela, volta à fila de cobrança. */
export function marcarNoite(
  t: Transacao,
  { ambiente, ator }: QuemEmite,
  evento: Evento,
  faturamentoAuto: NonNullable<Evento['faturamentoAuto']>,
): void {
  // The night passed in must be as it was before this write, since the trail takes the earlier
  // mark from it.
  t.atualizar(`orgs/${ambiente}/eventos/${evento.id}`, { faturamentoAuto })
  if (ator)
    anotarNaTrilha(t, ator, {
      acao: 'alteracao',
      colecao: 'eventos',
      docId: evento.id,
      antes: { faturamentoAuto: evento.faturamentoAuto },
      depois: { faturamentoAuto },
    })
}

interface Emissao {
  /**
   * Chosen by the caller and used as the document id. An invoice born of a signature derives it
   * from the night and the signing time, so the same signature leads to the same path.
   */
  id: string
  eventoIds: readonly string[]
  /**
   * Must match the client of each night, or the invoice is refused; a night without a client does
   * not fit an invoice that has one.
   */
  clienteId: string
  /** Sem ela, a dos ajustes de cobrança dos eventos, ou a única ativa. */
  empresaId?: string
  descontoCentavos?: number
  acrescimoCentavos?: number
  diasDeVencimento: number
  observacao?: string
}

/** As noites, o número e a marca de cada uma saem juntos: duas pessoas ao mesmo tempo não cobram a mesma noite. */
export async function emitirFatura(t: Transacao, quem: QuemEmite, emissao: Emissao): Promise<FaturaDeEvento> {
  const { ambiente, ator } = quem
  const eventos: Evento[] = []
  const presencas: PresencaDeEvento[] = []
  // The Set keeps a night listed twice from being charged twice. Nights are checked one after
  // another, and the first refusal ends the whole invoice.
  for (const eventoId of new Set(emissao.eventoIds)) {
    // With an actor, the night is read under that person's access; without one, by environment
    // alone.
    const evento = ator ? await lerNoiteDaPessoa(t, ator, eventoId) : await lerNoite(t, ambiente, eventoId)
    if (!evento) throw recusa('Este evento não existe mais.')
    const nome = `${evento.localNome}, ${evento.data.split('-').reverse().join('/')}`
    recusarSe(!noiteSeCobra(evento) && `${nome}: só se cobra um evento encerrado.`)
    recusarSe((evento.clienteId ?? '') !== emissao.clienteId && `${nome}: o evento é de outro contratante.`)
    const queTem = await t.buscar(`orgs/${ambiente}/eventos_faturas`, {
      filtros: [['eventoIds', 'array-contains', eventoId]],
    })
    // The invoices themselves decide, not the mark on the night. Cancelled ones do not count, so a
    // night whose invoices were all cancelled can be charged again.
    const jaCobrada = queTem.find(({ status }) => status !== 'cancelada')
    recusarSe(!!jaCobrada && `${nome}: já está na fatura ${jaCobrada.numero}.`)
    const daNoite = await lerPresencas(t, ambiente, eventoId)
    // Without a signature or a recorded total this is not a number, and the comparison below is
    // skipped. A recorded total of 0 still counts: 0 signed against 5000 now is refused.
    const assinado = evento.assinaturaLocal && evento.assinaturaResumo?.totalGeralCentavos
    const agora = numerosDoEvento(evento, daNoite).receita
    recusarSe(
      typeof assinado === 'number' &&
        assinado !== agora &&
        `${nome}: a casa assinou ${formatarCentavos(assinado)}, e o evento agora soma ${formatarCentavos(agora)}. Anule a assinatura da casa e colha outra antes de cobrar.`,
    )
    eventos.push(evento)
    presencas.push(...daNoite)
  }
  const { clienteId, descontoCentavos = 0, acrescimoCentavos = 0 } = emissao
  const cliente = clienteId ? await t.ler(`orgs/${ambiente}/eventos_clientes/${clienteId}`) : null
  const emissor = await lerEmissora(t, ambiente, emissao.empresaId)
  recusarSe(!emissor.id && 'Escolha a empresa que emite as faturas dos eventos, em "Dados de cobrança".')
  const dia = hoje()
  const { cfgDp, cfgFat } = await lerTravas(t, `orgs/${ambiente}`)
  const ano = dia.slice(0, 4)
  // The counter is kept per year, and the same year goes into the printed number. A value of 7 is
  // printed as 0007; four digits are a minimum, so 12345 stays whole.
  const seguinte = await t.proximoNumero(`orgs/${ambiente}/eventos_faturas_numeracao/${ano}`)
  const fatura: FaturaDeEvento = {
    id: emissao.id,
    ...faturaNova({
      numero: `EV-${ano}/${String(seguinte).padStart(4, '0')}`,
      eventos,
      presencas,
      cliente,
      emissor: { ...emissor },
      descontoCentavos,
      acrescimoCentavos,
      diasDeVencimento: emissao.diasDeVencimento,
      observacao: emissao.observacao ?? '',
      fechadoAte: fechamentoQueVale(cfgDp, cfgFat).ate,
      hoje: dia,
    }),
  }
  // These refusals need the built invoice, because the subtotal and total come from it. A discount
  // equal to the subtotal passes the second one; the third looks at the final total and stops it
  // at zero or below.
  recusarSe(!fatura.subtotalCentavos && 'Nenhuma noite marcada cobra alguma coisa.')
  recusarSe(descontoCentavos > fatura.subtotalCentavos && 'O desconto passa do valor dos eventos.')
  recusarSe(fatura.totalCentavos <= 0 && 'Com este desconto, a fatura não cobra nada.')
  // The id names the document and is left out of its fields. The creation time goes only to the
  // stored document, not to the trail or to the returned invoice.
  const { id, ...dados } = fatura
  t.criar(caminhoDaFatura(ambiente, id), { ...dados, criadoEm: new Date() })
  if (ator)
    anotarNaTrilha(t, ator, { acao: 'criacao', colecao: 'eventos_faturas', docId: id, antes: null, depois: dados })
  for (const evento of eventos) marcarNoite(t, quem, evento, { gerada: true, numero: fatura.numero })
  return fatura
}

export interface FaturaParaMandar {
  fatura: FaturaDeEvento
  recebimento: RecebimentoDosEventos
  /**
   * Payment instructions with outer spaces trimmed; empty when none are configured.
   */
  comoPagar: string
}

/** A fatura com quem a recebe hoje: a chave Pix não fica congelada nela. */
export async function comRecebimento(
  leitor: Pick<Banco | Transacao, 'ler' | 'buscar'>,
  ambiente: string,
  fatura: FaturaDeEvento,
): Promise<FaturaParaMandar> {
  // Only reading is asked of the first argument, so this works inside a transaction or straight on
  // the database, as the public page does.
  const raiz = `orgs/${ambiente}`
  const { id } = fatura.emissor
  // The issuer kept in the invoice may have no usable id; then no company is read, and the payment
  // details are worked out from a null one.
  const empresa = typeof id === 'string' ? await leitor.ler(`${raiz}/empresas/${id}`) : null
  const contas = await leitor.buscar(`${raiz}/contas_financeiras`, {
    filtros: [['empresaId', '==', empresa?.id ?? '']],
  })
  const cobranca = await leitor.ler<FaturamentoEventosConfig>(`${raiz}/config/faturamento`)
  return {
    fatura,
    recebimento: recebimentoDosEventos(empresa, contas, cobranca),
    comoPagar: cobranca?.instrucoesPagamento?.trim() ?? '',
  }
}
