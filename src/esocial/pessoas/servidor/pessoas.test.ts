/*
 * Exercises a person's eSocial life against the test server: dismissal, correction, exclusion,
 * reinstatement, transfer, cancelled hiring and readmission, with their effects on record,
 * schedule, bills and payroll. `admitir` is the starting point: it creates someone whose S-2200 is
 * already accepted and returns requests and readers bound to that id. All tests share one database
 * and keep apart by using different people, and those that close the financial month or narrow
 * permissions put the setting back. The schema test reads events left by the tests before it, so
 * order matters and it cannot run alone.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import type { EscolhasDoAcerto } from '@/afastamentos/rescisao/apurarAcerto'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { primeiraReadmissao } from '@/cadastro/readmissao'
import { readmitirFicha } from '@/cadastro/saida/fichaDeColaborador'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { RUBRICAS_PADRAO } from '@/convencoes/rubricas/rubricasPadrao'
import { fonteDaBase } from '@/data/base/fonte'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import type { Despesa } from '@/data/lancamentos/despesa'
import { recusaDaConta } from '@/financeiro/pagar/recusaDaBaixa'
import { resultadoDeTeste } from '@/folha/calculo/paraTestes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { reciboDeFerias, valoresCongeladosDasFerias } from '@/folha/ferias/recibo'
import { FOLHA_COM_LINHAS, type FolhaFechada } from '@/folha/folhaFechada'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { CARGOS_COM_CBO, fichaPronta } from '../../admissao/paraTestes'
import { acompanharFicha } from '../../admissao/servidor/acompanharFicha'
import { acompanharAfastamentos } from '../../afastamentos/servidor/acompanharAfastamentos'
import { empresaPronta } from '../../empregador/paraTestes'
import { aceitarEvento } from '../../eventos/servidor/aceite'
import { naMesaDoServidor } from '../../eventos/servidor/mesa'
import { montarEvento } from '../../eventos/servidor/montarEvento'
import { pagosPeloDesligamento } from '../../mes/propostasDoS1210'
import { idDoEvento } from '../../montagem/idDoEvento'
import { errosDoEvento, testeComEsquemas } from '../../montagem/paraTestes'
import type { EntradaDoDesligamento } from '../desligamento/desligamento'
import type { EventoDaPessoa } from '../vinculo'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Writes through this handle fire no triggers, so a test that edits a record directly must call
 * the follow-up functions itself. Requests go through the server, and where their triggers matter
 * the test waits for them.
 */
const banco = servidor.banco.semGatilhos()
const motivo = 'lançado por engano'

const gravar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
/**
 * The `!` only satisfies the type checker; a path with no document shows up as a failure where the
 * result is used.
 */
const ler = async <T>(caminho: string) => (await banco.ler<T>(`${RAIZ}/${caminho}`))!

/**
 * `norte` and `filial` share the root 11.222.333 and so belong to one employer; `sul` has another
 * root. This decides whether a move is a change of workplace or a transfer with an exit and an
 * admission.
 */
const EMPRESAS = {
  norte: '11.222.333/0001-81',
  sul: '11.444.777/0001-61',
  vazia: '45.997.418/0001-53',
  filial: '11.222.333/0002-62',
}
await gravar('config/dp', { cargos: CARGOS_COM_CBO })
for (const [id, cnpj] of Object.entries(EMPRESAS)) {
  await gravar(`empresas/${id}`, empresaPronta({}, { id, nome: id, cnpj }))
  await gravar(`esocial_config/${id}`, { ambiente: 'producao' })
}
// `sul` and `vazia` get no rubrics. The test about missing rubrics depends on `vazia` staying that
// way.
for (const empresaId of ['norte', 'filial'])
  for (const rubrica of RUBRICAS_PADRAO)
    await gravar(`esocial_tabelas/${empresaId}${rubrica.codRubr}`, {
      tipo: 'rubrica',
      empresaId,
      codigo: rubrica.codRubr,
      iniValid: '2024-01',
      dados: { ...rubrica, ideTabRubr: 'TARVO' },
    })

