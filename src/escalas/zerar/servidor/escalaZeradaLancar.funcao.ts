/*
 * Starts, changes and ends spans of days in which a person has no schedule, and keeps three places
 * in step: the span in `escalas_zeradas`, its copies inside each lotação, and the audit trail. A
 * request is parsed by action, matched against the caller's organisation, then goes to `zerar` for
 * new batches, to `mudar` for one existing span, or to `guardarAcompanhamento`. Both `zerar` and
 * `mudar` do their reads, refusals and writes inside one transaction. Turnos are collected only
 * after it ends, from the spans it returned.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { podeEncurtarAtestado } from '@/afastamentos/ausencias/atestadoDepoisDaVolta'
import {
  comOsDoAtestado,
  diasDepoisDaVolta,
  encurtarAtestado,
} from '@/afastamentos/ausencias/servidor/encurtarAtestado'
import { type AfastamentoInss, COLECAO_AFASTAMENTOS_INSS } from '@/afastamentos/inss/acompanhamento'
import { acompanhamentoQueSegue } from '@/afastamentos/inss/servidor/acompanhamentoQueSegue'
import { guardarAcompanhamento } from '@/afastamentos/inss/servidor/guardarAcompanhamento'
import { type Mes, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { pluralizar } from '@/data/texto/basico'
import { conferirLimites } from '@/sessao/servidor/limites'
import {
  afastamentoPeloInss,
  incluirPeriodo,
  normalizarPeriodo,
  type PeriodoNormalizado,
  precisaDecidirSalario,
  rotuloDoPeriodo,
} from '../../jornada/escalaZerada'
import type { EscalaZerada, Lotacao, PassoDaEscalaZerada, PeriodoZerado } from '../../tipos'
import { podeZerarEscalas } from '../direitos'
import { excessoDoPlano, idDoPeriodo, type PessoaPulada, periodoDaLotacao, planoDeZerar } from '../planoDeZerar'
import { copiaDoPeriodo, ROTULOS_DA_TRILHA } from '../trilha'
import { conferirMesesFechados } from './mesesFechados'
import { recolherTurnos, type TurnosRecolhidos } from './recolherTurnos'

/**
 * A request first comes without `confirmarFechadas`; if it touches closed months the refusal lists
 * them, and the same request can be sent again with true.
 */
const emToda = { orgId: z.string(), confirmarFechadas: z.boolean().optional() }
const doPeriodo = { ...emToda, periodoId: umId }

/**
 * Dates and motives pass here as plain strings: the calendar rules are applied later, by
 * `validarPeriodo` when zeroing and `incluirPeriodo` when ending. `loteId` is limited to word
 * characters and hyphens because it becomes the start of a document id, as in `l1_ana`; a slash
 * would split the path. `inss` and `aoAbrir` are handed on as they came.
 */
const entrada = z.discriminatedUnion('acao', [
  z.object({
    ...emToda,
    acao: z.literal('zerar'),
    loteId: z.string().regex(/^[\w-]{1,60}$/),
    funcionarioIds: z.array(umId).min(1).max(5000),
    pedido: z.object({
      inicio: z.string(),
      fim: z.string().nullish(),
      motivo: z.string(),
      observacao: z.string().max(200).nullish(),
      salario: z.string().nullish(),
      mesmaDoenca: z.boolean().nullish(),
    }),
  }),
  z.object({ ...doPeriodo, acao: z.literal('cancelar'), motivo: z.string().trim().min(1).max(200) }),
  z.object({ ...doPeriodo, acao: z.literal('decidirSalario'), salario: z.enum(['pago', 'nao-pago']) }),
  z.object({ ...doPeriodo, acao: z.literal('responderDoenca'), mesmaDoenca: z.boolean() }),
  z.object({
    ...doPeriodo,
    acao: z.literal('encerrar'),
    fim: z.string().trim().min(1),
    encurtarAtestado: z.boolean().optional(),
  }),
  z.object({ ...doPeriodo, acao: z.literal('inss'), inss: z.unknown(), aoAbrir: z.unknown().optional() }),
])

type Entrada = z.output<typeof entrada>
type Zerar = Extract<Entrada, { acao: 'zerar' }>
/**
 * The actions that alter one stored span, and so can share a single transaction in `mudar`.
 */
type Mudar = Exclude<Entrada, Zerar | { acao: 'inss' }>

/**
 * One shape for all actions; only `zerar` fills the first two fields, the others answer 0 and an
 * empty list.
 */
