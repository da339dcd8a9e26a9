/*
 * Exercises generating and closing the month end to end in a test environment. The tests write
 * companies, people, closed payrolls and event records straight into the database, call the
 * actions through pedirAoEsocial, and then look at the stored events, the returned pendencies or
 * the month's record. Some stop earlier and inspect what lerPeriodo or the plan gives. The
 * environment is entered once at the top, so several tests use their own company ids and event
 * queries filter by company. Where no government answer is awaited, acceptance is simulated by
 * updating the event directly.
 */
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Empresa } from '@/cadastro/tipos'
import { vinculoPj } from '@/cadastro/vinculo'
import type { DadosDaRubrica } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { resultadoDeTeste } from '@/folha/calculo/paraTestes'
import { DECIMO_COM_LINHAS, type DecimoFechado } from '@/folha/decimo/decimoFechado'
import { COMPLEMENTAR_COM_LINHAS } from '@/folha/diferencas/folhaComplementar'
import type { FolhaComplementar } from '@/folha/diferencas/tipos'
import { FOLHA_COM_LINHAS, type FolhaFechada } from '@/folha/folhaFechada'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { CARGOS_COM_CBO, fichaPronta } from '../../admissao/paraTestes'
import { empresaPronta } from '../../empregador/paraTestes'
import { linhasDoPadrao } from '../../rubricas/linhasDoPadrao'
import type { EventoEsocial } from '../../tipos'
import { todosOsDemonstrativos } from '../demonstrativos'
import { planoDoPeriodo } from '../planoDoPeriodo'
import { atualizarCompetencia } from './atualizarCompetencia'
import { lerPeriodo } from './lerPeriodo'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const banco = servidor.banco.semGatilhos()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Paths in the tests are relative to the test organisation; direct reads and updates through banco
 * need RAIZ written out.
 */
const gravar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)

