/*
 * Takes employees who have left through readmission and back, on a real test server, and reads the
 * stored record after each step. The checks look at the record from two sides: what it says now,
 * under the new contract, and what the date-based readers still answer for the old one. Each test
 * creates its own people with quemSaiu, signs in as RH and only then calls the client functions.
 * The last test is one long story whose steps build on each other.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { somarDias, somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { noContratoDaSaida } from '@/folha/rescisao/noContratoDaSaida'
import { quemJaTrabalhouAqui, trazerDeVolta } from '@/rondas/equipe/freelancers/freelancer'
import { ligarAmbiente } from '@/sessao/ambiente'
import { empresaNoDia } from '../contrato/empresaDeOrigem'
import { noContratoDoMes } from '../contrato/noContratoDoMes'
import { fichaNaData, valorNaData } from '../contrato/vigenciaContratual'
import { primeiraReadmissao } from '../readmissao'
import { desfazerReadmissaoDaFicha, readmitirFicha } from '../saida/fichaDeColaborador'
import type { Funcionario } from '../tipos'
import { ehEmpregado, ehFreelancer } from '../vinculo'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
ligarAmbiente(AMBIENTE_DE_TESTE)

/**
 * Fixtures are written with triggers off, so nothing but the plain document appears. Where a
 * trigger's effect is wanted, a test writes through servidor.banco directly.
 */
const gravar = (caminho: string, dados: object) => servidor.banco.semGatilhos().gravar(`${RAIZ}/${caminho}`, dados)
const ler = async (id: string) => (await servidor.banco.ler<Funcionario>(`${RAIZ}/funcionarios/${id}`))!
for (const id of ['norte', 'sul']) await gravar(`empresas/${id}`, { nome: id })

/**
 * The 4th of the month three months back: run on 2026-05-20, this gives 2026-02-04. The exit
 * therefore stays in the past whatever day the tests run.
 */
const SAIDA = `${somarMeses(hoje(), -3).slice(0, 7)}-04`
const MES_DA_SAIDA = SAIDA.slice(0, 7)
const CPF = '529.982.247-25'

// Only employee records are cleared, since a leftover one with the same CPF would block the next
// readmission. The companies stay.
beforeEach(async () => {
  for (const { id } of await servidor.banco.buscar(`${RAIZ}/funcionarios`))
    await servidor.banco.semGatilhos().apagar(`${RAIZ}/funcionarios/${id}`)
})

/**
 * Fields in resto win over the defaults because they are spread last.
 */
async function quemSaiu(id: string, resto: object = {}) {
  await gravar(`funcionarios/${id}`, {
    nome: 'Rui Prado',
    cpf: CPF,
    status: 'Desligado',
    empresaId: 'norte',
    vinculo: 'CLT - Contrato Experiência',
    cargo: 'Vigilante',
    matricula: '7',
    salarioCentavos: 2000_00,
    admissao: '2024-03-10',
    desligamentoEm: SAIDA,
    experienciaDias: 45,
    experienciaProrrogacaoDias: 45,
    asoValidade: '2030-01-01',
    feriasEmAbertoDesde: '2025-03-10',
    ...resto,
  })
  return ler(id)
}

test('readmitido na outra empresa do grupo, os meses de antes são da primeira, e a experiência e o exame recomeçam', async () => {
  await quemSaiu('rui')
  await entrarNoTeste(servidor, 'RH')
  const admissao = primeiraReadmissao(SAIDA)
  await readmitirFicha({ fichaId: 'rui', admissao, matricula: '8', empresaId: 'sul' })
  const ficha = await ler('rui')
  // The length of the trial period stays at 45 days; its extension, the exam date and the open
  // holiday date must be gone from the record, not merely empty.
  expect(ficha).toMatchObject({ empresaId: 'sul', experienciaDias: 45 })
  for (const campo of ['experienciaProrrogacaoDias', 'asoValidade', 'feriasEmAbertoDesde'])
    expect(ficha).not.toHaveProperty(campo)
  // The holiday date removed from the current record is still found through the contract that
  // ended.
  expect(noContratoDaSaida(ficha, SAIDA).feriasEmAbertoDesde).toBe('2025-03-10')
  const meses = [MES_DA_SAIDA, admissao.slice(0, 7)].map(mes => noContratoDoMes(ficha, mes))
  expect(meses.map(({ empresaId, matricula }) => [empresaId, matricula])).toEqual([
    ['norte', '7'],
    ['sul', '8'],
  ])
  expect([SAIDA, admissao].map(dia => empresaNoDia(ficha, dia))).toEqual(['norte', 'sul'])
})

