/*
 * Works out which collection messages are due today and builds the record to store once one is
 * sent. For each invoice it checks whether it may be charged, picks the client's set of steps,
 * finds the step for today and then the channels that can carry it. Only results with at least one
 * channel enter the sending list, while missing contacts and warnings are gathered for the whole
 * plan. Nothing is sent or written here: the caller has to save the record, or the finished steps
 * will not count in the next plan.
 */
import { type DestinoDoEnvio, destinoDoEnvio } from '@/cadastro/clientes/contatosDoCliente'
import type { Cliente } from '@/cadastro/tipos'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { CanalDaRegua, EtapaDaRegua, PerfilDaRegua } from '@/folha/parametros/cobrancaAutomatica'
import { comoLista } from '../fatura/leitura'
import { saldoEmAbertoDaFatura } from '../retencoes/retencoesNaBaixa'
import type { Fatura } from '../tipos'
import { type ContextoDoWhatsapp, canaisDaEtapa, type EnvioPorWhatsapp } from './canaisDaEtapa'
import type { FaturasPausadas, Promessas } from './pausaDaCobranca'
import { prazoCombinado } from './prazoCombinado'
import { REGUA_PADRAO } from './regua'

export interface EnvioDaRegua extends Partial<EnvioPorWhatsapp> {
  faturaId: string
  etapa: EtapaDaRegua
  /** As que ficaram para trás: registram-se como puladas, para o cliente não receber três cobranças de uma vez. */
  pular: EtapaDaRegua[]
  /**
   * Empty when e-mail is not among the channels, so check canais before using it.
   */
  destinatario: string
  destinatarioPorSetor?: DestinoDoEnvio['porSetor']
  clienteId: string
  clienteNome: string
  /**
   * Counted from the invoice's due date and never negative, even when the step was chosen by
   * another deadline.
   */
  diasDeAtraso: number
  /** O prazo pelo qual se cobra: outro começa a régua de novo. */
  prazo: Dia
  canais: CanalDaRegua[]
  avisos: string[]
}

export interface PedidoDoPlano {
  etapas?: readonly EtapaDaRegua[]
  perfis?: readonly PerfilDaRegua[]
  clientes: readonly Cliente[]
  faturas: readonly Fatura[]
  /**
   * Only has is needed, so a plain Set of invoice ids serves as well as the full map.
   */
  pausadas?: Pick<FaturasPausadas, 'has'>
  promessas?: Promessas
  hoje: Dia
  whatsapp?: ContextoDoWhatsapp
}

/**
 * Drops inactive steps and sorts by day. The ascending order is required by etapaDaVez, which
 * takes the last match as the most recent step.
 */
const emOrdem = (etapas: readonly EtapaDaRegua[]) =>
  comoLista(etapas)
    .filter(({ ativo }) => ativo)
    .sort((a, b) => a.dias - b.dias)

/**
 * Needs a positive balance today, no grouping and no open dispute. A dispute stops the charging
 * only until resolvidaEm is filled in.
 */
const seCobraSozinha = (fatura: Fatura, hoje: Dia): boolean =>
  saldoEmAbertoDaFatura(fatura, hoje) > 0 &&
  !fatura.agrupamento?.id &&
  !(fatura.contestacao && !fatura.contestacao.resolvidaEm)

/**
 * Suppose the steps are at 3, 7 and 15 days, none done, and the deadline passed 10 days ago. The
 * matches are 3 and 7; pop takes 7 as today's step and leaves 3 to be recorded as skipped. Step 15
 * waits for its day.
 */