test('o registro do mês guarda quantos uma pendência reteve, até se gerar sem ela; fechado de novo sem mudar, nada vai ao governo', async () => {
  const empresaId = 'norte'
  const competencia = '2026-05'
  const empresa = empresaPronta({}, { id: empresaId })
  await gravar('empresas/norte', empresa)
  // The environment is part of the month record's key, which is why the record is read below as
  // norte_producao_2026-05.
  await gravar('esocial_config/norte', { ambiente: 'producao' })
  await gravar('funcionarios/ana', fichaPronta({ id: 'ana', empresaId, admissao: '2024-03-10', status: 'Ativo' }))
  const linhas = [{ funcionarioId: 'ana', funcionarioNome: 'Ana', r: resultadoDeTeste() }]
  const folha = { competencia, empresaId, pagamentoEm: '2026-05-29', fechadaEm: '2026-05-29T12:00:00Z', linhas }
  await banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, '2026-05__norte', folha as FolhaFechada),
  )
  const gerar = () => pedirAoEsocial<typeof import('./gerarMes.acao')>({ acao: 'gerarMes', empresaId, competencia })
  const retidos = async () =>
    (await banco.ler<CompetenciaDoEsocial>(`${RAIZ}/esocial_competencias/norte_producao_2026-05`))?.retidos

  // No rubric has been registered yet, so neither of Ana's events can be stored and each code ends
  // with one held back.
  await gerar()
  // This second update brings no held-back counts. The expectation that follows shows that the
  // ones recorded by the generation survive it.
  await atualizarCompetencia({ banco, orgId: AMBIENTE_DE_TESTE, empresa, ambiente: 'producao', perApur: competencia })
  expect(await retidos()).toEqual({ 'S-1200': 1, 'S-1210': 1 })

  // Removes the reason for the hold: each standard rubric gets its table entry and an accepted
  // S-1010 in the same environment.
  for (const linha of linhasDoPadrao(empresa, [], competencia)) {
    const { codRubr } = linha.dados
    await gravar(`esocial_tabelas/${codRubr}`, { ...linha, tipo: 'rubrica', empresaId, codigo: codRubr })
    await gravar(`esocial_eventos/${codRubr}`, {
      codigo: 'S-1010',
      situacao: 'aceito',
      ambiente: 'producao',
      empresaId,
      referencia: { codRubr },
    })
  }
  // Two supplementary payrolls that differ in number of record and cancellation only. Both are
  // paid in May but belong to April, so the warning must speak of 04/2026, and the cancelled one
  // must stay silent: the expected list has exactly one item.
  const complementar = { numero: 1, competencia: '2026-04', opcaoEsocial: 'retificar', empresaId: null }
  await gravar('folhas_complementares/c1', { ...complementar, pagamentoEm: '2026-05-15' })
  await gravar('folhas_complementares/c2', { ...complementar, pagamentoEm: '2026-05-15', canceladaEm: '2026-05-16' })
  expect(await gerar()).toMatchObject({
    pendencias: [
      { gravidade: 'atencao', oQueFalta: expect.stringContaining('S-1200 de 04/2026 precisa ser RETIFICADO') },
    ],
  })
  // The successful generation overwrites the earlier 1 and 1 with zeros.
  expect(await retidos()).toEqual({ 'S-1200': 0, 'S-1210': 0 })

  // Closes the same payroll again, saying that the whole net amount had already been paid on
  // pagaDesde. Nothing is left to pay on the new pagamentoEm.
  const fecharDeNovo = (pagaDesde: string, pagamentoEm: string) => {
    const pagoAntes = [{ em: pagaDesde, centavos: resultadoDeTeste().liquido }]
    const deNovo = linhas.map(linha => ({ ...linha, r: { ...linha.r, pagoAntes } }))
    const corpo = { ...folha, pagaDesde, pagamentoEm, linhas: deNovo } as unknown as FolhaFechada
    return banco.transacao(t => gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, '2026-05__norte', corpo))
  }
  // Lists the payment dates the plan gives for a month. It only reads, so it can be asked about
  // several months without creating events.
  const pagosEm = async (perApur: string) => {
    const periodo = await lerPeriodo({ banco, orgId: AMBIENTE_DE_TESTE, empresa, ambiente: 'producao', perApur })
    return planoDoPeriodo(periodo).pagamentos.flatMap(({ entrada }) => entrada.pagamentos.map(({ dtPgto }) => dtPgto))
  }
  // The money left on 29 May, so the new date of 10 June must change nothing: no draft is created
  // or updated, and June has no payment.
  await fecharDeNovo('2026-05-29', '2026-06-10')
  expect(await gerar()).toMatchObject({ remuneracoes: 0, pagamentos: 0 })
  expect(await pagosEm('2026-06')).toEqual([])
  // The reverse case: the payroll date says May, but the money went out on 5 June, and it is that
  // date which June must show.
  await fecharDeNovo('2026-06-05', '2026-05-29')
  expect(await pagosEm('2026-06')).toEqual(['2026-06-05'])

  // Uma pessoa recebe a diferença meses depois: só ela, e só isso, é do ano novo.
  const r = { ...resultadoDeTeste(), diferencaEm: '2027-01-12' }
  // All but 300.00 was paid on 29 May 2026; the remainder is the difference dated 12 January 2027.
  // December must therefore be empty and January must show that single date, whatever pagaAte says
  // about the payroll as a whole.
  const pagoAntes = [{ em: '2026-05-29', centavos: r.liquido - 300_00 }]
  const comDiferenca = { ...folha, pagaAte: '2027-02-10', linhas: [{ ...linhas[0], r: { ...r, pagoAntes } }] }
  await banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, '2026-05__norte', comDiferenca as unknown as FolhaFechada),
  )
  expect(await pagosEm('2026-12')).toEqual([])
  expect(await pagosEm('2027-01')).toEqual(['2027-01-12'])
})

