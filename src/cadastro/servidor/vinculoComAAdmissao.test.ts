/*
 * Hires a freelancer on the test server, moves the start date about, and checks what the triggers
 * leave behind. Each case saves a person and four shifts, applies its updates one by one, then
 * reads two results: the first sampled day on which the person is no longer a freelancer, and the
 * dates of the extras not cancelled. The test writes no extras itself; they come from the
 * triggers.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { naData } from '@/data/passado/passado'
import type { Extra } from '@/escalas/tipos'
import type { Funcionario } from '../tipos'

const { banco, gatilhos } = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
await banco.gravar(`${RAIZ}/postos/p`, { nome: 'Portaria', clienteId: 'c' })

const CLT = 'CLT - Prazo Indeterminado'
/** A primeira é de um dia da sua escala, que aceitou; as outras, de coberturas. */
const DIARIAS = ['2026-08-20', '2026-11-10', '2026-12-04', '2026-12-16']
const contratado = (dia: string, vinculo = CLT) => ({ vinculo, admissao: dia, valeDesde: dia })
/**
 * The last employee day is 2026-07-31, so the freelance period opens on 2026-08-01. An admission
 * of 2026-07-14 falls before it, and following that date would wipe the period out.
 */
const JA_FOI_EMPREGADO = {
  admissao: '2026-08-01',
  anteriores: [{ campo: 'vinculo', ate: '2026-07-31', valor: CLT }],
  contratosAnteriores: [{ admissao: '2024-03-10', desligamentoEm: '2026-06-10', matricula: '7' }],
}

// After the name come the starting fields, the updates in order, the expected first day out of
// freelancing ('' if none) and the dates still to be paid. Starting on 2026-12-21 instead of
// 2026-12-14 makes the shift of 2026-12-16 payable too.
test.each<[string, object, object[], string, string[]]>([
  [
    'a admissão, salva antes de se mudar o vínculo, não tira o que ele cobriu antes',
    {},
    [{ admissao: '2026-12-14' }],
    '',
    DIARIAS.slice(1),
  ],
  [
    'mudado depois o vínculo, também voltam os dias que aceitou na sua escala, por antigos que sejam',
    {},
    [{ admissao: '2026-12-14' }, { vinculo: CLT, valeDesde: '2026-12-14' }],
    '2026-12-14',
    DIARIAS.slice(0, -1),
  ],
  [
    'adiado duas vezes de seguida, começa no último dia',
    {},
    [contratado('2026-12-14'), { admissao: '2026-12-15' }, { admissao: '2026-12-21' }],
    '2026-12-21',
    DIARIAS,
  ],
  [
    'adiado sem se saber para quando, começa no dia que depois se escreve',
    {},
    [contratado('2026-12-14'), { admissao: '' }, { admissao: '2026-12-21' }],
    '2026-12-21',
    DIARIAS,
  ],
  [
    'a admissão escrita por engano antes de a pessoa voltar por diária, e corrigida, não apaga que ela voltou',
    JA_FOI_EMPREGADO,
    [contratado('2026-12-14'), { admissao: '2026-07-14' }, { admissao: '2026-12-14' }],
    '2026-12-14',
    DIARIAS.slice(0, -1),
  ],
  [
    'o estagiário que passa a empregado continua a ter sido estagiário',
    {},
    [contratado('2026-11-01', 'Estágio'), contratado('2026-12-14')],
    '2026-11-01',
    DIARIAS.slice(0, 1),
  ],
])('o freelancer contratado: %s', async (caso, ficha, mudancas, empregadoDesde, porPagar) => {
  // Cases share one database, so each needs its own id to keep its shifts and extras apart.
  const id = caso.replace(/\W/g, '')
  await banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome: 'Ivo', vinculo: 'Freelancer', ...ficha })
  for (const [i, data] of DIARIAS.entries()) {
    const como = i ? { origem: 'avulso', estado: 'publicado' } : { estado: 'confirmado' }
    await banco.gravar(`${RAIZ}/turnos/${id}${data}`, { postoId: 'p', funcionarioId: id, data, ...como })
  }
  await gatilhos.esperar()
  for (const mudanca of mudancas) {
    await banco.atualizar(`${RAIZ}/funcionarios/${id}`, mudanca)
    // Each change has to settle before the next, so that a second postponement starts from the
    // history the first one left.
    await gatilhos.esperar()
  }

  const agora = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/${id}`))!
  // These days pair each expected start with its eve, so a start that is one day early shows up.
  const dias = ['2026-10-31', '2026-11-01', '2026-12-13', '2026-12-14', '2026-12-20', '2026-12-21']
  expect(dias.find(dia => naData(agora, dia).vinculo !== 'Freelancer') ?? '').toBe(empregadoDesde)
  const extras = await banco.buscar<Extra>(`${RAIZ}/extras`, { filtros: [['funcionarioId', '==', id]] })
  const pagam = extras.filter(({ status }) => status !== 'cancelado').map(({ data }) => data)
  expect(pagam.sort()).toEqual(porPagar)
})
