/*
 * Follows the accountant's month through a test server: adjustment requests, export lots, closed
 * months, divergences, individual salaries and the agenda. Data is prepared straight in the
 * database, while the actions under test go through signed-in sessions. The tests share one
 * organisation and the people created at the top, so records and access changes outlive the test
 * that made them, and order matters. Several tests step back to an earlier month to keep their
 * lots and divergences apart. Divergences are written by triggers, so tests that look for them
 * wait for those first.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { Filtro } from '@nuvem/comum/consulta'
import { Transacao } from '@nuvem/servidor/banco'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { abrirServidorDosTestes, outroInstante } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import type { Despesa } from '@/data/lancamentos/despesa'
import { type CorpoDaFolha, FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import type { ObrigacaoDaEmpresa } from '../agenda/obrigacoes'
import { deParaPublicado } from '../exportar/paraTestes'
import { abrirDivergencias } from '../exportar/servidor/abrirDivergencias'
import type { LoteDeExportacao } from '../exportar/tipos'
import { admitir, type ContaDeTeste, criarConta, ligarACentral, vincularContador } from '../paraTestes'
import type { DivergenciaDaCentral } from '../valores/tipos'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RECUSADA = { code: 'permission-denied' }
const MOTIVO = 'Conferido com o contrato assinado.'
const orgId = 'aurora'
const raiz = 'orgs/aurora'
const empresaId = 'sul'
/**
 * The last finished month, because the current one cannot be closed yet.
 */
const competencia = mesAnterior(hoje().slice(0, 7))
const doMes = { empresaId, competencia }

await ligarACentral(servidor, orgId)
// One company for each situation: sul and norte have their own accountant from the start, while
// leste gets people only inside the tests that need them.
for (const id of ['sul', 'norte', 'leste']) await banco.gravar(`${raiz}/empresas/${id}`, { nome: id })

/**
 * Sessions opened along the way are kept here so that afterAll can close them all, whichever test
 * opened them.
 */
const abertas: { fechar(): unknown }[] = []
afterAll(() => Promise.all(abertas.map(nuvem => nuvem.fechar())))

/**
 * Signs someone in on a page of their own and returns the function through which that person acts.
 * An accountant must also be admitted before the first call; staff of the organisation need no
 * such step.
 */
async function entrar({ email, senha }: ContaDeTeste, ehContador = false) {
  const { nuvem } = new PaginaDeTeste(servidor.endereco, { privada: true })
  abertas.push(nuvem)
  await nuvem.autenticacao.entrar(email, senha)
  if (ehContador) await admitir(servidor, nuvem, orgId)
  // The name is completed here, so rita('GerarLote', …) calls contabilGerarLote. The organisation
  // is filled in for each request.
  return (nome: string, pedido: object) =>
    noServidor(`contabil${nome}`, { nuvem })({ orgId, ...pedido } as never) as Promise<Record<string, string>>
}
/**
 * The account is created first because its uid names the user document, and the role is stored
 * there before the person signs in.
 */
async function pessoa(role: string) {
  const conta = await criarConta(servidor, `${role.toLowerCase()}@aurora.example`, { orgId })
  await banco.gravar(`${raiz}/usuarios/${conta.uid}`, { uid: conta.uid, nome: role, role, ativo: true })
  return entrar(conta)
}
const contador = async (nome: string, empresa: string) =>
  entrar(await vincularContador(servidor, orgId, { empresas: [empresa], email: `${nome}@escritorio.example` }), true)

const admin = await pessoa('Admin')
const financeiro = await pessoa('Financeiro')
const rita = await contador('rita', 'sul')
const doNorte = await contador('nei', 'norte')
/**
 * Published accounts and access changes refer to the accountant by uid, which the session function
 * does not give.
 */
const { uid: uidDaRita } = (await servidor.contas.lerPorEmail('rita@escritorio.example'))!

/**
 * An open expense of 1,00 on the 10th of the finished month; the tests spread it and replace what
 * they need.
 */
const conta = { empresaId, status: 'Pendente', valorCentavos: 100, dataCompetencia: `${competencia}-10` }

