/*
 * Checks that establishments sharing one CNPJ root close their eSocial month together, and when a
 * branch has to be waited for. The setup writes three companies, their accepted rubrics and two
 * employees before any test runs. Requests go through pedirAoEsocial, while documents are seeded
 * and read directly in the database. The tests share that database and run in order: later ones
 * rely on the payrolls closed by the first and undo settings left by the one before.
 */
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { resultadoDeTeste } from '@/folha/calculo/paraTestes'
import { DECIMO_COM_LINHAS, totaisDoDecimo } from '@/folha/decimo/decimoFechado'
import { FOLHA_COM_LINHAS, type FolhaFechada } from '@/folha/folhaFechada'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { CARGOS_COM_CBO, fichaPronta } from '../../admissao/paraTestes'
import { empresaPronta } from '../../empregador/paraTestes'
import { linhasDoPadrao } from '../../rubricas/linhasDoPadrao'
import type { EventoEsocial } from '../../tipos'
import { temEmpregados } from './estabelecimentos'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
/**
 * Seeding skips the triggers. Approvals made through pedir still fire them, which is why mandar
 * and meses wait for the server.
 */
const banco = servidor.banco.semGatilhos()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const gravar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)

const competencia = '2026-11'
/**
 * The three numbers share the root 11.222.333 and differ in the branch part, which is what makes
 * them one employer. Each name is also the company's document id.
 */
const EMPRESAS = { Matriz: '11.222.333/0001-81', Manaus: '11.222.333/0002-62', Depósito: '11.222.333/0003-43' }
type Empresa = keyof typeof EMPRESAS

const encargos = Object.keys(EMPRESAS).map(empresaId => ({ empresaId, inssPatronalPct: 28.8, fgtsPct: 8 }))
await gravar('config/dp', { cargos: CARGOS_COM_CBO, empresas: encargos })
for (const [nome, cnpj] of Object.entries(EMPRESAS)) {
  const empresa = empresaPronta({ indDesFolha: nome === 'Depósito' ? '0' : '1' }, { id: nome, nome, cnpj })
  await gravar(`empresas/${nome}`, empresa)
  await gravar(`esocial_config/${nome}`, { ambiente: 'falso' })
  for (const linha of linhasDoPadrao(empresa, [], competencia)) {
    const { codRubr } = linha.dados
    // The rubrics are stored as already accepted, so that the tests can go straight to the month's
    // events.
    const rubrica = { ...linha, tipo: 'rubrica', empresaId: nome, codigo: codRubr, noGoverno: 'aceita' }
    await gravar(`esocial_tabelas/${nome}_${codRubr}`, rubrica)
  }
}
/**
 * Depósito gets no employee, so at first nothing has to be awaited from it. Each employee takes
 * the company's name as id, so Matriz names both a company and a person.
 */
const CPFS = { Matriz: '529.982.247-25', Manaus: '111.444.777-35' }
for (const [empresaId, cpf] of Object.entries(CPFS)) {
  const ficha = {
    id: empresaId,
    matricula: empresaId,
    cpf,
    empresaId,
    admissao: '2024-03-10',
    status: 'Ativo' as const,
  }
  await gravar(`funcionarios/${empresaId}`, fichaPronta(ficha))
}

function fecharFolha(empresaId: 'Matriz' | 'Manaus') {
  const linhas = [{ funcionarioId: empresaId, funcionarioNome: empresaId, r: resultadoDeTeste() }]
  const folha = { competencia, empresaId, pagamentoEm: '2026-11-30', fechadaEm: '2026-11-30T12:00:00Z', linhas }
  const id = `${competencia}__${empresaId}`
  return banco.transacao(t => gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, id, folha as FolhaFechada))
}

/**
 * resto is spread last so that a test can replace the month: the 13th-salary test passes 2026 in
 * place of 2026-11.
 */
function pedir(acao: string, empresaId: Empresa, resto = {}) {
  const pedido = { acao, empresaId, competencia, ...resto }
  return pedirAoEsocial(pedido)
}

/**
 * Returns the ids of all the company's drafts, whatever their month, ready to be approved.
 */
