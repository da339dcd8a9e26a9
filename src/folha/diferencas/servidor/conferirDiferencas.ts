/*
 * Checks, inside the caller's transaction, that a difference about to be entered for an already
 * paid month is exactly what the server works out itself and is still unsettled.
 * conferirDiferencas prepares one checker per distinct paid month, and a checker answers null to
 * accept or a Portuguese sentence to refuse. Entries, complementary payrolls and termination
 * records are read through the transaction, while the month's calculation context is loaded
 * through banco. A checker remembers what it has accepted, so the same one has to serve the whole
 * batch.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import { ehMes, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import { mesDoPagamento } from '../../calculo/descontos'
import { filtrosDosTermosQueALevam } from '../../calculo/registrosDaFolha'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { FOLHA_COM_LINHAS, pessoaReabertaNaFolha } from '../../folhaFechada'
import { lerFechamentos } from '../../lancamentos/servidor/lerFechamentos'
import type { CorpoDoLancamento, PedidoDeLancamento } from '../../lancamentos/tipos'
import { COLECAO_RESCISOES, type Rescisao } from '../../rescisao/rescisaoConfirmada'
import { type Acerto, AINDA_NO_ACERTO, acertosPorPessoa, termoPorRefazer } from '../acertos'
import { aindaCabeNumaComplementar, devolveImposto, IMPOSTO_DE_OUTRO_ANO, passouDoAno } from '../devolucaoDoImposto'
import { lerComplementares } from '../lerPagamentos'
import { REABERTA_SOZINHA } from '../linhaComplementarDaPessoa'
import { diferencasDaLinha, temFolhaEm } from '../mudancasDepoisDoPagamento'
import { leitorDeQuemJaNaoRecebe } from '../ondeSePaga'
import { lembrarDoQueFicou } from './deixarRecado'

/**
 * The second bound is the month after the current one: with today in 2026-06, the filter is built
 * from mesPago and 2026-07.
 */
const lerTermos = (t: Pick<Transacao, 'buscar'>, ambiente: string, mesPago: Mes) =>
  t.buscar<Rescisao>(caminhoDaColecao(ambiente, COLECAO_RESCISOES), {
    filtros: filtrosDosTermosQueALevam(mesPago, proximaCompetencia(hoje().slice(0, 7))),
  })

/** Lidos pela transação: se entra uma complementar, outro lançamento ou um termo, ela roda de novo. */
export async function lerAcertos(t: Pick<Transacao, 'buscar'>, ambiente: string, mesPago: Mes) {
  const ler = leitorDeUmaVez(t, ambiente)
  const lancamentos = await ler('lancamentos_previa', ['referencia', '==', mesPago])
  const complementares = await lerComplementares(ler, ['competencia', '==', mesPago])
  return acertosPorPessoa({ lancamentos, complementares }, mesPago, await lerTermos(t, ambiente, mesPago))
}

/** Os que dizem se estes acertos ainda se cancelam. */
export const lerFechamentosDosAcertos = (t: Transacao, ambiente: string, acertos: readonly Acerto[] = []) =>
  lerFechamentos(
    t,
    ambiente,
    acertos.flatMap(({ naFolhaDe }) => naFolhaDe ?? []),
    acertos.map(({ empresaId }) => empresaId),
  )

/**
 * Null accepts the entry; a string is the reason for refusing it.
 */
type Conferir = (lancamento: CorpoDoLancamento) => string | null

