/*
 * Reads the confirmation that a staff record points to and retires it when the exit is undone or
 * its term is redone. The callers first load record, rescission, bills and eSocial events in their
 * transaction, decide on that snapshot, and hand it back to be archived. Bills go through one
 * function that throws on refusal, which aborts the whole transaction.
 */
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { aindaSeDescarta } from '@/cadastro/esocial/situacoes'
import type { Funcionario } from '@/cadastro/tipos'
import { camposDoCancelamento } from '@/data/lancamentos/conciliarDespesaEsperada'
import type { OperacaoEmDespesa } from '@/data/lancamentos/despesa'
import { type MesaDeAlguem, mudarComData } from '@/data/servidor/mesa'
import type { EventoEsocial } from '@/esocial/tipos'
import { gravarDespesas, lerDespesas } from '@/financeiro/servidor/gravarDespesas'
import { COLECAO_RESCISOES, contasDaRescisao, type Rescisao, retratoDaConta } from '@/folha/rescisao/rescisaoConfirmada'
import type { MesaDaSaida } from './escalaERelogio'

export type MesaDoDp = MesaDaSaida & MesaDeAlguem

/** A ficha e a confirmação dela, com as contas e os eventos como estão agora. */
export async function lerConfirmacaoEmVigor({ t, raiz, funcionarioId, ator }: MesaDoDp) {
  const ficha = await t.ler<Funcionario>(`${raiz}/funcionarios/${funcionarioId}`)
  if (!ficha) throw new RecusaDoEsocial('Esta ficha não existe mais.')
  // Undoing an exit leaves `rescisaoId` as an empty string, which counts here as no rescission.
  const rescisao = ficha.rescisaoId ? await t.ler<Rescisao>(`${raiz}/${COLECAO_RESCISOES}/${ficha.rescisaoId}`) : null
  const ids = contasDaRescisao(rescisao).map(({ id }) => id)
  const contas = ids.length ? [...(await lerDespesas(t, ator.orgId, ids)).values()].map(retratoDaConta) : []
  // Brings the events of all this person's exits; archiving picks out the ones that matter.
  const eventos = await t.buscar<EventoEsocial>(`${raiz}/esocial_eventos`, {
    filtros: [['referencia.funcionarioId', '==', funcionarioId]],
  })
  return { ficha, rescisao, contas, eventos }
}

type ConfirmacaoEmVigor = Awaited<ReturnType<typeof lerConfirmacaoEmVigor>>

/** Uma conta recusada desfaz tudo: o desligamento não vale sem o seu pagamento. */
export async function gravarContas({ t, ator }: MesaDoDp, operacoes: readonly OperacaoEmDespesa[]): Promise<void> {
  // Only the first refusal is reported, and an empty list writes nothing.
  const [recusa] = operacoes.length ? (await gravarDespesas(t, ator, operacoes)).recusas : []
  if (recusa) throw new RecusaDoEsocial(`A conta a pagar da rescisão não pôde ser gravada. ${recusa.erro}`)
}

/** A confirmação vai para o histórico, com as contas canceladas e o rascunho do eSocial descartado. */
export async function arquivarConfirmacao(mesa: MesaDoDp, emVigor: ConfirmacaoEmVigor, motivo: string): Promise<void> {
  const { rescisao, contas, eventos } = emVigor
  if (!rescisao) return
  const desfeitaPor = mesa.ator.nome
  const desfeitaEm = mesa.agora
  const campos = camposDoCancelamento(motivo, desfeitaPor, desfeitaEm)
  // Bills already cancelled are skipped, so their first reason and date stay.
  await gravarContas(
    mesa,
    contas.flatMap(({ id, situacao }) => (situacao === 'Cancelada' ? [] : { op: 'mudar' as const, id, campos })),
  )
  // The exit date tells this exit from one of an earlier contract: undoing 20/10/2026 leaves a
  // draft for 02/05/2023 alone. Events that carry a transfer are left out too.
  const destaSaida = ({ codigo, entrada }: EventoEsocial) =>
    codigo === 'S-2299' && !entrada?.transferenciaId && entrada?.dtDeslig === rescisao.dtDeslig
  for (const evento of eventos)
    if (destaSaida(evento) && aindaSeDescarta(evento))
      mudarComData(mesa, 'esocial_eventos', { id: evento.id }, { situacao: 'descartado' })
  const desfeita: Partial<Rescisao> = {
    situacao: 'desfeita',
    aConcluir: false,
    desfeitaEm,
    desfeitaPor,
    motivoDeDesfazer: motivo,
  }
  // The document is marked and kept. Its presence is what lets a repeated request for the same
  // term be refused as already undone.
  mudarComData(mesa, COLECAO_RESCISOES, { id: rescisao.id }, desfeita)
}
