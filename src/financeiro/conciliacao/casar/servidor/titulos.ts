import { novoId } from '@nuvem/comum/caminhos'
import { z } from 'zod'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { somaDe } from '@/data/empresa/somaDe'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { fechamentoQueVale } from '@/faturamento/fechamento/travaFaturamento'
import { exigirAcao, gravarFatura, lerTravas, porNaMesa } from '@/faturamento/servidor/faturaNaMesa'
import type { Fatura } from '@/faturamento/tipos'
import { ehDiariaPorPagar } from '@/noites/livros/diariasPorPagar'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { ContaFinanceira } from '../../../contas/tipos'
import type { Despesa } from '../../../despesa'
import { carimbarBaixasEntreEmpresas } from '../../../entreEmpresas/veredictoDaBaixa'
import { avisosDeQuemRecebe } from '../../../remessa/servidor/avisosDeQuemRecebe'
import { leitorDaEmpresaDoPosto } from '../../../servidor/completarContas'
import { lerContaDaBaixa } from '../../../servidor/contaDaBaixa'
import { mudarADespesa, porADespesaNaMesa } from '../../../servidor/despesaNaMesa'
import { umId } from '../../../servidor/umId'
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
import type { ColecaoDoTitulo, LadoDoTitulo, Titulo, TituloDoFeito } from '../tipos'
import {
  COLECAO_DO_LADO,
  descricaoDoTitulo,
  dinheiroDoTermoSemEfeito,
  ehDosEventos,
  LADO_DA_COLECAO,
  ladoDaLinha,
  type MudancaDoTitulo,
} from '../titulo'
import { despesaDaLinha, recebimentoDaLinha } from '../tituloDaLinha'
import { lerDaFila } from './diariaPorPagar'
import { executarNaLinha, type LinhaNaMesa, naLinha } from './executarNaLinha'
import { exigirLinhaDoBanco } from './exigirLinhaDoBanco'
import { lerFaturaDeEvento } from './faturaDeEvento'
import { operacao } from './operacao'
import { lerPixDaRemessa } from './pixDaRemessa'

/** Só o alcança quem cuida da empresa, e do cliente, dele. */
export async function lerTitulo(naMesa: LinhaNaMesa, colecao: ColecaoDoTitulo, tituloId: string) {
  const { t, raiz, contexto } = naMesa
  if (colecao === 'eventos_remessas')
    return ehDiariaPorPagar({ id: tituloId }) ? lerDaFila(naMesa, tituloId) : lerPixDaRemessa(naMesa, tituloId)
  if (!(await t.ler(`${raiz}/${colecao}/${tituloId}`))) return null
  if (colecao === 'eventos_faturas') return lerFaturaDeEvento(naMesa, tituloId)
  if (colecao === 'faturas') {
    const mesa = await porNaMesa(t, contexto.ator, tituloId)
    return {
      titulo: mesa.fatura as Titulo,
      gravar(patch: MudancaDoTitulo) {
        const noMesFechado = gravarFatura(mesa, patch as Fatura)
        if (noMesFechado) naMesa.avisos.push(`${descricaoDoTitulo('fatura', mesa.fatura)}:${noMesFechado}`)
      },
    }
  }
  const mesa = await porADespesaNaMesa(t, contexto, tituloId)
  return { titulo: mesa.despesa as Titulo, gravar: (patch: MudancaDoTitulo) => mudarADespesa(mesa, patch as Despesa) }
}

type Julgar = (lado: LadoDoTitulo, titulo: Titulo, patch: MudancaDoTitulo) => MudancaDoTitulo

async function juizEntreEmpresas({ t, contexto, conta }: LinhaNaMesa, entreEmpresas: boolean): Promise<Julgar> {
  // O extrato de uma conta já desativada ainda se concilia: por isso ela não passa pela leitura comum.
  const ativa = conta?.ativo !== false
  const daBaixa = await lerContaDaBaixa(t, contexto.ator, { contaBancariaId: ativa ? conta?.id : null, entreEmpresas })
  return (lado, titulo, patch) => {
    const colecao = COLECAO_DO_LADO[lado]
    if (ehDosEventos(titulo) && lado === 'despesa') {
      recusarSe(
        !passaNaEmpresa(titulo.empresaId, conta?.empresaId) &&
          'Este dinheiro de eventos é de outra empresa: não passa pela conta deste extrato.',
      )
      return patch
    }
    const julgada = carimbarBaixasEntreEmpresas<Titulo>({ ...daBaixa, conta, colecao, titulo, patch })
    if (!julgada.ok) throw new RecusaEntreEmpresas(julgada.recusa, julgada.bloqueado)
    return julgada.patch
  }
}

function exigirOLado({ linha }: LinhaNaMesa, colecao: ColecaoDoTitulo): void {
  recusarSe(!linha.valorCentavos && 'Este lançamento não tem valor para repartir.')
  recusarSe(
    LADO_DA_COLECAO[colecao] !== ladoDaLinha(linha) && 'Uma entrada só casa com fatura, e uma saída, só com despesa.',
  )
}

