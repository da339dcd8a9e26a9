/*
 * Settles a pending bank line against invoices and expenses: one title, several expected
 * settlements, a chosen set, or a title created from the line itself. The operations share one
 * path: read the titles again inside the transaction, work out a patch, pass it through the check
 * between companies, and only then write. The page sends ids and choices, while balances come from
 * the fresh read. Refusals are thrown and stop the operation; warnings are collected and returned
 * with the result.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { z } from 'zod'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId, umIdOuVazio } from '@/data/servidor/umId'
import { ehDiariaPorPagar } from '@/eventos/livros/diariasPorPagar'
import { fechamentoQueVale } from '@/faturamento/fechamento/travaFaturamento'
import { exigirAcao, gravarFatura, lerTravas, porNaMesa } from '@/faturamento/servidor/faturaNaMesa'
import type { Fatura } from '@/faturamento/tipos'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { ContaFinanceira } from '../../../contas/tipos'
import { recusaDaEmpresaDoPosto } from '../../../empresaDoGasto'
import { carimbarBaixasEntreEmpresas } from '../../../entreEmpresas/veredictoDaBaixa'
import { avisosDeQuemRecebe } from '../../../remessa/servidor/avisosDeQuemRecebe'
import { leitorDaEmpresaDoPosto } from '../../../servidor/completarContas'
import { lerContaDaBaixa } from '../../../servidor/contaDaBaixa'
import { mudarADespesa, porADespesaNaMesa } from '../../../servidor/despesaNaMesa'
import { leitorDoUsoDaProvisao } from '../../../servidor/usoDaProvisao'
import { recusarDinheiroDeCobranca } from '../../linhas/servidor/recusarDinheiroDeCobranca'
import { recusarDinheiroDeEvento } from '../../linhas/servidor/recusarDinheiroDeEvento'
import { recusarOJaLancado } from '../../linhas/servidor/recusarOJaLancado'
import { baixaDoConjunto } from '../baixaDoConjunto'
import { baixaDoPar } from '../baixaDoPar'
import { MAIS_BAIXAS } from '../baixasDaLinha'
import { comoOClienteReteve, paraCombinar } from '../combinacoes'
import { confirmarBaixa as confirmarNoTitulo } from '../confirmarBaixa'
import { RecusaDaConciliacao, RecusaEntreEmpresas, recusarSe } from '../recusa'
import type { ColecaoDoTitulo, Titulo, TituloDoFeito } from '../tipos'
import {
  COLECAO_DO_LADO,
  colecaoDoTitulo,
  descricaoDaFatura,
  descricaoDoTitulo,
  dinheiroDoTermoSemEfeito,
  ehDosEventos,
  LADO_DA_COLECAO,
  ladoDaLinha,
  type MudancaDoTitulo,
  type TituloNaMesa,
  umaDespesa,
  umaFatura,
} from '../titulo'
import { despesaDaLinha, recebimentoDaLinha } from '../tituloDaLinha'
import { lerDaFila } from './diariaPorPagar'
import { executarNaLinha, type LinhaNaMesa, naLinha } from './executarNaLinha'
import { exigirLinhaDoBanco } from './exigirLinhaDoBanco'
import { lerFaturaDeEvento } from './faturaDeEvento'
import { operacao } from './operacao'
import { lerPixDaRemessa } from './pixDaRemessa'

/** Só o alcança quem cuida da empresa, e do cliente, dele. */
export async function lerTitulo(
  naMesa: LinhaNaMesa,
  colecao: ColecaoDoTitulo,
  tituloId: string,
): Promise<TituloNaMesa | null> {
  const { t, raiz, contexto } = naMesa
  // Comes before the existence check because these ids are not plain document ids: one may stand
  // for a daily still to be paid or for a Pix inside a remittance, and each has its own reader.
  if (colecao === 'eventos_remessas')
    return ehDiariaPorPagar({ id: tituloId }) ? lerDaFila(naMesa, tituloId) : lerPixDaRemessa(naMesa, tituloId)
  // A missing title becomes null here, so each caller can refuse with its own message.
  if (!(await t.ler(`${raiz}/${colecao}/${tituloId}`))) return null
  if (colecao === 'eventos_faturas') return lerFaturaDeEvento(naMesa, tituloId)
  if (colecao === 'faturas') {
    const mesa = await porNaMesa(t, contexto.ator, tituloId)
    return {
      titulo: umaFatura(mesa.fatura),
      gravar(patch: Partial<Fatura>) {
        // A closed month does not stop this write: the text returned becomes a warning to the
        // person.
        const noMesFechado = gravarFatura(mesa, patch)
        if (noMesFechado) naMesa.avisos.push(`${descricaoDaFatura(mesa.fatura)}:${noMesFechado}`)
      },
    }
  }
  const mesa = await porADespesaNaMesa(t, contexto, tituloId)
  return {
    titulo: umaDespesa(mesa.despesa),
    gravar(patch: Partial<Despesa>) {
      mudarADespesa(mesa, patch)
    },
  }
}

