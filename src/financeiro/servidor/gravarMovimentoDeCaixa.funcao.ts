/*
 * Records one movement in a cash register: an opening, receipt, adjustment, payment, withdrawal to
 * or supply from a bank, count, or approval of a count. The request is parsed by its tipo, then
 * porOCaixaNaMesa loads the register and its current state as the mesa that the other functions
 * share. Counts and approvals have their own paths; the rest go through lancar. A payment also
 * creates an expense that is already paid, and a withdrawal or supply with a bank account also
 * creates a transfer and updates the bank balance. The line in the register is added last, once
 * those records have been accepted.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { umId, umIdOuVazio } from '@/data/servidor/umId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { conferirLimites } from '@/sessao/servidor/limites'
import { conferirAprovador, conferirContagem, DIFERENCA_SEM_MOTIVO } from '../caixa/contagem'
import { DIFERENCA_SUBSTITUIDA } from '../caixa/estadoDoCaixa'
import { ABRA_O_CAIXA, despesaDoPagamentoEmEspecie, SEM_RESPONSAVEL } from '../caixa/movimento'
import { conferirSangria, conferirSuprimento } from '../caixa/sangriaESuprimento'
import { ROTULOS_DO_CAIXA } from '../caixa/tipos'
import type { ContaFinanceira } from '../contas/tipos'
import { lancaDespesas } from '../direitos'
import { type CaixaNaMesa, conferirMovimento, lancarNoCaixa, porOCaixaNaMesa } from './caixaNaMesa'
import { gravarDespesas } from './gravarDespesas'
import { comOSaldoDoDia, conferirDiaDoMovimento, registrarTransferencia } from './registrarTransferencia'

/**
 * Whole cents, up to 1e13, or R$ 100 billion. That is far below 2^53, so sums of such values stay
 * exact in a JavaScript number.
 */
const centavos = z.number().int().max(1e13)
/**
 * Trimming comes first, so a name made of spaces arrives as an empty string and counts as missing.
 */
const assinado = z.object({ responsavel: z.string().trim().max(120), motivo: z.string().trim().max(500).optional() })
const comValor = assinado.extend({ dia: z.string().refine(ehDiaIso), valorCentavos: centavos })

const pagamento = comValor.extend({
  tipo: z.literal('pagamento'),
  categoriaId: umIdOuVazio.optional(),
  postoId: umIdOuVazio.optional(),
  centroCustoId: umIdOuVazio.optional(),
})
const comOBanco = comValor.extend({ tipo: z.enum(['sangria', 'suprimento']), contraContaId: umIdOuVazio.optional() })
const contagem = assinado.extend({ tipo: z.literal('contagem'), contadoCentavos: centavos })

/**
 * The tipo picks the schema. A count and an approval carry no dia: the server dates them with
 * today.
 */
const movimento = z.discriminatedUnion('tipo', [
  comValor.extend({ tipo: z.enum(['abertura', 'recebimento']) }),
  comValor.extend({ tipo: z.literal('acerto'), sentido: z.enum(['sobra', 'falta']).optional() }),
  pagamento,
  comOBanco,
  contagem,
  z.object({ tipo: z.literal('aprovacao'), refId: umId }),
])

/**
 * Picks the variants by their dia field, which leaves out counts and approvals. A new variant with
 * a dia would land in lancar automatically.
 */
type Lancamento = Extract<z.output<typeof movimento>, { dia: string }>

interface Feito {
  texto: string
  avisos: string[]
}

/**
 * Compares the counted cash with the balance the server holds. The line is stored with
 * valorCentavos 0 plus the counted and expected amounts, so a count does not pass for money coming
 * in or going out.
 */