test('o mês fecha como era, ainda que desde então a pessoa, a empresa ou uma rubrica tenham mudado', async () => {
  const empresaId = 'sul'
  const competencia = '2026-12'
  // The company has indDesFolha '1' during the month under test. It changes to '0' only from
  // January 2027, and December must still owe the S-1280.
  const empresa = empresaPronta({ indDesFolha: '1' }, { id: empresaId })
  await gravar('empresas/sul', empresa)
  await gravar('esocial_config/sul', { ambiente: 'falso' })
  const ficha = fichaPronta({ admissao: '2024-03-10', status: 'Ativo', empresaId })
  await gravar('funcionarios/virouPj', { ...ficha, nome: 'Bia' })
  await gravar('funcionarios/mudou', { ...ficha, nome: 'Caio', cpf: '111.444.777-35' })
  // Davi belongs to another company although he is in the same payroll, so only two of the three
  // lines may become events for this one.
  await gravar('funcionarios/outra', { ...ficha, nome: 'Davi', empresaId: 'norte' })
  const linhas = ['virouPj', 'mudou', 'outra'].map(id => ({
    funcionarioId: id,
    funcionarioNome: id,
    r: resultadoDeTeste(),
  }))
  // With empresaId null the payroll is not tied to one company, and its document id is the month
  // alone, without the company suffix used in the first test.
  const folha = { competencia, empresaId: null, pagamentoEm: '2026-12-30', fechadaEm: '2027-01-05T12:00:00Z', linhas }
  await banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, competencia, folha as unknown as FolhaFechada),
  )
  // The company prefix keeps these ids apart from the S-1010 records of the first test, which use
  // the bare rubric code.
  const evento = (codigo: string) => `esocial_eventos/sul_${codigo}`
  for (const linha of linhasDoPadrao(empresa, [], '2024-01')) {
    const { codRubr } = linha.dados
    const rubrica = { ...linha, tipo: 'rubrica', empresaId, codigo: codRubr, noGoverno: 'aceita' }
    // Stored first as accepted and then updated with a change valid from January 2027. The
    // December generation must not be held back by that later change.
    await gravar(`esocial_tabelas/sul_${codRubr}`, rubrica)
    await banco.atualizar(`${RAIZ}/esocial_tabelas/sul_${codRubr}`, {
      iniValid: '2027-01',
      'dados.codIncCP': '00',
      noGoverno: 'alterada_depois',
      valeDesde: '2027-01-01',
    })
    // An S-1010 still in draft, but for 2027-01: if it counted for December, the remunerations
    // would be held and impedidos would not be 0.
    await gravar(evento(codRubr), {
      codigo: 'S-1010',
      situacao: 'rascunho',
      ambiente: 'falso',
      empresaId,
      referencia: { codRubr },
      entrada: { iniValid: '2027-01' },
    })
  }
  // Bia stops being an employee on 2 January 2027, after the month being generated, so her
  // December events are still due.
  await banco.atualizar(`${RAIZ}/funcionarios/virouPj`, { vinculo: vinculoPj, valeDesde: '2027-01-02' })
  // Caio is now in another company, and only empresasAnteriores tells that he was here up to and
  // including 2026-12.
  await banco.atualizar(`${RAIZ}/funcionarios/mudou`, {
    empresaId: 'norte',
    empresasAnteriores: [{ empresaId, ate: competencia, transferenciaId: 't' }],
  })
  await banco.atualizar(`${RAIZ}/empresas/sul`, { 'esocial.indDesFolha': '0', valeDesde: '2027-01-01' })

  // Zero on purpose: it must count as an informed percentage, not as a missing one.
  const percentuais = { percRedContrib: 0 }
  const pedido = { empresaId, competencia }
  // Two people with two events each, nothing held and nothing to report, despite all the later
  // changes.
  expect(
    await pedirAoEsocial<typeof import('./gerarMes.acao')>({ acao: 'gerarMes', ...pedido, percentuais }),
  ).toMatchObject({ remuneracoes: 2, pagamentos: 2, impedidos: 0, pendencias: [] })
  const gerados = await banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`, {
    filtros: [
      ['empresaId', '==', empresaId],
      ['competencia', '==', competencia],
    ],
  })
  // Sorted because the query promises no useful order. Two people give two S-1200 and two S-1210,
  // and the company adds one S-1280.
  expect(gerados.map(({ codigo }) => codigo).sort()).toEqual(['S-1200', 'S-1200', 'S-1210', 'S-1210', 'S-1280'])
  // Stands in for the government's answer: the closing refuses while these events lack acceptance.
  for (const { id } of gerados) await banco.atualizar(`${RAIZ}/esocial_eventos/${id}`, { situacao: 'aceito' })
  const { eventoId } = await pedirAoEsocial<typeof import('./fecharMes.acao')>({ acao: 'fecharMes', ...pedido })
  // evtRemun comes from the accepted S-1200 events and evtInfoComplPer from the accepted S-1280.
  expect(await banco.ler(`${RAIZ}/esocial_eventos/${eventoId}`)).toMatchObject({
    codigo: 'S-1299',
    entrada: { evtRemun: true, evtInfoComplPer: true },
  })
})

test('a folha fechada antes de haver empresas é da primeira que se cadastrou, esteja a pessoa onde estiver', async () => {
  // Both companies were created after the payroll was closed on 3 February, this one ten days
  // before the other. It replaces the record the first test left under the same id.
  await gravar('empresas/norte', { ...empresaPronta({}, { id: 'norte' }), criadoEm: '2026-02-10T12:00:00Z' })
  await gravar('empresas/sul', { ...empresaPronta({}, { id: 'sul' }), criadoEm: '2026-02-20T12:00:00Z' })
  // Eva is registered in the second company, so going by her record would give the wrong owner.
  await gravar('funcionarios/eva', fichaPronta({ empresaId: 'sul', admissao: '2024-03-10' }))
  const linhas = [{ funcionarioId: 'eva', funcionarioNome: 'Eva', r: resultadoDeTeste() }]
  const folha = { competencia: '2026-01', empresaId: null, fechadaEm: '2026-02-03T12:00:00Z', linhas }
  await banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, '2026-01', folha as unknown as FolhaFechada),
  )
  // Counts the payroll lines lerPeriodo hands to a company, adding up all the payrolls it returns.
  const linhasDe = async (id: string) => {
    const empresa = (await banco.ler<Empresa>(`${RAIZ}/empresas/${id}`))!
    const periodo = { banco, orgId: AMBIENTE_DE_TESTE, empresa, ambiente: 'falso', perApur: '2026-01' } as const
    return (await lerPeriodo(periodo)).folhas.flatMap(daEmpresa => daEmpresa.linhas).length
  }
  // The line goes to the earlier company and only to it: counted in both, it would be declared
  // twice.
  expect([await linhasDe('norte'), await linhasDe('sul')]).toEqual([1, 0])
})

test('as férias pagas ou canceladas depois de fechada a folha pedem que se feche de novo a pessoa, e não que se registre outra vez o pagamento', async () => {
  const empresa = empresaPronta({}, { id: 'oeste' })
  await gravar('empresas/oeste', empresa)
  await gravar('ferias/f1', { funcionarioId: 'rui', status: 'Programada' })
  // The amounts agree with one another: 2000.00 of vacation plus 666.67 of the additional third
  // make the 2666.67 base, and as all 20 days fall in this month, the month's INSS equals the
  // total.
  const valores = { diasGozados: 20, feriasCentavos: 2000_00, tercoCentavos: 666_67, inssCentavos: 200_00 }
  const noMes = { diasNoMes: 20, baseInssNoMesCentavos: 2666_67, inssNoMesCentavos: 200_00 }
  // The receipt as frozen in the closed payroll, unpaid and estimated. The vacation record itself
  // changes later in the test while this copy stays the same, and that mismatch is what is being
  // tested.
  const recibo = { feriasId: 'f1', inicio: '2026-03-09', pago: false, estimativa: true, ...valores, ...noMes }
  const linha = {
    funcionarioId: 'rui',
    funcionarioNome: 'Rui',
    r: { ...resultadoDeTeste(), ferias: { recibos: [recibo] } },
  }
  const folha = { competencia: '2026-03', empresaId: 'oeste', fechadaEm: '2026-04-02T12:00:00Z', linhas: [linha] }
  await banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, '2026-03__oeste', folha as unknown as FolhaFechada),
  )
  // Keeps what the user is told to do, the text after the dash, and the screen it leads to. The
  // part before the dash is not compared.
  const pendencias = async () => {
    const periodo = { banco, orgId: AMBIENTE_DE_TESTE, empresa, ambiente: 'falso', perApur: '2026-03' } as const
    const doPeriodo = todosOsDemonstrativos(await lerPeriodo(periodo)).flatMap(({ pendencias }) => pendencias)
    return doPeriodo.map(({ oQueFalta, onde }) => [oQueFalta.split(' — ')[1], onde?.tela])
  }
  // While the vacation is merely scheduled, registering the payment is the right request. Only the
  // first pendency is examined here.
  expect((await pendencias())[0]).toEqual([expect.stringContaining('registre o pagamento'), 'funcionarios'])
  // Once it is paid or cancelled, asking for the payment again would lead nowhere. The comparison
  // is exact, so reopening this one person must be the sole pendency.
  for (const depois of [{ status: 'Paga', pagoEm: '2026-03-06' }, { status: 'Cancelada' }]) {
    await banco.atualizar(`${RAIZ}/ferias/f1`, depois)
    expect(await pendencias()).toEqual([[expect.stringContaining('reabra só esta pessoa'), 'prefolha']])
  }
})

/** Uma empresa nova com o Gil, a folha dele fechada, e as rubricas já no governo. */
async function empresaDoGil(
  { id: empresaId, ...empresaCom }: Partial<Empresa> & { id: string },
  competencia: string,
  naDoInss: Partial<DadosDaRubrica> = {},
) {
  // The id is taken apart from the other fields because it also names the documents; the rest,
  // such as a cnpj, overrides the ready-made company.
  const empresa = empresaPronta({}, { id: empresaId, ...empresaCom })
  await gravar('config/dp', { cargos: CARGOS_COM_CBO })
  await gravar(`empresas/${empresaId}`, empresa)
  await gravar(`esocial_config/${empresaId}`, { ambiente: 'falso' })
  const ficha = fichaPronta({ id: 'gil', matricula: '7', empresaId, admissao: '2024-03-10', status: 'Ativo' })
  await gravar('funcionarios/gil', ficha)
  for (const linha of linhasDoPadrao(empresa, [], competencia)) {
    const { codRubr, verba } = linha.dados
    // The override reaches the INSS rubric only. For the other rubrics the condition is false, and
    // spreading false adds nothing.
    const dados = { ...linha.dados, ...(verba === 'inss' && naDoInss) }
    // Marked as already accepted in the table itself, with no S-1010 event written, so the rubrics
    // do not hold back the events.
    const rubrica = { ...linha, dados, tipo: 'rubrica', empresaId, codigo: codRubr, noGoverno: 'aceita' }
    await gravar(`esocial_tabelas/${empresaId}_${codRubr}`, rubrica)
  }
  const linhas = [{ funcionarioId: 'gil', funcionarioNome: 'Gil', r: resultadoDeTeste() }]
  // Day 30 is appended to the month as text, so the helper serves months that have one; 2026-02
  // would produce an impossible date.
  const folha = {
    competencia,
    empresaId,
    pagamentoEm: `${competencia}-30`,
    fechadaEm: `${competencia}-30T12:00:00Z`,
    linhas,
  }
  await banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, `${competencia}__${empresaId}`, folha as FolhaFechada),
  )
  // Returns a reader instead of a list, so each call sees the events as they are after the latest
  // action. Calling the helper again for the same company rewrites its records but leaves existing
  // events alone.
  return () => banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`, { filtros: [['empresaId', '==', empresaId]] })
}