test('num pedido, cada um só fala na sua vez, e sem CPF', async () => {
  const pedido = { empresaId, chave: 'retencao.sofre.iss', valorSugerido: 'Sim', motivo: MOTIVO }
  await expect(financeiro('SolicitarAjuste', { ...pedido, motivo: 'curto' })).rejects.toThrow('Explique o motivo')
  // The only person linked to leste is an assistant, and that is not enough: a request needs a
  // responsible accountant to receive it.
  await vincularContador(servidor, orgId, {
    empresas: ['leste'],
    perfil: 'assistente',
    email: 'lia@escritorio.example',
  })
  await expect(financeiro('SolicitarAjuste', { ...pedido, empresaId: 'leste' })).rejects.toThrow(
    'Nenhum contador atende esta empresa agora',
  )
  const { solicitacaoId } = await financeiro('SolicitarAjuste', pedido)
  // Without acao the message is a plain reply, as the person who asked sends it; the accountant
  // says whether to accept, ask or refuse.
  const responde = (quem: typeof rita, acao?: string, texto = MOTIVO) =>
    quem('ResponderSolicitacao', { solicitacaoId, texto, ...(acao && { acao }) })
  // Two kinds of refusal are kept apart: finance and the other company's accountant may not accept
  // at all, while a plain reply from finance is allowed but comes out of turn.
  await expect(responde(financeiro, 'aceitar')).rejects.toMatchObject(RECUSADA)
  await expect(responde(doNorte, 'aceitar')).rejects.toMatchObject(RECUSADA)
  await expect(responde(financeiro)).rejects.toThrow('vez do contador')
  // Twenty blanks are long enough but say nothing, so a refusal with them is turned down.
  await expect(responde(rita, 'recusar', ' '.repeat(20))).rejects.toThrow('Pelo menos')
  // Accepting needs no text, unlike refusing. The lot it returns must still be the same one after
  // the later question and answer.
  const { loteId } = await responde(rita, 'aceitar', '')
  await expect(responde(rita, 'aceitar')).rejects.toThrow('já foi aceito')
  await responde(rita, 'perguntar')
  await expect(responde(rita, 'perguntar')).rejects.toThrow('vez de quem pediu')
  // Neither the administrator nor the accountant can answer in place of the person who asked.
  for (const outro of [admin, rita]) await expect(responde(outro)).rejects.toMatchObject(RECUSADA)
  // The message with a CPF is rejected without using up the turn, so the reply right after it goes
  // through.
  await expect(responde(financeiro, undefined, 'É o 529.982.247-25')).rejects.toThrow('Tire o CPF')
  expect(await responde(financeiro)).toEqual({ situacao: 'em_analise', loteId })
  // Quem pediu pode sair sem responder: o pedido acaba na mesma.
  await responde(rita, 'perguntar')
  // The question is still unanswered here. Refusing is possible all the same, and it closes the
  // request to further questions.
  await responde(rita, 'recusar')
  await expect(responde(rita, 'perguntar')).rejects.toThrow('encerrado')
})

// The three requests name sul, while the session belongs to the accountant of norte.
test.each([
  ['GerarLote', {}],
  ['Consultar', { assunto: 'faturas' }],
  ['FecharMes', { nomeDigitado: 'sul' }],
])('%s não atende o contador de outra empresa', (nome, resto) =>
  expect(doNorte(nome, { ...doMes, ...resto })).rejects.toMatchObject(RECUSADA),
)

test('sem o de-para, o lote diz o que falta; dois pedidos juntos dão um lote só', async () => {
  await banco.gravar(`${raiz}/despesas/sala`, { ...conta, categoriaId: 'des-aluguel' })
  // The message names both sides of the missing entry: the suppliers' account and the account of
  // the expense category.
  await expect(rita('GerarLote', doMes)).rejects.toThrow('Fornecedores a pagar; Aluguel e condomínio.')
  for (const categoria of ['fornecedores', 'des-aluguel'])
    await banco.gravar(`${raiz}/contabil_valores/${categoria}`, deParaPublicado(uidDaRita, empresaId, categoria, '1'))
  // The two requests run at the same time, and their answers together must hold just the number 1.
  const gerados = await Promise.all([rita('GerarLote', doMes), rita('GerarLote', doMes)])
  expect(gerados.flatMap(({ numeros }) => numeros)).toEqual([1])
})