/** Na produção e sem certificado, nada sai sozinho: quem aceita é o teste. */
async function admitir(id: string, empresaId = 'norte', resto: Partial<Funcionario> = {}) {
  // `resto` is spread last, so a test can replace any default, such as the CPF. The schedule uses
  // the same id as the record, which is how `noQuadro` finds both.
  await gravar(`funcionarios/${id}`, fichaPronta({ id, empresaId, admissao: '2024-03-10', status: 'Ativo', ...resto }))
  await gravar(`escalas/${id}`, { funcionarioId: id, status: 'Ativo' })
  // The inner `resto` is also spread last and may override the company or the reason, which lets a
  // test claim a company the person does not belong to. The cast to `never` values lets each test
  // destructure the reply without declaring its type.
  const pedir = (acao: string, resto = {}) =>
    pedirAoEsocial({ acao, empresaId, funcionarioId: id, motivo, ...resto } as { acao: string }) as Promise<
      Record<string, never>
    >
  // The database filters by person only; code and situation are filtered in memory. Called with no
  // situation, it returns an empty list.
  const eventos = async (codigo: string, ...situacoes: string[]) =>
    (
      await banco.buscar<EventoDaPessoa>(`${RAIZ}/esocial_eventos`, {
        filtros: [['referencia.funcionarioId', '==', id]],
      })
    ).filter(evento => evento.codigo === codigo && situacoes.includes(evento.situacao))
  // Plays the government's part by accepting the event with a made-up receipt. It returns the
  // event it was given, not a fresh read, so callers use it for its id and input.
  async function aceitar(evento: EventoDaPessoa | undefined) {
    await naMesaDoServidor(banco, AMBIENTE_DE_TESTE, mesa =>
      aceitarEvento(mesa, evento!, { recibo: `1.1.${'1'.repeat(19)}` }),
    )
    return evento!
  }
  const gerar = (codigo: string, origem?: object) =>
    pedir('gerar', { codigo, origem, referencia: { tipo: 'pessoa', funcionarioId: id } })
  // The settlement is frozen first and its result travels as `origem`. The `vale` of 100 is a
  // default that `escolhas` may replace, and the same path serves corrections through `acao`.
  const desligar = async (escolhas: Partial<EscolhasDoAcerto> = {}, acao = 'confirmarDesligamento') =>
    pedir(acao, { origem: await congelarAcerto(banco, id, { vale: '100', ...escolhas }) })
  // Takes the first event still open under this code, whether it is a draft, queued or waiting for
  // another. It does not check that there is only one, so tests that care count them separately.
  const aceitarOAberto = async (codigo: string) =>
    aceitar((await eventos(codigo, 'rascunho', 'na_fila', 'aguardando_dependencia'))[0])
  // The admission is generated and accepted before anything is returned, so each test starts from
  // a person the government already knows.
  await gerar('S-2200')
  await aceitarOAberto('S-2200')
  const ficha = () => ler<Funcionario>(`funcionarios/${id}`)
  // Record and schedule are read together because they have to change together: a dismissal turns
  // the pair into "Desligado" and "Inativo".
  const noQuadro = async () => [(await ficha()).status, (await ler<{ status: string }>(`escalas/${id}`)).status]
  return { pedir, eventos, aceitar, aceitarOAberto, gerar, desligar, ficha, noQuadro }
}

/**
 * The underscores on both sides of the id keep a short name from matching inside a longer one.
 */
const contasDe = async (id: string, oQue: (conta: Despesa) => string | null = ({ status }) => status) =>
  (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(conta => conta.id.includes(`_${id}_`)).map(oQue)

/**
 * The effects start on 21 October, the day after the termination date of 20/10/2026 that the
 * refusal messages quote, while the actual return is on the 25th.
 */
const reintegracao = { tipo: 'reintegracao', tpReint: '9', dtEfetRetorno: '2026-10-25', dtEfeito: '2026-10-21' }

test('o desligamento aceito se retifica sem mexer nas contas; excluído, devolve a pessoa e cancela as contas', async () => {
  const ana = await admitir('ana')
  // Amounts are in cents: `9000_00` is R$ 9,000.00.
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { salarioCentavos: 9000_00 })
  await gravar('ferias/ana', {
    funcionarioId: 'ana',
    status: 'Paga',
    aquisitivoDe: '2025-03-10',
    inicio: '2026-04-06',
    diasGozados: 30,
    valores: { adiantamento13Centavos: 500_00 },
  })
  expect(await ana.desligar()).toMatchObject({ esocial: { pendencias: [] } })
  // A correction needs an accepted S-2299; this one is still a draft.
  await expect(ana.desligar({ vale: '1' }, 'retificarDesligamento')).rejects.toThrow('já aceito')
  await ana.aceitarOAberto('S-2299')
  // Even once accepted, a correction may change amounts but not the last day.
  await expect(ana.desligar({ desligamento: '2026-10-21' }, 'retificarDesligamento')).rejects.toThrow('último dia')
  // The percentage chosen here reappears in the event as `percAliment` 12.5, with `pensAlim` set
  // to "1".
  await ana.desligar({ vale: '300', percAliment: 12.5 }, 'retificarDesligamento')
  expect(await ana.eventos('S-2299', 'rascunho')).toMatchObject([
    { operacao: 'retificacao', entrada: { mtvDeslig: '02', pensaoNoFgts: { pensAlim: '1', percAliment: 12.5 } } },
  ])
  // Two bills came from the confirmation, and the correction has neither cancelled nor duplicated
  // them.
  expect(await contasDe('ana')).toEqual(['Pendente', 'Pendente'])

  // The same request is made twice on purpose: the second must not queue another S-3000.
  await ana.pedir('cancelarDesligamento')
  await ana.pedir('cancelarDesligamento')
  expect(await ana.eventos('S-3000', 'na_fila')).toHaveLength(1)
  // Asking is not enough; the person comes back and the bills are cancelled only when the S-3000
  // is accepted.
  expect(await ana.noQuadro()).toEqual(['Desligado', 'Inativo'])
  await ana.aceitarOAberto('S-3000')
  expect([await ana.noQuadro(), await contasDe('ana')]).toEqual([
    ['Ativo', 'Ativo'],
    ['Cancelada', 'Cancelada'],
  ])
  expect(await ana.ficha()).toMatchObject({ desligamentoEm: '', rescisaoId: '' })
})