export interface RespostaDaEscalaZerada {
  /** Quantas pessoas. */
  entraram: number
  pulados: PessoaPulada[]
  turnos: TurnosRecolhidos
}

/**
 * Optional keys are left out rather than stored empty, so a step without `competenciasFechadas`
 * means no closed month was touched. The reason for a cancellation is kept here and not in the
 * span, which is copied to the lotações.
 */
const passo = (pedido: Entrada, porNome: string, competenciasFechadas: Mes[]): PassoDaEscalaZerada => ({
  acao: pedido.acao,
  porNome,
  em: agoraEmISO(),
  ...(pedido.acao === 'cancelar' && { motivo: pedido.motivo }),
  ...(competenciasFechadas.length > 0 && { competenciasFechadas }),
})

/**
 * Plans the whole batch from what is stored now, then writes it. People who can't enter are
 * returned with a reason instead of failing the rest, whereas an invalid request or an oversized
 * plan refuses the whole batch.
 */
async function zerar(dados: Zerar, contexto: Contexto, raiz: string): Promise<RespostaDaEscalaZerada> {
  const { loteId, funcionarioIds, pedido, confirmarFechadas } = dados
  const { banco, ator } = contexto
  await conferirLimites(contexto, { pessoa: funcionarioIds })
  const filtros: Filtro[] = [['funcionarioId', 'in', funcionarioIds]]

  const { plano, doLote } = await banco.transacao(async t => {
    const [fichas, lotacoes, guardados] = await Promise.all([
      t.buscar(`${raiz}/funcionarios`, { filtros: [[CAMPO_ID, 'in', funcionarioIds]] }),
      t.buscar<Lotacao>(`${raiz}/escalas`, { filtros }),
      t.buscar(`${raiz}/escalas_zeradas`, { filtros }),
    ])
    const acompanhamentos = `${raiz}/${COLECAO_AFASTAMENTOS_INSS}`
    // Follow-up records matter only for motives paid through INSS; for the others the query is
    // spared.
    const noInss = afastamentoPeloInss(pedido.motivo)
      ? await t.buscar<AfastamentoInss>(acompanhamentos, { filtros })
      : []
    const fichaDe = new Map(fichas.map(ficha => [ficha.id, ficha]))
    const lotacoesDe = agruparPor(lotacoes, ({ funcionarioId }) => funcionarioId)
    const periodosDe = agruparPor(guardados, ({ funcionarioId }) => funcionarioId)
    // An id with no ficha still goes into the plan, which names it "Colaborador"; repeated ids are
    // merged there too. `afastaSemLotacao` lets someone without an active lotação enter when the
    // motive needs no salary decision.
    const pessoas = funcionarioIds.map(funcionarioId => ({
      funcionarioId,
      nome: fichaDe.get(funcionarioId)?.nome,
      ficha: fichaDe.get(funcionarioId),
      lotacoes: lotacoesDe.get(funcionarioId) ?? [],
      periodos: periodosDe.get(funcionarioId),
      afastaSemLotacao: true,
    }))
    const autor = { uid: ator.uid, nome: ator.nome, agoraISO: agoraEmISO() }
    const plano = planoDeZerar(pessoas, { ...pedido, id: loteId }, autor, hoje())
    const erro = plano.erro ?? excessoDoPlano(plano)
    if (erro) throw recusa(erro)

    // Spans this same batch stored earlier and that are still in force. The plan skips those
    // people as `ja-zerada`, but their turnos must still be collected, so repeating a request
    // finishes a collection that was interrupted or picks up turnos published since.
    const doLote = guardados.filter(g => g.id === idDoPeriodo(loteId, g.funcionarioId) && normalizarPeriodo(g))
    const [primeira] = plano.entram
    if (!primeira) return { plano, doLote }
    const fichaDa = ({ funcionarioId }: { funcionarioId: string }) => fichaDe.get(funcionarioId)
    // Everyone in the batch gets the dates of the same request, so the first person's span stands
    // for all.
    const dias = normalizarPeriodo(primeira.periodo)!
    // Only those who enter are checked, so a closed month of a skipped person raises no question.
    // It comes before the first write: a refusal here leaves nothing half done.
    const fechadasDa = await conferirMesesFechados(t, raiz, dias, plano.entram.map(fichaDa), confirmarFechadas)
    // Each lotação receives the person's full list, old spans included, because the field is
    // replaced whole. A person with no lotação to update has empty `ops` and still gets the
    // document in `escalas_zeradas`.
    for (const pessoa of plano.entram) {
      for (const { lotacaoId, escalaZerada } of pessoa.ops)
        t.atualizar(`${raiz}/escalas/${lotacaoId}`, { escalaZerada })
      const copia = copiaDoPeriodo(pessoa.periodo, pessoa, [passo(dados, ator.nome, fechadasDa(fichaDa(pessoa)))])
      const { id, ...campos } = copia
      t.criar(`${raiz}/escalas_zeradas/${id}`, campos)
      doLote.push(copia)
      const segue = acompanhamentoQueSegue(copia, periodosDe.get(pessoa.funcionarioId) ?? [], noInss)
      // The follow-up is keyed by the span's id, so moving it means writing it under the new id
      // and deleting the old one. Relaunching `l1_edu` as `l2_edu` leaves a single record, under
      // `l2_edu`.
      if (segue) {
        const { id: deAntes, ...acompanhamento } = segue
        t.gravar(`${acompanhamentos}/${id}`, acompanhamento)
        t.apagar(`${acompanhamentos}/${deAntes}`)
      }
    }
    const alvo = plano.entram.length > 1 ? pluralizar(plano.entram.length, 'pessoa', 'pessoas') : primeira.nome
    const resumo = `${rotuloDoPeriodo(dias)}: lançado`
    anotarAcaoNaTrilha(t, ator, { colecao: 'escalas_zeradas', docId: loteId, alvo, resumo })
    return { plano, doLote }
  })
  // `doLote` holds both the spans just created and those found from an earlier run of the batch.
  return { entraram: plano.entram.length, pulados: plano.pulados, turnos: await recolherTurnos(contexto, raiz, doLote) }
}