test('descartada a admissão que o governo já tem, a remuneração que a esperava segue, e o mês fecha', async () => {
  const empresaId = 'leste'
  const competencia = '2026-11'
  const eventos = await empresaDoGil({ id: empresaId }, competencia)
  const situacoes = async () => {
    // Approving and discarding have effects that finish in triggers; read before they settle, the
    // situations would be those of the middle of the way.
    await servidor.gatilhos.esperar()
    // Keyed by code, which works because Gil has one event of each; a second one with the same
    // code would hide the first.
    return Object.fromEntries((await eventos()).map(({ codigo, situacao }) => [codigo, situacao]))
  }
  const referencia = { tipo: 'pessoa', funcionarioId: 'gil' } as const
  // The admission is generated first, so the remuneration finds a pending one to wait for.
  await pedirAoEsocial<typeof import('../../eventos/servidor/gerar.acao')>({
    acao: 'gerar',
    codigo: 'S-2200',
    empresaId,
    referencia,
  })
  // Read before the month is generated, when the admission is still the company's only event.
  const [admissao] = await eventos()
  await pedirAoEsocial<typeof import('./gerarMes.acao')>({ acao: 'gerarMes', empresaId, competencia })
  // Approves everything except the admission, which stays a draft and so keeps the others from
  // leaving.
  await pedirAoEsocial<typeof import('../../eventos/servidor/aprovar.acao')>({
    acao: 'aprovar',
    eventoIds: (await eventos()).flatMap(({ id }) => (id === admissao!.id ? [] : id)),
  })
  const espera = 'aguardando_dependencia'
  // The S-1200 waits for the admission, and the S-1210 is held along with it.
  expect(await situacoes()).toEqual({ 'S-2200': 'rascunho', 'S-1200': espera, 'S-1210': espera })

  // Discarding settles the dependency without sending anything. Both waiting events must then go
  // on to acceptance with no further approval.
  await pedirAoEsocial<typeof import('../../eventos/servidor/descartar.acao')>({
    acao: 'descartar',
    eventoId: admissao!.id,
    motivo: 'o governo já a tem',
  })
  expect(await situacoes()).toEqual({ 'S-2200': 'descartado', 'S-1200': 'aceito', 'S-1210': 'aceito' })
  // The discarded admission must not count as an open event, or this call would be refused.
  await pedirAoEsocial<typeof import('./fecharMes.acao')>({ acao: 'fecharMes', empresaId, competencia })
  expect(await situacoes()).toMatchObject({ 'S-1299': 'aceito' })
})