/**
 * Receives the patch about to be written and returns the one to write in its place, or throws.
 */
type Julgar = (titulo: Titulo, patch: MudancaDoTitulo) => MudancaDoTitulo

async function juizEntreEmpresas({ t, contexto, conta }: LinhaNaMesa, entreEmpresas: boolean): Promise<Julgar> {
  // O extrato de uma conta já desativada ainda se concilia: por isso ela não passa pela leitura comum.
  const ativa = conta?.ativo !== false
  // For an inactive account the id goes as null, while `conta` itself still reaches the judgement
  // below.
  const daBaixa = await lerContaDaBaixa(t, contexto.ator, { contaBancariaId: ativa ? conta?.id : null, entreEmpresas })
  // The account is read once and the returned function is used for every title of the line.
  return ({ lado, registro }, patch) => {
    const colecao = COLECAO_DO_LADO[lado]
    // Expenses from events have no route between companies: even with `entreEmpresas` on, a title
    // of a company that does not fit the account is refused. When it fits, the patch goes on
    // unchanged.
    if (ehDosEventos(registro) && lado === 'despesa') {
      recusarSe(
        !passaNaEmpresa(registro.empresaId, conta?.empresaId) &&
          'Este dinheiro de eventos é de outra empresa: não passa pela conta deste extrato.',
      )
      return patch
    }
    const julgada = carimbarBaixasEntreEmpresas<Fatura | Despesa>({
      ...daBaixa,
      conta,
      colecao,
      titulo: registro,
      patch,
    })
    if (!julgada.ok) throw new RecusaEntreEmpresas(julgada.recusa, julgada.bloqueado)
    return julgada.patch
  }
}

function exigirOLado({ linha }: LinhaNaMesa, colecao: ColecaoDoTitulo): void {
  // A line of zero has nothing to settle, so it is refused before its side is compared.
  recusarSe(!linha.valorCentavos && 'Este lançamento não tem valor para repartir.')
  recusarSe(
    LADO_DA_COLECAO[colecao] !== ladoDaLinha(linha) && 'Uma entrada só casa com fatura, e uma saída, só com despesa.',
  )
}

async function lerOPar(mesa: LinhaNaMesa, { colecao, tituloId }: { colecao: ColecaoDoTitulo; tituloId: string }) {
  // The side depends only on the line and the collection, so it is checked before spending a read
  // on the title.
  exigirOLado(mesa, colecao)
  const lido = await lerTitulo(mesa, colecao, tituloId)
  if (!lido) throw new RecusaDaConciliacao('Este título não existe mais — a tela foi atualizada.')
  const descricao = descricaoDoTitulo(lido.titulo)
  // Carries the title and its `gravar` along with what the patch builders need, so both
  // `conciliarPar` and `confirmarBaixas` can use the same object.
  return {
    ...lido,
    descricao,
    transacao: mesa.linha,
    contaId: mesa.conta?.id ?? null,
    feito: { acao: 'par' as const, titulos: [{ colecao, id: tituloId, descricao }] },
  }
}

/**
 * `pagoDe` gives the cents paid by title id. It is passed only for a set, where the line is split
 * among several expenses.
 */
async function conferirOQueSaiu(
  mesa: LinhaNaMesa,
  despesas: readonly Despesa[],
  pagoDe?: ReadonlyMap<string, number>,
): Promise<void> {
  await exigirLinhaDoBanco(mesa, despesas, pagoDe)
  mesa.avisos.push(...despesas.filter(um => um.termoSemEfeito).map(dinheiroDoTermoSemEfeito))
  mesa.avisos.push(...(await avisosDeQuemRecebe(mesa.t, mesa.raiz, despesas, mesa.linha.data)))
}

const COLECOES = ['faturas', 'despesas', 'eventos_faturas', 'eventos_remessas'] as const satisfies ColecaoDoTitulo[]
/**
 * Off unless asked for, so a settlement between companies needs an explicit choice in the request.
 */
