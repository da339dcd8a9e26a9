/*
 * Carries the outcome of a termination's exclusion, a reinstatement or the exclusion of a
 * reinstatement into the person's record, the confirmed termination, the schedule, the clock and
 * the termination's bills. The exported operations first go through fichaQueMuda, so outside
 * production, or for another employer's record, nothing is changed. The way back starts in
 * voltarAoQuadro, which hands the termination it found to cancelarContas. The opposite way,
 * desfazerReintegracao, finds that same termination by the mark the reinstatement left on it and
 * brings the bills back. The field termoSemEfeito on a bill links the two directions.
 */
import { devolverAEscalaEAoRelogio, tirarDaEscalaEDoRelogio } from '@/afastamentos/rescisao/servidor/escalaERelogio'
import { dataDaSaida, estaAtiva, SITUACAO_ATIVO, SITUACAO_DESLIGADO } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { camposDoCancelamento } from '@/data/lancamentos/conciliarDespesaEsperada'
import type { Despesa, EscritaDeDespesa } from '@/data/lancamentos/despesa'
import { criarNaMesa, mudarComData, mudarNaMesa } from '@/data/servidor/mesa'
import type { EscalaZerada, Lotacao, PeriodoZerado } from '@/escalas/tipos'
import { copiaDoPeriodo } from '@/escalas/zerar/trilha'
import { gravarDespesas, lerDespesas } from '@/financeiro/servidor/gravarDespesas'
import { COLECAO_RESCISOES, contasDaRescisao, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { MesaDoEsocial } from '../../../eventos/servidor/mesa'
import type { EventoEsocial } from '../../../tipos'
import { mesaDaSaida } from '../../servidor/daPessoa'
import type { EntradaDaReintegracao } from '../reintegracao'

type Evento = EventoEsocial<object>

/** A ficha que a resposta do governo pode mudar: só na produção, e se ainda é do empregador do evento. */
export async function fichaQueMuda(mesa: MesaDoEsocial, { ambiente, empresaId, referencia }: Evento) {
  // Outside production, or when the event names no person, id is falsy and the answer is null. The
  // callers take null as nothing to change.
  const id = ambiente === 'producao' && referencia?.funcionarioId
  const ficha = id ? await mesa.ler<Funcionario>('funcionarios', id) : null
  return ficha && (await mesa.doEmpregador(ficha.empresaId)).includes(empresaId ?? '') ? ficha : null
}

async function lerContas(mesa: MesaDoEsocial, rescisao: Rescisao | null | undefined): Promise<Despesa[]> {
  // Without a termination, or with one that has no bills, the read is skipped and the list is
  // empty.
  const ids = contasDaRescisao(rescisao).map(({ id }) => id)
  return ids.length ? [...(await lerDespesas(mesa.t, mesa.orgId, ids)).values()] : []
}

/** Só desfaz a saída desse dia, e senão nada devolve: a ficha pode já estar noutro vínculo. */
async function voltarAoQuadro(
  mesa: MesaDoEsocial,
  evento: Evento,
  volta: { ultimoDia: Dia; voltaEm?: Dia },
  naRescisao: object,
) {
  const ficha = await fichaQueMuda(mesa, evento)
  // An event for last day 2024-03-10 does not touch a record whose exit is 2024-05-02. This null
  // differs from the { rescisao: null } further down, which means the person did return but no
  // confirmed termination was found: reintegrar still writes the unpaid days in that second case.
  if (!ficha || dataDaSaida(ficha) !== volta.ultimoDia) return null
  const saida = mesaDaSaida(mesa, ficha.id)
  const semSaida = { desligamentoEm: '', rescisaoId: '', motivoDesligamento: '' }
  mudarComData(saida, 'funcionarios', ficha, { status: SITUACAO_ATIVO, ...semSaida })
  const rescisao = ficha.rescisaoId ? await mesa.ler<Rescisao>(COLECAO_RESCISOES, ficha.rescisaoId) : null
  if (!rescisao) return { rescisao }
  // The caller's fields go last: a cancelled situacao for an exclusion, or the reintegracao mark
  // that desfazerReintegracao later searches for.
  mudarComData(saida, COLECAO_RESCISOES, rescisao, { aConcluir: false, ...naRescisao })
  // What was taken from the schedule and the clock is kept in desligados on the termination, so
  // without a termination there is no list to give back.
  await devolverAEscalaEAoRelogio(saida, rescisao.desligados, volta)
  return { rescisao }
}

/**
 * A conta paga fica: o dinheiro se acerta à parte. A paga em parte, a de um mês que o financeiro fechou, e a que o banco tem e
 * não chegue a pagar, não se cancelam, mas também já não se pagam.
 */
async function cancelarContas(
  mesa: MesaDoEsocial,
  rescisao: Rescisao | null | undefined,
  motivo: string,
  autor = 'eSocial',
) {
  // Bills with any other status, paid or already cancelled, are left as they are.
  const porPagar = (await lerContas(mesa, rescisao)).filter(conta => conta.status === 'Pendente')
  if (!rescisao || !porPagar.length) return
  // The termination date doubles as the mark: any filled value tells restaurarContas that this
  // bill was reached here.
  const termoSemEfeito = rescisao.dtDeslig
  const cancelar = { ...camposDoCancelamento(motivo, autor, agoraEmISO()), termoSemEfeito }
  const mudar = (ids: readonly { id: string }[], campos: EscritaDeDespesa['campos']) =>
    gravarDespesas(
      mesa.t,
      { orgId: mesa.orgId },
      ids.map(({ id }) => ({ op: 'mudar', id, campos })),
    )
  const { recusas } = await mudar(porPagar, cancelar)
  // Bills that refuse the cancellation get a second write with the mark alone. With three pending
  // bills and one refusal, two end up cancelled and marked, and the third keeps its status but
  // carries the mark.
  if (recusas.length) await mudar(recusas, { termoSemEfeito })
}

/** As que a volta da pessoa tinha cancelado, ou deixado sem efeito. Se o mês fechou entretanto, contam no primeiro aberto. */
async function restaurarContas(mesa: MesaDoEsocial, rescisao: Rescisao): Promise<void> {
  const deVolta = { status: 'Pendente', canceladaEm: null, canceladaPor: null, observacao: '' } as const
  // The mark selects the bills, not the status. A cancelled one returns to pending with its
  // cancellation fields cleared; one that had only received the mark just loses it and keeps its
  // current status.
  const operacoes = (await lerContas(mesa, rescisao))
    .filter(conta => conta.termoSemEfeito)
    .map(({ id, status, dataCompetencia }) => ({
      op: 'mudar' as const,
      id,
      seFechadoNoSeguinte: true as const,
      campos: { termoSemEfeito: '' as const, ...(status === 'Cancelada' && { ...deVolta, dataCompetencia }) },
    }))
  if (operacoes.length) await gravarDespesas(mesa.t, { orgId: mesa.orgId }, operacoes)
}

export async function cancelarRescisao(
  mesa: MesaDoEsocial,
  evento: Evento,
  ultimoDia: Dia,
  exclusao: Evento,
): Promise<void> {
  // When the record was not changed, volta is null, cancelarContas receives no termination and
  // leaves at once. The author of the cancellation is whoever approved the exclusion, not the
  // original event.
  const volta = await voltarAoQuadro(mesa, evento, { ultimoDia }, { situacao: 'cancelada' })
  await cancelarContas(mesa, volta?.rescisao, 'o desligamento foi excluído no eSocial', exclusao.aprovadoPorNome)
}

/**
 * The id is derived from the event, so esquecerDiasSemSalario can find the period again without
 * storing a reference anywhere.
 */
const idDosDiasSemSalario = (eventoId: string): string => `reintegracao_${eventoId}`

/** Os dias fora da empresa que a decisão não manda pagar: no mês da volta, a folha os pagaria com os outros. */
function deixarSemSalario(mesa: MesaDoEsocial, evento: Evento, inicio: Dia, fim: Dia): void {
  // An empty interval, with the end before the start, means that the financial effects begin right
  // after the last day, so there is nothing to leave unpaid.
  if (fim < inicio) return
  const [porNome, em] = [evento.aprovadoPorNome ?? 'eSocial', agoraEmISO()]
  const periodo: PeriodoZerado = {
    id: idDosDiasSemSalario(evento.id),
    loteId: null,
    inicio,
    fim,
    motivo: 'outro',
    salario: 'nao-pago',
    observacao: 'Antes dos efeitos financeiros da reintegração',
    porUid: null,
    porNome,
    em,
  }
  // The assertions hold because reintegrar calls this only after fichaQueMuda has found the record
  // through this same funcionarioId.
  const quem = { funcionarioId: evento.referencia!.funcionarioId!, nome: evento.rotulo ?? '' }
  const { id, ...campos } = copiaDoPeriodo(periodo, quem, [{ acao: 'zerar', porNome, em }])
  criarNaMesa(mesa, 'escalas_zeradas', id, campos)
}

async function esquecerDiasSemSalario(mesa: MesaDoEsocial, evento: Evento): Promise<void> {
  const id = idDosDiasSemSalario(evento.id)
  const periodo = await mesa.ler<EscalaZerada>('escalas_zeradas', id)
  // No period exists when the interval was empty. One already cancelled is skipped, so its trail
  // does not gain a second cancelling step.
  if (!periodo || periodo.canceladoEm) return
  const [porNome, em] = [evento.aprovadoPorNome ?? 'eSocial', agoraEmISO()]
  const passo = { acao: 'cancelar', porNome, em, motivo: 'A reintegração foi excluída no eSocial' } as const
  // The period stays stored, with its date of cancellation and one more step in the trail, instead
  // of being deleted.
  mudarNaMesa(mesa, 'escalas_zeradas', { id }, { canceladoEm: em, trilha: [...periodo.trilha, passo] })
  // The person's schedules may carry their own copy of the period under the same id. Only those
  // that have it are rewritten, and their other periods stay.
  for (const lotacao of await mesa.buscar<Lotacao>('escalas', ['funcionarioId', '==', periodo.funcionarioId]))
    if (lotacao.escalaZerada?.some(um => um.id === id))
      mesa.t.atualizar(`${mesa.raiz}/escalas/${lotacao.id}`, {
        escalaZerada: lotacao.escalaZerada.filter(um => um.id !== id),
      })
}

export async function reintegrar(
  mesa: MesaDoEsocial,
  evento: Evento,
  { ultimoDia, dtEfetRetorno, dtEfeito }: EntradaDaReintegracao,
): Promise<void> {
  const reintegracao = { eventoId: evento.id, dtEfetRetorno }
  const volta = await voltarAoQuadro(mesa, evento, { ultimoDia, voltaEm: dtEfetRetorno }, { reintegracao })
  // With ultimoDia 2024-03-10 and dtEfeito 2024-04-01, the unpaid days go from 2024-03-11 to
  // 2024-03-31. With dtEfeito 2024-03-11 the end would be 2024-03-10, before the start, and no
  // period is created.
  if (volta) deixarSemSalario(mesa, evento, somarDias(ultimoDia, 1), somarDias(dtEfeito, -1))
  await cancelarContas(mesa, volta?.rescisao, 'a pessoa foi reintegrada', evento.aprovadoPorNome)
}

/** Sem a reintegração, o desligamento que ela desfazia volta a valer. */
export async function desfazerReintegracao(mesa: MesaDoEsocial, evento: Evento, ultimoDia: Dia): Promise<void> {
  const ficha = await fichaQueMuda(mesa, evento)
  // The exit comes back only onto a record that is active, has no exit date and was admitted no
  // later than that last day. A later admission means another contract, which this old termination
  // must not close.
  if (!ficha || !estaAtiva(ficha) || dataDaSaida(ficha) || (ficha.admissao ?? '') > ultimoDia) return
  const saida = mesaDaSaida(mesa, ficha.id)
  // The search goes by person because voltarAoQuadro cleared rescisaoId from the record. The date
  // and the reintegracao mark together pick out the termination that was undone.
  const rescisao = (await mesa.buscar<Rescisao>(COLECAO_RESCISOES, ['funcionarioId', '==', ficha.id])).find(
    ({ dtDeslig, reintegracao }) => dtDeslig === ultimoDia && reintegracao,
  )
  await esquecerDiasSemSalario(mesa, evento)
  // The removal starts from empty lists, and its result replaces desligados on the termination, so
  // a later return gives back what was removed this time.
  const desligados = await tirarDaEscalaEDoRelogio(saida, { escalas: [], biometria: [] })
  if (rescisao) {
    mudarComData(saida, COLECAO_RESCISOES, rescisao, { reintegracao: null, desligados })
    await restaurarContas(mesa, rescisao)
  }
  // Without a termination found, the record still gets its status and last day, but no link or
  // reason.
  mudarComData(saida, 'funcionarios', ficha, {
    status: SITUACAO_DESLIGADO,
    desligamentoEm: ultimoDia,
    ...(rescisao && { rescisaoId: rescisao.id, motivoDesligamento: rescisao.origem.calculo.motivo }),
  })
}
