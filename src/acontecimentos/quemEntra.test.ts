/*
 * Brings four guards in by four different ways and checks that the vouchers, the payroll and the
 * eSocial admission treat them alike. The entries and their escalas are created once at the top,
 * and the first three tests build on them in order: vouchers are settled, then the remaining
 * fields are filled, then the risk premium of February is followed. The last two tests bring in
 * their own people, one for corrections after a month is closed and one for an admission still in
 * draft. Tests move the shared clock, sometimes backwards, so each dated step depends on the
 * casa.em call before it.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { faltaDizerDosVales } from '@/beneficios/oQueFaltaDizer'
import { comprasDoMes } from '@/beneficios/pedidos/compraDaPessoa'
import { lerBaseDoPedido } from '@/beneficios/pedidos/servidor/lerBaseDoPedido'
import { gravarPerfilNasFichas } from '@/beneficios/perfis/darPerfil'
import { fichaParaGravar } from '@/cadastro/ficha/fichaParaGravar'
import { abrirNoFormulario } from '@/cadastro/ficha/formulario'
import { gravarPartes } from '@/cadastro/ficha/salvarFicha'
import { importarPessoas } from '@/cadastro/importacao/importarPessoas'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { vinculoPadrao } from '@/cadastro/vinculo'
import { convencao, ligadas, SINDICATOS, versoes } from '@/convencoes/regua/paraTestes'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import type { ContratoDaEntrada } from '@/esocial/admissao/contrato'
import { fichaPronta } from '@/esocial/admissao/paraTestes'
import { empresaPronta } from '@/esocial/empregador/paraTestes'
import type { EventoEsocial } from '@/esocial/tipos'
import type { RecadoDoMesFechado } from '@/folha/diferencas/tipos'
import { gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import { CADASTROS } from '@/plataforma/implantacao/acompanhar/cadastros'
import { formularioDoFreelancer, salvarFreelancer } from '@/rondas/equipe/freelancers/freelancer'
import { abrirCasa } from './paraTestes'

/* Quatro vigilantes entram no mesmo dia, cada um por uma porta: a ficha, uma planilha, o questionário da mudança e as diárias. */

const ADMISSAO = '2027-01-11'
const casa = await abrirCasa(ADMISSAO)
const perfil = {
  id: 'vigilante',
  nome: 'Vigilante',
  cargos: ['Vigilante'],
  vrValorDiaCentavos: 30_00,
  vtValorDiaCentavos: 10_00,
}
const config: ParametrosDoDp = {
  ...PARAMETROS_DO_DP_PADRAO,
  cargos: [{ nome: 'Vigilante', salarioBaseCentavos: 2500_00, cbo: '517330' }],
  perfis: [perfil],
}
// The entry helpers receive config directly, while code that reads the database finds this copy.
// Cargos and perfis have to agree in both, or the ways in would differ for the wrong reason.
await casa.gravar('config/dp', { cargos: config.cargos, perfis: config.perfis })
await casa.gravar('empresas/e', { nome: 'Alfa Segurança' })
await casa.gravar('postos/p', { nome: 'Portaria', uf: 'RJ', municipio: 'Rio de Janeiro' })

const lidos = <T>(data: T[]) => ({ data, carregando: false, erro: null })
const fichas = async () => (await casa.ler<Funcionario>('funcionarios')).sort((a, b) => a.nome.localeCompare(b.nome))

/**
 * Fills in a blank form as if typed, with the salary in Brazilian notation, '2.500,00' for
 * 2500.00. No lotação goes with it, because the escalas are written for the four together further
 * down.
 */
async function pelaFicha(nome: string, cpf: string) {
  const { form } = abrirNoFormulario(null, config.cargos, 'e')
  const ficha = fichaParaGravar({
    nova: true,
    form: { ...form, nome, cpf, cargo: 'Vigilante', admissao: ADMISSAO, salario: '2.500,00' },
    mudaram: [],
    salarioDoCargo: false,
    vale: {},
    mudouOVale: false,
    esocial: null,
    vigencias: null,
    quem: 'Marta',
    em: '',
  })
  await gravarPartes({ id: null, ficha, lotacao: null, foto: null })
}