const entreEmpresas = z.boolean().default(false)
const comTitulo = naLinha.extend({ colecao: z.enum(COLECOES), tituloId: umId })

export const conciliarPar = operacao(comTitulo.extend({ entreEmpresas }), (pedido, mesa) =>
  executarNaLinha(mesa, pedido.linha, 'pendente', async naMesa => {
    const par = await lerOPar(naMesa, pedido)
    const { patch, recusa, aviso } = baixaDoPar(par)
    if (!patch) throw new RecusaDaConciliacao(recusa ?? 'Não consegui montar a baixa.')
    // Only money going out gets these checks; an invoice goes straight to the judgement.
    if (par.titulo.lado === 'despesa') await conferirOQueSaiu(naMesa, [par.titulo.registro])
    const julgar = await juizEntreEmpresas(naMesa, pedido.entreEmpresas)
    // The write is the last step: the refusals above come before the title is touched.
    par.gravar(julgar(par.titulo, patch))
    return { feito: par.feito, avisos: aviso ? [aviso] : [] }
  }),
)

const aConfirmar = z.object({
  colecao: z.enum(COLECOES),
  tituloId: umId,
  /** O valor da baixa, se não é o da linha. */
  baixaCentavos: z.number().int().positive().optional(),
  /** Quanto dela é desta linha, quando a linha é de várias e acaba a meio de uma. */
  parteCentavos: z.number().int().positive().optional(),
})

export const confirmarBaixas = operacao(
  naLinha.extend({ baixas: z.array(aConfirmar).min(1).max(MAIS_BAIXAS), entreEmpresas }),
  (pedido, mesa) =>
    executarNaLinha(mesa, pedido.linha, 'pendente', async naMesa => {
      const { baixas } = pedido
      // Lines going out are negative, while the parts in the request are positive.
      const total = Math.abs(naMesa.linha.valorCentavos)
      // The part wins over the full settlement. For a line of -15000, a settlement of 10000 and
      // another of 8000 with a part of 5000 add up to 15000 and pass. One with neither value
      // counts as zero; a single settlement skips this sum.
      recusarSe(
        baixas.length > 1 &&
          somaDe(baixas, um => um.parteCentavos ?? um.baixaCentavos ?? 0) !== total &&
          'Estas baixas já não somam o valor da linha — a tela foi atualizada.',
      )
      // Pairs are all read before the first write, so the same title twice would have its second
      // patch built from the state before the first. Three settlements over two titles give a set
      // of 2 and are refused.
      const ids = new Set(baixas.map(um => um.tituloId))
      recusarSe(ids.size < baixas.length && 'Uma linha confirma uma baixa só de cada título.')
      const contas = await mesa.t.buscar<ContaFinanceira>(`${mesa.raiz}/contas_financeiras`)
      const pares = await Promise.all(baixas.map(async baixa => ({ ...baixa, ...(await lerOPar(naMesa, baixa)) })))
      const julgar = await juizEntreEmpresas(naMesa, pedido.entreEmpresas)
      // Patches are built and written one after another, in the order of the request. A refusal in
      // the third comes after two writes, so it has to throw for the transaction to be abandoned
      // as a whole.
      const avisos = pares.flatMap(par => {
        const { patch, recusa, aviso } = confirmarNoTitulo({ ...par, contas, titulos: baixas.length })
        recusarSe(recusa)
        par.gravar(julgar(par.titulo, patch!))
        return aviso ?? []
      })
      const titulos = pares.flatMap(par => par.feito.titulos)
      // The action follows the number of titles: one is recorded as 'par', more as 'conjunto'.
      return { feito: { acao: titulos.length > 1 ? 'conjunto' : 'par', titulos }, avisos }
    }),
)

function criar({ t, raiz, contexto }: LinhaNaMesa, julgar: Julgar, titulo: Titulo, patch: MudancaDoTitulo) {
  exigirAcao(contexto.ator, 'inserir')
  const colecao = colecaoDoTitulo(titulo)
  // The judged patch is laid over the new record, so the title is born already settled. The id
  // leaves the data because it names the document.
  const { id, ...dados } = { ...titulo.registro, ...julgar(titulo, patch) }
  t.criar(`${raiz}/${colecao}/${id}`, { ...dados, criadoEm: new Date() })
  anotarNaTrilha(t, contexto.ator, { acao: 'criacao', colecao, docId: id, antes: null, depois: dados })
  return { colecao, id, criado: true as const }
}