// Each row gives a label, a CNPJ, the change made to the INSS rubric and the codes that then stay
// with the accountant. The first row takes both codes away; the other two take only the payment.
test.each<[string, string, Partial<DadosDaRubrica>, string[]]>([
  ['eConsignado', '11.444.777/0001-61', { natRubr: '9253' }, ['S-1200', 'S-1210']],
  ['previdência complementar', '22.334.455/0001-86', { codIncIRRF: '46' }, ['S-1210']],
  ['imposto suspenso por processo', '12.345.678/0001-95', { codIncIRRF: '9011' }, ['S-1210']],
])('quem tem %s fica com o contador, e o mês da empresa fecha', async (_, cnpj, naDoInss, doContador) => {
  // The first two digits of the CNPJ serve as company id: 11, 22 and 12, so the rows do not share
  // events.
  const pedido = { empresaId: cnpj.slice(0, 2), competencia: '2026-11' }
  const eventos = await empresaDoGil({ id: pedido.empresaId, cnpj }, pedido.competencia, naDoInss)
  await pedirAoEsocial<typeof import('./gerarMes.acao')>({ acao: 'gerarMes', ...pedido })
  const gerados = await eventos()
  // What was generated must be exactly what the accountant does not keep: nothing in the first
  // row, one S-1200 in the others.
  expect(gerados.map(({ codigo }) => codigo)).toEqual(['S-1200', 'S-1210'].filter(um => !doContador.includes(um)))
  for (const { id } of gerados) await banco.atualizar(`${RAIZ}/esocial_eventos/${id}`, { situacao: 'aceito' })
  const fechar = { acao: 'fecharMes', ...pedido }
  // Rebuilds the text between parentheses in the warning, remuneration before payment, the order
  // in which the closing gathers them.
  const quais = doContador.map(codigo => `${codigo} de ${fichaPronta().nome}`).join(', ')
  // The list must have this one warning only: being with the accountant informs but does not
  // block.
  expect(await pedirAoEsocial<typeof import('./fecharMes.acao')>(fechar)).toMatchObject({
    pendencias: [{ gravidade: 'atencao', oQueFalta: expect.stringContaining(`(${quais})`) }],
  })
  const fechamento = (await eventos()).find(({ codigo }) => codigo === 'S-1299')
  // Both flags are true in every row, even where no event of that kind left from here, because the
  // accountant's declarations count for the month too.
  expect(fechamento?.entrada).toMatchObject({ evtRemun: true, evtPgtos: true })
})

