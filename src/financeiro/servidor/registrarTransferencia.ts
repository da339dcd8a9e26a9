/*
 * Holds the steps shared by transfers between accounts and by cash movements that involve a bank.
 * A caller checks the day, brings the account balance up to that day, and then has the transfer
 * registered. The balances worked out here exist in memory alone: registrarTransferencia writes
 * the transfer and its audit entry, and saving the accounts is up to the caller. Refusals are
 * thrown, while mere doubts come back as warnings.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { podeMexerNaCompetencia } from '@/data/calendario/competenciaFechada'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { lerTitulosDosEventos } from '@/eventos/livros/servidor/lerTitulosDosEventos'
import type { Ator } from '@/sessao/permissoes/ator'
import { JANELA_DE_DIAS } from '../conciliacao/casar/titulo'
import { podemSerAMesma } from '../conciliacao/linhas/transferenciaJaLancada'
import { levarOSaldoAte, movimentosDaConta } from '../contas/extratoDoSistema'
import { type ContaFinanceira, pontasDaTransferencia, saldoConhecido, type Transferencia } from '../contas/tipos'
import { type PoliticaEntreEmpresas, veredictoDaTransferencia } from '../entreEmpresas/veredictoDaTransferencia'
import { lerTitulosDoPeriodo } from '../periodo/servidor/lerTitulosDoPeriodo'

const lerDp = (t: Transacao, { orgId }: Ator) =>
  t.ler<{ fechadoAte?: string; transferenciaEntreEmpresas?: PoliticaEntreEmpresas }>(`orgs/${orgId}/config/dp`)

/**
 * Refuses a day after today or in a closed month. Days are ISO strings, so comparing them as text
 * follows the calendar.
 */
export async function conferirDiaDoMovimento(t: Transacao, ator: Ator, dia: Dia): Promise<void> {
  recusarSe(dia > hoje() ? 'O dia do movimento não pode estar no futuro.' : null)
  const fechadoAte = (await lerDp(t, ator))?.fechadoAte
  recusarSe(podeMexerNaCompetencia({ competencia: dia, fechadoAte, acao: 'criar' }).motivo)
}

/** A transferência põe o dia dela no saldo: sem o que a conta pagou e recebeu até lá, isso sumiria do fluxo de caixa. */
export async function comOSaldoDoDia(t: Transacao, { orgId }: Ator, conta: ContaFinanceira, dia: Dia) {
  // The known balance is the starting point from which later movements are added up, and it can be
  // older than the stored one.
  const conhecido = conta.saldo && saldoConhecido(conta.saldo)
  // The account goes back untouched when there is nothing to carry forward: no known balance, an
  // invalid date, or a balance already known on that day or later.
  if (!conhecido || !ehDiaIso(conhecido.em) || conhecido.em >= dia) return conta
  // The later of the two dates, so the balance does not go back in time. Known on 2024-05-10,
  // stored up to 2024-05-20 and asked for 2024-05-15, it is rebuilt from the 10th up to the 20th.
  const ate = conta.saldo!.em > dia ? conta.saldo!.em : dia
  const pedido = { de: conhecido.em, ate, caixa: true }
  const lancados = await lerTitulosDoPeriodo(t, orgId, pedido)
  const dosEventos = await lerTitulosDosEventos(t, orgId, pedido, hoje())
  // Strictly after the known day, whose transfers count as already in the balance. There is no
  // upper limit here; the end day goes to levarOSaldoAte.
  const transferencias = await t.buscar<Transferencia>(`orgs/${orgId}/transferencias`, {
    filtros: [['em', '>', conhecido.em]],
  })
  const movimentos = movimentosDaConta(conta.id, {
    faturas: lancados.faturas.concat(dosEventos.faturas),
    despesas: lancados.despesas.concat(dosEventos.despesas),
    transferencias,
  })
  // Keeps conhecido beside the new figure, so that the next calculation can start again from the
  // known balance instead of from a derived one.
  return { ...conta, saldo: { ...levarOSaldoAte(conhecido, movimentos, ate), em: ate, conhecido } }
}

/** A transferência que o extrato já trouxe não se lança outra vez; a que outra pessoa lançou no mesmo dia pode ser outra. */
async function conferirSeJaConsta(
  t: Transacao,
  { orgId }: Ator,
  {
    deContaId,
    paraContaId,
    valorCentavos,
    em,
  }: Pick<Transferencia, 'deContaId' | 'paraContaId' | 'valorCentavos' | 'em'>,
): Promise<string[]> {
  // Looks for the same amount between the same accounts in the same direction, within
  // JANELA_DE_DIAS days either way. A transfer the other way does not match, which is what lets a
  // reversal through.
  const iguais = await t.buscar<Transferencia>(`orgs/${orgId}/transferencias`, {
    filtros: [
      ['em', '>=', somarDias(em, -JANELA_DE_DIAS)],
      ['em', '<=', somarDias(em, JANELA_DE_DIAS)],
      ['valorCentavos', '==', valorCentavos],
      ['deContaId', '==', deContaId],
      ['paraContaId', '==', paraContaId],
    ],
  })
  // A cancelled transfer does not block a new one.
  const valem = iguais.filter(uma => !uma.canceladaEm)
  const doExtrato = valem.find(uma => uma.criadaPeloFitid && podemSerAMesma(uma.em, em))
  if (doExtrato)
    throw recusa(
      `Esta transferência já consta, pelo extrato, em ${diaBr(doExtrato.em)}. Se é outra, ela entra quando o extrato a trouxer.`,
    )
  // The wide window serves the statement check; a transfer entered by hand warns only on the very
  // same day.
  return valem.some(uma => uma.em === em)
    ? ['Já constava outra transferência igual neste dia. Se é a mesma, lance uma no sentido contrário.']
    : []
}

/** Julga as duas empresas e grava o registro. Os saldos ficam com quem chama. */
export async function registrarTransferencia(
  t: Transacao,
  ator: Ator,
  contas: { origem: ContaFinanceira; destino: ContaFinanceira; confirmou: boolean },
  campos: Pick<Transferencia, 'valorCentavos' | 'em' | 'descricao' | 'origem' | 'criadoPor'>,
): Promise<{ id: string; entreEmpresas: boolean; avisos: string[] }> {
  const { origem, destino } = contas
  const politica = (await lerDp(t, ator))?.transferenciaEntreEmpresas
  const { recusa: recusada, marca } = veredictoDaTransferencia({ ...contas, politica })
  // The company rule is settled before the search for duplicates, and nothing is written if either
  // of them refuses.
  recusarSe(recusada)
  const pontas = pontasDaTransferencia(origem, destino)
  const avisos = await conferirSeJaConsta(t, ator, { ...campos, ...pontas })
  const id = novoId()
  // The accounts and the timestamp are spread after the caller's fields, so they prevail over
  // them.
  const dados = {
    ...campos,
    ...marca,
    ...pontas,
    criadoEm: agoraEmISO(),
  }
  t.criar(`orgs/${ator.orgId}/transferencias/${id}`, dados)
  anotarNaTrilha(t, ator, { acao: 'criacao', colecao: 'transferencias', docId: id, antes: null, depois: dados })
  // A mark is what tells a transfer between companies from one within the same company.
  return { id, entreEmpresas: !!marca, avisos }
}