/**
 * The id is made up front, so the title is complete before it is judged and written.
 */
const origemDoNovo = ({ linha, conta, dp }: LinhaNaMesa) => ({
  id: novoId(),
  transacao: linha,
  conta,
  fechadoAte: dp.fechadoAte,
})

/** Um recebimento é também faturamento, que fecha à parte. */
async function origemDoRecebimento(mesa: LinhaNaMesa) {
  // Takes the closing that prevails between the two settings, in place of the one in `dp` that a
  // new expense uses.
  const { cfgDp, cfgFat } = await lerTravas(mesa.t, mesa.raiz)
  return { ...origemDoNovo(mesa), fechadoAte: fechamentoQueVale(cfgDp, cfgFat).ate }
}

const escolhido = z.object({
  lado: z.enum(['fatura', 'despesa']),
  colecao: z.enum(COLECOES).optional(),
  id: umId,
  descricao: z.string().max(1_000),
  ordem: z.number().optional(),
  agrupamentoId: umId.optional(),
})

async function relerEscolhido(mesa: LinhaNaMesa, pedido: z.output<typeof escolhido>) {
  // Without a collection, the usual one for the side is used. What remains in `daCobranca` is just
  // the order and the grouping.
  const { lado, colecao = COLECAO_DO_LADO[lado], id, descricao, ...daCobranca } = pedido
  recusarSe(LADO_DA_COLECAO[colecao] !== lado && `${descricao} não é deste lado do dinheiro.`)
  const lido = await lerTitulo(mesa, colecao, id)
  if (!lido) throw new RecusaDaConciliacao(`${descricao} não existe mais — a tela foi atualizada.`)
  // The balance is worked out from the title as read now and the line's date; only the order and
  // the grouping come from the page.
  const deAgora = { ...paraCombinar(lido.titulo, mesa.linha.data), ...daCobranca }
  recusarSe(deAgora.saldoCentavos <= 0 && `O título ${descricao} já foi baixado — desmarque e confira.`)
  const { agrupamentoId } = daCobranca
  const cobranca = lido.titulo.lado === 'fatura' ? lido.titulo.registro.agrupamento : undefined
  // Applies only when the page sent a grouping. A title that left it, or moved to another, would
  // be settled as part of a charge that no longer holds it.
  if (agrupamentoId && agrupamentoId !== cobranca?.id)
    recusarSe(
      `${descricao} não está mais nessa cobrança agrupada (foi desfeita) — a tela vai atualizar; concilie de novo.`,
    )
  return { ...lido, deAgora }
}

export const conciliarConjunto = operacao(
  naLinha.extend({
    escolhidos: z.array(escolhido).max(200),
    destinoDaSobra: z.enum(['encargos', 'credito']).nullish(),
    entreEmpresas,
  }),
  (pedido, mesa) =>
    executarNaLinha(mesa, pedido.linha, 'pendente', async naMesa => {
      // Everything is read before any write, and the results keep the order of the request.
      const lidos = await Promise.all(pedido.escolhidos.map(um => relerEscolhido(naMesa, um)))
      const relidos = lidos.map(({ titulo }) => titulo)
      const { escritas, avulso, recusa, avisos } = baixaDoConjunto({
        transacao: naMesa.linha,
        titulos: relidos,
        escolhidos: comoOClienteReteve(
          lidos.map(({ deAgora }) => deAgora),
          naMesa.linha.valorCentavos,
        ),
        destinoDaSobra: pedido.destinoDaSobra,
        contaBancariaId: naMesa.conta?.id,
        por: mesa.ato.porNome,
      })
      recusarSe(recusa)
      const despesas = relidos.flatMap(({ lado, registro }) => (lado === 'despesa' ? registro : []))
      // What each title gets from this line, by id; a patch without a paid value counts as zero.
      const pagoDe = new Map(escritas.map(({ id, patch }) => [id, patch.valorPagoCentavos ?? 0]))
      // Runs on the whole set before the first `gravar`, so a refusal here comes with no title
      // changed.
      await conferirOQueSaiu(naMesa, despesas, pagoDe)
      const julgar = await juizEntreEmpresas(naMesa, pedido.entreEmpresas)
      const titulos: TituloDoFeito[] = escritas.map(({ colecao, id, descricao, patch }) => {
        // `relerEscolhido` compared the title only with the side declared in the request; here it
        // is compared with the line's own.
        exigirOLado(naMesa, colecao)
        // The writes may be fewer than the titles read, or in another order, so each finds its
        // title by id and not by position.
        const { titulo, gravar } = lidos.find(lido => lido.titulo.registro.id === id)!
        gravar(julgar(titulo, patch))
        return { colecao, id, descricao }
      })
      if (avulso) {
        // What is left of the line becomes a receipt of its own, written with the same judgement
        // and listed with the other titles so that it belongs to the same `feito`.
        const sobra = recebimentoDaLinha(await origemDoRecebimento(naMesa), { ...avulso, daSobra: true })
        titulos.push({
          ...criar(naMesa, julgar, umaFatura(sobra.titulo), sobra.patch),
          descricao: 'Sobra (recebimento avulso)',
        })
      }
      return { feito: { acao: 'conjunto', titulos }, avisos }
    }),
)