async function lerOPar(mesa: LinhaNaMesa, { colecao, tituloId }: { colecao: ColecaoDoTitulo; tituloId: string }) {
  exigirOLado(mesa, colecao)
  const lido = await lerTitulo(mesa, colecao, tituloId)
  if (!lido) throw new RecusaDaConciliacao('Este título não existe mais — a tela foi atualizada.')
  const lado = LADO_DA_COLECAO[colecao]
  const descricao = descricaoDoTitulo(lado, lido.titulo)
  return {
    ...lido,
    lado,
    descricao,
    transacao: mesa.linha,
    contaId: mesa.conta?.id ?? null,
    feito: { acao: 'par' as const, titulos: [{ colecao, id: tituloId, descricao }] },
  }
}

async function conferirOQueSaiu(mesa: LinhaNaMesa, despesas: readonly Despesa[]): Promise<void> {
  await exigirLinhaDoBanco(mesa, despesas)
  mesa.avisos.push(...despesas.filter(um => um.termoSemEfeito).map(dinheiroDoTermoSemEfeito))
  mesa.avisos.push(...(await avisosDeQuemRecebe(mesa.t, mesa.raiz, despesas, mesa.linha.data)))
}

const COLECOES = ['faturas', 'despesas', 'eventos_faturas', 'eventos_remessas'] as const satisfies ColecaoDoTitulo[]
const entreEmpresas = z.boolean().default(false)
const comTitulo = naLinha.extend({ colecao: z.enum(COLECOES), tituloId: umId })

export const conciliarPar = operacao(comTitulo.extend({ entreEmpresas }), (pedido, mesa) =>
  executarNaLinha(mesa, pedido.linha, 'pendente', async naMesa => {
    const par = await lerOPar(naMesa, pedido)
    const { patch, recusa, aviso } = baixaDoPar(par)
    if (!patch) throw new RecusaDaConciliacao(recusa ?? 'Não consegui montar a baixa.')
    if (par.lado === 'despesa') await conferirOQueSaiu(naMesa, [par.titulo as Despesa])
    const julgar = await juizEntreEmpresas(naMesa, pedido.entreEmpresas)
    par.gravar(julgar(par.lado, par.titulo, patch))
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
      const total = Math.abs(naMesa.linha.valorCentavos)
      recusarSe(
        baixas.length > 1 &&
          somaDe(baixas, um => um.parteCentavos ?? um.baixaCentavos ?? 0) !== total &&
          'Estas baixas já não somam o valor da linha — a tela foi atualizada.',
      )
      const ids = new Set(baixas.map(um => um.tituloId))
      recusarSe(ids.size < baixas.length && 'Uma linha confirma uma baixa só de cada título.')
      const contas = await mesa.t.buscar<ContaFinanceira>(`${mesa.raiz}/contas_financeiras`)
      const pares = await Promise.all(baixas.map(async baixa => ({ ...baixa, ...(await lerOPar(naMesa, baixa)) })))
      const julgar = await juizEntreEmpresas(naMesa, pedido.entreEmpresas)
      const avisos = pares.flatMap(par => {
        const { patch, recusa, aviso } = confirmarNoTitulo({ ...par, contas, titulos: baixas.length })
        recusarSe(recusa)
        par.gravar(julgar(par.lado, par.titulo, patch!))
        return aviso ?? []
      })
      const titulos = pares.flatMap(par => par.feito.titulos)
      return { feito: { acao: titulos.length > 1 ? 'conjunto' : 'par', titulos }, avisos }
    }),
)

function criar(
  mesa: LinhaNaMesa,
  julgar: Julgar,
  colecao: ColecaoDoTitulo,
  novo: { titulo: Titulo; patch: MudancaDoTitulo },
) {
  const { t, raiz, contexto } = mesa
  exigirAcao(contexto.ator, 'inserir')
  const { id, ...dados } = { ...novo.titulo, ...julgar(LADO_DA_COLECAO[colecao], novo.titulo, novo.patch) }
  t.criar(`${raiz}/${colecao}/${id}`, { ...dados, criadoEm: new Date() })
  anotarNaTrilha(t, contexto.ator, 'criacao', colecao, id, null, dados)
  return { colecao, id, criado: true as const }
}

const origemDoNovo = ({ linha, conta, dp }: LinhaNaMesa) => ({
  id: novoId(),
  transacao: linha,
  conta,
  fechadoAte: dp.fechadoAte,
})