function contar(mesa: CaixaNaMesa, pedido: z.output<typeof contagem>): Feito {
  const { estado, params } = mesa
  if (!pedido.responsavel) throw recusa(SEM_RESPONSAVEL)
  if (!estado.aberto) throw recusa(ABRA_O_CAIXA)
  // Taken from the state just loaded, not from the request, so the person counting cannot supply
  // the figure they are measured against.
  const esperadoCentavos = estado.saldoCentavos
  const { erro, diferencaCentavos, frase, precisaAprovacao } = conferirContagem({ ...pedido, esperadoCentavos, params })
  if (erro) throw recusa(erro)
  // Any gap needs a reason, however small: with 50000 expected and 49800 counted, the R$ 2,00
  // missing must be explained. An exact count needs none.
  if (diferencaCentavos && !pedido.motivo) throw recusa(DIFERENCA_SEM_MOTIVO)
  lancarNoCaixa(mesa, { ...pedido, esperadoCentavos, valorCentavos: 0, dia: hoje() })
  return {
    texto: precisaAprovacao ? `${frase} Registrado — falta OUTRA pessoa aprovar para o saldo mudar.` : frase,
    avisos: [],
  }
}

/**
 * Approves a pending count by adding a new line that points to it through refId; the original line
 * is not edited. An unknown id, a line no longer pending and one replaced by a later count all
 * stop here, the last with its own message.
 */
function aprovar(mesa: CaixaNaMesa, refId: string): Feito {
  const { nome, uid } = mesa.ator
  const linha = mesa.estado.linhas.find(({ movimento }) => movimento.id === refId)
  if (!linha?.pendente)
    throw recusa(linha?.substituida ? DIFERENCA_SUBSTITUIDA : 'Este lançamento não espera mais aprovação.')
  // Both the name and the uid of the approver are compared with the movement, since the
  // responsible person is recorded by a typed name.
  recusarSe(conferirAprovador({ ...linha.movimento, aprovador: nome, aprovadorUid: uid }).erro ?? null)
  lancarNoCaixa(mesa, { tipo: 'aprovacao', refId, valorCentavos: 0, responsavel: nome, dia: hoje() })
  return { texto: 'Diferença aprovada — o saldo do caixa passou a ser o contado.', avisos: [] }
}

/**
 * Handles the bank side of a withdrawal (register to bank) or a supply (bank to register). It
 * records the transfer and saves the bank balance, but leaves the register line to lancar, which
 * needs the transferenciaId returned here.
 */
async function casarComOBanco(
  mesa: CaixaNaMesa,
  pedido: z.output<typeof comOBanco>,
  confirmou: boolean,
  contexto: Contexto,
) {
  const { t, ator, conta: caixa, estado, params } = mesa
  const { valorCentavos, dia: em } = pedido
  const caminho = `orgs/${ator.orgId}/contas_financeiras/${pedido.contraContaId}` as const
  const banco = await t.ler<ContaFinanceira>(caminho)
  if (!banco) throw recusa('A conta do banco não existe mais.')
  // The bank account may belong to another company than the register, so the limits are checked
  // again once its empresaId is known.
  await conferirLimites(contexto, { empresa: banco.empresaId })
  const sai = pedido.tipo === 'sangria'
  const comum = { estado, params, contaDoCaixa: caixa, valorCentavos, em }
  // Worked out before the transfer is recorded, so the new transfer is not among the movements
  // that build this balance.
  const doDia = await comOSaldoDoDia(t, ator, banco, em)
  const conferido = sai
    ? conferirSangria({ ...comum, destino: doDia })
    : conferirSuprimento({ ...comum, origem: doDia })
  if (!conferido.ok) throw recusa(conferido.erro)
  const descricao = `${ROTULOS_DO_CAIXA[pedido.tipo]} do caixa ${caixa.apelido} ${sai ? '→' : '←'} ${banco.apelido}`
  const contas = { origem: sai ? caixa : banco, destino: sai ? banco : caixa, confirmou }
  const { id, avisos } = await registrarTransferencia(t, ator, contas, {
    valorCentavos,
    em,
    descricao,
    origem: 'caixa',
  })
  // The path is that of the bank account in both directions, so saldoDoDestino is saved there for
  // a supply as well, where the bank is the origin.
  t.atualizar(caminho, { saldo: { ...conferido.saldoDoDestino } })
  return { transferenciaId: id, avisos: [...avisos, ...conferido.avisos] }
}