test('o mês que muda depois de exportado pede outro lote, e todos juntos dizem o que diz o livro', async () => {
  // Hides the outer doMes on purpose: three months back there are no lots from the other tests to
  // disturb the count.
  const doMes = { empresaId, competencia: mesAnterior(competencia, 3) }
  const filtros: Filtro[] = [['competencia', '==', doMes.competencia]]
  const aluguel = { ...conta, categoriaId: 'des-aluguel', dataCompetencia: `${doMes.competencia}-10` }
  const [loja, galpao] = [`${raiz}/despesas/loja-do-sul`, `${raiz}/despesas/galpao`]
  const divergencias = async () => {
    // The triggers write after the change itself has returned, so reading without this wait could
    // show the state from before it.
    await servidor.gatilhos.esperar()
    await outroInstante()
    return banco.buscar<DivergenciaDaCentral>(`${raiz}/contabil_divergencias`, { filtros })
  }
  await banco.gravar(loja, { ...aluguel, valorCentavos: 800_00 })
  const [numero] = (await rita('GerarLote', doMes)).numeros!
  // Neither paying an expense already exported nor adding a salary counts as a change to what the
  // lot said.
  await banco.atualizar(loja, { status: 'Pago' })
  await banco.gravar(`${raiz}/despesas/salario`, { ...aluguel, categoriaId: 'cus-salario' })
  expect(await divergencias()).toEqual([])

  await banco.atualizar(loja, { valorCentavos: 1_800_00 })
  await banco.gravar(galpao, { ...aluguel, valorCentavos: 5_000_00 })
  // Two changes, a new amount and a new expense, give one divergence for the month, and it cites
  // the lot already sent.
  const resumo = `O livro de ${mesBr(doMes.competencia)} mudou depois do lote nº ${numero}: gere outro lote do mês.`
  expect(await divergencias()).toMatchObject([{ resumo, situacao: 'aberta' }])
  expect((await rita('GerarLote', doMes)).numeros).toHaveLength(1)
  expect(await divergencias()).toMatchObject([{ situacao: 'resolvida' }])
  const lotes = await banco.buscar<LoteDeExportacao>(`${raiz}/contabil_exportacoes`, { filtros })
  const lancados = lotes.flatMap(({ lancamentos = [] }) => lancamentos)
  // Reversals count as negative, so the lots added together must match the book: 1.800,00 for the
  // shop and 5.000,00 for the warehouse give 6.800,00. The 800,00 first sent is cancelled out, and
  // the salary of 1,00 is not in the sum.
  expect(lancados.reduce((soma, um) => soma + (um.estornoDe ? -um.valor : um.valor), 0)).toBe(6_800_00)

  // Mudou e voltou a ser o que era: nada sai, e nada fica em aberto.
  await banco.atualizar(galpao, { valorCentavos: 1 })
  expect(await divergencias()).toMatchObject([{ situacao: 'aberta' }])
  await banco.atualizar(galpao, { valorCentavos: 5_000_00 })
  // The answer is not used; the call only lets the triggers of the restored amount finish before
  // the next lot is asked for.
  await divergencias()
  expect((await rita('GerarLote', doMes)).numeros).toEqual([])
  expect(await divergencias()).toMatchObject([{ situacao: 'resolvida' }])

  // A aceita não reabre quando o gatilho roda outra vez pela mesma mudança.
  const antes = await banco.ler<Despesa>(galpao)
  await banco.apagar(galpao)
  const [{ id: divergenciaId, criadaEm }] = (await divergencias()) as [DivergenciaDaCentral]
  await rita('AnalisarDivergencia', { divergenciaId, acao: 'aceitar', justificativa: MOTIVO })
  const mudanca = { ambiente: orgId, colecao: 'despesas', id: 'galpao', antes, depois: null, autor: null }
  // Runs the trigger's work again by hand for the same deletion, dated at the moment the
  // divergence was created. The decision already taken must survive the repetition.
  await abrirDivergencias(banco, { ...mudanca, em: new Date(criadaEm) })
  expect(await divergencias()).toMatchObject([{ situacao: 'aceita' }])
})