function etapaDaVez(regua: readonly EtapaDaRegua[], fatura: Fatura, promessa: Dia | undefined, hoje: Dia) {
  const { dia: prazo, vencimento, soOAtraso, feitas } = prazoCombinado(fatura, promessa)
  const dias = diasEntre(prazo, hoje)
  // Without a day count no step can be placed, so the invoice is left out of the plan.
  if (dias === null) return null
  // When soOAtraso is set, the steps before and on the deadline are left out. Finished steps are
  // compared as text because registrarEnvioDaRegua stores the day with String; comparing numbers
  // would never match and would repeat messages.
  const pular = regua.filter(
    etapa => etapa.dias <= dias && (etapa.dias > 0 || !soOAtraso) && !feitas.has(String(etapa.dias)),
  )
  const etapa = pular.pop()
  // A reminder makes sense only before the deadline. From the day itself on, it is not sent, and
  // no earlier step is tried in its place.
  if (!etapa || (etapa.tom === 'lembrete' && dias >= 0)) return null
  return { etapa, pular, prazo, diasDeAtraso: Math.max(0, diasEntre(vencimento, hoje) ?? 0) }
}

/** O que a régua manda hoje: no máximo uma mensagem por fatura. */
export function planoDaRegua({
  etapas,
  perfis,
  clientes,
  faturas,
  pausadas,
  promessas,
  hoje,
  whatsapp,
}: PedidoDoPlano) {
  // Both a missing and an empty list fall back to the default steps. A list whose steps are all
  // inactive does not: it yields no steps, and so no messages.
  const padrao = emOrdem(etapas?.length ? etapas : REGUA_PADRAO)
  const reguas = new Map(
    comoLista(perfis)
      .filter(perfil => perfil.id && Array.isArray(perfil.etapas))
      .map(perfil => [perfil.id, emOrdem(perfil.etapas)]),
  )
  const clientePorId = mapaPorId(clientes)
  const plano = { enviar: [] as EnvioDaRegua[], semEmail: 0, semWhatsapp: 0, avisos: [] as string[] }
  for (const fatura of faturas) {
    const cliente = clientePorId.get(fatura.clienteId)
    if (!cliente || cliente.semCobrancaAutomatica || pausadas?.has(fatura.id) || !seCobraSozinha(fatura, hoje)) continue
    // A client without a profile, or pointing to one not in the map, uses the default steps. A
    // profile with no active steps is still found, as an empty list, so its clients get no
    // messages.
    const regua = reguas.get(cliente.cobranca?.reguaPerfilId ?? '') ?? padrao
    const daVez = etapaDaVez(regua, fatura, promessas?.get(fatura.id), hoje)
    if (!daVez) continue
    const { para, porSetor } = destinoDoEnvio(cliente, 'financeiro.cobranca-regua')
    const { faltouEmail, faltouWhatsapp, ...meios } = canaisDaEtapa({
      etapa: daVez.etapa,
      email: para,
      telefone: cliente.telefone,
      ambiente: whatsapp ?? { conectado: false },
    })
    // Counted before the check for channels, so an invoice with one missing contact adds to these
    // totals even if the other channel still carries the message.
    plano.semEmail += Number(faltouEmail)
    plano.semWhatsapp += Number(faltouWhatsapp)
    plano.avisos.push(...meios.avisos.map(aviso => `${cliente.nome} · fatura ${fatura.numero || fatura.id}: ${aviso}`))
    // With no channel the invoice stays out of the list, so no record is built for it and the step
    // is not marked as done. Its warnings were already added above.
    if (!meios.canais.length) continue
    plano.enviar.push({
      faturaId: fatura.id,
      clienteId: cliente.id,
      clienteNome: cliente.nome,
      ...daVez,
      ...meios,
      ...(meios.canais.includes('email')
        ? { destinatario: para, destinatarioPorSetor: porSetor }
        : { destinatario: '' }),
    })
  }
  return plano
}

/**
 * Returns only the fields to change and leaves the invoice as it is. Earlier records are kept,
 * skipped steps come next and the sent one last. Sending step 7 while skipping 3 adds two records
 * but raises the attempts by just one.
 */
export const registrarEnvioDaRegua = (fatura: Fatura, { etapa, pular, canais }: EnvioDaRegua, em: string) => ({
  cobrancas: [
    ...comoLista(fatura.cobrancas),
    ...pular.map(({ dias }) => ({ etapa: String(dias), em, situacao: 'pulada' })),
    { etapa: String(etapa.dias), em, situacao: 'enviada', canais },
  ],
  ultimaCobranca: em,
  tentativasCobranca: (fatura.tentativasCobranca ?? 0) + 1,
})