test('pedida a exclusão do desligamento, nada o manda de novo ao governo, que despediria quem ficou', async () => {
  const zelia = await admitir('zelia')
  await zelia.desligar()
  await zelia.aceitarOAberto('S-2299')
  await zelia.pedir('cancelarDesligamento')
  // Both ways of producing an S-2299 are tried while the exclusion is pending, a correction and a
  // fresh generation, and both must be refused.
  await expect(zelia.desligar({ vale: '300' }, 'retificarDesligamento')).rejects.toThrow('exclua este desligamento')
  await expect(zelia.gerar('S-2299')).rejects.toThrow('exclua este desligamento')
  await zelia.aceitarOAberto('S-3000')
  expect(await zelia.eventos('S-2299', 'rascunho', 'na_fila')).toEqual([])
})

/**
 * The gravity is "atencao", so the warning does not stop the dismissal: the test still finds its
 * draft.
 */
const FALECIMENTO = [expect.objectContaining({ gravidade: 'atencao', oQueFalta: expect.stringContaining('R-4010') })]

// Each row holds the person, the exit reason, the `indApurIR` of the first statement, the payments
// expected in the S-1210 and the pending items. With the death, the settlement `RESC20261020`
// drops out and only the vacation is left.
test.each([
  ['lia', 'sem-justa-causa', '0', ['RESC20261020', 'FERlia'], []],
  ['mara', 'morte-do-empregado', '1', ['FERmara'], FALECIMENTO],
] as const)(
  'as férias do mês em que %s saiu (%s) vão no desligamento, e o S-1210 as paga; o acerto, só a quem está vivo',
  async (...caso) => {
    // This `motivo` is the reason for leaving and hides the module-level one, which is the text
    // sent with requests.
    const [id, motivo, indApurIR, pagos, pendencias] = caso
    const lia = await admitir(id)
    // From 5 to 14 October, counting both ends, makes the 10 days, all within the month of the
    // exit.
    const ferias = { inicio: '2026-10-05', fim: '2026-10-14', diasGozados: 10, diasAbono: 0, adiantar13: false }
    const pedido = { ...ferias, inicioISO: ferias.inicio, remuneracaoBaseCentavos: 212_540, mediaVariaveisCentavos: 0 }
    const recibo = reciboDeFerias({ ...pedido, dependentesIrrf: 0, descontos: [] }, fonteDaBase())
    // The stored values come from the same receipt, which is why the net amount in the event can
    // be compared to the cent.
    const pago = { status: 'Paga', pagoEm: '2026-10-02', valores: valoresCongeladosDasFerias(recibo, 212_540, 0) }
    await gravar(`ferias/${id}`, { ...ferias, ...pago, funcionarioId: id, aquisitivoDe: '2025-03-10' })
    expect(await lia.desligar({ motivo })).toMatchObject({ esocial: { pendencias } })
    const [desligamento] = await lia.eventos('S-2299', 'rascunho')
    const [doMes] = (desligamento!.entrada as unknown as EntradaDoDesligamento).doMes!
    expect(doMes).toMatchObject({ ideDmDev: `FER${id}`, liquidoCentavos: recibo.liquidoCentavos })
    expect(pagosPeloDesligamento(desligamento!, '2026-10').map(({ ideDmDev }) => ideDmDev)).toEqual(pagos)
    const empresa = await ler<Empresa>('empresas/norte')
    const montado = await montarEvento(desligamento!, empresa, idDoEvento(1, empresa.cnpj, Date.now()))
    // The split drops what precedes the first `<dmDev>`. If the event cannot be built, the text is
    // empty, no pieces remain and the comparison below fails.
    const apuracoes = (montado.ok ? montado.xml : '').split('<dmDev>').slice(1)
    // The lookbehind captures the single character after each opening tag, and the `Set` reduces
    // repeats to one value per statement.
    const indicadores = apuracoes.map(um => [...new Set(um.match(/(?<=<indApurIR>)./g))])
    expect(indicadores).toEqual([[indApurIR], ['0']])
  },
)

test('quem saiu num mês que a folha já tinha pago a tem declarada no desligamento, com a 1ª parcela do 13º', async () => {
  const lara = await admitir('lara')
  const versao = { versao: 'v', total: 1 }
  const doMes = { competencia: '2026-10', empresaId: 'norte' }
  // A closed record is stored as a header plus lines. The line points to its header through
  // `registroId` and repeats its version "v", and the header's total of 1 matches the single line.
  const daLinha = { ...doMes, funcionarioId: 'lara', versao: 'v' }
  const r = resultadoDeTeste()
  await gravar('folhas_fechadas/2026-10__norte', { ...doMes, pagamentoEm: '2026-10-30', linhasGuardadas: versao })
  await gravar('folhas_fechadas_linhas/lara', {
    ...daLinha,
    registroId: '2026-10__norte',
    linha: { funcionarioId: 'lara', funcionarioNome: 'Lara', r },
  })
  const primeira = { ano: 2026, parcela: 'primeira', situacao: 'fechada', pagamentoEm: '2026-10-09' }
  await gravar('decimos_fechados/d', { ...primeira, empresaId: 'norte', linhasGuardadas: versao })
  const linha = { funcionarioId: 'lara', nome: 'Lara', primeiraParcelaCentavos: 1000_00 }
  await gravar('decimos_fechados_linhas/lara', { ...daLinha, ano: 2026, registroId: 'd', linha })
  const origem = await congelarAcerto(banco, 'lara', { vale: '100' })
  // October is already closed for this company, so the request states that the closed month was
  // checked.
  expect(await lara.pedir('confirmarDesligamento', { origem, conferiuMesFechado: true })).toMatchObject({
    esocial: { pendencias: [] },
  })
  // The identifiers carry the period: `FOLHA-2026-10` for the month's payroll and `ADIANT13-2026`
  // for the first instalment, whose `1000_00` cents are R$ 1,000.00.
  expect((await lara.eventos('S-2299', 'rascunho'))[0]).toMatchObject({
    entrada: {
      doMes: [
        { ideDmDev: 'FOLHA-2026-10', dtPgto: '2026-10-30', liquidoCentavos: r.liquido },
        { ideDmDev: 'ADIANT13-2026', liquidoCentavos: 1000_00 },
      ],
    },
  })
  // Without this, October would stay closed for `norte`, where later tests also dismiss and
  // transfer people.
  for (const fechado of ['folhas_fechadas/2026-10__norte', 'decimos_fechados/d'])
    await banco.apagar(`${RAIZ}/${fechado}`)
})