/** O que muda no período, e os dias cujo pagamento muda com isso. */
function efeito(
  pedido: Mudar,
  periodo: EscalaZerada,
  outros: readonly PeriodoZerado[],
): { campos: Partial<PeriodoZerado>; dias: PeriodoNormalizado | null } {
  // A cancelled span normalises to null, which closes it to every later change, a second
  // cancellation included.
  const dias = normalizarPeriodo(periodo)
  if (!dias) throw recusa('Este lançamento já foi cancelado')
  // Cancelling affects the pay of the whole span, so all its days go to the closed-month check.
  if (pedido.acao === 'cancelar') return { campos: { canceladoEm: agoraEmISO() }, dias }
  if (pedido.acao === 'decidirSalario') {
    if (!precisaDecidirSalario(periodo.motivo)) throw recusa('Neste motivo é a lei que diz quem paga os dias')
    return { campos: { salario: pedido.salario }, dias }
  }
  if (pedido.acao === 'responderDoenca') {
    if (!afastamentoPeloInss(periodo.motivo)) throw recusa('Só num afastamento pelo INSS se diz se é a mesma doença')
    // Como no atestado, responde-se sem perguntar pela folha fechada: o recado do mês dirá o que mudou.
    return { campos: { mesmaDoenca: pedido.mesmaDoenca }, dias: null }
  }
  const { fim } = pedido
  // Só as datas estão em causa: um salário ainda por decidir não impede a volta.
  const comAVolta = { ...periodo, fim, salario: 'pago' }
  // Used only for its verdict; the list it builds is dropped. `outros` must not contain the span
  // itself, or it would clash with its own dates.
  const { erro } = incluirPeriodo(outros, comAVolta, { agoraISO: agoraEmISO() }, hoje())
  if (erro) throw recusa(erro)
  // Only the days between the old and the new end change. Moving the end from 25/06 back to 19/06
  // gives 20/06 to 25/06; moving it from 19/06 on to 30/06 gives 20/06 to 30/06. An open span
  // ended on 30/04 gives 01/05 onwards, with no end. ISO dates compare correctly as text.
  const [antes, depois] = dias.fim && dias.fim < fim ? [dias.fim, fim] : [fim, dias.fim]
  return { campos: { fim }, dias: normalizarPeriodo({ inicio: somarDias(antes, 1), fim: depois }) }
}

/**
 * Applies one change to a stored span and carries it to every copy. `efeito` decides what changes
 * and which days' pay is at stake; this function checks, writes and records.
 */