/**
 * `colecao` decides which fields are accepted; new event titles cannot be created through here.
 */
const dadosDoNovo = z.discriminatedUnion('colecao', [
  z.object({
    colecao: z.literal('despesas'),
    categoriaId: umIdOuVazio.optional(),
    postoId: umIdOuVazio.optional(),
    centroCustoId: umIdOuVazio.optional(),
    empresaId: umIdOuVazio.optional(),
  }),
  z.object({
    colecao: z.literal('faturas'),
    clienteId: umIdOuVazio.optional(),
    descricao: z.string().max(300).optional(),
  }),
])

export const criarTitulo = operacao(
  naLinha.extend({ dados: dadosDoNovo, entreEmpresas, mesmoAssim: z.boolean().default(false) }),
  (pedido, mesa) =>
    executarNaLinha(mesa, pedido.linha, 'pendente', async naMesa => {
      const [{ dados }, { t, raiz, contexto }] = [pedido, mesa]
      exigirOLado(naMesa, dados.colecao)
      // `mesmoAssim` skips this check and the search for something already posted. Limits, the
      // side of the line and the check for billing money still apply.
      if (!pedido.mesmoAssim) await recusarDinheiroDeEvento(naMesa)
      const julgar = await juizEntreEmpresas(naMesa, pedido.entreEmpresas)
      if (dados.colecao === 'despesas') {
        await conferirLimites(contexto, { empresa: dados.empresaId, posto: dados.postoId })
        // The company comes from the request, then from the account, and the post is consulted
        // only when both are lacking. With `||`, an empty id counts as not given.
        const daConta = dados.empresaId || naMesa.conta?.empresaId
        const doPosto = daConta ? undefined : await leitorDaEmpresaDoPosto(t, raiz)(dados.postoId, naMesa.linha.data)
        // With a company already found, `doPosto` is undefined here, so this only weighs a company
        // that came from the post.
        recusarSe(recusaDaEmpresaDoPosto(contexto.ator, doPosto))
        if (!pedido.mesmoAssim) await recusarOJaLancado(naMesa, dados)
        const nova = despesaDaLinha(origemDoNovo(naMesa), {
          ...dados,
          empresaId: daConta || doPosto,
          criadoPorUid: contexto.ator.uid,
          criadoPor: contexto.ator.nome,
        })
        // Has to happen before `criar`: the fields it adds are put on the same object that is then
        // written.
        Object.assign(nova.titulo, await leitorDoUsoDaProvisao(t, raiz)(nova.titulo))
        const criada = {
          ...criar(naMesa, julgar, umaDespesa(nova.titulo), nova.patch),
          descricao: nova.titulo.descricao!,
        }
        return { feito: { acao: 'despesa-criada', titulos: [criada] } }
      }
      const { clienteId } = dados
      // A client left blank and one that no longer exists get the same answer, before the limits
      // are checked by client.
      if (!clienteId || !(await t.ler(`${raiz}/clientes/${clienteId}`)))
        throw new RecusaDaConciliacao('Escolha o cliente.')
      await conferirLimites(contexto, { cliente: clienteId })
      // Runs whether or not `mesmoAssim` was sent, unlike the check on the next line.
      await recusarDinheiroDeCobranca(naMesa)
      if (!pedido.mesmoAssim) await recusarOJaLancado(naMesa, { clienteId })
      const novo = recebimentoDaLinha(await origemDoRecebimento(naMesa), { ...dados, clienteId })
      const criado = {
        ...criar(naMesa, julgar, umaFatura(novo.titulo), novo.patch),
        descricao: `Recebimento: ${novo.titulo.descricao}`,
      }
      return { feito: { acao: 'recebimento-criado', titulos: [criado] } }
    }),
)