/**
 * indice says which cell of the row belongs to which field. The row has no salary and no empresa:
 * these have to come from the cargo in config and from empresaPadrao.
 */
async function pelaPlanilha(nome: string, cpf: string) {
  const colunas = (['nome', 'cpf', 'cargo', 'admissao'] as const).map((campo, indice) => ({
    ...{ campo, indice, cabecalho: campo, confianca: 1, amostras: [] },
  }))
  await importarPessoas({
    planilha: { colunas, linhas: [[nome, cpf, 'Vigilante', '11/01/2027']], numerosDasLinhas: [2] },
    cadastro: {
      parametros: { config, carregadoDoBanco: true },
      fichas: lidos(await fichas()),
      empresas: lidos(await casa.ler('empresas')),
    },
    empresaPadrao: { id: 'e', nome: '' },
    atualizar: false,
    podeMudarBanco: true,
    aoAndar: () => {},
    parar: () => false,
  })
}

async function peloQuestionario(nome: string, cpf: string) {
  const respostas = { nome, cpf, cargo: 'Vigilante', admissao: ADMISSAO, empresaId: 'e' }
  const aoCriar = { cargos: config.cargos, hoje: hoje(), em: '' }
  // The answers carry no salary either, so completar has to find it in the cargos given in
  // aoCriar.
  await addItem('funcionarios', CADASTROS.funcionarios!.completar(respostas, aoCriar))
}

async function pelasDiarias(nome: string, cpf: string) {
  const vazio = formularioDoFreelancer({})
  await salvarFreelancer(null, vazio, { ...vazio, nome, cpf, empresaId: 'e' })
  // The new ficha is found again by name, which works because the four names differ. The contract
  // then arrives as an edit dated from the admission day.
  const ficha = (await fichas()).find(um => um.nome === nome)!
  const contrato = { vinculo: vinculoPadrao, cargo: 'Vigilante', admissao: ADMISSAO, salarioCentavos: 2500_00 }
  await gravarEdicao('funcionarios', ficha.id, ficha, { ...ficha, ...contrato, valeDesde: ADMISSAO })
}

await pelaFicha('Ana Lima', '529.982.247-25')
await pelaPlanilha('Bia Reis', '111.444.777-35')
await peloQuestionario('Caio Melo', '390.533.447-05')
await pelasDiarias('Davi Luz', '168.995.350-09')
// Same posto and same rhythm for the four, so a later difference comes from the way in. Every
// second day from 12 January to the 30th makes ten shifts.
for (const { id } of await fichas())
  await casa.gravar(`escalas/${id}`, {
    funcionarioId: id,
    postoId: 'p',
    status: 'Ativo',
    tipoJornada: '12x36',
    diaBase: '2027-01-12',
    horaEntrada: '07:00',
    horaSaida: '19:00',
  })

const todos = ['Ana Lima', 'Bia Reis', 'Caio Melo', 'Davi Luz']