/** Um recebimento é também faturamento, que fecha à parte. */
async function origemDoRecebimento(mesa: LinhaNaMesa) {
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
  const { lado, colecao = COLECAO_DO_LADO[lado], id, descricao, ...daCobranca } = pedido
  recusarSe(LADO_DA_COLECAO[colecao] !== lado && `${descricao} não é deste lado do dinheiro.`)
  const lido = await lerTitulo(mesa, colecao, id)
  if (!lido) throw new RecusaDaConciliacao(`${descricao} não existe mais — a tela foi atualizada.`)
  const deAgora = { ...paraCombinar(lado, lido.titulo, mesa.linha.data), ...daCobranca }
  recusarSe(deAgora.saldoCentavos <= 0 && `${descricao} já foi baixado — desmarque e confira.`)
  const { agrupamentoId } = daCobranca
  if (agrupamentoId && agrupamentoId !== (lido.titulo as Fatura).agrupamento?.id)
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
      const lidos = await Promise.all(pedido.escolhidos.map(um => relerEscolhido(naMesa, um)))
      const relidos = lidos.map(({ titulo }) => titulo)
      const { escritas, avulso, recusa, avisos } = baixaDoConjunto({
        transacao: naMesa.linha,
        faturas: relidos as Fatura[],
        despesas: relidos as Despesa[],
        escolhidos: comoOClienteReteve(
          lidos.map(({ deAgora }) => deAgora),
          naMesa.linha.valorCentavos,
        ),
        destinoDaSobra: pedido.destinoDaSobra,
        contaBancariaId: naMesa.conta?.id,
        por: mesa.ato.porNome,
      })
      recusarSe(recusa)
      const despesas = lidos.filter(({ deAgora }) => deAgora.lado === 'despesa').map(({ titulo }) => titulo as Despesa)
      await conferirOQueSaiu(naMesa, despesas)
      const julgar = await juizEntreEmpresas(naMesa, pedido.entreEmpresas)
      const titulos: TituloDoFeito[] = escritas.map(({ colecao, id, descricao, patch }) => {
        exigirOLado(naMesa, colecao)
        const { titulo, gravar } = lidos.find(lido => lido.titulo.id === id)!
        gravar(julgar(LADO_DA_COLECAO[colecao], titulo, patch))
        return { colecao, id, descricao }
      })
      if (avulso) {
        const sobra = recebimentoDaLinha(await origemDoRecebimento(naMesa), { ...avulso, daSobra: true })
        titulos.push({ ...criar(naMesa, julgar, 'faturas', sobra), descricao: 'Sobra (recebimento avulso)' })
      }
      return { feito: { acao: 'conjunto', titulos }, avisos }
    }),
)

const opcional = z
  .string()
  .regex(/^[^/]{0,300}$/)
  .optional()

const dadosDoNovo = z.discriminatedUnion('colecao', [
  z.object({
    colecao: z.literal('despesas'),
    categoriaId: opcional,
    postoId: opcional,
    centroCustoId: opcional,
    empresaId: opcional,
  }),
  z.object({ colecao: z.literal('faturas'), clienteId: opcional, descricao: z.string().max(300).optional() }),
])

export const criarTitulo = operacao(
  naLinha.extend({ dados: dadosDoNovo, entreEmpresas, mesmoAssim: z.boolean().default(false) }),
  (pedido, mesa) =>
    executarNaLinha(mesa, pedido.linha, 'pendente', async naMesa => {
      const [{ dados }, { t, raiz, contexto }] = [pedido, mesa]
      exigirOLado(naMesa, dados.colecao)
      if (!pedido.mesmoAssim) await recusarDinheiroDeEvento(naMesa)
      const julgar = await juizEntreEmpresas(naMesa, pedido.entreEmpresas)
      if (dados.colecao === 'despesas') {
        await conferirLimites(contexto, { empresa: dados.empresaId, posto: dados.postoId })
        if (!pedido.mesmoAssim) await recusarOJaLancado(naMesa, dados)
        const daConta = dados.empresaId || naMesa.conta?.empresaId
        const nova = despesaDaLinha(origemDoNovo(naMesa), {
          ...dados,
          empresaId: daConta || (await leitorDaEmpresaDoPosto(t, raiz)(dados.postoId, naMesa.linha.data)),
          criadoPorUid: contexto.ator.uid,
          criadoPor: contexto.ator.nome,
        })
        Object.assign(nova.titulo, await leitorDoUsoDaProvisao(t, raiz)(nova.titulo))
        const criada = { ...criar(naMesa, julgar, 'despesas', nova), descricao: nova.titulo.descricao! }
        return { feito: { acao: 'despesa-criada', titulos: [criada] } }
      }
      const { clienteId } = dados
      if (!clienteId || !(await t.ler(`${raiz}/clientes/${clienteId}`)))
        throw new RecusaDaConciliacao('Escolha o cliente.')
      await conferirLimites(contexto, { cliente: clienteId })
      await recusarDinheiroDeCobranca(naMesa)
      if (!pedido.mesmoAssim) await recusarOJaLancado(naMesa, { clienteId })
      const novo = recebimentoDaLinha(await origemDoRecebimento(naMesa), { ...dados, clienteId })
      const criado = { ...criar(naMesa, julgar, 'faturas', novo), descricao: `Recebimento: ${novo.titulo.descricao}` }
      return { feito: { acao: 'recebimento-criado', titulos: [criado] } }
    }),
)
