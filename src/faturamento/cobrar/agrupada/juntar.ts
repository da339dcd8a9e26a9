/*
 * Decides which invoices may be charged together, under which payer, company and due date, and
 * builds the resulting record. validarCobrancaAgrupada checks a chosen selection in stages and
 * stops at the first refusal, and montarCobranca turns its result into the charge and the mark for
 * the invoices. sugerirCobrancas starts from loose invoices instead and forms the groups itself,
 * sharing the same per-invoice test. Both ways take the payer from a function passed in, so the
 * caller decides which records it comes from. Nothing is read from or written to the database
 * here.
 */
import {
  aceitaEmailDoCadastro,
  type ClienteComContatos,
  destinoDoEnvio,
  normalizarContatosPorSetor,
} from '@/cadastro/clientes/contatosDoCliente'
import { enviosPorId } from '@/cadastro/clientes/enviosAoCliente'
import { lerPreferenciaDeCobranca } from '@/cadastro/clientes/preferencias'
import type { Cliente } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { statusReconhecido, tipoDoStatus } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { lerEmails } from '@/data/texto/email'
import { recebidoDaFatura, saldoDaFatura } from '../../fatura/dinheiroDaFatura'
import { faturaContestada } from '../../fatura/faturaContestada'
import { lerVencimento, vencimentoEstimado } from '../../fatura/vencimento'
import { saldoEmAbertoDaFatura, saldoNoDiaPrevisto } from '../../retencoes/retencoesNaBaixa'
import type { Contrato, Fatura } from '../../tipos'
import { doClienteNoContrato } from '../doClienteNoContrato'
import { type CobrancaAgrupada, LIMITE_DE_FATURAS_DA_COBRANCA } from './tipos'

export const ENVIO_DA_FATURA = 'financeiro.fatura-cliente'

type ComCobranca = { cobranca?: unknown } | null | undefined
type PagadorDe = (fatura: Fatura) => string

/**
 * An explicit choice in the contract wins, even separado over a client who prefers juntar. With no
 * choice in either, invoices stay separate.
 */
export function preferenciaDeAgrupamento(contrato: ComCobranca, cliente: ComCobranca): 'separado' | 'juntar' {
  const { agrupar } = lerPreferenciaDeCobranca(contrato?.cobranca)
  if (agrupar === 'separado' || agrupar === 'juntar') return agrupar
  return lerPreferenciaDeCobranca(cliente?.cobranca).agrupar === 'juntar' ? 'juntar' : 'separado'
}

/**
 * The contract's payer comes before the client's, and the invoice's own client is the last resort.
 * An empty result means there is nobody to charge; the validation refuses it and the suggestions
 * skip it.
 */
export const pagadorDaFatura = (
  fatura: Pick<Fatura, 'clienteId'>,
  contrato: ComCobranca,
  cliente: ComCobranca,
): string =>
  lerPreferenciaDeCobranca(contrato?.cobranca).pagadorClienteId ??
  lerPreferenciaDeCobranca(cliente?.cobranca).pagadorClienteId ??
  fatura.clienteId ??
  ''

/**
 * The maps are built once and reused by the returned function. The contract goes through
 * doClienteNoContrato first, so that its payer is not applied to an invoice of another client.
 */
export function pagadorPelosCadastros(contratos: readonly Contrato[], clientes: readonly Cliente[]): PagadorDe {
  const contratoPorId = mapaPorId(contratos)
  const clientePorId = mapaPorId(clientes)
  return fatura => {
    const contrato = doClienteNoContrato(contratoPorId.get(fatura.contratoId ?? ''), fatura.clienteId)
    return pagadorDaFatura(fatura, contrato, clientePorId.get(fatura.clienteId))
  }
}

/**
 * A mark without an id counts as no group.
 */
export const cobrancaDaFatura = ({ agrupamento }: Pick<Fatura, 'agrupamento'>) => (agrupamento?.id ? agrupamento : null)

const PELO_STATUS = {
  prevista: 'ainda é PREVISTA (rascunho) — emita antes de juntar.',
  cancelada: 'está cancelada.',
  paga: 'já está paga.',
}

/**
 * Returns the first reason found, or null when the invoice may be joined. The order matters for
 * the message: a paid invoice is reported as paid rather than as having nothing to receive.
 */
