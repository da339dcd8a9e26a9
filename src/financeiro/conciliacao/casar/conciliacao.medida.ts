/*
 * Measures how the cost of reconciling grows with volume, by dividing the result of a large case
 * by that of a small one, so the limits are ratios and not absolute times. Made-up payroll lines
 * feed two measures: reading a statement with its suggestions in memory, and settling lines one by
 * one through a server function. The third opens the page in a browser against a server seeded
 * with paid bills, and compares script time and memory. medir runs them in sequence and returns
 * each value beside its limit.
 */
import { nuvemComo } from '@ferramentas/base/nuvemComo'
import { abrirServidorProprio, type ServidorProprio } from '@ferramentas/base/servidorProprio'
import { DIA_DAS_MEDIDAS as hoje } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medida, type Medir, mediana } from '@ferramentas/medidas/medida'
import { naPagina } from '@ferramentas/medidas/naPagina'
import { noServidor } from '@nuvem/cliente/funcoes'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { Lote } from '@nuvem/servidor/banco'
import type { Page } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { somarDias, somarMeses } from '@/data/calendario/dias'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import type { Despesa } from '@/data/lancamentos/despesa'
import { contaDeExemplo } from '../../contas/demonstracao'
import { ofxDeExemplo } from './demonstracao/ofx'
import { linhasDoArquivo } from './jaFeitas'
import { jaNosLivros } from './jaNosLivros'
import { lerOfx } from './lerOfx'
import { planejarImportacao } from './planejarImportacao'
import { loteParaGravar } from './sessao'
import { sugerirConciliacao } from './sugerirConciliacao'

const contaId = contaDeExemplo(SERVICOS)

/** Um Pix por pessoa, em três dias e com salários parecidos; três em cada cinco têm a sua conta a pagar. */
function folhaDe(linhas: number) {
  const transacoes = Array.from({ length: linhas }, (_, i) => ({
    fitid: `${linhas}-${String(i).padStart(4, '0')}`,
    data: somarDias(hoje, -1 - (i % 3)),
    memo: `PIX ENVIADO PESSOA ${i}`,
    valorCentavos: -(1_800_00 + ((i * 7_919) % 400_00)),
  }))
  // The expense takes the line's fitid as its id, and filaDe relies on this to name the title of a
  // line without searching. 5,000 lines give 3,000 expenses, and 500 give 300.
  const despesas = transacoes.slice(0, linhas * 0.6).map(
    ({ fitid: id, data, valorCentavos }): Despesa => ({
      id,
      descricao: `Salário ${id}`,
      status: 'Pendente',
      dataVencimento: data,
      valorCentavos: -valorCentavos,
    }),
  )
  return { despesas, texto: ofxDeExemplo({ transacoes, de: somarDias(hoje, -3), ate: hoje }).join('\n') }
}

function leituraDe(linhas: number) {
  // The statement is generated outside the returned function, so only the reading, the suggestions
  // and the lookup in the books are timed.
  const { texto, despesas } = folhaDe(linhas)
  return () => {
    const pedido = { ...lerOfx(texto), despesas, faturas: [], contaId, conta: { id: contaId } }
    const { linhas } = sugerirConciliacao({ ...pedido, fitidsUsados: new Set() })
    // Built once per run and then asked about each line, so its preparation counts once and the
    // answers count per line.
    const responder = jaNosLivros(pedido)
    return [linhasDoArquivo(pedido), linhas.map(sugerida => responder(sugerida.transacao, sugerida))]
  }
}

async function semear(servidor: ServidorProprio, colecao: string, registros: readonly { id: string }[]) {
  // Writes go in batches of up to 500 records, each awaited before the next: 3,000 expenses take
  // six. The id goes into the path and is left out of the stored data.
  for (let i = 0; i < registros.length; i += 500) {
    const lote = new Lote()
    for (const { id, ...dados } of registros.slice(i, i + 500))
      lote.mesclar(`${caminhoDaColecao(AMBIENTE_DE_DEMONSTRACAO, colecao)}/${id}`, dados)
    await servidor.semear(lote)
  }
}

async function filaDe(servidor: ServidorProprio, linhas: number) {
  const [{ texto, despesas }, sessaoId] = [folhaDe(linhas), `medida-${linhas}`]
  // With no open session and nothing done before, the plan is for a new session, which is why the
  // header is taken as present below. The same sessaoId serves as hash, statement id and session
  // id.
  const { cabecalho, lotes } = planejarImportacao({
    conta: { contaId, empresaId: SERVICOS, contaApelido: 'Folha', bancoNome: null, agencia: null, contaNumero: null },
    extrato: lerOfx(texto),
    arquivo: { hash: sessaoId, nome: 'folha.ofx', extratoId: sessaoId },
    aberta: null,
    jaFeitas: new Map(),
    novoId: sessaoId,
    ato: { porNome: 'Ana', porUid: null, em: hoje },
  })
  await semear(servidor, 'despesas', despesas)
  await semear(servidor, 'conciliacoes', [cabecalho!])
  await semear(
    servidor,
    'conciliacoes_lotes',
    lotes.map(lote => ({ id: lote.id, ...loteParaGravar(lote, cabecalho!) })),
  )
  const nuvem = await nuvemComo(servidor, 'financeiro')
  const conciliar = noServidor<typeof import('./servidor/conciliar.funcao')>('conciliar', { nuvem })
  const fitids = lotes[0]!.linhas.map(({ fitid }) => fitid)
  // Each call takes the next fitid off the list, so no line is settled twice. The first batch must
  // therefore hold at least as many lines as the comparison makes calls.
  function baixar() {
    const linha = { sessaoId, loteId: lotes[0]!.id, fitid: fitids.shift()! }
    return conciliar({ operacao: 'conciliarPar', linha, colecao: 'despesas', tituloId: linha.fitid })
  }
  return { baixar, nuvem }
}