test('sem rubricas o desligamento vale e diz o que falta; o distante espera o seu dia na fila', async () => {
  const bia = await admitir('bia', 'vazia')
  const { esocial } = await bia.desligar()
  // The reply is searched as JSON text, where inner quotes are escaped, hence the backslash in the
  // expected string.
  expect(JSON.stringify(esocial)).toContain('Nenhuma rubrica da empresa responde por \\"Saldo de salário')
  expect(await bia.noQuadro()).toEqual(['Desligado', 'Inativo'])

  const cris = await admitir('cris')
  // An exit 30 days ahead gets its first attempt on day 20, ten days before it takes effect.
  await cris.desligar({ desligamento: somarDias(hoje(), 30) })
  const [rascunho] = await cris.eventos('S-2299', 'rascunho')
  expect(rascunho?.proximaTentativaEm?.slice(0, 10)).toBe(somarDias(hoje(), 20))
})

test('aprovado e à espera do seu dia, o desligamento ainda se refaz, se descarta e se desfaz', async () => {
  const nuno = await admitir('nuno')
  const desligamento = somarDias(hoje(), 30)
  // Approves the current draft, waits for the triggers and requires exactly one S-2299 in the
  // queue. That count is what shows, on later calls, that a replaced event did not stay queued
  // beside the new one.
  const aprovar = async () => {
    const [{ id } = { id: '' }] = await nuno.eventos('S-2299', 'rascunho')
    await nuno.pedir('aprovar', { eventoIds: [id] })
    await servidor.gatilhos.esperar()
    expect(await nuno.eventos('S-2299', 'na_fila')).toHaveLength(1)
    return id
  }
  await nuno.desligar({ desligamento })
  await aprovar()
  // Dismissing again while the first event is queued produces a new draft with the other amount,
  // which the next approval picks up.
  await nuno.desligar({ desligamento, vale: '300' })
  // The argument is evaluated first, so the event is approved and only then discarded from the
  // queue.
  await nuno.pedir('descartar', { eventoId: await aprovar() })
  await nuno.gerar('S-2299')
  await aprovar()
  // Nothing has been accepted, so the dismissal is undone locally, without an S-3000.
  await nuno.pedir('desfazerConfirmacaoDoDesligamento')
  expect([await nuno.eventos('S-2299', 'na_fila', 'rascunho'), (await nuno.ficha()).desligamentoEm]).toEqual([[], ''])
})

test('a reintegração aceita traz a pessoa de volta; excluída, o desligamento vale outra vez', async () => {
  const davi = await admitir('davi')
  await davi.desligar()
  // A draft dismissal is not enough: there must be an accepted one to reinstate from.
  await expect(davi.gerar('S-2298', reintegracao)).rejects.toThrow('Não há desligamento aceito')
  await davi.aceitarOAberto('S-2299')
  // Kept now because, once the reinstatement is excluded, the record must point to this same
  // termination again.
  const { rescisaoId } = await davi.ficha()
  await davi.gerar('S-2298', reintegracao)
  const { id } = await davi.aceitarOAberto('S-2298')
  expect(await davi.noQuadro()).toEqual(['Ativo', 'Ativo'])
  expect(await contasDe('davi')).toEqual(['Cancelada', 'Cancelada'])
  // With an accepted reinstatement on top, the dismissal can no longer be cancelled directly.
  await expect(davi.pedir('cancelarDesligamento')).rejects.toThrow('REINTEGRADA')
  // October is closed before the bills come back, so they return under 2026-11-01, the first month
  // still open.
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '2026-10' })
  // Runs even if the test fails, so the closed month does not leak into the others. The empty
  // `then` discards the write's result.
  onTestFinished(() => banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: null }).then(() => {}))
  await davi.pedir('excluir', { eventoId: id })
  await davi.aceitarOAberto('S-3000')
  expect([await davi.noQuadro(), (await davi.ficha()).rescisaoId]).toEqual([['Desligado', 'Inativo'], rescisaoId])
  expect(await contasDe('davi', um => `${um.status} ${um.dataCompetencia}`)).toEqual(
    Array(2).fill('Pendente 2026-11-01'),
  )
})