export function motivoParaNaoJuntar(fatura: Fatura): string | null {
  const numero = fatura.numero || fatura.id
  const tipo = tipoDoStatus(fatura)
  const grupo = cobrancaDaFatura(fatura)
  const ela = `A fatura ${numero}`
  if (fatura.exclusao) return `${ela} foi excluída (está na lixeira).`
  if (tipo !== 'emitida') return `${ela} ${PELO_STATUS[tipo]}`
  // Only statuses classed as emitida get this far, so an unknown one that falls into that class is
  // stopped here instead of being charged.
  if (!statusReconhecido(fatura))
    return `A situação gravada da fatura ${numero} não é reconhecida ("${fatura.status}") — corrija antes.`
  // The balance is the one for the expected payment day, so a discount of 700,00 on an invoice of
  // 700,00 leaves nothing to join.
  if (!saldoNoDiaPrevisto(fatura)) return `${ela} não tem nada a receber.`
  if (grupo) return `${ela} já está na cobrança ${grupo.numero || grupo.id} — desfaça aquela antes.`
  if (faturaContestada(fatura))
    return `${ela} está CONTESTADA pelo cliente — resolva a contestação antes de cobrar junto.`
  return fatura.empresaId ? null : `${ela} está sem empresa emissora — corrija a fatura (cada CNPJ cobra o seu).`
}

/**
 * Keeps the destination found by destinoDoEnvio and only replaces its reason when a more precise
 * one can be given.
 */
export function emailDoPagador(pagador: ClienteComContatos) {
  const destino = destinoDoEnvio(pagador, ENVIO_DA_FATURA)
  if (destino.emails.length) return destino
  const nome = pagador.nome?.trim() || 'cliente'
  const onde = `Clientes → ${nome} → Quem recebe o quê (Financeiro).`
  const contatos = normalizarContatosPorSetor(pagador.contatosPorSetor)
  const { emails, tortos } = lerEmails(pagador.email)
  // The record has a valid address and still no destination resulted, so the cause lies elsewhere
  // and the original reason stands.
  if (emails.length) return destino
  if (tortos.length && aceitaEmailDoCadastro(enviosPorId.get(ENVIO_DA_FATURA), contatos))
    return { ...destino, motivo: `O e-mail do pagador (${nome}) não é válido ("${tortos[0]}") — corrija em ${onde}` }
  // The missing e-mail message is only for a record with neither a malformed address nor sector
  // contacts; otherwise the original reason is kept.
  return tortos.length || Object.keys(contatos).length
    ? destino
    : { ...destino, motivo: `O pagador (${nome}) está sem e-mail na ficha — preencha em ${onde}` }
}

type Recusa = { recusa: string; pagadorSemEmailId?: string }
type Vencimento = Pick<CobrancaAgrupada, 'vencimento' | 'vencimentoEscolhido'>
export type CobrancaConferida = Vencimento & Pick<CobrancaAgrupada, 'pagadorClienteId' | 'empresaId'>

const distintos = <T>(valores: readonly T[]): T[] => [...new Set(valores)]

/**
 * A string is the refusal and an object is the due date, so callers tell them apart by typeof. A
 * chosen date takes precedence and makes the invoices' own dates irrelevant, even blank or
 * estimated ones.
 */
export function vencimentoDaCobranca(faturas: readonly Fatura[], escolhido: string, hoje: Dia): Vencimento | string {
  if (escolhido) {
    if (!ehDiaIso(escolhido)) return 'O vencimento escolhido precisa ser uma data de calendário (dia/mês/ano).'
    // Text comparison works because the format was checked just above: 2026-04-30 sorts before
    // 2026-05-01. Only a chosen date is compared with today.
    if (escolhido < hoje) return 'O vencimento da cobrança não pode ficar no passado.'
    return { vencimento: escolhido, vencimentoEscolhido: true }
  }
  // An estimated date may still move, so it cannot serve as the shared due date even when all the
  // invoices show the same one.
  const porAtestar = faturas.find(vencimentoEstimado)
  if (porAtestar)
    return `A fatura ${porAtestar.numero || porAtestar.id} vence ${porAtestar.vencimentoPor?.regra} — escolha um vencimento para a cobrança.`
  // An unreadable date becomes an empty string, which sorts first, so looking at dias[0] is enough
  // to find it among good dates.
  const dias = distintos(faturas.map(fatura => lerVencimento(fatura).dia ?? '')).sort()
  if (!dias[0]) return 'Uma das faturas tem o vencimento ilegível — escolha um vencimento para a cobrança.'
  return dias.length > 1
    ? `As faturas vencem em datas diferentes (${dias.map(diaBr).join(', ')}) — escolha UM vencimento para a cobrança.`
    : { vencimento: dias[0], vencimentoEscolhido: false }
}