test('a conta que chega enquanto sai o primeiro lote do mês vai nele', async () => {
  const doMes = { empresaId, competencia: mesAnterior(competencia, 4) }
  const aluguel = { ...conta, categoriaId: 'des-aluguel', dataCompetencia: `${doMes.competencia}-10` }
  await banco.gravar(`${raiz}/despesas/a-tempo`, aluguel)
  // The real method is kept aside, since the spy still has to do the actual read.
  const { buscar } = Transacao.prototype
  // Slips a new expense in right after the expenses have been read inside the transaction. It is a
  // function and not an arrow because the real method needs the transaction as this.
  const espia = vi.spyOn(Transacao.prototype, 'buscar').mockImplementation(async function (this: Transacao, ...pedido) {
    const lidos = await buscar.apply(this, pedido)
    if (pedido[0].endsWith('/despesas')) {
      // Restored before the write, so a second read goes to the real method and the late expense
      // is added only once.
      espia.mockRestore()
      await banco.gravar(`${raiz}/despesas/em-cima-da-hora`, aluguel)
    }
    return lidos
  })
  const [numero] = (await rita('GerarLote', doMes)).numeros!
  const lote = await banco.ler<LoteDeExportacao>(`${raiz}/contabil_exportacoes/${empresaId}__${numero}`)
  // The late expense can be in the lot only if the expenses were read again after it was written.
  expect(lote?.lancamentos?.map(({ origem }) => origem.id)).toEqual(['a-tempo', 'em-cima-da-hora'])
})

test('o que entra ou muda num mês fechado vira divergência; pagar, não; da folha não sai nome', async () => {
  const divergencias = async () => {
    await servidor.gatilhos.esperar()
    await outroInstante()
    // The filter by origin leaves out divergences about lots, since this month already has one
    // exported.
    return banco.buscar<DivergenciaDaCentral>(`${raiz}/contabil_divergencias`, {
      filtros: [['origem', '==', 'mes_fechado']],
    })
  }
  // The typed name differs from sul in capitals, a full stop and a trailing space, and must still
  // be accepted as confirmation.
  const fechar = (resto: object = {}) => rita('FecharMes', { ...doMes, nomeDigitado: 'SUL. ', ...resto })
  await banco.gravar(`${raiz}/despesas/luz`, { ...conta, descricao: 'Luz' })
  await expect(fechar({ competencia: hoje().slice(0, 7) })).rejects.toThrow('ainda não terminou')
  await expect(fechar({ nomeDigitado: '' })).rejects.toThrow('Digite o nome')
  await fechar()
  // Paying an expense leaves the closed month as it was, and an expense of norte does not concern
  // the closing of sul.
  await banco.atualizar(`${raiz}/despesas/luz`, { status: 'Pago' })
  await banco.gravar(`${raiz}/despesas/do-norte`, { ...conta, empresaId: 'norte' })
  expect(await divergencias()).toEqual([])

  await banco.atualizar(`${raiz}/despesas/luz`, { valorCentavos: 250 })
  const [{ id: divergenciaId, resumo }] = (await divergencias()) as [DivergenciaDaCentral]
  // The amounts go from 100 to 250 cents, and the sentence must show them as 1,00 and 2,50.
  expect(resumo).toMatch(/“Luz” mudou .*1,00 para .*2,50/)
  const aceitar = { divergenciaId, acao: 'aceitar', justificativa: MOTIVO }
  await expect(doNorte('AnalisarDivergencia', aceitar)).rejects.toMatchObject(RECUSADA)
  await expect(rita('AnalisarDivergencia', { ...aceitar, justificativa: 'ok' })).rejects.toThrow('15 letras')
  await rita('AnalisarDivergencia', aceitar)

  // Moving the date to the current month takes the expense out of the closed one, so the sentence
  // says that it left.
  await banco.atualizar(`${raiz}/despesas/luz`, { dataCompetencia: hoje() })
  // One expense belongs to payroll by its origin and the next by its description, since its
  // category is an ordinary one. Both must end up in a single divergence that speaks of payroll in
  // general and carries no employee's name.
  await banco.gravar(`${raiz}/despesas/saida`, { ...conta, origem: 'rescisao', descricao: 'Rescisão — Zuleide' })
  await banco.gravar(`${raiz}/despesas/vale`, { ...conta, categoriaId: 'des-admin', descricao: 'Salário — Zuleide' })
  await banco.gravar(`${raiz}/faturas/f`, { ...doMes, status: 'Emitida', numero: '7', valorCentavos: 900 })
  expect(await divergencias()).toMatchObject(
    [/^As contas da folha/, /“Luz” saiu/, /^A fatura 7 entrou/].map(frase => ({
      resumo: expect.stringMatching(frase),
      situacao: 'aberta',
    })),
  )
  // The list of expenses is another way out for the same descriptions, so the name must be missing
  // there too.
  expect(JSON.stringify(await rita('Consultar', { ...doMes, assunto: 'despesas' }))).not.toContain('Zuleide')
})