test('num mês que o financeiro fechou, as contas do termo que deixou de valer ficam, e já não se pagam', async () => {
  const iris = await admitir('iris')
  await iris.desligar()
  await iris.aceitarOAberto('S-2299')
  // Closed before the exclusion, October no longer accepts the cancellation of its bills. They
  // stay, and `recusaDaConta` is what prevents their payment.
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '2026-10' })
  onTestFinished(() => banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: null }).then(() => {}))
  await iris.pedir('cancelarDesligamento')
  await iris.aceitarOAberto('S-3000')
  expect(await iris.noQuadro()).toEqual(['Ativo', 'Ativo'])
  expect(await contasDe('iris', um => recusaDaConta(um))).toEqual(
    Array(2).fill('O termo de 20/10/2026 deixou de valer: reabra 10/2026 e cancele esta conta.'),
  )
})

test('do que ficou por pagar de um termo que deixou de valer, nada mais sai; se ele volta a valer, paga-se', async () => {
  const nina = await admitir('nina')
  await nina.desligar()
  await nina.aceitarOAberto('S-2299')
  const [conta] = (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(({ id }) => id.includes('_nina_'))
  // R$ 1.00 is already paid, so the bill is partly settled when the termination loses its effect.
  const pagamentos = [{ em: '2026-10-26', valorCentavos: 1_00 }]
  await banco.atualizar(`${RAIZ}/despesas/${conta!.id}`, { pagamentos })
  // Reads the bill again on each call and asks whether this payment would be refused; by default
  // it is R$ 10.00 with no discount.
  const recusaDaBaixa = async (valorCentavos = 10_00, descontoCentavos = 0) =>
    recusaDaConta(await ler<Despesa>(`despesas/${conta!.id}`), { em: '2026-10-27', valorCentavos, descontoCentavos })
  expect(await recusaDaBaixa()).toBeNull()
  await nina.gerar('S-2298', reintegracao)
  const { id } = await nina.aceitarOAberto('S-2298')
  expect(await recusaDaBaixa()).toBe('O termo de 20/10/2026 deixou de valer: o que falta desta conta já não se deve.')
  // Paying nothing and discounting R$ 10.00 is still accepted: the remainder can be written off,
  // just not paid.
  expect(await recusaDaBaixa(0, 10_00)).toBeNull()
  await nina.pedir('excluir', { eventoId: id })
  await nina.aceitarOAberto('S-3000')
  // Excluding the reinstatement makes the termination count again, and the same payment is allowed
  // once more.
  expect(await recusaDaBaixa()).toBeNull()
})

test('a conta que estava no banco quando o termo deixou de valer já não se paga outra vez, se ele a devolve', async () => {
  const olga = await admitir('olga')
  await olga.desligar()
  await olga.aceitarOAberto('S-2299')
  const [conta] = (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(({ id }) => id.includes('_olga_'))
  const remessa = { arquivo: 'PAG1', dataPagamento: '2026-10-28' }
  const naConta = (campos: object) => banco.atualizar(`${RAIZ}/despesas/${conta!.id}`, campos)
  const recusa = async () => recusaDaConta(await ler<Despesa>(`despesas/${conta!.id}`))
  // The bill is already in a bank remittance when the dismissal is cancelled.
  await naConta({ remessa })
  await olga.pedir('cancelarDesligamento')
  await olga.aceitarOAberto('S-3000')
  // While the remittance stands, no refusal is given, even though the termination no longer
  // counts.
  expect(await recusa()).toBeNull()
  // The bank gives the bill back: the remittance moves to the history as cancelled, and from then
  // on the refusal applies.
  await naConta({ remessa: null, remessasHistorico: [{ ...remessa, canceladaEm: '2026-10-28' }] })
  expect(await recusa()).toBe('O termo de 20/10/2026 deixou de valer: cancele esta conta.')
})

test('a transferência gera os dois lados, deixa os meses de antes na origem e se desfaz', async () => {
  const eva = await admitir('eva')
  const pedido = { empresaDestinoId: 'sul', ultimoDiaNaOrigem: '2026-10-15' }
  const { transferenciaId } = await eva.pedir('transferir', pedido)
  await servidor.gatilhos.esperar()
  const [saida] = await eva.eventos('S-2299', 'rascunho')
  // The successor's CNPJ is that of `sul` with digits only. The new admission names this exit in
  // `dependeDe` and starts on 16 October, the day after the last one at the origin.
  expect(saida).toMatchObject({ empresaId: 'norte', entrada: { mtvDeslig: '11', cnpjSucessor: '11444777000161' } })
  expect(await eva.eventos('S-2200', 'rascunho')).toMatchObject([
    { empresaId: 'sul', dependeDe: [saida!.id], entrada: { sucessao: { dtTransf: '2026-10-16', matricAnt: '1001' } } },
  ])
  const quemPaga = async (competencia: string) =>
    (await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia, empresaId: null, hoje: hoje() })).quadro.get('eva')
      ?.empresaId
  // The month of the move goes entirely to the destination: September stays with `norte`, and
  // October is already with `sul`.
  expect([await quemPaga('2026-09'), await quemPaga('2026-10')]).toEqual(['norte', 'sul'])
  await eva.pedir('afastamentoInformado', { transferenciaId, chave: 'z' })
  expect(await banco.ler(`${RAIZ}/esocial_transferencias/${transferenciaId}`)).toMatchObject({
    afastamentosInformados: ['z'],
  })
  // The record now belongs to `sul`, while `pedir` still sends `norte`, so repeating the request
  // cannot transfer twice.
  await expect(eva.pedir('transferir', pedido)).rejects.toThrow('não é desta empresa')
  await expect(eva.desligar({ desligamento: '2026-10-15' })).rejects.toThrow('só chegou a esta empresa em 16/10/2026')

  await eva.aceitar(saida)
  // Once the exit is accepted, the transfer cannot be undone locally; the S-2299 must first be
  // excluded through an S-3000.
  await expect(eva.pedir('desfazerTransferencia', { transferenciaId })).rejects.toThrow('S-3000')
  await eva.pedir('excluir', { eventoId: saida!.id })
  await eva.aceitarOAberto('S-3000')
  const folha = {
    competencia: '2026-10',
    empresaId: 'sul',
    pagamentoEm: '2026-11-05',
    fechadaEm: '2026-11-03T12:00:00Z',
  }
  const linhas = [{ funcionarioId: 'eva', funcionarioNome: 'Eva', r: resultadoDeTeste() }]
  // Closes October at the destination, which blocks the undoing a second time, now because of
  // payroll.
  await banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, '2026-10__sul', { ...folha, linhas } as FolhaFechada),
  )
  await expect(eva.pedir('desfazerTransferencia', { transferenciaId })).rejects.toThrow('10/2026 de sul já foi FECHADA')
  // Marking the payroll as reopened is enough to release the undoing; the closed record itself
  // remains.
  await banco.atualizar(`${RAIZ}/folhas_fechadas/2026-10__sul`, { reabertaEm: '2026-11-10T12:00:00Z' })
  await eva.pedir('desfazerTransferencia', { transferenciaId })
  const { empresaId, esocial } = await eva.ficha()
  // October returns to the origin together with the record, and the trace of the transfer leaves
  // its eSocial data.
  expect([empresaId, esocial?.transferencia, await quemPaga('2026-10')]).toEqual(['norte', undefined, 'norte'])
  expect(await eva.eventos('S-2200', 'descartado')).toHaveLength(1)
})