/**
 * faturas must follow the order of faturaIds, with null where the invoice was not found. Undefined
 * means the selection passes.
 */
export function recusaDaSelecao(faturaIds: readonly string[], faturas: readonly (Fatura | null)[]): string | undefined {
  // Duplicates go first, since the same id given twice would otherwise satisfy the minimum of two.
  if (distintos(faturaIds).length < faturaIds.length) return 'A mesma fatura apareceu duas vezes na seleção.'
  if (faturaIds.length < 2)
    return 'Uma cobrança agrupada junta pelo menos DUAS faturas — para uma só, mande a fatura separada.'
  if (faturaIds.length > LIMITE_DE_FATURAS_DA_COBRANCA)
    return `No máximo ${LIMITE_DE_FATURAS_DA_COBRANCA} faturas numa cobrança (o PDF e o e-mail têm limite).`
  for (const [i, id] of faturaIds.entries()) {
    const fatura = faturas[i]
    const motivo = fatura ? motivoParaNaoJuntar(fatura) : `A fatura ${id} não existe mais — recarregue a lista.`
    if (motivo) return motivo
  }
  // By now each invoice has passed motivoParaNaoJuntar and has a company, so a second distinct
  // value is a real difference and not a blank.
  if (distintos(faturas.map(fatura => fatura?.empresaId)).length > 1)
    return 'As faturas são de EMPRESAS EMISSORAS diferentes — cada CNPJ cobra o seu (o Pix e a conta são da empresa). Junte por empresa.'
}

/**
 * Besides the sentence, the payer's id is returned when the e-mail is the problem, so that the
 * caller can tell whose record needs it.
 */
function recusaDoPagador(id: string, ficha: ClienteComContatos | null | undefined): Recusa | null {
  if (!ficha)
    return { recusa: 'O cliente cadastrado como PAGADOR não existe mais — corrija o "quem paga" no cliente/contrato.' }
  const { motivo } = emailDoPagador(ficha)
  return motivo
    ? {
        recusa: `${motivo} Sem e-mail a cobrança agrupada não chega a ninguém (a fatura agrupada sai da cobrança individual) — por isso não dá para juntar. Mande separado, ou cadastre o e-mail e junte de novo.`,
        pagadorSemEmailId: id,
      }
    : null
}

/**
 * pagadorDaFicha is optional: without it neither the payer's existence nor the e-mail is checked.
 * A null recusa comes with the data montarCobranca needs.
 */
export function validarCobrancaAgrupada(pedido: {
  faturaIds: readonly string[]
  faturas: readonly (Fatura | null)[]
  pagadorDe: PagadorDe
  pagadorDaFicha?: (id: string) => ClienteComContatos | null | undefined
  vencimento?: string
  hoje: Dia
}): Recusa | ({ recusa: null } & CobrancaConferida) {
  const recusa = recusaDaSelecao(pedido.faturaIds, pedido.faturas)
  if (recusa) return { recusa }
  // The cast holds because recusaDaSelecao has already refused a null at any position of the ids.
  const faturas = pedido.faturas as readonly Fatura[]
  // Sorting brings an empty payer to the front, so one invoice without a client is reported as
  // such and not as a difference between payers.
  const [pagadorClienteId, ...outros] = distintos(faturas.map(pedido.pagadorDe)).sort()
  if (!pagadorClienteId) return { recusa: 'Uma das faturas está sem cliente — não há para quem cobrar.' }
  if (outros.length)
    return {
      recusa:
        'As faturas têm PAGADORES diferentes — uma cobrança vai para quem paga. Confira o "quem paga" no cliente/contrato, ou junte por pagador.',
    }
  const doPagador = pedido.pagadorDaFicha && recusaDoPagador(pagadorClienteId, pedido.pagadorDaFicha(pagadorClienteId))
  if (doPagador) return doPagador
  const vencimento = vencimentoDaCobranca(faturas, pedido.vencimento?.trim() ?? '', pedido.hoje)
  if (typeof vencimento === 'string') return { recusa: vencimento }
  // Any invoice could give the company, since all share one; the first exists because the
  // selection has at least two.
  return { recusa: null, pagadorClienteId, empresaId: faturas[0]!.empresaId!, ...vencimento }
}