test('não se readmite por uma ficha antiga quem já trabalha aqui com outra, que quem readmite pode nem ver', async () => {
  await quemSaiu('antiga')
  // The same CPF without punctuation, so the refusal below also shows that the comparison does not
  // depend on how it was typed.
  await quemSaiu('nova', { empresaId: 'sul', cpf: '52998224725', status: 'Ativo', desligamentoEm: '' })
  await entrarNoTeste(servidor, 'RH')
  const readmitir = () => readmitirFicha({ fichaId: 'antiga', admissao: primeiraReadmissao(SAIDA), matricula: '8' })
  await expect(readmitir()).rejects.toThrow('Já existe um cadastro com este CPF.')
  // Nothing changes but the other record's status, and the same request now passes.
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/nova`, { status: 'Desligado' })
  await readmitir()
  expect(await ler('antiga')).toMatchObject({ status: 'Ativo' })
})

// An undefined result means that the hazard allowance is removed from the record. It survives a
// longer title that begins with the old one, and a change of letter case.
test.each([
  ['Vigilante', 'Porteiro', undefined],
  ['Vigilante', 'Vigilante Líder', true],
  ['Brigadista', 'brigadista', true],
])('de %s a %s, a periculosidade na volta: %s', async (antes, cargo, passa) => {
  await quemSaiu('lia', { cargo: antes, adicionalPericulosidade: true })
  await entrarNoTeste(servidor, 'RH')
  const admissao = primeiraReadmissao(SAIDA)
  await readmitirFicha({ fichaId: 'lia', admissao, matricula: '8', cargo, salarioCentavos: 1800_00 })
  const ficha = await ler('lia')
  expect(ficha.adicionalPericulosidade).toBe(passa)
  // Whatever the new role does to the allowance, the exit day still answers with the old
  // contract's value.
  expect(fichaNaData(ficha, SAIDA).adicionalPericulosidade).toBe(true)
})

test('quem saiu volta por diária com a ficha que tinha, e os meses de antes continuam a ser de um empregado', async () => {
  const saiu = await quemSaiu('ivo')
  expect(quemJaTrabalhouAqui([saiu], '52998224725')).toBe(saiu)
  // Someone still active is not offered for return, even with a matching CPF.
  expect(quemJaTrabalhouAqui([{ ...saiu, status: 'Ativo', desligamentoEm: '' }], CPF)).toBeUndefined()
  const form = { nome: '', cpf: CPF, dataNasc: '', tel: '21 98888-7777', empresaId: 'norte', observacoes: '' }
  await entrarNoTeste(servidor, 'RH')
  await trazerDeVolta(saiu, form)
  const ficha = await ler('ivo')
  expect(ficha).toMatchObject({ status: 'Ativo', matricula: '', salarioCentavos: 0, tel: form.tel })
  expect(ehFreelancer(ficha)).toBe(true)
  expect(ehEmpregado(noContratoDoMes(ficha, MES_DA_SAIDA))).toBe(true)
  // The salary stored as 0 reads as null today, while the exit day keeps its 200000 cents.
  expect([SAIDA, hoje()].map(dia => valorNaData(ficha, 'salarioCentavos', dia))).toEqual([2000_00, null])
  // Cadastrado só depois do dia que veio cobrir, recebe-o como qualquer freelancer.
  const turno = {
    postoId: 'p',
    funcionarioId: 'ivo',
    data: somarDias(hoje(), -2),
    origem: 'avulso',
    estado: 'publicado',
  }
  // Written with triggers on; the extra expected below is created by them, so the test has to wait
  // before reading it.
  await servidor.banco.gravar(`${RAIZ}/turnos/sabado`, turno)
  await servidor.gatilhos.esperar()
  expect(await servidor.banco.ler(`${RAIZ}/extras/sabado`)).toMatchObject({
    vinculo: 'freelancer',
    status: 'sem_valor',
  })
  // An extra that has no amount yet is already enough to stop the undo.
  await expect(desfazerReadmissaoDaFicha('ivo')).rejects.toThrow('tem diárias')
  // Saiu de novo, e agora é contratado.
  const saidaDeNovo = somarDias(hoje(), -1)
  await gravar('funcionarios/ivo', { ...ficha, status: 'Desligado', desligamentoEm: saidaDeNovo })
  const admissao = primeiraReadmissao(saidaDeNovo)
  // No salary is sent and the record holds 0 from the time on daily pay, so there is nothing valid
  // to fall back on.
  await expect(readmitirFicha({ fichaId: 'ivo', admissao, matricula: '9' })).rejects.toThrow('Informe o salário')
  await readmitirFicha({ fichaId: 'ivo', admissao, matricula: '9', cargo: 'Vigilante', salarioCentavos: 2100_00 })
  expect(ehEmpregado(await ler('ivo'))).toBe(true)
})