test('da matriz à filial o vínculo é o mesmo: só muda o local de trabalho, e a saída de lá ainda chega ao governo', async () => {
  const rita = await admitir('rita')
  // Passa do dia da mudança, e o governo já o tem.
  const licenca = { funcionarioId: 'rita', motivo: 'inss-doenca', inicio: '2026-10-01', fim: '2026-10-18' }
  // The leave runs from 1 to 18 October and so crosses the move of the 16th; being accepted
  // already, it must not be sent again.
  await gravar('escalas_zeradas/rita', licenca)
  await rita.gerar('S-2230', { tipo: 'escala_zerada', periodoId: 'rita' })
  await rita.aceitarOAberto('S-2230')
  const pedido = { empresaDestinoId: 'filial', ultimoDiaNaOrigem: '2026-10-15' }
  const antes = await rita.ficha()
  const { transferenciaId } = await rita.pedir('transferir', pedido)
  const depois = await rita.ficha()
  // Only the company changes; the eSocial data of the record stays as it was, because the
  // employment is the same one.
  expect([depois.empresaId, depois.esocial]).toEqual(['filial', antes.esocial])
  const acompanhar = (de: Funcionario, para: Funcionario) => acompanharFicha(banco, AMBIENTE_DE_TESTE, 'rita', de, para)
  // The record was read before and after the move, and the follow-ups are called by hand with both
  // states, leaving the drafts to be checked in one go.
  await acompanhar(antes, depois)
  await acompanharAfastamentos(banco, AMBIENTE_DE_TESTE, 'rita')
  // Looks for drafts under five codes at once, so a list with one S-2206 also proves that no exit,
  // admission, leave or exclusion was drafted.
  const emAberto = async () =>
    (await Promise.all(['S-2200', 'S-2206', 'S-2230', 'S-2299', 'S-3000'].map(c => rita.eventos(c, 'rascunho')))).flat()
  const local = (cnpjLocal: string) => ({ dtAlteracao: '2026-10-16', contrato: { cnpjLocal } })
  expect(await emAberto()).toMatchObject([{ codigo: 'S-2206', empresaId: 'filial', entrada: local('11222333000262') }])
  await rita.aceitarOAberto('S-2206')

  // O que a ficha entretanto ganhou é do vínculo, e fica; do local novo o governo já sabe, e desfeita a mudança retifica-se.
  await banco.atualizar(`${RAIZ}/funcionarios/rita`, { 'esocial.admissaoNoGoverno': { recibo: 'r' } })
  await rita.pedir('desfazerTransferencia', { transferenciaId })
  expect(await rita.ficha()).toMatchObject({ empresaId: 'norte', esocial: { admissaoNoGoverno: { recibo: 'r' } } })
  await acompanhar(depois, await rita.ficha())
  // The change of workplace was already accepted, so going back corrects it: same date of 16
  // October, now with the CNPJ of `norte`.
  expect(await emAberto()).toMatchObject([
    { codigo: 'S-2206', operacao: 'retificacao', entrada: local('11222333000181') },
  ])
  await rita.aceitarOAberto('S-2206')

  await rita.pedir('transferir', pedido)
  // Sent directly because `rita.desligar` would add `norte` as the company, and by now she belongs
  // to the branch.
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>({
    acao: 'confirmarDesligamento',
    funcionarioId: 'rita',
    origem: await congelarAcerto(banco, 'rita', { vale: '100', desligamento: '2026-10-20' }),
  })
  expect(await rita.eventos('S-2299', 'rascunho')).toMatchObject([
    { empresaId: 'filial', entrada: { mtvDeslig: '02' } },
  ])
})