test('outro escritório: junho não sai nas contas do anterior, que se podem manter todas de uma vez', async () => {
  const daLeste = { empresaId: 'leste', competencia }
  const antigo = await vincularContador(servidor, orgId, { empresas: ['leste'], email: 'antigo@escritorio.example' })
  for (const categoria of ['fornecedores', 'des-aluguel']) {
    const publicada = deParaPublicado(antigo.uid, 'leste', categoria, categoria)
    const valor = { ...publicada.valor, natureza_ecd: '04', referencial_lr_lp: '3.01' }
    await banco.gravar(`${raiz}/contabil_valores/leste-${categoria}`, { ...publicada, valor })
  }
  await banco.gravar(`${raiz}/despesas/loja`, { ...conta, empresaId: 'leste', categoriaId: 'des-aluguel' })
  // Once the first office is gone, its published accounts no longer serve: the next accountant
  // meets the same message as when there are none.
  await admin('RevogarVinculo', { uid: antigo.uid })
  const bruno = await contador('bruno', 'leste')
  await expect(bruno('GerarLote', daLeste)).rejects.toThrow('Fornecedores a pagar; Aluguel e condomínio.')

  const rascunho = { loteId: 'plano', empresaId: 'leste', titulo: 'Plano de contas' }
  // Keeping the accounts twice in the same draft must leave the two items as they are, not turn
  // them into four.
  for (const _ of ['uma vez', 'e outra']) await bruno('Rascunho', { acao: 'manter-contas', ...rascunho })
  expect(await banco.contar(`${raiz}/contabil_lotes/plano/itens`)).toBe(2)
  await bruno('Publicar', { loteId: 'plano' })
  // Lots are numbered per company: sul already has its own, and leste still starts at 1.
  expect((await bruno('GerarLote', daLeste)).numeros).toEqual([1])
  expect((await bruno('GerarLote', daLeste)).numeros).toEqual([])
})

test('a fatura das noites entra uma vez na receita de eventos; cancelada, sai; e num mês fechado vira divergência', async () => {
  const fechado = mesAnterior(competencia)
  const doFechado = { empresaId, competencia: fechado }
  const daCasa = { status: 'emitida', numero: 'EV-1', clienteId: 'casa', emissor: { id: empresaId, nome: 'Sul' } }
  const fatura = `${raiz}/eventos_faturas/noites`
  await banco.gravar(`${raiz}/eventos_clientes/casa`, { nome: 'Casa Azul' })
  await banco.gravar(fatura, { ...daCasa, competencia: fechado, totalCentavos: 900 })
  // An invoice needs its own pair of accounts, so the expense accounts published earlier do not
  // help here.
  await expect(rita('GerarLote', doFechado)).rejects.toThrow('Clientes a receber; Eventos.')
  for (const categoria of ['clientes', 'rec-evento'])
    await banco.gravar(
      `${raiz}/contabil_valores/${categoria}`,
      deParaPublicado(uidDaRita, empresaId, categoria, categoria),
    )
  // Gives null when no number comes back, which is how the test sees that nothing new had to be
  // sent.
  const lote = async () => {
    const [numero] = (await rita('GerarLote', doFechado)).numeros ?? []
    return numero ? banco.ler<LoteDeExportacao>(`${raiz}/contabil_exportacoes/${empresaId}__${numero}`) : null
  }
  const historico = 'Fatura: Casa Azul'
  // The single entry debits the customer and credits the event revenue with the same 900 cents and
  // the same description.
  expect((await lote())?.lancamentos).toMatchObject([
    {
      valor: 900,
      partidas: [
        { conta: 'clientes', dc: 'D', historico },
        { conta: 'rec-evento', dc: 'C', historico },
      ],
    },
  ])
  await banco.atualizar(fatura, { status: 'paga', valorPagoCentavos: 900, pagoEm: hoje() })
  // Payment does not alter the revenue already sent, so no second lot comes out.
  expect(await lote()).toBeNull()
  await rita('FecharMes', { ...doFechado, nomeDigitado: 'sul' })
  await banco.atualizar(fatura, { status: 'cancelada', valorPagoCentavos: 0, pagoEm: null })
  // Cancelling after the month was closed has two effects: the next lot carries one reversal, and
  // the closed month gets a divergence.
  expect((await lote())?.resumo).toEqual({ novos: 0, corrigidos: 0, estornados: 1 })
  await servidor.gatilhos.esperar()
  const filtros: Filtro[] = [['competencia', '==', fechado]]
  expect(await banco.buscar(`${raiz}/contabil_divergencias`, { filtros })).toMatchObject([
    { resumo: expect.stringMatching(/^A fatura EV-1 saiu/) },
  ])
})

