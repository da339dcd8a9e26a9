/*
 * Undoes what was done with one bank statement line and tells executarNaLinha how to reopen it.
 * The action recorded on the line picks the route: ignored and transfer lines look for a linked
 * transfer, while the others go through the titles tied to the line. On both routes, a record the
 * line itself created is cancelled but kept, and one that already existed only loses its tie to
 * the line. Month locks and other refusals are checked before the write they protect, and the code
 * after recusarSe relies on it stopping the run when it gets a reason.
 */
import { competenciaDaDespesa } from '@/data/lancamentos/despesa'
import { recusaPelasNotas } from '@/faturamento/aprovar/recusaDoCancelamento'
import { podeMexerNoFaturamento } from '@/faturamento/fechamento/travaFaturamento'
import { notasDaFatura } from '@/faturamento/notas/servidor/guardados'
import { lerTravas } from '@/faturamento/servidor/faturaNaMesa'
import type { ContaFinanceira, Transferencia } from '../../../contas/tipos'
import { carimboDaLinha, carimbosDaConta, carimbosDoTitulo, titulosDaLinha } from '../carimbos'
import { cancelarOCriado, desfazerNoTitulo } from '../desfazerNoTitulo'
import { chaveDeProva } from '../linha'
import { recusarSe } from '../recusa'
import { saiuComOExtrato } from '../sessao'
import type { Titulo, TituloDoFeito } from '../tipos'
import { tituloCancelado } from '../titulo'
import { executarNaLinha, exigirMesAberto, type LinhaNaMesa, lembrarNaConta, naLinha } from './executarNaLinha'
import { lerCarimbados } from './mesa'
import { operacao } from './operacao'
import { gravarTransferencia } from './semTitulo'
import { lerTitulo } from './titulos'

const PONTAS = {
  de: { ligacao: 'conciliacaoDe', conta: 'deContaId' },
  para: { ligacao: 'conciliacaoPara', conta: 'paraContaId' },
} as const

/**
 * The line's own end comes first, the other end second. A line of -15000 is money leaving, so its
 * own end is `de`; zero or positive amounts take `para`.
 */
const pontasDa = ({ linha }: LinhaNaMesa) =>
  linha.valorCentavos < 0 ? ([PONTAS.de, PONTAS.para] as const) : ([PONTAS.para, PONTAS.de] as const)

/** Pela própria linha: a que virou transferência em outro arquivo entra aqui só como ignorada. */
async function transferenciaLigada(mesa: LinhaNaMesa): Promise<Transferencia | undefined> {
  const { t, raiz, linha, conta } = mesa
  const [esta] = pontasDa(mesa)
  // The fitid may be stored as the line's own or as the part of its proof key before `~`, so both
  // are searched. This only gathers candidates.
  const ligadas = await t.buscar<Transferencia>(`${raiz}/transferencias`, {
    filtros: [[`${esta.ligacao}.fitid`, 'in', [linha.fitid, chaveDeProva(linha).split('~')[0]]]],
  })
  // A matching fitid is not enough: account, date and amount must agree too. Transfers hold a
  // positive amount, so a line of -15000 matches 15000. Cancelled transfers are skipped, so
  // undoing cannot pick one up again.
  return ligadas.find(
    uma =>
      !uma.canceladaEm &&
      uma[esta.conta] === conta?.id &&
      uma[esta.ligacao]?.em === linha.data &&
      uma.valorCentavos === Math.abs(linha.valorCentavos),
  )
}

async function desfazerTransferencia(mesa: LinhaNaMesa, registro: Transferencia) {
  const [[esta, outra], { t, raiz, ato, conta }] = [pontasDa(mesa), mesa]
  exigirMesAberto(mesa)
  const outraConta = await t.ler<ContaFinanceira>(`${raiz}/contas_financeiras/${registro[outra.conta]}`)
  const apelido = outraConta?.apelido ?? 'outra conta'
  // Compared with the fitid stored at this end, not with `linha.fitid`, because the search also
  // accepts the proof key form.
  const criou = registro.criadaNaConta === conta?.id && registro.criadaPeloFitid === registro[esta.ligacao]?.fitid
  // Cancelling now would leave the other account's line reconciled with a cancelled transfer.
  if (criou && registro[outra.ligacao])
    recusarSe(
      `A outra ponta desta transferência (${apelido}) também está conciliada com ela. Desfaça antes no extrato de ${apelido}; depois desfaça esta.`,
    )
  const mudanca = criou ? { canceladaEm: ato.em, canceladaPor: ato.porNome } : { [esta.ligacao]: undefined }
  gravarTransferencia(mesa, registro, { ...registro, ...mudanca })
  const aviso = criou
    ? `A transferência para/de ${apelido} foi CANCELADA (não apagada) — sai do DFC e do extrato da conta.`
    : `A ligação com a transferência de ${apelido} foi desfeita; o registro continua (é do outro extrato).`
  return {
    reabrir: { motivo: 'transferência desfeita' },
    avisos: [aviso],
    desfeito: { titulos: 0, reverteu: false, transferencia: criou ? ('cancelada' as const) : ('desligada' as const) },
  }
}

