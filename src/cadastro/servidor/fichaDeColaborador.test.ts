/*
 * Runs the fichaDeColaborador function from end to end: calls go out from a signed-in RH or
 * administrator page, and most results are read straight from the server's database, accounts and
 * files. One server serves the whole run. The seed written before each test holds two fichas of
 * the same person, 'fica' to keep and 'sai' to leave. Collections outside the seed keep what a
 * test put there, which is why many tests delete their own records at the end. Where triggers
 * derive data, the test waits for them before asserting.
 */
import {
  apagarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  lerConsulta,
  onde,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, entrarNoTeste, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { novoId } from '@nuvem/comum/caminhos'
import { Banco } from '@nuvem/servidor/banco'
import { AMBIENTE_DE_TESTE, abrirServidorDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { descontosDoMes } from '@/beneficios/perfis/descontosDoMes'
import type { PerfilBeneficio } from '@/beneficios/tipos'
import { chaveDaConversa } from '@/comunicacao/conversas/telefone'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { colecaoDasReservas, idDaReserva } from '@/data/chaves/catalogo'
import { naData } from '@/data/passado/passado'
import { diaEmQueFoiEncerrada } from '@/escalas/jornada/lotacao'
import type { Extra, Lotacao } from '@/escalas/tipos'
import { APLICACOES_DA_IMPLANTACAO, caminhoDaResposta } from '@/plataforma/implantacao/colecoes'
import { hashDaBatida, textoDoHash } from '@/ponto/bater/hashDaBatida'
import type { Ponto } from '@/ponto/tipos'
import { noContratoDoMes } from '../contrato/noContratoDoMes'
import { valorNaData } from '../contrato/vigenciaContratual'
import type { Funcionario } from '../tipos'

const ORG = AMBIENTE_DE_TESTE
const RAIZ = `orgs/${ORG}`
const CPF = '529.982.247-25'
/**
 * The reservation is keyed by the CPF's digits alone, 52998224725, while the ficha stores it with
 * dots and dash. Its `ref` says which ficha holds the number.
 */
const RESERVA = `${RAIZ}/${colecaoDasReservas('funcionarios')}/${idDaReserva(ORG, 'documento', '52998224725')}`

let servidor: ServidorDeTeste
let rh: PaginaDeTeste
let admin: PaginaDeTeste
beforeAll(async () => {
  servidor = await abrirServidorDeTeste()
  rh = await abrirPagina(servidor, 'RH')
  admin = await abrirPagina(servidor)
})
afterAll(async () => {
  // The pages close before the server they are connected to.
  await Promise.all([rh.fechar(), admin.fechar()])
  await servidor.fechar()
})

/**
 * The call carries the identity of the page it leaves from, so the same request can be tried with
 * different roles. The type comes from the function itself, and a change in its input shows up
 * here when types are checked.
 */
const chamar = (pagina: PaginaDeTeste) =>
  noServidor<typeof import('./fichaDeColaborador.funcao')>('fichaDeColaborador', { nuvem: pagina.nuvem })
/**
 * Reads on the server side, past the access rules of the pages: null means that the document is
 * gone, not that it is hidden from someone.
 */
const ler = (caminho: string) => servidor.banco.ler<Record<string, unknown>>(`${RAIZ}/${caminho}`)

/**
 * Creates the account alone, without the portal_pessoas record. Its marks, orgId and
 * funcionarioId, are what the server searches by to find a person's accounts. The random address
 * lets one ficha have several.
 */
async function contaDoPortal(funcionarioId: string): Promise<string> {
  const marcas = { orgId: ORG, tipo: 'portal', funcionarioId }
  const { uid } = await servidor.contas.criar({ email: `${novoId()}@portal.example`, senha: 'senha-dela', marcas })
  return uid
}

beforeEach(async () => {
  // Por cima da do teste anterior, a ficha lembraria o que ela valia.
  const semGatilhos = servidor.banco.semGatilhos()
  // Without triggers, or this clean-up would set off the one that deletes a ficha's folders when
  // the ficha goes.
  for (const id of ['fica', 'sai']) await semGatilhos.apagar(`${RAIZ}/funcionarios/${id}`)
  const lote = servidor.banco.lote()
  const gravar = (caminho: string, dados: object) => lote.gravar(`${RAIZ}/${caminho}`, dados)
  // The two fichas differ on purpose: 'fica' has its own phone and lacks the CPF and usaVR, which
  // 'sai' has. A merge can then show both what is completed and what is left alone.
  gravar('funcionarios/fica', { nome: 'Ana Lima', tel: '21 99999-0000', juntouFichas: [] })
  gravar('funcionarios/sai', { nome: 'ANA LIMA', cpf: CPF, tel: '21 2222-0000', usaVR: true })
  lote.gravar(RESERVA, { ref: 'sai' })
  // One active assignment for each ficha, and a face for 'sai' alone. None of this counts as
  // history.
  gravar('escalas/a', { funcionarioId: 'fica', status: 'Ativo' })
  gravar('escalas/b', { funcionarioId: 'sai', status: 'Ativo' })
  gravar('biometria/b', { funcionarioId: 'sai', nome: 'ANA LIMA', ativo: true })
  gravar('almox_pessoas/fica', { camisa: 'M' })
  // This absence is the one thing that gives 'sai' a history. A test that needs an unused ficha
  // deletes it first.
  gravar('ocorrencias/o', { funcionarioId: 'sai', data: '2024-03-01', status: 'Falta' })
  await servidor.banco.escrever(lote)
})

test('a lotação e o rosto não são histórico; uma falta é', async () => {
  const historico = async (fichaId: string) => await chamar(rh)({ orgId: ORG, acao: 'historico', fichaId })
  // 'fica' has an assignment and a uniform size, and neither shows up in the summary.
  expect(await historico('fica')).toEqual({ ok: true, historico: { temHistorico: false, resumo: '' }, bloqueios: [] })
  // Of the three seeded records of 'sai', assignment, face and absence, the count of 1 is the
  // absence.
  expect(await historico('sai')).toMatchObject({ historico: { temHistorico: true, resumo: 'ausência (1)' } })
})

test('a ficha sem uso some com a lotação, o rosto e a chave; a que tem histórico, nem por fora da tela', async () => {
  // Not even an administrator deletes a ficha directly from the page, with or without history: it
  // has to go through the function, which takes along the assignment, the face and the key.
  for (const pagina of [rh, admin])
    for (const caminho of ['funcionarios/sai', 'funcionarios/fica'])
      await expect(apagarDocumento(documentoPorCaminho(pagina.banco, `${RAIZ}/${caminho}`))).rejects.toMatchObject({
        code: 'permission-denied',
      })
  const excluir = () => chamar(rh)({ orgId: ORG, acao: 'excluir', fichaId: 'sai' })
  expect(await excluir()).toMatchObject({ historico: { temHistorico: true } })
  // The refusal comes before the first deletion, so the assignment is still there.
  expect(await ler('escalas/b')).not.toBeNull()

  await servidor.banco.apagar(`${RAIZ}/ocorrencias/o`)
  // On success the answer is the one from the check made before deleting, which is why it still
  // reports on the history of a ficha that no longer exists.
  expect(await excluir()).toMatchObject({ ok: true, historico: { temHistorico: false } })
  expect(await Promise.all(['funcionarios/sai', 'escalas/b', 'biometria/b'].map(ler))).toEqual([null, null, null])
  expect(await servidor.banco.ler(RESERVA)).toBeNull()
  // The assignment and the face have trail entries under their own id, 'b', so one entry is
  // expected under 'sai'. The array match also fixes the length, and the trail is not cleared
  // between tests: an earlier test that logged a deletion of 'sai' would change the count.
  const trilha = await servidor.banco.buscar(`${RAIZ}/logs`, { filtros: [['docId', '==', 'sai']] })
  expect(trilha).toMatchObject([{ acao: 'exclusao', quemUid: servidor.uids.RH }])
})

test('a saída que o acerto ainda tinha por concluir, concluída pela ficha, deixa nele o que desligou', async () => {
  const ontem = somarDias(hoje(), -1)
  // A settlement still waiting to be concluded, with nothing yet in the lists of what the
  // departure switched off.
  const acerto = { funcionarioId: 'sai', aConcluir: true, desligados: { escalas: [], biometria: [] } }
  await servidor.banco.gravar(`${RAIZ}/rescisoes/r`, acerto)
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/sai`, { rescisaoId: 'r', desligamentoEm: ontem })
  const desligar = (ultimoDia: string) => chamar(rh)({ orgId: ORG, acao: 'desligar', fichaId: 'sai', ultimoDia })
  // The ficha already carries yesterday as the last day, and it is tied to a settlement: another
  // date is refused, while repeating the same date passes and finishes what was pending.
  await expect(desligar(hoje())).rejects.toThrow('só se muda no acerto de contas')
  expect(await desligar(ontem)).toMatchObject({ escalas: 1, rostos: 1, segueNoPosto: false })
  // The ids that were switched off are written into the settlement, because undoing it later
  // relies on that list to bring the assignment and the face back.
  expect(await ler('rescisoes/r')).toMatchObject({
    aConcluir: false,
    desligados: { escalas: ['b'], biometria: ['b'] },
  })
  // With the settlement and the link to it out of the way, the next refusal can come only from the
  // ficha being already dismissed on another day.
  await servidor.banco.apagar(`${RAIZ}/rescisoes/r`)
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/sai`, { rescisaoId: '' })
  // Um colega desligou-a entretanto: o dia que ele escreveu fica.
  await expect(desligar(hoje())).rejects.toThrow('Já está desligada desde')
})

describe('readmissão', () => {
  // Both helpers act on 'saiu', a ficha of this group alone, and `termos` adds the optional terms
  // of the new contract.
  const readmitir = (admissao: string, matricula: string, termos: object = {}) =>
    chamar(rh)({ orgId: ORG, acao: 'readmitir', fichaId: 'saiu', admissao, matricula, ...termos })
  const desfazer = () => chamar(rh)({ orgId: ORG, acao: 'desfazerReadmissao', fichaId: 'saiu' })
  // These four fields describe the contract that ended, and they are what must turn up later in
  // contratosAnteriores.
  const contrato = { admissao: '2024-03-10', desligamentoEm: '2026-10-20', matricula: '7', rescisaoId: 'r' }
  const ficha = { nome: 'Bia', status: 'Desligado', ...contrato, vinculo: 'CLT', cargo: 'Vigilante' }
  // Writes without triggers, so the fixtures stay exactly as given. funcionarioId comes first in
  // the spread, and a record may replace it.
  const gravar = (caminho: string, dados: object) =>
    servidor.banco.semGatilhos().gravar(`${RAIZ}/${caminho}`, { funcionarioId: 'saiu', ...dados })
  beforeEach(async () => {
    await gravar('funcionarios/saiu', { ...ficha, salarioCentavos: 200_000, esocial: { dtOpcFGTS: '2024-03-10' } })
    // An assignment left active by the contract that ended; readmission has to switch it off.
    await gravar('escalas/antiga', { status: 'Ativo' })
  })

  test('espera o mês seguinte, outra matrícula, e o que sobrou do contrato que acabou', async () => {
    // The person left on 20/10/2026, so 31/10 is still in the month of departure and the first day
    // accepted is 01/11. Each obstacle below is removed before the next attempt, which lets the
    // next refusal show.
    await expect(readmitir('2026-10-31', '8')).rejects.toThrow('de 01/11/2026 em diante')
    await expect(readmitir('2026-11-21', '7')).rejects.toThrow('matrícula nova')
    // S-2299 is the eSocial event that reports a termination. As a draft it holds the readmission
    // back; once accepted it no longer does.
    const saida = { codigo: 'S-2299', ambiente: 'producao', referencia: { funcionarioId: 'saiu' } }
    await gravar('esocial_eventos/e', { ...saida, situacao: 'rascunho' })
    await expect(readmitir('2026-11-21', '8')).rejects.toThrow('ainda não foi aceito')
    await gravar('esocial_eventos/e', { ...saida, situacao: 'aceito' })
    // A zeroed schedule with no end date would run on into the new contract. Closing it on the
    // last day of the old one, 20/10, clears the way.
    await gravar('escalas_zeradas/z', { inicio: '2026-09-01', fim: null })
    await expect(readmitir('2026-11-21', '8')).rejects.toThrow('escala zerada do contrato anterior sem dia de volta')
    await gravar('escalas_zeradas/z', { inicio: '2026-09-01', fim: '2026-10-20' })
    await readmitir('2026-11-21', '8')
    // The date and the matrícula would both do; what stops this one is that the previous call made
    // the ficha active again.
    await expect(readmitir('2026-12-21', '9')).rejects.toThrow('Só se readmite quem já saiu')
  })

  test('guarda o contrato que acabou, e o salário novo não mexe nos meses dele', async () => {
    // Holidays planned for January 2027 belonged to the old contract, so the readmission has to
    // cancel them.
    await gravar('ferias/f', { inicio: '2027-01-04', status: 'Programada' })
    await readmitir('2026-11-21', '8', { salarioCentavos: 250_000 })
    const readmitida = (await ler('funcionarios/saiu')) as unknown as Funcionario
    expect(readmitida).toMatchObject({
      status: 'Ativo',
      admissao: '2026-11-21',
      matricula: '8',
      desligamentoEm: '',
      rescisaoId: '',
      esocial: {},
      contratosAnteriores: [contrato],
    })
    // Asks for the salary on the last day of the old contract and on the first of the new one:
    // 200_000 and then 250_000 cents. Without the dated change, months already worked would be
    // recalculated with the new salary.
    const salarioEm = (dia: string) => valorNaData(readmitida, 'salarioCentavos', dia)
    expect(['2026-10-20', '2026-11-21'].map(salarioEm)).toEqual([200_000, 250_000])
    expect(await Promise.all(['ferias/f', 'escalas/antiga'].map(ler))).toMatchObject([
      { status: 'Cancelada' },
      { status: 'Inativo' },
    ])
  })

  test('o que se lançava todo mês no contrato que acabou não passa ao novo, e volta se a readmissão se desfizer', async () => {
    // By default an entry repeats each month from `competencia` on with no end; `ate` is the last
    // month in which it counts.
    const lancar = (id: string, competencia: string, resto: object = {}) =>
      gravar(`lancamentos_previa/${id}`, { competencia, situacao: 'ativo', recorrente: true, ate: null, ...resto })
    // Four positions in relation to the departure in 2026-10: with no end, with an end after it,
    // already ended before it, and starting in the month of the readmission.
    await lancar('gratificacao', '2026-03')
    await lancar('emprestimo', '2026-09', { ate: '2027-08' })
    await lancar('acabou', '2026-03', { ate: '2026-06' })
    await lancar('do-novo', '2026-11')
    const lancados = ['gratificacao', 'emprestimo', 'acabou', 'do-novo']
    const valemAte = () => Promise.all(lancados.map(async id => (await ler(`lancamentos_previa/${id}`))?.ate))
    const antes = await valemAte()
    await readmitir('2026-11-21', '8')
    // The first two are cut at 2026-10, the month of departure. The one that ended in 2026-06 is
    // not stretched, and the one starting in 2026-11 stays open.
    expect(await valemAte()).toEqual(['2026-10', '2026-10', '2026-06', null])
    await desfazer()
    // Undoing gives back the original ends, 2027-08 among them, so clearing `ate` would not be
    // enough: the earlier value has to be remembered.
    expect(await valemAte()).toEqual(antes)

    // Saiu também do contrato novo: desfeita a segunda readmissão, o que a primeira encerrou continua encerrado.
    await readmitir('2026-11-21', '8')
    // The second contract ends on 05/12/2026 and a third starts in January. Undoing goes back one
    // step, so the entries cut by the first readmission stay at 2026-10 and 'do-novo', which
    // belongs to the second contract, has no end.
    await servidor.banco.atualizar(`${RAIZ}/funcionarios/saiu`, { status: 'Desligado', desligamentoEm: '2026-12-05' })
    await readmitir('2027-01-02', '9')
    await desfazer()
    expect(await valemAte()).toEqual(['2026-10', '2026-10', '2026-06', null])
  })

  test('os descontos de todo mês da ficha também são do contrato que acabou', async () => {
    // 24 instalments from 2026-03 run until 2028-02, so a discount of zero in 2026-11 cannot come
    // from the loan having been paid off.
    const emprestimo = { descricao: 'Empréstimo', valorCentavos: 300_00, inicio: '2026-03', parcelas: 24 }
    await gravar('funcionarios/saiu', { ...ficha, salarioCentavos: 200_000, descontosRecorrentes: [emprestimo] })
    // Goes through the ficha as it stood in the contract of that month, as the old discount has to
    // remain visible for months already worked.
    const descontadoEm = async (mes: string) =>
      descontosDoMes(noContratoDoMes((await ler('funcionarios/saiu')) as unknown as Funcionario, mes), mes, 0, [])
        .totalCentavos
    await readmitir('2026-11-21', '8')
    // 300.00 in the last month of the old contract and nothing in the first of the new one.
    expect([await descontadoEm('2026-10'), await descontadoEm('2026-11')]).toEqual([300_00, 0])
    await desfazer()
    expect(await ler('funcionarios/saiu')).toMatchObject({ descontosRecorrentes: [emprestimo] })
  })

  test('o plano a que a pessoa aderiu acaba com o contrato, e o novo não o desconta sem ela aderir outra vez', async () => {
    // The person pays 100% of a plan worth 200.00, so the discount is either the full 20,000 cents
    // or zero, with no partial amount to interpret.
    const desconto = { modo: 'pct', pct: 100 } as const
    const saude = { id: 'plano', tipo: 'saude', desde: '2025-01', valorCentavos: 200_00, desconto } as const
    const perfis = [{ id: 'p', nome: 'P', outros: [saude] }] as unknown as PerfilBeneficio[]
    const adesao = { beneficioId: 'plano', tipo: 'saude', de: '2026-03', ate: null, autorizadoEm: '2026-03-02' }
    // The second enrolment starts in 2026-12, after the readmission, but was authorised under the
    // old contract. It must not come into force in the new one.
    const outrosBeneficios = [adesao, { ...adesao, de: '2026-12' }]
    await gravar('funcionarios/saiu', { ...ficha, salarioCentavos: 200_000, perfilBeneficioId: 'p', outrosBeneficios })
    // The plan's discount is the item that carries a beneficioId, and its absence counts as zero.
    // Warnings are compared too: an enrolment that ended with its contract should not be reported
    // as a problem.
    async function planoEm(mes: string) {
      const noMes = noContratoDoMes((await ler('funcionarios/saiu')) as unknown as Funcionario, mes)
      const { itens, avisos } = descontosDoMes(noMes, mes, 0, perfis)
      return { centavos: itens.find(({ beneficioId }) => beneficioId)?.valorCentavos ?? 0, avisos }
    }
    await readmitir('2026-11-21', '8')
    expect(await Promise.all(['2026-09', '2026-11', '2026-12'].map(planoEm))).toEqual([
      { centavos: 200_00, avisos: [] },
      { centavos: 0, avisos: [] },
      { centavos: 0, avisos: [] },
    ])
    await desfazer()
    expect(await ler('funcionarios/saiu')).toMatchObject({ outrosBeneficios })
  })

  test('a feita por engano se desfaz, até a pessoa trabalhar no contrato novo', async () => {
    const antes = await ler('funcionarios/saiu')
    await readmitir('2026-11-21', '8', { salarioCentavos: 250_000 })
    // One punch on the first day of the new contract is enough to refuse the undoing: the work
    // done would be left without a contract.
    await gravar('pontos/p', { data: '2026-11-21T10:00:00.000Z' })
    await expect(desfazer()).rejects.toThrow('já bateu o ponto')
    await servidor.banco.apagar(`${RAIZ}/pontos/p`)
    // Um colega acrescenta-lhe entretanto o filho.
    const dependentes = [{ nmDep: 'Rui' }]
    // The dotted path changes the dependants alone and leaves the rest of `esocial` as the
    // readmission left it.
    await servidor.banco.atualizar(`${RAIZ}/funcionarios/saiu`, { 'esocial.dependentes': dependentes })
    await desfazer()
    // The fixture was written without atualizadoEm, so the field is taken out before the whole
    // ficha is compared.
    const { atualizadoEm: _, ...depois } = (await ler('funcionarios/saiu'))!
    // dtOpcFGTS returns from the old contract while the dependants added in the meantime stay:
    // undoing restores what the readmission changed, and is not a copy of the old ficha laid over
    // the new one.
    expect(depois).toEqual({ ...antes, esocial: { dtOpcFGTS: '2024-03-10', dependentes } })
    await expect(desfazer()).rejects.toThrow('Não há readmissão')
  })
})

test('a ficha com desligamento confirmado não some numa junção', async () => {
  // The link on the ficha is enough to hold the merge; no settlement document is written here.
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/sai`, { rescisaoId: 'r' })
  const resposta = await chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'fica', sairId: 'sai' })
  expect(resposta).toMatchObject({ ok: false, bloqueios: [expect.stringContaining('desligamento confirmado')] })
  // The refusal comes before the first record changes owner.
  expect(await ler('ocorrencias/o')).toMatchObject({ funcionarioId: 'sai' })
})

test('duas fichas pagas na mesma folha só se juntam com o mês reaberto', async () => {
  const banco = servidor.banco.semGatilhos()
  await banco.gravar(`${RAIZ}/folhas_fechadas/2026-10__e`, { competencia: '2026-10', empresaId: 'e' })
  // Both lines point to the same closed payroll through registroId, which is how the merge can
  // tell that the person was paid twice in the same month.
  for (const funcionarioId of ['fica', 'sai'])
    await banco.gravar(`${RAIZ}/folhas_fechadas_linhas/${funcionarioId}-1`, { funcionarioId, registroId: '2026-10__e' })
  const juntar = () => chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'fica', sairId: 'sai' })
  expect(await juntar()).toMatchObject({ ok: false, bloqueios: [expect.stringContaining('fechada de 10/2026')] })
  // Reopening is marked by a date on the payroll; its lines stay where they are, and still the
  // merge is now accepted.
  await banco.atualizar(`${RAIZ}/folhas_fechadas/2026-10__e`, { reabertaEm: '2026-11-20T12:00:00Z' })
  expect(await juntar()).toMatchObject({ ok: true })
  // Payroll lines are not in the seed. Left behind, they would still belong to 'fica' and add to
  // the 'folha do mês (1)' that a later test expects.
  for (const id of ['fica-1', 'sai-1']) await banco.apagar(`${RAIZ}/folhas_fechadas_linhas/${id}`)
})

test('duas fichas no mesmo 13º completo só se juntam com ele reaberto; as da 1ª parcela somam-se', async () => {
  const banco = servidor.banco.semGatilhos()
  const decimo = { ano: 2026, empresaId: 'e', situacao: 'fechada' }
  // Both fichas are in both payments, and both are closed. The refusal names the complete 13th
  // salary, the 'anual' record.
  for (const parcela of ['primeira', 'anual']) {
    await banco.gravar(`${RAIZ}/decimos_fechados/2026_${parcela}_e`, { ...decimo, parcela })
    for (const funcionarioId of ['fica', 'sai'])
      await banco.gravar(`${RAIZ}/decimos_fechados_linhas/${funcionarioId}-${parcela}`, {
        ...{ funcionarioId, registroId: `2026_${parcela}_e` },
      })
  }
  const juntar = () => chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'fica', sairId: 'sai' })
  expect(await juntar()).toMatchObject({ ok: false, bloqueios: [expect.stringContaining('13º completo de 2026')] })
  // Just the 'anual' one is reopened. The first instalment stays closed with a line for each
  // ficha, and that does not prevent the merge.
  await banco.atualizar(`${RAIZ}/decimos_fechados/2026_anual_e`, { situacao: 'reaberta' })
  expect(await juntar()).toMatchObject({ ok: true })
  for (const { id } of await banco.buscar(`${RAIZ}/decimos_fechados_linhas`))
    await banco.apagar(`${RAIZ}/decimos_fechados_linhas/${id}`)
})

test('juntar leva o histórico e o que falta na ficha, e repetir não estraga', async () => {
  const pedido = { orgId: ORG, acao: 'juntar', manterId: 'fica', sairId: 'sai' } as const
  // The three records moved match the three seeded under 'sai': assignment, face and absence.
  expect(await chamar(rh)(pedido)).toEqual({ ok: true, bloqueios: [], movidos: 3 })
  expect(await ler('funcionarios/sai')).toBeNull()
  expect(await ler('funcionarios_quadro/sai')).toBeNull()
  const fica = await ler('funcionarios/fica')
  // The CPF and usaVR were missing and get filled in; the phone was there and is not replaced.
  // juntouFichas keeps the old id, through which late punches and stored files are still found.
  expect(fica).toMatchObject({ cpf: CPF, tel: '21 99999-0000', usaVR: true, juntouFichas: ['sai'] })
  expect(fica).not.toHaveProperty('anteriores')
  expect(await servidor.banco.ler(RESERVA)).toMatchObject({ ref: 'fica' })
  expect(await ler('ocorrencias/o')).toMatchObject({ funcionarioId: 'fica', status: 'Falta' })
  // Two active assignments for the same person would remain otherwise, so the one that came from
  // 'sai' is ended today.
  const encerrada = (await ler('escalas/b')) as unknown as Lotacao
  expect(diaEmQueFoiEncerrada(encerrada)).toBe(hoje())
  // O relógio chama a pessoa pelo nome da ficha que ficou.
  expect(await ler('biometria/b')).toMatchObject({ ativo: true, nome: 'Ana Lima' })
  // The second request finds no 'sai' and answers ok with nothing moved, so a call repeated after
  // a lost answer does no harm.
  expect(await chamar(rh)(pedido)).toEqual({ ok: true, bloqueios: [], movidos: 0 })
})

test('o que uma ficha completa na outra vale desde quando valia nela', async () => {
  const mudar = (campos: object) => servidor.banco.atualizar(`${RAIZ}/funcionarios/sai`, campos)
  // The first write holds since ever and the second from 01/12/2026, giving 'sai' two periods for
  // the merge to carry over. Copying the current values alone would lose the first.
  await mudar({ esocial: { categoria: '103' }, pensaoAlimenticiaCentavos: 50_000, valeDesde: SEMPRE })
  const agora = { 'esocial.categoria': '101', pensaoAlimenticiaCentavos: null }
  await mudar({ adicionalPericulosidade: true, ...agora, valeDesde: '2026-12-01' })
  await chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'fica', sairId: 'sai' })
  const fica = (await ler('funcionarios/fica')) as unknown as Funcionario
  const no = (dia: string) => {
    // A field with no value on that day is read as false or 0, which also covers the alimony that
    // the second write set to null.
    const { adicionalPericulosidade = false, esocial, pensaoAlimenticiaCentavos = 0 } = naData(fica, dia)
    return [adicionalPericulosidade, esocial?.categoria, pensaoAlimenticiaCentavos]
  }
  // The eve and the day of the change: all three values must switch between one and the other,
  // just as they did in 'sai'.
  expect(['2026-11-30', '2026-12-01'].map(no)).toEqual([
    [false, '103', 50_000],
    [true, '101', 0],
  ])
})

test.each([
  ['da ficha de um contrato que já acabou não passa ao da que fica', '2026-01-05', '2025-12'],
  ['da ficha repetida do mesmo contrato continua', '2024-03-01', null],
])('o que se lança todo mês, %s', async (_, admissao, ate) => {
  const recorrente = { funcionarioId: 'sai', competencia: '2024-03', situacao: 'ativo', recorrente: true, ate: null }
  await servidor.banco.gravar(`${RAIZ}/lancamentos_previa/emprestimo`, recorrente)
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/fica`, { admissao })
  const saiu = { admissao: '2024-03-01', desligamentoEm: '2025-02-10', status: 'Desligado' }
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/sai`, saiu)
  await chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'fica', sairId: 'sai' })
  expect(await ler('lancamentos_previa/emprestimo')).toMatchObject({ funcionarioId: 'fica', ate })
  // Not part of the seed, so it would still be there for the tests that follow.
  await servidor.banco.apagar(`${RAIZ}/lancamentos_previa/emprestimo`)
})

test('a batida importada enquanto se leem as fichas a juntar vai com as outras', async () => {
  const { buscar } = Banco.prototype
  let importada = false
  // Slips a punch in while the merge is still reading, at the moment it looks up the payroll
  // lines. Being 'importado', it is ignored by the trigger that hands late punches to the ficha
  // that stayed, so the merge itself has to pick it up.
  const espia = vi.spyOn(Banco.prototype, 'buscar').mockImplementation(async function (this: Banco, colecao, busca) {
    if (!importada && colecao.endsWith('/folhas_fechadas_linhas')) {
      // Set before the write, so that a second search of the same collection does not insert the
      // punch again.
      importada = true
      const batida = { funcionarioId: 'sai', tipo: 'Entrada', data: '2026-01-12T11:00:00.000Z', metodo: 'importado' }
      await servidor.banco.gravar(`${RAIZ}/pontos/imp_sai_1`, batida)
    }
    return buscar.call(this, colecao, busca)
  })
  // Runs even if an assertion fails; the patched method is on the prototype and would reach the
  // following tests.
  onTestFinished(() => espia.mockRestore())
  expect(await chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'fica', sairId: 'sai' })).toMatchObject({ ok: true })
  // The document's own id contains the ficha's, so the punch changes id as well as owner.
  expect(await ler('pontos/imp_fica_1')).toMatchObject({ funcionarioId: 'fica' })
  await servidor.banco.apagar(`${RAIZ}/pontos/imp_fica_1`)
})

test('juntar troca também o id que vai dentro de uma chave, e não o caminho de um arquivo', async () => {
  const { banco } = servidor
  // The path has 'sai' as a folder, but the stored file does not move in a merge: changing the
  // text would leave the record pointing to nothing.
  const caminho = `${RAIZ}/pessoal/documentos/sai/aso.pdf`
  await banco.gravar(`${RAIZ}/assinaturas/a`, { situacao: 'cancelado', pessoas: ['ficha:sai'] })
  await banco.gravar<string>(`${RAIZ}/esocial_eventos/S-1200_sai_2026-09`, {
    funcionarioId: 'sai',
    situacao: 'enviado',
  })
  // The second id starts with the same letters and belongs to someone else. Just a whole part
  // between separators may be replaced, or 'saiu' would turn into 'ficau'.
  await banco.gravar(`${RAIZ}/esocial_lotes/l`, { eventos: ['S-1200_sai_2026-09', 'S-1200_saiu_2026-09'] })
  await banco.gravar(`${RAIZ}/funcionarios_documentos/d`, { funcionarioId: 'sai', caminho })
  expect(await chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'fica', sairId: 'sai' })).toMatchObject({ ok: true })
  expect(await ler('assinaturas/a')).toMatchObject({ pessoas: ['ficha:fica'] })
  expect(await ler('esocial_eventos/S-1200_fica_2026-09')).toMatchObject({ funcionarioId: 'fica' })
  expect(await ler('esocial_lotes/l')).toMatchObject({ eventos: ['S-1200_fica_2026-09', 'S-1200_saiu_2026-09'] })
  expect(await ler('funcionarios_documentos/d')).toMatchObject({ funcionarioId: 'fica', caminho })
})

describe('a mesma pessoa cadastrada duas vezes, que viveu um dia com as duas fichas', () => {
  const DIA = '2026-11-20'
  const juntar = () => chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'fica', sairId: 'sai' })
  // A shift's id joins post, day and ficha, so the shifts of both fichas on one day end up with
  // the same id once the owner changes. A diária uses the same id as its shift.
  const doDia = (quem: string, dia = DIA) => `p_${dia}_${quem}`
  async function gravar(registros: Record<string, object>) {
    const lote = servidor.banco.lote()
    // Merges into what is there, so a test names just the fields it changes from the group's
    // setup. Waiting for the triggers lets the diárias exist before the next step.
    for (const [caminho, dados] of Object.entries(registros)) lote.mesclar(`${RAIZ}/${caminho}`, dados)
    await servidor.banco.escrever(lote)
    await servidor.gatilhos.esperar()
  }
  // Returns an entry to spread into `gravar`. A second shift for the same ficha needs another
  // date, or it would replace the first.
  const turno = (funcionarioId: string, campos: object, data = DIA) => ({
    [`turnos/${doDia(funcionarioId, data)}`]: { funcionarioId, data, postoId: 'p', funcao: 'Porteiro', ...campos },
  })
  const noPosto = { postoId: 'p', valeDesde: SEMPRE }
  // 'sai' worked as a freelancer from October and 'fica' is admitted on 01/12/2026, so the day
  // used in these tests, 20/11, comes before that admission. The table pays 160.00 for the post.
  beforeEach(() =>
    gravar({
      'funcionarios/sai': { vinculo: 'Freelancer' },
      'funcionarios/fica': { vinculo: 'CLT - Prazo Indeterminado', admissao: '2026-12-01' },
      'postos/p': { nome: 'Portaria' },
      'escalas/a': { ...noPosto, tipoJornada: '12x36', criadoEm: new Date('2026-12-01T12:00:00Z') },
      'escalas/b': { ...noPosto, tipoJornada: 'Freelancer', criadoEm: new Date('2026-10-01T12:00:00Z') },
      'extras_tabela/porteiro': { funcao: 'Porteiro', valorCentavos: 160_00 },
    }),
  )
  afterEach(async () => {
    // Deletes without triggers, so that removing a shift does not set derived records in motion
    // again.
    for (const colecao of ['turnos', 'extras', 'contracheques', 'documentos_publicados', 'papeis_respondidos'])
      for (const { id } of await servidor.banco.buscar(`${RAIZ}/${colecao}`))
        await servidor.banco.semGatilhos().apagar(`${RAIZ}/${colecao}/${id}`)
  })
  const extras = async () =>
    (await servidor.banco.buscar<Extra>(`${RAIZ}/extras`)).map(({ id, status, valorCentavos }) => [
      id,
      status,
      valorCentavos,
    ])

  test('fica um turno, o que se sabe dele e uma diária, pelo valor combinado, ainda que de antes da admissão', async () => {
    await gravar({
      ...turno('fica', { estado: 'publicado' }),
      ...turno('sai', { estado: 'confirmado', confirmadoTarde: false }),
      // A central marcou a presença numa ficha, e a outra só tinha dito que não ia.
      ...turno('fica', { estado: 'recusado' }, '2026-11-21'),
      ...turno('sai', { estado: 'publicado', presencaManual: '2026-11-21T12:00:00Z' }, '2026-11-21'),
    })
    // The table rises after the diárias were launched. Recalculating them in the merge would give
    // 200.00, so the 160.00 expected below proves that the agreed value was carried over.
    await gravar({ 'extras_tabela/porteiro': { valorCentavos: 200_00 } })
    expect(await juntar()).toMatchObject({ ok: true })
    await servidor.gatilhos.esperar()
    // Two shifts remain out of four, one per day. On the 20th the confirmation wins over the
    // merely published one; on the 21st the recorded presence is kept, although the other ficha
    // had refused.
    expect(await servidor.banco.buscar(`${RAIZ}/turnos`)).toMatchObject([
      { id: doDia('fica'), funcionarioId: 'fica', estado: 'confirmado', confirmadoTarde: false },
      { id: doDia('fica', '2026-11-21'), presencaManual: expect.anything() },
    ])
    expect(await extras()).toEqual([
      [doDia('fica'), 'a_pagar', 160_00],
      [doDia('fica', '2026-11-21'), 'a_pagar', 160_00],
    ])
  })

  test('a diária por pagar de quem, pela ficha que fica, já tinha saído segura a junção: em nome dela cancelava-se', async () => {
    const saiu = { status: 'Desligado', admissao: '2024-01-10', desligamentoEm: '2026-10-05' }
    // In 'fica' the contract ended on 05/10/2026, and the diária of 'sai' is from 20/11: under the
    // kept ficha it would fall on a day when the person had already left.
    await gravar({ 'funcionarios/fica': saiu, ...turno('sai', { estado: 'confirmado' }) })
    expect(await juntar()).toMatchObject({
      ok: false,
      bloqueios: [expect.stringContaining('na empresa em 20/11/2026')],
    })
    // Once sent for payment, the same diária no longer holds the merge and arrives with its status
    // and value unchanged.
    await gravar({ [`extras/${doDia('sai')}`]: { status: 'enviado' } })
    expect(await juntar()).toMatchObject({ ok: true })
    await servidor.gatilhos.esperar()
    expect(await extras()).toEqual([[doDia('fica'), 'enviado', 160_00]])
  })

  test('a diária que o servidor lança pelas batidas, a meio da junção, não toma o lugar da combinada', async () => {
    // Both are freelancers here, so the server can also launch a diária for 'fica' from the
    // punches, which is the rival this test needs.
    await gravar({ 'funcionarios/fica': { vinculo: 'Freelancer', admissao: '', valeDesde: SEMPRE } })
    const horario = '07:00–19:00'
    await gravar({
      'pontos/dela': { funcionarioId: 'sai', postoId: 'p', tipo: 'Entrada', data: `${DIA}T10:02:00.000Z` },
      ...turno('fica', { estado: 'publicado', horario }),
      ...turno('sai', { estado: 'confirmado', horario }),
    })
    // With the table at 200.00, a diária launched in the middle of the merge would differ from the
    // agreed 160.00, and the value tells which of the two survived.
    await gravar({ 'extras_tabela/porteiro': { valorCentavos: 200_00 } })
    const { transacao } = Banco.prototype
    const espia = vi.spyOn(Banco.prototype, 'transacao').mockImplementation(async function (this: Banco, ...pedido) {
      // Recognises the merge's transaction by a name in the text of its callback. That name has to
      // remain there for the pause to happen at this point.
      if (String(pedido[0]).includes('faltasFalsas')) {
        // Restored before waiting, so that the transactions opened by the triggers go through the
        // real method.
        espia.mockRestore()
        // Lets the triggers finish what the records already moved have set off, before the merge
        // goes on to this transaction.
        await servidor.gatilhos.esperar()
      }
      return transacao.apply(this, pedido)
    } as typeof transacao)
    onTestFinished(() => espia.mockRestore())
    expect(await juntar()).toMatchObject({ ok: true })
    await servidor.gatilhos.esperar()
    expect(await extras()).toEqual([[doDia('fica'), 'a_pagar', 160_00]])
    // Punches are outside what afterEach clears.
    await servidor.banco.semGatilhos().apagar(`${RAIZ}/pontos/dela`)
  })

  test('a falta que a central lançou numa ficha, a quem batia o ponto com a outra, cai; a do dia em que não veio fica', async () => {
    // Builds both halves of an absence declared by the control room: the occurrence, and the
    // refused shift that points to it through faltaId. The merge needs this link to reopen the
    // shift when the absence falls.
    const falta = (id: string, funcionarioId: string, data: string) => ({
      [`ocorrencias/${id}`]: { funcionarioId, data, postoId: 'p', status: 'Falta' },
      ...turno(
        funcionarioId,
        { estado: 'recusado', respondidoPelaCentral: true, faltaId: id, horario: '07:00–19:00' },
        data,
      ),
    })
    // On the 7th the absence is on one ficha and the punch on the other, so the person did come.
    // On the 8th there is no punch in either, and the absence is real.
    await gravar({
      ...falta('falsa', 'fica', '2026-12-07'),
      ...turno('sai', { estado: 'publicado', horario: '07:00–19:00' }, '2026-12-07'),
      'pontos/dela': { funcionarioId: 'sai', postoId: 'p', tipo: 'Entrada', data: '2026-12-07T10:02:00.000Z' },
      ...falta('verdadeira', 'sai', '2026-12-08'),
      ...turno('fica', { estado: 'publicado', horario: '07:00–19:00' }, '2026-12-08'),
    })
    expect(await juntar()).toMatchObject({ ok: true })
    expect([await ler('ocorrencias/falsa'), await ler('ocorrencias/verdadeira')]).toMatchObject([
      null,
      { funcionarioId: 'fica' },
    ])
    const estados = await Promise.all(['07', '08'].map(dia => ler(`turnos/${doDia('fica', `2026-12-${dia}`)}`)))
    // With the absence gone, the shift of the 7th is published again. That of the 8th stays
    // refused, even though the kept ficha had it as published.
    expect(estados).toMatchObject([{ estado: 'publicado' }, { estado: 'recusado' }])
    for (const caminho of ['ocorrencias/verdadeira', 'pontos/dela'])
      await servidor.banco.semGatilhos().apagar(`${RAIZ}/${caminho}`)
  })

  test('os turnos por vir que só a lotação encerrada esperava saem com ela, ou chamariam a pessoa nas folgas', async () => {
    const [amanha, depois] = [somarDias(hoje(), 1), somarDias(hoje(), 2)]
    // 12x36 counted from tomorrow means work tomorrow and rest the day after. 'sai' has shifts on
    // both days, and the second one was expected by the ending assignment alone.
    const dozePorTrintaESeis = { tipoJornada: '12x36', diaBase: amanha, horaEntrada: '07:00', horaSaida: '19:00' }
    await gravar({ 'escalas/a': dozePorTrintaESeis, 'escalas/b': { horaEntrada: '07:00', horaSaida: '19:00' } })
    for (const data of [amanha, depois])
      await gravar(turno('sai', { estado: 'publicado', horario: '07:00–19:00' }, data))
    expect(await juntar()).toMatchObject({ ok: true })
    await servidor.gatilhos.esperar()
    // Tomorrow's shift stays, now under 'fica', because the remaining assignment expects it too;
    // the one on the day off is gone.
    expect((await servidor.banco.buscar(`${RAIZ}/turnos`)).map(({ id }) => id)).toEqual([doDia('fica', amanha)])
  })

  test('das duas diárias do mesmo dia cai a que se ia pagar; a que já foi para pagamento segura a ficha, e diz-se o dia', async () => {
    await gravar({ 'funcionarios/fica': { vinculo: 'Freelancer', admissao: '', valeDesde: SEMPRE } })
    await gravar({ ...turno('fica', { estado: 'confirmado' }), ...turno('sai', { estado: 'confirmado' }) })
    // Both diárias are from the same day, but that of 'sai' has already gone for payment and can
    // no longer be dropped.
    await gravar({ [`extras/${doDia('sai')}`]: { status: 'enviado' } })
    expect(await juntar()).toEqual({
      ok: false,
      bloqueios: [
        'As duas fichas têm a diária de 20/11/2026, e a da que sairia já foi para pagamento: não se juntam. Desligue a que sobra: o histórico dela fica.',
      ],
      movidos: 0,
    })
    // In the opposite direction the one to drop is still unpaid, so the same pair merges, and the
    // diária already sent keeps its place.
    const aoContrario = await chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'sai', sairId: 'fica' })
    expect(aoContrario).toMatchObject({ ok: true })
    await servidor.gatilhos.esperar()
    expect(await extras()).toEqual([[doDia('sai'), 'enviado', 160_00]])
  })

  test('os papéis da ficha que fica continuam no lugar, e os da outra guardam-se com a resposta', async () => {
    // Both ids end in the ficha's id, so after the change of owner the two payslips would claim
    // the same place, and so would the two time sheets.
    const papel = (funcionarioId: string, ciencia: object | null) => ({
      [`contracheques/e_2026-10_mensal_${funcionarioId}`]: {
        funcionarioId,
        empresaId: 'e',
        hash: `c-${funcionarioId}-0123456789`,
      },
      [`documentos_publicados/espelho_e_2026-10_${funcionarioId}`]: {
        funcionarioId,
        empresaId: 'e',
        tipo: 'espelho',
        html: `Espelho de ${funcionarioId}`,
        hash: `d-${funcionarioId}-0123456789`,
        ciencia,
      },
    })
    const ciencia = { resposta: 'concordo', em: '2026-11-03T11:12:00Z' }
    await gravar({ ...papel('fica', null), ...papel('sai', ciencia) })
    expect(await juntar()).toMatchObject({ ok: true })
    expect(await ler('documentos_publicados/espelho_e_2026-10_fica')).toMatchObject({ html: 'Espelho de fica' })
    // The displaced papers go to papeis_respondidos under the id they would have had plus the
    // first 12 characters of their hash: 'c-sai-0123456789' gives 'c-sai-012345'. This keeps them
    // from clashing with the paper in place, and the reply remains next to the very text it was
    // given to.
    expect(await servidor.banco.buscar(`${RAIZ}/papeis_respondidos`)).toMatchObject([
      { id: 'e_2026-10_mensal_fica_c-sai-012345', colecao: 'contracheques', funcionarioId: 'fica' },
      {
        id: 'espelho_e_2026-10_fica_d-sai-012345',
        colecao: 'documentos_publicados',
        documentoId: 'espelho_e_2026-10_fica',
        funcionarioId: 'fica',
        html: 'Espelho de sai',
        ciencia,
      },
    ])
    // O Financeiro lê os contracheques, e não os espelhos.
    const { banco } = await entrarNoTeste(servidor, 'Financeiro')
    const guardados = colecaoPorCaminho(banco, RAIZ, 'papeis_respondidos')
    // A query without a filter could return time sheets, so it is refused as a whole. Restricted
    // to payslips, the same collection can be read.
    await expect(lerConsulta(consulta(guardados))).rejects.toMatchObject({ code: 'permission-denied' })
    expect((await lerConsulta(consulta(guardados, onde('colecao', '==', 'contracheques')))).docs).toHaveLength(1)
  })

  test('o que já se disse ao governo das duas no mesmo mês não se junta, e a recusa diz o que fazer', async () => {
    const evento = (funcionarioId: string) => `esocial_eventos/S-1200_${funcionarioId}_2026-08`
    // Accepted events of the same type and month: with the owner changed, both would have the id
    // S-1200_fica_2026-08.
    for (const funcionarioId of ['fica', 'sai'])
      await servidor.banco
        .semGatilhos()
        .gravar(`${RAIZ}/${evento(funcionarioId)}`, { funcionarioId, situacao: 'aceito' })
    expect(await juntar()).toMatchObject({
      ok: false,
      bloqueios: [
        'As duas fichas têm evento do eSocial (1) do mesmo mês, e não se juntam. Desligue a que sobra: o histórico dela fica.',
      ],
    })
    for (const funcionarioId of ['fica', 'sai'])
      await servidor.banco.semGatilhos().apagar(`${RAIZ}/${evento(funcionarioId)}`)
  })
})

test('duas junções cruzadas ao mesmo tempo deixam uma ficha, com o histórico das duas', async () => {
  await servidor.banco.gravar(`${RAIZ}/ocorrencias/p`, { funcionarioId: 'fica', data: '2024-03-02', status: 'Falta' })
  const juntar = (manterId: string, sairId: string) => chamar(rh)({ orgId: ORG, acao: 'juntar', manterId, sairId })
  // The server puts the three in a queue, in an order that is not fixed. allSettled is used
  // because a request may fail once its ficha is gone, and that is an acceptable outcome here.
  await Promise.allSettled([juntar('fica', 'sai'), juntar('sai', 'fica'), juntar('fica', 'sai')])
  const restam = (await Promise.all(['fica', 'sai'].map(id => ler(`funcionarios/${id}`)))).filter(ficha => ficha)
  // Without the queue, each merge could delete the ficha that the other was keeping. The test
  // accepts either one as survivor, as long as both absences belong to it.
  expect(restam).toHaveLength(1)
  for (const falta of ['o', 'p']) expect((await ler(`ocorrencias/${falta}`))?.funcionarioId).toBe(restam[0]!.id)
})

test('as duas fichas terem tamanhos de uniforme não impede juntar: os da que sai só completam os da outra', async () => {
  // An empty size counts as missing: the shoe is filled with 41 and the glove, absent, with 9,
  // while the shirt stays M and not G.
  await servidor.banco.gravar(`${RAIZ}/almox_pessoas/fica`, { camisa: 'M', calcado: '' })
  await servidor.banco.gravar(`${RAIZ}/almox_pessoas/sai`, { camisa: 'G', calcado: '41', luva: '9' })
  expect(await chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'fica', sairId: 'sai' })).toMatchObject({ ok: true })
  expect([await ler('almox_pessoas/fica'), await ler('almox_pessoas/sai')]).toMatchObject([
    { camisa: 'M', calcado: '41', luva: '9' },
    null,
  ])
})

test('juntar leva o acesso ao portal; de dois, fica o da ficha que continua', async () => {
  const acesso = (id: string) =>
    servidor.banco.gravar(`${RAIZ}/portal_pessoas/${id}`, { funcionarioId: id, ativo: true })
  const juntar = () => chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'fica', sairId: 'sai' })
  const primeira = await contaDoPortal('sai')
  await acesso('sai')
  const { email } = (await servidor.contas.ler(primeira))!
  // Opens a session before the merge, to see afterwards what becomes of it.
  const { renovacao } = await servidor.contas.entrar(email!, 'senha-dela', 'teste')
  expect(await juntar()).toMatchObject({ ok: true })
  expect(await ler('portal_pessoas/fica')).toMatchObject({ funcionarioId: 'fica', ativo: true })
  // The same account now points to 'fica' and remains active, but the session opened earlier
  // cannot be renewed: the person has to sign in again.
  expect(await servidor.contas.ler(primeira)).toMatchObject({ marcas: { funcionarioId: 'fica' }, desativada: false })
  await expect(servidor.contas.renovar(renovacao)).rejects.toMatchObject({ code: 'auth/user-token-expired' })

  // 'sai' is created again with two accounts, one of them without a portal record. 'fica' has
  // access by now, so this time there is nothing to carry over.
  await servidor.banco.gravar(`${RAIZ}/funcionarios/sai`, { nome: 'Ana L.' })
  const segunda = await contaDoPortal('sai')
  const semAcesso = await contaDoPortal('sai')
  await acesso('sai')
  expect(await juntar()).toMatchObject({ ok: true })
  expect(await ler('portal_pessoas/sai')).toBeNull()
  // Both are disabled, including the one without a portal record, which can be found just by its
  // marks.
  for (const uid of [segunda, semAcesso]) expect(await servidor.contas.ler(uid)).toMatchObject({ desativada: true })
  expect(await servidor.contas.ler(primeira)).toMatchObject({ desativada: false })
})

test('juntada duas vezes, a batida numerada entra nas contas de quem fica com o hash a conferir, e não se apaga', async () => {
  const batida = { funcionarioId: 'sai', nsr: 7, tipo: 'Entrada', data: '2026-01-12T11:00:37.000Z' } as const
  // The hash is calculated over the punch while it belongs to 'sai'. After two changes of owner,
  // the calculation made from the stored punch still has to give the stored hash.
  await servidor.banco.gravar(`${RAIZ}/pontos/n`, { ...batida, hash: await hashDaBatida(textoDoHash(batida)) })
  await servidor.banco.gravar(`${RAIZ}/funcionarios/ultima`, { nome: 'Ana L.' })
  await chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'fica', sairId: 'sai' })
  await chamar(rh)({ orgId: ORG, acao: 'juntar', manterId: 'ultima', sairId: 'fica' })
  const juntada = (await servidor.banco.ler<Ponto>(`${RAIZ}/pontos/n`))!
  expect(await hashDaBatida(textoDoHash(juntada))).toBe(juntada.hash)
  // The monthly summary follows the punch to the last ficha, and the one of the first is not left
  // behind.
  expect(await ler('pontos_do_mes/ultima_2026-01')).toMatchObject({ batidas: [{ id: 'n' }] })
  expect(await ler('pontos_do_mes/sai_2026-01')).toBeNull()

  // A punch that arrives late under 'sai', which has been gone for two merges: the trigger has to
  // follow the chain from 'sai' to 'fica' and on to 'ultima'.
  const atrasada = { ...batida, nsr: 8, tipo: 'Saída', data: '2026-01-12T20:00:00.000Z' } as const
  await servidor.banco.gravar(`${RAIZ}/pontos/m`, { ...atrasada, hash: await hashDaBatida(textoDoHash(atrasada)) })
  await servidor.gatilhos.esperar()
  const recebida = (await servidor.banco.ler<Ponto>(`${RAIZ}/pontos/m`))!
  expect(recebida.funcionarioId).toBe('ultima')
  expect(await hashDaBatida(textoDoHash(recebida))).toBe(recebida.hash)

  const apagar = await chamar(admin)({ orgId: ORG, acao: 'apagarTudo', fichaId: 'ultima', motivo: 'pedido da pessoa' })
  // The two punches, the moved one and the late one, now hold the ficha: time records are kept
  // even when a full deletion is asked for.
  expect(apagar).toMatchObject({ ok: false, bloqueios: [expect.stringContaining('batida de ponto (2)')] })
})

test('apagar tudo é de administrador, e não apaga o que a lei manda guardar', async () => {
  const pedido = { orgId: ORG, acao: 'apagarTudo', fichaId: 'sai', motivo: 'pedido da pessoa' } as const
  await expect(chamar(rh)(pedido)).rejects.toMatchObject({ code: 'permission-denied' })
  // The file is not mentioned in any record; it is found because a part of its path is the ficha's
  // id.
  await servidor.arquivos.guardar({ caminho: `${RAIZ}/pessoal/declaracoes/sai/a.txt`, bytes: new Uint8Array([1]) })
  const conta = await contaDoPortal('sai')
  // The three deleted are the seeded assignment, face and absence. The ficha itself is not in the
  // count.
  expect(await chamar(admin)(pedido)).toEqual({ ok: true, bloqueios: [], apagados: 3, esvaziados: 0, mencoes: 0 })
  // There is no profile for this account, so it was found by its funcionarioId mark.
  expect(await servidor.contas.ler(conta)).toBeNull()
  expect([await ler('funcionarios/sai'), await ler('ocorrencias/o'), await servidor.banco.ler(RESERVA)]).toEqual([
    null,
    null,
    null,
  ])
  await expect(servidor.arquivos.ler(`${RAIZ}/pessoal/declaracoes/sai/a.txt`)).rejects.toThrow('não existe')

  // The profile does not say `ativo`, and what is not explicitly false counts as access still
  // open.
  await servidor.banco.gravar(`${RAIZ}/usuarios/u`, { nome: 'Ana', funcionarioId: 'fica', role: 'Colaborador' })
  await servidor.banco.gravar(`${RAIZ}/folhas_fechadas_linhas/l`, { funcionarioId: 'fica' })
  const signatarios = [{ id: 'p1', papel: 'assinar', funcionarioId: 'fica' }]
  await servidor.banco.gravar(`${RAIZ}/assinaturas/espera`, { situacao: 'em_curso', signatarios })
  const recusa = await chamar(admin)({ ...pedido, fichaId: 'fica' })
  // Three independent reasons, in the order the server gathers them: what the law keeps, access
  // still open, and what awaits the person's signature. They come in one answer, so they can all
  // be dealt with before trying again.
  const motivos = ['folha do mês (1)', 'acesso', 'à espera da assinatura']
  expect(recusa).toMatchObject({ ok: false, bloqueios: motivos.map(motivo => expect.stringContaining(motivo)) })
  expect(await ler('escalas/a')).not.toBeNull()
})

test.each([
  ['apagada', { acao: 'apagarTudo', fichaId: 'sai', motivo: 'pedido da pessoa' }],
  ['juntada', { acao: 'juntar', manterId: 'fica', sairId: 'sai' }],
] as const)('o CPF que outra ficha também tem, e reservou, continua dela depois de esta ser %s', async (_, pedido) => {
  // 'sai' still carries the same CPF, but the reservation now names another ficha. Releasing or
  // moving a key has to respect its `ref`, or the number would be free for a third registration.
  await servidor.banco.gravar(RESERVA, { ref: 'outra' })
  expect(await chamar(admin)({ orgId: ORG, ...pedido })).toMatchObject({ ok: true })
  expect(await servidor.banco.ler(RESERVA)).toMatchObject({ ref: 'outra' })
})

test('com o acesso tirado, apagar tudo leva também a conta da pessoa e a conversa dela com a central', async () => {
  const uid = servidor.uids.Colaborador
  const perfil = `${RAIZ}/usuarios/${uid}`
  const pedido = { orgId: ORG, acao: 'apagarTudo', fichaId: 'sai', motivo: 'pedido da pessoa' } as const
  // The profile's id is the account's uid, and linking it to 'sai' is what leads from the ficha to
  // what is kept under the account.
  await servidor.banco.atualizar(perfil, { funcionarioId: 'sai' })
  const dito = { texto: 'Cheguei', origem: 'campo', deNome: 'Ana', em: '2026-11-30T12:00:00.000Z', lidaEm: null }
  await servidor.banco.gravar(`${RAIZ}/mensagens/dela`, { ...dito, threadUid: uid })
  // A conversation under another account, to show that the deletion goes by threadUid and not by
  // the name, which is the same in both.
  await servidor.banco.gravar(`${RAIZ}/mensagens/alheia`, { ...dito, threadUid: 'outra' })
  await servidor.banco.gravar(`${RAIZ}/equipe_localizacoes/${uid}`, { uid, nome: 'Ana', lat: -22.9, lng: -43.2 })
  await servidor.banco.gravar(`${RAIZ}/frota_condutores/${uid}`, { nome: 'Ana', numero: '97476119688' })
  // While the profile is active the request is refused; access has to be removed first, as the
  // update below does.
  expect(await chamar(admin)(pedido)).toMatchObject({ ok: false, bloqueios: [expect.stringContaining('acesso')] })

  await servidor.banco.atualizar(perfil, { ativo: false })
  expect(await chamar(admin)(pedido)).toMatchObject({ ok: true })
  // mensagens_conversas is not written by this test: it derives from the messages, so its removal
  // is awaited.
  await servidor.gatilhos.esperar()
  // The shared Colaborador account ends here, so a test placed after this one cannot sign in with
  // it.
  expect(await servidor.contas.ler(uid)).toBeNull()
  const dela = [`usuarios/${uid}`, 'mensagens/dela', `mensagens_conversas/${uid}`, `equipe_localizacoes/${uid}`]
  expect(await Promise.all([...dela, `frota_condutores/${uid}`].map(ler))).toEqual([null, null, null, null, null])
  expect(await ler('mensagens/alheia')).not.toBeNull()
})

test('o que ela fez na rua fica, sem o nome nem a assinatura dela; o dos colegas no mesmo registro, e o condutor de uma multa, também', async () => {
  const { banco } = servidor
  const dela = 'conta-da-ana'
  const ana = { uid: dela, nome: 'Ana Lima' }
  // The records lead to the person in different ways: by the account's uid, by the ficha's id, or
  // just through another record, as the round's photo does by execucaoId and the signatures by
  // having the inspection's id. Colleagues appear beside the person in some of them, to show that
  // their data stays.
  const gravados = {
    [`usuarios/${dela}`]: { nome: 'Ana Lima', funcionarioId: 'sai', role: 'Colaborador', ativo: false },
    'rondas_execucoes/r': {
      rondaId: 'ronda',
      funcionarioId: 'sai',
      funcionarioNome: 'Ana Lima',
      trilha: [{ lat: 1 }],
      justificativasBase: [{ texto: 'Fui ao portão', por: 'Ana Lima' }],
    },
    'rondas_fotos/f': { execucaoId: 'r', guardaNome: 'Ana Lima', porUid: 'telefone-do-posto' },
    'rondas_fotos/outra': { execucaoId: 'x', guardaNome: 'Caio', porUid: 'telefone-do-posto' },
    'checklists_execucoes/c': { funcionarioUid: dela, funcionarioNome: 'Ana Lima', assinatura: { nome: 'Ana Lima' } },
    'checklists_assinaturas/c': { dataUrl: 'data:image/png;base64,AA' },
    'vistorias/v1': { motoristaUid: dela, motoristaNome: 'Ana Lima', aprovadorUid: 'caio', aprovadorNome: 'Caio' },
    'vistorias/v2': {
      motoristaUid: 'caio',
      motoristaNome: 'Caio',
      aprovadorUid: dela,
      aprovadorNome: 'Ana Lima',
      comparadaCom: { id: 'v1', motoristaNome: 'Ana Lima', km: 7 },
    },
    // No telefone do posto, só a ficha diz que foi ela.
    'vistorias/v3': { motoristaUid: 'telefone-do-posto', funcionarioId: 'sai', motoristaNome: 'Ana Lima', km: 9 },
    'frota_assinaturas/v3': { motorista: 'data:ana' },
    'veiculos/v': { placa: 'ABC1D23', ultimaVistoria: { id: 'v3', motoristaNome: 'Ana Lima' } },
    'checklists_execucoes/p': {
      funcionarioUid: 'telefone-do-posto',
      funcionarioId: 'sai',
      funcionarioNome: 'Ana Lima',
    },
    'frota_assinaturas/v1': { motorista: 'data:ana', aprovador: 'data:caio' },
    'frota_assinaturas/v2': { motorista: 'data:caio', aprovador: 'data:ana' },
    'abastecimentos/a': { motoristaUid: dela, motoristaNome: 'Ana Lima', litros: 40 },
    'frota_multas/m': { condutor: ana },
  }
  const caminhos = Object.keys(gravados)
  const lote = banco.lote()
  for (const [caminho, dados] of Object.entries(gravados)) lote.gravar(`${RAIZ}/${caminho}`, dados)
  await banco.escrever(lote)

  expect(await chamar(admin)({ orgId: ORG, acao: 'apagarTudo', fichaId: 'sai', motivo: 'pedido' })).toMatchObject({
    ok: true,
  })
  const ficou = Object.fromEntries(await Promise.all(caminhos.map(async caminho => [caminho, await ler(caminho)])))
  // The fine is set apart because its driver must still be named; it would make the text search
  // below fail.
  const { 'frota_multas/m': multa, ...semMulta } = ficou
  expect(multa).toMatchObject({ condutor: ana })
  // Searching the serialised text finds the name or a signature at any depth, even in a field that
  // the test did not think of listing.
  expect(JSON.stringify(semMulta)).not.toMatch(/Ana Lima|data:ana|data:image/)
  // What must survive: the route, the text of the justification, kilometres and litres, and the
  // colleagues' names and signatures. The comparison inside v2 loses the name but keeps its 7 km.
  expect(semMulta).toMatchObject({
    'rondas_execucoes/r': { trilha: [{ lat: 1 }], justificativasBase: [{ texto: 'Fui ao portão' }] },
    'rondas_fotos/outra': { guardaNome: 'Caio' },
    'vistorias/v1': { aprovadorNome: 'Caio' },
    'vistorias/v2': { motoristaNome: 'Caio', comparadaCom: { km: 7 } },
    'vistorias/v3': { km: 9 },
    'checklists_execucoes/p': { funcionarioUid: 'telefone-do-posto' },
    'frota_assinaturas/v1': { aprovador: 'data:caio' },
    'frota_assinaturas/v2': { motorista: 'data:caio' },
    'abastecimentos/a': { litros: 40 },
  })
})

test('apagada a pessoa, a trilha diz quem mexeu e não o que se escreveu, e os envios já não dizem a quem foram', async () => {
  const { banco } = servidor
  const mudancas = [{ campo: 'CPF', antes: '—', depois: CPF }]
  // Written with a capital letter, while the messages were sent to the lowercase address: the
  // match cannot depend on case.
  await banco.atualizar(`${RAIZ}/funcionarios/sai`, { email: 'Ana@x.com.br' })
  await banco.gravar(`${RAIZ}/funcionarios/outra`, { nome: 'Bia', tel: '21 98888-0000', email: 'rh@x.com.br' })
  // The same changes are logged for both people, so whatever differs afterwards comes from
  // funcionarioId.
  for (const funcionarioId of ['sai', 'outra'])
    await banco.gravar(`${RAIZ}/logs/de-${funcionarioId}`, { quemNome: 'RH', funcionarioId, mudancas })
  await banco.gravar(`${RAIZ}/emails_enviados/um`, { para: 'ana@x.com.br', assunto: 'Contracheque de Ana' })
  // Two recipients: one address leaves and the other stays with the subject. In the message sent
  // to the person alone, the subject goes too, since it carries the name.
  await banco.gravar(`${RAIZ}/emails_enviados/dois`, { para: 'rh@x.com.br, ana@x.com.br', assunto: 'Resumo' })
  const mensagem = { estado: 'pendente', nomeContato: 'Ana', telefone: '552122220000' }
  await banco.gravar(`${RAIZ}/wa_fila/dela`, { ...mensagem, chave: chaveDaConversa('21 2222-0000') })
  // Name and phone are the same in both messages, and only the conversation key differs, so it is
  // the key that decides whose message it is.
  await banco.gravar(`${RAIZ}/wa_fila/alheia`, { ...mensagem, chave: chaveDaConversa('21 98888-0000') })

  await chamar(admin)({ orgId: ORG, acao: 'apagarTudo', fichaId: 'sai', motivo: 'pedido da pessoa' })
  expect([await ler('logs/de-sai'), await ler('logs/de-outra')]).toMatchObject([
    { quemNome: 'RH', mudancas: [] },
    { mudancas },
  ])
  expect([await ler('emails_enviados/um'), await ler('emails_enviados/dois')]).toMatchObject([
    { para: '', assunto: 'Pessoa apagada do cadastro' },
    { para: 'rh@x.com.br', assunto: 'Resumo' },
  ])
  // The pending message is also cancelled: emptied but still pending, it would remain waiting to
  // be sent.
  expect([await ler('wa_fila/dela'), await ler('wa_fila/alheia')]).toMatchObject([
    { estado: 'cancelado', nomeContato: '', telefone: '', chave: '' },
    { estado: 'pendente', nomeContato: 'Ana' },
  ])
})

test('apagar a pessoa apaga também o que a implantação guardou dela, e só dela', async () => {
  const { banco } = servidor
  const item = (_id: string, nome: string, cpf: string) => ({ _id, valores: { nome, cpf, salario: 200_000 } })
  // The first item has the CPF of 'sai', without punctuation; the second is somebody else.
  const itens = [item('i1', 'Ana Lima', '52998224725'), item('i2', 'Caio', '11144477735')]
  const resposta = caminhoDaResposta(ORG, 'funcionarios')
  await banco.gravar(resposta, { orgId: ORG, versao: 1, valor: { forma: 'lista', itens } })
  const aplicacao = (_id: string) => `${APLICACOES_DA_IMPLANTACAO}/${ORG}_funcionarios_${_id}`
  // Each application record ties an answered item to the ficha it created: i1 to 'sai' and i2 to
  // another one.
  for (const [_id, registroId] of Object.entries({ i1: 'sai', i2: 'outra' }))
    await banco.gravar(aplicacao(_id), { orgId: ORG, perguntaId: 'funcionarios', item: _id, registroId, itens: [] })

  await chamar(admin)({ orgId: ORG, acao: 'apagarTudo', fichaId: 'sai', motivo: 'pedido da pessoa' })
  // The answer remains with the other person's item, and its version goes from 1 to 2, as with any
  // other change to it.
  expect(await banco.ler(resposta)).toMatchObject({ versao: 2, valor: { itens: [itens[1]] } })
  expect([await banco.ler(aplicacao('i1')), await banco.ler(aplicacao('i2'))]).toEqual([null, expect.anything()])
})

test('o que o Gestor disse da pessoa não segura a ficha dela, e sai com ela', async () => {
  const { banco } = servidor
  // The key begins with the ficha's id. The two texts name the same person, so they can be told
  // apart by the key and not by the name.
  const item = (id: string, texto: string) => ({ chave: `${id}/2027-01-10`, texto })
  const delas = [item('sai', 'ANA LIMA: exame vencido.'), item('fica', 'Ana Lima: exame vencido.')]
  // The sentence quotes the first item, so removing that item means rewriting the sentence as
  // well.
  const cobranca = (itens: typeof delas) => ({ itens, frase: `Exames: ${itens[0]!.texto}`, situacao: 'aberta' })
  const linha = {
    itens: delas.map(({ texto }) => texto),
    chaves: delas.map(({ chave }) => chave),
    responsaveis: ['Rui'],
  }
  await banco.gravar(`${RAIZ}/gestor_cobrancas/duas`, cobranca(delas))
  await banco.gravar(`${RAIZ}/gestor_cobrancas/dela`, cobranca(delas.slice(0, 1)))
  await banco.gravar(`${RAIZ}/gestor_relatorios/r`, { linhas: [linha] })
  await banco.apagar(`${RAIZ}/ocorrencias/o`)

  // This goes through the deletion without history, showing that the cleaning of other areas is
  // not reserved for the full deletion.
  expect(await chamar(rh)({ orgId: ORG, acao: 'excluir', fichaId: 'sai' })).toMatchObject({
    historico: { temHistorico: false },
  })
  const fica = delas[1]!
  expect(await ler('gestor_cobrancas/duas')).toMatchObject({ itens: [fica], frase: `Exames: ${fica.texto}` })
  // With its one item gone there is nothing left to demand, so the whole record is deleted instead
  // of staying empty.
  expect(await ler('gestor_cobrancas/dela')).toBeNull()
  expect(await ler('gestor_relatorios/r')).toMatchObject({
    linhas: [{ itens: [fica.texto], chaves: [fica.chave], responsaveis: ['Rui'] }],
  })
})

// The function compares the org in the request with the caller's before it looks for any ficha, so
// the refusal does not reveal whether 'sai' exists there.
test('ninguém pede pela ficha de outro ambiente', () =>
  expect(chamar(rh)({ orgId: 'beta', acao: 'historico', fichaId: 'sai' })).rejects.toMatchObject({
    code: 'permission-denied',
  }))