test('por qualquer porta, falta dizer se recebem vales; com o perfil, janeiro compra o mesmo para todos', async () => {
  const compras = async (beneficio: 'VT' | 'VR') => {
    const base = await lerBaseDoPedido(casa.banco, AMBIENTE_DE_TESTE, '2027-01')
    return comprasDoMes(base, '2027-01', beneficio).map(({ func, carregarCentavos }) => [func.nome, carregarCentavos])
  }
  const entraram = await fichas()
  // The check on the ficha and the month's checklist must name the same four, and while nobody has
  // answered no VR is bought.
  expect(entraram.filter(ficha => faltaDizerDosVales(ficha, hoje())).map(({ nome }) => nome)).toEqual(todos)
  expect((await casa.aConferir('2027-01', 'e'))['sem-dizer-dos-vales']).toEqual(todos)
  expect(await compras('VR')).toEqual([])

  await gravarPerfilNasFichas({ perfil, fichas: entraram }, { config, oQueSeFazia: 'gravar' })
  expect((await fichas()).filter(ficha => faltaDizerDosVales(ficha, hoje()))).toEqual([])
  expect((await compras('VR')).sort()).toEqual(todos.map(nome => [nome, 300_00]))
  expect((await compras('VT')).sort()).toEqual(todos.map(nome => [nome, 100_00]))

  // Quem dá o perfil escolheu numa lista de antes de um colega ter dito que não.
  const [ana] = entraram
  await casa.gravar(`funcionarios/${ana!.id}`, { usaVR: false })
  // This copy of the ficha was read before the first giving of the profile and does not hold the
  // refusal just stored. Giving the profile from it must leave usaVR: false as it is.
  await gravarPerfilNasFichas({ perfil, fichas: [ana!] }, { config, oQueSeFazia: 'gravar' })
  expect((await compras('VR')).map(([nome]) => nome)).not.toContain('Ana Lima')
})

test('com o resto das fichas preenchido, a folha paga o mesmo a todos, e o governo ouve o mesmo contrato', async () => {
  const { id: _, ...empresa } = empresaPronta()
  await casa.gravar('empresas/e', { ...empresa, cnpj: '11.444.777/0001-61' })
  await casa.gravar('esocial_config/e', { ambiente: 'producao' })
  for (const [i, ficha] of (await fichas()).entries()) {
    // Fields already filled are left out, so what each way in wrote can still be compared. Empty
    // means falsy here: false, 0 and an empty string are also replaced when fichaPronta has the
    // field.
    const pronta = Object.entries(fichaPronta({ matricula: `${i}` }))
    await casa.gravar(
      `funcionarios/${ficha.id}`,
      Object.fromEntries(pronta.filter(([campo]) => !ficha[campo as keyof Funcionario])),
    )
  }
  const admissoes = (await casa.ler<EventoEsocial>('esocial_eventos')).filter(({ codigo }) => codigo === 'S-2200')
  // The matrícula is blanked because the loop gave each person a different one. Comparing the
  // others with three copies also demands exactly four admissions.
  const [contrato, ...outros] = admissoes.map(({ entrada }) => ({ ...(entrada!.contrato as object), matricula: '' }))
  expect(contrato).toMatchObject({ dtAdm: ADMISSAO, salarioCentavos: 2500_00 })
  expect(outros).toEqual(Array(3).fill(contrato))

  const { pessoas } = await casa.folha('2027-01', 'e')
  const [pago, ...aosOutros] = pessoas.map(({ r }) => [r.salarioBase, r.horaExtra, r.descontoVT, r.liquido])
  // Admission on the 11th leaves 20 days of a 30-day month: 2500.00 × 20/30 = 1666.67.
  expect(pago![0]).toBe(1666_67)
  expect(aosOutros).toEqual(Array(3).fill(pago))
})

const PERICULOSIDADE_A_MAO = { natureza: 'gratificacao', descricao: 'Periculosidade de fevereiro' }