async function mudar(pedido: Mudar, contexto: Contexto, raiz: string): Promise<RespostaDaEscalaZerada> {
  const { banco, ator } = contexto
  const caminho = `${raiz}/escalas_zeradas/${pedido.periodoId}` as const
  const encurta = pedido.acao === 'encerrar' && !!pedido.encurtarAtestado
  // Ending a span and cutting a certificate need different rights, so the second is checked apart,
  // before anything is read.
  if (encurta && !podeEncurtarAtestado(ator))
    throw new ErroDaNuvem('permission-denied', 'Os dias de um atestado são do Admin e do RH')
  const gravado = await banco.transacao(async t => {
    const periodo = await t.ler(caminho)
    if (!periodo) throw new ErroDaNuvem('not-found', 'Este lançamento não existe mais')
    const { funcionarioId, funcionarioNome: nome = '' } = periodo
    // The person is known only once the span has been read, so the limits can't be checked
    // earlier.
    await conferirLimites(contexto, { pessoa: funcionarioId })
    const filtros: Filtro[] = [['funcionarioId', '==', funcionarioId]]
    const [lotacoes, guardados] = await Promise.all([
      t.buscar<Lotacao>(`${raiz}/escalas`, { filtros }),
      t.buscar(`${raiz}/escalas_zeradas`, { filtros }),
    ])
    const outros = guardados.filter(({ id }) => id !== periodo.id)
    const { campos, dias: doPeriodo } = efeito(pedido, periodo, outros)
    // Looks from the first day back, the one after `fim`. Stays false when no cut was asked for.
    const aMais = encurta && (await diasDepoisDaVolta(t, raiz, periodo, somarDias(pedido.fim, 1)))
    // The days cut from the certificate join the span's own, so one question covers both.
    const dias = aMais ? comOsDoAtestado(doPeriodo, aMais) : doPeriodo
    // If the ficha is gone, the company data kept with the span still tells who paid.
    const quem = (await t.ler(`${raiz}/funcionarios/${funcionarioId}`)) ?? periodo.empresaDaPessoa
    // With no days at stake, as when answering about the illness, the check is skipped and the
    // step records no months.
    const fechadasDa = dias && (await conferirMesesFechados(t, raiz, dias, [quem], pedido.confirmarFechadas))

    // Fields that belong only to the stored copy are stripped before the span goes back into the
    // lotações.
    const novo = { ...periodoDaLotacao(periodo), ...campos }
    const trilha = [...periodo.trilha, passo(pedido, ator.nome, fechadasDa?.(quem) ?? [])]
    const copia = copiaDoPeriodo(novo, { funcionarioId, nome }, trilha)
    // `fimBusca` is worked out again from the new span; left as it was, searches by end date would
    // use the old one.
    t.atualizar(caminho, { ...campos, fimBusca: copia.fimBusca, trilha })
    // Também nas encerradas: reaberta, uma delas voltaria com o período antigo.
    for (const { id, escalaZerada } of lotacoes)
      if (escalaZerada?.some(({ id }) => id === novo.id))
        t.atualizar(`${raiz}/escalas/${id}`, { escalaZerada: escalaZerada.map(p => (p.id === novo.id ? novo : p)) })
    const resumo = `${rotuloDoPeriodo(novo)}: ${ROTULOS_DA_TRILHA[pedido.acao]}`
    anotarAcaoNaTrilha(t, ator, { colecao: 'escalas_zeradas', docId: periodo.id, alvo: nome, resumo })
    if (aMais) encurtarAtestado(t, ator, raiz, aMais, nome)
    return copia
  })
  // Uma volta adiada alcança turnos que já estavam publicados.
  const turnos = await recolherTurnos(contexto, raiz, pedido.acao === 'encerrar' ? [gravado] : [])
  return { entraram: 0, pulados: [], turnos }
}

/** Lança, encerra e cancela os períodos sem escala, diz quem paga os dias deles e guarda o andamento no INSS. */
export default funcao({
  entrada,
  quem: podeZerarEscalas,
  async executar(pedido, contexto): Promise<RespostaDaEscalaZerada> {
    // The organisation comes from the request and builds every path below, so it must match the
    // caller's before any read.
    if (pedido.orgId !== contexto.ator.orgId)
      throw new ErroDaNuvem('permission-denied', 'Estas escalas são de outro ambiente.')
    const raiz = `orgs/${pedido.orgId}`
    if (pedido.acao === 'zerar') return zerar(pedido, contexto, raiz)
    if (pedido.acao !== 'inss') return mudar(pedido, contexto, raiz)
    await guardarAcompanhamento(pedido, contexto)
    return { entraram: 0, pulados: [], turnos: await recolherTurnos(contexto, raiz, []) }
  },
})