test('passada ao contador depois de gerada, a remuneração antiga não vai; e o mês espera pela folha dessa pessoa', async () => {
  const pedido = { empresaId: 'passou', competencia: '2026-11' }
  const empresa = { id: pedido.empresaId, cnpj: '33.445.566/0001-86' }
  const gerar = () => pedirAoEsocial<typeof import('./gerarMes.acao')>({ acao: 'gerarMes', ...pedido })
  const fechar = () => pedirAoEsocial<typeof import('./fecharMes.acao')>({ acao: 'fecharMes', ...pedido })
  // Changes the closed payroll directly, marking who has been reopened. The document id joins
  // month and company.
  const reabertas = (pessoasReabertas: string[]) =>
    banco.atualizar(`${RAIZ}/folhas_fechadas/2026-11__passou`, { pessoasReabertas })
  await empresaDoGil(empresa, pedido.competencia)
  await gerar()
  // The same company is written again, now with the rubric that sends Gil's events to the
  // accountant. The two drafts from the first generation are still there.
  const eventos = await empresaDoGil(empresa, pedido.competencia, { natRubr: '9253' })
  await gerar()
  // The second generation creates nothing and cancels both old drafts, so neither is left to be
  // approved by mistake.
  expect((await eventos()).map(({ situacao }) => situacao)).toEqual(['cancelado', 'cancelado'])
  await reabertas(['gil'])
  // Although Gil's events are not sent from here, his reopened payroll blocks the month: it is one
  // of the folha. pendencies that faltasDe keeps for the accountant's people.
  await expect(fechar()).rejects.toMatchObject({ pendencias: [{ chave: 'folha.pessoa_reaberta' }] })
  await reabertas([])
  await fechar()
  // Exactly one closing exists, so the refused attempt left no S-1299 behind.
  expect((await eventos()).filter(({ codigo }) => codigo === 'S-1299')).toHaveLength(1)
})

test('o 13º pago no mês cuja remuneração tem eConsignado também fica com o contador, e o mês fecha', async () => {
  const pedido = { empresaId: 'adiantou', competencia: '2026-11' }
  const eventos = await empresaDoGil({ id: pedido.empresaId, cnpj: '44.556.677/0001-86' }, pedido.competencia, {
    natRubr: '9253',
  })
  // Moves the salary payment to December, leaving the instalment below as the only money paid in
  // November.
  await banco.atualizar(`${RAIZ}/folhas_fechadas/2026-11__adiantou`, { pagamentoEm: '2026-12-05' })
  const [pagamentoEm, fechadaEm] = ['2026-11-30', '2026-11-30T12:00:00Z']
  const parcela = {
    ano: 2026,
    parcela: 'primeira',
    situacao: 'fechada',
    empresaId: pedido.empresaId,
    pagamentoEm,
    fechadaEm,
  }
  // A first instalment of 1000.00, paid on 30 November, which puts it among that month's payments.
  const linhas = [{ funcionarioId: 'gil', nome: 'Gil', primeiraParcelaCentavos: 1000_00 }]
  await banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, DECIMO_COM_LINHAS, 'adiantou', { ...parcela, linhas } as DecimoFechado),
  )
  // The month is closed without having been generated. That passes only if both the remuneration
  // and the payment of the instalment are seen as the accountant's; otherwise they would be
  // missing submissions.
  await pedirAoEsocial<typeof import('./fecharMes.acao')>({ acao: 'fecharMes', ...pedido })
  expect((await eventos()).map(({ codigo }) => codigo)).toEqual(['S-1299'])
})