test('num posto vendido com periculosidade, o mês diz antes de fechar quem não a recebe, até alguém a marcar', async () => {
  const previstos = [{ funcao: 'Vigilante', quantidade: 4, escala: '12x36', periculosidade: true }]
  // The premium is now part of what was sold, but the posto has no risk record yet. That is why
  // the list names the four while the payroll still pays them 0.
  await casa.gravar('postos/p', { previstos })
  casa.em('2027-03-01')
  const porMarcar = async () => (await casa.aConferir('2027-02', 'e'))['risco-vendido']
  const recebem = async () => (await casa.folha('2027-02', 'e')).pessoas.map(({ r }) => r.periculosidade)
  expect(await porMarcar()).toEqual(todos.map(nome => `${nome}: periculosidade`))
  expect(await recebem()).toEqual([0, 0, 0, 0])

  // À mão também: só por parte do mês, ainda falta.
  const [ana] = await fichas()
  // The id given here names the document in lancamentos_previa, and the cancelling at the end
  // depends on it.
  const lancar = (id: string, valorCentavos: number) =>
    gravarLancamentos([
      { ...{ id, valorCentavos, funcionarioId: ana!.id, competencia: '2027-02' }, ...PERICULOSIDADE_A_MAO },
    ])
  // A full month's premium is 30% of 2500.00, or 750.00. With 250.00 the first person stays on the
  // list; another 500.00 completes the sum and takes that name off.
  await lancar('parte', 250_00)
  expect(await porMarcar()).toHaveLength(4)
  await lancar('resto', 500_00)
  expect(await porMarcar()).toEqual(todos.slice(1).map(nome => `${nome}: periculosidade`))

  // With the risk record the payroll works out 750.00 for each of the four. The first person's
  // figure is no higher although the manual entries still stand, so those are counted apart. A
  // settled warning leaves the result altogether and does not become an empty list.
  await casa.gravar('postos_risco/p', { adicionalPericulosidade: true })
  expect(await porMarcar()).toBeUndefined()
  expect(await recebem()).toEqual(Array(4).fill(750_00))

  // O que já se tinha lançado sairia outra vez: diz-se até se cancelar.
  const emDobro = async () => (await casa.aConferir('2027-02', 'e'))['risco-em-dobro']
  expect(await emDobro()).toEqual([expect.stringContaining('Ana Lima: ')])
  for (const id of ['parte', 'resto']) await casa.gravar(`lancamentos_previa/${id}`, { situacao: 'cancelado' })
  expect(await emDobro()).toBeUndefined()
})

test('o que se corrige depois de pago o mês, sem data, diz-se na folha seguinte, com o que ficou por pagar', async () => {
  // A separate empresa keeps the four guards out of this closing. Admission on the 4th leaves 27
  // of 30 days to pay in January.
  const eva = { nome: 'Eva Dias', status: 'Ativo', empresaId: 'f', cargo: 'Vigilante', admissao: '2027-01-04' }
  const escala = { postoId: 'q', status: 'Ativo', tipoJornada: '12x36', diaBase: '2027-01-04', horaEntrada: '07:00' }
  casa.em('2027-01-04')
  await casa.gravar('empresas/f', { nome: 'Beta Segurança' })
  await casa.gravar('postos/q', { nome: 'Garagem' })
  await casa.gravar('funcionarios/eva', { ...eva, salarioCentavos: 2500_00, pontoDesde: '2027-02-01' })
  await casa.gravar('escalas/eva', { ...escala, funcionarioId: 'eva' })
  casa.em('2027-02-01')
  const janeiro = await casa.fecharFolha('2027-01', 'f', '2027-02-05')

  casa.em('2027-02-10')
  const porPagar = async () => {
    const recados = await casa.ler<RecadoDoMesFechado>('recados_do_mes_fechado')
    // With no difference to report the list can be empty; the default then yields an empty outras
    // where destructuring would fail.
    const [{ outras } = { outras: [] }] = await casa.diferencas('2027-01', janeiro)
    return [recados.map(({ id }) => id), outras.map(({ de, para }) => para - de)]
  }
  expect(await porPagar()).toEqual([[], []])
  await casa.gravar('funcionarios/eva', { salarioCentavos: 2700_00 })
  // 200.00 more a month × 27/30 = 180.00 still owed for January.
  expect(await porPagar()).toEqual([['2027-01__eva'], [180_00]])
  // The salary returns to 2500.00, so the difference is the premium alone: 750.00 × 27/30 =
  // 675.00. The notice's id joins month and person, and a second correction must not add another
  // notice.
  await casa.gravar('funcionarios/eva', { salarioCentavos: 2500_00, adicionalPericulosidade: true, valeDesde: SEMPRE })
  expect(await porPagar()).toEqual([['2027-01__eva'], [675_00]])
})