async function gerar(empresaId: Empresa) {
  await pedir('gerarMes', empresaId, { percentuais: { percRedContrib: 0 } })
  const rascunhos = await banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`, {
    filtros: [
      ['empresaId', '==', empresaId],
      ['situacao', '==', 'rascunho'],
    ],
  })
  return rascunhos.map(({ id }) => id)
}

async function mandar(empresaId: Empresa) {
  await pedir('aprovar', empresaId, { eventoIds: await gerar(empresaId) })
  await servidor.gatilhos.esperar()
}

/**
 * Reads the competence documents in the order of EMPRESAS, so the first is Matriz. The ids carry
 * the falso environment, and months in other environments are not seen here.
 */
async function meses() {
  await servidor.gatilhos.esperar()
  return Promise.all(
    Object.keys(EMPRESAS).map(id =>
      banco.ler<CompetenciaDoEsocial>(`${RAIZ}/esocial_competencias/${id}_falso_${competencia}`),
    ),
  )
}

test('o mês fecha-se uma vez para o CNPJ inteiro: espera a filial, soma as duas folhas, e qualquer estabelecimento o reabre', async () => {
  await fecharFolha('Matriz')
  await mandar('Matriz')
  const falta = {
    pendencias: [
      {
        oQueFalta:
          'Manaus, do mesmo CNPJ, ainda não mandou 11/2026: o fechamento é um só para todos os estabelecimentos.',
      },
    ],
  }
  await expect(pedir('fecharMes', 'Matriz')).rejects.toMatchObject(falta)
  await fecharFolha('Manaus')
  // Closing the branch's payroll is not enough. The refusal stays the same until its events have
  // been sent.
  await expect(pedir('fecharMes', 'Matriz')).rejects.toMatchObject(falta)
  await mandar('Manaus')
  const complementos = await banco.buscar(`${RAIZ}/esocial_eventos`, { filtros: [['codigo', '==', 'S-1280']] })
  // Both establishments generated the month, yet there is a single S-1280, on Matriz, which went
  // first. It holds for the whole CNPJ, so Manaus does not repeat it.
  expect(complementos).toMatchObject([{ empresaId: 'Matriz', situacao: 'aceito' }])

  // The request comes from Manaus although Matriz sent the S-1280, which shows that any
  // establishment can close for all.
  const { eventoId } = (await pedir('fecharMes', 'Manaus')) as { eventoId: string }
  expect(await banco.ler(`${RAIZ}/esocial_eventos/${eventoId}`)).toMatchObject({
    entrada: { evtRemun: true, evtPgtos: true, evtInfoComplPer: true },
  })
  const fechados = await meses()
  const [daMatriz] = fechados
  // One worker from each payroll: the total adds up the two establishments.
  expect(daMatriz?.conferencia?.totais?.trabalhadores).toBe(2)
  for (const mes of fechados) {
    // Depósito sent nothing and still gets the same status, totals and guides, because the closing
    // belongs to the CNPJ and not to one establishment.
    expect(mes).toMatchObject({ situacao: 'fechada', conferencia: { totais: daMatriz!.conferencia!.totais } })
    expect(mes?.conferencia?.empresa?.diferencas).toEqual([])
    expect(mes?.conferencia?.guias).toEqual(daMatriz!.conferencia!.guias)
  }
  await expect(pedir('fecharMes', 'Matriz')).rejects.toThrow('está FECHADO no eSocial')
  await expect(pedir('gerarMes', 'Matriz')).rejects.toThrow('está FECHADO no eSocial')

  await pedir('reabrirMes', 'Matriz')
  // Matriz reopens what Manaus closed, and all three months change together.
  expect((await meses()).map(mes => mes?.situacao)).toEqual(['reaberta', 'reaberta', 'reaberta'])
  await pedir('fecharMes', 'Matriz')
  expect((await meses()).map(mes => mes?.situacao)).toEqual(['fechada', 'fechada', 'fechada'])
})

test('com os empregados da filial noutro sistema, o mês fecha, e diz que o fechamento é também o dela', async () => {
  // Moving Matriz to another environment leaves behind the month closed under falso, so it can be
  // generated again from the same payroll.
  await gravar('esocial_config/Matriz', { ambiente: 'producao' })
  await gravar('esocial_config/Manaus', { ambiente: 'desligado' })
  // The drafts are marked as accepted straight in the database, so no approval or sending takes
  // place here. With Manaus switched off, its missing events become a warning and no longer block
  // the closing.
  for (const id of await gerar('Matriz')) await banco.atualizar(`${RAIZ}/esocial_eventos/${id}`, { situacao: 'aceito' })
  expect(await pedir('fecharMes', 'Matriz')).toMatchObject({
    pendencias: [{ gravidade: 'atencao', oQueFalta: expect.stringContaining('Manaus, do mesmo CNPJ, tem empregados') }],
  })
})

test('o 13º do CNPJ fecha, ainda que na filial nova ninguém o receba: uma já o teve da matriz, o outro não fez um avo', async () => {
  // Puts back the environments that the previous test changed.
  for (const nome of Object.keys(EMPRESAS)) await gravar(`esocial_config/${nome}`, { ambiente: 'falso' })
  const transferida = { id: 'Bia', matricula: 'Bia', cpf: '123.456.789-09', empresaId: 'Manaus' }
  await gravar('funcionarios/Bia', fichaPronta({ ...transferida, admissao: '2024-03-10', status: 'Ativo' }))
  const valores = { brutoCentavos: 300_000, primeiraParcelaCentavos: 150_000, segundaParcelaCentavos: 150_000 }
  const zeros = { adiantamentoFeriasCentavos: 0, inssCentavos: 0, irrfCentavos: 0, aDescontarDepoisCentavos: 0 }
  // Both people are in the Matriz run although Bia now belongs to Manaus. The FGTS of 240.00 is 8%
  // of the 3000.00 gross, and the two instalments add up to that gross.
  const linhas = ['Matriz', 'Bia'].map(id => ({
    funcionarioId: id,
    nome: id,
    avos: 12,
    fgtsCentavos: 24_000,
    ...valores,
    ...zeros,
  }))
  await banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, DECIMO_COM_LINHAS, '2026_anual_Matriz', {
      ano: 2026,
      parcela: 'anual',
      empresaId: 'Matriz',
      situacao: 'fechada',
      pagamentoEm: '2026-12-18',
      fechadaPor: 'DP',
      fechadaEm: '2026-12-15T12:00:00Z',
      linhas,
      totais: totaisDoDecimo(linhas),
    }),
  )
  const anual = { competencia: '2026' }
  await pedir('gerarMes', 'Matriz', { ...anual, percentuais: { percRedContrib: 0 } })
  const eventos = await banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`, {
    filtros: [
      ['competencia', '==', '2026'],
      ['situacao', '==', 'rascunho'],
    ],
  })
  await pedir('aprovar', 'Matriz', { eventoIds: eventos.map(({ id }) => id) })
  await servidor.gatilhos.esperar()
  // Bia does not hold the closing back, since Matriz already paid her. What is missing is the 13th
  // of the employee called Manaus, admitted in 2024.
  await expect(pedir('fecharMes', 'Matriz', anual)).rejects.toMatchObject({
    pendencias: [{ oQueFalta: expect.stringContaining('Manaus, do mesmo CNPJ, ainda não mandou 13º de 2026') }],
  })
  // Admitted on 18 December, he works 14 days of the month, one short of the 15 that earn a
  // twelfth. With nothing due to him, the branch no longer has to be awaited.
  await banco.atualizar(`${RAIZ}/funcionarios/Manaus`, { admissao: '2026-12-18' })
  expect(await pedir('fecharMes', 'Matriz', anual)).toMatchObject({ eventoId: expect.any(String) })
})