test('as faturas de dezembro pagas em janeiro com a retenção da lei nova dão uma divergência só', async () => {
  const fechado = mesAnterior(competencia, 2)
  // The net always follows from the other two amounts: 465 withheld from 10_000 leaves 9_535, and
  // 100 leaves 9_900.
  const retido = (totalRetidoCentavos: number) => ({
    brutoCentavos: 10_000,
    totalRetidoCentavos,
    liquidoCentavos: 10_000 - totalRetidoCentavos,
    itens: [],
  })
  const nota = { empresaId, competencia: fechado, status: 'Emitida', valorCentavos: 10_000, retencoes: retido(465) }
  const ids = ['a', 'b', 'c']
  for (const id of ids) await banco.gravar(`${raiz}/faturas/${id}`, nota)
  await rita('FecharMes', { empresaId, competencia: fechado, nomeDigitado: 'sul' })
  // A plain payment would go unnoticed in a closed month; here it brings a different withholding
  // from the one on the invoice, and that is what has to be reported.
  const pagar = (id: string) =>
    banco.atualizar(`${raiz}/faturas/${id}`, { status: 'Paga', retencoesNoPagamento: retido(100) })
  const divergencias = async () => {
    await servidor.gatilhos.esperar()
    await outroInstante()
    return banco.buscar<DivergenciaDaCentral>(`${raiz}/contabil_divergencias`, {
      filtros: [['competencia', '==', fechado]],
    })
  }
  // The two payments arrive together, and the month must still end up with one divergence and not
  // one per invoice.
  await Promise.all([pagar('a'), pagar('b')])
  const [{ id: divergenciaId, resumo }, ...outras] = (await divergencias()) as [DivergenciaDaCentral]
  expect([resumo, outras]).toEqual([expect.stringContaining('a da lei do dia do pagamento'), []])
  await rita('AnalisarDivergencia', { divergenciaId, acao: 'aceitar', justificativa: MOTIVO })
  await pagar('c')
  // The third payment has the same cause, so it neither reopens the accepted divergence nor
  // creates another.
  expect(await divergencias()).toMatchObject([{ situacao: 'aceita' }])
})