test('a complementar que o contador declarou no mês não é diferença com o governo; a que ele não declarou, é', async () => {
  // The company id was already used by an earlier test, but for November; here the month is
  // October.
  const [empresaId, perApur] = ['leste', '2026-10']
  const empresa = empresaPronta({}, { id: empresaId, cnpj: '11.444.777/0001-61' })
  await gravar('empresas/leste', empresa)
  await gravar('funcionarios/lia', fichaPronta({ id: 'lia', empresaId, admissao: '2024-03-10', status: 'Ativo' }))
  const quem = { funcionarioId: 'lia', funcionarioNome: 'Lia' }
  const folha = { competencia: perApur, empresaId, pagamentoEm: '2026-10-30', fechadaEm: '2026-10-30T12:00:00Z' }
  const comLinhas = { ...folha, linhas: [{ ...quem, r: resultadoDeTeste() }] } as FolhaFechada
  await banco.transacao(t => gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, '2026-10__leste', comLinhas))
  const doMes = { empresaId, competencia: perApur, ambiente: 'producao' }
  // The accepted closing is written directly, since this test is about comparing totals and not
  // about sending.
  await gravar('esocial_eventos/fecho', { ...doMes, codigo: 'S-1299', situacao: 'aceito', aceitoEm: '2026-11-09' })

  // Plays the government's side: stores the INSS and FGTS totals it would return, updates the
  // month's record and gives back the comparison. Each call replaces the two totals of the
  // previous one.
  const conferir = async (totalCr: number, fgts: number) => {
    await gravar('esocial_totalizadores/inss', { ...doMes, codigo: 'S-5011', valores: { totalCr } })
    await gravar('esocial_totalizadores/fgts', { ...doMes, codigo: 'S-5013', valores: { fgts } })
    await atualizarCompetencia({ banco, orgId: AMBIENTE_DE_TESTE, empresa, ambiente: 'producao', perApur })
    const registro = await banco.ler<CompetenciaDoEsocial>(`${RAIZ}/esocial_competencias/leste_producao_${perApur}`)
    return registro!.conferencia!
  }
  // The first call uses zeros just to learn the payroll's own totals, so the amounts expected
  // below are not tied to the figures of the test payroll.
  const { inssSegurados, inssPatronal, fgts } = (await conferir(0, 0)).totais!
  const daFolha = inssSegurados + inssPatronal

  const complementar = (id: string, resto: Partial<FolhaComplementar>) => {
    // Each supplementary payroll carries 5.47 + 12.17 = 17.64 of INSS and 4.87 of FGTS.
    const linha = { ...quem, inssCentavos: 5_47, inssPatronalCentavos: 12_17, fgtsCentavos: 4_87 }
    const corpo = { empresaId, canceladaEm: null, ...resto, linhas: [linha] } as FolhaComplementar
    return banco.transacao(t => gravarComLinhas(t, AMBIENTE_DE_TESTE, COMPLEMENTAR_COM_LINHAS, id, corpo))
  }
  // Two ways of belonging to October: a September difference declared in the month it was paid,
  // and an October one that corrects October itself although it was paid in November.
  const paga = { competencia: '2026-09', pagamentoEm: '2026-10-20', opcaoEsocial: 'pagamento' } as const
  const corrige = { competencia: perApur, pagamentoEm: '2026-11-05', opcaoEsocial: 'retificar' } as const
  await complementar('paga', paga)
  // With no company on the supplementary payroll, Lia's line must still count for hers.
  await complementar('corrige', { ...corrige, empresaId: null })
  // This one and the next three must stay out of October: one cancelled, one of another company,
  // one that corrects September, and one that is declared in November, when it was paid.
  await complementar('cancelada', { ...paga, canceladaEm: '2026-10-21' })
  await complementar('deOutra', { ...paga, empresaId: 'norte' })
  await complementar('deSetembro', { ...paga, opcaoEsocial: 'retificar' })
  await complementar('deNovembro', { ...corrige, opcaoEsocial: 'pagamento' })
  // The government holds the payroll plus both supplementary ones: 35.28 more INSS and 9.74 more
  // FGTS. Nothing differs, and Lia counts as one worker although she appears in several payrolls.
  expect(await conferir(daFolha + 2 * 17_64, fgts + 2 * 4_87)).toMatchObject({
    empresa: { conferidos: 2, diferencas: [] },
    totais: { trabalhadores: 1 },
  })
  // Now the government has only one of the two. The difference is its total minus ours, so a
  // missing declaration shows as negative: -17.64 of INSS and -4.87 of FGTS.
  expect((await conferir(daFolha + 17_64, fgts + 4_87)).empresa?.diferencas).toMatchObject([
    { diferencaCentavos: -17_64, causaProvavel: expect.stringContaining('complementares') },
    { diferencaCentavos: -4_87 },
  ])
})