/** O que a linha criou pesa no mês dele, que pode ser depois do dela. */
async function exigirMesDoCriado(mesa: LinhaNaMesa, { lado, registro }: Titulo): Promise<void> {
  if (lado === 'despesa') return exigirMesAberto(mesa, competenciaDaDespesa(registro))
  // Invoices follow the billing locks instead of the month check used for expenses.
  const travas = await lerTravas(mesa.t, mesa.raiz)
  recusarSe(podeMexerNoFaturamento({ ...travas, acao: 'cancelar', fatura: registro }).motivo)
}

async function desfazerEm(mesa: LinhaNaMesa, pedido: TituloDoFeito & { fitid?: string }) {
  const [{ data }, contaId] = [mesa.linha, mesa.conta?.id ?? null]
  const { colecao, id, descricao, criado, fitid = mesa.linha.fitid } = pedido
  const lido = await lerTitulo(mesa, colecao, id)
  // A missing title deserves a warning only if this line had created it; otherwise the result is
  // falsy and the caller drops it.
  if (!lido) return criado && { aviso: `Não achei ${descricao}, criado por esta linha — nada a cancelar nele.` }
  const { titulo, gravar } = lido
  const { registro } = titulo
  const carimbo = carimboDaLinha(registro, fitid, contaId)
  if (criado || (registro.criadoPelaLinha === fitid && carimbo && !carimbo.rateio)) {
    // Sem o carimbo, a baixa já se desfez noutra tela, e o título pode ter-se pago de outro modo.
    if (tituloCancelado(registro) || !carimbo) return
    // Compared by reference, so `carimbo` must be the very object that carimbosDoTitulo yields; a
    // copy would count as another line's stamp.
    if (carimbosDoTitulo(registro).some(outro => outro !== carimbo))
      recusarSe(`O título ${descricao} está casado com OUTRA linha do extrato agora — desfaça por lá.`)
    await exigirMesDoCriado(mesa, titulo)
    if (colecao === 'faturas') recusarSe(recusaPelasNotas(await notasDaFatura(mesa.t, mesa.raiz, id)))
    gravar(cancelarOCriado(titulo, fitid, contaId, mesa.ato))
    return {
      reverteu: true,
      aviso: `O título ${descricao} foi CANCELADO (não apagado) — fica no histórico com quem desfez.`,
    }
  }
  // The title no longer carries this line's stamp, or carries one from another date, so it is left
  // untouched.
  if (carimbo?.em !== data) return
  const { patch, reverteu } = desfazerNoTitulo(titulo, { fitid, contaId }, mesa.ato)
  // The open month is required only when a settlement is actually reversed.
  if (reverteu) exigirMesAberto(mesa)
  gravar(patch)
  return { reverteu, aviso: null }
}

async function desfazerNosTitulos(mesa: LinhaNaMesa) {
  const { linha, conta } = mesa
  const carimbados = await lerCarimbados(mesa, [linha.data])
  const daLinha = titulosDaLinha(carimbosDaConta(carimbados, conta?.id), linha)
  // A title can come both from its stamp and from the line's own record. Keying by collection and
  // id handles it once; the line's record wins field by field, while a `fitid` present only in the
  // stamped entry survives.
  const todos = new Map<string, TituloDoFeito & { fitid?: string }>()
  for (const um of [...daLinha, ...(linha.feito?.titulos ?? [])]) {
    const chave = `${um.colecao}/${um.id}`
    todos.set(chave, { ...todos.get(chave), ...um })
  }
  const feitos = (await Promise.all([...todos.values()].map(um => desfazerEm(mesa, um)))).filter(um => !!um)
  return {
    reabrir: {},
    avisos: feitos.flatMap(({ aviso }) => aviso ?? []),
    desfeito: { titulos: feitos.length, reverteu: feitos.some(um => 'reverteu' in um && um.reverteu) },
  }
}

export const desfazer = operacao(naLinha, (pedido, mesa) =>
  executarNaLinha(mesa, pedido.linha, 'feita', async naMesa => {
    const { linha } = naMesa
    // A line with no recorded action also goes this way, so its titles are still found through
    // their stamps.
    if (linha.feito?.acao !== 'ignorada' && linha.feito?.acao !== 'transferencia') return desfazerNosTitulos(naMesa)
    recusarSe(
      saiuComOExtrato(linha) && 'Esta linha saiu com um extrato excluído — importe o arquivo de novo para ela voltar.',
    )
    lembrarNaConta(naMesa, null)
    const registro = await transferenciaLigada(naMesa)
    // With no live transfer found, as for a line that was simply ignored, reopening is all that
    // remains.
    return registro ? desfazerTransferencia(naMesa, registro) : { reabrir: { motivo: 'voltou para conciliar' } }
  }),
)