test('os salários só aparecem a quem a liberação nomeia, enquanto ela vale, e só os da empresa', async () => {
  const linhas = ['sul', 'norte', 'transferido'].map(id => ({
    funcionarioId: id,
    funcionarioNome: `Vigia do ${id}`,
    r: { liquido: 1 },
  }))
  for (const id of ['sul', 'norte']) await banco.semGatilhos().gravar(`${raiz}/funcionarios/${id}`, { empresaId: id })
  // Passou à outra empresa depois: a folha deste mês é da que lha pagou.
  await banco.semGatilhos().gravar(`${raiz}/funcionarios/transferido`, {
    empresaId: 'norte',
    empresasAnteriores: [{ empresaId: 'sul', ate: competencia, ultimoDia: ultimoDiaDoMes(competencia) }],
  })
  // One payroll covers the whole organisation, with no company of its own, so the query has to
  // separate the rows by each employee's company.
  const folha = { competencia, empresaId: null, linhas } as unknown as CorpoDaFolha
  await banco.semGatilhos().transacao(async t => gravarComLinhas(t, orgId, FOLHA_COM_LINHAS, competencia, folha))
  // With no name in the answer match returns null, so toBeNull below means that no individual
  // salary came through.
  const nomes = async (quem = rita) =>
    JSON.stringify(await quem('Consultar', { ...doMes, assunto: 'folha' })).match(/Vigia do \w+/g)
  const liberar = { empresaId, liberar: true, motivo: MOTIVO }
  expect(await nomes()).toBeNull()
  await expect(financeiro('LiberarSalarioIndividual', liberar)).rejects.toMatchObject(RECUSADA)
  await expect(admin('LiberarSalarioIndividual', { ...liberar, motivo: ' '.repeat(20) })).rejects.toThrow('motivo')
  await admin('LiberarSalarioIndividual', liberar)
  // The transferred employee counts for sul because the move came after this month, although the
  // record now says norte.
  expect(await nomes()).toEqual(['Vigia do sul', 'Vigia do transferido'])
  const novato = await vincularContador(servidor, orgId, { empresas: [empresaId], email: 'novo@escritorio.example' })
  // A release names the accountants linked when it was given; someone who joins later does not
  // gain access from it.
  expect(await nomes(await entrar(novato, true))).toBeNull()

  const doNorte = { empresaId: 'norte', assunto: 'folha', competencia }
  const alan = await vincularContador(servidor, orgId, { empresas: ['norte'], perfil: 'assistente' })
  const assistente = await entrar(alan, true)
  const pessoasDoNorte = async () => JSON.stringify(await assistente('Consultar', doNorte)).includes('Vigia do norte')
  await admin('LiberarSalarioIndividual', { ...liberar, empresaId: 'norte' })
  expect(await pessoasDoNorte()).toBe(true)
  const nei = await servidor.contas.lerPorEmail('nei@escritorio.example')
  await admin('RevogarVinculo', { uid: nei!.uid })
  // The assistant's access rests on the responsible accountant: when that link is revoked, the
  // names vanish for the assistant too.
  expect(await pessoasDoNorte()).toBe(false)

  // Moves the end of the release one millisecond into the past instead of waiting for it to
  // expire.
  await banco.atualizar(`${raiz}/contabil_config/geral`, {
    'salarioIndividual.sul.validaAte': new Date(Date.now() - 1),
  })
  expect(await nomes()).toBeNull()
  // Only views that really showed salaries leave a trace: one for sul and one for norte. The
  // queries that returned no names add nothing.
  expect(await banco.contar(`${raiz}/contabil_trilha`, { filtros: [['acao', '==', 'ver-salarios']] })).toBe(2)

  // Quem perde a empresa e a recebe de novo não traz de volta a liberação que acabou.
  await admin('LiberarSalarioIndividual', liberar)
  expect(await nomes()).toHaveLength(2)
  // Takes sul away and then gives it back, with the release still within its time.
  for (const empresas of [['norte'], ['sul']])
    await admin('MudarAcesso', { uid: uidDaRita, empresas, validade: 'manter' })
  expect(await nomes()).toBeNull()
})

test('a agenda tem três meses de cinco obrigações, e a rotina acerta o prazo sem mexer na marca', async () => {
  await servidor.gatilhos.esperar()
  const agenda = () =>
    banco.buscar<ObrigacaoDaEmpresa>(`${raiz}/contabil_agenda`, { filtros: [['empresaId', '==', 'sul']] })
  const [{ id, vencimento }] = (await agenda()) as [ObrigacaoDaEmpresa]
  // Marks an obligation as done and spoils its due date, so the routine has one thing to repair
  // and one to leave alone.
  await banco.atualizar(`${raiz}/contabil_agenda/${id}`, { situacao: 'feita', vencimento: '2000-01-01' })
  await servidor.rotinas.rodar('obrigacoesDoDia', orgId)
  // Three months of five obligations make 15; the routine must not add copies of those already
  // there.
  expect(await agenda()).toHaveLength(15)
  expect((await agenda())[0]).toMatchObject({ situacao: 'feita', vencimento })
  // The path points to another organisation's folder, so even the administrator cannot attach it
  // as proof.
  const alheio = { obrigacaoId: id, documentoId: 'orgs/outro/financeiro/nota.pdf' }
  await expect(admin('AgendaComprovante', alheio)).rejects.toThrow('não está entre os arquivos')
})