async function conferenciaDoMes(banco: Banco, t: Transacao, ambiente: string, mesPago: Mes): Promise<Conferir> {
  // Se o mês se reabre, a transação roda de novo.
  await t.buscar(caminhoDaColecao(ambiente, FOLHA_COM_LINHAS.colecao), { filtros: [['competencia', '==', mesPago]] })
  const acertos = await lerAcertos(t, ambiente, mesPago)
  const saiuEJaNaoRecebe = leitorDeQuemJaNaoRecebe(await lerTermos(t, ambiente, mesPago))
  const contexto = await lerMesDaFolha(banco, ambiente, { competencia: mesPago, empresaId: null, hoje: hoje() })
  // Only closings that weren't reopened count, so someone whose month is open again isn't found
  // here and gets the first refusal below. The map is keyed by person: if someone appeared in two
  // closings, the later one would win.
  const pagas = new Map(
    contexto.fechadasDoMes
      .filter(({ reabertaEm }) => !reabertaEm)
      .flatMap(fechada => fechada.linhas.map(linha => [linha.funcionarioId, { fechada, linha }] as const)),
  )
  const fichas = mapaPorId(contexto.registros.funcionarios)
  // Lives as long as the checker, so a second entry for the same person and nature in one batch is
  // refused even when its value is right.
  const aceitas = new Set<string>()

  return ({ funcionarioId, competencia, natureza, valorCentavos }) => {
    const paga = pagas.get(funcionarioId)
    if (!paga) return `Não está numa folha fechada de ${mesBr(mesPago)}: com o mês aberto, a diferença entra nele.`
    if (pessoaReabertaNaFolha(paga.fechada, funcionarioId)) return REABERTA_SOZINHA
    const ficha = contexto.quadro.get(funcionarioId)
    const saida = saiuEJaNaoRecebe(ficha, competencia)
    if (saida)
      return `Com a saída em ${diaBr(saida)}, não entra na folha de ${mesBr(competencia)}: acerte na rescisão, ou pague numa complementar.`
    if (!temFolhaEm(fichas.get(funcionarioId), competencia))
      return `A folha de ${mesBr(competencia)} não leva esta pessoa; confira a lista e lance de novo.`
    // No mês da saída, quem leva o que se lança é o próprio termo, quando se refizer; de quem entretanto voltou, já é a folha.
    const termo = termoPorRefazer(acertos.get(funcionarioId))
    // dtDeslig is a day and competencia a month, so the prefix tells whether the entry lands in
    // the month of leaving: 2026-06-10 matches 2026-06 but not 2026-07. Unless the file still
    // shows that same leaving date too, a settlement yet to be redone blocks the entry.
    const levaOTermo = termo?.dtDeslig.startsWith(competencia) && !!ficha && dataDaSaida(ficha) === termo.dtDeslig
    if (termo && !levaOTermo) return AINDA_NO_ACERTO
    // Without a file there is no company whose payment rule could be applied, so the entry's own
    // month stands in for the payment month.
    const pagaEm = ficha ? mesDoPagamento(contexto.config, contexto.empresaDe(ficha), competencia) : competencia
    if (devolveImposto({ natureza }) && passouDoAno(paga.linha, pagaEm)) {
      const aTempo = aindaCabeNumaComplementar(paga.linha, mesPago, contexto.hoje)
      return `${IMPOSTO_DE_OUTRO_ANO} A folha de ${mesBr(competencia)} paga-se em ${mesBr(pagaEm)}${aTempo ? ': para o devolver ainda neste ano, pague-o numa folha complementar' : ''}.`
    }
    const { propostas, outras } = diferencasDaLinha(contexto, paga.fechada, paga.linha, acertos.get(funcionarioId))
    const chave = `${funcionarioId} ${natureza}`
    // Nature and value must both equal a proposal recalculated now, with earlier settlements taken
    // into account: 600_00 against a proposal of 500_00 is refused.
    if (aceitas.has(chave) || !propostas.some(p => p.natureza === natureza && p.valorCentavos === valorCentavos))
      return 'A diferença mudou ou já foi acertada; confira a lista e lance de novo.'
    aceitas.add(chave)
    // This settlement would silence the existing reminder, so what still awaits a decision gets a
    // new one, written in the same transaction as the entry.
    if (outras.some(({ porDecidir }) => porDecidir))
      lembrarDoQueFicou(t, ambiente, { competencia: mesPago, funcionarioId, acertadoEm: agoraEmISO() })
    return null
  }
}

/** Uma diferença só se lança se o servidor a apura igual e ainda por acertar. Responde a frase da recusa, se houver. */
export async function conferirDiferencas(
  banco: Banco,
  t: Transacao,
  ambiente: string,
  pedidos: readonly Pick<PedidoDeLancamento, 'origem' | 'referencia'>[],
): Promise<Conferir> {
  const doMes = new Map<Mes | null, Conferir>()
  // Three entries for 2026-05 share one checker, and with it one set of accepted keys.
  for (const { origem, referencia } of pedidos)
    if (origem === 'diferenca' && ehMes(referencia) && !doMes.has(referencia))
      doMes.set(referencia, await conferenciaDoMes(banco, t, ambiente, referencia))
  return lancamento => (lancamento.origem === 'diferenca' ? doMes.get(lancamento.referencia)!(lancamento) : null)
}
