import { novoId } from '@nuvem/comum/caminhos'
import { recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { lerTitulosDosEventos } from '@/noites/livros/servidor/lerTitulosDosEventos'
import type { Ator } from '@/sessao/permissoes/ator'
import { podeMexerNaCompetencia } from '../competenciaFechada'
import { levarOSaldoAte, movimentosDaConta } from '../contas/extratoDoSistema'
import { type ContaFinanceira, pontasDaTransferencia, saldoConhecido, type Transferencia } from '../contas/tipos'
import { type PoliticaEntreEmpresas, veredictoDaTransferencia } from '../entreEmpresas/veredictoDaTransferencia'
import { lerTitulosDoPeriodo } from '../periodo/servidor/lerTitulosDoPeriodo'

const lerDp = (t: Transacao, { orgId }: Ator) =>
  t.ler<{ fechadoAte?: string; transferenciaEntreEmpresas?: PoliticaEntreEmpresas }>(`orgs/${orgId}/config/dp`)

export async function conferirDiaDoMovimento(t: Transacao, ator: Ator, dia: Dia): Promise<void> {
  recusarSe(dia > hoje() ? 'O dia do movimento não pode estar no futuro.' : null)
  const fechadoAte = (await lerDp(t, ator))?.fechadoAte
  recusarSe(podeMexerNaCompetencia({ competencia: dia, fechadoAte, acao: 'criar' }).motivo)
}

/** A transferência põe o dia dela no saldo: sem o que a conta pagou e recebeu até lá, isso sumiria do fluxo de caixa. */
export async function comOSaldoDoDia(t: Transacao, { orgId }: Ator, conta: ContaFinanceira, dia: Dia) {
  const conhecido = conta.saldo && saldoConhecido(conta.saldo)
  if (!conhecido || !ehDiaIso(conhecido.em) || conhecido.em >= dia) return conta
  const ate = conta.saldo!.em > dia ? conta.saldo!.em : dia
  const pedido = { de: conhecido.em, ate, caixa: true }
  const lancados = await lerTitulosDoPeriodo(t, orgId, pedido)
  const dosEventos = await lerTitulosDosEventos(t, orgId, pedido, hoje())
  const transferencias = await t.buscar<Transferencia>(`orgs/${orgId}/transferencias`, {
    filtros: [['em', '>', conhecido.em]],
  })
  const movimentos = movimentosDaConta(conta.id, {
    faturas: lancados.faturas.concat(dosEventos.faturas),
    despesas: lancados.despesas.concat(dosEventos.despesas),
    transferencias,
  })
  return { ...conta, saldo: { ...levarOSaldoAte(conhecido, movimentos, ate), em: ate, conhecido } }
}

/** Julga as duas empresas e grava o registro. Os saldos ficam com quem chama. */
export async function registrarTransferencia(
  t: Transacao,
  ator: Ator,
  contas: { origem: ContaFinanceira; destino: ContaFinanceira; confirmou: boolean },
  campos: Pick<Transferencia, 'valorCentavos' | 'em' | 'descricao' | 'origem' | 'criadoPor'>,
): Promise<{ id: string; entreEmpresas: boolean }> {
  const { origem, destino } = contas
  const politica = (await lerDp(t, ator))?.transferenciaEntreEmpresas
  const { recusa, marca } = veredictoDaTransferencia({ ...contas, politica })
  recusarSe(recusa)
  const id = novoId()
  const dados = {
    ...campos,
    ...marca,
    ...pontasDaTransferencia(origem, destino),
    criadoEm: agoraEmISO(),
  }
  t.criar(`orgs/${ator.orgId}/transferencias/${id}`, dados)
  anotarNaTrilha(t, ator, 'criacao', 'transferencias', id, null, dados)
  return { id, entreEmpresas: !!marca }
}