test('quem trabalhou por diária conta-se uma vez, e diz-se ao gerar e ao fechar o mês da empresa que o pagou', async () => {
  const pedido = { empresaId: 'diaria', competencia: '2026-08' }
  const eventos = await empresaDoGil({ id: pedido.empresaId, cnpj: '55.667.788/0001-95' }, pedido.competencia)
  const [data, lia, rui] = ['2026-08-14', '52998224725', '11144477735']
  await gravar('eventos/show', { data, status: 'Concluído' })
  // A cancelled event on the same day: presence recorded for it must not count as work.
  await gravar('eventos/chuva', { data, status: 'Cancelado' })
  // A remittance paid by another CNPJ, so whoever was paid through it is not this company's to
  // declare.
  await gravar('eventos_remessas/doutra', { cnpjPagador: '11444777000161' })
  await gravar('prestadores_fiscal/mei', { prestadorId: 'mei', ehMei: true })
  // The same value serves as person id and cpf, which lets a presence be matched with an extra of
  // the same cpf further down.
  const presenca = (prestadorId: string, resto: object = {}) =>
    gravar(`eventos_presencas/${prestadorId}`, { data, eventoId: 'show', prestadorId, cpf: prestadorId, ...resto })
  // Of the five presences only this one and the next count. The others fall out for being ehMei,
  // for the cancelled event and for the other payer.
  await presenca(lia)
  await presenca('soNoEvento')
  await presenca('mei')
  await presenca('semNoite', { eventoId: 'chuva' })
  await presenca('doutra', { remessaId: 'doutra', pagamento: 'pago' })
  // Same CNPJ root as the company under test, with a different branch number, so it joins the
  // count only when the month is closed.
  await gravar('empresas/filial', { nome: 'Filial', cnpj: '55.667.788/0002-76' })
  // An extra reaches its company through the post and then the contract; all three records share
  // the company's id to keep that path easy to follow.
  for (const empresaId of ['diaria', 'filial', 'norte']) {
    await gravar(`contratos/${empresaId}`, { empresaId })
    await gravar(`postos/${empresaId}`, { contratoId: empresaId })
  }
  // Writes the person and the extra together; resto overrides one field at a time to produce the
  // cases that must be left out.
  const extra = async (id: string, cpf: string, resto: object = {}) => {
    await gravar(`funcionarios/${id}`, { nome: id, cpf, vinculo: 'Freelancer' })
    await gravar(`extras/${id}`, {
      ...{ data, funcionarioId: id, postoId: 'diaria', vinculo: 'freelancer', status: 'pendente', ...resto },
    })
  }
  // Lia already has a presence under the same cpf, so she tests the single count. Rui appears
  // through an extra alone.
  await extra('lia', lia)
  await extra('rui', rui)
  // Neither a cancelled extra nor one worked by a regular employee is day labour to report.
  await extra('cancelado', '1', { status: 'cancelado' })
  await extra('empregado', '2', { vinculo: 'clt' })
  await extra('naFilial', '3', { postoId: 'filial' })
  // Belongs to a company with another CNPJ, so it appears in neither count.
  await extra('noutra', '4', { postoId: 'norte' })

  const aviso = (quantos: number) => ({
    gravidade: 'atencao',
    oQueFalta: `${quantos} freelancers trabalharam por diária em 08/2026: o que receberam (S-1200, categoria 701) não sai daqui, e a guia vem sem o INSS deles e o da empresa. Combine com o contador.`,
  })
  const gerar = await pedirAoEsocial<typeof import('./gerarMes.acao')>({ acao: 'gerarMes', ...pedido })
  // The three are Lia, counted once, the person seen only at the event, and Rui.
  expect(gerar.pendencias).toMatchObject([aviso(3)])
  // Without these acceptances the closing would be refused and its warning never seen.
  for (const { id } of await eventos()) await banco.atualizar(`${RAIZ}/esocial_eventos/${id}`, { situacao: 'aceito' })
  // Fecha-se pelo CNPJ inteiro.
  const fechar = await pedirAoEsocial<typeof import('./fecharMes.acao')>({ acao: 'fecharMes', ...pedido })
  // The branch's person makes four. The list has no other item, so the branch adds no warning of
  // its own.
  expect(fechar.pendencias).toMatchObject([aviso(4)])
})