async function baixarUma(): Promise<number> {
  // Each queue has a server of its own, so the 500-line case does not run over the data of the
  // 5,000-line one.
  const servidores = [await abrirServidorProprio({ agora: hoje }), await abrirServidorProprio({ agora: hoje })] as const
  try {
    const grande = await filaDe(servidores[0], 5_000)
    const pequena = await filaDe(servidores[1], 500)
    // The await matters: without it the outer finally would close the servers while the comparison
    // was still running. The clients close first, then the servers they talk to.
    return await comparar(31, grande.baixar, pequena.baixar).finally(() =>
      Promise.all([grande.nuvem.fechar(), pequena.nuvem.fechar()]),
    )
  } finally {
    await Promise.all(servidores.map(servidor => servidor.fechar()))
  }
}

const pagasHa = (meses: number): Despesa[] =>
  Array.from({ length: 500 }, (_, i) => {
    // Zero months means 15 days ago; each further month moves the due date, the payment and the
    // stamp back together.
    const em = somarMeses(somarDias(hoje, -15), -meses)
    return {
      id: `paga-${meses}-${i}`,
      descricao: `Conta ${i}`,
      status: 'Pago',
      valorCentavos: 100_00 + i,
      dataVencimento: em,
      dataPagamento: em,
      mesesConciliados: [em.slice(0, 7)],
      conciliacao: { fitid: `${meses}-${i}`, em, memo: 'PAGAMENTO', contaId },
    }
  })

/** O tempo que o navegador trabalhou até mostrar as linhas, e a memória que ficou. */
async function abrirAFila(pagina: Page) {
  const cdp = await pagina.context().newCDPSession(pagina)
  // threadTicks counts the time the thread was actually running, so waiting for the server does
  // not weigh on the result.
  await cdp.send('Performance.enable', { timeDomain: 'threadTicks' })
  const medida = async (nome: string) =>
    (await cdp.send('Performance.getMetrics')).metrics.find(({ name }) => name === nome)!.value
  const [tempos, memorias]: [number[], number[]] = [[], []]
  for (let vez = 0; vez < 3; vez++) {
    await pagina.goto(`/app/conciliacao?sessao=${contaId}-recente`)
    await pagina.getByText('TARIFA PACOTE DE SERVICOS').first().waitFor({ timeout: 60_000 })
    tempos.push(await medida('ScriptDuration'))
    // Garbage is collected before the heap is read, so only memory still in use counts, and after
    // the script time is read, so the collection does not enter it.
    await cdp.send('HeapProfiler.collectGarbage')
    memorias.push(await medida('JSHeapUsedSize'))
  }
  return { tempo: mediana(tempos), memoria: mediana(memorias) }
}

async function abrirComPassado(): Promise<Medida[]> {
  // With 24, the bills are 0 and then 4 to 26 months old, 12,000 in all; with 1, only the 500 of
  // month 0 exist. Both cases therefore share the same recent bills and differ only in the past.
  const abrirCom = async (meses: number) => {
    const servidor = await abrirServidorProprio({ agora: hoje })
    // O primeiro mês é o do extrato; os outros ficam antes do período dele.
    await semear(servidor, 'despesas', Array.from({ length: meses }, (_, i) => pagasHa(i && i + 3)).flat())
    return naPagina(servidor, 'financeiro', abrirAFila)
  }
  // One after the other, so the two browsers do not compete for the processor while being
  // measured.
  const comMuitos = await abrirCom(24)
  const comUm = await abrirCom(1)
  return [
    { nome: 'abrir a conciliação: 24 meses pagos ÷ 1', valor: comMuitos.tempo / comUm.tempo, limite: 1.5 },
    { nome: 'a memória dela: 24 meses pagos ÷ 1', valor: comMuitos.memoria / comUm.memoria, limite: 1.2 },
  ]
}

/**
 * The limits state the growth accepted. Ten times the lines may cost up to 12 times as much to
 * read, which leaves room for linear work but not for quadratic, which would tend to 100. Settling
 * one line may cost at most half as much again in the larger queue.
 */
export const medir: Medir = async () => [
  {
    nome: 'ler um extrato e sugerir: 5.000 linhas e 3.000 contas ÷ 500 e 300',
    valor: await comparar(15, leituraDe(5_000), leituraDe(500)),
    limite: 12,
  },
  { nome: 'baixar uma linha: entre 5.000 ÷ entre 500', valor: await baixarUma(), limite: 1.5 },
  ...(await abrirComPassado()),
]