test('a admissão por aprovar vai com o sindicato e o horário do posto em que a pessoa afinal começa', async () => {
  const { id: empresaId, ...empresa } = empresaPronta()
  // Inside this test em builds a posto; the clock is casa.em.
  const em = (id: string, uf: string, municipio: string) => ({ id, nome: id, uf, municipio })
  // municipios is empty, so the state is what links a sindicato to a posto: RJ for one, SP for the
  // other.
  const doSindicato = (id: string, cnpj: string, uf: string) => ({
    ...SINDICATOS[0]!,
    id,
    cnpj,
    base: { uf, municipios: [] },
  })
  // The version lasts to the end of 2027, past the March dates used here, and the anexo ties the
  // instrument to the empresa. The loop below gives posto, sindicato and instrument the same id.
  const daConvencao = (sindicatoLaboralId: string) => ({
    ...convencao(sindicatoLaboralId, { sindicatoLaboralId, versoes: versoes({}, { vigenteAte: '2027-12-31' }) }),
    anexos: [{ empresaId, instrumentoId: sindicatoLaboralId, preponderante: true, justificativa: '', em: '' }],
  })
  casa.em('2027-03-08')
  await casa.gravar('config/dp', ligadas())
  await casa.gravar(`empresas/${empresaId}`, empresa)
  await casa.gravar(`esocial_config/${empresaId}`, { ambiente: 'producao' })
  for (const [id, cnpj, uf, municipio] of [
    ['rio', '11222333000181', 'RJ', 'Rio de Janeiro'],
    ['campinas', '11444777000161', 'SP', 'Campinas'],
  ] as const) {
    await casa.gravar(`postos/${id}`, em(id, uf, municipio))
    await casa.gravar(`sindicatos/${id}`, doSindicato(id, cnpj, uf))
    await casa.gravar(`instrumentos/${id}`, daConvencao(id))
  }
  // Gives one pair per draft of this person, so the expectations also demand that a change of
  // posto leaves a single draft.
  const contratoNoRascunho = async () =>
    (await casa.ler<EventoEsocial>('esocial_eventos'))
      .filter(um => um.codigo === 'S-2200' && um.situacao === 'rascunho' && um.referencia?.funcionarioId === 'ivo')
      .map(({ entrada }) => {
        const { cnpjSindCategProf, horario } = entrada!.contrato as ContratoDaEntrada
        return [cnpjSindCategProf, horario?.horNoturno]
      })

  await casa.gravar(
    'funcionarios/ivo',
    fichaPronta({ id: 'ivo', status: 'Ativo', admissao: '2027-03-11' }, { jornada: {} }),
  )
  const escala = { funcionarioId: 'ivo', status: 'Ativo', tipoJornada: '12x36', diaBase: '2027-03-11' }
  await casa.gravar('escalas/de-dia', { ...escala, postoId: 'rio', horaEntrada: '07:00', horaSaida: '19:00' })
  expect(await contratoNoRascunho()).toEqual([['11222333000181', false]])

  casa.em('2027-03-09')
  // Two days before the admission on the 11th, so the new escala changes where the first day is
  // worked. The union becomes that of Campinas, and 19:00 to 07:00 turns the night flag to true.
  await casa.gravar('escalas/de-dia', { status: 'Inativo', alteracaoDaEscala: { encerradaEm: '2027-03-09' } })
  await casa.gravar('escalas/de-noite', { ...escala, postoId: 'campinas', horaEntrada: '19:00', horaSaida: '07:00' })
  expect(await contratoNoRascunho()).toEqual([['11444777000161', true]])
  // Aprovada tarde, ainda retrata o primeiro dia, e não o posto para onde a pessoa foi depois.
  casa.em('2027-03-20')
  await casa.gravar('escalas/de-noite', { status: 'Inativo', alteracaoDaEscala: { encerradaEm: '2027-03-20' } })
  // Nine days after the admission, this escala repeats the day shift at rio, even with the same
  // diaBase. The draft must still show Campinas at night, the place of the first day.
  await casa.gravar('escalas/de-volta', { ...escala, postoId: 'rio', horaEntrada: '07:00', horaSaida: '19:00' })
  expect(await contratoNoRascunho()).toEqual([['11444777000161', true]])
})