test('o mandato sindical pede o sindicato; encerrado por um evento à parte, já não segura a transferência', async () => {
  const fabi = await admitir('fabi')
  const mandato = { tipo: 'central', afastamentoId: 'm', codMotAfast: '24', inicio: '2026-05-04' }
  // The first attempt lacks the union's CNPJ and `infOnusRemun`, which this leave code requires.
  await expect(fabi.gerar('S-2230', mandato)).rejects.toThrow('Faltam dados')
  const completo = { ...mandato, cnpjSind: '45.997.418/0001-53', infOnusRemun: '2' }
  await fabi.gerar('S-2230', completo)
  await fabi.aceitarOAberto('S-2230')
  const transferir = () => fabi.pedir('transferir', { empresaDestinoId: 'sul', ultimoDiaNaOrigem: '2026-10-15' })
  // A leave without an end blocks the transfer to another employer.
  await expect(transferir()).rejects.toThrow('sem término informado')
  await fabi.gerar('S-2230', { ...completo, fim: '2026-06-30' })
  // The start had already been accepted, so the end goes in an event of its own, with `inicio`
  // null.
  expect((await fabi.aceitarOAberto('S-2230')).entrada?.inicio).toBeNull()
  await transferir()
})

test('a nova data vai numa retificação que não leva o salário de hoje', async () => {
  const gil = await admitir('gil')
  // The date still equals the one in the eSocial, so there is nothing to correct.
  await expect(gil.pedir('alterarDataDeAdmissao')).rejects.toThrow('mesma do eSocial')
  // Date and salary change together to show that only the date travels: the correction keeps the
  // 212_540 cents (R$ 2,125.40) of the admission instead of today's R$ 5,000.00.
  await banco.atualizar(`${RAIZ}/funcionarios/gil`, { admissao: '2024-03-12', salarioCentavos: 5000_00 })
  await gil.pedir('alterarDataDeAdmissao')
  expect(await gil.eventos('S-2200', 'na_fila')).toMatchObject([
    { operacao: 'retificacao', versao: 2, entrada: { contrato: { dtAdm: '2024-03-12', salarioCentavos: 212_540 } } },
  ])
})

testeComEsquemas('a rescisão, a transferência e a reintegração passam nos esquemas', async () => {
  const eventos = await banco.buscar<EventoDaPessoa>(`${RAIZ}/esocial_eventos`, {
    filtros: [['codigo', 'in', ['S-2298', 'S-2299']]],
  })
  // Makes sure there is something to validate: ordinary dismissals give "02", the death "10", the
  // transfer "11", and reinstatements have no `mtvDeslig`. Running this test alone fails here.
  expect(new Set(eventos.map(({ entrada }) => entrada?.mtvDeslig))).toEqual(new Set(['02', '10', '11', undefined]))
  for (const evento of eventos) {
    const empresa = await ler<Empresa>(`empresas/${evento.empresaId}`)
    const montado = await montarEvento(evento, empresa, idDoEvento(1, empresa.cnpj, Date.now()))
    // If the event cannot be built, the expression is `false` rather than an empty list, so that
    // failure is reported as well.
    expect(montado.ok && errosDoEvento(montado.xml)).toEqual([])
  }
})

test('o RH de uma empresa só não mexe em gente de outra, nem transfere para lá', async () => {
  const hugo = await admitir('hugo')
  const iara = await admitir('iara', 'sul')
  const perfil = `${RAIZ}/usuarios/${servidor.uids.RH}`
  await banco.atualizar(perfil, { permissoes: { empresasPermitidas: ['norte'] } })
  onTestFinished(async () => void (await banco.atualizar(perfil, { permissoes: {} })))
  const ultimoDiaNaOrigem = '2026-10-15'
  // Hugo's own company is allowed, but the destination is not, and both have to be.
  await expect(hugo.pedir('transferir', { empresaDestinoId: 'sul', ultimoDiaNaOrigem })).rejects.toThrow('não alcança')
  // Iara belongs to `sul`, yet the requests claim `norte`, which this user may see. The refusal
  // therefore has to come from her record and not from the company sent.
  for (const acao of ['transferir', 'cancelarContratacao', 'cancelarDesligamento', 'alterarDataDeAdmissao'])
    await expect(
      iara.pedir(acao, { empresaId: 'norte', empresaDestinoId: 'norte', ultimoDiaNaOrigem }),
    ).rejects.toThrow('não alcança')
  await expect(iara.desligar({}, 'retificarDesligamento')).rejects.toThrow('não alcança')
})