/** O movimento cita a conta paga que nasceu dele: estornada, o dinheiro volta à gaveta. */
async function lancarAContaPaga({ t, ator, conta }: CaixaNaMesa, pedido: z.output<typeof pagamento>) {
  // Both ids are made up front because the two records cite each other: the expense carries
  // movimentoId and the register line carries despesaId.
  const movimentoId = novoId()
  const despesaId = novoId()
  const { status: _, ...campos } = despesaDoPagamentoEmEspecie({
    ...pedido,
    movimentoId,
    contaId: conta.id,
    contaApelido: conta.apelido,
    criadoPor: ator.uid,
  })!
  // The status was dropped above; the payment is described by jaPaga instead, with the register as
  // the paying account.
  const jaPaga = { em: pedido.dia, contaBancariaId: conta.id }
  const { recusas } = await gravarDespesas(t, ator, [
    { op: 'criar', id: despesaId, campos: { ...campos, empresaId: conta.empresaId ?? '' }, jaPaga },
  ])
  // gravarDespesas returns refusals rather than throwing. Without this line the register would
  // lose the money for an expense that was not created.
  recusarSe(recusas[0]?.erro ?? null)
  return { id: movimentoId, despesaId }
}

/**
 * Checks the movement and its day first, then creates the linked records, then adds the register
 * line with their ids.
 */
async function lancar(mesa: CaixaNaMesa, pedido: Lancamento, confirmou: boolean, contexto: Contexto): Promise<Feito> {
  const avisos = conferirMovimento(mesa, pedido)
  await conferirDiaDoMovimento(mesa.t, mesa.ator, pedido.dia)
  // False while the register is closed. An open one is taken to have at least one line, the first
  // being its earliest opening.
  const primeiroDia = mesa.estado.aberto && mesa.estado.linhas[0]!.movimento.dia
  // Uma abertura anterior passaria a ser a primeira, que ninguém aprova.
  if (pedido.tipo === 'abertura' && primeiroDia && pedido.dia < primeiroDia)
    throw recusa(`Este caixa foi aberto em ${diaBr(primeiroDia)}: não se reabre num dia anterior.`)

  if (pedido.tipo === 'pagamento') {
    await conferirLimites(contexto, { posto: pedido.postoId })
    // The spread gives the line the id already cited by the expense, so it must come after the
    // fields of the request.
    lancarNoCaixa(mesa, { ...pedido, ...(await lancarAContaPaga(mesa, pedido)) })
  } else if ('contraContaId' in pedido && pedido.contraContaId) {
    // Reached with a non-empty contraContaId; an empty one means no bank account was chosen, and
    // the movement touches the register alone.
    const banco = await casarComOBanco(mesa, pedido, confirmou, contexto)
    avisos.push(...banco.avisos)
    lancarNoCaixa(mesa, { ...pedido, transferenciaId: banco.transferenciaId })
  } else lancarNoCaixa(mesa, pedido)
  const texto = `${ROTULOS_DO_CAIXA[pedido.tipo]}: ${formatarCentavos(pedido.valorCentavos)} — registrado com o nome de ${pedido.responsavel}.`
  // The same warning can come from the movement check and from the bank side, and the Set shows it
  // once.
  return { texto, avisos: [...new Set(avisos)] }
}

export default funcao({
  entrada: z.object({
    chave: z.string().max(100).optional(),
    contaId: umId,
    movimento,
    confirmouEntreEmpresas: z.boolean().default(false),
  }),
  quem: lancaDespesas,
  executar: ({ chave, contaId, movimento, confirmouEntreEmpresas }, contexto): Promise<Feito> =>
    contexto.umaVez(chave, async t => {
      const mesa = await porOCaixaNaMesa(t, contexto.ator, contaId)
      if (!mesa) throw recusa('A conta deste caixa não existe mais.')
      if (mesa.conta.ativo === false) throw recusa('Este caixa está inativo.')
      // These two return early, which also narrows the type so that lancar receives movements with
      // a day and a value.
      if (movimento.tipo === 'aprovacao') return aprovar(mesa, movimento.refId)
      if (movimento.tipo === 'contagem') return contar(mesa, movimento)
      return lancar(mesa, movimento, confirmouEntreEmpresas, contexto)
    }),
})