/** Pelas notas: só serve para saber se alguém mexeu nelas entretanto. */
export const somaDosSaldos = (faturas: readonly Fatura[]) => somaDe(faturas, saldoDaFatura)

/** O que o cliente vai pagar por uma delas: todas passam a vencer com a cobrança. */
export const saldoNaCobranca = (fatura: Fatura, vencimento: string, hoje: Dia): number =>
  saldoEmAbertoDaFatura(vencimento ? { ...fatura, dataVencimento: vencimento } : fatura, hoje)

/** O registro da cobrança e o que ela muda em cada fatura. */
export function montarCobranca(
  id: string,
  sequencia: number,
  conferida: CobrancaConferida,
  faturas: readonly Fatura[],
  hoje: Dia,
) {
  const { pagadorClienteId, empresaId, vencimento, vencimentoEscolhido } = conferida
  // Oito caracteres: menos que isso, a conciliação não confia no número achado no extrato.
  const numero = `CB${String(sequencia).padStart(6, '0')}`
  // Each line keeps the original due date and the amount received before joining. The mark
  // returned below replaces dataVencimento, so the original date has to survive here; the payment
  // order is worked out from these lines. The total is taken with the new due date on each
  // invoice.
  const cobranca: CobrancaAgrupada = {
    id,
    numero,
    status: 'ativa',
    pagadorClienteId,
    empresaId,
    vencimento,
    vencimentoEscolhido,
    faturaIds: faturas.map(fatura => fatura.id),
    faturas: faturas.map(fatura => ({
      faturaId: fatura.id,
      numero: fatura.numero ?? '',
      competencia: fatura.competencia ?? '',
      vencimentoOriginal: fatura.dataVencimento ?? '',
      pagoAntesCentavos: recebidoDaFatura(fatura),
    })),
    totalCentavos: somaDe(faturas, fatura => saldoNaCobranca(fatura, vencimento, hoje)),
  }
  // The mark is the same for all the invoices and holds only fields to change; applying it is up
  // to the caller.
  return { cobranca, marca: { agrupamento: { id, numero, pagadorClienteId }, dataVencimento: vencimento } }
}

/**
 * Groups apt invoices by payer, company and due day, in chunks up to the limit. The payer's e-mail
 * is not checked here, so a suggestion can still be refused when it is validated.
 */
export function sugerirCobrancas(faturas: readonly Fatura[], pagadorDe: PagadorDe) {
  // Invoices with an unreadable or estimated day are left out, because nobody has chosen a due
  // date for a suggestion.
  const temDia = (uma: Fatura) => !!lerVencimento(uma).dia && !vencimentoEstimado(uma)
  const aptas = faturas.filter(uma => !motivoParaNaoJuntar(uma) && temDia(uma) && pagadorDe(uma))
  const grupos = []
  for (const [chave, iguais] of agruparPor(
    aptas,
    uma => `${pagadorDe(uma)}|${uma.empresaId}|${lerVencimento(uma).dia}`,
  ))
    for (let inicio = 0; inicio < iguais.length - 1; inicio += LIMITE_DE_FATURAS_DA_COBRANCA) {
      // The loop stops before the last index, so a chunk has at least two invoices. With a limit
      // of 30, 31 equal invoices give one group and one left alone, while 32 give groups of 30 and
      // 2.
      const parte = iguais.slice(inicio, inicio + LIMITE_DE_FATURAS_DA_COBRANCA)
      const primeira = parte[0]!
      grupos.push({
        chave: `${chave}|${inicio}`,
        pagadorClienteId: pagadorDe(primeira),
        empresaId: primeira.empresaId!,
        vencimento: lerVencimento(primeira).dia!,
        faturaIds: parte.map(({ id }) => id),
      })
    }
  // The chunk's start is part of the key, so chunks of the same payer, company and day have
  // different keys. Keys compare as text, which makes the order independent of the input's
  // grouping.
  grupos.sort((a, b) => (a.chave < b.chave ? -1 : 1))
  // The count covers both the invoices that were not apt and the apt ones that found no partner.
  return { grupos, ficamSeparadas: faturas.length - grupos.flatMap(grupo => grupo.faturaIds).length }
}