test('a contratação cancelada exclui a admissão por último, e só o Admin a traz de volta', async () => {
  const ivo = await admitir('ivo')
  await ivo.gerar('S-2230', { tipo: 'central', afastamentoId: 'a', codMotAfast: '17', inicio: '2026-05-04' })
  await ivo.aceitarOAberto('S-2230')
  // The flag cannot be set by an ordinary edit of the record; it takes the request below.
  await expect(updateItem('funcionarios', 'ivo', { contratacaoCancelada: true })).rejects.toThrow()
  await ivo.pedir('cancelarContratacao')
  // There are two accepted events to exclude. The leave's S-3000 is queued at once, and the
  // admission's waits for it, so the S-2200 goes last.
  const [primeira] = await ivo.eventos('S-3000', 'na_fila')
  const [ultima] = await ivo.eventos('S-3000', 'aguardando_dependencia')
  expect(ultima).toMatchObject({ dependeDe: [primeira!.id], referencia: { codigoExcluido: 'S-2200' } })
  await ivo.aceitar(primeira)
  // Accepting the first exclusion changes nothing on the record; only that of the S-2200 marks the
  // hiring as cancelled.
  expect((await ivo.ficha()).contratacaoCancelada).toBeUndefined()
  await ivo.aceitar(ultima)
  expect([(await ivo.ficha()).contratacaoCancelada, (await ivo.noQuadro())[1]]).toEqual([true, 'Inativo'])

  await expect(ivo.pedir('desfazerCancelamentoDaContratacao')).rejects.toThrow('não permite')
  // The session stays as Admin when this test ends, so a later test that needs RH must sign in
  // again.
  await entrarNoTeste(servidor, 'Admin')
  // The schedule is made to look as if it ended five days ago. When the hiring is restored, the
  // gap runs from that day to yesterday, and today counts as scheduled again.
  const [de, ate] = [somarDias(hoje(), -5), somarDias(hoje(), -1)]
  const alteracaoDaEscala = { porUid: 'u', porNome: 'RH', em: `${de}T15:00:00.000Z` }
  await banco.atualizar(`${RAIZ}/escalas/ivo`, { alteracaoDaEscala })
  await ivo.pedir('desfazerCancelamentoDaContratacao')
  // Sem escala nem relógio, não faltou.
  expect(await ler('escalas/ivo')).toMatchObject({ encerradaEntre: [{ de, ate }] })
  expect([(await ivo.ficha()).contratacaoCancelada, (await ivo.noQuadro())[1]]).toEqual([false, 'Ativo'])
})

test('a readmissão vai ao governo como admissão nova; cancelada, a ficha volta ao contrato que acabou', async () => {
  const zoe = await admitir('zoe', 'norte', { cpf: '111.444.777-35' })
  await zoe.desligar()
  await zoe.aceitarOAberto('S-2299')
  // A snapshot of the finished contract, compared at the end with what the record goes back to.
  const saiu = await zoe.ficha()
  await readmitirFicha({ fichaId: 'zoe', admissao: primeiraReadmissao(hoje()), matricula: 'NOVA' })
  // The S-2200 of the readmission appears after the triggers run, so it can only be accepted after
  // this wait.
  await servidor.gatilhos.esperar()
  const admissao = await zoe.aceitarOAberto('S-2200')
  expect(admissao.referencia?.matricula).toBe('NOVA')

  // Depois de readmitida, passou para outra empresa: quem só vê essa não corrige a saída da primeira.
  const passouPara = {
    empresaId: 'sul',
    empresasAnteriores: [{ transferenciaId: 't', empresaId: 'norte', ate: '2999-12' }],
  }
  // The move is written straight into the record, without events, because only the company check
  // is of interest here.
  await banco.atualizar(`${RAIZ}/funcionarios/zoe`, passouPara)
  // Permissions are narrowed on the RH profile, so the session has to be RH and not the Admin left
  // by the previous test.
  await entrarNoTeste(servidor, 'RH')
  const perfil = `${RAIZ}/usuarios/${servidor.uids.RH}`
  await banco.atualizar(perfil, { permissoes: { empresasPermitidas: ['sul'] } })
  // She can be seen in `sul`, but the termination being corrected belongs to `norte`, and that is
  // the company that counts.
  await expect(zoe.desligar({ vale: '300' }, 'retificarDesligamento')).rejects.toThrow('não alcança')
  await banco.atualizar(perfil, { permissoes: {} })
  await banco.atualizar(`${RAIZ}/funcionarios/zoe`, { empresaId: 'norte', empresasAnteriores: [] })

  // The raise belongs to the new contract. The correction of the old exit must keep the old
  // registration and the remuneration frozen in the original settlement.
  await banco.atualizar(`${RAIZ}/funcionarios/zoe`, { salarioCentavos: 9000_00 })
  await zoe.desligar({ vale: '300' }, 'retificarDesligamento')
  const [correcao] = await zoe.eventos('S-2299', 'rascunho')
  expect(correcao).toMatchObject({ operacao: 'retificacao', entrada: { matricula: saiu.matricula } })
  const { origem, origemRetificada } = await ler<Rescisao>(`rescisoes/${saiu.rescisaoId}`)
  expect(origemRetificada?.calculo.remuneracaoCentavos).toBe(origem.calculo.remuneracaoCentavos)
  await zoe.aceitar(correcao)

  await zoe.pedir('cancelarContratacao')
  const exclusoes = await zoe.eventos('S-3000', 'na_fila', 'aguardando_dependencia')
  // Only the admission of the new contract is excluded; the accepted events of the finished one
  // are left alone.
  expect(exclusoes.map(({ referencia }) => referencia?.eventoExcluidoId)).toEqual([admissao.id])
  await zoe.aceitar(exclusoes[0])
  const { status, matricula, rescisaoId, contratacaoCancelada } = await zoe.ficha()
  // Once the exclusion is accepted, the record takes back the status, registration and termination
  // of the earlier contract. It is not flagged as a cancelled hiring, since that contract did
  // exist.
  expect({ status, matricula, rescisaoId }).toEqual({
    status: saiu.status,
    matricula: saiu.matricula,
    rescisaoId: saiu.rescisaoId,
  })
  expect(contratacaoCancelada).toBeUndefined()
})