// The order of the cases matters. The second leaves Caio dismissed, so he no longer counts when
// the third moves the Matriz employee to Depósito. That third case also relies on the November
// payroll closed in the first test, where he was paid.
test.each([
  ['um empregado por pagar', { admissao: '2024-03-10', status: 'Ativo' }, true],
  ['uma ficha antiga, desligada sem data', { status: 'Desligado' }, false],
  ['quem a matriz já pagou neste mês', { id: 'Matriz', admissao: '2024-03-10', status: 'Ativo' }, false],
] as const)('a folha da filial espera-se só se ela se pode fechar: com %s', async (_, resto, esperado) => {
  const ficha = { id: 'Caio', matricula: 'Caio', cpf: '529.982.247-25', empresaId: 'Depósito', ...resto }
  await gravar(`funcionarios/${ficha.id}`, fichaPronta(ficha))
  const empresa = empresaPronta({}, { id: 'Depósito' })
  const periodo = { banco, orgId: AMBIENTE_DE_TESTE, empresa, ambiente: 'falso', perApur: competencia } as const
  expect(await temEmpregados(periodo)).toBe(esperado)
})

test('o 13º da filial em que só há quem passou o ano no INSS não se espera: paga-o o INSS', async () => {
  const ficha = { id: 'Davi', matricula: 'Davi', cpf: '111.444.777-35', empresaId: 'Oficina', status: 'Ativo' } as const
  await gravar(`funcionarios/${ficha.id}`, fichaPronta({ ...ficha, admissao: '2024-03-10' }))
  const empresa = empresaPronta({}, { id: 'Oficina' })
  const periodo = { banco, orgId: AMBIENTE_DE_TESTE, empresa, ambiente: 'falso', perApur: '2026' } as const
  // The first check shows that Davi alone makes the branch count, so the later false can only come
  // from the leave.
  expect(await temEmpregados(periodo)).toBe(true)
  // The leave starts in November 2025 and has no end, so it covers the whole of 2026 and leaves no
  // month of the 13th for the company to pay.
  const noInss = { inicio: '2025-11-03', fim: null, fimBusca: '9999-12-31', motivo: 'inss-doenca' }
  await gravar('escalas_zeradas/z', { funcionarioId: 'Davi', ...noInss })
  expect(await temEmpregados(periodo)).toBe(false)
})
